// The ring of the wheel of fortune and the pointer that runs round it. The ring has six equal sections, each with a
// slice for either team. Angles count turns, clockwise.
#pragma once

#include "overlays/overlay.h"

class QGM_BattleTextures;

class QGM_WoFOverlay : public QGM_Overlay {
  public:
    QGM_WoFOverlay(float x, float y, float width, float height, const QGM_BattleTextures& textures, uint32_t style);

    void Reset(float speed, int spinner);  // begins a spin, anywhere
    int IncrSpin();                        // one frame of it; 1 when the pointer stands
    void StopSpin(int noMarker);           // after about one more turn
    void StopAt(float angle);
    int GetWinner() const;  // whose slice the pointer is on

    void ChangeBias(float towards);  // 0 leaves less for the first team and 1 for the second
    void ResetBias() { m_bias = kEvenBias; }
    int InvertBias();  // the slices change their owners; returns the winner
    void StartSpinBackwards() { m_backwards = true; }

    void Draw(float alpha) override;

    int HasPassed(float angle) const;  // in the last frame
    float GetSpinTime() const { return m_spinTime; }
    float GetSpinSpeed() const { return m_speed; }
    float GetBias() const { return m_bias; }

    int m_markerEnabled = 0;  // shows where the pointer was when the player stopped it
    int m_flash = 0;          // of the player's slices

  private:
    static constexpr float kEvenBias = 0.5f;

    void DrawSlice(int section, int slice, float alpha) const;
    void DrawPointer(float angle, float size, const uint8_t (&colour)[4]) const;
    void DrawMarker(float alpha);
    float SpinnersMiddle() const;

    const QGM_BattleTextures& m_textures;
    float m_bias = kEvenBias;  // the first slice's part of each section
    float m_angle = 0, m_lastAngle = 0;
    float m_offset = 0;  // by which the ring has turned back
    float m_speed = 0;   // turns a second
    float m_spinTime = 0;
    int m_spinner = 0;
    bool m_inverted = false;
    bool m_stopping = false;
    bool m_backwards = false;
    float m_markerAngle = 0, m_markerSize = 0, m_markerAlpha = 0;
    int m_flashFrame = 0;
};

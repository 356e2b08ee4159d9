// A player's board in a corner: their cube on their colour, and in the memory game a sign for each answer. While
// only the big cube matters their portrait covers it. A sad one covers it once they are out, and in the end the
// boards of all but the winner.
#pragma once

#include <memory>

#include "core/colour.h"
#include "garnoCube.h"

class QGM_OverlayManager;
class QGM_StringOverlay;
class QGM_TextureOverlay;
class QGM_TextureResource;

class QGM_GarnoCubeBoard {
  public:
    QGM_GarnoCubeBoard(QGM_OverlayManager& manager, int seat, const QGM_Seat& player);

    void BeginStage(const QGM_GarnoCubeRules& rules);
    void Step(const QGM_GarnoCubeRules& rules);             // after each step of the rules
    void DrawGround() const;                                // under the cube
    void DrawCover(const QGM_GarnoCubeRules& rules) const;  // over it

    float GetX() const { return m_x; }  // of its middle, in pixels
    float GetY() const { return m_y; }

  private:
    void ShowPoints(int points);
    void TurnCube(const QGM_GarnoCubePlayer& player, const QGM_GarnoCubeRules& rules);
    void DrawSigns(const QGM_GarnoCubeRules& rules) const;
    void DrawSign(int index, QGM_TextureResource* picture, QGM_Colour colour) const;
    void Draw(QGM_TextureResource* picture, float light, float alpha) const;

    const int m_seat;
    const float m_x, m_y;
    QGM_GarnoCube m_cube;
    QGM_TextureResource *m_ground, *m_portrait, *m_sadPortrait;
    QGM_TextureResource *m_question, *m_tick, *m_cross;
    std::array<QGM_TextureResource*, kSeats + 1> m_numbers;
    QGM_StringOverlay* m_text;
    QGM_TextureOverlay* m_points;
    int m_idleColour = 0;
    float m_flash = 0;  // after a mistake
    float m_cover = 1;
    bool m_isOut = false;
};

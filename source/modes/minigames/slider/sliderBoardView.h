// A player's board on the screen. Its tiles glide to where the rules have them; once the picture is whole they fly
// apart, and the robot on it comes to life. Who is out finds a sad face below.
#pragma once

#include <array>

#include "seats.h"
#include "sliderBoard.h"

class QGM_ActorOverlay;
class QGM_ActorResource;
class QGM_OverlayManager;
class QGM_OverlaySet;
class QGM_StringOverlay;
class QGM_TextureOverlay;
class QGM_TextureOverlaySubset;
class QGM_TextureResource;

class QGM_SliderBoardView {
  public:
    QGM_SliderBoardView(QGM_OverlayManager& manager, int seat, const QGM_Seat& player);

    void SetPicture(QGM_TextureResource* picture, QGM_ActorResource* robot);
    void PutBack();  // whole, at rest and unseen, before a round

    void Show(const QGM_SliderBoard& board, float glideSeconds);
    void Fade(float alpha, float seconds);
    void ShowShuffling(bool on);
    void ShowCursor(float alpha, float seconds);
    void Celebrate();
    void KnockOut();

  private:
    static constexpr int kTiles = kSliderCells - 1;

    const float m_x, m_y;  // the top-left corner
    QGM_StringOverlay* m_shuffling;
    QGM_OverlaySet* m_robotSet;
    QGM_ActorOverlay* m_robot;
    QGM_OverlaySet* m_set;
    QGM_TextureOverlay* m_cursor;
    std::array<QGM_TextureOverlaySubset*, kTiles> m_tiles;  // by piece
    std::array<int, kTiles> m_cells;                        // where they are, or glide to
    QGM_TextureOverlay* m_ground;
};

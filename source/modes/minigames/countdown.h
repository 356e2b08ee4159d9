// "3, 2, 1, go": each is a picture that grows and fades, and a word of the game's announcer. Play begins with "go";
// before the "3" there is a moment to look around.
//     QGM_Countdown m_countdown{*m_overlayManager, m_row.announcer};
//     if (m_countdown.Step()) m_steps.Begin(PLAY);
#pragma once

#include <array>

class QGM_OverlayManager;
class QGM_TextureOverlay;
class QGM_TextureResource;

struct QGM_CountdownPace {
    float seconds = 1;  // that a number lasts, and the moment before them
    float growth = 2;   // how large a picture gets
};

class QGM_Countdown {
  public:
    QGM_Countdown(QGM_OverlayManager& manager, const char* announcer, const QGM_CountdownPace& pace = {});

    bool Step();                    // a 60th of a second; true once play may begin
    void Restart() { m_step = 0; }  // for the next round

  private:
    void Say(int number) const;  // 0: go
    void Show(int number) const;

    const char* m_announcer;
    QGM_CountdownPace m_pace;
    std::array<QGM_TextureResource*, 4> m_pictures;  // by the number
    QGM_TextureOverlay* m_picture;
    int m_step = 0;
};

// How much of a round has passed, as a bar or as a ring, and to be heard: it ticks, and hurries near the end. Its
// pictures and sounds lie in the game's package.
//     QGM_RingClock m_clock{*m_overlayManager, {QGM_MINIGAME_MGAMES2, "soundfx"}, 30};
//     m_clock.Start({30, 9});      // a round of 30 seconds, which hurries in the last 9
//     m_clock.Show(m_rules.time);  // once a picture
//     m_clock.Stop();
#pragma once

#include "resources/packageNames.h"

class QGM_CircleTextureOverlay;
class QGM_OverlayManager;
class QGM_OverlaySet;
class QGM_SfxResource;
class QGM_TextureOverlay;

struct QGM_ClockFiles {
    QGM_EMinigamePak package;
    const char* sounds;         // the folder of ticktocloop.wav and countdown.wav; NULL: it is silent
    const char* pictures = "";  // the folder of the pictures, with its backslash
};

struct QGM_ClockRound {
    float seconds;
    float hurrySeconds = 0;  // before the end
    bool blinks = false;     // then
};

class QGM_RoundClock {
  public:
    QGM_RoundClock(const QGM_RoundClock&) = delete;
    virtual ~QGM_RoundClock() = default;

    void Start(const QGM_ClockRound& round);
    void Show(float seconds);  // since the start
    void Stop();               // it falls silent, and shows what it showed last

    QGM_OverlaySet* const m_set;  // to hide and to fade it

  protected:
    QGM_RoundClock(QGM_OverlayManager& manager, const QGM_ClockFiles& files);
    virtual void Fill(float share) = 0;  // 0 to 1

  private:
    void Hurry();

    QGM_SfxResource* m_tick;
    QGM_SfxResource* m_hurry;
    QGM_ClockRound m_round = {1};
    bool m_runs = false;
    bool m_hurries = false;
};

// Across the screen.
class QGM_BarClock : public QGM_RoundClock {
  public:
    QGM_BarClock(QGM_OverlayManager& manager, const QGM_ClockFiles& files, float y);

  protected:
    void Fill(float share) override;

  private:
    QGM_TextureOverlay* m_bar;
};

class QGM_RingClock : public QGM_RoundClock {
  public:
    QGM_RingClock(QGM_OverlayManager& manager, const QGM_ClockFiles& files, int segments, float y = 0);

  protected:
    void Fill(float share) override;

  private:
    const int m_segments;
    QGM_CircleTextureOverlay* m_ring;
};

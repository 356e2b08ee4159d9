// The game's clock. Per-frame logic steps by m_frameTime; effects and animations by m_gameFrameTime, which slows
// down with the game. Both are seconds; a frame counts for at most a 20th of one.
#pragma once

#include <cstdint>

class QGM_FrameInfo {
  public:
    void Update();  // once a frame

    // Over some seconds, or at the next update for 0.
    void SetGameSpeed(float target, float seconds) { m_game.Approach(target, seconds); }
    void SetPlayerSpeed(float target, float seconds) { m_player.Approach(target, seconds); }

    void MaintainWorstFPS();  // the slowest frame from now on becomes the cap
    void MaintainBestFPS();
    void ForceToXFrames(float retraces);  // one frame for so many 60ths of a second

    float GetGameSpeed() const { return m_game.speed; }

    float m_frameTime = 1.0f / 60;
    float m_gameFrameTime = 1.0f / 60;
    float m_playerFrameTime = 1.0f / 60;
    float m_totalTime = 0;
    float m_timeScale = 1;
    float m_fps = 60;
    float m_maxFps = 60;
    bool m_gameSpeedChanged = false;  // in this frame
    bool m_slowStepping = false;      // half a second a frame, for debugging

  private:
    struct Speed {
        float speed = 1;
        float target = 1;
        float rate = 0;  // a second; 0 jumps to the target

        void Approach(float newTarget, float seconds);
        void Step(float seconds);
    };

    Speed m_game;
    Speed m_player;
    uint64_t m_lastTime = 0;
    bool m_firstFrame = true;
    bool m_keepWorst = false;
};

inline QGM_FrameInfo g_frame;

// Circles the wheels from above, for ten seconds at most, and then looks along them from behind the runners.
#pragma once

class QGM_WheelCamera {
  public:
    bool Update(float seconds);  // true while it circles
    void Arrive();               // at once

    float m_eye[4] = {0, 0, 0, 1};
    static constexpr float kTarget[4] = {-273, -65, 37, 1};

  private:
    float m_seconds = 0;
};

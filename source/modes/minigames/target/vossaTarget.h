// A board of the gallery. It lies until it is raised, flips up, stands for three seconds and falls over backwards.
// The spinner's board turns about an upright edge and stays.
#pragma once

#include "vossaRobots.h"

enum QGM_EVossaKind { QGM_VOSSA_RINGS, QGM_VOSSA_BULLSEYE, QGM_VOSSA_HEART, QGM_VOSSA_FRIEND, QGM_VOSSA_KINDS };
constexpr const char* kVossaPictures[QGM_VOSSA_KINDS] = {"targets\\target1.bmp", "targets\\target4.bmp",
                                                         "targets\\target2.bmp", "targets\\target3.bmp"};
constexpr bool IsToBeHit(int kind) { return kind <= QGM_VOSSA_BULLSEYE; }

constexpr float kVossaBoardSize = 350;

class QGM_VossaTarget {
  public:
    using Point = std::array<float, 4>;

    // Of the middle of its lower edge; the spinner's axis begins there.
    void SetPlace(const Point& place) { m_place = place; }
    void Raise(bool spins, bool maybeFriend);
    void Lower();
    void Step();

    bool IsUp() const { return m_isUp; }
    bool IsSeen() const { return m_isUp && m_steps >= 5; }  // before, it lies on its robot
    bool MayRise() const { return !m_isUp && m_rest == 0; }
    int GetKind() const { return m_kind; }
    const Point& GetPlace() const { return m_place; }
    std::array<Point, 4> GetCorners() const;  // the upper left one as the picture has it, then clockwise
    std::array<float, 2> GetMiddle() const;   // in pixels
    bool Covers(float x, float y) const;      // this pixel
    bool IsHit(const Point& from, const Point& to) const;  // by what flies this way

  private:
    Point Corner(float x, float y) const;
    void Swing();

    Point m_place = {0, 0, 0, 1};
    bool m_isUp = false;
    bool m_spins = false;
    int m_kind = QGM_VOSSA_RINGS;
    int m_steps = 0;    // since it was raised
    int m_rest = 0;     // steps until it may rise again
    float m_angle = 0;  // degrees: 90 lies towards the players, 180 stands, 270 lies away from them
    float m_speed = 0;  // degrees in a step
    bool m_swingsBack = false;
    float m_turn = 0;  // of the spinner
};

// A player's wheel, the runner in it, and what lies on its road: gates and the finish, or cheese.
#pragma once

#include <array>
#include <iterator>
#include <string_view>

#include "effects/fxDrawing.h"
#include "wheelRules.h"

class QGM_ActorResource;
class QGM_TextureResource;

// The wheels share two pictures, whose frames the game chooses for each before it is drawn: one half of the road
// changes with a lap while the other is in sight.
struct QGM_WheelPictures {
    QGM_TextureResource* newLap;
    QGM_TextureResource* lap;
};

class QGM_WheelLane {
  public:
    QGM_WheelLane(const QGM_WheelRules& rules, int seat, const QGM_Seat& player, const QGM_WheelPictures& pictures);
    QGM_WheelLane(const QGM_WheelLane&) = delete;

    void Step();  // after one of the rules
    void AddShadows(QGM_FxQuadBatch& batch) const;
    int GetLapsDone() const;
    std::array<float, 4> GetBite() const;  // where the runner eats

  private:
    static constexpr int kCheeseInSight = 3;  // of each type, at most

    float GetTurns() const;
    void TurnWheel();
    void ShowGait();
    void Play(const char* anim, const char* loop);
    void Loop(const char* anim);

    void PlaceOnRoad(QGM_ActorResource* actor, int position, float radius) const;
    void PlaceGates();
    void PlaceCheese();
    void AddShadow(QGM_FxQuadBatch& batch, const QGM_ActorResource* actor, float size) const;

    static int ChoosePictures(void* lane, void* actor);
    void ChoosePictures() const;

    const QGM_WheelRules& m_rules;
    const QGM_WheelRunner& m_runner;
    const int m_seat, m_character;
    const QGM_WheelPictures m_pictures;

    QGM_ActorResource* m_wheel;
    QGM_ActorResource* m_brisko;
    QGM_ActorResource* m_finish = nullptr;
    std::array<QGM_ActorResource*, std::size(kWheelGates)> m_gates = {};
    std::array<std::array<QGM_ActorResource*, kCheeseInSight>, 2> m_cheese = {};  // good and bad
    std::string_view m_loop = "breathe";
    bool m_isSeenOff = false;  // it has cheered, or wept
};

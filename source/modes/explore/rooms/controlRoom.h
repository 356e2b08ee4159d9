// The last room. Three vents feed a shield; each that is plugged brings the lift lower. It takes the player up to
// Darno and, once he is beaten, to Vastor. What was achieved stays for later visits, while the room itself is never
// finished.
#pragma once

#include <array>

#include "rooms/storyRoom.h"

class QGM_ControlRoom : public QGM_StoryRoom {
  public:
    explicit QGM_ControlRoom(const char* name);
    int Init() override;
    void Update() override;
    int Activate() override;
    void SkipCutscene() override { Activate(); }  // the fight comes at once

  private:
    static constexpr size_t kVents = 3, kButtons = 2;

    void Reopen(size_t vent);
    void Place(const char* block, size_t vent, int south);
    void WatchVent(size_t vent);
    void WatchButton(size_t button);
    void EndHint(const char* name);
    void ChooseNextHint();
    void TellNextHint();
    void ShowShield();
    void GreetPlayer();
    void RideUp();

    enum Fight { NO_FIGHT, DARNO, AFTER_DARNO, VASTOR, AFTER_VASTOR };  // behind a fight: its scene
    void BeginFight(Fight fight);
    void TakeResult();

    std::array<QGM_CollisionBlock*, kVents> m_vents = {}, m_hisses = {};
    std::array<QGM_CollisionBlock*, kButtons> m_buttons = {};  // of the lasers
    QGM_CollisionBlock* m_lift = nullptr;
    QGM_HelpMarker *m_greeting = nullptr, *m_nextHint = nullptr;
    size_t m_shield = 0;  // how many vents had been plugged when it was last drawn
    bool m_isEntrySeen = false;
    float m_quietSeconds = 3;  // at the start, while blocks fall into their places
    Fight m_fight = NO_FIGHT;
};

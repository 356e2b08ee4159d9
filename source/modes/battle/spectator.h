// A commentator beside the arena, whose team is one of the two.
#pragma once

#include "core/gameObject.h"

class QGM_ActorResource;
class QGM_Battle;

enum QGM_ESpectatorEventType {
    QGM_SPECTATOR_INTRO,
    QGM_SPECTATOR_WHEELSTOP,
    QGM_SPECTATOR_CARDPLAYED,
    QGM_SPECTATOR_CARDGAINED,
    QGM_SPECTATOR_ATTACKRESULT,
    QGM_SPECTATOR_WIN,
    QGM_SPECTATOR_LOSS
};

// Stands in until there are commentators: nobody has anything to say.
class QGM_BattleSpectator : public QGM_Object {
  public:
    QGM_BattleSpectator(QGM_Battle*, int /*side*/, int /*character*/) {}

    void SetPackagePriorities() {}
    void Update() {}
    int ReactToEvent(QGM_ESpectatorEventType) { return 0; }  // 1 when there is something to see
    int HasFinishedSpeaking() { return 1; }
    void Hide() {}

    QGM_ActorResource* m_actor = nullptr;
};

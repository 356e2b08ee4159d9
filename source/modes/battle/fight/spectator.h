// A commentator beside the arena, whose team is one of the two. Only one of them speaks at a time; what happens
// meanwhile isn't commented on.
#pragma once

#include "bKernel/crc.h"
#include "core/gameObject.h"

class QGM_ActorResource;
class QGM_Battle;
struct QGM_Commentator;
struct _TBAudioStream;

enum QGM_ESpectatorEventType {
    QGM_SPECTATOR_INTRO,
    QGM_SPECTATOR_WHEELSTOP,
    QGM_SPECTATOR_CARDPLAYED,
    QGM_SPECTATOR_CARDGAINED,
    QGM_SPECTATOR_ATTACKRESULT,
    QGM_SPECTATOR_WIN,
    QGM_SPECTATOR_LOSS
};

enum QGM_ESpectatorReaction {
    QGM_REACTION_UNHAPPY,
    QGM_REACTION_DISAPPOINTED,
    QGM_REACTION_CONCERNED,
    QGM_REACTION_PLEASED,
    QGM_REACTION_HAPPY,
    QGM_REACTION_VERYHAPPY,
    QGM_REACTION_NONE
};

class QGM_BattleSpectator : public QGM_Object {
  public:
    QGM_BattleSpectator(QGM_Battle* battle, int side, int character);
    QGM_BattleSpectator(const QGM_BattleSpectator&) = delete;
    ~QGM_BattleSpectator();

    void SetPackagePriorities();
    void Update();
    int ReactToEvent(QGM_ESpectatorEventType event);  // 1 when there is something to see
    int HasFinishedSpeaking();
    void Hide();

    QGM_ActorResource* m_actor = nullptr;  // NULL for characters that don't comment

  private:
    struct Remark {
        int line = -1;  // a row of the table of lines
        QGM_ESpectatorReaction reaction = QGM_REACTION_NONE;
    };

    Remark Choose(QGM_ESpectatorEventType event);
    Remark ReactToIntro() const;
    Remark ReactToWheelStop() const;
    Remark ReactToGoodResults() const;
    Remark ReactToHit() const;
    Remark ReactToBadResults();
    Remark ReactToWin() const;
    Remark ReactToLoss() const;
    void Speak(NameCRC line, QGM_ESpectatorReaction reaction);
    int PlayReaction(QGM_ESpectatorReaction reaction);
    bool IsVossa() const;
    bool IsWithVossa() const;

    QGM_Battle* m_battle;
    int m_side;
    const QGM_Commentator* m_person;  // NULL: says nothing
    bool m_showRequested = false;
    int m_counter;  // takes the lines of a list in turn
    bool m_wasHit = false;
    const _TBAudioStream* m_speech = nullptr;
};

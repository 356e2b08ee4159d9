// What blocks set off when something stands on them. The records belong to their blocks.
#pragma once

#include <string>
#include <vector>

#include "bKernel/crc.h"
#include "core/gameObject.h"

class QGM_CollisionBlock;
class QGM_CollisionSystem;

enum QGM_ESwitchTrigger { QGM_TRIGGER_NEVER, QGM_TRIGGER_STANDON, QGM_TRIGGER_STAYON, QGM_TRIGGER_STOMP };
enum QGM_ESwitchOperator { QGM_OPERATOR_PLAYER, QGM_OPERATOR_BLOCK, QGM_OPERATOR_BOTH };
enum QGM_ESwitchState { QGM_SWITCH_READY, QGM_SWITCH_USED, QGM_SWITCH_WAITING };
constexpr int kAnyColour = 3;

enum QGM_ESwitchAction {
    QGM_ACTION_ACTIVATE,
    QGM_ACTION_FLIPWP,
    QGM_ACTION_NEXTWP,
    QGM_ACTION_MOVEWP,
    QGM_ACTION_STARTANIM,
    QGM_ACTION_ENDANIM,
    QGM_ACTION_ANIMSPEED,  // does nothing, like the two others that say so
    QGM_ACTION_TOGGLEGRAV,
    QGM_ACTION_CONVSPEED,
    QGM_ACTION_CONVDIR,
    QGM_ACTION_ENDEFFECT,
    QGM_ACTION_PLAYSOUND,
    QGM_ACTION_STOPSOUND,
    QGM_ACTION_STARTEFFECT,
    QGM_ACTION_WAYSPEED,     // does nothing
    QGM_ACTION_REVERSECONV,  // does nothing
    QGM_ACTION_CAMERASWITCH,
    QGM_ACTION_FINISHLEVEL,
    QGM_ACTION_BLOCKCOLLISION,
    QGM_ACTION_TOGGLESWITCH,
    QGM_ACTION_TOGGLEHELPER,
    QGM_ACTION_BOSSBATTLE,
    QGM_ACTION_TOGGLEEXIT,
    QGM_ACTION_STARTCUTSCENE,
    QGM_ACTION_COUNT
};

struct QGM_BlockSwitchType {
    int trigger = QGM_TRIGGER_NEVER;
    int action = QGM_ACTION_ACTIVATE;
    int user = QGM_OPERATOR_BOTH;
    std::string target;  // a block; or a sound, an effect, a camera case or a help marker, as the action needs
    int state = QGM_SWITCH_READY;
    int colour = kAnyColour;
    int usesLeft = -1;  // -1: no limit
    float delay = 0, countdown = 0;
    int number = 0;  // the parameter, in the form that the action reads
    float value = 0;
    NameCRC anim{};
    float animSpeed = 1;
    int animRepeat = 0;
    float effectPosition[3] = {};
    float effectOrientation[4] = {0, 0, 0, 1};
    int enabled = 1;
};

class QGM_BlockSwitch : public QGM_Object {
  public:
    explicit QGM_BlockSwitch(QGM_CollisionSystem& system) : m_system(system) {}

    int Action(QGM_CollisionBlock* target, QGM_BlockSwitchType* record);  // 1 when it was done now
    void ProcessWaitingSwitches();
    void LetGo(const QGM_CollisionBlock* removed);

  private:
    QGM_CollisionSystem& m_system;
    std::vector<QGM_BlockSwitchType*> m_waiting;  // until their delay is over
};

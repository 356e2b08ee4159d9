/*
 * Reads one switch from the script into a local record and appends a copy to the block's list.
 * Three layouts share the same head: the plain one ends there, the second adds a colour, and the
 * new one adds colour, uses, delay and a parameter. The values have no names, so they must be read
 * in exactly the script's order, and the head first because its action decides how the parameter
 * is read. The first value that doesn't fit ends the read with 0, and nothing is kept.
 */
#include "script/switchFields.h"

#include "blocks/blockSwitch.h"
#include "blocks/collisionBlock.h"
#include "core/scriptSection.h"

namespace {

using Switch = QGM_BlockSwitchType;

constexpr size_t kMostSwitches = 20;

int ReadHead(QGM_Parser& parser, Switch& record) {
    if (!ReadScriptValue(parser, record.trigger, 0, QGM_TRIGGER_STOMP) ||
        !ReadScriptValue(parser, record.action, 0, QGM_ACTION_COUNT - 1) ||
        !ReadScriptValue(parser, record.user, 0, QGM_OPERATOR_BOTH) || !ReadScriptValue(parser, record.target))
        return 0;
    // Both triggers are stored as one, so whoever handles switches meets only STANDON.
    if (record.trigger == QGM_TRIGGER_STAYON) record.trigger = QGM_TRIGGER_STANDON;
    return 1;
}

int ReadColour(QGM_Parser& parser, Switch& record) { return ReadScriptValue(parser, record.colour, 0, kAnyColour); }

int ReadAnim(QGM_Parser& parser, Switch& record) {
    constexpr float kPercent = 0.01f;
    std::string anim;
    // Read and dropped; skipping it would leave the parser one value behind.
    int spare;
    if (!ReadScriptValue(parser, anim) || !ReadScriptValue(parser, record.animRepeat) ||
        !ReadScriptValue(parser, record.animSpeed) || !ReadScriptValue(parser, spare))
        return 0;
    // The CRC is taken in lower case, so the script's spelling of the name may vary in case.
    record.anim = bkStringLwrCRC(anim.c_str());
    // The script gives percent: 150 becomes 1.5.
    record.animSpeed *= kPercent;
    return 1;
}

int ReadEffect(QGM_Parser& parser, Switch& record) {
    std::string spare;
    return ReadScriptValue(parser, record.value) && ReadScriptValue(parser, record.effectPosition) &&
           ReadScriptValue(parser, record.effectOrientation) && ReadScriptValue(parser, spare);
}

// Each action fills only its own fields: value, number, or those of an animation or effect. The
// others keep their defaults.
int ReadParameter(QGM_Parser& parser, Switch& record) {
    switch (record.action) {
        case QGM_ACTION_PLAYSOUND:
        case QGM_ACTION_ANIMSPEED:
        case QGM_ACTION_CONVSPEED:
        case QGM_ACTION_WAYSPEED:
        case QGM_ACTION_CAMERASWITCH: return ReadScriptValue(parser, record.value);
        case QGM_ACTION_STARTANIM: return ReadAnim(parser, record);
        case QGM_ACTION_STARTEFFECT: return ReadEffect(parser, record);
        case QGM_ACTION_BLOCKCOLLISION: return ReadScriptValue(parser, record.number, 0, QGM_COLLIDE_NONE);
        default: return ReadScriptValue(parser, record.number);
    }
}

// Returns 1 for a full block as well, so an extra switch doesn't fail the section.
int Keep(QGM_CollisionBlock& block, const Switch& record) {
    if (block.m_switches.size() < kMostSwitches) block.m_switches.push_back(std::make_unique<Switch>(record));
    return 1;
}

}  // namespace

int ReadPlainSwitch(QGM_Parser& parser, QGM_CollisionBlock& block) {
    Switch record;
    return ReadHead(parser, record) && Keep(block, record);
}

int ReadColourSwitch(QGM_Parser& parser, QGM_CollisionBlock& block) {
    Switch record;
    return ReadHead(parser, record) && ReadColour(parser, record) && Keep(block, record);
}

int ReadNewSwitch(QGM_Parser& parser, QGM_CollisionBlock& block) {
    Switch record;
    if (!ReadHead(parser, record) || !ReadColour(parser, record) || !ReadScriptValue(parser, record.usesLeft) ||
        !ReadScriptValue(parser, record.delay) || !ReadParameter(parser, record))
        return 0;
    // 0 in the script is kept as -1, so no switch starts out with 0 uses left.
    if (record.usesLeft == 0) record.usesLeft = -1;
    // The countdown starts at the full delay.
    record.countdown = record.delay;
    return Keep(block, record);
}

/*
 * Runs a switch record at once, or keeps it in a list until its countdown is over and then sends
 * it through the system again. The list only borrows the records, so LetGo has to be called before
 * a block that owns some is destroyed.
 */
#include "blocks/blockSwitch.h"

#include <algorithm>

#include "blocks/collisionSystem.h"
#include "blocks/switchActions.h"

int QGM_BlockSwitch::Action(QGM_CollisionBlock* target, QGM_BlockSwitchType* record) {
    if (record->state == QGM_SWITCH_WAITING || !record->enabled) return 0;
    if (record->countdown > 0) {
        record->state = QGM_SWITCH_WAITING;
        m_waiting.push_back(record);
        return 0;
    }
    record->state = QGM_SWITCH_USED;
    if (record->usesLeft == 0) return 0;
    // A negative number is never counted down, so -1 lasts forever.
    if (record->usesLeft > 0) --record->usesLeft;
    return DoSwitchAction(m_system.m_explore, target, *record);
}

void QGM_BlockSwitch::ProcessWaitingSwitches() {
    for (size_t i = 0; i < m_waiting.size();) {
        QGM_BlockSwitchType* const record = m_waiting[i];
        record->countdown -= m_system.m_stepTime;
        if (record->countdown >= 0) {
            ++i;
            continue;
        }
        // Index i stays, because the next record moves into this place.
        m_waiting.erase(m_waiting.begin() + ptrdiff_t(i));
        record->state = QGM_SWITCH_READY;
        m_system.SwitchFunction(record);
        // Filled up again only after the run: Action puts a record with a countdown above zero
        // back to wait.
        record->countdown = record->delay;
    }
}

void QGM_BlockSwitch::LetGo(const QGM_CollisionBlock* removed) {
    std::erase_if(m_waiting, [removed](const QGM_BlockSwitchType* record) {
        return std::ranges::any_of(removed->m_switches, [=](const auto& own) { return own.get() == record; });
    });
}

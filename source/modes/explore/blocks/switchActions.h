// What a switch does, by its action: to the target block, which may be NULL, or to the room.
#pragma once

class QGM_CollisionBlock;
class QGM_Explore;
struct QGM_BlockSwitchType;

int DoSwitchAction(QGM_Explore* room, QGM_CollisionBlock* target, const QGM_BlockSwitchType& record);  // 0: nothing

// The switches of a BLOCK section. What is beyond the most that a block holds is read and left out.
#pragma once

class QGM_CollisionBlock;
class QGM_Parser;

int ReadPlainSwitch(QGM_Parser& parser, QGM_CollisionBlock& block);
int ReadColourSwitch(QGM_Parser& parser, QGM_CollisionBlock& block);
int ReadNewSwitch(QGM_Parser& parser, QGM_CollisionBlock& block);

// The frame of lists and help pages, which come in from the right edge of the screen and are open there.
#pragma once

class QGM_BattleTextures;
class QGM_OverlaySet;

constexpr float kPanelTop = 220;

// From the left edge to that of the screen. What is in the frame must be added before. Side 1's is orange.
void AddPanelFrame(QGM_OverlaySet* set, const QGM_BattleTextures& textures, float left, int side);

// Frames in a team's colour: side 1's is orange. What is in a frame must be added before.
#pragma once

class QGM_BattleTextures;
class QGM_OverlaySet;

constexpr float kPanelTop = 220;

// Of lists and help pages, which come in from the right edge of the screen and are open there.
void AddPanelFrame(QGM_OverlaySet* set, const QGM_BattleTextures& textures, float left, int side);

// As high as a shutter's windows, which it hides.
void AddBoxFrame(QGM_OverlaySet* set, const QGM_BattleTextures& textures, float left, float right, int side);

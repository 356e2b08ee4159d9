// Splash screens: pictures stored like textures and drawn as they are, even where no scene is open.
#pragma once

#include "bDisplay/texture.h"

using _TBSplash = _TBTexture;

_TBSplash* bLoadSplashByCRC(_TBPackageIndex* package, NameCRC nameCRC);
void bDeleteSplash(_TBSplash* splash);
NameCRC bdFixSplashCRC(NameCRC nameCRC);

// x and y are the top-left corner in pixels from the screen's; x = -1 centres the picture.
void bdDrawSplash(_TBSplash* splash, int x, int y, uint32_t value);

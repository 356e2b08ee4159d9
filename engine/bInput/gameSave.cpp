#include "bInput/gameSave.h"

int bInitGameSave() { return 1; }
void bShutdownGameSave() {}

int bGameSaveActive() { return 0; }

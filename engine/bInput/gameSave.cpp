#include "bInput/gameSave.h"

#include "console/card.h"

int bInitGameSave() {
    CARDInit();
    return 1;
}
void bShutdownGameSave() {}

int bGameSaveActive() { return 0; }

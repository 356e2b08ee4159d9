#include "bInput/gameSave.h"

#include "console/card.h"

int bInitGameSave() {
    CARDInit();
    return 1;
}
void bShutdownGameSave() {}

void biGameSaveStart(int, void*, const char16_t*, int, uint32_t) {}
int biGameSaveGetStatus(_TBGameSaveDirEntry*, int, int*, const _TBGameSaveInfo*) { return BSTATUS_IDLE; }
void biGameSaveSetStatus(int, const char16_t*, int) {}
void biGameSaveEnd() {}

int biGameSaveGetCardSlotStatus(int, int*, int*) { return BCARDSLOT_EMPTY; }
int biGameSaveGetPercentComplete() { return 0; }
int biGameSaveSetActiveCardSlot(int) { return 0; }
int biGameSaveGetActiveCardSlot() { return 0; }

int bGameSaveActive() { return 0; }

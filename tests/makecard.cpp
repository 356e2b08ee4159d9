// Makes a memory card that holds a saved game, for tests and headless runs that would otherwise be asked about one:
//     makecard DISC CARDS
// The build leaves it in savedcard, to be named with --cards.
#include "app/mainLoop.h"
#include "bKernel/kernel.h"
#include "cardAnswers.h"
#include "console/host.h"
#include "progress/gameData.h"

int main(int, char** arguments) {
    constexpr int kMostPictures = 3000;
    HostStart({.disc = arguments[1], .cards = arguments[2]});
    bInitCommandLine(1, arguments);
    if (!mainInitialise()) return 1;
    for (int i = 0; i < kMostPictures && !CanSave(); ++i) mainFrame();

    uint8_t image[kGameSaveBytes];
    g_gameSave.GenerateUniqueID();
    g_gameSave.Encode(image);
    g_cardControl->StartSave(image, sizeof image);
    int status = BSTATUS_IDLE;
    for (int i = 0; i < kMostPictures && status != BSTATUS_SAVED; ++i) {
        mainFrame();
        status = SayYes();
    }
    mainShutdown();
    HostStop();
    return status == BSTATUS_SAVED ? 0 : 1;
}

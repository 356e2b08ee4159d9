/*
 * Decides when a requested reset may happen and carries it out. bResetCheck puts it off in
 * g_pendingReset while the button is held or a save is active, so it must be called repeatedly.
 * Then it stops sound and picture and either resets the console, which doesn't return, or sends
 * the event and returns 1.
 */
#include "bKernel/reset.h"

#include "bDisplay/display.h"
#include "bInput/gameSave.h"
#include "bInput/pad.h"
#include "bInput/rumble.h"
#include "bKernel/event.h"
#include "bKernel/log.h"
#include "bSound/sample.h"
#include "bSound/stream.h"
#include "console/dvd.h"
#include "console/gx.h"
#include "console/os.h"
#include "console/pad.h"
#include "console/vi.h"

namespace {

int g_pendingReset;  // a mode that waits for the button's release or for the memory card

void RecalibratePads() {
    for (int port = 0; port < kPadCount; port++) {
        // Port 0 is the top bit; port 2 gives 0x20000000.
        uint32_t mask = 0x80000000u >> port;
        if (!PADRecalibrate(mask)) PADReset(mask);
    }
}

void StopSoundAndPicture() {
    bsStopAllChannels();
    bStopAllAudioStreams();
    GXDrawDone();
    VISetBlack(true);
    VIFlush();
    VIWaitForRetrace();
    bDisplayInfo.blackUntilFlip = 1;
}

[[noreturn]] void ResetConsole(bool toMenu) { OSResetSystem(OS_RESET_HOTRESET, 0, toMenu); }

void ResetByEvent() {
    bkPrintf("Attempting software reset\n");
    if (!bEventHasClients(bFindEvent(bkStringCRC("_Reset")))) {
        bkPrintf("No event setup: Forcing hardware reset\n");
        ResetConsole(false);
    }
    VISetBlack(false);
    VIFlush();
    if (!bkGenerateEvent("_Reset", nullptr, nullptr, 1)) {
        bkPrintf("Client _Reset failed: Forcing hardware reset\n");
        // The picture was switched on again for the client, so it has to go dark once more.
        StopSoundAndPicture();
        ResetConsole(false);
    }
}

}  // namespace

int bResetCheck(int mode) {
    if (g_pendingReset) mode = g_pendingReset;
    if (bResetPressed()) mode = g_pendingReset = BRESET_SOFT;
    if (OSGetResetButtonState()) {
        g_pendingReset = BRESET_SOFT;
        return 0;
    }
    if (mode == BRESET_CHECK) return 0;
    if (bGameSaveActive()) {
        g_pendingReset = mode;
        return 0;
    }
    biStopRumble(-1);
    RecalibratePads();
    // Cleared before the sound is stopped, so that a nested check finds no reset waiting and
    // doesn't start this one again.
    g_pendingReset = 0;
    bResetDebounce();  // stopping the sound waits in loops that check again

    StopSoundAndPicture();
    if (!DVDCheckDisk()) {
        bkPrintf("Disk changed: Forcing hardware reset\n");
        ResetConsole(mode == BRESET_MENU);
    }
    if (mode == BRESET_MENU) ResetConsole(true);
    ResetByEvent();
    return 1;
}

/*
 * Reacts to a press of the reset button and to disc errors, mainly by setting globals that other
 * code reads. The two callbacks are linked by g_timeSinceError: a disc error sets it to zero, and
 * the reset callback compares it with a limit to choose how hard to reset. An error is drawn at
 * once, with a projection and a flip of its own, so it doesn't rely on a state's drawing.
 */
#include "states/resetAndDisc.h"

#include <algorithm>
#include <iterator>

#include "bDisplay/display.h"
#include "bDisplay/romFont.h"
#include "bDisplay/view.h"
#include "bKernel/text.h"
#include "console/os.h"
#include "core/renderStates.h"
#include "sound/sfxManager.h"

namespace {

constexpr float kSecondsAfterError = 8;  // the drive may still be in trouble: the console itself is reset

struct Message {
    const char* lines[3];
};

// By the drive's error code, from 1.
constexpr Message g_discStringsUS[] = {
    {"The Disc Cover is open. If you want to continue the", "game please close the Disc Cover.", ""},
    {"Please insert the Garno Vantle Game Disc.", "", ""},
    {"Please insert the Garno Vantle Game Disc.", "", ""},
    {"The Game Disc could not be read. Please read the", "Nintendo GameCube instruction booklet for more",
     "information."},
    {"An error has occurred. Turn the power off and refer", "to the Nintendo GameCube instruction booklet for",
     "further instructions."},
};

// The built-in font needs no disc.
void DrawMessage(const Message& message) {
    QGM_RenderStates states({{BRENDERSTATE_BLENDING, 1}, {BRENDERSTATE_BLENDMODE, BBLEND_ALPHA}});
    int y = 16;
    // Empty lines take their step too: the three stand at y 16, 0 and -16.
    for (const char* line : message.lines) {
        char16_t text[64];
        bkString8to16(text, std::size(text), line);
        bdPrintROMFont(text, bkStringLength16(text), -200, y, 255, 255, 0, 255, 16, nullptr);
        y -= 16;
    }
    bdFreeROMFont();
}

}  // namespace

void ResetButtonCallback(const char*, const char*, const _TBEventData*, void*) {
    // The time starts at 100, above the limit, so a game without disc errors takes the soft path
    // once g_canWeSoftResetYet is set.
    if (!g_canWeSoftResetYet || g_timeSinceError <= kSecondsAfterError) OSResetSystem(OS_RESET_HOTRESET, 0, false);
    g_justDidAReset = 3;
    g_requestReset = 1;
}

void DiskErrorCallback(const char*, const char* text, const _TBEventData*, void*) {
    // Further reports while the flag is still set leave the sounds alone.
    if (!g_diskErrorDetected && g_currSfxManager) g_currSfxManager->DeActivate();
    g_diskErrorDetected = 1;
    // The first byte itself is the number, not a digit to be parsed.
    DisplayDiskError(text[0]);
    g_timeSinceError = 0;
}

void DisplayDiskError(int code) {
    bdSetIdentityObjectMatrix();
    bdPushProjectionMode(BPROJECTION_SCREEN);
    bCalcTotalMatrix();
    // Codes outside the table take its nearest end: 0 shows the first message, 9 the fifth.
    DrawMessage(g_discStringsUS[std::clamp<int>(code, 1, std::size(g_discStringsUS)) - 1]);
    bdPopProjectionMode();
    bdFlip(0, 0, 0, 128, BFLIP_SERVICES);
}

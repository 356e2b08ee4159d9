/*
 * Fades the music out on activation, then waits in Update, frame by frame, for silence and for
 * loading to finish. After that one single Update does the rest: it swaps the display for one of
 * the film's size, plays the film to its end, swaps back and asks to shut down.
 */
#include "videoGameState.h"

#include "bDisplay/display.h"
#include "bDisplay/video.h"
#include "bInput/input.h"
#include "bKernel/timer.h"
#include "console/host.h"
#include "core/controller.h"
#include "core/displaySettings.h"
#include "resources/packageManager.h"
#include "sound/musicManager.h"
#include "states/resetAndDisc.h"

constexpr int t_videoEndWait = 500;  // milliseconds
constexpr int kPackagesToUnload = 20;
constexpr int kVideoWidth = 640, kVideoHeight = 480;

QGM_VideoGameState::QGM_VideoGameState(const char* file, const char* name)
    : QGM_ResourceGameState(name), m_file(file) {}

int QGM_VideoGameState::Activate() {
    QGM_ResourceGameState::Activate();
    m_pauseEnabled = false;
    g_musicManager->SetCurrentTrack(NameCRC{}, 0.5f, 2.5f, 255);
    return 1;
}

// Only a requested reset gives 0, and only when the callback comes for a picture; other reasons
// let the film go on.
static int VideoCallback(EBVideoReasonCode reason, int, void*, void*) {
    return reason != BVIDEO_PICTURE || !g_requestReset;
}

// A button that is still held was meant for the film.
static void WaitForReleasedButtons() {
    for (QGM_Controller& controller : g_controller)
        for (QGM_Button& button : controller.m_buttons)
            if (button.edgeChannel) biForceDebounce(button.edgeChannel);
}

void QGM_VideoGameState::PlayVideo() {
    const EBVideoResult result = bdVideoPlayStream(m_file.c_str(), 0, VideoCallback, nullptr);
    WaitForReleasedButtons();
    // The pause is skipped if the film failed or the host is closing, so neither is held up.
    if (result != BVIDEO_FAILED && !HostClosing()) bkSleep(t_videoEndWait, 1);
}

void QGM_VideoGameState::Update() {
    QGM_ResourceGameState::Update();
    if (!g_musicManager->IsSilent() || !g_packageManager->FinishedLoading()) return;
    for (int i = 0; i < kPackagesToUnload; ++i) g_packageManager->UnloadLowPriorityPackage(QGM_PRIORITY_NEEDED);

    // The frame's scene has to end before its display is closed. A new one is begun afterwards,
    // since the rest of the frame expects it open.
    bdEndScene();
    g_displaySettings.CloseDisplay();
    g_displaySettings.SetupDisplay(kVideoWidth, kVideoHeight);
    PlayVideo();
    g_displaySettings.CloseDisplay();
    g_displaySettings.SetupDisplay(-1, -1);
    bdBeginScene();
    RequestShutdown();
}

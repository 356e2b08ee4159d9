/*
 * Brings up the engine and the managers, runs picture after picture and takes everything down
 * again in a fixed order. GameMain gives Main to the engine; Main calls mainInitialise, then
 * mainFrame as long as a state is on the stack, then mainShutdown. In a picture the top state is
 * updated and drawn first, and the stack gets its own update only after the scene has ended.
 * States use the managers through globals, so the first state is pushed after the managers exist,
 * and the states go before the managers do.
 */
#include "app/mainLoop.h"

#include "app/bootState.h"
#include "bDisplay/display.h"
#include "bDisplay/splash.h"
#include "bDisplay/view.h"
#include "bInput/gameSave.h"
#include "bInput/input.h"
#include "bKernel/event.h"
#include "bKernel/kernel.h"
#include "bKernel/log.h"
#include "bKernel/timer.h"
#include "bMaths/collision.h"
#include "bMaths/random.h"
#include "bSound/positional.h"
#include "bSound/sound.h"
#include "console/art.h"
#include "console/host.h"
#include "core/controller.h"
#include "core/displaySettings.h"
#include "core/frameInfo.h"
#include "debug/debugDisplay.h"
#include "debug/gui.h"
#include "debug/profile.h"
#include "effects/fxData.h"
#include "effects/screenFx.h"
#include "overlays/loadingScreen.h"
#include "progress/battleInfo.h"
#include "progress/cardControl.h"
#include "progress/cheats.h"
#include "resources/packageManager.h"
#include "resources/resourceManager.h"
#include "resources/shared.h"
#include "sound/musicManager.h"
#include "sound/speechManager.h"
#include "states/gameStateStack.h"
#include "states/resetAndDisc.h"

namespace {

constexpr int kExitFailedStart = 1;
constexpr int kSplashPictures = 90;  // the disc is too fast to give anyone time to see it
// Start and shutdown both walk this list, so whatever is created is also deleted.
constexpr const char* kAnimationEvents[] = {"ANIMEVENT", "ANIMEFFECT", "NMEEFFECT"};

_TBEventClient* g_resetEventClient;
_TBEventClient* g_diskErrorEventClient;

void FlipBlack() { bdFlip(0, 0, 0, 128, BFLIP_SERVICES); }

// Takes the pointer by reference, so that the global itself becomes null. An object that was never
// made does no harm, as deleting null does nothing.
template <class T>
void Delete(T*& object) {
    delete object;
    object = nullptr;
}

// ---- Start

void SeedRandomNumbers() {
    _TBClock clock;
    bkReadClock(&clock);
    // Day 2 at 3:04:05 gives 8192 + 768 + 64 + 5 = 9029. The parts overlap, as one minute adds as
    // much as 16 seconds, so this serves as a seed but can't be read back as a time.
    bmSRand(clock.day * 4096 + clock.hour * 256 + clock.minute * 16 + clock.second);
}

// Undoes StartEngine once bkInit has succeeded; StartEngine calls it too when the display fails.
void StopEngine() {
    bkDeleteEventClient(g_resetEventClient);
    bkDeleteEventClient(g_diskErrorEventClient);
    bkShutdown();
}

int StartEngine() {
    if (!bkInit(0, 0, BINIT_WHOLE_ARENA)) {
        bkAlert("Error during Ambit initialisation");
        return 0;
    }
    // Read before the steps below can take memory from the heap.
    g_heapsize = bkHeapFreeSpace();
    g_resetEventClient = bkTrapEventCallback("_Reset", ResetButtonCallback, nullptr);
    g_diskErrorEventClient = bkTrapEventCallback("_DiskError", DiskErrorCallback, nullptr);
    bCollisionEpsilon = 1;
    bCollisionSquaredEpsilon = 5;
    SeedRandomNumbers();
    if (g_displaySettings.SetupDisplay(-1, -1)) return 1;
    bkAlert("The display can't be opened");
    StopEngine();
    return 0;
}

void SplashScreen() {
    _TBPackageIndex* package = bkLoadPackage(g_packageManager->m_allPackages, "splash\\splash_vantle", nullptr);
    // A missing package or picture only means that there is no splash; the start goes on.
    if (!package) return;
    if (_TBResourceInfo* splash = bLoadResource(package, "splash.bmp", BRES_SPLASH, kDefaultResourceGroup)) {
        for (int i = 0; i < kSplashPictures && !HostClosing(); ++i) {
            bdDrawSplash(static_cast<_TBSplash*>(splash), -1, -1, 0);
            FlipBlack();
        }
        bDeleteResource(splash);
    }
    bkClosePackage(package);
}

void CreateManagers() {
    bkUpdate(BUPDATE_FILES);  // asks for the disc until it is there
    // Comes first because SplashScreen loads through m_allPackages. The splash is shown before
    // CreatePackageInfo is called.
    g_packageManager = new QGM_PackageManager;
    SplashScreen();
    g_packageManager->CreatePackageInfo();

    g_gameStateStack = new QGM_GameStateStack;
    g_gui = new QGM_Gui;
    g_resourceManager = new QGM_ResourceManager;
    g_musicManager = new QGM_MusicManager;
    g_speechManager = new QGM_SpeechManager;
    g_fxData = new QGM_FxData;
    g_debug.Init();
    g_loadingScreen = new QGM_LoadingScreen;
    g_screenFx = new QGM_ScreenFx;
    g_cardControl = new QGM_MemoryCardControl;
}

// ---- One picture

void UpdateInput() {
    biReadDevices();
    for (QGM_Controller& controller : g_controller) controller.UpdateController();
}

void RunScene() {
    bdSetupView();
    // m_head can't be null here, as the loop in Main checks it before each picture.
    g_gameStateStack->m_head->Update();
    g_gameStateStack->m_head->DrawAll();  // a state that was pushed in the update is seen at once
    g_loadingScreen->Update();
    g_loadingScreen->Draw();
    bsUpdate(0);
    g_frame.Update();
    g_musicManager->Update();
    g_speechManager->Update();
    g_displaySettings.Update();
    g_packageManager->Update();
    // The states were updated above, so they see a new button press in the next picture.
    UpdateInput();
    // Stopped before the debug pages are updated and drawn, which keeps their cost out of the
    // measured frame.
    g_timers.StopFrame();
    g_debug.Update();
    g_debug.Draw();
    bdEndScene();
}

void WatchCard() {
    // Once m_started is set, a missing card opens nothing; before that the load screen opens even
    // without one.
    const bool reloadIsDue = g_cardControl->m_cardPresent || !g_cardControl->m_started;
    const bool isLeaving = g_gameStateStack->m_head->m_shutdownRequested;  // the menu after a reset reads it
    if (g_cardControl->m_watchCard && !g_justDidAReset && !isLeaving && reloadIsDue) {
        OpenLoadSave(QGM_LOAD_GLOBAL, "Load Global Data");
    }
    // Holds the check above off for as many pictures as the number says: from 3, it can open the
    // load screen in the fourth.
    if (g_justDidAReset > 0) --g_justDidAReset;
}

void ShowPicture() {
    // The stack's update just before may have removed the last state.
    if (!g_gameStateStack->m_head) return;
    const float* colour = g_gameStateStack->m_head->m_clearColour;
    bdFlip(int(colour[0]), int(colour[1]), int(colour[2]), 128, BFLIP_SERVICES);
}

void Main(void* exitCode) {
    // No mainShutdown on failure: StartEngine has already cleaned up after itself and nothing else
    // was made. The loop below goes on while a save is active, even if the host is closing, so
    // that the save isn't cut off.
    if (!mainInitialise()) {
        *static_cast<int*>(exitCode) = kExitFailedStart;
        return;
    }
    while (g_gameStateStack->m_head && (!HostClosing() || bGameSaveActive())) mainFrame();
    mainShutdown();
}

}  // namespace

int GameMain(int argc, char** argv) {
    int exitCode = 0;
    bInitCommandLine(argc, argv);
    bRun(Main, &exitCode);
    return exitCode;
}

int mainInitialise() {
    if (!StartEngine()) return 0;
    CreateGameData();
    for (int port = 0; port < 4; ++port) {
        g_controller[port].CreateInputChannels();
        g_controller[port].BindInputChannels(port);
    }
    for (const char* event : kAnimationEvents) bkCreateEvent(event);
    AXARTSet3DDopplerScale(25000);
    bSoundInfo.use3D = 0;  // positional samples fade by the engine's own rule
    CreateManagers();

    g_diskErrorDetected = 0;
    g_timeSinceError = 100;
    // The boot state needs the resource manager, the package manager and the loading screen, so it
    // can't be pushed before CreateManagers.
    g_gameStateStack->PushState<QGM_BootGameState>("Boot");
    g_timers.StartFrame();
    return 1;
}

void mainFrame() {
    // Without a scene the states aren't updated or drawn, but menus, card and stack still are.
    if (bdBeginScene()) RunScene();
    g_gui->Update();
    g_cheat.Update();
    g_cardControl->Update();
    WatchCard();
    g_gameStateStack->Update();
    ShowPicture();
    g_timeSinceError += g_frame.m_frameTime;
    g_timers.StartFrame();
}

void mainShutdown() {
    // Only the states go here, while all managers are still alive for their destructors. The stack
    // object itself follows further down.
    g_gameStateStack->DeleteAll();
    Delete(g_cardControl);
    FlipBlack();
    if (bdBeginScene()) {
        g_debug.ScreenPrint(-200, 0, "If you can read this the game hasn't exited correctly", 100, 100, 0, nullptr);
        bdEndScene();
    }
    FlipBlack();

    g_debug.Shutdown();
    for (const char* event : kAnimationEvents) bkDeleteEvent(event);
    Delete(g_gui);
    Delete(g_packageManager);
    Delete(g_resourceManager);
    Delete(g_fxData);  // the scripts that both let go of clear themselves in it
    Delete(g_musicManager);
    Delete(g_speechManager);
    Delete(g_gameStateStack);
    Delete(g_loadingScreen);
    Delete(g_screenFx);
    DestroyGameData();
    FlipBlack();
    FlipBlack();
    bdCloseDisplay();
    // Has to be last, since the calls above still use the engine.
    StopEngine();
}

/*
 * Runs the main menu: it owns every page, updates one at a time and keeps the logo, the moving
 * street and the light behind them going. In each frame the current page, or the story start while
 * there is one, gets control, and the page it returns is shown next. Whatever opens another mode
 * is kept in m_open and run as the last step of the frame. A reset or an active loading screen
 * ends the frame before the pages get their turn. On the main page a long idle time queues a film
 * or a demo battle in the same way.
 */
#include "frontEnd.h"

#include <cmath>
#include <utility>

#include "bDisplay/display.h"
#include "bMaths/random.h"
#include "battlePlayersMenu.h"
#include "cheatsMenu.h"
#include "core/displaySettings.h"
#include "core/ownView.h"
#include "effects/fxManager.h"
#include "effects/light.h"
#include "minigamePlayersMenu.h"
#include "overlays/loadingScreen.h"
#include "overlays/overlayManager.h"
#include "progress/battleInfo.h"
#include "progress/cardControl.h"
#include "resources/fileResources.h"
#include "resources/packageManager.h"
#include "resources/resourceManager.h"
#include "sound/musicManager.h"
#include "states/gameStateStack.h"
#include "states/resetAndDisc.h"
#include "storyStart.h"

namespace {

// Both values outlive the front end object. One that is made after a reset therefore doesn't open
// the first film again, and the films and battles go on where they were.
int g_firstTimeFrontEnd = 1;
int g_attractMode = 0;  // the last one that was shown

constexpr float kEye[4] = {0, 0, -250, 1}, kTarget[4] = {0, 0, 0, 1};
constexpr float kMusicFadeOut = 0.5f, kMusicFadeIn = 2.5f;

constexpr float kMontagePart = 512, kMontageSpeed = 32;  // pixels, and pixels a second
constexpr float kLightColour[3] = {50, 80, 80};

constexpr float kIdleSeconds = 30;
constexpr float kNewState = 1;  // what the timer begins with

// The first cutscene lies over the district that it leads to.
void StartStory() {
    constexpr int kOpening = 1;
    OpenNextState(QGM_NEXT_DISTRICT);
    OpenCutscene(QGM_LEVEL_RESIDENTIAL, kOpening);
    g_gameSave.m_bonus.SetCutsceneViewed(QGM_LEVEL_RESIDENTIAL, kOpening);
}

}  // namespace

// ---- Start

QGM_FrontEnd::QGM_FrontEnd(const char* name) : QGM_ResourceGameState(name, QGM_STATE_FRONTEND) {
    WimboInit();
    // Each page is stored under its own number, so the order of the table doesn't matter. Three
    // pages have a class of their own, and the rest are described by their row alone.
    for (const QGM_MenuPageRow& row : g_menuPages) {
        std::unique_ptr<QGM_FrontEndMenu>& page = m_pages[row.page];
        switch (row.page) {
            case QGM_PAGE_BATTLEPLAYERS: page.reset(new QGM_FrontEndMenuBattle(this, row)); break;
            case QGM_PAGE_MINIGAMEPLAYERS: page.reset(new QGM_FrontEndMenuMiniGamesChar(this, row)); break;
            case QGM_PAGE_CHEATS: page.reset(new QGM_FrontEndMenuCheats(this, row)); break;
            default: page.reset(new QGM_FrontEndMenuItems(this, row)); break;
        }
    }
    CreateScenery();
    CreateLight();
    m_currentPage = m_pages[QGM_PAGE_MAIN].get();
    // Must come after CreateScenery, because a page that fades in moves the logo's set. The pages
    // are made unseen, so without this call the first one would not appear.
    m_currentPage->StartFadeIn(-1);
    if (g_firstTimeFrontEnd) OpenVideo("attract.h4m");
}

// What a page allows ends with it.
QGM_FrontEnd::~QGM_FrontEnd() { m_currentPage->StartFadeOut(); }

// What is added first lies on top.
void QGM_FrontEnd::CreateScenery() {
    const auto add = [this](const char* file, const QGM_PictureRow& picture) {
        return AddPicture(m_logoSet, LoadMenuPicture(file), picture);
    };
    const float width = float(g_displaySettings.m_width);
    m_logoSet = AddSet(*m_overlayManager, "Logo");
    m_newUnlockBanner = AddText(m_logoSet, {0, 0, QGM_TEXT_UPPER | QGM_TEXT_SHADOW, kUnseen}, "STR_NEWCHEATS");
    m_logo = AddPicture(m_logoSet,
                        g_resourceManager->AddMiscResource<QGM_TextureResource>(QGM_MISC_LOADING, "garno_logo.tga"),
                        {0, 15, 0, 0, {1, 1, 1, 0.9f}});
    add("main\\main_redbar.bmp", {0, -80, width, 8});
    m_arrow = add("generic\\arrow.tga", {-100, 84, 0, 0, kMenuRed});
    add("main\\main_redbar.bmp", {0, 100, width, 8});
    for (int i = 0; i < kMontageParts; ++i) {
        const std::string file = "main\\main_montage" + std::to_string(i + 1) + ".bmp";
        m_montage[i] = add(file.c_str(), {-kMontagePart * float(i), -32, kMontagePart});
    }
    m_backdropTexture = LoadMenuPicture("main_grad.bmp");
}

void QGM_FrontEnd::CreateLight() {
    constexpr float kAmbient[4] = {0.65f, 0.7f, 0.7f, 1}, kDirection[4] = {1, 1, 1, 1};
    m_light = m_lightManager->AddLightSource(new QGM_LightSource(0));
    m_light->SetAsDirectional(kDirection);
    m_light->Enable();
    std::ranges::copy(kAmbient, m_ambientColour);
    SetEnvironmentMap("general\\effects", "envir01.bmp");
}

int QGM_FrontEnd::Activate() {
    // Cleared here and not in the constructor, which still has to read it.
    g_firstTimeFrontEnd = 0;
    QGM_ResourceGameState::Activate();
    // Runs again on the return from a mode, so the packages, the splash picture and the music that
    // the menu needs are asked for once more.
    g_packageManager->SetMiscPackagePriority(QGM_MISC_FRONTEND, QGM_PRIORITY_NEEDED);
    g_packageManager->SetCharPackagePriority(QGM_CHAR_WIMBO, QGM_PRIORITY_NEEDED);
    m_currentPage->WantSplash(QGM_PRIORITY_MEDIUM);
    EnablePause(0);
    g_musicManager->SetCurrentTrack("frontendmusic.wav", kMusicFadeOut, kMusicFadeIn, 255);
    g_cardControl->m_watchCard = true;
    // Without this the timer could already be past the idle limit on the return, and the next film
    // would begin at once if the pad is still untouched.
    m_timer = kNewState;
    return 1;
}

// ---- Pages

void QGM_FrontEnd::ShowPage(QGM_EMenuPage page) {
    // Resolved before m_previousPage is overwritten below. Going back twice therefore leads to the
    // page where it began.
    if (page == QGM_PAGE_PREVIOUS) page = m_previousPage;
    m_currentPage->StartFadeOut();
    m_previousPage = m_currentPage->m_row.page;
    m_currentPage = m_pages[page].get();
    m_currentPage->StartFadeIn(-1);
}

void QGM_FrontEnd::BeginStory(bool halden) {
    // The page is faded out but stays the current one. While m_storyStart exists, UpdatePage
    // doesn't update the page, so it gets no input.
    m_currentPage->StartFadeOut();
    m_storyStart.reset(new QGM_StoryStart(this, halden));
}

void QGM_FrontEnd::UpdatePage() {
    if (!m_storyStart) {
        const QGM_EMenuPage next = m_currentPage->Update();
        if (next != QGM_PAGE_NONE) ShowPage(next);
    } else if (!m_storyStart->Update()) {
        // Update has returned false, so the story start is done and can be destroyed. The main
        // page is put back before the story opens, so that it is there when the menu is shown
        // again.
        m_storyStart.reset();
        ShowPage(QGM_PAGE_MAIN);
        // Queued and not called, because the rest of this frame's Update is still to come.
        OpenAfterUpdate(StartStory);
    }
}

// ---- Scenery

void QGM_FrontEnd::MoveLogo(float height, float seconds) {
    m_logoSet->AlterTo(QGM_INFO_POSITION, 0.0f, height, 0.0f, 0.0f, seconds, 0.0f, 0, QGM_TASK_EASEINOUT);
}

// Until the loading screen has gone, it begins anew in every frame.
void QGM_FrontEnd::ZoomLogo() {
    if (m_newUnlockBanner->IsActive(QGM_INFO_COLOUR)) return;  // it stands in the logo's place
    m_logo->SetInfo(QGM_INFO_COLOUR, 1, 1, 1, 0.5f);
    m_logo->AlterToIdx(QGM_INFO_COLOUR, QGM_ALPHA, 1, 0.4f, 0, 0, QGM_TASK_EASEOUT);
    m_logo->SetInfo(QGM_INFO_SCALE, 4.5f, 4.5f, 0, 0);
    m_logo->AlterTo(QGM_INFO_SCALE, 1, 1, 0, 0, 0.5f, 0, 0, QGM_TASK_OVERSHOOT);
}

// In the logo's place for a while, on the first page that has one.
void QGM_FrontEnd::ShowNewUnlocks() {
    constexpr float kSeconds = 5, kGlide = 1, kInTheSky = 60;
    // Tested in every frame, so the banner waits until the player comes to a page that has room
    // for the logo.
    if (m_currentPage->m_row.logoHeight == kOffScreen || !g_gameSave.m_bonus.AreThereSomeNewCheats()) return;
    m_newUnlockBanner->SetInfo(QGM_INFO_SCALE, 1.2f, 1.2f, 0, 0);
    m_newUnlockBanner->SetInfo(QGM_INFO_POSITION, 0, 150, 0, 0);
    m_newUnlockBanner->AlterTo(QGM_INFO_POSITION, 0, kInTheSky, 0, 0, kGlide);
    m_newUnlockBanner->SetInfo(QGM_INFO_COLOUR, 1, 1, 1, 1);
    // The banner stands for five seconds and then fades out in one. The logo below uses the same
    // delay and time the other way round, so it comes back as the banner goes.
    m_newUnlockBanner->AlterTo(QGM_INFO_COLOUR, 1, 1, 1, 0, kGlide, kSeconds);
    m_logo->SetInfo(QGM_INFO_COLOUR, 1, 1, 1, 0);
    m_logo->AlterTo(QGM_INFO_COLOUR, 1, 1, 1, 1, kGlide, kSeconds);
    WimboSetPosition(-205, 150);
}

void QGM_FrontEnd::ScrollMontage() {
    for (int i = 0; i < kMontageParts; ++i) {
        // The parts stay 512 apart and wrap together after 2048. At 20 seconds part 0 has gone 640
        // and stands at 128, while part 3 has gone 2176, wraps to 128 and stands at -384. Taking
        // off one part's width makes a part enter from beyond the left edge of the first place.
        const float way = kMontageSpeed * m_timer + kMontagePart * float(i);
        m_montage[i]->SetInfoIdx(QGM_INFO_POSITION, QGM_X,
                                 std::fmod(way, kMontagePart * kMontageParts) - kMontagePart);
    }
}

void QGM_FrontEnd::Flicker() {
    // About one frame in eight gets a light of its own, from 0.6 upwards, and all others the full
    // colour. At 0.6 the colour is 30, 48, 48.
    const bool flickers = bmRand() % 8 == 7;
    const float light = flickers ? 0.6f + 0.5f * float(bmRand()) / 0x7FFF : 1;
    m_light->SetColour(int(kLightColour[0] * light), int(kLightColour[1] * light), int(kLightColour[2] * light));
}

// ---- A frame

void QGM_FrontEnd::Update() {
    // Comes before all else, so that neither a page nor a waiting m_open can act in a front end
    // that is about to go.
    if (g_requestReset) return SoftReset();
    QGM_GameState::Update();
    m_fxManager->Update();
    // Until the loading screen has gone the pages aren't updated, so presses don't reach them, and
    // m_open keeps waiting.
    if (g_loadingScreen->IsActive()) return ZoomLogo();
    ShowNewUnlocks();
    UpdatePage();
    WimboUpdate();
    ScrollMontage();
    Flicker();
    ShowTheGame();
    // m_open is emptied before the call, so it runs once, and what the call itself may queue is
    // kept for the next frame.
    if (m_open) std::exchange(m_open, nullptr)();
}

// Another front end takes its place.
void QGM_FrontEnd::SoftReset() {
    // Left set, the request would make the next front end reset itself in its first Update.
    g_requestReset = 0;
    RequestShutdown();
    g_gameStateStack->m_nextState = QGM_NEXT_FRONTEND;
    g_musicManager->SetCurrentTrack(NameCRC{}, kMusicFadeOut, kMusicFadeIn, 255);
    bdSetScreenOffset(g_gameSave.m_options.m_screenOffsetX, g_gameSave.m_options.m_screenOffsetY);
}

// Films and battles in turn, while nobody plays.
void QGM_FrontEnd::ShowTheGame() {
    // The pad's idle time alone isn't enough, as it may still be long when a film has ended. The
    // timer starts at 1 and has to pass 30 as well.
    const bool idle = g_controller[0].m_idleTime > kIdleSeconds && m_timer > kIdleSeconds;
    if (!idle || m_currentPage->m_row.page != QGM_PAGE_MAIN) return;
    m_timer = kNewState;
    // A null stands for a demo battle. The index is raised before it is used, so from 0 the turn
    // is theqorr.h4m, a battle, attract.h4m, a battle, and then from the beginning.
    constexpr const char* kFilms[] = {nullptr, "theqorr.h4m", nullptr, "attract.h4m"};
    g_attractMode = (g_attractMode + 1) % int(std::size(kFilms));
    if (const char* film = kFilms[g_attractMode]) return OpenAfterUpdate([film] { OpenVideo(film); });
    const int arena = bmRand() % QGM_LEVEL_COUNT, variant = bmRand() % 2;
    // Copies the two numbers, since these locals are gone when Update runs the function.
    OpenAfterUpdate([=] { StartDemoBattle(arena, variant); });
}

// ---- Drawing

void QGM_FrontEnd::Draw() {
    // The ground comes first, because whatever is drawn later lies over it. The background effects
    // follow, and the foreground effects come last, once the view and its angles are set.
    DrawMenuGround(m_backdropTexture);
    m_fxManager->DrawBackgroundFx();
    bdSetIdentityObjectMatrix();
    const QGM_OwnView view(kEye, kTarget);
    bdSetFOV(g_displaySettings.m_fovX, g_displaySettings.m_fovY);
    m_fxManager->DrawForegroundFx();
}

/*
 * Shows a district's picture and title while packages load, then hands over to exploring. The
 * constructor settles which district it is, and Activate requests what its first room needs.
 * Update opens the save screen first where that is due, then counts how long the picture has been
 * shown; after enough time, and with the packages there, it fades out. The last frame of that fade
 * writes the starting place to g_gameData, clears the stack and sets the next state.
 */
#include "between/nextLevel.h"

#include <utility>

#include "core/frameInfo.h"
#include "overlays/loadingScreen.h"
#include "overlays/menuLook.h"
#include "overlays/overlayManager.h"
#include "progress/gameData.h"
#include "resources/fileResources.h"
#include "resources/packageManager.h"
#include "resources/resourceManager.h"
#include "resources/stringTable.h"
#include "states/gameStateStack.h"
#include "states/screens.h"

namespace {

constexpr float kFadeSeconds = 1, kFadeDelay = 0.2f;
constexpr float kShownSeconds = 4;
constexpr float kTitleX = 140, kTitleY = -170, kTitleSeconds = 1, kTitleScale = 1.4f;
// Shorter lists are filled up with null pointers, which Activate skips; a longer one doesn't
// compile.
constexpr size_t kMostPackages = 10;

// Whom the player meets first, and what leads there. The pictures' packages are in another order than the
// districts.
constexpr struct {
    QGM_ESplashPak picture;
    const char* file;
    const char* packages[kMostPackages];
} kDistricts[QGM_LEVEL_COUNT] = {
    {QGM_SPLASH_RESIDENTIAL,
     "residential.bmp",
     {"cutscenes\\residential\\scene2sfx", "cutscenes\\residential\\scene2", "general\\ebbert"}},
    {QGM_SPLASH_PLUMBROOKDAY,
     "plumbrookday.bmp",
     {"cutscenes\\plumbrookday\\scene1sfx", "cutscenes\\plumbrookday\\scene1",
      "levels\\residential\\ruddock_pit_day", "robots\\wimbo", "general\\marit", "general\\pikkel",
      "general\\sazzo", "robots\\garno", "levels\\residential\\arena"}},
    {QGM_SPLASH_PLUMBROOKNIGHT,
     "plumbrooknight.bmp",
     {"cutscenes\\plumbrooknight\\scene1sfx", "cutscenes\\plumbrooknight\\scene1",
      "levels\\residential\\ruddock_pit_night", "general\\marit", "robots\\garno", "robots\\wimbo",
      "robots\\parrow", "robots\\hemmet"}},
    {QGM_SPLASH_CONSTRUCTION,
     "construction.bmp",
     {"cutscenes\\construction\\scene1sfx", "cutscenes\\construction\\scene1",
      "levels\\residential\\ruddock_pit_day", "general\\marit", "general\\sazzo", "robots\\wimbo", "robots\\garno",
      "robots\\grubbet"}},
    {QGM_SPLASH_VOSSABASE,
     "vossabase.bmp",
     {"cutscenes\\vossabase\\scene1sfx", "cutscenes\\vossabase\\scene1", "general\\pikkel", "general\\sazzo"}}};

// With m_nextDistrict at -1 and m_district at 2 this gives 2; with 3 and 2 it gives 3.
int DistrictToEnter() { return g_gameData.m_nextDistrict < 0 ? g_gameData.m_district : g_gameData.m_nextDistrict; }

}  // namespace

// m_district must stay declared before m_picture and m_saved, which read it while they are
// initialised. An m_room of -1 is what Update writes before it opens the save screen, so a game
// that begins with it isn't offered a save again.
QGM_NextLevel::QGM_NextLevel(const char* name)
    : QGM_ResourceGameState(name, QGM_STATE_NEXTDISTRICT),
      m_district(DistrictToEnter()),
      m_picture(g_resourceManager->AddResource(new QGM_SplashResource(
          PackageCRC(SplashPackageName(kDistricts[m_district].picture)), kDistricts[m_district].file))),
      m_saved(m_district == QGM_LEVEL_RESIDENTIAL || g_gameData.m_room == -1) {
    auto* set = AddSet(*m_overlayManager, "District");
    m_title = AddText(
        set, {kTitleX, kTitleY, QGM_TEXT_UPPER | QGM_TEXT_SHADOW, {1, 0.9f, 0.2f, 0}, kTitleScale, kTitleScale});
    m_title->SetString(g_strings->String("STR_RESIDENTIAL", m_district));
    m_fadeIn.FadeIn(kFadeSeconds, kFadeDelay);
}

int QGM_NextLevel::Activate() {
    QGM_ResourceGameState::Activate();
    EnablePause(0);
    g_loadingScreen->HideLoading();

    const auto need = [](const std::string& package) {
        return g_packageManager->SetPackagePriority(package, QGM_PRIORITY_NEEDED);
    };
    const auto level = QGM_ELevel(m_district);
    // LaunchNextLevel takes the room from the same table, so that what is requested here fits the
    // room that is entered.
    const int room = g_districtEntranceRooms[m_district], cutscene = g_gameData.GetCutsceneNumber(m_district, room);
    need(SplashPackageName(kDistricts[m_district].picture))->m_sticky = true;
    for (const char* package : kDistricts[m_district].packages)
        if (package) need(package);
    for (QGM_ECharacter hero : {QGM_CHAR_LORNA, QGM_CHAR_HALDEN}) need(CharPackageName(hero));
    // The district is added to the first value, so these enum values must follow the order of the
    // districts.
    need(MiscPackageName(QGM_EMiscPackage(QGM_MISC_SFXRESIDENTIAL + m_district)));
    need(RoomPackageName(level, room));
    if (cutscene > 0) need(CutScenePackageName(level, cutscene));
    return 1;
}

void QGM_NextLevel::Update() {
    QGM_ResourceGameState::Update();
    // The exchange lets this through once; the next update goes on to the picture.
    if (!std::exchange(m_saved, true)) {
        g_gameData.m_room = -1;  // who loads this game begins here
        g_gameData.m_district = m_district;
        OpenLoadSave(QGM_SAVE_STORY, "Post Boss Save", nullptr, 1);
        return;
    }
    // Either is enough to go on: the picture itself, or all needed packages. Until then no time is
    // counted.
    if (!m_picture->m_loaded && !g_packageManager->FinishedLoadingNeeded()) return;

    if (m_shownSeconds == 0) SetAlpha(m_title, 1, kTitleSeconds, kTitleSeconds);
    m_shownSeconds += g_frame.m_gameFrameTime;
    m_fadeIn.Update();
    // If the packages are there after 2 seconds, the picture still stays for more than 4; if they
    // take 9, it stays until then. m_leaving keeps the fade from being started in each later
    // update.
    if (!m_leaving && m_shownSeconds > kShownSeconds && g_packageManager->FinishedLoadingNeeded()) {
        m_leaving = true;
        SetAlpha(m_title, 0, kTitleSeconds);
        m_fadeOut.FadeOut(kFadeSeconds);
    }
    if (m_fadeOut.Update() == QGM_FADESTATE_LASTFRAME) LaunchNextLevel();
}

void QGM_NextLevel::LaunchNextLevel() {
    g_gameData.m_respawn = -1;
    g_gameData.m_district = m_district;
    g_gameData.m_room = g_districtEntranceRooms[m_district];
    ClearGameStateStack();
    g_gameStateStack->m_nextState = QGM_NEXT_EXPLORE;
}

// Down to the menu; without one, only the boot state stays.
void QGM_NextLevel::ClearGameStateStack() {
    // Index 0 is never reached. A front end state ends the loop, so neither it nor what lies below
    // gets a request.
    for (int i = g_gameStateStack->GetHead() - 1; i > 0; --i) {
        QGM_GameState* state = g_gameStateStack->m_states[i];
        if (state->m_kind == QGM_STATE_FRONTEND) return;
        state->RequestShutdown();
    }
}

void QGM_NextLevel::Draw() {
    QGM_ResourceGameState::Draw();
    m_picture->Draw();
    m_fadeOut.Draw();
    m_fadeIn.Draw();
}

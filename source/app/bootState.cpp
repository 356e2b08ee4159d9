/*
 * Asks for the resources that the whole game shares, shows three logos in a row and then opens the
 * mode that the command line named. m_stage decides what an update does: at 0 no logo has been
 * shown, 1 to 3 is the current logo, and from 4 on StartMode runs instead of UpdateLogos. Each
 * time the mode ends StartMode runs again, to open it once more or to ask for shutdown. A reset
 * request puts m_stage back to 0, so that the sequence begins anew.
 */
#include "app/bootState.h"

#include <algorithm>
#include <utility>

#include "core/controller.h"
#include "overlays/fade.h"
#include "overlays/loadingScreen.h"
#include "progress/robotData.h"
#include "resources/fileResources.h"
#include "resources/packageManager.h"
#include "resources/resourceManager.h"
#include "resources/shared.h"
#include "resources/stringTable.h"
#include "sound/musicManager.h"
#include "states/gameStateStack.h"
#include "states/resetAndDisc.h"

namespace {

constexpr float kLogoSeconds = 3;
constexpr float kLogoFade = 0.5f, kFadeOutStart = 2.6f;
constexpr float kSkipFrom = 0.5f, kSkipUntil = 2.5f;
constexpr float kSkippedFade = 0.35f, kSkippedTimer = 2.7f;
constexpr float kMusicFade = 0.5f;

constexpr const char* g_textureFiles[] = {"button_y.tga",  "button_b.tga",     "button_x.tga", "button_a.tga",
                                          "button_l1.tga", "button_r1.tga",    "gcbanner.bmp", "gcicon.bmp",
                                          "button_z.tga",  "button_stick.tga", "x.tga"};
// The place of a file in this list is its index in g_textures. The assertion notices a missing or
// extra file, but not two that were swapped.
static_assert(std::size(g_textureFiles) == QGM_TEXTURE_COUNT);

constexpr const char* g_logoFiles[] = {"trenlosmall.bmp", "fabbrinsmall.bmp", "vontralsmall.bmp"};

}  // namespace

QGM_BootGameState::QGM_BootGameState(const char* name)
    : QGM_ResourceGameState(name), m_fadeIn(new QGM_FadeManager), m_fadeOut(new QGM_FadeManager) {
    g_strings =
        g_resourceManager->AddMiscResource<QGM_StringTableResource>(QGM_MISC_BOOT, "vurazadez.txt", "gametext.h");
    for (int i = 0; i < QGM_TEXTURE_COUNT; ++i) {
        g_textures[i] = g_resourceManager->AddMiscResource<QGM_TextureResource>(QGM_MISC_BOOT, g_textureFiles[i]);
    }
    for (int i = 0; i < kLogos; ++i) {
        m_logos[i] = g_resourceManager->AddMiscResource<QGM_SplashResource>(QGM_MISC_DEMOMENU, g_logoFiles[i]);
    }
    g_robotData = g_resourceManager->AddMiscResource<QGM_BattleScriptResource>(QGM_MISC_BOOT, "battlescript.txt");
}

QGM_BootGameState::~QGM_BootGameState() {
    // Nothing is deleted here: the resources came from g_resourceManager, and the shared pointers
    // are cleared so that they don't outlast this state.
    g_strings = nullptr;
    g_robotData = nullptr;
    std::ranges::fill(g_textures, nullptr);
}

int QGM_BootGameState::Activate() {
    g_canWeSoftResetYet = 1;
    g_loadingScreen->ShowLoading(1);
    QGM_GameState::Activate();  // effects, lights and sounds stay with no state
    g_packageManager->SetMiscPackagePriority(QGM_MISC_DEMOMENU, QGM_PRIORITY_NEEDED, 0);

    // Has to come before the priorities below, which depend on the chosen mode.
    m_request = ReadCommandLine();
    if (m_request.mode->code == QGM_NEXT_FRONTEND) {  // it loads during the logos
        g_packageManager->SetMiscPackagePriority(QGM_MISC_FRONTEND, QGM_PRIORITY_MEDIUM, 0);
        g_packageManager->SetCharPackagePriority(QGM_CHAR_WIMBO, QGM_PRIORITY_MEDIUM);
    }
    m_pauseEnabled = false;
    g_loadingScreen->HideLoading();
    return 1;
}

// ---- Logos

void QGM_BootGameState::Update() {
    // A reset request also stays pending until the needed packages are loaded.
    if (!g_packageManager->FinishedLoadingNeeded()) return;
    if (g_requestReset) {
        // m_firstPass lets a mode without repeats open once more. m_wasCardRead keeps its value,
        // so StartMode won't load the card's data a second time.
        g_requestReset = 0;
        m_stage = 0;
        m_firstPass = true;
        m_shutdownRequested = false;  // the last mode may just have ended
        g_musicManager->SetCurrentTrack(NameCRC{}, kMusicFade, 0, 0);
        return;
    }
    QGM_GameState::Update();
    if (m_stage <= kLogos)
        UpdateLogos();
    else
        StartMode();
    m_fadeIn->Update();
    m_fadeOut->Update();
}

void QGM_BootGameState::UpdateLogos() {
    const bool skippable = m_timer > kSkipFrom && m_timer < kSkipUntil;
    if (skippable && IsPressed(QGM_BUTTON_A)) {
        // 2.7 of 3 seconds leaves 0.3 for the short fade. It also lies beyond kSkipUntil, so
        // another press can't restart that fade.
        m_timer = kSkippedTimer;
        m_fadeIn->StopFade();
        m_fadeOut->SetFade(QGM_FADE_OPACITY, kSkippedFade, QGM_FADE_OUT, 0);
    }
    // After the third logo this raises m_stage to 4, and the next update calls StartMode.
    if (m_stage == 0 || m_timer > kLogoSeconds) StartNextLogo();
}

void QGM_BootGameState::StartNextLogo() {
    ++m_stage;
    m_timer = 0;
    m_fadeIn->SetFade(QGM_FADE_OPACITY, kLogoFade, QGM_FADE_IN, 0);
    m_fadeOut->SetFade(QGM_FADE_OPACITY, kLogoFade, QGM_FADE_OUT, kFadeOutStart);
    m_fadeIn->StartFade();
    m_fadeOut->StartFade();
}

// The mode lies above this state, which wakes up again only when the mode has ended.
void QGM_BootGameState::StartMode() {
    m_fadeIn->StopFade();
    m_fadeOut->StopFade();
    const auto& [mode, settings, film] = m_request;
    // The first call opens the load screen and returns; the next one finds the flag set and goes
    // on to the mode.
    if (mode->needsCard && !std::exchange(m_wasCardRead, true))
        return void(OpenLoadSave(QGM_LOAD_GLOBAL, "Load Global Data"));
    if (!m_firstPass && !mode->repeats) return RequestShutdown();
    m_firstPass = false;
    mode->open(settings);
    // Opened after the mode, so that the film lies on top and is seen first.
    if (!film.empty()) OpenVideo(film.c_str());
}

void QGM_BootGameState::Draw() {
    if (m_stage >= 1 && m_stage <= kLogos) m_logos[m_stage - 1]->Draw();
    m_fadeOut->Draw();
    m_fadeIn->Draw();
}

int QGM_BootGameState::ReadyToShutdown() {
    // m_firstPass holds shutdown back until a mode has been opened, also after a reset.
    return !m_firstPass && !g_packageManager->IsLoading() && QGM_ResourceGameState::ReadyToShutdown();
}

/*
 * Shows the game-over screen: the hero's animated model, two lines of text and a swirling effect.
 * The constructor builds these and starts the fade in; Activate asks for the hero's package and
 * changes the music. Update waits for a press, which starts the fade out, and the last frame of
 * that fade requests the shutdown. Draw puts both fades on after everything else.
 */
#include "between/deathGameState.h"

#include "core/controller.h"
#include "effects/fxManager.h"
#include "overlays/actorOverlay.h"
#include "overlays/menuLook.h"
#include "overlays/overlayManager.h"
#include "progress/gameData.h"
#include "resources/actorResource.h"
#include "resources/packageManager.h"
#include "resources/resourceManager.h"
#include "sound/musicManager.h"

namespace {

constexpr float kFadeSeconds = 1, kFadeDelay = 0.2f;
constexpr float kTextY = 180;

QGM_ECharacter HeroPackage() { return g_gameData.m_character == 1 ? QGM_CHAR_HALDEN : QGM_CHAR_LORNA; }

void AddHero(QGM_OverlaySet* set) {
    constexpr uint32_t kFlags = QGM_ACTOR_ANIMATED | QGM_ACTOR_DRAWN | QGM_ACTOR_UPDATED;
    constexpr float kSize = 480, kPivot[4] = {0, 200, 0, 1}, kDistance = 510, kTurn = 0.65f;
    // This tests m_character just as HeroPackage does, so that the model is looked up in its own
    // package. Whoever changes one must change the other.
    const char* model = g_gameData.m_character == 1 ? "halden.obe" : "lorna.obe";
    auto* actor = g_resourceManager->AddResource(
        new QGM_ActorResource(PackageCRC(CharPackageName(HeroPackage())), model, "breathetired", kFlags));
    auto* hero =
        set->AddOverlay(new QGM_ActorOverlay(0, 0, kSize, kSize, actor, kPivot, kDistance, 1, 1, 1, 1, 0, 0));
    hero->SetInfo(QGM_INFO_ROTATION, 0, kTurn, 0, 0);  // so that one sees how he bends
    hero->SetupFrontLight();
}

}  // namespace

QGM_DeathGameState::QGM_DeathGameState(const char* name) : QGM_ResourceGameState(name) {
    auto* set = AddSet(*m_overlayManager, "Death");
    AddText(set, {0, kTextY, QGM_TEXT_UPPER | QGM_TEXT_SHADOW}, "STR_GAMEOVER");
    AddText(set, {0, -kTextY, QGM_TEXT_UPPER | QGM_TEXT_SHADOW}, "STR_HELP_TEXT_CONTINUE");
    AddHero(set);
    m_fadeIn.FadeIn(kFadeSeconds, kFadeDelay);
    m_fxManager->StartEffect("deathswirl", nullptr, kUntilStopped, 0);
}

int QGM_DeathGameState::Activate() {
    QGM_ResourceGameState::Activate();
    EnablePause(0);
    g_packageManager->SetCharPackagePriority(HeroPackage(), QGM_PRIORITY_NEEDED);
    g_musicManager->SetCurrentTrack("lose_intro.wav", 0, 0.15f, 255);
    return 1;
}

void QGM_DeathGameState::Update() {
    QGM_ResourceGameState::Update();
    const QGM_EFadeState leaving = m_fadeOut.Update();
    // A press counts only while the fade out is idle, so that pressing again can't start it anew.
    if (leaving == QGM_FADESTATE_IDLE && IsPressed(QGM_BUTTON_A)) m_fadeOut.FadeOut(kFadeSeconds);
    if (leaving == QGM_FADESTATE_LASTFRAME) RequestShutdown();
    m_fadeIn.Update();
}

void QGM_DeathGameState::Draw() {
    QGM_ResourceGameState::Draw();
    m_fadeOut.Draw();
    m_fadeIn.Draw();
}

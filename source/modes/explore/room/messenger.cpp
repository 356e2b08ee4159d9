/*
 * Shows the messenger robot with its speech bubble and button, and moves it between three places:
 * away, waiting and speaking. The help markers drive it through Come, Speak, EndSpeech and then
 * Spin or Leave. Whether it is seen depends on two separate things, being here and being allowed
 * to be seen, so hiding it for a while doesn't make it forget that it has come.
 */
#include "room/messenger.h"

#include "overlays/actorOverlay.h"
#include "overlays/overlayManager.h"
#include "overlays/pieces.h"
#include "resources/actorResource.h"
#include "resources/fileResources.h"
#include "resources/resourceManager.h"
#include "states/resourceGameState.h"

namespace {

constexpr float kAwayX = 400, kWaitingX = 160, kWaitingY = 50, kSpeakingX = 190, kSpeakingY = 15;
constexpr float kInFront = 500;
constexpr float kFlightSeconds = 1, kSignSeconds = 0.25f, kSignDelay = 0.07f;
constexpr float kSignAlpha = 0.9f;

QGM_ActorOverlay* AddWimbo(QGM_OverlaySet* set) {
    constexpr uint32_t kFlags = QGM_ACTOR_ANIMATED | QGM_ACTOR_DRAWN | QGM_ACTOR_UPDATED | QGM_ACTOR_ENVIRONMENT;
    constexpr float kSize = 300, kPivot[4] = {0, 250, 0, 1}, kDistance = 500;
    auto* actor = g_resourceManager->AddResource(
        new QGM_ActorResource(PackageCRC(CharPackageName(QGM_CHAR_WIMBO)), "wimbo.obe", "breathe", kFlags));
    // It starts at the away place, so the first Come flies it in from the side.
    auto* wimbo = set->AddOverlay(new QGM_ActorOverlay(kAwayX, kWaitingY, kSize, kSize, actor, kPivot, kDistance, 1,
                                                       1, 1, 1, QGM_STYLE_BLENDED, 0));
    wimbo->SetupFrontLight();
    return wimbo;
}

QGM_TextureOverlay* AddSign(QGM_OverlaySet* set, const char* file) {
    auto* texture = g_resourceManager->AddMiscResource<QGM_TextureResource>(QGM_MISC_EXPLORE, file);
    return AddPicture(set, texture, {185, 160, 0, 0, kUnseen});
}

}  // namespace

QGM_Messenger::QGM_Messenger(QGM_ResourceGameState* state)
    : m_set(AddSet(*state->m_overlayManager, "Wimbo Set")),
      m_wimbo(AddWimbo(m_set)),
      m_bubble(AddSign(m_set, "speech_wimbo.tga")),
      m_button(AddSign(m_set, "icon_back_x.tga")) {
    m_set->SetVisible(0);
}

void QGM_Messenger::Wait() {
    // Another marker may call Come during a dialog; this keeps the robot at its speaking place and
    // the signs hidden.
    if (m_isSpeaking) return;
    ShowSign(true);
    WimboSetPosition(kWaitingX, kWaitingY);
}

void QGM_Messenger::Come() {
    // Noted even when the robot may not be seen now, so that a later Show can fade it in.
    m_isHere = true;
    Wait();
    m_set->AlphaFade(float(m_mayBeSeen), kFlightSeconds, 0);
}

void QGM_Messenger::Speak() {
    m_isSpeaking = true;
    ShowSign(false);
    WimboSetPosition(kSpeakingX, kSpeakingY);
    Show(1, 0);  // also while a camera case hides the rest
    WimboAnimate("openchestbreathe", 1);
}

void QGM_Messenger::EndSpeech() {
    // This has to come before Spin, whose call of Wait would otherwise return without moving the
    // robot back.
    m_isSpeaking = false;
    WimboAnimate("breathe", 1);
}

void QGM_Messenger::Leave() {
    m_isHere = false;
    ShowSign(false);
    WimboSetPosition(kAwayX, kWaitingY);
    m_set->AlphaFade(0, kFlightSeconds, 0);
}

void QGM_Messenger::Spin() {
    Wait();
    WimboAnimate("spin", 0);
}

void QGM_Messenger::Show(int on, float seconds) {
    // Kept for the next Come, which fades to this value. An absent robot stays at 0 even when it
    // is allowed.
    m_mayBeSeen = on;
    m_set->AlphaFade(on && m_isHere, seconds, 0);
}

void QGM_Messenger::ShowSign(bool on) {
    // The signs wait a moment before they appear but go without delay.
    for (QGM_TextureOverlay* sign : {m_bubble, m_button})
        sign->AlterTo(QGM_INFO_COLOUR, 1, 1, 1, on ? kSignAlpha : 0, kSignSeconds, on ? kSignDelay : 0);
}

void QGM_Messenger::WimboSetPosition(float x, float y) {
    m_wimbo->AlterTo(QGM_INFO_POSITION, x, y, kInFront, 1, kFlightSeconds, 0, 0, QGM_TASK_EASEINOUT);
}

void QGM_Messenger::WimboAnimate(const char* anim, int loop) {
    QGM_ActorResource* actor = m_wimbo->GetActor();
    // What was playing or lined up is dropped, so the new animation doesn't wait for it. One that
    // doesn't loop is followed by the default, or the robot would have nothing to play after its
    // spin.
    actor->FlushAnims(0);
    actor->PlayAnim(anim, loop, 1, 1);
    if (!loop) actor->PlayDefaultAnim(1, 0);
}

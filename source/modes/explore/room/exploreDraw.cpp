// How a room is drawn, and what its animations say.
#include "bActor/projector.h"
#include "effects/fxManager.h"
#include "overlays/overlaySet.h"
#include "resources/actorResource.h"
#include "room/explore.h"
#include "sound/sfxManager.h"

constexpr float kShadowBias = -0.1f;

// From high up the player throws a blot in place of his shadow.
void QGM_Explore::PreDraw() {
    // Until the room is initialised the player may still be NULL, so that test comes first.
    if (m_initialised && !m_player->m_simpleShadow) SetupShadowProjectorForActor(m_playerActor);
}

void QGM_Explore::Draw() {
    if (!m_initialised) return;
    m_fxManager->DrawBackgroundFx();
    RenderAllActors();
    // This asks the same question as PreDraw, which sets up the projector used here. The shadow
    // falls on the solid actors already drawn, before the transparent ones are blended over them.
    if (!m_player->m_simpleShadow)
        RenderAllActorsWithProjector(m_playerActor->m_shadowProjector.get(), 0, 0, kShadowBias);
    RenderAllActorsAlpha();
    m_collision.DrawSimpleShadows();
    m_bossTrigger.Draw();
    m_fxManager->DrawForegroundFx();
}

// The fades come after everything the base class draws, so that their black also covers it.
void QGM_Explore::DrawAll() {
    QGM_ResourceGameState::DrawAll();
    m_fadeIn.Draw();
    m_fadeOut.Draw();
}

void QGM_Explore::ShowHud(int on, float seconds) {
    m_hudSet->AlphaFade(float(on), seconds, 0);
    m_messenger.Show(on, seconds);
    if (on) {
        m_hud.lives->Show();
        m_hud.robots->Show(seconds);
        if (m_hud.battery) m_hud.battery->Show(seconds);
    } else {
        m_hud.lives->Hide();
        m_hud.robots->Hide(seconds);
        if (m_hud.battery) m_hud.battery->Hide(seconds);
    }
}

// Returns 1 for the events a room handles itself; others go on to the base class. A pushed block
// starts sliding at the moment the animation sends its event, not when the push begins.
int QGM_Explore::HandleAnimEvent(QGM_ActorResource* actor, _TBActorNodeInstance* node, uint32_t event, char* args) {
    switch (event) {
        case QGM_ANIMEVENT_MOVEBLOCK: m_player->SetBlockSliding(); return 1;
        case QGM_ANIMEVENT_FOOTSTEPLEFT: m_sfxManager->PlaySfx("footsteps\\wood_left.wav"); return 1;
        case QGM_ANIMEVENT_FOOTSTEPRIGHT: m_sfxManager->PlaySfx("footsteps\\wood_right.wav"); return 1;
        case QGM_ANIMEVENT_BOUNCE: m_sfxManager->PlaySfx("tembry_bounce.wav"); return 1;
    }
    return QGM_ResourceGameState::HandleAnimEvent(actor, node, event, args);
}

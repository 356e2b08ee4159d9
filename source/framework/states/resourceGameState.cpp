/*
 * Keeps the content of one game state and makes it current while the state is active. Resources
 * sit in one list for each kind; Activate points the global sound and effect managers at this
 * state's own, and Deactivate clears them. Update moves the play time, the actors and then the
 * effects on, but during a pause it stops after the base update and the paused effects. Events of
 * animations arrive in two static callbacks, which get the state from their context, find the
 * actor by its instance and hand the text on.
 */
#include "states/resourceGameState.h"

#include <cstdio>
#include <iterator>

#include "bActor/animUpdate.h"
#include "bActor/light.h"
#include "bDisplay/renderTarget.h"
#include "bKernel/text.h"
#include "core/colour.h"
#include "core/frameInfo.h"
#include "core/utilities.h"
#include "effects/fxManager.h"
#include "effects/light.h"
#include "effects/screenFx.h"
#include "overlays/loadingScreen.h"
#include "overlays/overlayManager.h"
#include "progress/battleInfo.h"
#include "progress/gameData.h"
#include "resources/actorResource.h"
#include "resources/fileResources.h"
#include "resources/resourceManager.h"
#include "sound/sfxManager.h"
#include "sound/speechManager.h"
#include "states/gameStateStack.h"
#include "states/pauseMenu.h"

// Both event clients get this state as their context. An event that comes before the state is head
// of the stack is dropped in FindActor.
QGM_ResourceGameState::QGM_ResourceGameState(const char* name, int kind, int withoutQuit)
    : QGM_GameState(name),
      m_fxManager(new QGM_FxManager(this)),
      m_lightManager(new QGM_LightManager),
      m_sfxManager(new QGM_SFXManager(this)),
      m_animEventClient(bkTrapEventCallback("ANIMEVENT", AnimEventCallback, this)),
      m_animEffectClient(bkTrapEventCallback("ANIMEFFECT", AnimEffectCallback, this)) {
    m_kind = kind;
    m_pauseMenu.reset(new QGM_PauseMenu(m_overlayManager.get(), 0, withoutQuit));
}

QGM_ResourceGameState::~QGM_ResourceGameState() {
    m_fxManager.reset();  // effects may sit on actors
    // The callbacks would otherwise be left with a context that points to a destroyed state.
    bkDeleteEventClient(m_animEventClient);
    bkDeleteEventClient(m_animEffectClient);
    RemoveAllResources(-1);
}

// ---- Resources

void QGM_ResourceGameState::AddResource(QGM_Resource* resource) { m_resourceLists[resource->m_kind].Add(resource); }

// Takes the resource off its list here, whereas RemoveAllResources goes through g_resourceManager.
void QGM_ResourceGameState::RemoveResource(QGM_Resource* resource) {
    m_resourceLists[resource->m_kind].Remove(resource);
}

void QGM_ResourceGameState::MoveResourceToTopOfList(QGM_Resource* resource) {
    // Without this test, AddResource would list another state's resource here as well.
    if (resource->m_owner != this) return;
    RemoveResource(resource);
    AddResource(resource);
}

void QGM_ResourceGameState::RemoveAllResources(int kind) {
    // The range is half open: -1 gives 0 to QGM_RESOURCE_COUNT, while 2 gives 2 to 3, which is
    // that one kind.
    const int first = kind < 0 ? 0 : kind;
    const int end = kind < 0 ? QGM_RESOURCE_COUNT : kind + 1;
    for (int i = first; i < end; ++i) {
        for (QGM_Resource* resource : m_resourceLists[i]) g_resourceManager->RemoveResource(resource);
    }
}

void QGM_ResourceGameState::SetEnvironmentMap(const char* package, const char* file) {
    m_environmentMap = g_resourceManager->AddResource(new QGM_TextureResource(bkStringCRC(package), file));
}

// ---- Activation

int QGM_ResourceGameState::Activate() {
    g_currSfxManager = m_sfxManager.get();
    g_currFxManager = m_fxManager.get();
    m_lightManager->EnableAllLightSources(0);
    InitFog();
    // A paused state comes back silent; Deactivate has the same test, so the two calls stay in
    // step.
    if (!m_paused) m_sfxManager->Activate();
    g_loadingScreen->ShowLoading(1);
    return QGM_GameState::Activate();
}

int QGM_ResourceGameState::Deactivate() {
    // DrawAll tests this pointer before it draws the effects over the overlays.
    g_currFxManager = nullptr;
    if (g_screenFx) g_screenFx->m_effect = nullptr;  // the next state draws its own picture
    g_currSfxManager = nullptr;
    m_lightManager->DisableAllLightSources(0);
    if (!m_paused) m_sfxManager->DeActivate();
    g_speechManager->StopSpeech();
    return QGM_GameState::Deactivate();
}

void QGM_ResourceGameState::ResetAmbientLight() {
    // The zero for blue isn't used: the next line converts blue separately, with kFullColour.r.
    const QGM_Colour colour = MakeColour(m_ambientColour[0], m_ambientColour[1], 0);
    baSetAmbientLight(colour.r, colour.g, ColourByte(m_ambientColour[2], kFullColour.r));  // blue held back, too
}

// Sets the colour and range of the fog but doesn't turn it on. That happens for each actor in
// RenderAllActors and RenderAllActorsAlpha, if m_fogEnabled is set.
void QGM_ResourceGameState::InitFog() {
    ResetAmbientLight();
    bdSetFogColour(int(m_fogColour[0]), int(m_fogColour[1]), int(m_fogColour[2]));
    bdSetFogRange(m_fogNear, m_fogFar);
}

// ---- Update

void QGM_ResourceGameState::Update() {
    QGM_GameState::Update();
    m_fxManager->UpdatePausedEffects();
    // What follows stands still in a pause, so neither play time counts it.
    if (m_paused) return;

    g_gameData.m_playTime += g_frame.m_frameTime;
    g_tournament->m_playTime += g_frame.m_frameTime;
    for (QGM_Resource* actor : m_resourceLists[QGM_RESOURCE_ACTOR]) {
        static_cast<QGM_ActorResource*>(actor)->Update();
        // An actor that is marked as removed still gets this last update, since the mark is read
        // afterwards.
        if (actor->m_removed) g_resourceManager->RemoveResource(actor);
    }
    // After the actors, so that effects sitting on them find this picture's positions.
    m_fxManager->Update();
}

void QGM_ResourceGameState::GetDebugStats(int* actors, int* drawn, int* updated, int* shadowed) {
    *actors = *drawn = *updated = *shadowed = 0;
    for (QGM_Resource* resource : m_resourceLists[QGM_RESOURCE_ACTOR]) {
        const uint32_t flags = static_cast<QGM_ActorResource*>(resource)->m_flags;
        ++*actors;
        *drawn += (flags & QGM_ACTOR_DRAWN) != 0;
        *updated += (flags & QGM_ACTOR_UPDATED) != 0;
        *shadowed += (flags & QGM_ACTOR_SHADOW) != 0;
    }
}

// ---- Help texts

namespace {

// Each number from 0 to 9 must occur once, or one entry would be written twice and another left
// unset. Text 0 goes to entry 1, for example, and text 6 to entry 0.
constexpr int g_padHelpEntries[10] = {1, 3, 8, 9, 6, 7, 0, 5, 2, 4};  // where the help screen shows each text

template <class Text>
std::unique_ptr<_QGM_PadHelpText> MakePadHelp(const Text* const (&texts)[10]) {
    auto help = std::make_unique<_QGM_PadHelpText>();
    for (int i = 0; i < 10; ++i) {
        char16_t(&entry)[64] = help->text[g_padHelpEntries[i]];
        bkStringSprintf16(entry, std::size(entry), "%s", texts[i]);
    }
    return help;
}

}  // namespace

void QGM_ResourceGameState::AddControlPadHelp(const char* const (&texts)[10]) { m_padHelp = MakePadHelp(texts); }
void QGM_ResourceGameState::AddControlPadHelp(const char16_t* const (&texts)[10]) {
    m_padHelp = MakePadHelp(texts);
}

// ---- Events of animations

namespace {

constexpr float kSlowSpeed = 0.2f;

QGM_ActorResource* FindActor(QGM_ResourceGameState* state, const _TBEventData* data) {
    // Several states on the stack may have trapped the same event; the head alone answers it.
    if (g_gameStateStack->m_head != state) return nullptr;
    for (QGM_Resource* resource : state->m_resourceLists[QGM_RESOURCE_ACTOR]) {
        auto* actor = static_cast<QGM_ActorResource*>(resource);
        // Compares addresses: the instance is a member of its actor, so a match is unique.
        // Instances outside this state's list give null.
        if (&actor->m_instance == bAnimEventInstance(data)) return actor;
    }
    return nullptr;
}

}  // namespace

void QGM_ResourceGameState::AnimEventCallback(const char*, const char* text, const _TBEventData* data,
                                              void* context) {
    auto* state = static_cast<QGM_ResourceGameState*>(context);
    QGM_ActorResource* actor = FindActor(state, data);
    // Either flag is enough here, so an actor that isn't drawn can still send events if it has
    // QGM_ACTOR_EVENTS.
    if (!actor || !(actor->m_flags & (QGM_ACTOR_DRAWN | QGM_ACTOR_EVENTS))) return;

    // The handlers may write to their arguments, but the event's text is const. What exceeds 255
    // characters is cut off.
    char copy[256];
    std::snprintf(copy, sizeof copy, "%s", text);
    char* arguments = copy;
    const uint32_t event = animEventConvertStringToEnum(&arguments);
    _TBActorNodeInstance* node = bAnimEventNode(data);
    // The state comes first; the actor gets the event when the state returns 0. An override should
    // therefore pass what it doesn't know to this class, or slow time and sound events stop
    // working.
    if (event && !state->HandleAnimEvent(actor, node, event, arguments))
        actor->HandleAnimEvent(node, event, arguments);
}

int QGM_ResourceGameState::HandleAnimEvent(QGM_ActorResource*, _TBActorNodeInstance*, uint32_t event,
                                           char* arguments) {
    switch (event) {
        case QGM_ANIMEVENT_SLOWTIME: g_frame.SetGameSpeed(kSlowSpeed, utilTakeNumber(arguments, 0)); return 1;
        case QGM_ANIMEVENT_NORMALTIME: g_frame.SetGameSpeed(1, utilTakeNumber(arguments, 0)); return 1;
        case QGM_ANIMEVENT_PLAYSFX: m_sfxManager->PlayEvent(arguments); return 1;
        case QGM_ANIMEVENT_STOPSFX: m_sfxManager->StopSample(utilTakeWord(arguments)); return 1;
    }
    return 0;
}

void QGM_ResourceGameState::AnimEffectCallback(const char*, const char* text, const _TBEventData* data,
                                               void* context) {
    auto* state = static_cast<QGM_ResourceGameState*>(context);
    QGM_ActorResource* actor = FindActor(state, data);
    // Stricter than for events: QGM_ACTOR_EVENTS doesn't help an actor that isn't drawn.
    if (!actor || !(actor->m_flags & QGM_ACTOR_DRAWN)) return;
    state->StartAnimEffect(text, std::make_unique<QGM_ActorTransformInfo>(actor, bAnimEventNode(data)->node->name));
}

void QGM_ResourceGameState::StartAnimEffect(const char* text, std::unique_ptr<QGM_TransformInfo> where) {
    char copy[256];
    std::snprintf(copy, sizeof copy, "%s", text);
    char* arguments = copy;
    // The words are taken from left to right, so the order of these three lines is the text's
    // syntax. "spark 2.5 3" runs for 2.5 seconds with value 3, and "spark" alone for 10 seconds
    // with value 0.
    const char* effect = utilTakeWord(arguments);
    const float seconds = utilTakeNumber(arguments, 10);
    const int value = int(utilTakeNumber(arguments, 0));
    QGM_FxInstance* instance = m_fxManager->StartEffect(effect, std::move(where), seconds, value);
    // StartEffect can give null, and then there is nothing to mark.
    if (instance) instance->m_flags |= QGM_FX_VOLATILE;
}

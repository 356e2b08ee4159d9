// The base of every state with content: it owns resources, effects, lights and sound effects, which are the current
// ones while the state is active.
#pragma once

#include <functional>

#include "core/objectList.h"
#include "resources/resource.h"
#include "states/gameState.h"

struct _TBActorNodeInstance;
struct _TBEventClient;
struct _TBEventData;
struct _TBRenderTarget;
class CBShadowProjector;
class QGM_ActorResource;
class QGM_FxManager;
class QGM_LightManager;
class QGM_SFXManager;
class QGM_TextureResource;
class QGM_TransformInfo;

// Receives shadows where no mesh does: a level patch that should lie a little above the ground.
void DrawShadowFloor(float x, float y, float z, float reachX = 3750, float reachZ = 7500);

class QGM_ResourceGameState : public QGM_GameState {
  public:
    // withoutQuit leaves "quit battle" out of the pause menu.
    explicit QGM_ResourceGameState(const char* name, int kind = QGM_STATE_PLAIN, int withoutQuit = 0);
    ~QGM_ResourceGameState() override;

    void DrawAll() override;
    void Draw() override;
    void Update() override;
    void CreateGUI() override;
    int Activate() override;
    int Deactivate() override;
    virtual void PreDraw() {}
    virtual void PostDraw() {}
    // Non-zero when the state handled the event. The arguments may be written to.
    virtual int HandleAnimEvent(QGM_ActorResource* actor, _TBActorNodeInstance* node, uint32_t event,
                                char* arguments);

    // An effect as animations say it: EFFECT [SECONDS [VALUE]].
    void StartAnimEffect(const char* text, std::unique_ptr<QGM_TransformInfo> where);

    void AddResource(QGM_Resource* resource);
    void RemoveResource(QGM_Resource* resource);
    void MoveResourceToTopOfList(QGM_Resource* resource);
    void RemoveAllResources(int kind);  // -1: of every kind
    void GetDebugStats(int* actors, int* drawn, int* updated, int* shadowed);

    void ResetAmbientLight();
    void InitFog();
    void SetEnvironmentMap(const char* package, const char* file);

    // Texts for move, move, jump, action, message, pit hint, camera, zoom, pause, puzzle angle.
    void AddControlPadHelp(const char* const (&texts)[10]);
    void AddControlPadHelp(const char16_t* const (&texts)[10]);

    int SetupShadowProjectorsForAllActors();  // returns how many
    int SetupShadowProjectorForActor(QGM_ActorResource* actor);
    void RenderAllActors();
    void RenderAllActorsAlpha();
    void RenderAllActorsWithProjector(CBShadowProjector* projector, int drawActors, int stage, float zBias);
    // The actors between the effects behind and before them. Shadows are laid on what is opaque.
    void RenderScene(const std::function<void()>& layShadows);
    void LayShadowsOnGround(float height);  // that is level; each near its actor
    // The callback draws what receives the shadows, once for every eight of them when batched.
    void RenderSecondPassShadowsWithCallback(void (*drawReceivers)(float*, float, _TBRenderTarget*), int batched);

    QGM_ObjectList<QGM_Resource> m_resourceLists[QGM_RESOURCE_COUNT];
    float m_ambientColour[4] = {1, 1, 1, 1};
    float m_shadowDirection[4] = {0, 1, 0, 1};  // from an actor to its shadow light
    int m_shadowDensity = 150;
    int m_fogEnabled = 0;
    float m_fogColour[4] = {0, 0, 0, 1};  // 0 to 255
    float m_fogNear = 250;
    float m_fogFar = 10000;
    std::unique_ptr<QGM_FxManager> m_fxManager;
    std::unique_ptr<QGM_LightManager> m_lightManager;
    std::unique_ptr<QGM_SFXManager> m_sfxManager;
    QGM_TextureResource* m_environmentMap = nullptr;

  private:
    template <class Action>
    void ForEachActor(Action action);
    template <class Action>
    void ForEachVisibleActor(Action action);
    int DrawShadow(QGM_ActorResource* actor, float farPlane);
    void DrawReceiver(QGM_ActorResource* actor, CBShadowProjector* projector, int drawActor, int stage);

    static void AnimEventCallback(const char* event, const char* text, const _TBEventData* data, void* context);
    static void AnimEffectCallback(const char* event, const char* text, const _TBEventData* data, void* context);

    _TBEventClient* m_animEventClient;
    _TBEventClient* m_animEffectClient;
};

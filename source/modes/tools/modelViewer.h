// Shows the models that the engine holds, one at a time or two opposite each other, and plays their animations.
// Two actors act out an attack: the hits of one play the recoils of the other.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "core/camera.h"
#include "core/timeSpan.h"
#include "fxEditor.h"
#include "resources/actorResource.h"
#include "states/resourceGameState.h"

class CBPivotCamera;
class QGM_LightSource;
class QGM_Overlay;
class QGM_OverlaySet;
class QGM_ProceduralTexture;
class QGM_StringOverlay;
class QGM_TextureOverlay;
struct _QGM_GuiItem;

class QGM_ModelViewActor : public QGM_ActorResource {
  public:
    using QGM_ActorResource::QGM_ActorResource;

    int HandleAnimEvent(_TBActorNodeInstance* node, uint32_t event, char* arguments) override;
    void OnAnimEnded(_TBActorNodeInstance* node, const _TBActorAnimSegment* segment, void* context) override;

    int m_animIndex = -1;      // of the selected segment
    bool m_weakRecoil = true;  // the next single hit plays the weak one
};

class QGM_ModelView : public QGM_ResourceGameState {
  public:
    explicit QGM_ModelView(const char* name);
    ~QGM_ModelView() override;

    void Draw() override;
    void PostDraw() override { m_fxEditor.DrawParams(); }
    void Update() override;
    void CreateGUI() override;
    int Activate() override;
    void RespondToPackageChanges() override;
    int HandleAnimEvent(QGM_ActorResource* actor, _TBActorNodeInstance* node, uint32_t event,
                        char* arguments) override;

    void ResetActorList();  // keeps the actors that are still loaded
    int ChangeActor(int index);
    int ChangeAnim(int index);
    void ToggleActor();
    void SetDualActors(int on);
    void StartupAutoRotate();

    struct ListedActor {
        std::string file;
        NameCRC name{};
    };
    std::vector<ListedActor> m_actorList;
    int m_actorIndex[2] = {-1, -1};
    QGM_ModelViewActor* m_actors[2] = {};
    QGM_ModelViewActor* m_currentActor = nullptr;  // the one of the active slot, on which the controls act

  private:
    void CreateLights();
    void CreateCameras();
    void CreateMainSet();
    void CreateHelpSet();
    void CreateHintSet();
    static void SwingHint(QGM_Overlay* hint, int in, float delay = 0);  // edge-on while it doesn't apply
    QGM_StringOverlay* AddHint(float x, float y, uint32_t side, const char* format, const char* key);

    void UpdateActor();
    void PutActorsBack();
    void UpdatePivotCamera();
    void UpdateButtons();
    void ShowHelp(int on);
    void UseCameraNode(int on);
    void StartScorch();
    void StopScorches();
    void DrawFloor() const;

    void CreateCurrentActor(const ListedActor& listed, const float* orientation);
    void RemoveActor(int slot);
    void OfferCloseUp();
    void ShowNames();  // of the current actor and its selected animation
    void FocusOnActor();
    void KeepPlaying(QGM_ModelViewActor* actor);
    void Recoil(std::initializer_list<const char*> anims, int loopLast);
    static int GuiCallback_ModelView(_QGM_GuiItem item, void* context);

    QGM_FxEditor m_fxEditor;

    std::unique_ptr<CBPivotCamera> m_pivotCamera;
    QGM_Camera m_nodeCamera{QGM_AIM_ORIENTATION};  // follows the node "camera" of an actor
    QGM_TimeSpan m_rotateStart;                    // until it turns at full speed

    QGM_LightSource* m_lights[2] = {};
    QGM_ProceduralTexture* m_grassTexture = nullptr;

    QGM_OverlaySet* m_mainSet = nullptr;
    QGM_OverlaySet* m_helpSet = nullptr;
    QGM_OverlaySet* m_hintSet = nullptr;
    QGM_StringOverlay* m_titleText = nullptr;
    QGM_StringOverlay* m_actorNameText = nullptr;
    QGM_StringOverlay* m_animInfoText = nullptr;
    QGM_StringOverlay* m_animNameText = nullptr;
    QGM_TextureOverlay* m_progressBar = nullptr;
    QGM_StringOverlay* m_hintCameraNode = nullptr;
    QGM_StringOverlay* m_hintToggleActor = nullptr;

    // The first six are items of the debug menu.
    bool m_showFloor = true;
    bool m_funkyFloor = false;
    bool m_autoRotation = false;  // while pad 1 idles
    bool m_applyMotion = false;   // actors go where their animations go
    bool m_animCycling = false;
    bool m_useCameraNode = false;
    bool m_autoRotating = false;
    bool m_showHelp = false;
    bool m_dualActors = false;
    int m_activeActor = 0;
    int m_cameraActor = 0;  // whose camera node the view follows
};

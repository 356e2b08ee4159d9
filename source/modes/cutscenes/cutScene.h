// A scripted scene from a package of its own. "spider.obe" there tells what happens, step by step (spiderActor.h),
// and "script.cut" who plays where (cutSceneScript.h). Start ends it. What can't be played is left out, so that the
// state below goes on in any case.
#pragma once

#include <vector>

#include "core/steps.h"
#include "cutSceneCamera.h"
#include "overlays/fade.h"
#include "roomScenery.h"
#include "states/resourceGameState.h"

class QGM_CutSceneActor;
class QGM_CutSceneSpiderActor;
class QGM_FxInstance;
class QGM_LightSource;
class QGM_ScriptResource;
struct _TBAudioStream;

inline int t_debugCutscene = 0;    // shows what goes on, and lets a scene be stopped and read again
inline int t_drawCutSceneCam = 0;  // shows where the camera is

enum QGM_ECutSceneState {
    QGM_CUTSCENE_LOAD,  // its script and skeleton
    QGM_CUTSCENE_CAST,  // who and what plays in it
    QGM_CUTSCENE_PLAY,
    QGM_CUTSCENE_PAUSED,  // for debugging
    QGM_CUTSCENE_FADEOUT
};

class QGM_CutScene : public QGM_ResourceGameState {
  public:
    QGM_CutScene(int district, int scene, const char* name);
    ~QGM_CutScene() override;

    int Activate() override;
    void Update() override;
    void PreDraw() override;
    void Draw() override;
    void PostDraw() override;
    int HandleAnimEvent(QGM_ActorResource* actor, _TBActorNodeInstance* node, uint32_t event,
                        char* arguments) override;

    // Whoever belongs to a group is shown and hidden with it. A group can have its own light.
    void HideGroup(int group);
    void ShowGroup(int group);
    void SetGroup(int group);  // and no other

    QGM_ECutSceneState GetState() const { return QGM_ECutSceneState(m_steps.GetStep()); }

    QGM_CutSceneSpiderActor* m_skeleton = nullptr;
    std::vector<QGM_CutSceneActor*> m_actors;
    QGM_CutSceneCamera m_camera;

  private:
    enum WaitKind { WAIT_NONE, WAIT_TASKS, WAIT_VALIDACTION };
    struct GroupLighting : _QGM_CutSceneLighting {
        int group = 1;
        bool isReplaceable = false;  // by that of a room that is read later
    };
    struct ExtraScript {  // of a room that is part of the scenery
        QGM_ScriptResource* script;
        QGM_CutSceneActor* room;
        std::string package;
        bool withoutMovingBlocks;
    };
    struct RoomEffect {
        int group;
        QGM_SceneEffect effect;
        QGM_FxInstance* running = nullptr;
    };
    struct EventRow;
    static const EventRow kEvents[];

    // Its course
    static std::span<const QGM_StepRow<QGM_CutScene>> Steps();
    void LoadScene();
    void WaitForScene();
    void LoadCast();
    void WaitForCast();
    void Begin();
    void Play();
    void StayPaused();
    void FadeOut();
    void WaitForBlack();
    void SetPackagePriorities();
    bool IsSkipped() const;
    bool UpdateDebug();
    void PauseSpeech();
    void ResumeSpeech();
    void UpdateCutScene();
    void UpdateWait();
    bool IsWaitOver() const;

    // Who and what plays in it
    void ParseScript();
    NameCRC PackageOf(const QGM_CutSceneSection& section);
    void AddPlayer(const QGM_CutSceneSection& section);
    void PutOnNode(QGM_CutSceneActor* actor);
    void AddFace(NameCRC package);
    void AddScenery(const QGM_CutSceneSection& section);
    void ParseExtraScripts();
    QGM_CutSceneActor* AddPiece(const QGM_SceneryPiece& piece, const QGM_CutSceneActor* room);
    void RemoveCast();

    // Groups
    void AddLighting(const GroupLighting& lighting);
    void SetLighting(int group);
    void Light(const _QGM_CutSceneLighting& lighting);
    void HideActor(QGM_CutSceneActor* actor);
    void ShowActor(QGM_CutSceneActor* actor);
    void StartRoomEffects(int group);
    void StopRoomEffects(int group);

    // Events
    void PlayVoiceOver(char* arguments);
    void WaitFor(int node, WaitKind kind);
    void Attach(QGM_CutSceneActor* actor, char* arguments);
    void Cut(char* arguments);
    void Pan(char* arguments);
    void StopFace();
    void UpdateFace();

    // Drawing
    void LayShadows();
    void DrawSimpleShadows();
    void DrawBars();
    void DrawSpider();
    void DrawDebug();

    const std::string m_package;
    QGM_Steps<QGM_CutScene> m_steps{this, Steps()};
    float m_playTime = 0;  // seconds since its first picture
    QGM_ScriptResource* m_script = nullptr;
    std::vector<std::string> m_castPackages;
    std::vector<ExtraScript> m_extraScripts;
    std::vector<GroupLighting> m_lightings;
    std::vector<RoomEffect> m_roomEffects;
    QGM_LightSource* m_sun;
    QGM_FadeManager m_fade;

    QGM_TextureResource* m_glow;
    QGM_TextureResource* m_face = nullptr;  // on the mascot's belly
    float m_faceTime = -1;                  // negative: it is still

    QGM_CutSceneActor* m_waitedActor = nullptr;
    WaitKind m_waitKind = WAIT_NONE;
    _TBAudioStream* m_voiceOver = nullptr;
};

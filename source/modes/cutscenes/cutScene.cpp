/*
 * Plays a scene from a script and a skeleton. It first loads these two, then the cast's packages,
 * and only then plays, fades to black and shuts itself down. While it plays, the skeleton can halt
 * at a wait, and UpdateWait lets it carry on once an actor or a voice is done. m_playTime runs
 * along to tell when START may skip the scene. The debug keys add a pause and a fresh start from
 * the cast step.
 */
#include "cutScene.h"

#include <algorithm>

#include "bKernel/log.h"
#include "core/controller.h"
#include "core/frameInfo.h"
#include "cutSceneActor.h"
#include "effects/light.h"
#include "overlays/loadingScreen.h"
#include "resources/fileResources.h"
#include "resources/packageManager.h"
#include "resources/resourceManager.h"
#include "sound/musicManager.h"
#include "sound/sfxManager.h"
#include "sound/speechManager.h"
#include "spiderActor.h"

namespace {

constexpr float kFadeInSeconds = 1, kFadeInDelay = 0.2f, kFadeOutSeconds = 1.5f;
constexpr float kLateSeconds = 0.5f;      // in which whoever wanted to end it doesn't pause what follows
constexpr float kUnskippableSeconds = 1;  // whoever ends the scene before doesn't mean this one

}  // namespace

QGM_CutScene::QGM_CutScene(int district, int scene, const char* name)
    : QGM_ResourceGameState(name),
      m_package(CutScenePackageName(QGM_ELevel(district), scene)),
      m_sun(m_lightManager->AddLightSource(new QGM_LightSource(0))),
      m_glow(g_resourceManager->AddMiscResource<QGM_TextureResource>(QGM_MISC_EFFECTS, "glow.bmp")) {
    SetEnvironmentMap(MiscPackageName(QGM_MISC_EFFECTS).c_str(), "envir01.bmp");
    EnablePause(0);
    Light({.sun = {1, 1, 1}, .sunDirection = {1, 1, -1}});
    m_steps.Begin(QGM_CUTSCENE_LOAD);
}

// The sound is stopped here rather than in a step, because a skipped or failed scene may never
// reach the fade-out.
QGM_CutScene::~QGM_CutScene() {
    g_speechManager->StopSpeech();
    m_sfxManager->StopAllChannels();
    StopFace();  // others wear it, too
    g_controller[0].IgnoreButton(QGM_BUTTON_START, kLateSeconds);
}

int QGM_CutScene::Activate() {
    QGM_ResourceGameState::Activate();
    SetPackagePriorities();
    m_camera.Activate();
    g_musicManager->SetCurrentTrack(NameCRC{}, 0.5f, 2.5f, 255);
    return 1;
}

void QGM_CutScene::SetPackagePriorities() {
    g_packageManager->SetPackagePriority(m_package, QGM_PRIORITY_NEEDED);
    // Until the script has been parsed the cast isn't known. LoadCast calls this again, and by
    // then the state must no longer be LOAD, or the cast would not be loaded.
    if (GetState() == QGM_CUTSCENE_LOAD) return;
    g_packageManager->SetPackagePriority(m_package + "sfx", QGM_PRIORITY_NEEDED);
    for (const std::string& package : m_castPackages)
        g_packageManager->SetPackagePriority(package, QGM_PRIORITY_NEEDED);
}

// ---- Its course

std::span<const QGM_StepRow<QGM_CutScene>> QGM_CutScene::Steps() {
    using Scene = QGM_CutScene;
    // The fourth entry runs on leaving, so speech goes on again however the pause ends.
    static constexpr QGM_StepRow<Scene> kRows[] = {
        {QGM_CUTSCENE_LOAD, &Scene::LoadScene, &Scene::WaitForScene},
        {QGM_CUTSCENE_CAST, &Scene::LoadCast, &Scene::WaitForCast},
        {QGM_CUTSCENE_PLAY, nullptr, &Scene::Play},
        {QGM_CUTSCENE_PAUSED, &Scene::PauseSpeech, &Scene::StayPaused, &Scene::ResumeSpeech},
        {QGM_CUTSCENE_FADEOUT, &Scene::FadeOut, &Scene::WaitForBlack}};
    return kRows;
}

void QGM_CutScene::Update() { m_steps.Update(g_frame.m_frameTime); }

void QGM_CutScene::LoadScene() {
    const NameCRC package = PackageCRC(m_package);
    m_skeleton = g_resourceManager->AddResource(new QGM_CutSceneSpiderActor(package));
    m_script = g_resourceManager->AddResource(new QGM_ScriptResource(package, "script.cut"));
}

void QGM_CutScene::WaitForScene() {
    QGM_ResourceGameState::Update();
    if (m_script->m_loaded && m_skeleton->m_loaded) return m_steps.Begin(QGM_CUTSCENE_CAST);
    const QGM_Package* const package = g_packageManager->GetPackageHandle(m_package);
    // Still on its way: neither loaded nor given up. Past this line nothing more will come, so the
    // scene is dropped instead of waiting forever.
    if (!package->m_loaded && package->GetPriority() == QGM_PRIORITY_NEEDED) return;
    if (package->m_loaded)  // otherwise the package manager has said why
        bkPrintf("QGM_CutScene: *** '%s' has no %s: the scene is left out ***\n", m_package.c_str(),
                 m_script->m_loaded ? "skeleton" : "script");
    RequestShutdown();
}

void QGM_CutScene::LoadCast() {
    m_skeleton->InitialiseForCutscene();
    // Before the priorities, which need the names of the cast's packages.
    ParseScript();
    SetPackagePriorities();
    g_loadingScreen->ShowLoading(1);
}

void QGM_CutScene::WaitForCast() {
    QGM_ResourceGameState::Update();
    if (!g_packageManager->FinishedLoadingNeeded()) return;
    ParseExtraScripts();
    Begin();
    m_steps.Begin(QGM_CUTSCENE_PLAY);
}

void QGM_CutScene::Begin() {
    g_loadingScreen->HideLoading();
    m_skeleton->GetCameraNodeInfo(1, m_camera.m_position, m_camera.m_aim);
    SetLighting(1);
    m_fade.FadeIn(kFadeInSeconds, kFadeInDelay);
    // A debug restart comes through here, too, so START is then ignored for a second again.
    m_playTime = 0;
}

void QGM_CutScene::Play() {
    if (IsSkipped()) return RequestShutdown();
    if (t_debugCutscene && UpdateDebug()) return;
    UpdateFace();
    UpdateCutScene();
    // The moves may end before the last words, so both are awaited.
    if (m_skeleton->CutSceneEnded() && m_skeleton->AllSpeechFinished()) m_steps.Begin(QGM_CUTSCENE_FADEOUT);
}

void QGM_CutScene::FadeOut() { m_fade.FadeOut(kFadeOutSeconds); }

void QGM_CutScene::WaitForBlack() {
    if (IsSkipped()) return RequestShutdown();
    // The skeleton is no longer updated here, but the time still counts for IsSkipped.
    m_playTime += g_frame.m_frameTime;
    QGM_ResourceGameState::Update();
    const QGM_EFadeState fade = m_fade.Update();
    // Relies on the order of the fade states: what lies from LASTFRAME to IDLE counts as finished.
    if (fade >= QGM_FADESTATE_LASTFRAME && fade <= QGM_FADESTATE_IDLE) RequestShutdown();
    m_camera.Update();
}

bool QGM_CutScene::IsSkipped() const { return m_playTime > kUnskippableSeconds && IsPressed(QGM_BUTTON_START); }

// ---- A picture of it

void QGM_CutScene::UpdateCutScene() {
    QGM_ResourceGameState::Update();
    m_playTime += g_frame.m_frameTime;
    // Before the skeleton, so that a wait that has ended lets it move in the same picture.
    UpdateWait();
    m_skeleton->Update();
    m_fade.Update();
    m_camera.Update();
}

void QGM_CutScene::UpdateWait() {
    if (m_waitedActor && IsWaitOver()) {
        // Cleared, or the actor's next wait of this kind would be over at once.
        if (m_waitKind == WAIT_VALIDACTION) m_waitedActor->m_flags &= ~QGM_ACTOR_VALIDACTION;
        m_waitedActor = nullptr;
        m_skeleton->CarryOn();
    }
    if (m_voiceOver && g_speechManager->HasSpeechFinished(m_voiceOver)) {
        m_voiceOver = nullptr;
        m_skeleton->CarryOn();
    }
}

// Until he has done everything, or until the moment of his move that counts.
bool QGM_CutScene::IsWaitOver() const {
    if (m_waitKind == WAIT_TASKS) return !m_waitedActor->HasTasks();
    // A move that ends without its moment also ends the wait, or the scene would hang.
    return m_waitedActor->m_flags & QGM_ACTOR_VALIDACTION || m_waitedActor->HasAnimEnded();
}

// ---- For debugging

// Y goes on to the next wait, B begins anew and A stops. True when the scene does.
bool QGM_CutScene::UpdateDebug() {
    // Y by itself returns false, so the picture still goes on; B and A change the step and end
    // Play for this picture.
    if (IsPressed(QGM_BUTTON_Y)) {
        g_speechManager->StopSpeech();
        m_skeleton->CarryOn();
    }
    if (IsPressed(QGM_BUTTON_B))
        m_steps.Begin(QGM_CUTSCENE_CAST);
    else if (IsPressed(QGM_BUTTON_A))
        m_steps.Begin(QGM_CUTSCENE_PAUSED);
    else
        return false;
    return true;
}

void QGM_CutScene::PauseSpeech() { g_speechManager->PauseSpeech(); }
void QGM_CutScene::ResumeSpeech() { g_speechManager->ResumeSpeech(); }

// X shows the next picture.
void QGM_CutScene::StayPaused() {
    // The plain update of the base, so the scene stands still; UpdateCutScene runs the fuller one
    // when X asks for a picture.
    QGM_GameState::Update();
    if (IsPressed(QGM_BUTTON_A)) m_steps.Begin(QGM_CUTSCENE_PLAY);
    if (IsPressed(QGM_BUTTON_X)) UpdateCutScene();
}

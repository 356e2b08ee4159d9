/*
 * Couples a robot's animations with its voice: m_anims and m_speech share one index, so an
 * animation and the sample named after it start together. The samples are registered for the
 * robot's whole life, while the animation pointers are looked up after loading and cleared on
 * unloading. One sample is tracked at a time in m_currentSpeech, and volume and pitch changes act
 * on that one. The end of a recoil is passed on to the owner, so that the view can return to the
 * attack.
 */
#include "fight/battleRobot.h"

#include <algorithm>

#include "resources/resourceManager.h"
#include "resources/robotShadows.h"
#include "sound/sfxResource.h"
#include "states/resourceGameState.h"

namespace {

// The order must match QGM_ERobotAnimations, because the enum value indexes this list, the
// animations and the samples. The assert below checks the count alone and would not notice two
// swapped names.
constexpr const char* g_robotAnimNames[] = {
    "breathe",
    "breathehurt",
    "breathevirus",
    "attack1",
    "attack2",
    "attack3",
    "attack4",
    "attack1b",
    "attack2b",
    "attack3b",
    "attack4b",
    "attack1c",
    "attack2c",
    "attack3c",
    "attack4c",
    "recoilweak",
    "recoilweak2",
    "recoilstrong",
    "recoilintoloopweak",
    "recoilloopweak",
    "recoiloutofloopweak",
    "recoilintoloopstrong",
    "recoilloopstrong",
    "recoiloutofloopstrong",
    "intobattle",
    "outofbattle",
    "knockedout",
    "knockedoutloop",
    "statedead",
    "statedeadloop",
    "statechangea",
    "statechangeb",
    "statechangec",
    "resultshappy",
    "resultsunhappy",
    "idle1",
    "idle2",
    "explode",
    "reform",
    "powerup",
    "powerdown",
};
static_assert(std::size(g_robotAnimNames) == QGM_RANIM_COUNT);

// Arenas are large: their lights stand farther off.
constexpr float kShadowDistance = 3;

constexpr float kSpeechRange = 40;

// "ga_breathe.wav"
std::string SampleName(QGM_ERobot robot, int anim) {
    // Darno borrows only the file names of Garno; the constructor still takes the package from the
    // robot itself.
    const std::string voice = g_robotDirNames[robot == QGM_ROBOT_DARNO ? QGM_ROBOT_GARNO : robot];
    return voice.substr(0, 2) + "_" + g_robotAnimNames[anim] + ".wav";
}

}  // namespace

QGM_BattleRobotResource::QGM_BattleRobotResource(NameCRC package, const char* modelFile, QGM_ERobot robot)
    : QGM_ActorResource(package, modelFile, g_robotAnimNames[QGM_RANIM_BREATHE],
                        QGM_ACTOR_ANIMATED | QGM_ACTOR_DRAWN | QGM_ACTOR_UPDATED | QGM_ACTOR_ENVIRONMENT) {
    const NameCRC speech = PackageCRC(RobotSpeechPackageName(robot));
    // Each animation gets an entry, which lets Speak index the array directly.
    for (int i = 0; i < QGM_RANIM_COUNT; ++i)
        m_speech[i] = g_resourceManager->AddResource(new QGM_SfxResource(speech, SampleName(robot, i).c_str()));
    // Three times the distance with a third of the angle keeps the lit width about the same:
    // distance 10 at 30 degrees becomes 30 at 10 degrees, and the product stays 300.
    m_shadowLightDistance = g_robotShadowInfo[robot].distance * kShadowDistance;
    m_shadowViewAngle = g_robotShadowInfo[robot].viewAngle / kShadowDistance;
}

QGM_BattleRobotResource::~QGM_BattleRobotResource() {
    for (QGM_SfxResource* speech : m_speech) g_resourceManager->RemoveResource(speech);
}

// ---- Coming and going

void QGM_BattleRobotResource::AfterLoaded() {
    // The names can be looked up only once the model is there, hence here and not in the
    // constructor.
    for (int i = 0; i < QGM_RANIM_COUNT; ++i) m_anims[i] = FindAnim(g_robotAnimNames[i]);
    constexpr struct {
        QGM_ERobotAnimations anim;
        const char* substitute;
    } kSubstitutes[] = {{QGM_RANIM_INTOBATTLE, "entrance"},
                        {QGM_RANIM_STATEDEADLOOP, "statedead"},
                        {QGM_RANIM_KNOCKEDOUTLOOP, "knockedout"},
                        {QGM_RANIM_BREATHEHURT, "breathe"}};
    // A substitute fills a gap but never replaces an animation the model has. If it is missing as
    // well, the entry stays null.
    for (const auto& [anim, substitute] : kSubstitutes)
        if (!m_anims[anim]) m_anims[anim] = FindAnim(substitute);
    QGM_ActorResource::AfterLoaded();
}

void QGM_BattleRobotResource::Unload() {
    // Cleared first, so that no pointer into the model outlives it.
    std::ranges::fill(m_anims, nullptr);
    QGM_ActorResource::Unload();
}

// ---- Playing

// What it can't play leaves it as it is, but is heard.
void QGM_BattleRobotResource::PlayAnimAndSpeech(QGM_ERobotAnimations anim, int loop, int blend) {
    if (HasAnim(anim)) {
        FlushAnims(0);
        PlayAnim(m_anims[anim], loop, blend, 1);
    }
    Speak(anim, loop);
}

void QGM_BattleRobotResource::SetDefaultAnimAndSpeech(QGM_ERobotAnimations anim, int blend) {
    // The base class is given just the animation, so its number is kept here for PlayDefaultAnim
    // to find the matching sample.
    m_defaultAnim = anim;
    SetDefaultAnim(m_anims[anim], blend, 0);
}

void QGM_BattleRobotResource::ClearDefaultAnimAndSpeech() {
    m_defaultAnim = QGM_RANIM_NONE;
    ClearDefaultAnim();
}

void QGM_BattleRobotResource::FlushAnimsAndSpeech() {
    FlushAnims(0);
    StopAllSpeech();
}

void QGM_BattleRobotResource::JumpToEndOf(QGM_ERobotAnimations anim) { MoveToEndOfAnim(m_anims[anim]); }

int QGM_BattleRobotResource::PlayDefaultAnim(int blend, float startFraction) {
    const int started = QGM_ActorResource::PlayDefaultAnim(blend, startFraction);
    // The sample is not looped but spoken anew each time the default animation starts. If the base
    // class started nothing, the present voice goes on undisturbed.
    if (started && m_defaultAnim != QGM_RANIM_NONE) Speak(m_defaultAnim, 0);
    return started;
}

void QGM_BattleRobotResource::OnAnimEnded(_TBActorNodeInstance* node, const _TBActorAnimSegment* segment,
                                          void* context) {
    constexpr QGM_ERobotAnimations kRecoils[] = {QGM_RANIM_RECOILWEAK, QGM_RANIM_RECOILSTRONG,
                                                 QGM_RANIM_RECOILOUTOFLOOPWEAK, QGM_RANIM_RECOILOUTOFLOOPSTRONG};
    // The segment is recognised by its pointer. For a looping recoil only the part that leads out
    // of the loop counts; the end of the way in or of the loop itself must not move the camera.
    const bool recovered = std::ranges::any_of(kRecoils, [&](auto anim) { return m_anims[anim] == segment; });
    // An owner that is no audience gives null here and is not told.
    auto* audience = dynamic_cast<QGM_RobotAudience*>(m_owner);
    if (recovered && audience) audience->ReturnToAttackCamAfterRecoil();
    QGM_ActorResource::OnAnimEnded(node, segment, context);
}

// ---- Its voice

void QGM_BattleRobotResource::Speak(QGM_ERobotAnimations anim, int loop) {
    // The old sample must stop before the pointer is overwritten, or nothing could reach it to
    // silence it.
    StopAllSpeech();
    // The second weak recoil uses the voice of the first.
    m_currentSpeech = m_speech[anim == QGM_RANIM_RECOILWEAK2 ? QGM_RANIM_RECOILWEAK : anim];
    m_currentSpeech->PlaySpeech(m_speechVolume, 1, 0, loop, nullptr, kSpeechRange);
}

void QGM_BattleRobotResource::StopAllSpeech() {
    if (m_currentSpeech) m_currentSpeech->StopSample();
    m_currentSpeech = nullptr;
}

void QGM_BattleRobotResource::SetSpeechVolume(float volume) {
    // Kept for the samples that follow, even when the robot is silent now.
    m_speechVolume = volume;
    if (m_currentSpeech) m_currentSpeech->SetChannelVolume(volume);
}

void QGM_BattleRobotResource::SetSpeechPitch(float pitch) {
    // Unlike the volume, the pitch is not remembered: it must be set after Speak and is gone with
    // the next sample.
    if (m_currentSpeech) m_currentSpeech->SetChannelFrequency(pitch);
}

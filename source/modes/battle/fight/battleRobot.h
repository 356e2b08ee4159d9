// The actor of one robot in a battle: it pairs each of its animations with a sample of its voice.
#pragma once

#include "progress/robotData.h"
#include "resources/actorResource.h"

class QGM_SfxResource;

// The game state that the robots belong to, if it wants to know.
class QGM_RobotAudience {
  public:
    virtual ~QGM_RobotAudience() = default;
    virtual void ReturnToAttackCamAfterRecoil() = 0;  // a robot has got over a hit
};

enum QGM_ERobotAnimations {
    QGM_RANIM_NONE = -1,
    QGM_RANIM_BREATHE,
    QGM_RANIM_BREATHEHURT,
    QGM_RANIM_BREATHEVIRUS,
    QGM_RANIM_ATTACK1,  // to 4; then those of a boss's second and third form
    QGM_RANIM_ATTACK1B = 7,
    QGM_RANIM_ATTACK1C = 11,
    QGM_RANIM_RECOILWEAK = 15,
    QGM_RANIM_RECOILWEAK2,
    QGM_RANIM_RECOILSTRONG,
    QGM_RANIM_RECOILINTOLOOPWEAK,
    QGM_RANIM_RECOILLOOPWEAK,
    QGM_RANIM_RECOILOUTOFLOOPWEAK,
    QGM_RANIM_RECOILINTOLOOPSTRONG,
    QGM_RANIM_RECOILLOOPSTRONG,
    QGM_RANIM_RECOILOUTOFLOOPSTRONG,
    QGM_RANIM_INTOBATTLE,
    QGM_RANIM_OUTOFBATTLE,
    QGM_RANIM_KNOCKEDOUT,
    QGM_RANIM_KNOCKEDOUTLOOP,
    QGM_RANIM_STATEDEAD,
    QGM_RANIM_STATEDEADLOOP,
    QGM_RANIM_STATECHANGEA,
    QGM_RANIM_STATECHANGEB,
    QGM_RANIM_STATECHANGEC,
    QGM_RANIM_RESULTSHAPPY,
    QGM_RANIM_RESULTSUNHAPPY,
    QGM_RANIM_IDLE1,
    QGM_RANIM_IDLE2,
    QGM_RANIM_EXPLODE,
    QGM_RANIM_REFORM,
    QGM_RANIM_POWERUP,
    QGM_RANIM_POWERDOWN,
    QGM_RANIM_COUNT
};

class QGM_BattleRobotResource : public QGM_ActorResource {
  public:
    QGM_BattleRobotResource(NameCRC package, const char* modelFile, QGM_ERobot robot);
    ~QGM_BattleRobotResource() override;

    void Unload() override;
    void AfterLoaded() override;
    int PlayDefaultAnim(int blend, float startFraction) override;
    void OnAnimEnded(_TBActorNodeInstance* node, const _TBActorAnimSegment* segment, void* context) override;

    int HasAnim(QGM_ERobotAnimations anim) const { return m_anims[anim] != nullptr; }
    int IsPlaying(QGM_ERobotAnimations anim) { return HasAnim(anim) && IsAnimPlaying(m_anims[anim]); }
    int IsBreathing() const { return m_defaultAnim == QGM_RANIM_BREATHE && IsPlayingDefault(); }
    void PlayAnimAndSpeech(QGM_ERobotAnimations anim, int loop, int blend);
    void SetDefaultAnimAndSpeech(QGM_ERobotAnimations anim, int blend);
    void ClearDefaultAnimAndSpeech();
    void FlushAnimsAndSpeech();
    void JumpToEndOf(QGM_ERobotAnimations anim);
    void StopAllSpeech();
    void SetSpeechVolume(float volume);
    void SetSpeechPitch(float pitch);  // of what it says; 0: its own, which follows the game's speed

  private:
    void Speak(QGM_ERobotAnimations anim, int loop);

    const _TBActorAnimSegment* m_anims[QGM_RANIM_COUNT] = {};
    QGM_SfxResource* m_speech[QGM_RANIM_COUNT];
    QGM_SfxResource* m_currentSpeech = nullptr;
    QGM_ERobotAnimations m_defaultAnim = QGM_RANIM_NONE;
    float m_speechVolume = 0;
};

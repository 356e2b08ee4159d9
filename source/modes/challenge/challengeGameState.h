// A ladder of enemies that the player climbs with one team, which is never charged in between. Each robot that
// still stands at the top is worth a medal's rank. It fights with a copy of the player's garage, so that nothing is
// lost.
#pragma once

#include "core/steps.h"
#include "progress/battleInfo.h"
#include "states/resourceGameState.h"

class QGM_OverlaySet;
class QGM_SplashResource;
class QGM_StringOverlay;
class QGM_TextureOverlay;
class QGM_TextureResource;

class QGM_ChallengeGameState : public QGM_ResourceGameState {
  public:
    QGM_ChallengeGameState(int ladder, const char* name);  // 0 to 5
    ~QGM_ChallengeGameState() override;

    int Activate() override;
    void Update() override;
    void Draw() override;

  private:
    static constexpr int kFights = 5, kNoises = 8;
    enum Step { SPLASH, TEAM, NEXTFIGHT, FIGHT, MEDAL };

    static std::span<const QGM_StepRow<QGM_ChallengeGameState>> Rows();

    // The steps, in order.
    void AwaitSplash();
    void ChooseTeam();
    void TakeTeam();
    void PrepareFight();
    void AwaitPress();
    void Fight();
    void TakeResult();
    void ShowMedal();
    void AwaitEnd();

    int GetEnemy() const;  // kNoRobot at the top
    QGM_ELevel GetArena() const;
    bool IsStanding(int place) const;
    void SortTeamByHealth();

    void SetupOverlay();
    void MakeFrame(QGM_OverlaySet* set);
    void MakeTeam();
    void MakeEnemies();
    void UpdateOverlay(int beaten);
    void UpdateStatic();
    void ShowNoise(QGM_TextureOverlay* picture);

    int m_ladder;
    int m_fight = 0;  // its place on the ladder
    QGM_ChosenTeams m_team;
    QGM_GarageData m_garage;
    QGM_SplashResource* m_splash;

    QGM_OverlaySet* m_teamSet = nullptr;
    QGM_OverlaySet* m_enemySet = nullptr;
    QGM_TextureOverlay* m_portraits[kTeamSize] = {};
    QGM_TextureOverlay* m_enemies[kFights] = {};
    QGM_TextureOverlay* m_lights[kFights] = {};
    QGM_TextureOverlay* m_versus = nullptr;
    QGM_TextureOverlay* m_trophy = nullptr;
    QGM_StringOverlay* m_medalText = nullptr;
    QGM_StringOverlay* m_prompt = nullptr;
    QGM_TextureResource* m_beatenLight = nullptr;
    QGM_TextureResource* m_noises[kNoises] = {};

    QGM_Steps<QGM_ChallengeGameState> m_steps{this, Rows()};
};

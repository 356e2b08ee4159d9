// An evening of minigames: the players choose a game from a ring, read how it goes, play, see who has won, and go
// on until the evening's rounds are over. Nobody else builds a minigame.
#pragma once

#include "core/steps.h"
#include "gameRing.h"
#include "instructions.h"
#include "minigameState.h"
#include "resultBoard.h"

class QGM_SplashResource;

constexpr int kAnyGame = -1;

class QGM_MiniGamesGameState : public QGM_ResourceGameState {
  public:
    // The record must outlive the evening. With a game (its number) that one alone is played, again and again.
    QGM_MiniGamesGameState(const char* name, SG_Player_States* players, int onlyGame = kAnyGame);

    int Activate() override;
    void Update() override;
    void Draw() override;

  private:
    enum Step { TITLE, CHOICE, INSTRUCTIONS, GAME, RESULTS, STANDINGS };

    static std::span<const QGM_StepRow<QGM_MiniGamesGameState>> Rows();

    void ShowTitle();
    void AwaitTitle();
    void LeaveTitle();
    void OpenRing();
    void Choose();
    void CloseRing();
    void Explain();
    void AwaitStart();
    void EndExplaining();
    void Play();
    void TakeResult();
    void ShowResults();
    void AwaitResultsSeen();
    void ShowStandings();
    void AwaitStandingsSeen();
    void HideStandings();

    void WantOwnPackages() const;
    QGM_PerSeat<int> Points() const;
    bool IsOver() const { return m_players->numRounds == m_roundsPlayed; }
    void WantCharacter(const QGM_Ranking& ranking, QGM_EPakPriority priority) const;
    std::u16string NameWinners(const QGM_Ranking& ranking) const;

    SG_Player_States* const m_players;
    const QGM_Seats m_seats;
    const int m_onlyGame;
    SG_Scores m_scores;  // of the last game
    int m_roundsPlayed = 0;
    QGM_PerSeat<int> m_roundsWon = {};

    QGM_SplashResource* m_splash;
    QGM_OverlaySet* m_titleSet;
    QGM_GameRing m_ring;
    QGM_Instructions m_instructions;
    QGM_ResultBoard m_board;

    QGM_Steps<QGM_MiniGamesGameState> m_steps{this, Rows()};
};

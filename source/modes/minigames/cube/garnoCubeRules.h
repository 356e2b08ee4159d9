// Garno's cube. It shows colours, and everybody answers with their own.
// First variant: the round's colours one after the other, and then all of them again from memory. Each round adds
// one, and whoever makes two mistakes is out. Second: one colour at a time, and the sooner an answer, the more
// points it brings, for a minute.
//     rules.Start();
//     while (!rules.IsOver()) rules.Step(pads);
#pragma once

#include "core/steps.h"
#include "seats.h"

enum EGarnoCubeColour : uint8_t { QGM_CUBE_RED, QGM_CUBE_GREEN, QGM_CUBE_BLUE, QGM_CUBE_NOTHING };

enum EGarnoCubeGameState {
    QGM_CUBE_WAIT = -1,  // for the start
    QGM_CUBE_ROUND,      // its number is shown
    QGM_CUBE_SHOW,       // the big cube turns to one colour after the other
    QGM_CUBE_READY,      // a moment to remember them
    QGM_CUBE_ANSWER,     // the players turn theirs
    QGM_CUBE_REPLAY,     // all cubes once more, to see who was right
    QGM_CUBE_PAUSE,      // between two rounds
    QGM_CUBE_OVER
};

constexpr int kGarnoCubeMost = 36;  // colours in a round

struct QGM_GarnoCubePlayer {
    std::array<EGarnoCubeColour, kGarnoCubeMost> answers = {};
    int answered = 0;     // of them
    bool isDone = false;  // with this round
    bool failed = false;  // in this round
    int lives = 2;        // none: out, or an empty seat
    int place = 0;        // of those who were right in this round of the second variant; 0: wasn't
    int points = 0;       // there
    int rounds = 0;       // survived
    int correct = 0;      // answers of the last round

    struct {
        int strength = 0;  // 0 to 3
        int delay = 0;     // steps between two answers, at least
        int wait = 0;      // of which so many are over
    } ai;

    struct {                                         // in the last step
        EGarnoCubeColour colour = QGM_CUBE_NOTHING;  // that their cube turns to
        bool failed = false;
    } now;
};

class QGM_GarnoCubeRules {
  public:
    QGM_GarnoCubeRules(const QGM_Seats& seats, int variant, const QGM_PerSeat<int>& strengths);  // 0 to 3

    void Start();
    void Step(const QGM_SeatPads& pads);

    EGarnoCubeGameState GetStage() const { return EGarnoCubeGameState(m_stages.GetStep()); }
    bool IsMemory() const { return m_variant == 1; }
    bool IsOver() const { return m_stages.GetStep() == QGM_CUBE_OVER; }
    int GetLength() const { return m_length; }  // of the round, in colours
    int GetShown() const { return m_shown; }    // of them, so far
    EGarnoCubeColour GetColour(int index) const { return m_sequence[m_first + index]; }
    EGarnoCubeColour GetShownNow() const { return m_shownNow; }  // by the big cube, in the last step

    // For the clock: of the whole game in the second variant, and else for the answers.
    float GetSeconds() const { return float(IsMemory() ? m_answerSteps : m_steps) * kStepSeconds; }
    float GetMostSeconds() const;

    QGM_PerSeat<int> GetPoints() const;
    bool IsAhead(int seat) const;  // of all others, or level with the best

    QGM_PerSeat<QGM_GarnoCubePlayer> m_players;

  private:
    static std::span<const QGM_StepRow<QGM_GarnoCubeRules>> Rows();

    void AwaitShow();
    void BeginSequence();
    void ShowSequence();
    void AwaitAnswers();
    void BeginAnswers();
    void WatchPlayers();
    void ReplaySequence();
    void EndRound();
    void AwaitRound();

    bool ShowNext(int stepsOfColour);  // true when the big cube turns to a colour in this step
    int GetAnswerSteps() const;        // after which it is too late
    void WatchPlayer(int seat);
    static EGarnoCubeColour GetInput(const QGM_SeatPad& pad);
    static void Fail(QGM_GarnoCubePlayer& player);
    bool IsDecided() const;
    bool IsLeftToComputers() const;

    static void PrepareAi(QGM_GarnoCubePlayer& player, int strength);
    EGarnoCubeColour AskTheAi(QGM_GarnoCubePlayer& player) const;

    const QGM_Seats m_seats;
    const int m_variant;
    std::array<EGarnoCubeColour, 128> m_sequence;
    int m_first = 0;  // colour of the round in it
    int m_length = 1;
    int m_shown = 0;  // so far in this stage
    EGarnoCubeColour m_shownNow = QGM_CUBE_NOTHING;
    int m_steps = 0;        // since the start
    int m_answerSteps = 0;  // of this round
    int m_places = 0;       // taken in this round
    QGM_SeatPads m_pads;

    QGM_Steps<QGM_GarnoCubeRules> m_stages{this, Rows()};  // its time counts in steps
};

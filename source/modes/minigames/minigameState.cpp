/*
 * Runs a game in steps of fixed length, whatever the length of a picture. Update waits until the
 * needed packages are there, calls Begin once, and from then on makes the steps and a single Show
 * for each picture. The result goes through a pointer into the scores of the state that built the
 * game, which reads them when the game has gone.
 */
#include "minigameState.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "bKernel/log.h"
#include "core/frameInfo.h"
#include "minigameTable.h"
#include "overlays/overlayManager.h"
#include "sound/musicManager.h"
#include "sound/speechManager.h"

static int NumberOf(const char* stateName, int variant) {
    const int number = FindMinigameState(stateName, variant);
    // An unknown name falls back to the first entry, so that m_row always refers to a real one.
    return bkAssert(number >= 0) ? number : 0;
}

QGM_MinigameState::QGM_MinigameState(const char* name, int variant, SG_Player_States* players, SG_Scores* scores)
    : QGM_ResourceGameState(name, QGM_STATE_MINIGAME),
      m_variant(variant),
      m_seats(SeatsOf(*players)),
      m_players(players),
      m_row(g_minigameVariants[NumberOf(name, variant)]),
      m_scores(scores),
      m_number(NumberOf(name, variant)) {}

int QGM_MinigameState::Activate() {
    constexpr float kFadeOut = 0.5f, kFadeIn = 2.5f;
    QGM_ResourceGameState::Activate();
    for (const QGM_EMiscPackage package : {QGM_MISC_PLAYERICONS, QGM_MISC_FRONTEND})
        g_packageManager->SetMiscPackagePriority(package, QGM_PRIORITY_NEEDED);
    WantMinigamePackages(m_number, QGM_PRIORITY_NEEDED);
    g_musicManager->SetCurrentTrack(MinigameOf(m_number).music, kFadeOut, kFadeIn, 255);
    return 1;
}

// Speech that stayed paused would stay so for the next state.
int QGM_MinigameState::Deactivate() {
    g_speechManager->ResumeSpeech();
    return QGM_ResourceGameState::Deactivate();
}

void QGM_MinigameState::StandStill(bool on) {
    // Called in each picture, but only a change reaches the overlays and the speech.
    if (std::exchange(m_standsStill, on) == on) return;
    m_overlayManager->SetPaused(on);
    on ? g_speechManager->PauseSpeech() : g_speechManager->ResumeSpeech();
}

void QGM_MinigameState::Update() {
    QGM_ResourceGameState::Update();
    // Comes before the return, or overlays and speech would run on during a pause.
    StandStill(m_paused);
    if (m_paused) return;
    if (m_restartRequested) m_players->restart = 1;
    if (!m_begun) {
        if (!g_packageManager->FinishedLoadingNeeded()) return;
        m_begun = true;
        Begin();
    }
    QGM_SeatPads pads = ReadSeatPads(m_seats);
    // A picture of 0.05 seconds makes three steps; one of 0.004 rounds to none and still makes
    // one.
    const long steps = std::max(1L, std::lround(g_frame.m_frameTime / kStepSeconds));
    for (long i = 0; i < steps && !m_shutdownRequested; ++i) {
        Step(pads);
        // A press belongs to the first step alone, or a picture of three steps would count it
        // three times. Held buttons stay.
        for (QGM_SeatPad& pad : pads) pad.pressed = 0;
    }
    Show(g_frame.m_frameTime);
}

void QGM_MinigameState::DrawAll() {
    if (m_begun)
        QGM_ResourceGameState::DrawAll();
    else
        m_overlayManager->Draw();
}

void QGM_MinigameState::SetResult(const QGM_PerSeat<int>& points) {
    std::ranges::copy(points, m_scores->points);
    m_scores->valid = 1;
}

void QGM_MinigameState::HandBack(const QGM_PerSeat<int>& points) {
    SetResult(points);
    RequestShutdown();
}

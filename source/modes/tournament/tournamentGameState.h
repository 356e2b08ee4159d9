// A tournament of eight, each a player or the computer with a garage of their own: it is set up, then fought match
// by match, and can be saved between them. The record is g_tournament.
#pragma once

#include "core/steps.h"
#include "progress/tournamentData.h"
#include "states/resourceGameState.h"

class QGM_Overlay;
class QGM_OverlaySet;
class QGM_SplashResource;
class QGM_StringOverlay;
class QGM_TextureOverlay;
class QGM_TextureResource;

class QGM_TournamentGameState : public QGM_ResourceGameState {
  public:
    explicit QGM_TournamentGameState(const char* name);

    int Activate() override;
    void Update() override;
    void Draw() override;

  private:
    static constexpr int kPlaces = 2 * kMatches + 1;
    enum Step { INTRO, BROWSE, EDIT, CONFIRMQUIT, CONFIRMSTART, BRACKET, ANNOUNCE, BATTLE, CALCULATE, WINNER };
    enum Item { CONTROL, ENTERNAME, LOADGARAGE, ITEMS };

    struct Entrant {
        QGM_OverlaySet* set;
        QGM_StringOverlay* name;
        QGM_StringOverlay* items[ITEMS];
    };
    struct Face {  // who stands somewhere
        QGM_StringOverlay* name;
        QGM_TextureOverlay* portrait;
    };

    static std::span<const QGM_StepRow<QGM_TournamentGameState>> Rows();

    // Who takes part.
    void ShowIntro();
    void AwaitIntro();
    void LeaveIntro();
    void Browse();
    void ChooseEntrant();
    void Edit();
    void ChooseItem();
    void EndEdit();
    void AskForQuit();
    void AwaitQuit();
    void AskForStart();
    void AwaitStart();

    // The matches.
    void ShowBracket();
    void AwaitBracket();
    void Announce();
    void AwaitMatch();
    void BeginBattle();
    void TakeResult();
    void Calculate();
    void AwaitCalculation();
    void DrawLots();
    void ShowWinner();
    void AwaitEnd();

    void MakePrompts();
    void MakeEntrant(int entrant);
    void MakeBracket();
    void MakeNextMatch();
    Face MakeFace(QGM_OverlaySet* set, float x, float portraitY, float nameY) const;
    void ShowFace(const Face& face, int place) const;
    void Remark(const char* key, int entrant);  // a text with his name

    void SetPrompts(const char* left, const char* right, const char* title);
    void AskYesNo(const char* question);
    void Highlight(int entrant, bool on);
    void FocusItem(int item);
    void ShowControl(int entrant);
    void UseItem();

    QGM_SplashResource* m_splash;
    QGM_TextureResource* m_faces[kUndecided + 1];  // the entrants', the same of the beaten, and nobody's
    QGM_OverlaySet* m_introSet = nullptr;
    QGM_OverlaySet* m_promptSet = nullptr;
    QGM_StringOverlay* m_left = nullptr;
    QGM_StringOverlay* m_right = nullptr;
    QGM_StringOverlay* m_title = nullptr;

    Entrant m_entrants[kEntrants] = {};
    int m_entrant = 0;  // under the cursor
    int m_item = CONTROL;

    QGM_OverlaySet* m_bracketSet = nullptr;
    Face m_bracket[kPlaces];
    QGM_OverlaySet* m_matchSet = nullptr;
    Face m_fighters[2];
    QGM_StringOverlay* m_remark = nullptr;  // on a match
    bool m_isMatchReady = false;
    int m_arena = 0;  // of the match
    int m_arenaVariant = 0;

    QGM_Steps<QGM_TournamentGameState> m_steps{this, Rows()};
};

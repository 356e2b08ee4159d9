// Up to four players join the minigames, each on a pad of their own, and choose who they are.
#pragma once

#include "frontEndMenu.h"
#include "progress/minigames.h"

class QGM_FrontEndMenuMiniGamesChar : public QGM_FrontEndMenu {
  public:
    QGM_FrontEndMenuMiniGamesChar(QGM_FrontEnd* frontEnd, const QGM_MenuPageRow& row);

    QGM_EMenuPage Update() override;
    void SelectItem(int, int) override {}

  private:
    static constexpr int kCharacters = kMinigamePlayers;

    enum State { OUT, CHOOSING, READY };
    struct Player {
        State state = OUT;
        int character;  // under the cursor
        QGM_TextureOverlay* tick;
        QGM_TextureOverlay* picture;
        QGM_TextureOverlay* arrows[2];
    };

    void AddPlayer(int pad);
    int CountInState(State state) const;
    int IsTaken(int character) const;  // by a player who is ready
    void SetMessageStatus();

    void Enter(Player& player, State state);
    void ShowPicture(Player& player);
    void Move(Player& player, int step);
    void Take(Player& player);
    QGM_EMenuPage UpdatePlayer(int pad);
    QGM_EMenuPage GoOn();
    void UpdateSwitch(bool pressed);
    void SwitchComputers(int on);

    Player m_players[kMinigamePlayers];
    QGM_TextureResource* m_pictures[kCharacters];
    QGM_TextureResource* m_emptyPicture;
    QGM_TextureResource* m_computerPicture;
    QGM_TextureResource* m_tickPicture;
    QGM_TextureResource* m_arrowPicture;
    QGM_StringOverlay* m_toggleAIText;
    bool m_switchOffered = false;
    QGM_HelpLine m_prompts;
};

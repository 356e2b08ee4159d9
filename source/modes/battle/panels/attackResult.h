// What an attack did, step by step: who hit whom, how much damage that makes, and what it leaves. Also the banners
// at the end of a battle.
#pragma once

#include "core/gameObject.h"

class QGM_BatteryOverlay;
class QGM_Battle;
class QGM_OverlaySet;
class QGM_StringOverlay;
class QGM_TextureOverlay;

class QGM_BattleDisplayAttackResult : public QGM_Object {
  public:
    explicit QGM_BattleDisplayAttackResult(QGM_Battle* battle);

    void Show();
    int Update();  // 1 when the player goes on
    void Hide();   // the banners, too

    void ShowDeath();
    void ShowWinner();
    void ShowLoser();
    void ShowCapture(const char* key, int robot);  // robot -1: the text alone
    int IsVisible() const;                         // a banner

  private:
    enum Stage { OPENING, VERSUS, COUNT, DRAIN, FINISHED };

    struct Side {  // a team's panel
        QGM_OverlaySet* panel;
        QGM_OverlaySet* batterySet;
        QGM_OverlaySet* stanceSet;
        QGM_OverlaySet* cardSet;
        QGM_BatteryOverlay* battery;
        QGM_TextureOverlay* robot;
        QGM_TextureOverlay* type;
        QGM_TextureOverlay* stance;
        QGM_TextureOverlay* card;
    };

    QGM_OverlaySet* AddSet(const char* name, float dim = 0);
    void CreateBanners();
    void CreateMain();
    void CreateClash();
    void CreatePanel(int team);
    void CreateFrame(int team);

    int GotoNextStage();
    void Open();
    void OpenPanel(int team);
    void ShowTitle();
    void ShowClash();
    void ShowPrompt();
    void ShowCount();
    void CountUp();
    void Drain();
    void ShowBanner(const char16_t* text, const char* secondLine = nullptr);
    bool StealsHealth() const;

    QGM_Battle* m_battle;
    QGM_OverlaySet* m_bannerSet;
    QGM_StringOverlay* m_banner[2];
    QGM_OverlaySet* m_captureSet;
    QGM_StringOverlay* m_captureText;
    QGM_StringOverlay* m_returnText;
    QGM_OverlaySet* m_mainSet;
    QGM_StringOverlay* m_effectText;
    QGM_StringOverlay* m_damageLabel;
    QGM_StringOverlay* m_damageNumber;
    QGM_StringOverlay* m_prompt;
    QGM_OverlaySet* m_titleSet;
    QGM_StringOverlay* m_title;
    QGM_OverlaySet* m_clashSet;
    QGM_TextureOverlay* m_clashTypes[2];  // the attacker's and the defender's
    QGM_OverlaySet* m_dimSet;
    Side m_sides[2];

    Stage m_stage = OPENING;
    float m_timer = 0, m_duration = 0;  // seconds
    int m_count = 0;                    // the damage that is shown, then the health that is drained
    int m_stolen = 0;
    int m_frame = 0;
};

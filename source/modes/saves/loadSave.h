// The screen on which the game is loaded from the memory card or saved to it. It reads the card first, lets the
// player choose a slot where one is needed, and closes itself. After loading a story game or a tournament it asks
// for the state that plays it.
#pragma once

#include "core/steps.h"
#include "loadSaveControl.h"
#include "overlays/menuLook.h"
#include "slotDisplay.h"
#include "states/resourceGameState.h"

class QGM_LoadSaveGameState : public QGM_ResourceGameState {
  public:
    // The garage is filled by loading one, and must live until then. askFirst: whether the card is wanted at all.
    QGM_LoadSaveGameState(QGM_ELoadSaveType type, QGM_GarageData* garage, int askFirst, const char* name);

    int Activate() override;
    void Update() override;

  private:
    enum Stage { CONFIRM, GETINFO, DOOPTION, GETSLOT, CONFIRMSLOT, CONFIRMNEWCARD, FINISHED };
    using Steps = QGM_Steps<QGM_LoadSaveGameState>;
    static std::span<const Steps::Row> Rows();

    void AddQuestion();
    void AddBackground();
    void Ask(const char* line1, const char* line2 = nullptr);
    void ShowBackground();
    void HideQuestion();
    bool IsAnswered(int button);

    void Reset();
    bool HasCardChanged();
    void Decline();
    bool FoundNoFile() const { return m_control.m_finished && !m_control.m_succeeded; }

    void AskFirst();
    void HandleStageConfirm();
    void GetInfo();
    void HandleStageGetInfo();
    void AskNewCard();
    void HandleStageConfirmNewCard();
    void ShowSlots();
    void HandleStageGetSlot();
    void HideSlots();
    void AskSlot();
    void HandleStageConfirmSlot();
    void DoOption();
    void HandleStageDoOption();
    void Finish();
    void HandleStageFinished();

    QGM_ELoadSaveType m_type;  // NONE when the player declined
    int m_slot = -1;           // -1: none chosen
    QGM_GarageData* m_targetGarage;
    QGM_GameSaveData m_cardRecord;  // what the card holds
    QGM_OverlaySet* m_dimmingSet;
    QGM_OverlaySet* m_questionSet;
    QGM_LoadAndSaveControl m_control;
    QGM_SaveSlotDisplay m_slotDisplay;
    QGM_OverlaySet* m_backgroundSet;
    QGM_StringOverlay* m_questionLines[2];
    QGM_HelpLine m_answers;
    Steps m_steps;
    float m_finishSeconds;
};

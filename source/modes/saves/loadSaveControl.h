// One load, save or deletion on the memory card, as a conversation with the player: each status of the card gets
// its dialog, and what the player presses becomes the answer. A state that is deleted in the middle gives the
// operation up, and the card keeps what it held.
#pragma once

#include "cardDialog.h"
#include "progress/gameData.h"
#include "states/screens.h"

// Where something is lost for good, the button counts once it was let go for so long: whoever presses it again and
// again hasn't read the question.
constexpr float kCalmSeconds = 0.5f;

class QGM_LoadAndSaveControl : public QGM_Object {
  public:
    explicit QGM_LoadAndSaveControl(QGM_OverlayManager* manager) : m_display(manager) {}
    QGM_LoadAndSaveControl(const QGM_LoadAndSaveControl&) = delete;
    ~QGM_LoadAndSaveControl();

    // The record must live until the process ends. The wording is that of messageType, when there is one.
    void StartProcess(QGM_ELoadSaveType type, QGM_GameSaveData* record,
                      QGM_ELoadSaveType messageType = QGM_LOADSAVE_NONE);
    void EndProcess();
    int IsActive() const { return m_type != QGM_LOADSAVE_NONE; }
    void Update();  // once a frame while it is active

    // Of the last process.
    bool m_succeeded = false;  // it loaded or saved
    bool m_finished = false;   // it did, or found nothing to load
    bool m_restart = false;    // the player wants to begin again with reading the card

  private:
    struct Effect;
    static Effect EffectOf(int status);

    void Begin();
    void TakeStatus(int status);
    void ShowDialog(int status);
    void TakeAnswer(int answer);
    void Confirm();
    void DeleteFile();
    void DropUnusedIdentity();
    bool OnlyReads() const { return m_type == QGM_READ_CARD || m_type == QGM_LOAD_GARAGE; }

    // Actions that come with a status.
    void Accept();
    void AcceptSave();
    void LeaveWithoutCard();
    void LeaveWithoutFile();
    void LeaveAfterRefusal();
    void KeepIdentity() { m_givesIdentity = false; }
    void TakeRecord();

    QGM_MemoryCardDisplay m_display;
    int m_type = QGM_LOADSAVE_NONE;
    QGM_ELoadSaveType m_messageType = QGM_LOADSAVE_NONE;
    QGM_GameSaveData* m_record = nullptr;
    int m_status = 0;                  // answered last; the card's may have changed under another state
    uint8_t m_buffer[kGameSaveBytes];  // the record as the card holds it
    bool m_givesIdentity = false;      // the card gets a new one with this save
};

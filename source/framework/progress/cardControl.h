// The game's only way to the memory card: one operation at a time with the progress record, from a start to
// EndProcess. The main loop polls it once a picture, after the states.
// A state that sets m_watchCard has the progress loaded again after a card change.
#pragma once

#include "bInput/gameSave.h"
#include "core/gameObject.h"

class QGM_MemoryCardControl : public QGM_Object {
  public:
    QGM_MemoryCardControl();

    // The data must live until the process ends.
    int StartLoad(void* data, int size);
    int StartSave(void* data, int size);
    int StartDelete();
    int ResponseOK();
    int ResponseCancel();
    void EndProcess();
    void AbandonProcess();  // ends it with the reload still due

    int Update();  // 0 while polling is suspended

    int GetStatus() const { return m_status; }  // EBGameSaveStatus
    int GetOldStatus() const { return m_oldStatus; }
    int StatusChanged() const { return m_status != m_oldStatus; }  // by the last poll

    int GetActiveSlotFromCard();
    int SetActiveSlot(int slot);
    int UsePreviousActiveSlot();

    int m_activeSlot = -1;  // the slot chosen last; -1: none, or it holds no card
    bool m_watchCard = false;
    bool m_cardPresent = true;  // a reload is due
    float m_pollDelay = 0;      // seconds without polling; every start and end clears it
    bool m_started = false;     // some operation was

  private:
    int Start(int mode, void* data, int size, const char* comment);

    _TBGameSaveInfo m_saveInfo;
    _TBGameSaveDirEntry m_dirEntry;
    int m_dirCount = 0;
    char16_t m_fileName[64];
    int m_oldStatus = BSTATUS_IDLE;
    int m_status = BSTATUS_IDLE;
};

inline QGM_MemoryCardControl* g_cardControl = nullptr;

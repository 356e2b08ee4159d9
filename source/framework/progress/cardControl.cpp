/*
 * Carries a single load, save or delete through the platform's game save calls. A start fills in
 * the texts and pictures and resets the status, Update then polls, and the responses answer what
 * the poll reported. EndProcess or AbandonProcess closes the operation. The chosen slot is
 * remembered between operations so that it can be made active again.
 */
#include "progress/cardControl.h"

#include <cstdio>

#include "bKernel/text.h"
#include "core/frameInfo.h"
#include "resources/fileResources.h"
#include "resources/shared.h"

namespace {

constexpr const char* kTitle = "Garno Vantle";
constexpr const char* kFileName = "VAVOVIVEV";
constexpr int kFileNumber = 718;

_TBTexture* TextureOf(const QGM_TextureResource* resource) { return resource ? resource->m_texture : nullptr; }

}  // namespace

QGM_MemoryCardControl::QGM_MemoryCardControl() {
    bkStringSprintf16(m_fileName, std::size(m_fileName), "%s%d", kFileName, kFileNumber);
}

int QGM_MemoryCardControl::StartLoad(void* data, int size) {
    return Start(BGAMESAVE_LOAD, data, size, "Game progress and options data.");
}

int QGM_MemoryCardControl::StartSave(void* data, int size) {
    return Start(BGAMESAVE_SAVE, data, size, "Game progress and options data.");
}

int QGM_MemoryCardControl::StartDelete() {
    return Start(BGAMESAVE_DELETE, nullptr, 0, "Game progress and options data");
}

int QGM_MemoryCardControl::Start(int mode, void* data, int size, const char* comment) {
    std::snprintf(m_saveInfo.comment1, sizeof m_saveInfo.comment1, "%s", kTitle);
    std::snprintf(m_saveInfo.comment2, sizeof m_saveInfo.comment2, "%s", comment);
    m_saveInfo.banner = TextureOf(g_textures[QGM_TEXTURE_CARDBANNER]);
    m_saveInfo.icon = TextureOf(g_textures[QGM_TEXTURE_CARDICON]);
    // Equal values keep StatusChanged false until the first poll.
    m_status = m_oldStatus = BSTATUS_IDLE;
    m_dirCount = 0;
    m_pollDelay = 0;
    m_cardPresent = true;  // until the operation has ended
    m_started = true;
    biGameSaveStart(mode, data, m_fileName, size, BGAMESAVE_CHOOSE_SLOT);
    return 1;
}

int QGM_MemoryCardControl::ResponseOK() {
    // The index is that of the single entry polled, or -1 if none was found; Start clears the
    // count, so an earlier operation's entry does not matter.
    biGameSaveSetStatus(BRESPONSE_ACCEPT, m_fileName, m_dirCount > 0 ? 0 : -1);
    return 1;
}

int QGM_MemoryCardControl::ResponseCancel() {
    biGameSaveSetStatus(BRESPONSE_REFUSE, m_fileName, -1);
    return 1;
}

void QGM_MemoryCardControl::EndProcess() {
    AbandonProcess();
    // Clearing the flag here is the only difference from AbandonProcess.
    m_cardPresent = false;
}

void QGM_MemoryCardControl::AbandonProcess() {
    GetActiveSlotFromCard();
    biGameSaveEnd();
    m_status = m_oldStatus = BSTATUS_IDLE;
    m_pollDelay = 0;
}

int QGM_MemoryCardControl::Update() {
    // This also happens while polling is suspended, so a change is reported for one call only.
    m_oldStatus = m_status;
    if (m_pollDelay > 0) {
        // The call that uses up the delay still returns 0; polling resumes with the next one.
        m_pollDelay -= g_frame.m_frameTime;
        return 0;
    }
    m_status = biGameSaveGetStatus(&m_dirEntry, 1, &m_dirCount, &m_saveInfo);
    if (StatusChanged() && m_status == BSTATUS_NO_CARD) {
        m_cardPresent = false;
        m_activeSlot = -1;
    }
    // Only two polls in a row, the first without a card and the second with one ready, make a
    // reload due.
    if (m_oldStatus == BSTATUS_NO_CARD && m_status == BSTATUS_CARD_READY) m_cardPresent = true;
    return 1;
}

int QGM_MemoryCardControl::GetActiveSlotFromCard() {
    const int slot = biGameSaveGetActiveCardSlot();
    const bool empty = biGameSaveGetCardSlotStatus(slot, nullptr, nullptr) == BCARDSLOT_EMPTY;
    return m_activeSlot = empty ? -1 : slot;
}

int QGM_MemoryCardControl::SetActiveSlot(int slot) {
    // A slot that is refused leaves the former choice in place, and the result is 1 either way.
    if (biGameSaveSetActiveCardSlot(slot)) m_activeSlot = slot;
    return 1;
}

int QGM_MemoryCardControl::UsePreviousActiveSlot() {
    return m_activeSlot >= 0 ? biGameSaveSetActiveCardSlot(m_activeSlot) : 0;
}

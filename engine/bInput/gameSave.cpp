/*
 * Saves, loads, lists and deletes files on a memory card, as a state machine that advances when
 * the caller polls it. biGameSaveStart sets up an operation, biGameSaveGetStatus moves it on,
 * biGameSaveSetStatus brings the user's answers and biGameSaveEnd closes it. A status such as
 * saving stands for a table of steps; a step may start a card call, whose callback leaves its
 * result in g_result for a later poll. Until that result arrives the shared buffers may be in use,
 * so starting and ending wait for it.
 */
#include "bInput/gameSave.h"

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <span>
#include <utility>

#include "bInput/gameSaveFile.h"
#include "bKernel/event.h"
#include "bKernel/heap.h"
#include "bKernel/log.h"
#include "bKernel/reset.h"
#include "bKernel/text.h"
#include "bKernel/timer.h"
#include "console/card.h"
#include "console/os.h"

namespace {

constexpr int kMegabitBytes = 131072;
constexpr int kMostListed = 64;
constexpr int32_t kInProgress = 1;  // in place of a card's result, which is never positive

// What the last probe that wasn't busy found in a slot, with the sizes from the last MeasureCard.
// wrongSectors is never set without unusable.
struct CardInfo {
    bool present = false;
    bool unusable = false;
    bool wrongSectors = false;
    bool formatFailed = false;
    int32_t capacity = -1, freeBytes = -1, freeFiles = -1;  // -1: not measured
};

// What names a listed file again in a later mount, when the card may be another.
struct ListedFile {
    int32_t number;
    uint32_t time;
    char name[CARD_NAME_LENGTH + 1];
};

struct Transfer {
    int fileOffset = 0;  // of the sector in the buffer
    int copied = 0;      // bytes of the data
    int dataBytes = 0, fileBytes = 0;
    int32_t countBefore = 0;  // bytes that the card had moved
};

int bCurrentGameSaveStatus, bCurrentGameSaveMode;
// Set from biGameSaveStart to biGameSaveEnd. Without it FollowCard goes no further than
// BSTATUS_CARD_READY and reads no files.
bool g_operation;
uint32_t bGameSaveFlags;
std::span<uint8_t> g_data;
char bSaveNamePrefix[kGameSaveNameUnits], bSaveDataName[kGameSaveNameUnits];
int bDeleteFile = -1;  // the chosen one of the listed files

int cardSlot;
CardInfo cardInfo[CARD_SLOTS];
void* cardWorkArea;
uint8_t* cardBuffer;

int subPhase;      // the row in the table of the work that the status stands for
bool g_stepBegun;  // and its result is awaited
int32_t g_result;  // set by the card's callback
int g_polls;       // since the status was taken

const _TBGameSaveInfo* g_saveInfo;  // these two are the poll's
std::span<_TBGameSaveDirEntry> g_entries;
ListedFile cardFileLUT[kMostListed];
int filesFound;

CARDFileInfo cardFileInfo;
CARDStat cardStatusInfo;
_TBGameSaveHeader g_header;
Transfer g_transfer;

struct ModeRow {
    int failed, cancelled, noFile;  // statuses
    const char* overLimit;
};
// Indexed by the mode, so the rows must stay in the order of its values: load, save, delete.
constexpr ModeRow kModes[] = {
    {BSTATUS_LOAD_FAILED, BSTATUS_LOAD_CANCELLED, BSTATUS_NOTHING_TO_LOAD,
     "Tried to read over file size limit ..."},
    {BSTATUS_SAVE_FAILED, BSTATUS_SAVE_CANCELLED, BSTATUS_SAVE_FAILED, "Tried to write over file size limit ..."},
    {BSTATUS_DELETE_FAILED, BSTATUS_DELETE_CANCELLED, BSTATUS_NOTHING_TO_DELETE,
     "CARD_RESULT_LIMIT: Unexpected case 2 ..."},
};

CardSector Sector() { return CardSector(cardBuffer, kSectorBytes); }

// The status changes nowhere else, so whatever work it stands for starts at its first step with no
// result awaited.
void TakeStatus(int status) {
    bCurrentGameSaveStatus = status;
    subPhase = 0;
    g_stepBegun = false;
    g_polls = 0;
}

// ---- Slots

void TellOfCard(int slot, bool present) {
    char text[8];
    std::snprintf(text, sizeof text, "%d %d", slot, present);
    bkGenerateEvent("_MemCardChange", text, nullptr, 1);
}

// False means the slot is busy and its record still holds the previous findings.
bool ProbeSlot(int slot) {
    int32_t megabits = 0, sectorBytes = 0;
    const int32_t result = CARDProbeEx(slot, &megabits, &sectorBytes);
    if (result == CARD_RESULT_BUSY) return false;
    if (result == CARD_RESULT_FATAL_ERROR) bkPrintf("bGameSaveCheckingMedia: fatal memory card %d error\n", slot);

    CardInfo& card = cardInfo[slot];
    const bool wasPresent = card.present;
    if (result == CARD_RESULT_READY) {
        card.present = true;
        // The transfers use a buffer of one kSectorBytes sector, so a card with another sector
        // size counts as present but unusable.
        card.unusable = card.wrongSectors = sectorBytes != kSectorBytes;
        card.capacity = megabits * kMegabitBytes;
    } else {
        // Only a wrong device counts as present here. The other fields return to their defaults,
        // so sizes and a failed format don't pass to the next card.
        card = {.present = result == CARD_RESULT_WRONGDEVICE, .unusable = result == CARD_RESULT_WRONGDEVICE};
    }
    if (card.present != wasPresent) TellOfCard(slot, card.present);
    return true;
}

bool bGameSaveCheckingMedia() {
    bool all = true;
    // The &= evaluates its right side even when all is already false, so a busy first slot doesn't
    // keep the second from being probed.
    for (int slot = 0; slot < CARD_SLOTS; ++slot) all &= ProbeSlot(slot);
    return all;
}

void FollowCard() {
    const CardInfo& card = cardInfo[cardSlot];
    const int status = bCurrentGameSaveStatus;
    // A usable card moves on only the statuses in this range; any other stands while the card
    // stays. A status with steps gets here only when its card is gone, and ends as
    // BSTATUS_NO_CARD.
    const bool wanted = status >= BSTATUS_CHECKING && status <= BSTATUS_UNUSABLE;
    if (!card.present)
        TakeStatus(BSTATUS_NO_CARD);
    else if (card.unusable)
        TakeStatus(BSTATUS_UNUSABLE);
    else if (wanted && (!g_operation || bGameSaveFlags & BGAMESAVE_CHOOSE_SLOT))
        TakeStatus(BSTATUS_CARD_READY);
    else if (wanted && cardSlot == 0)
        TakeStatus(BSTATUS_READING_FILES);
}

// ---- Steps, each a call to the card or a part of the work around it

void bGameSaveMainCallback(int32_t, int32_t result) { g_result = result; }

// Gives the error if the card refuses the call, the final result if the callback has already come,
// and otherwise kInProgress. After a refusal no callback is awaited, and Work stores the error
// over kInProgress.
template <class Call>
int32_t Await(Call call) {
    g_result = kInProgress;  // the callback may come within the call
    const int32_t accepted = call();
    return accepted == CARD_RESULT_READY ? g_result : accepted;
}

int32_t Mount() {
    return Await([] { return CARDMountAsync(cardSlot, cardWorkArea, nullptr, bGameSaveMainCallback); });
}

int32_t Check() {
    return Await([] { return CARDCheckAsync(cardSlot, bGameSaveMainCallback); });
}

int32_t Format() {
    return Await([] { return CARDFormatAsync(cardSlot, bGameSaveMainCallback); });
}

// Writes all changes.
int32_t Unmount() {
    CARDClose(&cardFileInfo);
    return CARDUnmount(cardSlot);
}

// After reading: what was read is good whatever becomes of the card.
int32_t LetGo() {
    Unmount();
    return CARD_RESULT_READY;
}

int32_t MeasureCard() {
    return CARDFreeBlocks(cardSlot, &cardInfo[cardSlot].freeBytes, &cardInfo[cardSlot].freeFiles);
}

// Uses the figures of the last MeasureCard. Unmeasured ones are -1, so such a card counts as
// having no room.
bool HasRoom(int fileBytes) {
    return cardInfo[cardSlot].freeFiles > 0 && cardInfo[cardSlot].freeBytes >= fileBytes;
}

_TBGameSaveTime TimeOf(uint32_t seconds) {
    OSCalendarTime time;
    // Both factors are widened first, as the ticks of a present-day date don't fit in 32 bits.
    OSTicksToCalendarTime(OSTime{seconds} * OSTime(bTimerFrequency), &time);
    return {uint8_t(time.second), uint8_t(time.minute), uint8_t(time.hour),
            uint8_t(time.day),    uint8_t(time.month),  uint16_t(time.year)};
}

// Fills the caller's entry and the private record at the same index, so the index the caller later
// sends back finds the file.
void ListFile(int32_t number, const CARDStat& stat) {
    _TBGameSaveDirEntry& entry = g_entries[filesFound];
    bkString8to16(entry.fileName, kGameSaveNameUnits, stat.fileName);
    entry.length = uint32_t(stat.length);
    entry.created = entry.changed = TimeOf(stat.time);

    ListedFile& listed = cardFileLUT[filesFound++];
    listed = {.number = number, .time = stat.time, .name = {}};
    std::memcpy(listed.name, stat.fileName, sizeof listed.name);
}

int32_t ListFiles() {
    filesFound = 0;
    // File numbers may have gaps, so CARD_RESULT_NOFILE skips one number while other errors end
    // the step. The size of g_entries is at most kMostListed, which also keeps ListFile inside
    // cardFileLUT.
    for (int32_t number = 0; number < CARD_MAX_FILES && filesFound < int(g_entries.size()); ++number) {
        CARDStat stat;
        const int32_t result = CARDGetStatus(cardSlot, number, &stat);
        if (result == CARD_RESULT_NOFILE) continue;
        if (result != CARD_RESULT_READY) return result;
        if (std::string_view(stat.fileName).starts_with(bSaveNamePrefix)) ListFile(number, stat);
    }
    return CARD_RESULT_READY;
}

int StatusOfFiles() {
    switch (bCurrentGameSaveMode) {
        case BGAMESAVE_LOAD: return filesFound ? BSTATUS_CHOOSE_LOAD : BSTATUS_NOTHING_TO_LOAD;
        case BGAMESAVE_DELETE: return filesFound ? BSTATUS_CHOOSE_DELETE : BSTATUS_NOTHING_TO_DELETE;
        default:
            // One listed file is enough to offer saving, since it can be replaced. The size is an
            // estimate with a data offset of 0; StatusOfRoom tests again with the real one.
            return filesFound || HasRoom(bGameSaveFileBytes(0, int(g_data.size()))) ? BSTATUS_CONFIRM_SAVE
                                                                                    : BSTATUS_FULL;
    }
}

bool IsListed(int index) { return index >= 0 && index < filesFound; }

int32_t DeleteListedFile() {
    // Deleting without a valid choice is an error, whereas DeleteReplacedFile takes it to mean
    // that nothing is to be replaced.
    if (!IsListed(bDeleteFile)) return CARD_RESULT_FATAL_ERROR;
    const ListedFile& listed = cardFileLUT[bDeleteFile];
    CARDStat stat;
    const int32_t found = CARDGetStatus(cardSlot, listed.number, &stat);
    if (found != CARD_RESULT_READY && found != CARD_RESULT_NOFILE) return found;
    // The card was unmounted after listing and may have been exchanged, and then the same number
    // can belong to another file. Time and name must match too before anything is deleted.
    if (found == CARD_RESULT_NOFILE || stat.time != listed.time || std::strcmp(stat.fileName, listed.name) != 0)
        return CARD_RESULT_NOCARD;  // this is another card
    return Await([&] { return CARDFastDeleteAsync(cardSlot, listed.number, bGameSaveMainCallback); });
}

int32_t DeleteReplacedFile() { return IsListed(bDeleteFile) ? DeleteListedFile() : int32_t{CARD_RESULT_READY}; }

// ---- Saving

void CopyIntoSector(int from) {
    // The first sector has room only behind the header, later ones from 0. With sectors of 8192
    // bytes, a data offset of 192 and 10000 bytes of data, the calls copy 8000 and then 2000.
    const int count = std::min(kSectorBytes - from, g_transfer.dataBytes - g_transfer.copied);
    std::memcpy(cardBuffer + from, g_data.data() + g_transfer.copied, count);
    g_transfer.copied += count;
}

int32_t PrepareFile() {
    const int dataOffset = bGameSavePrepareHeader(Sector(), *g_saveInfo, g_data, &cardStatusInfo);
    if (!dataOffset) return CARD_RESULT_FATAL_ERROR;
    const int dataBytes = int(g_data.size());
    g_transfer = {.dataBytes = dataBytes,
                  .fileBytes = bGameSaveFileBytes(dataOffset, dataBytes),
                  .countBefore = CARDGetXferredBytes(cardSlot)};
    CopyIntoSector(dataOffset);
    return CARD_RESULT_READY;
}

// BSTATUS_IDLE lets the work go on. A file to be replaced passes without a check of the room; if
// the new one still doesn't fit, CreateFile fails and the save with it.
int StatusOfRoom() { return IsListed(bDeleteFile) || HasRoom(g_transfer.fileBytes) ? BSTATUS_IDLE : BSTATUS_FULL; }

int32_t CreateFile() {
    return Await([] {
        return CARDCreateAsync(cardSlot, bSaveDataName, g_transfer.fileBytes, &cardFileInfo, bGameSaveMainCallback);
    });
}

int32_t WriteSector() {
    return Await([] {
        return CARDWriteAsync(&cardFileInfo, cardBuffer, kSectorBytes, g_transfer.fileOffset,
                              bGameSaveMainCallback);
    });
}

int32_t DescribeFile() {
    return Await(
        [] { return CARDSetStatusAsync(cardSlot, cardFileInfo.fileNo, &cardStatusInfo, bGameSaveMainCallback); });
}

constexpr int kOnceMore = -1;  // in place of a status

// Runs after each sector written. The buffer is cleared first, so the end of the last sector holds
// zeros and not bytes of the one before. A file of three sectors gives kOnceMore twice, then
// BSTATUS_IDLE.
int FillNextSector() {
    g_transfer.fileOffset += kSectorBytes;
    if (g_transfer.fileOffset >= g_transfer.fileBytes) return BSTATUS_IDLE;
    std::memset(cardBuffer, 0, kSectorBytes);
    CopyIntoSector(0);
    return kOnceMore;
}

// ---- Loading

int32_t OpenFile() {
    const int32_t result = CARDOpen(cardSlot, bSaveDataName, &cardFileInfo);
    if (result != CARD_RESULT_READY) return result;
    // The offset returns to 0, by which TakeSector knows the sector with the header.
    g_transfer = {.countBefore = CARDGetXferredBytes(cardSlot)};
    return CARDGetStatus(cardSlot, cardFileInfo.fileNo, &cardStatusInfo);
}

int32_t ReadSector() {
    return Await([] {
        return CARDReadAsync(&cardFileInfo, cardBuffer, kSectorBytes, g_transfer.fileOffset, bGameSaveMainCallback);
    });
}

int TakeSector() {
    int from = 0;
    if (g_transfer.fileOffset == 0) {
        const int refused = bGameSaveReadHeader(Sector(), cardStatusInfo, int(g_data.size()), &g_header);
        if (refused) return refused;
        // Cleared only once the header is accepted, so a refused file leaves the caller's data as
        // it was. Data shorter than the buffer is followed by zeros.
        std::ranges::fill(g_data, 0);
        g_transfer.dataBytes = g_header.length;
        from = g_header.dataOffset;
    }
    const int count = std::min(kSectorBytes - from, g_transfer.dataBytes - g_transfer.copied);
    std::memcpy(g_data.data() + g_transfer.copied, cardBuffer + from, count);
    g_transfer.copied += count;
    g_transfer.fileOffset += kSectorBytes;
    // Reading ends with the last byte of data, even if the file has further sectors.
    return g_transfer.copied < g_transfer.dataBytes ? kOnceMore : BSTATUS_IDLE;
}

// The CRC covers the stored length and not the zeros behind it. This runs after LetGo, so the card
// is no longer needed when the data is judged.
int StatusOfData() {
    return bGameSaveCRC(g_data.first(g_header.length)) == g_header.dataCRC ? BSTATUS_LOADED : BSTATUS_DAMAGED;
}

// ---- The work that a status stands for

struct Step {
    int32_t (*run)();           // gives a card's result
    // BSTATUS_IDLE, or no function at all, leads to the next step, and kOnceMore repeats this one.
    // The last step of a table must give a status, because Work has no other check against running
    // past the end.
    int (*finish)() = nullptr;  // after a success; a status ends the work
};

int Saved() { return BSTATUS_SAVED; }
int Deleted() { return BSTATUS_DELETED; }
int Formatted() {
    cardInfo[cardSlot].formatFailed = false;
    return BSTATUS_FORMATTED;
}

constexpr Step kReadFiles[] = {{Mount}, {Check}, {MeasureCard}, {ListFiles}, {LetGo, StatusOfFiles}};
// The replaced file goes before the new one is created, as its space, directory entry or name may
// be needed. Unmount comes last, and only its success counts as saved.
constexpr Step kSave[] = {{PrepareFile, StatusOfRoom},  // what can't be saved fails before the card is touched
                          {Mount},
                          {Check},
                          {DeleteReplacedFile},
                          {CreateFile},
                          {WriteSector, FillNextSector},
                          {DescribeFile},
                          {Unmount, Saved}};
constexpr Step kLoad[] = {{Mount}, {Check}, {OpenFile}, {ReadSector, TakeSector}, {LetGo, StatusOfData}};
constexpr Step kDelete[] = {{Mount}, {Check}, {DeleteListedFile}, {Unmount, Deleted}};
// There is no Mount here: the failed Mount or Check that leads to formatting leaves the card
// mounted, since the handling of errors doesn't unmount it.
constexpr Step kFormat[] = {{Format}, {Unmount, Formatted}};

std::span<const Step> WorkOf(int status) {
    switch (status) {
        case BSTATUS_READING_FILES: return kReadFiles;
        case BSTATUS_FORMATTING: return kFormat;
        case BSTATUS_SAVING: return kSave;
        case BSTATUS_LOADING: return kLoad;
        case BSTATUS_DELETING: return kDelete;
        default: return {};
    }
}

// ---- Errors

struct ErrorRow {
    int32_t result;
    const char* text;
    int status = BSTATUS_IDLE;  // or that of the mode:
    int ModeRow::*byMode = &ModeRow::failed;
};
// A row gives a fixed status or names a column of kModes. CARD_RESULT_NOFILE becomes
// BSTATUS_NOTHING_TO_LOAD when loading but BSTATUS_SAVE_FAILED when saving. A result without a row
// is a plain failure of the mode.
constexpr ErrorRow kErrors[] = {
    {CARD_RESULT_NOFILE, nullptr, BSTATUS_IDLE, &ModeRow::noFile},
    {CARD_RESULT_CANCELED, nullptr, BSTATUS_IDLE, &ModeRow::cancelled},
    {CARD_RESULT_IOERROR, nullptr, BSTATUS_IO_ERROR},
    {CARD_RESULT_BROKEN, "Memory card is broken", BSTATUS_BROKEN},
    {CARD_RESULT_ENCODING, "Wrong encoding: Format card !", BSTATUS_UNFORMATTED},
    {CARD_RESULT_INSSPACE, "Insufficent space..."},
    {CARD_RESULT_NOENT, "No more free directory entries ..."},
    {CARD_RESULT_EXIST, "File exists ..."},
    {CARD_RESULT_NOPERM, "No access permission ..."},
    {CARD_RESULT_NAMETOOLONG, "Name too long..."},
    {CARD_RESULT_NOCARD, "No Memory card found"},
    {CARD_RESULT_FATAL_ERROR, "Fatal error"},
};

void LogError(const ErrorRow* row, int32_t result) {
    if (result == CARD_RESULT_IOERROR)
        bkPrintf("bGameSaveCheckError: IO Error ...(in phase %d)\n", subPhase);
    else if (result == CARD_RESULT_LIMIT)
        bkPrintf("bGameSaveCheckError: %s\n", kModes[bCurrentGameSaveMode].overLimit);
    else if (!row)
        bkPrintf("bGameSaveCheckError: Other error %d\n", result);
    else if (row->text)
        bkPrintf("bGameSaveCheckError: %s\n", row->text);
}

// The status that a failed step leads to.
int bGameSaveCheckError(int32_t result, const Step& step) {
    const auto* row = std::ranges::find(kErrors, result, &ErrorRow::result);
    if (row == std::end(kErrors)) row = nullptr;
    if (bIsVerbose(BVERBOSE_GAME_SAVE)) LogError(row, result);
    // Comes before the table, so each error of formatting ends alike. The mark stays for
    // biGameSaveGetCardSlotStatus until a format succeeds or the card is gone.
    if (bCurrentGameSaveStatus == BSTATUS_FORMATTING) {
        cardInfo[cardSlot].formatFailed = true;
        return BSTATUS_FORMAT_FAILED;
    }
    const ModeRow& mode = kModes[bCurrentGameSaveMode];
    // If Unmount fails, the changes may not be on the card, so the whole operation has failed,
    // whatever status the table has for that result.
    if (!row || step.run == Unmount) return mode.failed;
    return row->status ? row->status : mode.*row->byMode;
}

// ---- The poll

// What follows a step that has its result; 0: the next one.
int StatusAfter(const Step& step) {
    // A broken file system found by Mount isn't final, because Check comes next in each table that
    // mounts and may repair it. If it can't, its own result is the error.
    const bool mayBeMended = step.run == Mount && g_result == CARD_RESULT_BROKEN;
    if (g_result != CARD_RESULT_READY && !mayBeMended) return bGameSaveCheckError(g_result, step);
    return step.finish ? step.finish() : BSTATUS_IDLE;
}

// Runs steps until one waits for the card.
void Work(std::span<const Step> steps) {
    for (;;) {
        const Step& step = steps[subPhase];
        // Starts the step only once. A later poll finds the flag set and just looks at g_result.
        if (!std::exchange(g_stepBegun, true)) g_result = step.run();
        if (g_result == kInProgress) return;
        // Cleared before the test for a busy card, so that the next poll calls the same step
        // again.
        g_stepBegun = false;
        if (g_result == CARD_RESULT_BUSY) return;
        const int next = StatusAfter(step);
        if (next > BSTATUS_IDLE) return TakeStatus(next);
        // With kOnceMore the row stays the same, and since the flag is cleared the loop runs the
        // step again at once.
        if (next != kOnceMore) ++subPhase;
    }
}

void bGameSavePoll() {
    // Nothing else touches the card while a call is under way, not even a probe.
    if (g_result == kInProgress) return;
    const bool probed = bGameSaveCheckingMedia();
    const std::span<const Step> steps = WorkOf(bCurrentGameSaveStatus);
    if (!steps.empty() && cardInfo[cardSlot].present) return Work(steps);  // it belongs to this card alone
    switch (bCurrentGameSaveStatus) {
        case BSTATUS_FORMATTED:
            // The caller sees BSTATUS_FORMATTED from the poll that finished the format and from
            // the one after it. The second poll after the format goes on to read the files.
            if (++g_polls == 2) TakeStatus(BSTATUS_READING_FILES);
            return;
        case BSTATUS_FORMAT_FAILED:
        case BSTATUS_SAVED:
        case BSTATUS_SAVE_FAILED:
        case BSTATUS_SAVE_CANCELLED:
        case BSTATUS_LOADED:
        case BSTATUS_LOAD_FAILED:
        case BSTATUS_LOAD_CANCELLED:
        case BSTATUS_DELETED:
        case BSTATUS_DELETE_FAILED:
        case BSTATUS_DELETE_CANCELLED: return;  // until the answer or the end, whatever becomes of the card
        default:
            if (probed) FollowCard();
    }
}

// ---- Answers

struct AnswerRow {
    int status;
    int accepted;  // BSTATUS_IDLE: can only be refused
};
// What an answer leads to. A status without a row, such as BSTATUS_SAVED or a cancelled one, takes
// no answer and stays until biGameSaveEnd or a new start.
constexpr AnswerRow kAnswers[] = {
    {BSTATUS_NO_CARD, BSTATUS_IDLE},
    {BSTATUS_UNUSABLE, BSTATUS_IDLE},
    {BSTATUS_CARD_READY, BSTATUS_READING_FILES},
    {BSTATUS_BROKEN, BSTATUS_FORMATTING},
    {BSTATUS_UNFORMATTED, BSTATUS_FORMATTING},
    {BSTATUS_FORMAT_FAILED, BSTATUS_CHECKING},
    {BSTATUS_FULL, BSTATUS_IDLE},  // or the console's menu
    {BSTATUS_CONFIRM_SAVE, BSTATUS_SAVING},
    {BSTATUS_SAVE_FAILED, BSTATUS_CHECKING},
    {BSTATUS_CHOOSE_LOAD, BSTATUS_LOADING},
    {BSTATUS_NOTHING_TO_LOAD, BSTATUS_CHECKING},
    {BSTATUS_LOAD_FAILED, BSTATUS_CHECKING},
    {BSTATUS_IO_ERROR, BSTATUS_READING_FILES},
    {BSTATUS_CHOOSE_DELETE, BSTATUS_DELETING},
    {BSTATUS_NOTHING_TO_DELETE, BSTATUS_CHECKING},
    {BSTATUS_DELETE_FAILED, BSTATUS_CHECKING},
};

void WaitForCard() {
    while (g_result == kInProgress) bkSleep(0, 1);
}

}  // namespace

int bInitGameSave() {
    CARDInit();
    std::ranges::fill(cardInfo, CardInfo{});
    cardSlot = 0;
    g_result = CARD_RESULT_READY;
    cardWorkArea = bkHeapAlloc(CARD_WORK_AREA_SIZE, BHEAP_INPUT);
    cardBuffer = static_cast<uint8_t*>(bkHeapAlloc(kSectorBytes, BHEAP_INPUT));
    return 1;
}

void bShutdownGameSave() {
    // Waits for a pending call, which may still use the two blocks freed below.
    biGameSaveEnd();
    bkHeapFree(cardBuffer, "cardBuffer");
    bkHeapFree(cardWorkArea, "cardWorkArea");
}

void biGameSaveStart(int mode, void* data, const char16_t* fileName, int size, uint32_t flags) {
    // The callback of an earlier call would otherwise put its result into the new operation.
    WaitForCard();
    g_operation = true;
    bCurrentGameSaveMode = mode;
    bGameSaveFlags = flags;
    // Only a view: the caller's data must last until the operation ends, because later polls copy
    // from it or into it.
    g_data = {static_cast<uint8_t*>(data), size_t(size)};
    bkString16to8(bSaveNamePrefix, sizeof bSaveNamePrefix, fileName);
    bSaveDataName[0] = 0;
    bDeleteFile = -1;
    filesFound = 0;
    TakeStatus(BSTATUS_CHECKING);
}

int biGameSaveGetStatus(_TBGameSaveDirEntry* entries, int capacity, int* count, const _TBGameSaveInfo* info) {
    // The entries and the info are used only during this poll, so each call must pass valid ones.
    // The limit is the size of cardFileLUT, which is filled along with the entries.
    g_entries = {entries, size_t(std::clamp(capacity, 0, kMostListed))};
    g_saveInfo = info;
    bGameSavePoll();
    *count = filesFound;
    return bCurrentGameSaveStatus;
}

void biGameSaveSetStatus(int response, const char16_t* fileName, int fileIndex) {
    const auto* row = std::ranges::find(kAnswers, bCurrentGameSaveStatus, &AnswerRow::status);
    if (!g_operation || response == BRESPONSE_NONE || row == std::end(kAnswers)) return;
    bDeleteFile = -1;
    // Refusing is possible in each status that has a row, even where accepting leads nowhere.
    if (response == BRESPONSE_REFUSE) return TakeStatus(kModes[bCurrentGameSaveMode].cancelled);
    if (bCurrentGameSaveStatus == BSTATUS_FULL) bResetCheck(BRESET_MENU);
    if (row->accepted == BSTATUS_IDLE) return;
    // Without a name the one from an earlier answer stays in use.
    if (fileName) bkString16to8(bSaveDataName, sizeof bSaveDataName, fileName);
    bDeleteFile = fileIndex;
    TakeStatus(row->accepted);
}

void biGameSaveEnd() {
    WaitForCard();
    g_operation = false;
    TakeStatus(BSTATUS_IDLE);
}

int biGameSaveGetCardSlotStatus(int slot, int* capacity, int* freeBytes) {
    const CardInfo& card = cardInfo[slot];
    if (capacity) *capacity = card.present ? card.capacity : 0;
    if (freeBytes) *freeBytes = card.present ? card.freeBytes : 0;
    if (!card.present) return BCARDSLOT_EMPTY;
    // Must come before the test of unusable, which is set for wrong sectors as well.
    if (card.wrongSectors) return BCARDSLOT_WRONG_SECTORS;
    if (card.unusable) return BCARDSLOT_UNUSABLE;
    if (card.formatFailed) return BCARDSLOT_FORMAT_FAILED;
    return slot == cardSlot ? BCARDSLOT_ACTIVE : BCARDSLOT_USABLE;
}

int biGameSaveGetPercentComplete() {
    const int status = bCurrentGameSaveStatus;
    if (status != BSTATUS_SAVING && status != BSTATUS_LOADING) return 0;
    const auto run = WorkOf(status)[subPhase].run;
    // When loading, the length is unknown until the first sector is taken, so the progress is 0
    // and the division below is avoided.
    if ((run != ReadSector && run != WriteSector) || g_transfer.dataBytes == 0) return 0;
    // The card's counter runs on from one transfer to the next, so only the difference counts. It
    // includes header and padding: 8192 bytes moved for 8000 of data would give 102, which is cut
    // to 100.
    const int64_t moved = CARDGetXferredBytes(cardSlot) - g_transfer.countBefore;
    return int(std::clamp<int64_t>(moved * 100 / g_transfer.dataBytes, 0, 100));
}

int biGameSaveSetActiveCardSlot(int slot) {
    // The slot can change only before the files are read, so the list and the later steps belong
    // to the same card.
    const bool open = bGameSaveFlags & BGAMESAVE_CHOOSE_SLOT && bCurrentGameSaveStatus >= BSTATUS_CHECKING &&
                      bCurrentGameSaveStatus <= BSTATUS_CARD_READY;
    if (!open || !cardInfo[slot].present || cardInfo[slot].unusable) return 0;
    cardSlot = slot;
    return 1;
}

int biGameSaveGetActiveCardSlot() { return cardSlot; }

int bGameSaveActive() {
    switch (bCurrentGameSaveStatus) {
        case BSTATUS_FORMATTING:
        case BSTATUS_SAVING:
        case BSTATUS_LOADING:
        case BSTATUS_DELETING: return 1;
        default: return 0;
    }
}

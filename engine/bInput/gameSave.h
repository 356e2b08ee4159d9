// Loads, saves and deletes one file on a memory card, in steps that the game polls once a picture.
//
// biGameSaveStart begins an operation, each biGameSaveGetStatus takes it a step further, and biGameSaveEnd ends it.
// At statuses that ask something it waits for biGameSaveSetStatus. The caller's data must live until the end, which
// waits for a card call in flight.
// A card is changed as a whole by the last step of a save, a format or a deletion, or not at all.
// The event "_MemCardChange" tells of each card that comes or goes, with the text "slot 1" or "slot 0".
#pragma once

#include <cstdint>

struct _TBTexture;

enum EBGameSaveMode { BGAMESAVE_LOAD, BGAMESAVE_SAVE, BGAMESAVE_DELETE };
enum EBGameSaveResponse { BRESPONSE_NONE, BRESPONSE_ACCEPT, BRESPONSE_REFUSE };

// Start flag: the player confirms the slot; else only the first is used.
constexpr uint32_t BGAMESAVE_CHOOSE_SLOT = 1;

// The comment says what an answer does. Accepting a failure starts the operation again, refusing cancels it.
enum EBGameSaveStatus {
    BSTATUS_IDLE,
    BSTATUS_CHECKING,
    BSTATUS_NO_CARD,
    BSTATUS_UNUSABLE,    // no memory card, or one with other sectors
    BSTATUS_CARD_READY,  // use this slot?
    BSTATUS_READING_FILES,
    BSTATUS_BROKEN = 7,   // format it?
    BSTATUS_UNFORMATTED,  // format it?
    BSTATUS_FORMATTING,
    BSTATUS_FORMAT_FAILED,
    BSTATUS_FORMATTED,  // goes on with the files after two polls
    BSTATUS_FULL = 13,  // leave the game for the console's menu?
    BSTATUS_CONFIRM_SAVE,
    BSTATUS_SAVING,
    BSTATUS_SAVED,
    BSTATUS_SAVE_FAILED,
    BSTATUS_SAVE_CANCELLED,
    BSTATUS_CHOOSE_LOAD,  // which file?
    BSTATUS_NOTHING_TO_LOAD,
    BSTATUS_LOADING,
    BSTATUS_LOADED,
    BSTATUS_LOAD_FAILED,
    BSTATUS_DAMAGED,  // the file's checksum is wrong
    BSTATUS_LOAD_CANCELLED,
    BSTATUS_IO_ERROR = 27,
    BSTATUS_CHOOSE_DELETE,  // which file?
    BSTATUS_NOTHING_TO_DELETE,
    BSTATUS_DELETING,
    BSTATUS_DELETED,
    BSTATUS_DELETE_FAILED,
    BSTATUS_DELETE_CANCELLED,
    BSTATUS_COUNT
};

enum EBCardSlotStatus {
    BCARDSLOT_EMPTY,
    BCARDSLOT_USABLE,
    BCARDSLOT_UNUSABLE,
    BCARDSLOT_WRONG_SECTORS,
    BCARDSLOT_FORMAT_FAILED,
    BCARDSLOT_ACTIVE  // usable, and the one in use
};

// What the console's own menu shows of the file. The textures have 8-bit colours from a palette.
struct _TBGameSaveInfo {
    char comment1[32] = {};
    char comment2[32] = {};
    _TBTexture* banner = nullptr;  // 96 x 32
    _TBTexture* icon = nullptr;    // 32 x 32, up to 3 frames
};

struct _TBGameSaveTime {
    uint8_t second, minute, hour;
    uint8_t day, month;  // from 1
    uint16_t year;       // in full
};

constexpr int kGameSaveNameUnits = 128;
struct _TBGameSaveDirEntry {
    char16_t fileName[kGameSaveNameUnits] = {};
    uint32_t length = 0;
    _TBGameSaveTime created = {}, changed = {};
};

int bInitGameSave();
void bShutdownGameSave();

// Only files whose names begin with fileName are listed. size: of the data to save, or the room for what is loaded.
void biGameSaveStart(int mode, void* data, const char16_t* fileName, int size, uint32_t flags);
// Fills up to `capacity` entries while the files are read.
int biGameSaveGetStatus(_TBGameSaveDirEntry* entries, int capacity, int* count, const _TBGameSaveInfo* info);
// A save creates and a load opens the file of that name. fileIndex: the listed file that a save replaces or that is
// deleted, or -1.
void biGameSaveSetStatus(int response, const char16_t* fileName, int fileIndex);
void biGameSaveEnd();

int biGameSaveGetCardSlotStatus(int slot, int* capacity, int* freeBytes);  // either may be NULL; in bytes
int biGameSaveGetPercentComplete();
int biGameSaveSetActiveCardSlot(int slot);  // 1 when it could be chosen
int biGameSaveGetActiveCardSlot();

int bGameSaveActive();  // 1 while a card is written to or read: no reset then

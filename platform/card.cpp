/*
 * Serves the console's memory card calls from image files in the folder Options().cards. Mounting
 * reads an image into its slot, file calls work on that copy in memory, and only CARDUnmount
 * writes a changed copy back. An asynchronous call is checked at once and stored in its slot by
 * BeginCall; EndCall does the work when its console time has come and then runs the callback. A
 * slot holds one call at a time. Two keys take out or exchange cards, so the image's identity is
 * compared again before work on a mounted card and before writing.
 */
#include "console/card.h"

#include <SDL_scancode.h>

#include <algorithm>
#include <cstring>
#include <filesystem>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <utility>

#include "cardImage.h"
#include "service.h"

namespace fs = std::filesystem;

namespace {

constexpr const char* kImageNames[CARD_SLOTS] = {"slot-a.card", "slot-b.card"};
constexpr int64_t kNewCardBytes = 4 * kCardMegabitBytes;

constexpr SDL_Scancode kTakeOutKey = SDL_SCANCODE_F9, kExchangeKey = SDL_SCANCODE_F10;
constexpr OSTime kExchangeTime = Microseconds(500'000);  // long enough for the game to see the slot empty
constexpr OSTime kForEver = INT64_MAX;

constexpr OSTime kCallTime = Microseconds(5000);
constexpr OSTime kSectorTime = Microseconds(8000);

constexpr int32_t kBannerBytes = 3072;
constexpr int32_t kIconBytes = 1024;
constexpr int32_t kPaletteBytes = 512;

// A call under way. Its work is done at the end time, not at the beginning.
struct Call {
    OSTime begin = 0;
    OSTime end = 0;
    int32_t bytes = 0;
    CARDCallback callback = nullptr;
    std::function<int32_t()> work;
};

struct Slot {
    std::optional<Call> call;
    // The bytes of all finished calls that succeeded; a new mount doesn't set it back.
    int32_t transferred = 0;

    bool mounted = false;
    CARDCallback detached = nullptr;
    // The card that the game knows. Another id in the same slot means that the card was changed.
    CardImageId image;
    int32_t condition = CARD_RESULT_READY;  // or CARD_RESULT_BROKEN, CARD_RESULT_ENCODING
    // Set by ReadCardImage; tells Check whether a broken card can be put right.
    bool mendable = false;
    // The files differ from the image, so Unmount has to write them.
    bool changed = false;
    CardFiles files;
};
Slot g_slots[CARD_SLOTS];

// What the player did with the cards. Their images stay where they are, so every start finds them as they were.
struct Hand {
    bool exchanged = false;  // each slot has the other's card
    OSTime firstSlotEmptyUntil = 0;
};
Hand g_hand;

bool IsSlot(int32_t slot) { return slot >= 0 && slot < CARD_SLOTS; }

// Empty where no card can be.
std::string ImagePath(int32_t slot) {
    // Only the first slot is ever shown empty; the second has its new card at once after an
    // exchange.
    const bool takenOut = slot == 0 && ConsoleTime() < g_hand.firstSlotEmptyUntil;
    if (Options().cards.empty() || takenOut) return {};
    return fs::path(Options().cards) / kImageNames[g_hand.exchanged ? 1 - slot : slot];
}

bool ImageIsThere(int32_t slot) {
    CardImageId id;
    return FindCardImage(ImagePath(slot), &id) == CARD_RESULT_READY && id == g_slots[slot].image;
}

// Nothing is written here, since the image in the slot is no longer the one that was mounted.
// Later file calls get CARD_RESULT_NOCARD until the next mount.
void Detach(int32_t slot) {
    g_slots[slot].mounted = false;
    if (const CARDCallback detached = g_slots[slot].detached)
        CallAt(ConsoleTime(), [=] { detached(slot, CARD_RESULT_NOCARD); });
}

// What stands in the way of a call, of one to a mounted card, and of one to its files.
int32_t Idle(int32_t slot) {
    // The range is checked first, because everything after it uses the slot as an index. Mounted
    // and FilesReady build on this check, so a busy slot is reported before a missing card.
    if (!IsSlot(slot)) return CARD_RESULT_FATAL_ERROR;
    return g_slots[slot].call ? CARD_RESULT_BUSY : CARD_RESULT_READY;
}

int32_t Mounted(int32_t slot) {
    const int32_t idle = Idle(slot);
    return idle == CARD_RESULT_READY && !g_slots[slot].mounted ? int32_t{CARD_RESULT_NOCARD} : idle;
}

int32_t FilesReady(int32_t slot) {
    const int32_t mounted = Mounted(slot);
    return mounted == CARD_RESULT_READY ? g_slots[slot].condition : mounted;
}

void EndCall(int32_t slot) {
    // The call leaves the slot before its callback runs, so that the callback can begin the next
    // one without hearing CARD_RESULT_BUSY.
    const Call call = *std::exchange(g_slots[slot].call, {});
    // A mount clears the mounted flag when it begins, so its own call isn't checked here.
    const bool removed = g_slots[slot].mounted && !ImageIsThere(slot);
    // With the card gone the work is dropped, and the game's buffers and records stay as they
    // were.
    const int32_t result = removed ? int32_t{CARD_RESULT_NOCARD} : call.work();
    if (result == CARD_RESULT_READY) g_slots[slot].transferred += call.bytes;
    if (removed) Detach(slot);
    if (call.callback) call.callback(slot, result);
}

// A refused call returns its reason at once; its work is never done and its callback never runs.
int32_t BeginCall(int32_t access, int32_t slot, int32_t bytes, CARDCallback callback,
                  std::function<int32_t()> work) {
    if (access != CARD_RESULT_READY) return access;
    // A negative length would make the call end too early. FindBytes refuses it later.
    bytes = std::max(bytes, 0);
    const OSTime now = ConsoleTime();
    // Two sectors take 5 + 2 * 8 = 21 ms. Multiplying before dividing lets part of a sector count
    // for its share of the time.
    const OSTime end = now + kCallTime + kSectorTime * bytes / kCardSectorBytes;
    g_slots[slot].call = Call{now, end, bytes, callback, std::move(work)};
    CallAt(end, [slot] { EndCall(slot); });
    return CARD_RESULT_READY;
}

int32_t Mount(int32_t slot, CARDCallback detached) {
    Slot& card = g_slots[slot];
    card.changed = false;
    card.detached = detached;
    card.condition = ReadCardImage(ImagePath(slot), &card.files, &card.mendable);
    // A broken card or one of another encoding counts as mounted too, although the result is an
    // error; otherwise Check and Format couldn't reach it.
    card.mounted = card.condition == CARD_RESULT_READY || card.condition == CARD_RESULT_BROKEN ||
                   card.condition == CARD_RESULT_ENCODING;
    return card.condition;
}

// Accepts the files as ReadCardImage left them. The image itself is mended only when Unmount
// writes it.
int32_t Check(Slot& card) {
    if (card.condition == CARD_RESULT_BROKEN && card.mendable) {
        card.condition = CARD_RESULT_READY;
        card.changed = true;
    }
    return card.condition;
}

// Works in any condition of the card and touches only the copy in memory; the old image stays
// until Unmount.
int32_t Format(Slot& card) {
    card.files = {};
    card.condition = CARD_RESULT_READY;
    card.changed = true;
    return CARD_RESULT_READY;
}

int32_t FreeBytes(const Slot& card) {
    int32_t room = CardRoom(card.image.bytes);
    for (const CardFile& file : card.files) room -= file.stat.length;
    return room;
}

CardFile* FileAt(int32_t slot, int32_t fileNo) {
    if (fileNo < 0 || fileNo >= CARD_MAX_FILES) return nullptr;
    CardFile& file = g_slots[slot].files[fileNo];
    // An entry without data is a free one. Create refuses a size of 0, so no real file looks like
    // that.
    return file.data.empty() ? nullptr : &file;
}

// The number of the first entry that fits; -1 when none does.
template <class Fits>
int32_t FindEntry(const Slot& card, Fits fits) {
    const auto found = std::find_if(card.files.begin(), card.files.end(), fits);
    return found == card.files.end() ? -1 : static_cast<int32_t>(found - card.files.begin());
}

bool IsFree(const CardFile& file) { return file.data.empty(); }

int32_t FindFile(const Slot& card, std::string_view name) {
    return FindEntry(card, [name](const CardFile& file) { return !IsFree(file) && name == file.stat.fileName; });
}

int32_t Create(int32_t slot, const std::string& name, int32_t size, CARDFileInfo* file) {
    Slot& card = g_slots[slot];
    // Files take whole sectors only. The order of these checks decides which error the game hears
    // when several apply.
    if (name.empty() || size <= 0 || size % kCardSectorBytes != 0) return CARD_RESULT_FATAL_ERROR;
    if (name.size() > CARD_NAME_LENGTH) return CARD_RESULT_NAMETOOLONG;
    if (FindFile(card, name) >= 0) return CARD_RESULT_EXIST;
    const int32_t fileNo = FindEntry(card, IsFree);
    if (fileNo < 0) return CARD_RESULT_NOENT;
    if (size > FreeBytes(card)) return CARD_RESULT_INSSPACE;

    CardFile& created = card.files[fileNo];
    name.copy(created.stat.fileName, CARD_NAME_LENGTH);
    created.stat.length = size;
    created.stat.time = static_cast<uint32_t>(ConsoleTime() / kTicksPerSecond);
    // From here on the entry counts as used.
    created.data.resize(size);
    card.changed = true;
    *file = {slot, fileNo, size};
    return CARD_RESULT_READY;
}

int32_t Delete(int32_t slot, int32_t fileNo) {
    CardFile* file = FileAt(slot, fileNo);
    if (!file) return CARD_RESULT_NOFILE;
    *file = {};
    g_slots[slot].changed = true;
    return CARD_RESULT_READY;
}

// The file's bytes from the offset on, or the reason why there are not that many.
int32_t FindBytes(const CARDFileInfo& info, int32_t length, int32_t offset, uint8_t** bytes) {
    CardFile* file = FileAt(info.slot, info.fileNo);
    if (!file || info.length == 0) return CARD_RESULT_NOFILE;  // a closed record names the first file
    // Added in 64 bits, so that a large offset can't wrap around. In a file of 8,192 bytes, 4,096
    // bytes from offset 4,096 just fit and 4,097 don't.
    if (length < 0 || offset < 0 || int64_t{offset} + length > file->stat.length) return CARD_RESULT_LIMIT;
    *bytes = file->data.data() + offset;
    return CARD_RESULT_READY;
}

// The pictures lie one after another from iconAddr: the banner with its own palette, then the
// icons with one palette for all. With iconAddr 64, a C8 banner and two C8 icons that is 64 +
// 3,584 + 2,560 = 6,208. Pictures in other formats add nothing here.
uint32_t DataOffset(const CARDStat& stat) {
    const auto icons = std::count(std::begin(stat.iconFormat), std::end(stat.iconFormat), CARD_PICTURE_C8);
    uint32_t offset = stat.iconAddr;
    if (stat.bannerFormat == CARD_PICTURE_C8) offset += kBannerBytes + kPaletteBytes;
    if (icons > 0) offset += static_cast<uint32_t>(icons) * kIconBytes + kPaletteBytes;
    return offset;
}

int32_t SetStatus(int32_t slot, int32_t fileNo, const CARDStat& stat) {
    CardFile* file = FileAt(slot, fileNo);
    if (!file) return CARD_RESULT_NOFILE;
    // The game may change everything but the name, the length and the time. The length has to go
    // on matching the data, since FindBytes checks against it.
    const CARDStat old = std::exchange(file->stat, stat);
    std::copy(std::begin(old.fileName), std::end(old.fileName), file->stat.fileName);
    file->stat.length = old.length;
    file->stat.time = old.time;
    g_slots[slot].changed = true;
    return CARD_RESULT_READY;
}

// The game only hears that a card is missing or broken, not which folder is to blame.
int32_t Written(int32_t result) {
    if (result == CARD_RESULT_IOERROR)
        OSReport("Memory cards can't be written: look at the folder %s\n", Options().cards.c_str());
    return result;
}

int32_t Unmount(int32_t slot) {
    const int32_t mounted = Mounted(slot);
    if (mounted != CARD_RESULT_READY) return mounted;
    Slot& card = g_slots[slot];
    // The slot is unmounted whatever becomes of the writing, which shows only in the result.
    card.mounted = false;
    if (!std::exchange(card.changed, false)) return CARD_RESULT_READY;
    // Another card may be in the slot by now, and its games must not be overwritten.
    if (!ImageIsThere(slot)) return CARD_RESULT_NOCARD;
    return Written(ReplaceCardImage(ImagePath(slot), card.files, card.image.bytes, &card.image));
}

int32_t Probe(int32_t slot, int32_t* size, int32_t* sectorSize) {
    if (!IsSlot(slot)) return CARD_RESULT_FATAL_ERROR;
    CardImageId id;
    const int32_t result = FindCardImage(ImagePath(slot), &id);
    Slot& card = g_slots[slot];
    // During a call the change is left to EndCall. Before the first mount there is no known card
    // to compare with.
    const bool changed = !card.call && card.image != CardImageId{} && id != card.image;
    if (changed && card.mounted) Detach(slot);
    if (result != CARD_RESULT_READY) return result;
    // The game hears once that the slot is empty. With the known id cleared, the next probe finds
    // the new card.
    if (changed) {  // what the game knows of the last card must not be written over this one's games
        card.image = {};
        return CARD_RESULT_NOCARD;
    }
    if (size) *size = static_cast<int32_t>(id.bytes / kCardMegabitBytes);
    if (sectorSize) *sectorSize = kCardSectorBytes;
    return CARD_RESULT_READY;
}

// A player who never had a card finds a formatted one in the first slot.
void MakeFirstCard() {
    if (Options().cards.empty()) return;
    std::error_code error;
    fs::create_directories(Options().cards, error);
    CardImageId id;
    // One card in either slot, even an unreadable one, is enough to leave the folder alone.
    for (int32_t slot = 0; slot < CARD_SLOTS; ++slot)
        if (FindCardImage(ImagePath(slot), &id) != CARD_RESULT_NOCARD) return;
    Written(ReplaceCardImage(ImagePath(0), {}, kNewCardBytes, &id));
}

void ResetSlots() {
    for (Slot& slot : g_slots) slot = {};
    g_hand = {};
}

void ExchangeCards() {
    CardImageId id;
    // Found before the hands change: this is the card that comes into the first slot, and it is
    // made blank if it doesn't exist.
    const std::string other = ImagePath(1);
    if (FindCardImage(other, &id) == CARD_RESULT_NOCARD) Written(MakeBlankCardImage(other, kNewCardBytes));
    // This also ends a taking out, since the endless time is replaced by a short one.
    g_hand = {!g_hand.exchanged, ConsoleTime() + kExchangeTime};
}

void FollowKeys(int) {
    // The key works as a switch; pressed during the pause of an exchange, it leaves the slot empty
    // for good.
    if (TakeKeyPress(kTakeOutKey))
        g_hand.firstSlotEmptyUntil = g_hand.firstSlotEmptyUntil == kForEver ? 0 : kForEver;
    if (TakeKeyPress(kExchangeKey)) ExchangeCards();
    CardImageId id;
    const bool empty = FindCardImage(ImagePath(0), &id) == CARD_RESULT_NOCARD;
    TellInTitle(TITLE_CARD, empty ? "no memory card in slot A" : nullptr);
}

const Device g_cards{{.start = ResetSlots, .picture = FollowKeys}};

int32_t Served(int32_t result) {
    ServicePoint();
    return result;
}

}  // namespace

void CARDInit() {
    MakeFirstCard();
    ServicePoint();
}

int32_t CARDProbeEx(int32_t slot, int32_t* size, int32_t* sectorSize) {
    return Served(Probe(slot, size, sectorSize));
}

int32_t CARDMountAsync(int32_t slot, void*, CARDCallback detached, CARDCallback callback) {
    const int32_t idle = Idle(slot);
    if (idle == CARD_RESULT_READY) {
        // Mounting a card again without unmounting it gives up its unwritten changes, as Mount
        // reads the image afresh.
        g_slots[slot].mounted = false;
        FindCardImage(ImagePath(slot), &g_slots[slot].image);  // what takes its place from now on is another card
    }
    return Served(BeginCall(idle, slot, 0, callback, [=] { return Mount(slot, detached); }));
}

int32_t CARDUnmount(int32_t slot) { return Served(Unmount(slot)); }

int32_t CARDCheckAsync(int32_t slot, CARDCallback callback) {
    // Asks for a mounted card only, not for sound files, as a broken card is just what this is
    // for.
    return Served(BeginCall(Mounted(slot), slot, 0, callback, [=] { return Check(g_slots[slot]); }));
}

int32_t CARDFormatAsync(int32_t slot, CARDCallback callback) {
    return Served(BeginCall(Mounted(slot), slot, 0, callback, [=] { return Format(g_slots[slot]); }));
}

int32_t CARDFreeBlocks(int32_t slot, int32_t* freeBytes, int32_t* freeFiles) {
    const int32_t ready = FilesReady(slot);
    if (ready != CARD_RESULT_READY) return Served(ready);
    const CardFiles& files = g_slots[slot].files;
    *freeBytes = FreeBytes(g_slots[slot]);
    *freeFiles = static_cast<int32_t>(std::count_if(files.begin(), files.end(), IsFree));
    return Served(CARD_RESULT_READY);
}

int32_t CARDGetStatus(int32_t slot, int32_t fileNo, CARDStat* stat) {
    const int32_t ready = FilesReady(slot);
    if (ready != CARD_RESULT_READY) return Served(ready);
    const CardFile* file = FileAt(slot, fileNo);
    if (!file) return Served(CARD_RESULT_NOFILE);
    *stat = file->stat;
    // Worked out from the other fields at each request, so it follows whatever CARDSetStatusAsync
    // has changed.
    stat->dataOffset = DataOffset(*stat);
    return Served(CARD_RESULT_READY);
}

int32_t CARDSetStatusAsync(int32_t slot, int32_t fileNo, const CARDStat* stat, CARDCallback callback) {
    // The record is copied now, so the caller's own may go before the call ends.
    return Served(BeginCall(FilesReady(slot), slot, 0, callback,
                            [=, stat = *stat] { return SetStatus(slot, fileNo, stat); }));
}

// The name is copied, but the file record is filled in only when the work is done, so it has to
// live until the callback.
int32_t CARDCreateAsync(int32_t slot, const char* name, int32_t size, CARDFileInfo* file, CARDCallback callback) {
    return Served(BeginCall(FilesReady(slot), slot, 0, callback,
                            [=, name = std::string(name)] { return Create(slot, name, size, file); }));
}

int32_t CARDFastDeleteAsync(int32_t slot, int32_t fileNo, CARDCallback callback) {
    return Served(BeginCall(FilesReady(slot), slot, 0, callback, [=] { return Delete(slot, fileNo); }));
}

// Done at once, without a call: the files are already in memory.
int32_t CARDOpen(int32_t slot, const char* name, CARDFileInfo* file) {
    const int32_t ready = FilesReady(slot);
    if (ready != CARD_RESULT_READY) return Served(ready);
    const int32_t fileNo = FindFile(g_slots[slot], name);
    if (fileNo < 0) return Served(CARD_RESULT_NOFILE);
    *file = {slot, fileNo, g_slots[slot].files[fileNo].stat.length};
    return Served(CARD_RESULT_READY);
}

int32_t CARDClose(CARDFileInfo* file) {
    *file = {};
    return Served(CARD_RESULT_READY);
}

int32_t CARDReadAsync(CARDFileInfo* file, void* buffer, int32_t length, int32_t offset, CARDCallback callback) {
    // The file record is copied, so closing it doesn't disturb a read under way. The buffer is
    // filled only at the end of the call and has to last until then.
    return Served(BeginCall(FilesReady(file->slot), file->slot, length, callback, [=, file = *file] {
        uint8_t* bytes = nullptr;
        const int32_t result = FindBytes(file, length, offset, &bytes);
        if (result == CARD_RESULT_READY) std::memcpy(buffer, bytes, length);
        return result;
    }));
}

int32_t CARDWriteAsync(CARDFileInfo* file, const void* buffer, int32_t length, int32_t offset,
                       CARDCallback callback) {
    // The buffer is read at the end of the call, so the game must leave its contents alone until
    // the callback.
    return Served(BeginCall(FilesReady(file->slot), file->slot, length, callback, [=, file = *file] {
        uint8_t* bytes = nullptr;
        const int32_t result = FindBytes(file, length, offset, &bytes);
        if (result != CARD_RESULT_READY) return result;
        std::memcpy(bytes, buffer, length);
        g_slots[file.slot].changed = true;
        return result;
    }));
}

int32_t CARDGetXferredBytes(int32_t slot) {
    if (!IsSlot(slot)) return Served(0);
    int32_t bytes = g_slots[slot].transferred;
    // A call under way counts by the share of its time that has passed: 9,000 bytes after a third
    // of it count as 3,000. The time is at least kCallTime, so the division is never by zero.
    if (const std::optional<Call>& call = g_slots[slot].call)
        bytes += static_cast<int32_t>(call->bytes * (ConsoleTime() - call->begin) / (call->end - call->begin));
    return Served(bytes);
}

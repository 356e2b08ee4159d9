/*
 * Keeps a memory card as an image file: two equal directories, then the data of the files. Reading
 * goes from FindCardImage, which checks kind and size, to LoadImage on the first directory, and on
 * the second when the first is broken. Writing builds a full image with StoreImage, then Replace
 * locks the folder and swaps the image in only if the path still has the id that the caller holds.
 * So a caller gets its id from FindCardImage before it replaces anything.
 */
#include "cardImage.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cstddef>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <numeric>

namespace {

constexpr int64_t kSmallest = 4 * kCardMegabitBytes;
constexpr int64_t kLargest = 128 * kCardMegabitBytes;

// The directory stands at the card's start, twice, so that one can stand in for the other. The files follow it
// without gaps, in the order of their entries.
constexpr char kMagic[8] = {'G', 'V', 'C', 'A', 'R', 'D', '0', '1'};
constexpr uint32_t kLatin = 0;

struct StoredFile {
    char name[CARD_NAME_LENGTH];
    uint32_t sectors;  // 0: the entry is free
    uint32_t time;
    uint32_t commentAddr;
    uint32_t iconAddr;
    uint8_t bannerFormat;
    uint8_t iconFormat[CARD_ICON_FRAMES];
    uint8_t iconSpeed[CARD_ICON_FRAMES];
    uint8_t unused[7];
};
struct StoredDirectory {
    char magic[8];
    uint32_t encoding;  // outside the checksum: another one is no damage
    uint32_t checksum;  // of the files
    StoredFile files[CARD_MAX_FILES];
};
// Entries are copied to the image byte for byte, so a field that changes this size would shift the
// entries of images already written.
static_assert(sizeof(StoredFile) == 72 && sizeof(StoredDirectory) == 16 + 72 * CARD_MAX_FILES);

constexpr int64_t kDirectoryBytes = 2 * kCardSectorBytes;
constexpr int64_t kFilesStart = 2 * kDirectoryBytes;
static_assert(sizeof(StoredDirectory) <= kDirectoryBytes);

// Covers the files array alone, with the sum wrapping at 32 bits. Free entries and `unused` count
// too, which is why StoreEntry and StoreImage begin with zeroed structures.
uint32_t Checksum(const StoredDirectory& directory) {
    uint32_t sum = 2166136261u;
    const auto* bytes = reinterpret_cast<const uint8_t*>(directory.files);
    for (size_t i = 0; i < sizeof directory.files; ++i) sum = (sum ^ bytes[i]) * 16777619u;
    return sum;
}

StoredFile StoreEntry(const CardFile& file) {
    StoredFile stored = {};
    std::memcpy(stored.name, file.stat.fileName, sizeof stored.name);
    // The data must be whole sectors: StoreImage copies all its bytes, while LoadImage finds the
    // next file by this count.
    stored.sectors = static_cast<uint32_t>(file.data.size() / kCardSectorBytes);
    stored.time = file.stat.time;
    stored.commentAddr = file.stat.commentAddr;
    stored.iconAddr = file.stat.iconAddr;
    stored.bannerFormat = file.stat.bannerFormat;
    std::copy_n(file.stat.iconFormat, CARD_ICON_FRAMES, stored.iconFormat);
    std::copy_n(file.stat.iconSpeed, CARD_ICON_FRAMES, stored.iconSpeed);
    return stored;
}

CARDStat LoadEntry(const StoredFile& stored) {
    CARDStat stat;
    std::memcpy(stat.fileName, stored.name, sizeof stored.name);
    // LoadImage has held the sum of the sectors against the room on the card before this, so the
    // product fits.
    stat.length = static_cast<int32_t>(stored.sectors * kCardSectorBytes);
    stat.time = stored.time;
    stat.commentAddr = stored.commentAddr;
    stat.iconAddr = stored.iconAddr;
    stat.bannerFormat = stored.bannerFormat;
    std::copy_n(stored.iconFormat, CARD_ICON_FRAMES, stat.iconFormat);
    std::copy_n(stored.iconSpeed, CARD_ICON_FRAMES, stat.iconSpeed);
    return stat;
}

std::vector<uint8_t> StoreImage(const CardFiles& files, int64_t imageBytes) {
    StoredDirectory directory = {};
    std::copy(std::begin(kMagic), std::end(kMagic), directory.magic);
    directory.encoding = kLatin;
    std::transform(files.begin(), files.end(), directory.files, StoreEntry);
    directory.checksum = Checksum(directory);

    // Starts as zeros, so room that no file takes stays zero. The files together must fit into
    // CardRoom(imageBytes), or the copying below would run past the end.
    std::vector<uint8_t> image(imageBytes);
    std::memcpy(image.data(), &directory, sizeof directory);
    std::memcpy(image.data() + kDirectoryBytes, &directory, sizeof directory);
    auto place = image.begin() + kFilesStart;
    for (const CardFile& file : files) place = std::copy(file.data.begin(), file.data.end(), place);
    return image;
}

// The files are only touched when all of them are there.
int32_t LoadImage(const std::vector<uint8_t>& image, int64_t directoryStart, CardFiles& files) {
    StoredDirectory directory;
    std::memcpy(&directory, image.data() + directoryStart, sizeof directory);
    if (!std::equal(std::begin(kMagic), std::end(kMagic), directory.magic)) return CARD_RESULT_BROKEN;
    // Comes before the checksum, and ReadCardImage tries the second directory only after
    // CARD_RESULT_BROKEN, so a card of another encoding is reported as such and not as damaged.
    if (directory.encoding != kLatin) return CARD_RESULT_ENCODING;
    // Summed in 64 bits, as damaged 32-bit counts could wrap to a small total and pass the check
    // of the room.
    const uint64_t sectors =
        std::accumulate(std::begin(directory.files), std::end(directory.files), uint64_t{0},
                        [](uint64_t sum, const StoredFile& file) { return sum + file.sectors; });
    if (directory.checksum != Checksum(directory) ||
        sectors * kCardSectorBytes > static_cast<uint64_t>(CardRoom(static_cast<int64_t>(image.size()))))
        return CARD_RESULT_BROKEN;

    auto place = image.begin() + kFilesStart;
    for (size_t i = 0; i < files.size(); ++i) {
        files[i].stat = LoadEntry(directory.files[i]);
        files[i].data.assign(place, place + files[i].stat.length);
        place += files[i].stat.length;
    }
    return CARD_RESULT_READY;
}

// Looks at both directories only. Without this test a card from MakeBlankCardImage would fail on
// the magic and count as broken.
bool IsBlank(const std::vector<uint8_t>& image) {
    return std::all_of(image.begin(), image.begin() + kFilesStart, [](uint8_t byte) { return byte == 0; });
}

bool WriteAll(int file, const std::vector<uint8_t>& bytes) {
    for (size_t done = 0; done < bytes.size();) {
        // A write may take fewer bytes than asked, so the loop goes on from where it stopped.
        const ssize_t count = write(file, bytes.data() + done, bytes.size() - done);
        if (count <= 0) return false;
        done += static_cast<size_t>(count);
    }
    return true;
}

// The new image is whole and on the disk before it takes the place of the old one.
bool ReplaceFile(const std::string& path, int folder, const std::vector<uint8_t>& bytes) {
    const std::string aside = path + ".new";
    const int file = open(aside.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0644);
    if (file < 0) return false;
    // The data has to reach the disk before the rename; otherwise a power cut could leave the name
    // on a file without its contents.
    const bool written = WriteAll(file, bytes) && fsync(file) == 0;
    const bool closed = close(file) == 0;
    if (!written || !closed || rename(aside.c_str(), path.c_str()) != 0) {
        unlink(aside.c_str());
        return false;
    }
    // Makes the rename itself last; the image is already in place by then.
    fsync(folder);
    return true;
}

int32_t Replace(const std::string& path, const std::vector<uint8_t>& image, CardImageId* id) {
    // The lock is on the folder because the rename puts another file in the image's place, and a
    // lock on the old one would no longer keep others out. The path needs a folder part, since an
    // empty parent can't be opened.
    const int folder = open(std::filesystem::path(path).parent_path().c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (folder < 0) return CARD_RESULT_IOERROR;
    flock(folder, LOCK_EX);  // another program may have the same cards
    CardImageId present;
    FindCardImage(path, &present);
    int32_t result = CARD_RESULT_NOCARD;
    // Compared under the lock, so no program that takes the same lock can slip in between. A
    // missing file gives an id of zeros, which equals a caller's "none".
    if (present == *id) {
        result = ReplaceFile(path, folder, image) ? CARD_RESULT_READY : CARD_RESULT_IOERROR;
        FindCardImage(path, id);
    }
    close(folder);
    return result;
}

}  // namespace

int32_t FindCardImage(const std::string& path, CardImageId* id) {
    struct stat found = {};
    *id = {};
    if (stat(path.c_str(), &found) != 0) return CARD_RESULT_NOCARD;
    *id = {found.st_dev, found.st_ino, found.st_mtim.tv_sec, found.st_mtim.tv_nsec, found.st_size};
    const bool fits = S_ISREG(found.st_mode) && found.st_size >= kSmallest && found.st_size <= kLargest &&
                      found.st_size % kCardMegabitBytes == 0;
    return fits ? CARD_RESULT_READY : CARD_RESULT_WRONGDEVICE;
}

// A card of 4 megabits has 524288 - 32768 = 491520 bytes left, which is 60 sectors.
int32_t CardRoom(int64_t imageBytes) { return static_cast<int32_t>(imageBytes - kFilesStart); }

int32_t ReadCardImage(const std::string& path, CardFiles* files, bool* mendable) {
    *files = {};
    *mendable = false;
    CardImageId id;
    const int32_t found = FindCardImage(path, &id);
    if (found != CARD_RESULT_READY) return found;
    std::vector<uint8_t> image(id.bytes);
    if (!std::ifstream(path, std::ios::binary).read(reinterpret_cast<char*>(image.data()), id.bytes))
        return CARD_RESULT_IOERROR;

    if (IsBlank(image)) return CARD_RESULT_ENCODING;
    const int32_t result = LoadImage(image, 0, *files);
    // The result stays CARD_RESULT_BROKEN even when the second directory loads; only `mendable`
    // tells that `files` is filled.
    if (result == CARD_RESULT_BROKEN) *mendable = LoadImage(image, kDirectoryBytes, *files) == CARD_RESULT_READY;
    return result;
}

int32_t ReplaceCardImage(const std::string& path, const CardFiles& files, int64_t imageBytes, CardImageId* id) {
    return Replace(path, StoreImage(files, imageBytes), id);
}

int32_t MakeBlankCardImage(const std::string& path, int64_t imageBytes) {
    CardImageId none;
    return Replace(path, std::vector<uint8_t>(imageBytes), &none);
}

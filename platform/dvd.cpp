/*
 * Plays the disc drive from a folder on the host, with reads that end later on the console's
 * clock. Accept queues a request, BeginRequest moves the next one to the front and sets a time for
 * it, and EndRequest does the transfer, starts the following one and tells the caller through
 * Answer. The front of g_drive.queue is the request in service, and a file has at most one request
 * in the queue. Public calls that go through Served do their own work first and then reach
 * ServicePoint.
 */
#include "console/dvd.h"

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <cstring>
#include <filesystem>
#include <optional>
#include <string>
#include <vector>

#include "service.h"

namespace fs = std::filesystem;

struct DVDDirList {
    struct Entry {
        std::string name;
        bool isDir;
    };
    std::vector<Entry> entries;
};

namespace {

constexpr OSTime kSeekTime = Microseconds(100);
constexpr int64_t kBytesPerMicrosecond = 128;
constexpr OSTime kRetryTime = Microseconds(1000);
constexpr int32_t kBlockBytes = 32;

struct Request {
    // Tells a timed EndRequest whether its request is still the one in front.
    uint64_t id;
    DVDFileInfo* file;
    void* buffer;  // NULL for a seek
    int32_t length;
    int32_t offset;
    int32_t priority;
};

struct Drive {
    std::vector<std::string> files;  // where those opened so far are on the host; a record names them from 1
    std::vector<Request> queue;      // the drive works on the first
    uint64_t lastId = 0;
    bool discGone = false;
    // DVD_STATE_IDLE means that no state is forced.
    DVDState forced = DVD_STATE_IDLE;
    int failures = 0;
};

Drive g_drive;

bool DiscIsThere() {
    std::error_code error;
    return fs::is_directory(Options().disc, error);
}

// Where a path of the disc is on the host: nothing when it is missing, or when it or a link in it leads out.
std::optional<fs::path> FindOnHost(const fs::path& path) {
    std::error_code error;
    const fs::path disc = fs::canonical(Options().disc, error);
    if (error) return {};
    // relative_path drops a leading slash, which would otherwise replace the disc's folder instead
    // of adding to it. canonical follows links and "..", so the comparison below sees the real
    // place.
    fs::path found = fs::canonical(disc / path.relative_path(), error);
    // Compares whole path components: with the disc at /a/disc, /a/disc/x is inside, but /a/disc2
    // is not.
    if (error || std::mismatch(disc.begin(), disc.end(), found.begin(), found.end()).first != disc.end()) return {};
    return found;
}

// In these states a request stays in the queue and is tried again; DVD_STATE_FATAL_ERROR is not
// one of them and ends it.
bool WaitsForPlayer(DVDState state) {
    return state == DVD_STATE_COVER_OPEN || state == DVD_STATE_NO_DISK || state == DVD_STATE_WRONG_DISK ||
           state == DVD_STATE_RETRY;
}

DVDState DriveState() {
    // Comes first, so that neither a forced state nor a missing disc keeps requests waiting while
    // the host closes.
    if (HostClosing()) return DVD_STATE_IDLE;
    if (g_drive.forced != DVD_STATE_IDLE) return g_drive.forced;
    // The folder is looked for again only while the disc counts as gone, so asking for the state
    // is also what notices its return.
    if (g_drive.discGone) g_drive.discGone = !DiscIsThere();
    if (g_drive.discGone) return DVD_STATE_NO_DISK;
    return g_drive.queue.empty() ? DVD_STATE_IDLE : DVD_STATE_BUSY;
}

int32_t ReadBytes(const Request& request) {
    const int host = open(g_drive.files[request.file->startAddr - 1].c_str(), O_RDONLY | O_CLOEXEC);
    if (host < 0) return DVD_RESULT_FATAL_ERROR;
    const int64_t count = pread(host, request.buffer, request.length, request.offset);
    close(host);
    if (count < 0) return DVD_RESULT_FATAL_ERROR;

    const int64_t end = int64_t{request.offset} + request.length;
    const int64_t fileEnd = request.file->length;
    // Games read in whole blocks, so an end less than one block past the file is filled up with
    // zeros. For a file of 100 bytes, reading 128 from 0 ends below 132 and gives 128, with 28
    // zeros; reading 160 gives just 100. A count that falls short within the file is returned as
    // it is.
    if (end >= fileEnd + kBlockBytes || request.offset + count < std::min(end, fileEnd))
        return static_cast<int32_t>(count);
    std::memset(static_cast<char*>(request.buffer) + count, 0, request.length - count);
    return request.length;
}

int32_t Transfer(const Request& request) {
    // A seek moves no bytes and does not use up one of the forced failures.
    if (!request.buffer) return 0;
    if (g_drive.failures > 0) {
        --g_drive.failures;
        return DVD_RESULT_FATAL_ERROR;
    }
    return ReadBytes(request);
}

void Answer(const Request& request, int32_t result) {
    // Set before the callback, which may start a new request on the same file and so set the state
    // anew.
    request.file->state = result >= 0                     ? DVD_STATE_IDLE
                          : result == DVD_RESULT_CANCELED ? DVD_STATE_CANCELED
                                                          : DVD_STATE_FATAL_ERROR;
    if (request.file->callback) request.file->callback(result, request.file);
}

void EndRequest(uint64_t id);

void BeginRequest() {
    std::vector<Request>& queue = g_drive.queue;
    if (queue.empty()) return;
    // The lowest number goes first, and among equals the one that came first, since min_element
    // finds the first of them. The rotation keeps the order of the rest: priorities 2, 1, 2 become
    // 1, 2, 2. This runs only when nothing is in service, so a request under way is not overtaken.
    const auto next = std::min_element(queue.begin(), queue.end(),
                                       [](const Request& a, const Request& b) { return a.priority < b.priority; });
    std::rotate(queue.begin(), next, next + 1);
    queue.front().file->state = DVD_STATE_BUSY;
    // Reading 32768 bytes takes 100 + 32768 / 128 = 356 microseconds.
    const OSTime time = kSeekTime + Microseconds(queue.front().length / kBytesPerMicrosecond);
    // Holds the id and not a reference, because the queue may have changed by then.
    CallAt(ConsoleTime() + time, [id = queue.front().id] { EndRequest(id); });
}

void EndRequest(uint64_t id) {
    if (g_drive.queue.empty() || g_drive.queue.front().id != id) return;  // it was cancelled
    // A copy, because the entry is erased before Answer needs it.
    const Request request = g_drive.queue.front();
    DVDState state = DriveState();
    int32_t result = DVD_RESULT_FATAL_ERROR;
    if (!WaitsForPlayer(state) && state != DVD_STATE_FATAL_ERROR) {
        result = Transfer(request);
        // A failed read with the folder missing makes the state DVD_STATE_NO_DISK, so the request
        // waits for the disc below. With the folder there, the failure goes to the caller.
        g_drive.discGone = result < 0 && !DiscIsThere();
        state = DriveState();
    }
    if (WaitsForPlayer(state)) {
        CallAt(ConsoleTime() + kRetryTime, [id] { EndRequest(id); });
        return;
    }
    g_drive.queue.erase(g_drive.queue.begin());
    // Has to come before Answer: a callback that asks for more while the queue is empty makes
    // Accept begin that request, and a BeginRequest after it would time it twice.
    BeginRequest();
    Answer(request, result);
}

template <class Which>
void Cancel(Which which) {
    std::vector<Request>& queue = g_drive.queue;
    // Searches from the start each time, as the callback in Answer may change the queue and make
    // iterators invalid.
    for (auto it = queue.begin(); (it = std::find_if(queue.begin(), queue.end(), which)) != queue.end();) {
        const Request request = *it;
        const bool served = it == queue.begin();
        queue.erase(it);
        if (served) BeginRequest();
        Answer(request, DVD_RESULT_CANCELED);
    }
}

// Requests added by callbacks get ids above the captured one, so the loop comes to an end.
void CancelAll() {
    // The callbacks may ask for more, which is read as usual.
    Cancel([last = g_drive.lastId](const Request& request) { return request.id <= last; });
}

bool IsOpen(const DVDFileInfo* file) {
    return file->startAddr > 0 && file->startAddr <= static_cast<int32_t>(g_drive.files.size());
}

bool InFlight(const DVDFileInfo* file) {
    return std::any_of(g_drive.queue.begin(), g_drive.queue.end(),
                       [file](const Request& request) { return request.file == file; });
}

int Accept(Request request, DVDCallback callback) {
    DVDFileInfo* file = request.file;
    // A file holds one callback and one state, so a second request on it is refused. A refusal
    // leaves the file untouched and calls nothing.
    if (!IsOpen(file) || request.length < 0 || request.offset < 0 || InFlight(file)) return 0;
    file->callback = callback;
    file->state = DVD_STATE_WAITING;
    request.id = ++g_drive.lastId;
    g_drive.queue.push_back(request);
    if (g_drive.queue.size() == 1) BeginRequest();
    return 1;
}

int OpenFile(const char* path, DVDFileInfo* file) {
    const std::optional<fs::path> found = FindOnHost(path);
    std::error_code error;
    if (!found || !fs::is_regular_file(*found, error)) return 0;
    const uintmax_t length = fs::file_size(*found, error);
    if (error || length > INT32_MAX) return 0;

    std::vector<std::string>& files = g_drive.files;
    const auto known = std::find(files.begin(), files.end(), found->native());
    // Taken before push_back, which makes `known` invalid. With two files in the list a new one
    // gets number 3 and lands at index 2, while a file opened before gets its old number again.
    file->startAddr = static_cast<int32_t>(known - files.begin()) + 1;
    if (known == files.end()) files.push_back(*found);
    file->length = static_cast<int32_t>(length);
    file->callback = nullptr;
    file->state = DVD_STATE_IDLE;
    return 1;
}

int OpenDir(const char* path, DVDDir* dir) {
    const std::optional<fs::path> found = FindOnHost(path);
    std::error_code error;
    if (!found || !fs::is_directory(*found, error)) return 0;
    dir->list = new DVDDirList;
    dir->next = 0;
    for (const fs::directory_entry& entry : fs::directory_iterator(*found, error)) {
        const fs::path name = entry.path().filename();
        // Leaves out links that are broken or lead out of the disc, so the list holds only what
        // FindOnHost would find.
        if (FindOnHost(path / name)) dir->list->entries.push_back({name, entry.is_directory(error)});
    }
    // The host gives entries in no fixed order; sorting makes it the same each time.
    std::sort(dir->list->entries.begin(), dir->list->entries.end(),
              [](const auto& a, const auto& b) { return a.name < b.name; });
    return 1;
}

void StartDrive() {
    g_drive = {};
    g_drive.discGone = !Options().disc.empty() && !DiscIsThere();
    if (g_drive.discGone) OSReport("The disc is missing: there is no folder %s\n", Options().disc.c_str());
}

const Device g_disc{{.start = StartDrive, .closing = CancelAll}};

// The result is worked out before ServicePoint runs, so it shows how things stood at the call.
template <class Result>
Result Served(Result result) {
    ServicePoint();
    return result;
}

}  // namespace

void DVDInit() { ServicePoint(); }

int DVDOpen(const char* path, DVDFileInfo* file) { return Served(OpenFile(path, file)); }

int DVDClose(DVDFileInfo* file) {
    const bool interrupts = OSDisableInterrupts();
    file->startAddr = 0;  // first, so that a callback cannot read on for ever
    Cancel([file](const Request& request) { return request.file == file; });
    OSRestoreInterrupts(interrupts);
    return Served(1);
}

int DVDReadAsyncPrio(DVDFileInfo* file, void* buffer, int32_t length, int32_t offset, DVDCallback callback,
                     int32_t priority) {
    // NULL is refused here because it marks a seek inside a Request.
    return Served(buffer ? Accept({0, file, buffer, length, offset, priority}, callback) : 0);
}

int DVDSeekAsyncPrio(DVDFileInfo* file, int32_t offset, DVDCallback callback, int32_t priority) {
    return Served(Accept({0, file, nullptr, 0, offset, priority}, callback));
}

int32_t DVDGetCommandBlockStatus(const DVDFileInfo* file) {
    const DVDState drive = DriveState();
    // What the drive waits for hides the file's own state only while that file has a request in
    // the queue.
    return Served(InFlight(file) && WaitsForPlayer(drive) ? int32_t{drive} : file->state);
}

int32_t DVDGetDriveStatus() { return Served(int32_t{DriveState()}); }

int DVDCheckDisk() { return Served(DiscIsThere() && !WaitsForPlayer(DriveState()) ? 1 : 0); }

int DVDOpenDir(const char* path, DVDDir* dir) { return Served(OpenDir(path, dir)); }

int DVDReadDir(DVDDir* dir, DVDDirEntry* entry) {
    if (!dir->list || dir->next >= static_cast<int32_t>(dir->list->entries.size())) return Served(0);
    // The name points into the list, so it holds until DVDCloseDir.
    const DVDDirList::Entry& found = dir->list->entries[dir->next++];
    *entry = {found.name.c_str(), found.isDir};
    return Served(1);
}

int DVDCloseDir(DVDDir* dir) {
    delete dir->list;
    *dir = {};
    return Served(1);
}

void DVDForceState(DVDState state) { g_drive.forced = state; }
void DVDFailReads(int count) { g_drive.failures = count; }

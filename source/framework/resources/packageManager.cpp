/*
 * Brings packages into memory one at a time in the background and throws out less wanted ones when
 * the heap or the sound memory runs short. Every package sits in the list of its priority, and the
 * order within a list is the order of loading. Each update first finishes the load that the
 * loader's event reported, then retries delayed unloads, and then starts the next load unless the
 * manager is resting. It rests when a less wanted package has no room, until a priority changes or
 * a flush frees memory.
 */
#include "resources/packageManager.h"

#include <algorithm>
#include <span>
#include <utility>

#include "bDisplay/display.h"
#include "bKernel/bkgLoader.h"
#include "bKernel/event.h"
#include "bKernel/kernel.h"
#include "bKernel/log.h"
#include "bKernel/timer.h"
#include "bSound/aram.h"
#include "debug/debugDisplay.h"
#include "debug/gui.h"
#include "resources/resourceManager.h"
#include "states/gameStateStack.h"

constexpr int kSpareBytes = 1 << 20;       // of the heap, for everything but packages
constexpr int kHeapBlockBytes = 256;       // more than the heap adds to each block
constexpr int kSpareSoundBytes = 4 << 20;  // of auxiliary RAM
constexpr int kSmallModelBytes = 16 << 10;
constexpr int kMostTries = 3;
constexpr float kBytesPerSecond = 2 << 20;  // of a drive that wasn't measured yet
constexpr float kSecondsOfUnknown = 1.5f;

// Packages and what belongs to them fill the heap from the top, so that they leave no holes among smaller blocks.
struct AtTopOfHeap {
    // With a threshold of 0 every block counts as large. The destructor sets a fixed value, not
    // the earlier one, so an object inside another's lifetime would end the effect for both.
    AtTopOfHeap() { bkHeapSetLargeBlockThreshold(0); }
    ~AtTopOfHeap() { bkHeapSetLargeBlockThreshold(0x4000000); }
};

static float SecondsSince(uint64_t start) {
    return float(bkTimerDelta(start, bkTimerRead())) / float(bTimerFrequency);
}

static bool HasRoom(int bytes, int inOnePiece) {
    int largest = 0;
    // For one file of 3 MB, 4 MB must be free in all and 3 MB plus 256 bytes in one piece.
    return bkHeapFreeSpace(&largest) >= bytes + kSpareBytes && largest >= inOnePiece + kHeapBlockBytes;
}

// ---- A package

QGM_Package::QGM_Package(const std::string& name) : m_name(name), m_nameCRC(PackageCRC(name)) {}

// Even with an unchanged priority the package goes to the end of its list, and it may cause a
// flush again. A package that isn't needed stays in memory until its room is wanted, unless
// unloadNow is set.
void QGM_Package::SetPriority(QGM_EPakPriority priority, int unloadNow) {
    if (m_unusable) return;
    g_packageManager->Move(*this, priority);
    m_madeFlush = false;
    if (unloadNow && m_loaded && priority == QGM_PRIORITY_NOTNEEDED) Unload();
}

// From here on m_index is set although the file is still being read; m_loaded tells when the
// package can be used. Returns 0 when the read couldn't be started.
int QGM_Package::Load(_TBPackageIndex* allPackages) {
    const AtTopOfHeap place;
    m_index = bkLoadPackageBkg(allPackages, GetName(), "PAKLOADED", nullptr, nullptr);
    if (!m_index) return 0;
    m_loadStart = bkTimerRead();
    m_size = int(bkHeapGetBlockSize(m_index));
    // Only a first guess: 3 MB at 2 MB per second make 1.5 seconds. Fixup replaces it by the time
    // that was measured.
    if (m_estimate == 0) m_estimate = float(m_size) / kBytesPerSecond;
    return 1;
}

// The most that its models take besides their files. Other resources are small, or stay in their files.
static int ModelBytes(const _TBPackageIndex& package) {
    // A model of 100000 bytes counts as 100000 / 2 * 3 + 16384 = 166384.
    int bytes = 0;
    for (const _TBPackageEntry& file : std::span(package.index, size_t(package.files)))
        if (bHasTag(file.tags, bkTag("ACTR"))) bytes += file.length / 2 * 3 + kSmallModelBytes;
    return bytes;
}

// False when some have no room.
bool QGM_Package::LoadResources() {
    // The heap's count of refused blocks tells whether something had no room, as the loading
    // call's result isn't looked at.
    const int refusals = bkHeapRefusals(), freeBefore = bkHeapFreeSpace();
    bLoadPackageResources(m_index, kAllResourceTypes, kDefaultResourceGroup, 0);
    if (bkHeapRefusals() != refusals) {
        // What was made so far goes too, so that the next try starts from nothing.
        bDeletePackageResources(m_index->packageId, kAllResourceTypes);
        return false;
    }
    FreeMemory();
    // Memory is released first, so this can be negative: a file of 800 KB whose resources take 300
    // KB and which gives back 700 KB ends at 400 KB.
    m_size += freeBefore - bkHeapFreeSpace();
    return true;
}

// A large model needs one piece of memory. After hours of play much may be free, but in pieces between packages
// that were kept: these go until there is a place for all models, and the heap isn't cut up any further.
bool QGM_Package::Fixup() {
    const AtTopOfHeap place;
    const int models = m_madeFlush ? 0 : ModelBytes(*m_index);  // nothing more can go for it
    // Resources are only made once the room is there. Each failure costs one less wanted package
    // and leads to another try; when none is left the caller has to deal with it.
    while ((models && !HasRoom(models, models)) || !LoadResources())
        if (!g_packageManager->UnloadLowPriorityPackage(m_priority)) return false;
    m_loaded = true;
    m_failures = 0;
    m_estimate = SecondsSince(m_loadStart);
    g_packageManager->m_changed = true;
    // Comes last because the resources look for their objects in a package that is complete.
    g_resourceManager->LoadPackageResources(this);
    return true;
}

void QGM_Package::FreeMemory() {
    if (!(m_index->flags & BPACKAGE_RELEASABLE)) return;
    // The release can be refused for a while, so sound memory is kept going between the tries. The
    // call gets the address of m_index and may change it: don't keep a copy of the old pointer
    // across this.
    while (!bkFreePackageMemory(&m_index)) {
        bUpdateARAM();
        bkSleep(10, 1);
    }
    // FlushSfx chooses its packages by this.
    m_memoryFreed = true;
}

bool QGM_Package::IsPlaying() const {
    for (const QGM_Resource* resource : g_resourceManager->m_resources)
        if (resource->IsPlaying(m_index)) return true;
    return false;
}

void QGM_Package::Unload() {
    // A package in use is only marked, and Update calls this again until nothing plays. Callers
    // can't count on it being gone on return.
    m_leaving = m_loaded && IsPlaying();
    if (m_leaving) return;
    if (m_loaded) {
        // Resources let go of their pointers before the memory behind them is closed.
        g_resourceManager->UnloadPackageResources(this);
        g_packageManager->m_changed = true;
    }
    bkClosePackage(std::exchange(m_index, nullptr));
    m_loaded = m_memoryFreed = false;
}

// ---- Known packages

QGM_PackageManager::QGM_PackageManager() : m_allPackages(bkOpenPackage("allpaks")) {
    // Load names this event for its end, so it has to exist and be trapped before the first load.
    bkCreateEvent("PAKLOADED");
    bkTrapEventCallback("PAKLOADED", LoadCallback, this);
}

// It still writes into the memory of the package that is loading.
static void WaitForDrive() {
    if (bdBeginScene()) {
        g_debug.ScreenPrint(-240, 200, "Package Manager shutting down...", 127, 127, 127, nullptr);
        bdEndScene();
    }
    bdFlip(0, 0, 0, 128, 0);
    // Lets the file system deliver the event that clears m_loading; without it the wait would not
    // end.
    bkUpdate(BUPDATE_FILES);
    bkSleep(1, 1);
}

QGM_PackageManager::~QGM_PackageManager() {
    while (m_loading) WaitForDrive();
    for (auto& list : m_packages) {
        for (QGM_Package& package : list)
            if (package.m_index) package.Unload();
    }
    // Closed after the packages, as some of them were opened from it.
    bkClosePackage(m_allPackages);
    bkDeleteEvent("PAKLOADED");
}

// Asking for a handle creates it, so afterwards these packages can also be found by their CRC
// alone. Nothing is loaded yet.
void QGM_PackageManager::CreatePackageInfo() {
    const auto forEach = [this](int count, auto name) {
        for (int i = 0; i < count; ++i) GetPackageHandle(name(i));
    };
    forEach(QGM_CHAR_COUNT, [](int i) { return CharPackageName(QGM_ECharacter(i)); });
    forEach(QGM_ROBOT_BOSSFORMS, [](int i) { return RobotPackageName(QGM_ERobot(i), 1); });
    forEach(QGM_ROBOT_BOSSFORMS, [](int i) { return RobotPackageName(QGM_ERobot(i), 0); });
    forEach(QGM_ROBOT_BOSSFORMS, [](int i) { return RobotSpeechPackageName(QGM_ERobot(i)); });
    forEach(QGM_MISC_COUNT, [](int i) { return MiscPackageName(QGM_EMiscPackage(i)); });
    forEach(QGM_LEVEL_COUNT * kRoomsPerLevel, RoomPackageNameDirect);
    forEach(QGM_LEVEL_COUNT, [](int i) { return ArenaPackageName(QGM_ELevel(i), 0); });
    GetPackageHandle(ArenaPackageName(QGM_LEVEL_VOSSABASE, 1));
    for (int level = 0; level < QGM_LEVEL_COUNT; ++level) {
        for (int scene = 0; scene < kScenesPerLevel; ++scene) {
            GetPackageHandle(CutScenePackageName(QGM_ELevel(level), scene));
            GetPackageHandle(CutSceneSfxPackageName(QGM_ELevel(level), scene));
        }
    }
    forEach(QGM_MINIGAME_COUNT, [](int i) { return MinigamePackageName(QGM_EMinigamePak(i)); });
    forEach(QGM_SPLASH_COUNT, [](int i) { return SplashPackageName(QGM_ESplashPak(i)); });
}

template <class Lists, class Matches>
static auto* Find(Lists& lists, Matches matches) {
    for (auto& list : lists) {
        auto found = std::ranges::find_if(list, matches);
        if (found != list.end()) return &*found;
    }
    // Both returns need the same type for the deduction, const or not, so the null pointer is cast
    // to a pointer to the list's element.
    return static_cast<decltype(&lists[0].front())>(nullptr);
}

// Doesn't return null: an unknown name gets a new entry that isn't needed. Capitals are folded
// first, so "Arena" and "arena" are one package.
QGM_Package* QGM_PackageManager::GetPackageHandle(const std::string& name) {
    std::string folded = name;
    for (char& letter : folded)
        if (letter >= 'A' && letter <= 'Z') letter += 'a' - 'A';
    if (QGM_Package* known = GetPackageHandleByCRC(PackageCRC(folded))) return known;
    return &m_packages[QGM_PRIORITY_NOTNEEDED].emplace_back(folded);
}

QGM_Package* QGM_PackageManager::GetPackageHandleByCRC(NameCRC name) {
    return Find(m_packages, [&](const QGM_Package& package) { return package.m_nameCRC == name; });
}

QGM_Package* QGM_PackageManager::GetPackageHandleByIndexCRC(uint32_t id) {
    return Find(m_packages, [&](const QGM_Package& package) {
        // The lowest bit of the id is left out: 0x24 and 0x25 both match 0x12. m_loaded is tested
        // first because m_index may be null.
        return package.m_loaded && package.m_index->packageId >> 1 == id;
    });
}

// ---- Priorities

void QGM_PackageManager::Move(QGM_Package& package, QGM_EPakPriority priority) {
    auto& from = m_packages[package.m_priority];
    auto& to = m_packages[priority];
    // Splicing moves the list's node itself, so pointers to the package stay valid. At the end it
    // is loaded after those that were asked for earlier.
    to.splice(to.end(), from, std::ranges::find(from, &package, [](const QGM_Package& p) { return &p; }));
    if (package.m_priority != priority) m_resting = false;
    package.m_priority = priority;
    // Set at once, so that nobody takes the result of the last update for an answer about this
    // package.
    if (!package.m_loaded) m_finished = false;
}

QGM_Package* QGM_PackageManager::SetPackagePriority(const std::string& name, QGM_EPakPriority priority,
                                                    int unloadNow) {
    QGM_Package* package = GetPackageHandle(name);
    package->SetPriority(priority, unloadNow);
    return package;
}

void QGM_PackageManager::ResetPackagePriorities(QGM_EPakPriority priority) {
    for (auto& list : m_packages) {
        // In its own list each package would go to the end and be met again, and the loop might
        // not stop.
        if (&list == &m_packages[priority]) continue;
        // The iterator steps on before the call, which moves the package into another list.
        for (auto next = list.begin(); next != list.end();) (next++)->SetPriority(priority);
    }
}

int QGM_PackageManager::FinishedLoadingNeeded() const {
    // Also true when no package is needed.
    return std::ranges::all_of(m_packages[QGM_PRIORITY_NEEDED], &QGM_Package::m_loaded);
}

// ---- Memory

static int SizeOfLoaded(const std::list<QGM_Package>& packages) {
    int size = 0;
    for (const QGM_Package& package : packages)
        if (package.m_loaded) size += package.m_size;
    return size;
}

int QGM_PackageManager::GetMemoryNeeded() const { return SizeOfLoaded(m_packages[QGM_PRIORITY_NEEDED]); }
int QGM_PackageManager::GetMemoryUsed() const {
    int size = 0;
    for (const auto& list : m_packages) size += SizeOfLoaded(list);
    return size;
}

// Starts with the least wanted and, within a list, with the one at its front. It takes one package
// a call, so that callers can measure the room again, and leaves those of priority below itself
// alone.
int QGM_PackageManager::UnloadLowPriorityPackage(int below) {
    for (int priority = 0; priority < below; ++priority) {
        for (QGM_Package& package : m_packages[priority]) {
            // Unload would only mark a playing package and free nothing.
            if (!package.m_loaded || package.IsPlaying()) continue;
            package.Unload();
            return 1;
        }
    }
    return 0;
}

// Priorities stay, so what is still wanted is loaded again from the next update on. Sticky
// packages go only with a hard flush.
void QGM_PackageManager::Flush(int hard) {
    for (auto& list : m_packages) {
        for (QGM_Package& package : list)
            if (package.m_loaded && (hard || !package.m_sticky)) package.Unload();
    }
    m_finished = true;
    m_resting = false;
}

void QGM_PackageManager::FlushSfx(int hard) {
    for (auto& list : m_packages) {
        for (QGM_Package& package : list) {
            // A soft flush spares these.
            const bool isWanted = package.m_sticky || package.m_priority != QGM_PRIORITY_NOTNEEDED;
            if (!package.m_memoryFreed || (isWanted && !hard)) continue;
            package.Unload();
            m_resting = false;
        }
    }
}

// Of the heap, for a package, when everything goes that is wanted less.
int QGM_PackageManager::Obtainable(const QGM_Package& package) const {
    // An upper limit that may be negative: it sees neither pieces nor packages that are playing.
    // With 2 MB free and 5 MB in less wanted packages it gives 6 MB.
    int bytes = bkHeapFreeSpace() - kSpareBytes;
    for (int priority = 0; priority < package.m_priority; ++priority) bytes += SizeOfLoaded(m_packages[priority]);
    return bytes;
}

// For a file of that length, which is read in one piece.
bool QGM_PackageManager::MakeRoom(const QGM_Package& package, int length) {
    // m_size comes from an earlier load and includes the resources. A 2 MB file that took 3 MB
    // then needs 4 MB free, but only a 2 MB piece.
    while (!HasRoom(std::max(length, package.m_size), length))
        if (!UnloadLowPriorityPackage(package.m_priority)) return false;
    return true;
}

// ---- Loading

void QGM_PackageManager::Update() {
    // Comes before StartLoad, so that the next package can start in the same update.
    FinishLoad();
    m_wasLoading = m_loading;
    for (auto& list : m_packages) {
        for (QGM_Package& package : list)
            if (package.m_leaving) package.Unload();
    }
    if (bkARAMHeapFreeSpace() < kSpareSoundBytes) FlushSfx(0);
    if (!m_loading && !m_resting) StartLoad();
    if (bkHeapFreeSpace() < kSpareBytes) UnloadLowPriorityPackage(QGM_PRIORITY_NEEDED);
    m_finished = !m_loading;
    UpdateLoadingTimes();

    // The flag is cleared before the state is told, so a change that the state causes is reported
    // in the next update.
    if (std::exchange(m_changed, false) && g_gameStateStack && g_gameStateStack->m_head)
        g_gameStateStack->m_head->RespondToPackageChanges();
}

void QGM_PackageManager::LoadCallback(const char*, const char*, const _TBEventData* data, void* context) {
    auto* manager = static_cast<QGM_PackageManager*>(context);
    // Only notes the end. The package stays in m_loadingPackage, and this pair of values tells
    // FinishLoad that there is work.
    manager->m_loading = false;
    if (data->words[0] != BKGSTATUS_LOADED) manager->m_loadingPackage->m_index = nullptr;  // the loader freed it
}

void QGM_PackageManager::FinishLoad() {
    if (m_loading || !m_loadingPackage) return;
    QGM_Package& package = *std::exchange(m_loadingPackage, nullptr);
    if (!package.m_index) {
        // Until the third failure it keeps its place, and StartLoad tries it again because it has
        // no index.
        if (++package.m_failures == kMostTries) GiveUp(package, "can't be loaded", true);
    } else if (package.m_index->build != kPackageBuild) {
        package.Unload();
        GiveUp(package, "was made for another version of the game", true);
    } else if (package.m_priority == QGM_PRIORITY_NOTNEEDED) {
        package.Unload();
    } else if (!package.Fixup()) {
        RunShort(package);
    }
}

// Nobody is to wait for it.
void QGM_PackageManager::GiveUp(QGM_Package& package, const char* reason, bool forGood) {
    // The text is printed once for each package. The priority is changed before the package is
    // marked unusable, since SetPriority ignores unusable ones. When it isn't for good, a later
    // request tries again.
    if (!package.m_reported) bkPrintf("QGM_PackageManager: *** Package '%s' %s ***\n", package.GetName(), reason);
    package.m_reported = true;
    package.SetPriority(QGM_PRIORITY_NOTNEEDED);
    package.m_unusable = forGood;
}

// Enough may be free, but in pieces. Everything else that is needed comes back after it.
void QGM_PackageManager::LoadFirst(QGM_Package& package) {
    auto& list = m_packages[package.m_priority];
    // StartLoad searches from the front, so this package gets the emptied heap before the others
    // return.
    list.splice(list.begin(), list, std::ranges::find(list, &package, [](const QGM_Package& p) { return &p; }));
    package.m_madeFlush = true;
    Flush(0);
}

// Its file had room, but not all that was to be made of it.
void QGM_PackageManager::RunShort(QGM_Package& package) {
    package.Unload();
    // A less wanted package just waits. A needed one gets a single flush, and is given up if it
    // fails even after that.
    if (package.m_priority != QGM_PRIORITY_NEEDED)
        m_resting = true;
    else if (package.m_madeFlush)
        GiveUp(package, "doesn't fit into memory", false);
    else
        LoadFirst(package);
}

// Rooms and scenes lie beside the package of all others. Asking that one for them would log a fault.
int QGM_PackageManager::FindOnDisc(const std::string& name, _TBPackageIndex** outer) const {
    _TBPackageIndex* found = nullptr;
    if (m_allPackages) {
        const std::span files(m_allPackages->index, size_t(m_allPackages->files));
        const NameCRC file = bkStringCRC(bPackageFileName(name.c_str()).c_str());
        // The search relies on the index being sorted by the CRC of the names.
        if (std::ranges::binary_search(files, file, {}, &_TBPackageEntry::name)) found = m_allPackages;
    }
    // Null means that the file isn't inside the package of all others.
    if (outer) *outer = found;
    return bkPackageFileLength(found, name.c_str(), 0);
}

// The most wanted package.
void QGM_PackageManager::StartLoad() {
    for (int priority = QGM_PRIORITY_NEEDED; priority > QGM_PRIORITY_NOTNEEDED; --priority) {
        auto& list = m_packages[priority];
        for (auto next = list.begin(); next != list.end();) {
            // Steps on first, since GiveUp and LoadFirst move the package.
            QGM_Package& package = *next++;
            if (package.m_index) continue;
            _TBPackageIndex* outer;
            const int length = FindOnDisc(package.m_name, &outer);
            if (!length) {
                GiveUp(package, "isn't on the disc", true);
                continue;
            }
            const bool isNeeded = priority == QGM_PRIORITY_NEEDED;
            const bool isEnough = std::max(length, package.m_size) <= Obtainable(package);
            // Enough in total but no room means that memory is in pieces or held by playing
            // packages. The flush may cure that, so room is asked for once more below.
            if (isEnough && isNeeded && !package.m_madeFlush && !MakeRoom(package, length)) LoadFirst(package);
            if (isEnough && MakeRoom(package, length)) {
                m_loading = package.Load(outer);
                // If the load didn't start, the next update tries again.
                if (m_loading) m_loadingPackage = &package;
                return;
            }
            if (!isNeeded) {
                // Smaller packages behind this one wait too, so that they don't take the room it
                // is waiting for.
                m_resting = true;
                return;
            }
            GiveUp(package, "doesn't fit into memory", false);
        }
    }
}

void QGM_PackageManager::UpdateLoadingTimes() {
    if (!IsLoading()) {
        m_progress = 0;
        // While nothing loads the start moves along, so elapsed time counts from the beginning of
        // a loading phase.
        m_loadingStart = bkTimerRead();
        return;
    }
    float remaining = 0;
    for (const QGM_Package& package : m_packages[QGM_PRIORITY_NEEDED])
        if (!package.m_loaded) remaining += package.m_estimate > 0 ? package.m_estimate : kSecondsOfUnknown;
    // The running load's past time is taken off, but an estimate that proves too short doesn't
    // make the rest negative.
    if (m_loadingPackage) remaining = std::max(remaining - SecondsSince(m_loadingPackage->m_loadStart), 0.0f);
    const float elapsed = SecondsSince(m_loadingStart);
    // After 2 seconds with 6 to go this is 0.25. If more packages are then wanted the fraction
    // would drop, so the larger value is kept.
    if (elapsed > 0) m_progress = std::max(m_progress, elapsed / (elapsed + remaining));
}

// ---- The debug menus

namespace {

enum MenuItem { FLUSH, FLUSHHARD, PACKAGES = 100 };  // then as many numbers for each group

constexpr struct {
    const char* name;
    int count;
    std::string (*package)(int index);
} kGroups[] = {
    {"General", QGM_MISC_COUNT, [](int i) { return MiscPackageName(QGM_EMiscPackage(i)); }},
    {"Characters", QGM_CHAR_WIMBO, [](int i) { return CharPackageName(QGM_ECharacter(i)); }},
    {"Battle Robots", QGM_ROBOT_BOSSFORMS, [](int i) { return RobotPackageName(QGM_ERobot(i), 0); }},
    {"Other Robots", QGM_CHAR_COUNT - QGM_CHAR_WIMBO,
     [](int i) { return CharPackageName(QGM_ECharacter(QGM_CHAR_WIMBO + i)); }},
};

int GuiCallback_Package(_QGM_GuiItem item, void*) {
    if (item.id < PACKAGES) {
        g_packageManager->Flush(item.id == FLUSHHARD);
        return 1;
    }
    // Item 203 is package 3 of group 1: 203 / 100 - 1 and 203 % 100. A group can therefore hold at
    // most 100 packages.
    const std::string name = kGroups[item.id / PACKAGES - 1].package(item.id % PACKAGES);
    const bool isNeeded = g_packageManager->GetPackageHandle(name)->GetPriority() == QGM_PRIORITY_NEEDED;
    g_packageManager->SetPackagePriority(name, isNeeded ? QGM_PRIORITY_NOTNEEDED : QGM_PRIORITY_NEEDED);
    item.SetTicked(!isNeeded);
    return 1;
}

}  // namespace

// The numbers given to the items here are the ones that the callback takes apart, so both must
// follow the order of kGroups.
void QGM_PackageManager::CreateGUI() {
    constexpr char kCallback[] = "packages", kMenu[] = "Packages";
    g_gui->RegisterCallback(kCallback, GuiCallback_Package, nullptr);
    g_gui->AddMenu(kMenu, nullptr);
    g_gui->AddItem("Flush Cache", FLUSH, kCallback, kMenu);
    g_gui->AddItem("Flush Cache (Hard!)", FLUSHHARD, kCallback, kMenu);
    int firstItem = PACKAGES;
    for (const auto& group : kGroups) {
        g_gui->AddMenu(group.name, kMenu);
        for (int i = 0; i < group.count; ++i) {
            const std::string name = group.package(i);
            const bool isNeeded = GetPackageHandle(name)->GetPriority() == QGM_PRIORITY_NEEDED;
            g_gui->AddItem(name.c_str(), firstItem + i, kCallback, group.name, isNeeded);
        }
        firstItem += PACKAGES;
    }
}

/*
 * Drives the saving, loading, deleting and formatting of games against a simulated console whose
 * memory cards are files in a temporary folder. Run starts an operation, polls it once per retrace
 * and accepts its questions until a status comes that is neither a question nor busy; Save and
 * Load are built on it. Between or during runs the tests replace, damage or move the card's file.
 * ChangeFile goes through the card's own calls instead, mounting and unmounting the card itself,
 * and is used between runs.
 */
#include "bInput/gameSave.h"

#include <unistd.h>

#include <algorithm>
#include <functional>
#include <numeric>
#include <set>
#include <vector>

#include "bDisplay/texture.h"
#include "bKernel/crc.h"
#include "bKernel/event.h"
#include "bKernel/kernel.h"
#include "bKernel/package.h"
#include "console/card.h"
#include "console/host.h"
#include "console/os.h"
#include "console/vi.h"
#include "logOf.h"
#include "packing/bytes.h"
#include "temporaryFolder.h"

namespace fs = std::filesystem;

namespace {

constexpr int kSector = 8192, kMegabit = 131072;
constexpr int kDataOffset = 5216;  // with one frame of the icon
// From 5216 on, 2976 bytes fit into the first sector and 6080 go to the second, so a save takes
// two sectors and reading it back crosses their border.
constexpr int kDataBytes = 9056;
using Data = std::vector<uint8_t>;

// Counts up from the first byte and wraps after 255. The first byte thus fixes the whole content,
// which lets Load name a game by one number and still check it completely.
Data Game(uint8_t first) {
    Data data(kDataBytes);
    std::iota(data.begin(), data.end(), first);
    return data;
}

class GameSave : public testing::Test {
  protected:
    GameSave() {
        HostStart({.disc = SAMPLE_DISC, .cards = m_folder / "cards"});
        // The lambda is also what makes ASSERT_TRUE possible, as its return statement isn't
        // allowed in a constructor. A failure leaves just the lambda.
        LogOf([this] {
            ASSERT_TRUE(bkInit(0, 0, BINIT_WHOLE_ARENA));
            m_all = bkOpenPackage("allpaks");
            m_boot = bkLoadPackage(m_all, "general\\boot", nullptr);
        });
        m_info = {"Garno Vantle", "Game progress and options data.", Texture("gcbanner.bmp"),
                  Texture("gcicon.bmp")};
    }
    // Undoes the constructor backwards: textures, the package that held them, the package around
    // it, then the kernel. The heap report at shutdown makes a leak in any test fail that test.
    ~GameSave() override {
        bDeletePackageResources(m_boot->packageId, kAllResourceTypes);
        bkClosePackage(m_boot);
        bkClosePackage(m_all);
        EXPECT_TRUE(Contains(LogOf(bkShutdown), "Heap is clean"));
        HostStop();
    }

    _TBTexture* Texture(const char* name) {
        return static_cast<_TBTexture*>(bLoadResource(m_boot, name, BRES_TEXTURE, kDefaultResourceGroup));
    }

    // Lets one retrace pass after asking, so the operation moves on between polls. There is room
    // for one entry, and m_info is handed over anew each time.
    int Poll() {
        m_status = biGameSaveGetStatus(&m_entry, 1, &m_listed, &m_info);
        VIWaitForRetrace();
        return m_status;
    }

    // Answers yes to all that an operation asks on its way, and to `alsoYes`. Returns where it stops.
    int Run(int mode, Data& data, std::set<int> alsoYes = {}) {
        // Questions about an unformatted, broken or full card are not in this set, so a run stops
        // there unless the test adds them.
        alsoYes.insert({BSTATUS_CARD_READY, BSTATUS_CONFIRM_SAVE, BSTATUS_CHOOSE_LOAD, BSTATUS_CHOOSE_DELETE});
        const std::set<int> busy = {BSTATUS_CHECKING, BSTATUS_READING_FILES, BSTATUS_FORMATTING, BSTATUS_FORMATTED,
                                    BSTATUS_SAVING,   BSTATUS_LOADING,       BSTATUS_DELETING};
        CARDProbeEx(0, nullptr, nullptr);  // a card that was exchanged is none for a moment
        biGameSaveStart(mode, data.data(), u"GAME", int(data.size()), BGAMESAVE_CHOOSE_SLOT);
        m_status = BSTATUS_CHECKING;
        // The bound turns an operation that hangs into a wrong status instead of a test without
        // end.
        for (int poll = 0; poll < 600; ++poll) {
            // Runs before the status is asked, so a test can disturb the card at a chosen step.
            if (m_beforePoll) m_beforePoll(poll);
            Poll();
            if (alsoYes.contains(m_status))
                biGameSaveSetStatus(BRESPONSE_ACCEPT, u"GAME1", m_listed ? 0 : -1);
            else if (!busy.contains(m_status))
                break;
        }
        biGameSaveEnd();
        return m_status;
    }

    int Save(uint8_t first) {
        Data data = Game(first);
        return Run(BGAMESAVE_SAVE, data);
    }

    // The first byte of the saved game, or minus the status that came instead.
    int Load() {
        Data data(kDataBytes);
        const int status = Run(BGAMESAVE_LOAD, data);
        // The minus keeps a status apart from the first byte of a game, which is 0 to 255.
        if (status != BSTATUS_LOADED) return -status;
        // Compares the whole game, so a mixture of two saves can't pass for either.
        EXPECT_EQ(data, Game(data[0]));
        return data[0];
    }

    // The card's second one stands in for it.
    void DamageFirstDirectory() const {
        // Opened for reading as well, because opening for writing alone would empty the file.
        std::fstream card(m_card, std::ios::in | std::ios::out | std::ios::binary);
        card.seekp(100) << "damage";
    }

    void WriteCard(const std::string& bytes) const { m_folder.Write("cards/slot-a.card", bytes); }

    // Has to stand before m_card, which is built from it. As a member it also outlives the
    // destructor's body, where the host is stopped.
    const TemporaryFolder m_folder;
    const fs::path m_card = m_folder / "cards/slot-a.card";
    _TBPackageIndex *m_all = nullptr, *m_boot = nullptr;
    _TBGameSaveInfo m_info;
    _TBGameSaveDirEntry m_entry;
    int m_listed = 0, m_status = BSTATUS_IDLE;
    std::function<void(int)> m_beforePoll;
};

// ---- The card by its own calls

int32_t g_result;

// Makes an asynchronous card call and waits until its callback has run. The result goes through a
// global because the callback is a plain function pointer. A failed assertion leaves this
// function, not the caller.
template <class Call>
void Await(Call call) {
    // Marks the call as pending; the card's results are zero or negative, so 1 can't be one of
    // them.
    g_result = 1;
    ASSERT_EQ(call([](int32_t, int32_t result) { g_result = result; }), CARD_RESULT_READY);
    while (g_result == 1) OSGetTime();
    ASSERT_EQ(g_result, CARD_RESULT_READY);
}

// What the file holds; afterwards the card holds the changed bytes.
Data ChangeFile(const std::function<void(Data&, CARDStat&)>& change) {
    Data bytes(2 * kSector);
    CARDFileInfo file;
    CARDStat stat;
    Await([&](CARDCallback done) { return CARDMountAsync(0, nullptr, nullptr, done); });
    EXPECT_EQ(CARDOpen(0, "GAME1", &file), CARD_RESULT_READY);
    EXPECT_EQ(file.length, int(bytes.size()));
    EXPECT_EQ(CARDGetStatus(0, file.fileNo, &stat), CARD_RESULT_READY);
    Await([&](CARDCallback done) { return CARDReadAsync(&file, bytes.data(), file.length, 0, done); });
    // Copied before the change, as the caller gets the old bytes.
    const Data before = bytes;
    change(bytes, stat);
    Await([&](CARDCallback done) { return CARDWriteAsync(&file, bytes.data(), file.length, 0, done); });
    // Written after the data, so that changes to the file's status reach the card too.
    Await([&](CARDCallback done) { return CARDSetStatusAsync(0, file.fileNo, &stat, done); });
    // The card has to be free again before the next run mounts it.
    EXPECT_EQ(CARDUnmount(0), CARD_RESULT_READY);
    return before;
}

// Puts the highest byte first, whatever the order of the host: 2 becomes 0, 0, 0, 2. The lowest
// byte of a number at kDataOffset - 32 is therefore at kDataOffset - 29.
void PutU32(Data& bytes, int at, uint32_t value) {
    for (int i = 0; i < 4; ++i) bytes[at + i] = uint8_t(value >> (24 - 8 * i));
}

uint32_t GetU32(const Data& bytes, int at) {
    return uint32_t(bytes[at]) << 24 | bytes[at + 1] << 16 | bytes[at + 2] << 8 | bytes[at + 3];
}

uint32_t CRC(const uint8_t* bytes, int count) {
    return uint32_t(bkCRC32(reinterpret_cast<const char*>(bytes), count, NameCRC{}));
}

}  // namespace

TEST_F(GameSave, IsThereAgainAndTakesThePlaceOfTheOldOne) {
    // The card starts without a game, which is a status of its own and not a failure.
    EXPECT_EQ(Load(), -BSTATUS_NOTHING_TO_LOAD);
    EXPECT_EQ(Save(1), BSTATUS_SAVED);
    EXPECT_EQ(Load(), 1);
    EXPECT_EQ(Save(2), BSTATUS_SAVED);
    EXPECT_EQ(Load(), 2);
    EXPECT_EQ(m_entry.length, 2u * kSector);
    EXPECT_GE(m_entry.changed.year, 2000);

    const Data file = ChangeFile([](Data&, CARDStat& stat) { EXPECT_EQ(stat.dataOffset, kDataOffset - 32u); });
    // Takes 14 bytes to include the line feed and the zero behind the title's 12 characters.
    EXPECT_EQ(std::string(&file[0], &file[14]), std::string("Garno Vantle\n\0", 14));
    EXPECT_EQ(std::string(&file[32], &file[64]), "Game progress and options data.\n");
    // The 32 bytes before the data begin with four numbers: the version, the length of the data, a
    // checksum over those two, and a checksum over the data.
    EXPECT_EQ(GetU32(file, kDataOffset - 32), 3u);
    EXPECT_EQ(GetU32(file, kDataOffset - 28), uint32_t(kDataBytes));
    EXPECT_EQ(GetU32(file, kDataOffset - 24), CRC(&file[kDataOffset - 32], 8));
    EXPECT_EQ(GetU32(file, kDataOffset - 20), CRC(&file[kDataOffset], kDataBytes));
    // The last 16384 - 5216 - 9056 = 2112 bytes of the two sectors must be zero.
    EXPECT_EQ(std::count(file.begin() + kDataOffset + kDataBytes, file.end(), 0),
              2 * kSector - kDataOffset - kDataBytes)
        << "nothing else of the memory goes to the card";

    Data none;
    EXPECT_EQ(Run(BGAMESAVE_DELETE, none), BSTATUS_DELETED);
    EXPECT_EQ(Run(BGAMESAVE_DELETE, none), BSTATUS_NOTHING_TO_DELETE);
}

TEST_F(GameSave, ItsProgressRisesToTheEnd) {
    std::vector<int> percents;
    m_beforePoll = [&](int) { percents.push_back(biGameSaveGetPercentComplete()); };
    for (const bool saves : {true, false}) {
        percents.clear();
        saves ? Save(1) : Load();
        // The value may fall back once the work is over, so the order is checked up to the highest
        // value and not beyond.
        const auto highest = std::ranges::max_element(percents);
        EXPECT_GE(*highest, 90) << saves;
        EXPECT_TRUE(std::is_sorted(percents.begin(), highest)) << saves;
    }
}

TEST_F(GameSave, DamageIsTold) {
    // The first three changes leave a checksum that no longer fits, which is damage. The others
    // are refused for what they say: the two that alter the header renew its checksum, and the
    // last moves the header's place out of the first sector.
    const struct {
        const char* what;
        int status;
        void (*change)(Data&, CARDStat&);
    } cases[] = {
        {"a byte of the first sector's data", BSTATUS_DAMAGED, [](Data& file, CARDStat&) { ++file[kDataOffset]; }},
        {"the last byte", BSTATUS_DAMAGED, [](Data& file, CARDStat&) { ++file[kDataOffset + kDataBytes - 1]; }},
        {"the version", BSTATUS_DAMAGED, [](Data& file, CARDStat&) { file[kDataOffset - 29] = 2; }},
        {"another version", BSTATUS_LOAD_FAILED,
         [](Data& file, CARDStat&) {
             PutU32(file, kDataOffset - 32, 2);
             // Without the new checksum this would be told as damage, and the check of the version
             // would go untested.
             PutU32(file, kDataOffset - 24, CRC(&file[kDataOffset - 32], 8));
         }},
        {"more data than the game has room for", BSTATUS_LOAD_FAILED,
         [](Data& file, CARDStat&) {
             // One byte more than the buffer holds, 9057 instead of 9056.
             PutU32(file, kDataOffset - 28, kDataBytes + 1);
             PutU32(file, kDataOffset - 24, CRC(&file[kDataOffset - 32], 8));
         }},
        {"a header outside the first sector", BSTATUS_LOAD_FAILED,
         [](Data&, CARDStat& stat) { stat.iconAddr = 100'000; }},
    };
    for (const auto& c : cases) {
        // Saved again for each case, since the change before has spoilt the card.
        ASSERT_EQ(Save(1), BSTATUS_SAVED) << c.what;
        ChangeFile(c.change);
        EXPECT_EQ(Load(), -c.status) << c.what;
    }
    // The save is sound here but the buffer is too small, and it must stay as it was.
    Data small(100);
    ASSERT_EQ(Save(1), BSTATUS_SAVED);
    EXPECT_EQ(Run(BGAMESAVE_LOAD, small), BSTATUS_LOAD_FAILED);
    EXPECT_EQ(small, Data(100)) << "nothing was copied";
}

TEST_F(GameSave, EveryStateOfACardHasItsStatus) {
    EXPECT_EQ(Save(1), BSTATUS_SAVED);
    // Other users must be able to enter the folder, so that the refusal comes from the card's file
    // and not from the way to it.
    fs::permissions(m_folder.Path(), fs::perms(0755));
    fs::permissions(m_card, fs::perms::none);
    const uid_t user = geteuid();
    // Permission bits don't stop root, so the test acts as another user for a while; anyone else
    // stays who they are.
    ASSERT_EQ(seteuid(user ? user : 65534), 0);  // root may read everything
    EXPECT_EQ(Save(1), BSTATUS_IO_ERROR);
    EXPECT_EQ(Load(), -BSTATUS_IO_ERROR);
    ASSERT_EQ(seteuid(user), 0);
    fs::permissions(m_card, fs::perms(0644));

    WriteCard("no card");
    EXPECT_EQ(Save(1), BSTATUS_UNUSABLE);
    EXPECT_EQ(biGameSaveGetCardSlotStatus(0, nullptr, nullptr), BCARDSLOT_UNUSABLE);

    // The right size for a card, but blank. This counts as unformatted, while the same size full
    // of 'x' below counts as broken.
    WriteCard(std::string(4 * kMegabit, 0));
    Data data = Game(3);
    EXPECT_EQ(Save(3), BSTATUS_UNFORMATTED);
    // Accepting this status as well formats the card, and the same run goes on to save.
    EXPECT_EQ(Run(BGAMESAVE_SAVE, data, {BSTATUS_UNFORMATTED}), BSTATUS_SAVED);
    EXPECT_EQ(Load(), 3);

    WriteCard(std::string(4 * kMegabit, 'x'));
    EXPECT_EQ(Save(3), BSTATUS_BROKEN);
    fs::create_directory(m_card.string() + ".new");  // nothing can be written
    EXPECT_EQ(Run(BGAMESAVE_SAVE, data, {BSTATUS_BROKEN}), BSTATUS_FORMAT_FAILED);
    EXPECT_EQ(biGameSaveGetCardSlotStatus(0, nullptr, nullptr), BCARDSLOT_FORMAT_FAILED);
    fs::remove(m_card.string() + ".new");
    EXPECT_EQ(Run(BGAMESAVE_SAVE, data, {BSTATUS_BROKEN}), BSTATUS_SAVED);
    int capacity = 0, freeBytes = 0;
    EXPECT_EQ(biGameSaveGetCardSlotStatus(0, &capacity, &freeBytes), BCARDSLOT_ACTIVE);
    EXPECT_EQ(capacity, 4 * kMegabit);
    EXPECT_EQ(freeBytes, 60 * kSector);

    fs::create_directory(m_card.string() + ".new");
    EXPECT_EQ(Save(4), BSTATUS_SAVE_FAILED);
    Data none;
    EXPECT_EQ(Run(BGAMESAVE_DELETE, none), BSTATUS_DELETE_FAILED);
    // Neither the failed save of 4 nor the failed deletion may have touched the game stored
    // before.
    EXPECT_EQ(Load(), 3);
    fs::remove(m_card.string() + ".new");

    Await([&](CARDCallback done) { return CARDMountAsync(0, nullptr, nullptr, done); });
    // Clears away the saved game, so that one big file can fill the card.
    Await([&](CARDCallback done) { return CARDFormatAsync(0, done); });
    CARDFileInfo file;
    // Leaves less than the two sectors a save needs.
    Await([&](CARDCallback done) { return CARDCreateAsync(0, "OTHER", 59 * kSector, &file, done); });
    ASSERT_EQ(CARDUnmount(0), CARD_RESULT_READY);
    EXPECT_EQ(Save(1), BSTATUS_FULL);
    // Accepting here ends the process, so EXPECT_EXIT runs it in a child and looks at the exit
    // code.
    EXPECT_EXIT(Run(BGAMESAVE_SAVE, data, {BSTATUS_FULL}), testing::ExitedWithCode(HOST_EXIT_MENU), "")
        << "the console's menu clears it up";

    fs::remove(m_card);
    EXPECT_EQ(Save(1), BSTATUS_NO_CARD);
    EXPECT_EQ(biGameSaveGetCardSlotStatus(0, nullptr, nullptr), BCARDSLOT_EMPTY);
}

TEST_F(GameSave, PicturesThatDontFitFailTheSave) {
    ASSERT_EQ(Save(1), BSTATUS_SAVED);
    const _TBGameSaveInfo sound = m_info;
    // The banner as an icon, no icon at all and a strange banner must each fail. The game saved
    // first is loaded at the end to show that no attempt harmed it.
    m_info.icon = m_info.banner;
    EXPECT_EQ(Save(2), BSTATUS_SAVE_FAILED);
    m_info.icon = nullptr;
    EXPECT_EQ(Save(2), BSTATUS_SAVE_FAILED);
    m_info = sound;
    m_info.banner = Texture("button_a.tga");
    EXPECT_EQ(Save(2), BSTATUS_SAVE_FAILED);
    m_info = sound;
    EXPECT_EQ(Load(), 1);
}

// The card is pulled, exchanged for one with another game, or the operation given up, before each poll in turn.
TEST_F(GameSave, NoCardLosesItsGameWhateverTheHandsDo) {
    const fs::path drawer = m_folder / "drawer", other = m_folder / "other";
    ASSERT_EQ(Save(50), BSTATUS_SAVED);
    fs::copy_file(m_card, other);
    for (int i = 0; i < 100; ++i) VIWaitForRetrace();  // files are told apart by their seconds
    ASSERT_EQ(Save(1), BSTATUS_SAVED);
    fs::copy_file(m_card, drawer);

    // The ways before DAMAGE take the card's file away, which the comparison below relies on; WAYS
    // is their number.
    enum { PULL, EXCHANGE, EXCHANGE_AT_ONCE, DAMAGE, GIVE_UP, WAYS };
    for (int way = PULL; way < WAYS; ++way) {
        int saved = 0, kept = 0;
        // Tries one poll later each time, until the save ends before the chosen moment comes.
        for (int moment = 0;; ++moment) {
            SCOPED_TRACE(testing::Message() << "way " << way << ", moment " << moment);
            fs::remove(m_card);
            // A poll without a card lets its absence be noticed before the copy with game 1 goes
            // in.
            Poll();
            fs::copy_file(drawer, m_card);
            ASSERT_EQ(Load(), 1);  // from now on another card is known
            bool moved = false;
            m_beforePoll = [&](int poll) {
                if (poll == moment) {
                    moved = true;
                    if (way == GIVE_UP) return biGameSaveEnd();
                    if (way == DAMAGE) return DamageFirstDirectory();
                    fs::rename(m_card, m_folder / "pulled");
                    if (way == EXCHANGE_AT_ONCE) fs::copy_file(other, m_card);
                }
                // The slot stays empty for 30 polls. The save may end before that, so the other
                // card isn't sure to be there afterwards.
                if (way == EXCHANGE && poll == moment + 30) fs::copy_file(other, m_card);
            };
            Save(2);
            // Load polls through the same hook and would disturb the card again.
            m_beforePoll = nullptr;
            if (!moved) break;
            if (way < DAMAGE) {
                if (fs::exists(m_card)) {
                    // A save begun on one card must not reach the card that took its place.
                    EXPECT_EQ(Load(), 50);
                    fs::remove(m_card);
                }
                fs::rename(m_folder / "pulled", m_card);
            }
            const int game = Load();
            // Old or new are both right, as long as it is one whole game.
            EXPECT_TRUE(game == 1 || game == 2) << game;
            ++(game == 1 ? kept : saved);
        }
        // Some moments must come before the new game counts, or the disturbance came too late to
        // test anything.
        EXPECT_GT(kept, 3) << way;
    }
}

TEST_F(GameSave, EveryChangeOfACardIsToldOnce) {
    std::string told;
    _TBEventClient* client = bkTrapEventCallback(
        "_MemCardChange",
        [](const char*, const char* text, const _TBEventData*, void* all) {
            *static_cast<std::string*>(all) += std::string(text) + ", ";
        },
        &told);
    // Several polls without a change between them must add nothing after the first report.
    for (int i = 0; i < 3; ++i) Poll();
    fs::rename(m_card, m_folder / "cards/slot-b.card");
    for (int i = 0; i < 3; ++i) Poll();
    fs::rename(m_folder / "cards/slot-b.card", m_card);
    m_beforePoll = [&](int poll) {
        // Pulls the card in the middle of a save, to show that the change is told during an
        // operation too.
        if (poll == 10) fs::remove(m_card);
    };
    EXPECT_EQ(Save(1), BSTATUS_NO_CARD);
    Poll();
    // Each pair is the slot and whether it holds a card. The move to the second slot reads "0 0, 1
    // 1", the move back "0 1, 1 0", and the pulled card "0 0".
    EXPECT_EQ(told, "0 1, 0 0, 1 1, 0 1, 1 0, 0 0, ");
    // The client holds a pointer to the local string, so it has to go before the string does.
    bkDeleteEventClient(client);
}

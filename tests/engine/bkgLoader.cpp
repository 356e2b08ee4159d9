/*
 * Checks loading in the background from a disc that the fixture puts together. A request returns
 * its memory at once or null if it is refused; the result of an accepted one comes later as a
 * LOADED event with a name and a status. Note gathers these events in m_arrivals, and WaitFor
 * draws frames until enough have come. The buffers therefore mustn't be read or freed before the
 * matching arrival. The tests cover success, each kind of failure, the order between channels, the
 * limits on requests and speed, and stopping halfway.
 */
#include "bKernel/bkgLoader.h"

#include "bKernel/event.h"
#include "bKernel/heap.h"
#include "bKernel/timer.h"
#include "console/dvd.h"
#include "console/vi.h"
#include "discTest.h"

class BkgLoader : public DiscTest {
  protected:
    // Compared as a whole, so that a test checks names, statuses and order in one go.
    struct Arrival {
        std::string file;
        int status;
        bool operator==(const Arrival&) const = default;
    };

    // The files must be on the disc before Start, and the event must exist before it can be
    // trapped. The size of big, 0x90001, is more than one read of 0x80000 bytes takes, which the
    // tests of turns and speed rely on.
    BkgLoader() {
        const std::vector<uint8_t> inner = WritePackage(4, {{"a.txt", "", BytesOf("inner")}});
        Put("outer.gcp",
            WritePackage(2, {{"dir\\inner.gcp", "", inner}, {"big", "", std::vector<uint8_t>(0x90001, 'b')}}));
        Put("small", BytesOf("small"));
        Put("empty.gcp", std::vector<uint8_t>(2048));
        Start();
        m_outer = bkOpenPackage("outer");
        bkCreateEvent("LOADED");
        bkTrapEventCallback("LOADED", Note, this);
    }
    // This runs before the destructor of DiscTest, so the package is closed while what the base
    // class set up is still there.
    ~BkgLoader() override { bkClosePackage(m_outer); }

    // It is static because the event takes a plain function; the context brings the test back. The
    // arrival is stored before the frame is drawn, as that frame may call this again for the next
    // load.
    static void Note(const char*, const char* text, const _TBEventData* data, void* context) {
        auto* test = static_cast<BkgLoader*>(context);
        test->m_arrivals.push_back({text, data->words[0]});
        bkUpdate(BUPDATE_ALL);  // a callback may draw frames
    }

    // Draws frames until so many loads have ended; returns how many frames it took.
    int WaitFor(size_t arrivals) {
        // The limit of 1000 frames turns a load that never ends into a failed comparison instead
        // of a hang.
        int frames = 0;
        for (; m_arrivals.size() < arrivals && frames < 1000; ++frames) {
            bkUpdate(BUPDATE_ALL);
            VIWaitForRetrace();
        }
        return frames;
    }

    uint8_t* NewBuffer(int size) { return static_cast<uint8_t*>(bkHeapAlloc(size, BHEAP_DATA)); }

    _TBPackageIndex* m_outer = nullptr;
    std::vector<Arrival> m_arrivals;
};

TEST_F(BkgLoader, BringsFilesAndPackages) {
    int length = 0;
    uint8_t* big = bkLoadFileBkg(m_outer, "big", nullptr, &length, nullptr, "LOADED");
    // Size and memory are known when the call returns, before any of the data is there.
    EXPECT_EQ(length, 0x90001);
    _TBPackageIndex* inner = bkLoadPackageBkg(m_outer, "dir\\inner", "LOADED", nullptr, nullptr);
    EXPECT_GT(bkHeapGetBlockSize(inner), 0u);
    uint8_t* small = bkLoadFileBkg(nullptr, "small", nullptr, nullptr, nullptr, "LOADED");
    EXPECT_TRUE(m_arrivals.empty());

    WaitFor(3);
    EXPECT_EQ(m_arrivals, (std::vector<Arrival>{{"big", 0}, {"dir\\inner", 0}, {"small", 0}}));
    EXPECT_EQ(std::string(reinterpret_cast<char*>(big), length), std::string(0x90001, 'b'));
    EXPECT_EQ(std::string(reinterpret_cast<char*>(small), 5), "small");

    const uint8_t* file = bkLoadFileBkg(inner, "a.txt", nullptr, nullptr, nullptr, "LOADED");
    // No frame is drawn in between, so the event for a file in a loaded package comes from within
    // the call itself.
    EXPECT_EQ(m_arrivals.size(), 4u) << "it is there already";
    EXPECT_EQ(std::string(reinterpret_cast<const char*>(file), 5), "inner");
    EXPECT_EQ(bkLoadPackageBkg(inner, "dir\\inner", "LOADED", nullptr, nullptr), nullptr);
    bkHeapFree(big);
    bkHeapFree(small);
    bkClosePackage(inner);
}

TEST_F(BkgLoader, ReportsEveryFailureOnce) {
    uint8_t* buffer = NewBuffer(64);
    // These three are refused on the spot: they return null and send no event, which is why they
    // don't appear in the list of arrivals below.
    EXPECT_EQ(bkLoadFileBkg(m_outer, "none", nullptr, nullptr, nullptr, "LOADED"), nullptr);
    EXPECT_EQ(bkLoadFileBkg(nullptr, "none", nullptr, nullptr, nullptr, "LOADED"), nullptr);
    EXPECT_EQ(bkLoadFileBkg(m_outer, "big", buffer, nullptr, nullptr, "LOADED"), nullptr);

    // With a buffer of the caller's the same missing file is accepted, and the failure comes as an
    // event. The 64 bytes are also too few for outer.gcp, which shows only once the load is under
    // way.
    EXPECT_EQ(bkLoadFileBkg(nullptr, "none", buffer, nullptr, nullptr, "LOADED"), buffer);
    EXPECT_EQ(bkLoadFileBkg(nullptr, "outer.gcp", buffer, nullptr, nullptr, "LOADED"), buffer);
    EXPECT_NE(bkLoadPackageBkg(nullptr, "empty", "LOADED", nullptr, nullptr), nullptr);
    // The queue has to be empty before a read is made to fail, or the failure would hit one of the
    // earlier requests.
    WaitFor(3);
    DVDFailReads(1);
    EXPECT_NE(bkLoadFileBkg(nullptr, "small", nullptr, nullptr, nullptr, "LOADED"), nullptr);
    WaitFor(4);
    EXPECT_EQ(m_arrivals, (std::vector<Arrival>{{"none", BKGSTATUS_NOT_FOUND},
                                                {"outer.gcp", BKGSTATUS_NO_ROOM},
                                                {"empty", BKGSTATUS_BAD_PACKAGE},
                                                {"small", BKGSTATUS_READ_FAILED}}));
    bkHeapFree(buffer);
}

TEST_F(BkgLoader, ServesItsChannelsInTurn) {
    uint8_t* big = bkLoadFileBkg(m_outer, "big", nullptr, nullptr, nullptr, "LOADED");
    uint8_t* buffer = NewBuffer(64);
    // Three bytes from offset 1 of "small" are "mal".
    EXPECT_TRUE(bQueueBackgroundLoad({.channel = BKGCHANNEL_AUDIO1,
                                      .buffer = buffer,
                                      .path = "small",
                                      .offset = 1,
                                      .size = 3,
                                      .event = "LOADED",
                                      .fileName = "part"}));
    EXPECT_TRUE(bIsBkgChannelBusy(BKGCHANNEL_AUDIO1));
    EXPECT_FALSE(bIsBkgChannelQueueEmpty(BKGCHANNEL_DATA));
    WaitFor(2);
    // Big was first but takes more than one read, so the other channel gets its turn in between
    // and finishes earlier.
    EXPECT_EQ(m_arrivals, (std::vector<Arrival>{{"part", 0}, {"big", 0}}));
    EXPECT_EQ(std::string(reinterpret_cast<char*>(buffer), 3), "mal");
    bkHeapFree(buffer);
    bkHeapFree(big);
}

TEST_F(BkgLoader, TakesSixteenRequests) {
    uint8_t* buffer = NewBuffer(64);
    for (int i = 0; i < 16; ++i)
        EXPECT_EQ(bkLoadFileBkg(nullptr, "small", buffer, nullptr, nullptr, "LOADED"), buffer);
    // The queue is full, so the seventeenth is refused without an event. The sixteen can share a
    // buffer as each writes the same five bytes.
    EXPECT_EQ(bkLoadFileBkg(nullptr, "small", nullptr, nullptr, nullptr, "LOADED"), nullptr);
    WaitFor(16);
    EXPECT_EQ(m_arrivals.size(), 16u);
    bkHeapFree(buffer);
}

TEST_F(BkgLoader, KeepsToItsSpeed) {
    // Clearing the arrivals first makes WaitFor(1) wait for this load and not return at once
    // because of the last one.
    const auto framesAt = [&](int kilobytesPerSecond) {
        bkSetBkgLoadSpeed(kilobytesPerSecond);
        m_arrivals.clear();
        uint8_t* big = bkLoadFileBkg(m_outer, "big", nullptr, nullptr, nullptr, "LOADED");
        const int frames = WaitFor(1);
        bkHeapFree(big);
        return frames;
    };
    // A speed of 0 sets no limit. At 512 kilobytes per second the first 0x80000 bytes alone take a
    // second, about 60 frames, so 55 leaves some margin.
    EXPECT_LT(framesAt(0), 30);
    EXPECT_GT(framesAt(0x80000 / 1024), 55) << "half a megabyte before the last read takes a second";
}

TEST_F(BkgLoader, StopsInTheMiddleOfARead) {
    bkLoadFileBkg(nullptr, "small", nullptr, nullptr, nullptr, "LOADED");
    bkLoadFileBkg(m_outer, "big", nullptr, nullptr, nullptr, "LOADED");
    bkUpdate(BUPDATE_ALL);
    bkSleep(0, 1);  // the loader's thread starts the read
    bKernelShutdownBkgLoad();
    bkUpdate(BUPDATE_ALL);  // what stops later may still draw a frame
    // Neither the load that was under way nor the one waiting behind it may report after the
    // shutdown.
    EXPECT_TRUE(m_arrivals.empty());
}

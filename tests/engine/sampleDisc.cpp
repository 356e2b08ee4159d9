/*
 * Goes through a finished sample disc as a program would: packages are opened out of "allpaks" or
 * by themselves, and their texts, actors, effects and streams are loaded and used. Every test
 * brings up the host and the kernel, and some the display, and takes them down in reverse order.
 * Resources are deleted before their package is closed, or go with it, and packages are closed
 * before the shutdown, whose log must say that the heap is clean.
 */
#include <algorithm>
#include <vector>

#include <algorithm>
#include "bActor/actor.h"
#include "bDisplay/display.h"

#include "bKernel/kernel.h"
#include "bKernel/text.h"
#include "bSound/sample.h"
#include "bSound/stream.h"
#include "console/host.h"
#include "console/vi.h"
#include "logOf.h"

TEST(SampleDisc, HoldsTheGamesTexts) {
    HostStart({.disc = SAMPLE_DISC});
    LogOf([] { ASSERT_TRUE(bkInit(0, 0, BINIT_WHOLE_ARENA)); });
    _TBPackageIndex* all = bkOpenPackage("allpaks");
    _TBPackageIndex* boot = bkLoadPackage(all, "general\\boot", nullptr);
    ASSERT_NE(boot, nullptr);
    // Chosen before the table is loaded, since the texts come in one language.
    bkSetLanguage(BLANG_US);
    const auto* texts = static_cast<_TBStringTable*>(bLoadResource(boot, "vurazadez.txt", BRES_STRINGTABLE, 0));
    ASSERT_NE(texts, nullptr);

    int length = 0;
    const uint8_t* header = bkLoadFile(boot, "gametext.h", nullptr, &length);
    // Built with the length, as a loaded file need not end in a zero.
    const std::string keys(reinterpret_cast<const char*>(header), length);
    const std::string key = "    STR_HELP_TEXT_CONTINUE = ";
    ASSERT_TRUE(Contains(keys, key)) << keys;
    // The header gives each key a number, and that number is the index of its text. stoi stops at
    // the first character after the digits.
    const int index = std::stoi(keys.substr(keys.find(key) + key.size()));
    EXPECT_EQ(texts->entries[index].text, std::u16string(u"@(X) Continue"));
    bkClosePackage(boot);
    bkClosePackage(all);
    // Neither the table nor the header was freed by hand, so a clean heap shows that closing the
    // package released both.
    EXPECT_TRUE(Contains(LogOf(bkShutdown), "Heap is clean"));
    HostStop();
}

TEST(SampleDisc, ActorsLoadWithoutAWord) {
    const struct {
        const char* package;
        const char* file;
        // Names that must be there; an actor may have others besides.
        std::vector<const char*> nodes, animations;
    } cases[] = {
        {"robots\\garno", "garno.obe", {"root", "motion", "head", "jaw", "wheel", "camera"}, {"breathe", "walk"}},
        {"robots\\mowlet", "mowlet.obe", {"root", "motion", "head", "camera"}, {"attack1", "attack2"}},
        {"robots\\hoplin", "hoplin.obe", {"root", "motion", "head", "camera"}, {"recoilweak", "recoilstrong"}},
        {"robots\\dousey", "dousey.obe", {"root", "motion", "head", "camera"}, {"breathe", "walk"}},
        {"test\\models", "shapes.obe", {"root"}, {}},
        {"test\\models", "chain.obe", {"root"}, {"swing"}},
        {"test\\models", "arm.obe", {"upper", "hand"}, {"bend"}},
        {"test\\models", "face.obe", {"head"}, {}},
    };
    HostStart({.disc = SAMPLE_DISC});
    LogOf([] { ASSERT_TRUE(bkInit(0, 0, BINIT_WHOLE_ARENA) && bdOpenDisplay(512, 448, 24, 24, BDISPLAY_NTSC)); });
    _TBPackageIndex* all = bkOpenPackage("allpaks");
    for (const auto& c : cases) {
        _TBPackageIndex* package = bkLoadPackage(all, c.package, nullptr);
        ASSERT_TRUE(package) << c.package;
        const _TBActor* actor = nullptr;
        const std::string log = LogOf([&] {
            // Everything but the actors is loaded first, so that the actor finds the rest of its
            // package in memory. Any message logged by either step fails the case.
            bLoadPackageResources(package, kAllResourceTypes & ~(1u << BRES_ACTOR), kDefaultResourceGroup, 0);
            actor = static_cast<_TBActor*>(bLoadResource(package, c.file, BRES_ACTOR, kDefaultResourceGroup));
        });
        EXPECT_EQ(log, "") << c.file;
        ASSERT_TRUE(actor) << c.file;
        // Nodes are looked up by the checksum of their name, which is what the actor stores.
        for (const char* node : c.nodes)
            EXPECT_NE(std::ranges::find(actor->nodes, bkStringCRC(node), &_TBActorNode::name), actor->nodes.end())
                << c.file << ": " << node;
        for (const char* animation : c.animations)
            EXPECT_TRUE(baFindAnimSegment(actor, animation)) << c.file << ": " << animation;
        // After this the actor is gone. Several cases share a package, so each has to leave
        // nothing behind for the next one.
        bDeletePackageResources(package->packageId, kAllResourceTypes);
        bkClosePackage(package);
    }
    bkClosePackage(all);
    bdCloseDisplay();
    EXPECT_TRUE(Contains(LogOf(bkShutdown), "Heap is clean"));
    HostStop();
}

class SampleDiscSound : public testing::Test {
  protected:
    SampleDiscSound() {
        // The host writes the sound into m_sound from here until HostStop, so the vector has to
        // outlive both.
        HostStart({.disc = SAMPLE_DISC, .sound = &m_sound});
        LogOf([] { ASSERT_TRUE(bkInit(0, 0, BINIT_WHOLE_ARENA)); });
        m_all = bkOpenPackage("allpaks");
    }
    ~SampleDiscSound() override {
        bkClosePackage(m_all);
        EXPECT_TRUE(Contains(LogOf(bkShutdown), "Heap is clean"));
        HostStop();
    }

    // Opens or loads a package for what the test does with it.
    template <class Use>
    static void With(_TBPackageIndex* package, Use use) {
        // Without a package the function returns here, and use is not called.
        ASSERT_NE(package, nullptr);
        bLoadPackageResources(package, kAllResourceTypes, 0, 0);
        use();
        bDeletePackageResources(package->packageId, kAllResourceTypes);
        bkClosePackage(package);
    }

    int LoudestIn(int frames) {
        // Cleared first, so that only sound of these frames counts. There must be at least one
        // frame that makes sound, as the largest element of an empty vector cannot be read.
        m_sound.clear();
        for (int i = 0; i < frames; ++i) {
            bkUpdate(BUPDATE_ALL);
            VIWaitForRetrace();
        }
        return *std::max_element(m_sound.begin(), m_sound.end());
    }

    std::vector<int16_t> m_sound;
    _TBPackageIndex* m_all = nullptr;
};

TEST_F(SampleDiscSound, PlaysEveryEffect) {
    With(bkLoadPackage(m_all, "general\\sfx", nullptr), [&] {
        int count = 0;
        // The walk starts at null and goes from each sample to the next until null comes back;
        // count also tells which one failed.
        for (_TBResourceInfo* sample = nullptr; (sample = bkWalkResourceList(BRES_SAMPLE, sample)); ++count) {
            bsPlaySample(static_cast<_TBSample*>(sample), 255, 0, 0, 0);
            const int loudest = LoudestIn(60);
            bsStopAllChannels();                // or loops would go on below the next ones
            EXPECT_GT(loudest, 1500) << count;  // the softest are heard thirty times a second
            // Staying under 32000 keeps the peak clear of the 16-bit limit of 32767, where it
            // would be clipped.
            EXPECT_LT(loudest, 32000) << count;
        }
        EXPECT_GE(count, 20);
    });
}

TEST_F(SampleDiscSound, PlaysMusicAndSpeech) {
    for (const char* name : {"music", "speech"})
        With(bkOpenPackage(name), [&] {
            auto* stream = static_cast<_TBAudioStream*>(bkWalkResourceList(BRES_AUDIOSTREAM, nullptr));
            // A failed ASSERT leaves only the lambda, so With still deletes the resources and
            // closes the package.
            ASSERT_TRUE(stream && bsPlayAudioStream(stream, 0, 255, 0, 0, nullptr));
            // 90 frames are a second and a half, so that a soft beginning does not decide the
            // result.
            EXPECT_GT(LoudestIn(90), 8000) << name;
        });
}

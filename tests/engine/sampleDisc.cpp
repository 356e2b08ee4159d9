#include <algorithm>
#include <vector>

#include "bActor/actor.h"
#include "bDisplay/display.h"
#include "bKernel/kernel.h"
#include "bKernel/text.h"
#include "console/host.h"
#include "logOf.h"

TEST(SampleDisc, HoldsTheGamesTexts) {
    HostStart({.disc = SAMPLE_DISC});
    LogOf([] { ASSERT_TRUE(bkInit(0, 0, BINIT_WHOLE_ARENA)); });
    _TBPackageIndex* all = bkOpenPackage("allpaks");
    _TBPackageIndex* boot = bkLoadPackage(all, "general\\boot", nullptr);
    ASSERT_NE(boot, nullptr);
    bkSetLanguage(BLANG_US);
    const auto* texts = static_cast<_TBStringTable*>(bLoadResource(boot, "vurazadez.txt", BRES_STRINGTABLE, 0));
    ASSERT_NE(texts, nullptr);

    int length = 0;
    const uint8_t* header = bkLoadFile(boot, "gametext.h", nullptr, &length);
    const std::string keys(reinterpret_cast<const char*>(header), length);
    const std::string key = "    STR_HELP_TEXT_CONTINUE = ";
    ASSERT_TRUE(Contains(keys, key)) << keys;
    const int index = std::stoi(keys.substr(keys.find(key) + key.size()));
    EXPECT_EQ(texts->entries[index].text, std::u16string(u"Continue"));
    bkClosePackage(boot);
    bkClosePackage(all);
    EXPECT_TRUE(Contains(LogOf(bkShutdown), "Heap is clean"));
    HostStop();
}

TEST(SampleDisc, ActorsLoadWithoutAWord) {
    const struct {
        const char* package;
        const char* file;
        std::vector<const char*> nodes, animations;
    } cases[] = {
        {"robots\\garno", "garno.obe", {"root", "motion", "head", "jaw", "wheel", "camera"}, {"breathe", "walk"}},
        {"robots\\mowlet", "mowlet.obe", {"root", "motion", "head", "camera"}, {"attack1", "attack2"}},
        {"robots\\hoplin", "hoplin.obe", {"root", "motion", "head", "camera"}, {"recoilweak", "recoilstrong"}},
        {"robots\\dousey", "dousey.obe", {"root", "motion", "head", "camera"}, {"breathe", "walk"}},
        {"test\\models", "shapes.obe", {"root"}, {}},
        {"test\\models", "chain.obe", {"root"}, {"swing"}},
    };
    HostStart({.disc = SAMPLE_DISC});
    LogOf([] { ASSERT_TRUE(bkInit(0, 0, BINIT_WHOLE_ARENA) && bdOpenDisplay(512, 448, 24, 24, BDISPLAY_NTSC)); });
    _TBPackageIndex* all = bkOpenPackage("allpaks");
    for (const auto& c : cases) {
        _TBPackageIndex* package = bkLoadPackage(all, c.package, nullptr);
        ASSERT_TRUE(package) << c.package;
        const _TBActor* actor = nullptr;
        const std::string log = LogOf([&] {
            bLoadPackageResources(package, 1u << BRES_TEXTURE, kDefaultResourceGroup, 0);
            actor = static_cast<_TBActor*>(bLoadResource(package, c.file, BRES_ACTOR, kDefaultResourceGroup));
        });
        EXPECT_EQ(log, "") << c.file;
        ASSERT_TRUE(actor) << c.file;
        for (const char* node : c.nodes)
            EXPECT_NE(std::ranges::find(actor->nodes, bkStringCRC(node), &_TBActorNode::name), actor->nodes.end())
                << c.file << ": " << node;
        for (const char* animation : c.animations)
            EXPECT_TRUE(baFindAnimSegment(actor, animation)) << c.file << ": " << animation;
        bDeletePackageResources(package->packageId, kAllResourceTypes);
        bkClosePackage(package);
    }
    bkClosePackage(all);
    bdCloseDisplay();
    EXPECT_TRUE(Contains(LogOf(bkShutdown), "Heap is clean"));
    HostStop();
}

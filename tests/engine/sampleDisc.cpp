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

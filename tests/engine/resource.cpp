/*
 * Loads string tables out of small packages written by the tests and checks how they are found,
 * compared with a snapshot and reported when left over. Packages are put on the disc before Start,
 * and the language is chosen before a table is loaded. Loaded resources join one global list,
 * which lookups, snapshots and the leak report all go through, so a test that leaves something
 * there must clear it or restart the system.
 */
#include "bKernel/resource.h"

#include "bKernel/text.h"
#include "discTest.h"

class Resources : public DiscTest {
  protected:
    // Two packages with the same table names but other texts.
    void StartWithTables() {
        // The text names its package, as in "a2" or "a4", so a lookup's result tells which of two
        // equally named tables it found. The file c.txt has no type and is not among the 2
        // resources loaded.
        for (uint32_t id : {2, 4}) {
            const std::string number = std::to_string(id);
            Put("tables" + number + ".gcp", WritePackage(id, {{"a.txt.us", "STAB", Texts("STR_A = a" + number)},
                                                              {"b.txt.us", "STAB", Texts("STR_B = b" + number)},
                                                              {"c.txt", "", BytesOf("c")}}));
        }
        Start();
        bkSetLanguage(BLANG_US);
    }
};

// The cast is valid for string tables only; a lookup that finds nothing becomes "none".
static std::u16string FirstText(const _TBResourceInfo* table) {
    return table ? static_cast<const _TBStringTable*>(table)->entries[0].text : u"none";
}

TEST_F(Resources, AreFoundByPackageThenGroupThenName) {
    StartWithTables();
    _TBPackageIndex* const first = bkLoadPackage(nullptr, "tables2", nullptr);
    _TBPackageIndex* const second = bkOpenPackage("tables4");
    // The first package's tables go into group 7 and the second's into group 9, which the lookups
    // below play off against each other.
    EXPECT_EQ(bLoadPackageResources(first, kAllResourceTypes, 7, 0), 2);
    EXPECT_EQ(bLoadPackageResources(second, kAllResourceTypes, 9, 0), 2);
    EXPECT_EQ(bLoadPackageResources(second, 1 << BRES_TEXTURE, 9, 0), 0);
    EXPECT_EQ(bLoadPackageResources(second, kAllResourceTypes, 9, bkTag("NONE")), 0);

    const NameCRC a = bkStringCRC("a.txt.us");
    // A matching package wins over the group: 4 with group 7 gives a4. Without one the group
    // decides, 0 with 9 giving a4, and after that the name alone, giving a2. With flags 1 there is
    // no such falling back: package 6 finds nothing, though group 9 holds the name. The type has
    // to fit in any case.
    const struct {
        EBResourceType type;
        _TBPackageID package;
        uint32_t group;
        uint32_t flags;
        std::u16string text;
    } cases[] = {
        {BRES_STRINGTABLE, 4, 7, 0, u"a4"},
        {BRES_ANY, 5, 7, 1, u"a4"},
        {BRES_STRINGTABLE, 0, 9, 0, u"a4"},
        {BRES_STRINGTABLE, 0, 1, 0, u"a2"},
        {BRES_STRINGTABLE, 0, kAnyResourceGroup, 0, u"a2"},
        {BRES_STRINGTABLE, 6, 9, 1, u"none"},
        {BRES_SPLASH, 4, 9, 0, u"none"},
    };
    for (const auto& [type, package, group, flags, text] : cases)
        EXPECT_EQ(FirstText(bkFindResourceByCRC(type, a, package, group, flags)), text);

    bDeleteResourceGroup(kAllResourceTypes, 9);
    // The same request now falls through to the name, since the table of package 4 is gone.
    EXPECT_EQ(FirstText(bkFindResourceByCRC(BRES_ANY, a, 4, 9, 0)), u"a2");
    bkClosePackage(first);
    bkClosePackage(second);
    // Nothing deleted group 7, so the empty list shows that closing the first package took its
    // tables along.
    EXPECT_EQ(bkWalkGlobalResourceList(nullptr), nullptr);
}

TEST_F(Resources, OfOneDiscOffsetAreAllLoaded) {
    const std::vector<uint8_t> table = Texts("STR_A = x");
    // Two names with identical bytes must still become two resources.
    Put("twins.gcp", WritePackage(2, {{"a.txt.us", "STAB", table}, {"b.txt.us", "STAB", table}}));
    Start();
    _TBPackageIndex* twins = bkOpenPackage("twins");
    EXPECT_EQ(bLoadPackageResources(twins, kAllResourceTypes, 0, 0), 2);
    bDeleteAllResources();
    bkClosePackage(twins);
}

TEST_F(Resources, AreComparedWithASnapshot) {
    StartWithTables();
    _TBPackageIndex* package = bkOpenPackage("tables2");
    _TBResourceInfo* a = bLoadResource(package, "a.txt", BRES_STRINGTABLE, 3);
    _TBResourceSnapshot* snapshot = bkTakeResourceSnapshot(kAllResourceTypes);
    EXPECT_EQ(LogOf([&] { EXPECT_FALSE(bkCompareResourceSnapshot(snapshot)); }), "");

    bLoadResource(package, "b.txt", BRES_STRINGTABLE, 3);
    // One added and one removed leave the total unchanged, so a mere count would not notice the
    // difference.
    bDeleteResource(a);
    const std::string log = LogOf([&] { EXPECT_TRUE(bkCompareResourceSnapshot(snapshot)); });
    EXPECT_TRUE(Contains(log,
                         "Resource ADDED since snapshot: #0   StringTable, Opened, PAK \"tables2.gcp\" "
                         "(0x00000001), group 3, File \"b.txt.us\""))
        << log;
    EXPECT_TRUE(Contains(log, "Resource REMOVED since snapshot: #0   StringTable")) << log;
    EXPECT_TRUE(Contains(log, "1 resources have been added and 1 removed since snapshot\n")) << log;
    bkDeleteResourceSnapshot(snapshot);
    bDeleteAllResources();
    bkClosePackage(package);
}

TEST_F(Resources, AreNamedWhenTheyLeak) {
    StartWithTables();
    bLoadResource(bkOpenPackage("tables2"), "a.txt", BRES_STRINGTABLE, 3);
    const std::string log = LogOf(bkShutdown);
    EXPECT_TRUE(Contains(log, "PAK \"tables2.gcp\" (0x00000001), group 3, File \"a.txt.us\"")) << log;
    // The system was shut down to get its report, so it is started again for the fixture to end as
    // usual.
    HostStop();
    Start();
}

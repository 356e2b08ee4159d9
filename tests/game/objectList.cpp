#include "core/objectList.h"

#include <gtest/gtest.h>

#include <string>

TEST(ObjectList, MembersComeAndGoDuringWalks) {
    struct Item {
        char letter;
    };
    Item a{'a'}, b{'b'}, c{'c'}, d{'d'};
    QGM_ObjectList<Item> list;
    for (Item* item : {&a, &b, &c}) list.Add(item);

    std::string seen;
    for (Item* item : list) {
        seen += item->letter;
        if (item == &c) {  // itself, one ahead and a new one, with another walk inside this one
            list.Remove(&c);
            for (Item* inner : list) list.Remove(inner == &b ? inner : nullptr);
            list.Add(&d);
        }
    }
    EXPECT_EQ(seen, "ca");
    EXPECT_EQ(list.Count(), 2);
    EXPECT_EQ(list.Newest(), &d);
}

/*
 * Feeds MakeDisc package lists with one mistake each and compares the whole message of the
 * std::runtime_error it throws. Every case writes two files into the same folder: the list, and a
 * source called text that the list may name.
 */
#include "packageList.h"

#include <gtest/gtest.h>

#include <stdexcept>

#include "temporaryFolder.h"

TEST(PackageList, SaysWhatIsWrongAndWhere) {
    const struct {
        const char* list;
        const char* text;
        // The line is that of the entry in the list, even when the mistake is inside the source:
        // 'h4' stands in the third line of the music, but the message says list.txt:2.
        const char* error;
    } cases[] = {
        {"a.txt data text", "x", "list.txt:1: a file outside a package"},
        {"package", "x", "list.txt:1: a package has a name, and may be loose"},
        {"package a lose", "x", "list.txt:1: a package has a name, and may be loose"},
        {"package a\n\nb.txt nothing text", "x", "list.txt:3: there is no kind 'nothing'"},
        {"package a\nb.txt data none", "x", "list.txt:2: there is no file 'none'"},
        {"package a\nb.txt data text", "", "'b.txt' is empty"},
        {"package a\nB.txt data text", "x", "'B.txt' is no name: lower case and backslashes only"},
        {"package a\nb.txt data text\nb.txt data text", "x", "'b.txt' and 'b.txt' have the same name CRC"},
        {"package a", "x", "a package needs a file"},
        {"package a\nb strings text", "STR_A = 1\nSTR_A = 2", "list.txt:2: there are two STR_A"},
        {"package a\nb keys text", "str_a = 1", "list.txt:2: 'str_a' is no key"},
        {"package a\nb strings text", "STR_A = caf\xC3\xA9", "list.txt:2: the fonts can't draw the text of STR_A"},
        {"package a\nb sample pcm 32000 sin:440", "x", "list.txt:2: there is no wave 'sin'"},
        {"package a\nb music text", "instrument i sine\npattern p\ni h4\nsong p", "list.txt:2: 'h4' is no note"},
        {"package a\nb speech text", "c: Hello!", "list.txt:2: nobody says 'b'"},
        {"package a\n*.txt data text", "x", "list.txt:2: a data makes one file, not '*.txt'"},
    };
    const TemporaryFolder folder;
    for (const auto& [list, text, error] : cases) {
        // Both files are overwritten each time, so nothing of one case is left for the next.
        folder.Write("packages/list.txt", list);
        folder.Write("text", text);
        try {
            MakeDisc(folder.Path());
            ADD_FAILURE() << error;
        } catch (const std::runtime_error& thrown) {
            EXPECT_STREQ(thrown.what(), error);
        }
    }
}

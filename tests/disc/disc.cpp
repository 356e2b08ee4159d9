/*
 * Tests the making of a disc from a folder of text sources: the errors it reports, what it makes
 * again after a change, how package lists expand, and how models are drawn. Make runs the whole
 * making and returns either the bytes of allpaks.gcp or the error text, so tests can compare both
 * as strings. The disc and its results stay in the fixture's folder between calls to Make, which
 * lets a test compare a making on top of older results with one from nothing.
 */
#include "packing/disc.h"

#include <gtest/gtest.h>

#include <stdexcept>

#include "packing/packageList.h"
#include "packing/results.h"
#include "pictures/picture.h"
#include "temporaryFolder.h"

class Disc : public testing::Test {
  protected:
    // Makes the disc, and returns its allpaks or what is wrong.
    std::string Make() {
        try {
            MakeDisc(m_folder.Path(), m_folder / "disc", m_folder / "results");
        } catch (const std::runtime_error& error) {
            return error.what();
        }
        // Binary, so that the bytes arrive unchanged. A file that can't be opened gives an empty
        // string, the same as an empty file.
        std::ifstream in(m_folder / "disc/allpaks.gcp", std::ios::binary);
        return {std::istreambuf_iterator<char>(in), {}};
    }

    const TemporaryFolder m_folder;
};

TEST_F(Disc, SaysWhatIsWrongAndWhere) {
    // The name before the colon tells which of the two files is at fault, and the number is its
    // line there. Blank lines count: after "package a" and a blank, the unknown kind is at
    // list.txt:3. The piece cut=d,9,0 is 8 wide and would end at 17 in a picture 16 wide. The last
    // case has two faults around a good line, and both must come back in one message, in the order
    // of the list.
    const struct {
        const char* list;
        const char* text;
        const char* error;
    } cases[] = {
        {"a.txt data text", "x", "list.txt:1: a file outside a package"},
        {"package", "x", "list.txt:1: a package has a name, and may be loose"},
        {"package a lose", "x", "list.txt:1: a package has a name, and may be loose"},
        {"package a", "x", "list.txt:1: a package needs a file"},
        {"package a\nb.txt data text\npackage a loose\nc.txt data text", "x",
         "list.txt:4: 'a' is loose in one list only"},
        {"package a\n\nb.txt nothing text", "x", "list.txt:3: there is no kind 'nothing'"},
        {"package a\nb.txt data", "x", "list.txt:2: a word is missing"},
        {"package a\nb.txt data text more", "x", "list.txt:2: 'more' means nothing to a data"},
        {"package a\nb.txt data none", "x", "list.txt:2: there is no file 'none'"},
        {"package a\nb.txt data text", "", "list.txt:2: 'b.txt' is empty"},
        {"package a\nB.txt data text", "x", "list.txt:2: 'B.txt' is no name: lower case and backslashes only"},
        {"package a\nb.txt data text\nb.txt data text", "x",
         "list.txt:3: there are two 'b.txt', the other at list.txt:2"},
        {"package a\nb.txt data text", "one\nsay STR_NONE", "text:2: the disc has no 'STR_NONE'"},
        {"package a\nb strings text", "STR_A = 1\nSTR_A = 2", "text:2: there are two STR_A, the other at text:1"},
        {"package a\nb keys text", "str_a = 1", "text:1: 'str_a' is no key"},
        {"package a\nb strings text", "STR_A = caf\xC3\xA9", "text:1: the fonts can't draw the text of STR_A"},
        {"package a\nb strings text", "STR_A [a.wav] = 1", "text:1: the disc has no 'a.wav'"},
        {"package a\nb sample pcm 32000 sin:440", "x", "list.txt:2: there is no wave 'sin'"},
        {"package a\nb music text", "instrument i sine\npattern p\ni h4\nsong p", "text:3: 'h4' is no note"},
        {"package a\nb music text", "instrument i sine\npattern p\nchords cx\ni 1\nsong p",
         "text:3: 'cx' is no chord"},
        {"package a\nb music text", "pattern p\ni c4\nsong p", "text:2: the score has no instrument 'i'"},
        {"package a\nb speech text", "speaker voice=tom\nb: Hello!", "text:2: there is no voice 'tom'"},
        {"package a\nb speech text", "speaker pitch=90\nb:...", "text:2: '...' can't be spoken"},
        {"package a\nb noise text bell 1", "a c4\nb c4 d44", "text:2: 'd44' is no note"},
        {"package a\nb speech text", "c: Hello!", "list.txt:2: nobody says 'b'"},
        {"package a\n*.txt data text", "x", "list.txt:2: a data makes one file, not '*.txt'"},
        {"package a\nb texture c8 8", "x", "list.txt:2: '8' is no size"},
        {"package a\nb texture c8 8x8 disc:rad", "x", "list.txt:2: there is no colour 'rad'"},
        {"package a\nb texture c8 8x8 disc:ff0000:sise=2", "x", "list.txt:2: 'sise=2' means nothing"},
        {"package a\nb texture c8 8x8 disc:ff0000:size=2x", "x", "list.txt:2: '2x' is no number"},
        {"package a\nb texture c8 8x8 cut=none,0,0", "x", "list.txt:2: there is no drawing for 'cut=none,0,0'"},
        {"draw d 16x8 fill:ff0000\npackage a\nb texture c8 8x8 cut=d,9,0", "x",
         "list.txt:3: the piece lies outside its picture"},
        {"package a\n{b,c} frame c8 8x8 ff0000 00ff00", "x", "list.txt:2: a frame has nine names"},
        {"package a\n{b,c} data {text,text,text}", "x",
         "list.txt:2: '{text,text,text}' stands for 3 words, the one before it for 2"},
        {"package a\n* data te*.txt", "x", "list.txt:2: there is no file 'te*.txt'"},
        {"package a\nb model text", "node a\n    box 9 rond=50", "text:2: 'rond' means nothing here"},
        {"package a\nb model text", "node a\n    box 9 picture=p.bmp", "text:2: the disc has no 'p.bmp'"},
        {"package a\nb model text", "colour tin 808890\nnode a\n    box 9", "text:1: nothing uses 'tin'"},
        {"package a\nb model text", "node root\n    box 9\nanim jump 9\n    event 1 ANIMEFFECT smoek 1",
         "text:4: the disc has no 'smoek'"},
        {"package a\nb model text\nc texture i4 8x8 model=a\\d", "node a\n    box 9",
         "list.txt:3: the disc has no 'a\\d'"},
        {"package a\nb model text\nc texture i4 8x8 model=a\\b:node=head", "node a\n    box 9",
         "list.txt:3: 'a\\b' has no node 'head'"},
        {"package a\nb collision text", "box 0 0 0  1 1", "text:1: a word is missing"},
        {"package a\nb data none\nc data text\nd data nil", "x",
         "list.txt:2: there is no file 'none'\nlist.txt:4: there is no file 'nil'"},
    };
    m_folder.Write("palette.txt", "");
    m_folder.Write("words.txt", "");  // for speech and noises
    // The noise case names bell. With this timbre known, its only mistake is the note d44.
    m_folder.Write("timbres.txt", "bell sine:1");
    // The cases share one folder, and only these two files are rewritten, so each disc is made
    // over what the earlier cases left.
    for (const auto& [list, text, error] : cases) {
        m_folder.Write("packages/list.txt", list);
        m_folder.Write("text", text);
        EXPECT_EQ(Make(), error);
    }
}

// A disc that is made on top of an older one is the same as one made from nothing.
TEST_F(Disc, FollowsEveryChangeOfItsSources) {
    m_folder.Write("palette.txt", "tint ff0000");
    m_folder.Write("texts/a.txt", "STR_A = 1");
    m_folder.Write("models/box.txt", "use parts.txt\nnode a\n    copy box\n");
    m_folder.Write("models/parts.txt", "part box\n    box 9 tint\n");
    // The icon draws the model, the model copies its box from parts.txt, and that box takes tint
    // from the palette. A change of the palette must therefore pass through several sources to
    // reach the disc.
    m_folder.Write("packages/a.txt",
                   "package a\ntexts strings texts\nbox model models/box.txt\n"
                   "icon texture rgb565 8x8 model=a\\box\n");
    std::string last = Make();
    // The changes add up, each made on top of the one before. texts/b.txt and packages/b.txt are
    // new files, so additions are tried as well as edits.
    const struct {
        const char* file;
        const char* text;
    } changes[] = {
        {"palette.txt", "tint 0000ff"},
        {"texts/a.txt", "STR_A = 2"},
        {"texts/b.txt", "STR_B = 3"},
        {"models/parts.txt", "part box\n    box 8 tint\n"},
        {"packages/b.txt", "package b\nscript data models/box.txt\n"},
    };
    for (const auto& [file, text] : changes) {
        m_folder.Write(file, text);
        // Made over the older results first: it must differ from the last disc, or the change went
        // unnoticed. Then the results are removed and the disc is made again; any difference would
        // mean that something stale was reused.
        const std::string changed = Make();
        EXPECT_NE(changed, last) << file;
        std::filesystem::remove_all(m_folder / "results");
        // Compared inside EXPECT_TRUE because EXPECT_EQ would print the bytes of both discs on a
        // failure.
        EXPECT_TRUE(Make() == changed) << file;
        last = changed;
    }
}

// Others are made from them, and would be made again.
TEST_F(Disc, LeavesUnchangedLoosePackagesAlone) {
    m_folder.Write("palette.txt", "");
    const std::filesystem::path loose = m_folder / "disc/films/a.gcp";
    // Dates the loose package back to the epoch of the file clock before making, so any other time
    // afterwards means that it was written. This works even when two makings follow each other
    // within one tick. On the first call there is no file to date back, and its mere creation
    // counts.
    const auto isWrittenWith = [&](const char* list, const char* text) {
        m_folder.Write("packages/list.txt", list);
        m_folder.Write("text", text);
        const std::filesystem::file_time_type longAgo = {};
        if (std::filesystem::exists(loose)) std::filesystem::last_write_time(loose, longAgo);
        Make();
        return std::filesystem::last_write_time(loose) != longAgo;
    };
    // The first call creates the package. The second only renames the other package from b to a,
    // which must leave this one alone. The third keeps the list but changes the text that it
    // contains, so it must be written again.
    EXPECT_TRUE(isWrittenWith("package films\\a loose\nb.txt data text\npackage b\nb.txt data text", "one"));
    EXPECT_FALSE(isWrittenWith("package films\\a loose\nb.txt data text\npackage a\nb.txt data text", "one"));
    EXPECT_TRUE(isWrittenWith("package films\\a loose\nb.txt data text\npackage a\nb.txt data text", "two"));
}

TEST_F(Disc, LinesStandForManyFiles) {
    // Written before a.txt, yet the expected listing has a first.
    m_folder.Write("models/b.txt", "node a");
    m_folder.Write("models/a.txt", "node a");
    m_folder.Write("robots.txt", "name voice\nc co\nd du\n");
    // Braces in one entry advance together and don't multiply: {left,right}_{08,09} gives left_08
    // and right_09, two files and not four. {0,32} follows them and cuts the left and right halves
    // of the sign, whose own layers come before the added ring. A star in the package repeats the
    // one in the file name, and {robots.name} and {robots.voice} read columns of robots.txt, so
    // the row "c co" gives co.txt in robots\c.
    m_folder.Write("packages/list.txt",
                   "draw sign 64x32 fill:ff0000 disc:00ff00\n"
                   "package robots\\*\n"
                   "*.obe model models/*.txt\n"
                   "package robots\\{robots.name}\n"
                   "{robots.voice}.txt data robots.txt\n"
                   "package icons\n"
                   "{left,right}_{08,09}.bmp texture c8 32x32\n"
                   "    cut=sign,{0,32},0 ring:0000ff\n");
    std::string files;
    // Packages come back in order of their names: icons stands last in the list but first here.
    for (const FileLine& line : ReadPackageLists(m_folder.Path())) {
        files += line.package + ' ' + line.name;
        for (const std::string& word : line.source.words) files += ' ' + word;
        files += '\n';
    }
    EXPECT_EQ(files,
              "icons left_08.bmp c8 32x32 of=64x32,0,0 fill:ff0000 disc:00ff00 ring:0000ff\n"
              "icons right_09.bmp c8 32x32 of=64x32,32,0 fill:ff0000 disc:00ff00 ring:0000ff\n"
              "robots\\a a.obe models/a.txt\n"
              "robots\\b b.obe models/b.txt\n"
              "robots\\c co.txt robots.txt\n"
              "robots\\d du.txt robots.txt\n");
}

TEST_F(Disc, ShowsItsModelsInPictures) {
    m_folder.Write("robot", "node body\n    box 90,20,90 ff0000\n    node head at=0,60,0\n        box 30 0000ff\n");
    m_folder.Write("packages/list.txt", "package a\nrobot model robot\n");
    const std::vector<FileLine> lines = ReadPackageLists(m_folder.Path());
    const Results results(m_folder / "results", lines);
    constexpr int kSize = 32;
    const auto draw = [](const std::string& layer) {
        return DrawPicture(kSize, kSize, {0, 0, kSize, kSize}, std::span(&layer, 1), 0);
    };

    const Picture whole = draw("model=a\\robot:size=1"), head = draw("model=a\\robot:size=0.8:node=head");
    // In the whole robot, (16, 26) is in the middle column, ten rows below the centre, where the
    // flat red body lies. The other picture shows the head node alone, so its centre is blue.
    const Colour body = whole.At(16, 26), eyes = head.At(16, 16);
    // Bounds instead of exact colours leave room for shading: ff0000 need not come out as a full 1
    // in red.
    EXPECT_TRUE(body.a == 1 && body.r > 0.3f && body.b < 0.05f);
    EXPECT_TRUE(eyes.a == 1 && eyes.b > 0.3f && eyes.r < 0.05f);
    // The corners lie outside the model and must stay fully transparent.
    EXPECT_EQ(whole.At(1, 1).a, 0);
    EXPECT_EQ(head.At(1, 1).a, 0);
}

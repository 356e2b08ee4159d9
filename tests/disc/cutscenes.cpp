/*
 * Tests how a play written as text becomes a cutscene script, using a tiny set of sources in a
 * temporary folder. The fixture writes the room, models, cast and sounds for each test. Mistake
 * then writes the play with one piece replaced, runs the whole making and hands back the error
 * text. Both tests first make the unaltered play, so a later error comes from the replacement; the
 * second also reads the play file which that call leaves behind.
 */
#include <gtest/gtest.h>

#include "cutscenes/cutsceneFiles.h"
#include "cutscenes/play.h"
#include "temporaryFolder.h"

// Two talk in a room of nine tiles with a pillar in its middle.
constexpr char kPlay[] =
    "room halden_garage\n"
    "anna at=@a to=bert\n"
    "bert at=@b\n"
    "close anna\n"
    "anna: Hello there!\n"
    "meanwhile pause 1\n"
    "bert walks @b+0,0,-250\n"
    "bert: Good bye.\n";

class Cutscenes : public testing::Test {
  protected:
    Cutscenes() {
        m_folder.Write("palette.txt", "");
        m_folder.Write("packages/none.txt", "");
        m_folder.Write("texts/keys.txt", "");
        m_folder.Write("rooms/kits/shared.txt", "pictures\n    grey.bmp  rgb565 8x8 fill:808080\n");
        m_folder.Write("rooms/kits/residential.txt",
                       "tiles\n    floor  top=grey.bmp\n    wall   top=grey.bmp up=1 closed\n");
        // The origin belongs to the bottom left tile, and z falls from row to row. W is second in
        // the third of four rows, hence x=3 z=4 in the errors. A tile is 250 wide: @a+250,0,-250
        // hits the wall, while @b+0,0,-250 lands on floor.
        m_folder.Write("rooms/halden_garage.txt",
                       "tiles\n    .  floor\n    W  wall\n"
                       "map x=2 z=3\n    ...\n    a.b\n    .W.\n    ..P\n"
                       "script\n    PLAYER \"Player\" { at P }\n");
        m_folder.Write("models/people/anna.txt",
                       "node root\n    node head at=0,350,0\n        ball 120\nanim breathe 10\nanim walk 10\n");
        m_folder.Write("models/people/bert.txt", "use anna.txt\n");
        // Only anna has a package, so the script shows CHARACTER both with and without one.
        m_folder.Write("cutscenes/cast.txt", "anna package=LORNA lips=lorna_normal\nbert\n");
        m_folder.Write("cutscenes/packages/sounds.txt",
                       "package cutscenes\\residential\\scene1sfx loose\nair.wav sample adpcm 22050 sine:200\n");
    }

    // What is wrong when a line of the play reads otherwise.
    std::string Mistake(const std::string& line, const std::string& instead) {
        // An empty line is found at 0 and changes nothing, so Mistake("", "") makes the play as it
        // stands. Any other line must occur in kPlay: replace throws std::out_of_range otherwise,
        // which the catch below doesn't take.
        std::string text = kPlay;
        text.replace(text.find(line), line.size(), instead);
        m_folder.Write("cutscenes/residential1.txt", text);
        try {
            MakeCutscenes(m_folder.Path(), m_folder / "disc", m_folder / "results");
        } catch (const std::runtime_error& error) {
            return error.what();
        }
        return "";
    }

    const TemporaryFolder m_folder;
};

TEST_F(Cutscenes, SayWhatIsWrongAndWhere) {
    ASSERT_EQ(Mistake("", ""), "");
    const struct {
        const char *line, *instead, *error;
    } cases[] = {
        {"close anna", "close carl", "residential1.txt:4: there is no 'carl' in this scene"},
        {"close anna", "close anna zoom=2", "residential1.txt:4: 'zoom' means nothing here"},
        {"close anna", "shout", "residential1.txt:4: 'shout' is neither in the cast nor means anything here"},
        {"close anna", "close anna aside=0 far=2", "residential1.txt:4: bert hides anna"},
        {"bert walks @b+0,0,-250", "bert walks @a+250,0,-250",
         "residential1.txt:7: 'wall' stands there, at x=3 z=4"},
        {"bert walks @b+0,0,-250", "bert does a flip", "residential1.txt:7: bert has no move 'a'"},
        {"bert at=@b", "bert at=@a+250,0,-250", "residential1.txt:3: 'wall' stands there, at x=3 z=4"},
        {"bert at=@b", "bert at=@b\ncarl at=@b", "residential1.txt:4: there is no model 'carl'"},
        {"pause 1", "bert event wave", "residential1.txt:6: there is no event 'wave'"},
        {"pause 1", "sound boom", "residential1.txt:6: the disc has no 'boom.wav'"},
    };
    for (const auto& [line, instead, error] : cases) EXPECT_EQ(Mistake(line, instead), error);
}

TEST_F(Cutscenes, BringWhomTheGameDoesNotKnow) {
    ASSERT_EQ(Mistake("", ""), "");
    const std::filesystem::path file = m_folder / "cutscenes/residential1.txt";
    const std::string script = WriteScript(ReadPlay(file));
    EXPECT_NE(script.find("CHARACTER { PACKAGE LORNA MESH \"anna.obe\" NODE 2"), std::string::npos) << script;
    EXPECT_NE(script.find("CHARACTER { MESH \"bert.obe\" NODE 3"), std::string::npos) << script;
    // The name joins the file's stem and the place among the spoken lines: bert speaks second,
    // hence residential1_2.
    const std::vector<PlayLine> lines = SpokenLinesOf(file);
    ASSERT_EQ(lines.size(), 2);
    EXPECT_EQ(lines[1].name + ' ' + lines[1].who + lines[1].sentence, "residential1_2 bertGood bye. ");
}

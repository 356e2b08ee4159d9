/*
 * Measures the sample disc's texts with the game's own font against the room they have on screen.
 * Fits answers for a single line, and CountLines builds on it to wrap a longer text word by word.
 * The tests first wait until the needed packages are loaded, then look the texts up by key or by
 * running number and name the offending one on failure.
 */
#include "gameTest.h"
#include "modes/minigames/minigameTable.h"
#include "overlays/textOverlay.h"
#include "resources/packageManager.h"
#include "resources/shared.h"
#include "resources/stringTable.h"

class TextPlaces : public GameTest {
  protected:
    static bool Fits(const std::u16string& words, float width, uint32_t extStyle = 0) {
        QGM_StringOverlay text(0, 0, words.c_str(), g_font, 1, 1, 1, 1, 0, extStyle);
        // FitInto makes a text smaller when it is too wide, so a scale that is still exactly 1
        // means that it fitted in its own size.
        text.FitInto(width);
        return text.GetInfoIdx(QGM_INFO_SCALE, 0) == 1;
    }

    static std::vector<std::u16string> WordsOf(const std::u16string& text) {
        // Starts with one empty word, so the result has at least one entry even for an empty text.
        // Two spaces in a row give an empty word between them, which counts as a word too.
        std::vector<std::u16string> words(1);
        for (const char16_t letter : text) letter == u' ' ? words.emplace_back() : words.back() += letter;
        return words;
    }

    // Fills lines greedily. If "aa bb" fits and "aa bb cc" does not, the count goes to 2 and "cc"
    // begins the new line. A word that is too wide by itself is still accepted on an empty line,
    // so this count does not reveal it.
    static int CountLines(const std::u16string& text, float width) {
        int lines = 1;
        std::u16string line;
        for (const std::u16string& word : WordsOf(text)) {
            const bool fits = line.empty() || Fits(line + u' ' + word, width);
            lines += !fits;
            line = fits && !line.empty() ? line + u' ' + word : word;
        }
        return lines;
    }
};

// The front end's texts in their own size.
TEST_F(TextPlaces, AreWideEnough) {
    // A row covers a run of neighbours in the string table: 5 texts from STR_OPTIONS_START are
    // that one and the four after it. Strings put in between would shift what is measured.
    const struct {
        const char* firstKey;
        int texts;
        float width;  // in pixels
        uint32_t extStyle = 0;
    } places[] = {
        {"STR_OPTIONS", 1, 96},
        {"STR_OPTIONS_START", 5, 160},
        {"STR_ON", 1, 34},
        {"STR_OFF", 1, 40},
        {"STR_HELP_TEXT_SELECT", 2, 150},
        {"STR_OPTIONS_CHANGE", 1, 150},
        {"STR_CUTSCENE_RESIDENTIAL1", 20, 200},
        {"STR_CHEAT_SHOWALLCHEATS", 15, 250},
        {"STR_ENTERCHEAT", 1, 250, QGM_TEXT_UPPER},
        {"STR_STORYMODE", 11, 400, QGM_TEXT_UPPER},
        {"STR_NEWCHEATS", 1, 400, QGM_TEXT_UPPER},
        {"STR_RESIDENTIAL", 5, 145, QGM_TEXT_UPPER},
        {"STR_BOSSCHALLENGE", 1, 145, QGM_TEXT_UPPER},
        {"STR_TUTORIAL_BASIC", 3, 130, QGM_TEXT_UPPER},
        {"STR_5ROUNDS", 3, 130, QGM_TEXT_UPPER},
        {"STR_STORY_NEWGAME", 6, 180, QGM_TEXT_UPPER},
        {"STR_CHAR_HALDEN", 4, 180, QGM_TEXT_UPPER},
        {"STR_SELECT", 2, 150},
        {"STR_ROBOTCARD_HELP_DP", 1, 150},
        {"STR_ROBOTCARD_HELP_IMAGE", 1, 120},
        {"STR_ROBOTCARD_HELP_ENERGY", 1, 120},
        {"STR_ROBOTCARD_HELP_BONUSDP", 1, 200},
        {"STR_ROBOTCARD_HELP_BONUSBAR", 3, 130},
        {"STR_BEGINCREDITS", 34, 400},
        {"STR_TOLVAR_SHOTSFIRED", 4, 190},
    };
    Start({.disc = SAMPLE_DISC});
    ASSERT_TRUE(RunUntil([] { return g_packageManager->FinishedLoadingNeeded(); }));
    for (const auto& place : places) {
        for (int i = 0; i < place.texts; ++i) {
            EXPECT_TRUE(Fits(g_strings->String(place.firstKey, i), place.width, place.extStyle))
                << place.firstKey << " + " << i;
        }
    }
}

// Anything may be said in a room, behind the letter of who says it.
TEST_F(TextPlaces, ASpeechBubbleHoldsEachText) {
    constexpr float kWidth = 345;
    Start({.disc = SAMPLE_DISC});
    ASSERT_TRUE(RunUntil([] { return g_packageManager->FinishedLoadingNeeded(); }));
    int texts = 0;
    // Walks the table by number until the lookup answers "NO STRING". A colon at index 1 marks a
    // speaker's letter, so those two characters are cut off before measuring; a colon further on
    // belongs to the text.
    for (std::u16string text; (text = g_strings->String(texts)) != u"NO STRING"; ++texts)
        EXPECT_LE(CountLines(text.substr(text.find(u':') == 1 ? 2 : 0), kWidth), 3) << "text " << texts;
    // Without this the test would pass on an empty table, where the loop ends at once.
    EXPECT_GT(texts, 1000);
}

// Who sees a game for the first time has ten seconds.
TEST_F(TextPlaces, MinigamesAreExplainedInFewWords) {
    constexpr size_t kMostWords = 25;
    constexpr float kWidth = 330;
    Start({.disc = SAMPLE_DISC});
    ASSERT_TRUE(RunUntil([] { return g_packageManager->FinishedLoadingNeeded(); }));
    for (const QGM_MinigameVariant& game : g_minigameVariants) {
        const std::u16string description = g_strings->String(game.descriptionKey);
        EXPECT_LE(WordsOf(description).size(), kMostWords) << game.descriptionKey;
        EXPECT_LE(CountLines(description, kWidth), 3) << game.descriptionKey;
        EXPECT_TRUE(Fits(g_strings->String(game.titleKey), 400, QGM_TEXT_UPPER)) << game.titleKey;
        for (const char* key : game.controlKeys) {
            // Games with fewer controls leave null keys in the array.
            if (!key) continue;
            const std::u16string control = g_strings->String(key);
            EXPECT_TRUE(Fits(control, kWidth)) << key;
            EXPECT_TRUE(control.starts_with(u"@(")) << key;
            // The marker @(D) may be replaced by the words for the arrow keys, which take more
            // room. Cutting 4 characters removes just the marker, and the rest must fit behind
            // those words too.
            if (!control.starts_with(u"@(D)")) continue;
            const std::u16string arrowKeys = g_strings->String("STR_BUTTON_ARROWS");
            EXPECT_TRUE(Fits(arrowKeys + control.substr(4), kWidth)) << key;
        }
    }
}

#include "gameTest.h"
#include "overlays/textOverlay.h"
#include "resources/packageManager.h"
#include "resources/shared.h"
#include "resources/stringTable.h"

class TextPlaces : public GameTest {};

// The front end's texts in their own size.
TEST_F(TextPlaces, AreWideEnough) {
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
        {"STR_NOTYET", 3, 480},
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
    };
    Start({.disc = SAMPLE_DISC});
    ASSERT_TRUE(RunUntil([] { return g_packageManager->FinishedLoadingNeeded(); }));
    for (const auto& place : places) {
        for (int i = 0; i < place.texts; ++i) {
            QGM_StringOverlay text(0, 0, g_strings->String(place.firstKey, i), g_font, 1, 1, 1, 1, 0,
                                   place.extStyle);
            text.FitInto(place.width);
            EXPECT_EQ(text.GetInfoIdx(QGM_INFO_SCALE, 0), 1) << place.firstKey << " + " << i;
        }
    }
}

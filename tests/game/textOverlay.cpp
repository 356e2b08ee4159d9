/*
 * Draws text overlays on a running stage and compares whole pictures, so that markers, capitals,
 * box limits, typing, alignment and colours are judged by what reaches the screen. StartStage has
 * to run first, because PictureOf puts the texts into the set it makes. Label and Box allocate a
 * text, PictureOf shows it for some frames and hands back the RGB bytes, and two texts that should
 * look the same must give equal bytes.
 */
#include "overlays/textOverlay.h"

#include "gameTest.h"
#include "overlays/loadingScreen.h"
#include "overlays/overlayManager.h"
#include "resources/packageManager.h"
#include "resources/shared.h"

class TextOverlay : public GameTest {
  protected:
    void StartStage() {
        Start({.disc = SAMPLE_DISC});
        m_stage = g_gameStateStack->PushState<QGM_ResourceGameState>("Stage");
        ASSERT_TRUE(RunUntil([] { return g_packageManager->FinishedLoadingNeeded(); }));
        Frames(30);  // until the loading screen has faded
        m_set = m_stage->m_overlayManager->AddOverlaySet(new QGM_OverlaySet(0, "Texts", 3));
    }

    // Takes over the text. It is deleted so that the next picture does not show it as well; no
    // frame runs between that and the reading, so the bytes still come from the last frame with
    // the text.
    std::vector<uint8_t> PictureOf(QGM_StringOverlay* text, int frames = 2) {
        m_set->AddOverlay(text);
        Frames(frames);
        delete text;
        return HostShownPicture().rgb;
    }
    static QGM_StringOverlay* Label(const std::u16string& text, uint32_t extStyle = 0) {
        return new QGM_StringOverlay(0, 0, text.c_str(), g_font, 1, 1, 1, 1, QGM_STYLE_BLENDED, extStyle);
    }
    static QGM_StringOverlay* Box(const std::u16string& text, uint32_t align = QGM_BOX_LEFT | QGM_BOX_TOP) {
        return new QGM_StringOverlay(0, 0, 440, 400, 0, text.c_str(), g_font, 1, 1, 1, 1, QGM_STYLE_BLENDED, align,
                                     QGM_TEXT_BOX);
    }

    QGM_ResourceGameState* m_stage = nullptr;
    QGM_OverlaySet* m_set = nullptr;
};

TEST_F(TextOverlay, ShowsWhatTheTextSays) {
    StartStage();
    std::u16string words;
    while (words.size() < 250) words += u"word ";
    // The words make 250 letters and "ended" makes 255. With one more, 256, a label shows "String
    // too long", in small letters even under QGM_TEXT_UPPER.
    const std::u16string most = words + u"ended";
    // In the second case the n after the backslash has to stay small, or the escape would be lost
    // in the capitals.
    const struct {
        QGM_StringOverlay *text, *same;
    } cases[] = {
        {Label(most + u"!", QGM_TEXT_UPPER), Label(u"String too long")},
        {Label(u"Press\\nnow", QGM_TEXT_UPPER), Label(u"PRESS\\nNOW")},
        {Label(u"a@(N)b"), Label(u"a@(S)b")},
        {Label(u"a@(Q)b"), Label(u"ab")},
        {Label(u"@(M): go"), Label(u"Start: go")},
        {Box(most), Box(words)},  // a full box ends with a whole word
    };
    for (const auto& c : cases) EXPECT_EQ(PictureOf(c.text), PictureOf(c.same)) << &c - cases;
    EXPECT_EQ(PictureOf(Label(u"a@(1)@(0)b")), PictureOf(Label(u"ab")));
    EXPECT_NE(PictureOf(Label(u"a@(1)b")), PictureOf(Label(u"a@(2)b")));
    EXPECT_NE(PictureOf(Label(u"a@(X)b")), PictureOf(Label(u"a@(N)b")));
    // With 254 letters, one fewer than above, the box still shows its last word.
    EXPECT_NE(PictureOf(Box(most.substr(1))), PictureOf(Box(words.substr(1))));
}

TEST_F(TextOverlay, TypesLetterByLetter) {
    const struct {
        int frames;
        const char16_t* shown;
    } cases[] = {{1, u"ab"},        {2, u"ab@@"},       {3, u"ab@@@(X)"},
                 {5, u"ab@@@(X)c"}, {6, u"ab@@@(X)cd"}, {9, u"ab@@@(X)cd"}};
    StartStage();
    for (const auto& c : cases) {
        QGM_StringOverlay* text = Box(u"ab@@@(X)cd");
        text->StartVidiPrinting(0.001f, 0);
        // The marker @(X) turns up whole at the third frame, not sign by sign, and after the sixth
        // frame nothing more is added.
        EXPECT_EQ(PictureOf(text, c.frames), PictureOf(Box(c.shown))) << c.frames;
    }
}

TEST_F(TextOverlay, AlignsInItsBox) {
    const struct {
        uint32_t align;
        int x, y;  // the side of the screen where the text lies; 0 is the middle
    } cases[] = {{0, 0, 0}, {QGM_BOX_LEFT | QGM_BOX_TOP, -1, -1}, {QGM_BOX_RIGHT | QGM_BOX_BOTTOM, 1, 1}};
    StartStage();
    for (const auto& c : cases) {
        const std::vector<uint8_t> picture = PictureOf(Box(u"Here", c.align));
        int64_t x = 0, y = 0, lit = 0;
        for (int i = 0; i < 512 * 448; ++i) {
            if (picture[size_t(i) * 3] < 60) continue;
            ++lit;
            x += i % 512;
            y += i / 512;
        }
        ASSERT_GT(lit, 50);
        // The mean place of the lit pixels stands for the text. The box is 440 by 400 around the
        // middle (256, 224), so its left edge is at 36 and its top at 24; a short word there must
        // have its mean within 36 to 96 across and 19 to 59 down.
        EXPECT_NEAR(double(x) / double(lit), 256 + c.x * 190, 30) << c.align;
        EXPECT_NEAR(double(y) / double(lit), 224 + c.y * 185, 20) << c.align;
    }
}

TEST_F(TextOverlay, CanBeReadOnPlatesAndOnLightGround) {
    StartStage();
    const auto draw = [this](float greenAndBlue, uint32_t extStyle) {
        QGM_StringOverlay* text = Label(u"Chosen", extStyle);
        // Red stays at 1, so 1 for the other two gives white letters and 0 gives red ones.
        text->SetInfo(QGM_INFO_COLOUR, 1, greenAndBlue, greenAndBlue, 1);
        return PictureOf(text);
    };
    EXPECT_NE(draw(1, QGM_TEXT_PLATE), draw(1, 0));
    EXPECT_EQ(draw(0, QGM_TEXT_PLATE), draw(0, 0));

    // On light ground white letters are dark, but neither red ones nor those on a plate.
    EXPECT_GT(std::ranges::max(draw(1, 0)), 200);
    // The maximum runs over the bytes of the whole picture, so no channel of any pixel may reach
    // 140.
    EXPECT_LT(std::ranges::max(draw(1, QGM_TEXT_INK)), 140);
    EXPECT_EQ(draw(0, QGM_TEXT_INK), draw(0, 0));
    EXPECT_EQ(draw(1, QGM_TEXT_INK | QGM_TEXT_PLATE), draw(1, QGM_TEXT_PLATE));
}

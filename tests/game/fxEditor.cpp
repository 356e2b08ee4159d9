// The tools that change definitions of effects and faces.
#include <cmath>

#include "bGui/gui.h"
#include "bKernel/log.h"
#include "debug/gui.h"
#include "effects/fxManager.h"
#include "modes/tools/fxEditorGameState.h"
#include "modes/tools/lipSyncEditor.h"
#include "resources/actorResource.h"
#include "sound/speechManager.h"
#include "toolTest.h"

// Whatever an editor lists comes back as it was, so that no row of a table is missing or of the wrong kind.
TEST_F(Tools, PrintedDefinitionsReadAsTheyWere) {
    StartTool<QGM_FxEditorGameState>();
    int printed = 0;
    for (const _QGM_Fx& fx : g_fxData->m_effects) {
        if (fx.nameCRC == NameCRC{} || fx.type == QGM_FX_RUMBLE) continue;
        const std::string text = PrintFx(fx);
        SCOPED_TRACE(fx.name + text);
        QGM_ParserFx parser(text, "printed");
        _QGM_Fx read;
        ASSERT_TRUE(parser.ReadDefinition(&read));
        EXPECT_STREQ(read.name, fx.name);
        EXPECT_EQ(read.type, fx.type);
        for (int i = 0; i < kFxParameters; ++i) {
            // The loop doesn't know a parameter's kind. A known texture name must come back
            // exactly, while numbers may differ by 0.0005, the rounding of three decimals, and a
            // little more for the float.
            if (FindTextureName(fx.Name(i)))
                EXPECT_EQ(read.Name(i), fx.Name(i)) << "value " << i;
            else
                EXPECT_NEAR(read.Number(i), fx.Number(i), 0.00051) << "value " << i;
        }
        ++printed;
    }
    // Without this, an empty table would pass with nothing compared.
    EXPECT_GT(printed, 60);
}

// ---- Effects

class FxEditor : public Tools {
  protected:
    // The pointer leads into the table of g_fxData, so tests can read through it what the pad has
    // changed. The name must exist there, since the result is dereferenced at once.
    _QGM_Fx* Edit(const char* name, const HostOptions& options = {.disc = SAMPLE_DISC}) {
        m_state = StartTool<QGM_FxEditorGameState>(options);
        _QGM_Fx* const fx = g_fxData->FindEffect(name);
        m_state->m_fxEditor.Select(*fx);
        m_state->m_fxEditor.m_editMode = true;
        return fx;
    }

    QGM_FxEditorGameState* m_state = nullptr;
};

// Except lights, which need a model beside them. What only shows when it moves is moved.
TEST_F(FxEditor, NewEffectsShowSomethingAtOnce) {
    m_state = StartTool<QGM_FxEditorGameState>();
    m_state->m_fxEditor.m_tracking = true;
    Frames(60);  // the loading screen fades
    // Taken before the first effect is made, so that it shows the empty scene to compare with.
    const std::vector<uint8_t> ground = HostShownPicture().rgb;
    const auto isSeen = [&] {
        constexpr int kClearly = 20, kBytes = 500;
        const std::vector<uint8_t> picture = HostShownPicture().rgb;
        int changed = 0;
        // Colour bytes are counted, not pixels: more than 500 of them is what about 167 pixels
        // give if all three channels change.
        for (size_t i = 0; i < picture.size(); ++i) changed += std::abs(picture[i] - ground[i]) > kClearly;
        return changed > kBytes;
    };
    for (int type = 0; type < QGM_FX_COUNT; ++type) {
        // Types without a make function can't be created.
        if (!g_fxTypes[type].make || type == QGM_FX_LIGHTSOURCE) continue;
        ASSERT_TRUE(m_state->m_fxEditor.NewEffect(type));
        EXPECT_TRUE(RunUntil(isSeen, 90)) << g_fxTypes[type].name;
    }
}

TEST_F(FxEditor, ChangesWhatThePadSays) {
    const _QGM_Fx& smoke = *Edit("wheelsmoke");  // SMOKE 24 "smoke.bmp" 0.9 0.4 ...
    // The age tells a change taken over by the running effect from a restart: it goes on growing
    // in the first case and falls back to zero in the second.
    const auto secondsShown = [&] { return m_state->m_fxManager->m_effects[0]->m_age; };

    // Two steps lead from value 0, the 24, to value 2, the 0.9.
    for (int i = 0; i < 2; ++i) Hold("down", 1);
    // Ten to the right add 0.1, so 0.01 each. With L held, two to the left take off 0.2, so 0.1
    // each. With X held, the value stays and the effect just runs on.
    Hold("right", 10);
    EXPECT_NEAR(smoke.Number(2), 1.0f, 0.001f);
    Hold("left l", 2);
    EXPECT_NEAR(smoke.Number(2), 0.8f, 0.001f);
    Hold("x right", 20);
    EXPECT_NEAR(smoke.Number(2), 0.8f, 0.001f);
    EXPECT_GT(secondsShown(), 0.4f) << "it takes these as it runs";

    Press("b");
    EXPECT_EQ(smoke.Number(2), 0);
    const NameCRC picture = smoke.Name(1);
    Hold("up", 1);
    // On a texture, R moves to another known picture and L back again. Unlike a number, a new
    // picture starts the effect afresh.
    Press("r");
    EXPECT_NE(smoke.Name(1), picture);
    EXPECT_TRUE(FindTextureName(smoke.Name(1)));
    EXPECT_LT(secondsShown(), 0.1f) << "it has its picture from the start";
    Press("l");
    EXPECT_EQ(smoke.Name(1), picture);
    for (int i = 0; i < 2; ++i) Hold("up", 1);  // from the first value to the last
    Press("l");
    EXPECT_EQ(smoke.Integer(29), 1);
}

TEST_F(FxEditor, SavesIntoItsFolderOnly) {
    const TemporaryFolder host;
    _QGM_Fx& smoke = *Edit("wheelsmoke", {.disc = SAMPLE_DISC, .host = host / "tools"});
    QGM_FxEditor& editor = m_state->m_fxEditor;
    _QGM_Fx strange = smoke;
    // Separators of both kinds and steps to the parent folder must still give one plain file name.
    std::strcpy(strange.name, "..\\..\\x/../y");
    for (const _QGM_Fx* fx : {&smoke, &strange}) EXPECT_TRUE(QGM_FxSaver().Save(fx));
    const std::filesystem::path effects = host / "tools/effects";
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(effects), {}), 2);
    // The four entries are tools, effects and the two files; a fifth would mean that the strange
    // name had created something elsewhere under the host folder.
    EXPECT_EQ(std::distance(std::filesystem::recursive_directory_iterator(host.Path()), {}), 4);

    // The text of a definition gives textures by name, so an effect with an unknown one can't be
    // written and the save has to report failure.
    smoke.Set(1, NameCRC{12345});  // a texture without a known name
    EXPECT_FALSE(editor.SaveEffect());
    // Goes on until NewEffect refuses, so the save and the frames after it run with as many
    // effects as the editor lets be made.
    while (editor.NewEffect(QGM_FX_SMOKE)) {
    }
    EXPECT_TRUE(editor.SaveEffect());
    Frames(2);
}

TEST_F(FxEditor, OpeningTheMenusLeavesTheViewAsItIs) {
    m_state = StartTool<QGM_FxEditorGameState>();
    g_gui->SwitchOn();
    const float distance = m_state->m_pivotCamera.distance;
    // The stick is held for 30 frames before Start is added, so a camera that still followed it
    // would have moved long before the menu opened.
    HostHoldPad(0, "cstick=0,-1");
    Frames(30);
    HostHoldPad(0, "cstick=0,-1 start");
    Frames(3);
    EXPECT_TRUE(bgIsEntered());
    EXPECT_EQ(m_state->m_pivotCamera.distance, distance);
}

TEST_F(FxEditor, SaysThatNothingWasSavedWithoutAFolder) {
    Edit("wheelsmoke");
    EXPECT_FALSE(m_state->m_fxEditor.SaveEffect());
}

// ---- Faces

TEST_F(Tools, ALineIsSpokenWithTheChangedFace) {
    const TemporaryFolder host;
    auto* editor = StartTool<QGM_LipSyncEditor>({.disc = SAMPLE_DISC, .host = host.Path()});
    const _QGM_Fx& definition = *g_fxData->FindEffect("halden_normal");
    editor->Edit(definition);
    editor->Activate();
    const auto face = [&] {
        return static_cast<QGM_ActorResource*>(*editor->m_resourceLists[QGM_RESOURCE_ACTOR].begin());
    };
    // The controllers of the face are read further down, so the actor has to be loaded first.
    ASSERT_TRUE(RunUntil([&] { return face()->m_loaded; }));

    // Index of the first rotation value of controller 1; it is compared with rotation[0] of that
    // controller below.
    const int jaw = LipSyncParameter(1) + 1;
    const float before = definition.Number(jaw);
    Press(QGM_BUTTON_Y);
    Press("dralla");  // the jaw's first value, two steps down
    EXPECT_NEAR(editor->m_lipSync.Number(jaw), before - 0.2f, 0.001f);
    // The editor changes its own copy in m_lipSync, and the definition in the table keeps its
    // value.
    EXPECT_EQ(definition.Number(jaw), before);
    Press(QGM_BUTTON_X);
    const _TBLipSyncController& moved = face()->m_lipSyncControllers[1];
    // The rotation is compared only once the controller is in use, that is when the spoken line
    // has reached the jaw.
    EXPECT_TRUE(RunUntil([&] { return moved.useCount > 0; }, 60));
    EXPECT_NEAR(moved.rotation[0], before - 0.2f, 0.001f);

    EXPECT_TRUE(editor->SaveLipSync());
    // One press more than there are characters: from character 0 the round comes back to 0 and
    // goes on to 1.
    for (int i = 0; i <= kLipSyncCharacters; ++i) Press(QGM_BUTTON_R);  // once round, while he speaks
    EXPECT_EQ(editor->m_lipSync.Integer(0), 1);
}

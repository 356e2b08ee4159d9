/*
 * Checks effects from the script text to the running instance. The first tests feed parsers
 * directly and count the logged lines as mistakes. Those of the Effects fixture load a script as a
 * package, start its effects by name through the manager of a game state and count the occupied
 * slots after a number of frames. The last two deal with the places that effects are given, first
 * fixed or tracked vectors, then an actor that is loaded and unloaded while its effects run.
 */
#include "effects.h"

#include "bInput/pad.h"
#include "core/scriptSection.h"
#include "engine/logOf.h"
#include "progress/gameData.h"
#include "resources/actorResource.h"
#include "resources/packageManager.h"
#include "resources/resourceManager.h"
#include "resources/stringTable.h"

// ---- Scripts

namespace {

int CountLines(const std::string& log) { return int(std::ranges::count(log, '\n')); }

struct Lamp {
    int kind = 0;
    float power = 0, colour[3] = {};
    std::string name;
};

}  // namespace

TEST(ScriptSections, FillARecordByKeywords) {
    constexpr const char* kKeywords[] = {"{", "}", "KIND", "POWER", "COLOUR", "NAME", "OTHER"};
    constexpr _QGM_EnumDef kKinds[] = {{"ROUND", 4}};
    // The numbers are indices into kKeywords, so 2 is KIND and 5 is NAME. OTHER, at 6, is a known
    // word without a field and has to be refused.
    const QGM_ScriptField<Lamp> fields[] = {
        {2, &Lamp::kind}, {3, &Lamp::power}, {4, &Lamp::colour}, {5, &Lamp::name}};
    // The other failures are a field without its value and texts that end inside the braces. There
    // the NEXT that is added to each text turns up where a number or the closing brace is due.
    const struct {
        const char* text;
        int filled;
    } cases[] = {{"{ NAME \"a\" KIND ROUND|1 COLOUR 1 0.5 2 POWER 3 }", 1},
                 {"{ NAME a OTHER 3 }", 0},
                 {"{ POWER KIND 4 }", 0},
                 {"{ COLOUR 1 2", 0},
                 {"{ KIND ROUND", 0}};
    for (const auto& c : cases) {
        QGM_Parser parser;
        const std::string text = std::string(c.text) + "\n NEXT";
        parser.Init(kKeywords, kKinds, text, "lamps");
        Lamp lamp;
        const std::string log = LogOf([&] {
            ASSERT_TRUE(OpenSection(parser));
            EXPECT_EQ(ReadSection(parser, fields, lamp), c.filled) << c.text;
        });
        // The negation gives 1 for a section that fails and 0 for one that is read, so a failure
        // logs exactly one line.
        EXPECT_EQ(CountLines(log), !c.filled) << log;
        if (!c.filled) continue;
        // ROUND is worth 4, and 4 | 1 = 5.
        EXPECT_EQ(lamp.kind, 5);
        EXPECT_EQ(lamp.power, 3);
        EXPECT_EQ(lamp.colour[1], 0.5f);
        EXPECT_EQ(lamp.name, "a");
        // The parser has to stop right behind the closing brace, or whatever follows a section
        // would be lost.
        EXPECT_TRUE(parser.GetNextToken("NEXT"));
    }
}

TEST(EffectScripts, ReadOnBehindAMistake) {
    // A definition with an unknown type or no opening brace is dropped, and reading goes on with
    // the next name. If only the end of one is wrong, such as a missing closing brace, what was
    // read up to there still counts: "a" and "b" both appear, with one mistake.
    const struct {
        const char* text;
        const char* names;  // of what is defined
        int mistakes;
    } cases[] = {
        {"\"a\" { SMOKE 1 2.5 \"x\" } \"b\" { GEOSPHERE }", "ab", 0},
        {"oops \"a\" { SMOKE }", "a", 1},
        {"\"a\" SMOKE 1 } \"b\" { RAIN }", "b", 1},
        {"\"a\" { SMOK 1 } \"b\" { RAIN }", "b", 1},
        {"\"a\" { SMOKE 1 oops \"tex\" 2 } \"b\" { RAIN }", "ab", 1},
        {"\"a\" { SMOKE \"tex\" \"b\" { RAIN }", "ab", 1},
        {"{ SMOKE \"tex\" } \"b\" { RAIN }", "b", 1},
        {"\"a\" { SMOKE 1", "a", 1},
        {"\"a\"", "", 1},
        {"", "", 0},
    };
    for (const auto& c : cases) {
        std::string names;
        const std::string log = LogOf([&] {
            QGM_ParserFx parser(c.text, "test.fxs");
            // Names are single letters, so the joined string shows both which definitions came out
            // and in what order.
            for (_QGM_Fx fx; parser.ReadDefinition(&fx);) names += fx.name;
        });
        EXPECT_EQ(names, c.names) << c.text;
        EXPECT_EQ(CountLines(log), c.mistakes) << c.text << log;
    }
}

TEST(EffectScripts, NumbersCountAsWhatTheyAreWorth) {
    QGM_ParserFx parser("\"a_name_that_is_longer_than_any_record\" { FIRE 2 20.0 -3 0.5 FIRE|64 99999999999 0 }",
                        "");
    _QGM_Fx fx;
    ASSERT_TRUE(parser.ReadDefinition(&fx));
    // Names are cut to 31 characters, and the CRC is that of the cut name. Looking up the CRC of
    // the full name would miss the record.
    EXPECT_STREQ(fx.name, "a_name_that_is_longer_than_any_");
    EXPECT_EQ(fx.nameCRC, bkStringCRC(fx.name));
    EXPECT_EQ(fx.type, QGM_FX_FIRE);
    const float expected[] = {2, 20, -3, 0.5f, 76};
    for (int i = 0; i < 5; ++i) {
        EXPECT_EQ(fx.Number(i), expected[i]) << i;
        EXPECT_EQ(fx.Integer(i), int(expected[i])) << i;
    }
    // Count keeps a parameter within the given limits: 99999999999 becomes 512 and -3 becomes 1.
    EXPECT_EQ(fx.Count(5, 0, 512), 512);
    EXPECT_EQ(fx.Count(2, 1, 512), 1);
    // Parameters are kept as raw words, so any bits may turn up: infinity, two NaNs, the largest
    // float and minus zero. Number has to return something finite for each. A NaN would fail the
    // check too, as it compares false with everything.
    for (const uint32_t word : {0x7F800000u, 0x7FC00000u, 0xFFFFFFFFu, 0x7F7FFFFFu, 0x80000000u}) {
        fx.parameters[0] = word;
        EXPECT_LE(std::abs(fx.Number(0)), 1e9f) << word;
    }
}

// ---- The manager

constexpr char kPuffs[] =
    "\"puff\" { SMOKE 4 \"t.bmp\" 0.5 0 0.1 1 1.0 } \"flash\" { SCREENFLASH 1 1 1 1 0.1 1 1 1 1 0.1 } "
    "\"set\" { LIPSYNC }";

TEST_F(Effects, LiveForTheirTime) {
    StartWith(kPuffs);
    // An unknown name gives null, and so does "set", whose LIPSYNC type is no effect that the
    // manager can start.
    EXPECT_EQ(m_effects->StartEffect("nothing", nullptr, 1, 0), nullptr);
    EXPECT_EQ(m_effects->StartEffect("set", nullptr, 1, 0), nullptr);
    m_effects->StartEffect("puff", nullptr, 0.5f, 0);
    m_effects->StartEffect("flash", nullptr, 100, 0);
    // This pointer may be used after hundreds of frames only because the effect has no end of its
    // own; the others disappear as soon as they are done.
    QGM_FxInstance* endless = m_effects->StartEffect("puff", nullptr, kUntilStopped, 0);
    Frames(20);
    EXPECT_EQ(Running(), 2);  // the flash ends by itself
    Frames(20);
    EXPECT_EQ(Running(), 2);  // the last puffs still fade
    Frames(40);
    EXPECT_EQ(Running(), 1);
    Frames(600);
    EXPECT_EQ(Running(), 1);
    m_effects->StopEffect(endless);
    EXPECT_EQ(Running(), 0);

    for (int i = 0; i < 64; ++i) EXPECT_TRUE(m_effects->StartEffect("puff", nullptr, 1, 0));
    // There are 64 slots. With all of them taken, a further start returns null instead of pushing
    // out an older effect.
    EXPECT_EQ(m_effects->StartEffect("puff", nullptr, 1, 0), nullptr);
    m_effects->StopEffect("puff");
    EXPECT_EQ(m_effects->m_effects[63], nullptr);
    m_effects->StopAllEffectsOfType(QGM_FX_SMOKE);
    EXPECT_EQ(Running(), 0);
}

TEST_F(Effects, WaitWhileTheirDefinitionIsAway) {
    StartWith(kPuffs);
    QGM_FxInstance* effect = m_effects->StartEffect("puff", nullptr, kUntilStopped, 0);
    Frames(3);
    const float age = effect->m_age;
    // This has to be a copy, since clearing the script's effects wipes the record that FindEffect
    // points to.
    const _QGM_Fx definition = *g_fxData->FindEffect("puff");
    // Another definition then takes a free slot, so that an effect which had kept only the slot
    // and not the name would go on as a fire. Until its own definition is back, its age has to
    // stand still.
    g_fxData->ClearScriptFx(definition.scriptCRC);
    *g_fxData->FindFreeEffectSlot() = {.name = "other", .nameCRC = bkStringCRC("other"), .type = QGM_FX_FIRE};
    Frames(3);
    EXPECT_EQ(effect->m_age, age);
    *g_fxData->FindFreeEffectSlot() = definition;
    Frames(3);
    EXPECT_GT(effect->m_age, age);
}

TEST_F(Effects, ShakeThePadUnlessThePlayerDoesNotWantIt) {
    // "puff" is here because StartWith waits for that name. It also serves as the effect that is
    // no rumble and is therefore refused.
    StartWith("\"puff\" { SMOKE } \"shake\" { RUMBLE 32767 200 0 100 0 SMOOTH }");
    const auto shakes = [] { return padInfo[0].motorPeriod > 0; };
    EXPECT_FALSE(m_effects->StartRumbleEffect("puff", 0));
    g_gameSave.m_options.m_rumble = 0;
    EXPECT_FALSE(m_effects->StartRumbleEffect("shake", 0));
    g_gameSave.m_options.m_rumble = 1;
    EXPECT_TRUE(m_effects->StartRumbleEffect("shake", 0));
    EXPECT_TRUE(RunUntil(shakes, 5));
    EXPECT_EQ(Running(), 0) << "the pad goes on by itself";
    Frames(5);
    EXPECT_TRUE(shakes());
    Frames(10);
    EXPECT_FALSE(shakes());
}

// Whatever a script holds, an effect of it starts, is drawn and ends.
TEST_F(Effects, SurviveAnyNumbers) {
    // The script begins with kPuffs because StartWith waits for "puff".
    std::string script = kPuffs;
    std::vector<std::string> names;
    for (const QGM_FxType& type : std::span(g_fxTypes, QGM_FX_COUNT)) {
        // Types without a make function can't be started, so they would fail the check below.
        if (!type.make) continue;
        for (const char* value : {"0", "-1", "1", "9999999999", "-9999999999", "0.00001", "\"glow.bmp\""}) {
            names.push_back(std::string(type.word) + value);
            // The value "glow.bmp" brings its own quotes, which would end the quoted name too
            // early.
            std::erase(names.back(), '"');
            script += '"' + names.back() + "\" { " + type.word;
            for (int i = 0; i < kFxParameters; ++i) script += std::string(" ") + value;
            script += " }\n";
        }
    }
    StartWith(script);
    constexpr float kPoint[4] = {0, 0, 500, 1};
    for (const std::string& name : names) {
        SCOPED_TRACE(name);
        // The first effect has a place and runs out within the five frames, as 0.05 seconds are
        // three. The second has neither place nor end and is there to be stopped while it runs.
        ASSERT_TRUE(
            m_effects->StartEffect(name.c_str(), std::make_unique<QGM_VectorTransformInfo>(kPoint), 0.05f, 0));
        m_effects->StartEffect(name.c_str(), nullptr, kUntilStopped, 0);
        Frames(5);
        m_effects->StopAllEffects();
    }
}

// ---- Places

TEST(Places, OfVectors) {
    const float position[4] = {10, 2, 3, 7}, turn[4] = {0, 0, 0, 1}, scale[4] = {2, 2, 2, 1};
    float out[4], matrix[4][4];
    QGM_VectorTransformInfo fixed(position, turn, scale);
    EXPECT_TRUE(fixed.GetPosition(out));
    // The fourth component is set to 1 whatever came in, here 7.
    EXPECT_EQ(out[3], 1);
    EXPECT_TRUE(fixed.GetMatrix(matrix));
    EXPECT_EQ(matrix[1][1], 2);
    EXPECT_EQ(matrix[3][0], 10);

    QGM_TrackingVectorTransformInfo tracking(&position, nullptr, nullptr);
    EXPECT_TRUE(tracking.GetScale(out));
    // Without a scale to track, GetScale gives 0, yet the matrix is built with 1. Taking the one
    // for the other would shrink the effect to nothing.
    EXPECT_EQ(out[0], 0);
    EXPECT_TRUE(tracking.GetMatrix(matrix));
    EXPECT_EQ(matrix[1][1], 1);
}

TEST_F(Effects, FollowAnActorThatComesAndGoes) {
    Start({.disc = SAMPLE_DISC});
    ASSERT_TRUE(RunUntil([] { return g_strings->m_loaded && g_fxData->FindEffect("wheelsmoke"); }));
    m_state = g_gameStateStack->PushState<QGM_ResourceGameState>("Effects");
    m_effects = m_state->m_fxManager.get();
    auto* robot = g_resourceManager->AddResource(
        new QGM_ActorResource(bkStringCRC("robots\\garno"), "garno.obe", "idle", QGM_ACTOR_DRAWN));
    const auto start = [&](NameCRC node) {
        return m_effects->StartEffect("wheelsmoke", std::make_unique<QGM_ActorTransformInfo>(robot, node),
                                      kUntilStopped, 0);
    };
    QGM_FxInstance* effect = start(bkStringCRC("head"));
    QGM_FxInstance* anywhere = start({});
    Frames(3);
    // The actor isn't loaded yet, so there is no place, but the effect has to stay alive and wait
    // for one.
    EXPECT_EQ(effect->Place(), nullptr);

    for (int round = 0; round < 2; ++round) {
        g_packageManager->SetPackagePriority("robots\\garno", QGM_PRIORITY_NEEDED);
        ASSERT_TRUE(RunUntil([&] { return robot->m_loaded; }));
        // The actor stands at 100 in the first round and at 200 in the second, so a place kept
        // from the first would be noticed.
        robot->m_nextPosition[0] = 100.f * float(round + 1);
        Frames(3);
        ASSERT_TRUE(effect->Place() && anywhere->Place());
        EXPECT_NEAR(effect->Place()->position[0], robot->m_position[0], 20);
        EXPECT_GT(effect->Place()->position[1], 100);
        g_packageManager->SetPackagePriority("robots\\garno", QGM_PRIORITY_NOTNEEDED, 1);
        ASSERT_TRUE(RunUntil([&] { return !robot->m_loaded; }));
        EXPECT_NEAR(effect->Place()->position[0], robot->m_position[0], 20) << "it stays where it was";
    }
    g_resourceManager->RemoveResource(robot);
    // Both effects were to run until stopped, so it is the removal of their actor that ends them.
    EXPECT_EQ(Running(), 0);
}

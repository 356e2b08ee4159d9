// Shows every effect of the disc as the game does and saves it at several moments:
//     effect_sheet FOLDER [lit] [slow] [paused] [near] [inside] [NAME...]
// Each picture has the effect's name. The log tells what the effect costs, in shares of a 60th of a second.
#include <algorithm>
#include <chrono>
#include <cmath>
#include <cstdio>
#include <set>
#include <string>

#include "app/mainLoop.h"
#include "bDisplay/texture.h"
#include "bKernel/kernel.h"
#include "cameras/pivotCamera.h"
#include "console/host.h"
#include "core/displaySettings.h"
#include "core/frameInfo.h"
#include "debug/debugDisplay.h"
#include "effects/fxDrawing.h"
#include "effects/fxManager.h"
#include "effects/fxValues.h"
#include "effects/light.h"
#include "resources/actorResource.h"
#include "resources/packageManager.h"
#include "resources/resourceManager.h"
#include "resources/stringTable.h"
#include "sheet/sheet.h"
#include "states/gameStateStack.h"
#include "states/resourceGameState.h"

namespace {

// Runs the game's own loop with one state pushed on it, in which a floor, Garno and a single
// effect are drawn. main waits until the strings and then the robot have loaded, and calls Show
// for each wanted effect. Show first times the scene with all effects stopped, then has
// Scene::Start place and start the effect, and runs on from moment to moment, adding the picture
// on the screen to a Sheet. The scene's timer begins again at each start, so an effect on Garno
// meets him on the same path every time.
constexpr float kMoments[] = {0.1f, 0.4f, 1, 2};  // seconds
constexpr int kColumns = 2;

// Where the game starts an effect. Those that aren't here sit at a point above the floor, or on the screen.
constexpr struct {
    const char* effect;
    const char* node;  // of Garno, who rolls about; NULL: all of them
} kNodes[] = {
    {"wheelsmoke", "wheel"},  {"fisttrail", "lefthand"},  {"jetflame", "body"},    {"sparkball", "lefthand"},
    {"debris", "lefthand"},   {"shield", "body"},         {"muzzlelight", "head"}, {"easyscorch", "wheel"},
    {"omrahrobot2", "body"},  {"impact1", "root"},        {"hitfloor", "whole"},   {"hitfloorheavy", "whole"},
    {"waterjet", "lefthand"}, {"watercannon", "body"},    {"shock", "root"},       {"scrap", "root"},
    {"coins", "root"},        {"sparklight", "lefthand"}, {"firejet", "lefthand"}, {"firebreath", "body"},
    {"blaze", "root"},        {"drench", "root"},         {"fumes", "root"},       {"sparkle", nullptr}};

// Options and effect names share this one set. It must be filled before the Scene is made, whose
// constructor picks the camera's distance from it.
std::set<std::string> g_wishes;
bool Wants(const char* option) { return g_wishes.contains(option); }

class Scene : public QGM_ResourceGameState {
  public:
    Scene() : QGM_ResourceGameState("Sheet") {
        g_displaySettings.SetupCameraInstance(&m_camera);
        m_camera.SetInfo(0, 200, 0, 0.35f, 0.6f, 0, 25, 0);
        // "inside" wins over "near" if both are given.
        m_camera.SetDistance(Wants("inside") ? 60 : Wants("near") ? 600 : 1300, 10, 5000);
        m_camera.Activate();
        std::copy_n(std::begin({60.f, 66.f, 74.f}), 3, m_clearColour);
        constexpr float kDirection[4] = {1, 1, 1, 1};
        QGM_LightSource* light = m_lightManager->AddLightSource(new QGM_LightSource(0));
        light->SetAsDirectional(kDirection);
        light->SetColour(117, 127, 127);
        light->Enable();
        m_robot = g_resourceManager->AddResource(
            new QGM_ActorResource(bkStringCRC("robots\\garno"), "garno.obe", "idle",
                                  QGM_ACTOR_ANIMATED | QGM_ACTOR_DRAWN | QGM_ACTOR_UPDATED | QGM_ACTOR_LIT));
    }

    // The constructor only registers the robot. Its package is asked for here, and main runs
    // pictures until m_loaded is set.
    int Activate() override {
        QGM_ResourceGameState::Activate();
        g_packageManager->SetPackagePriority("robots\\garno", QGM_PRIORITY_NEEDED);
        return 1;
    }

    void Update() override {
        m_camera.Update(1);
        if (m_rolls) {
            // A figure of eight around the middle: z swings twice while x swings once, and the
            // whole path takes pi seconds. At a timer of pi/4 he is at x = 350, z = 0. The
            // position is set before the base class updates, so that this update already works
            // with it.
            m_robot->m_nextPosition[0] = 350 * std::sin(2 * m_timer);
            m_robot->m_nextPosition[2] = 150 * std::sin(4 * m_timer);
        }
        QGM_ResourceGameState::Update();
    }

    void Draw() override {
        DrawFloor();
        // Set after DrawFloor, which draws with lighting off. It holds for what the base class
        // draws next.
        bdSetRenderState(BRENDERSTATE_LIGHTING, Wants("lit"));
        QGM_ResourceGameState::Draw();
    }

    void DrawAll() override {
        QGM_ResourceGameState::DrawAll();
        g_debug.ScreenPrint(-240, 205, m_label.c_str(), 120, 120, 120, nullptr);
    }

    // Chooses one of three places. "wheelsmoke" is in kNodes with a node, so it follows Garno's
    // wheel; "sparkle" is there with NULL and gets all his nodes; a name that isn't there gets the
    // fixed point, and Garno stands still in the middle.
    QGM_FxInstance* Start(const _QGM_Fx& fx) {
        const auto node =
            std::ranges::find_if(kNodes, [&](const auto& row) { return std::string(row.effect) == fx.name; });
        m_rolls = node != std::end(kNodes);
        // Takes him back from wherever the last effect left him; without m_rolls, Update no longer
        // touches the position.
        std::fill_n(m_robot->m_nextPosition, 3, 0);
        m_timer = 0;
        std::unique_ptr<QGM_TransformInfo> where;
        constexpr float kPoint[4] = {0, 120, -150, 1};
        if (m_rolls && !node->node)
            where = std::make_unique<QGM_ActorNodesTransformInfo>(m_robot);
        else if (m_rolls)
            where = std::make_unique<QGM_ActorTransformInfo>(m_robot, bkStringCRC(node->node));
        else
            where = std::make_unique<QGM_VectorTransformInfo>(kPoint);
        m_label = std::string(fx.name) + "   " + g_fxTypes[fx.type].word;
        return m_fxManager->StartEffect(fx.name, std::move(where), kUntilStopped, 0);
    }

    QGM_ActorResource* m_robot;
    std::string m_label;

  private:
    static void DrawFloor() {
        constexpr int kHalf = 8;
        const QGM_RenderStates states({{BRENDERSTATE_LIGHTING, 0}, {BRENDERSTATE_DEPTHWRITE, 1}});
        bdSetTexture(0, nullptr);
        bdSetProjectionMode(BPROJECTION_PERSPECTIVE, 0);
        bdSetIdentityObjectMatrix();
        QGM_FxQuadBatch tiles;
        for (int x = -kHalf; x < kHalf; ++x) {
            for (int z = -kHalf; z < kHalf; ++z) {
                // Makes the chequered pattern. The lowest bit also tells odd from even below zero:
                // -8 + -7 = -15 is odd and gives 80.
                const uint8_t shade = (x + z) & 1 ? 80 : 92;
                _TBPrimVertex* corner = tiles.Next();
                // Zigzag order, so that the first three and the last three corners each form a
                // triangle. y isn't named and is therefore 0, the height of the floor.
                for (const auto& [dx, dz] : {std::pair{0, 0}, {0, 1}, {1, 0}, {1, 1}})
                    *corner++ = {.x = (x + dx) * kFxUnit,
                                 .z = (z + dz) * kFxUnit,
                                 .r = shade,
                                 .g = shade,
                                 .b = shade,
                                 .a = 128};
                tiles.Keep();
            }
        }
    }

    CBPivotCamera m_camera;
    bool m_rolls = false;
};

// ---- Pictures

using Clock = std::chrono::steady_clock;
double SixtiethsSince(Clock::time_point start) {
    return std::chrono::duration<double>(Clock::now() - start).count() * 60;
}

// Runs the game and returns what most pictures took, in 60ths of a second.
double Run(float seconds) {
    // One entry for each picture. The loop runs at least once, so there is a middle entry even for
    // a time of 0.
    std::vector<double> taken;
    do {
        const auto start = Clock::now();
        mainFrame();
        taken.push_back(SixtiethsSince(start));
    } while (float(taken.size()) < seconds * 60);
    // The middle one of the sorted times, so that a few slow pictures, as when something loads,
    // don't count. Of 30 times it is the one at index 15.
    std::ranges::sort(taken);
    return taken[taken.size() / 2];
}

void Show(Scene& scene, const _QGM_Fx& fx, const std::string& folder) {
    constexpr float kMeasured = 0.5f;
    // The last effect must be gone before the time without effects is taken, or its cost would be
    // subtracted from this one's.
    scene.m_fxManager->StopAllEffects();
    const double without = Run(kMeasured);
    const auto start = Clock::now();
    QGM_FxInstance* const effect = scene.Start(fx);
    const double starting = SixtiethsSince(start);
    // Leaves before there is a sheet, so no file is written for this effect.
    if (!effect) return std::printf("%-24s isn't started\n", fx.name), void();

    Sheet sheet(kColumns);
    float now = 0;
    double most = 0;
    for (const float moment : kMoments) {
        // Only the step from the last moment is run: 6, 18, 36 and 60 pictures, 120 together. The
        // dearest of the four stretches counts, each by its middle picture.
        most = std::max(most, Run(moment - now));
        now = moment;
        // Half a second of paused pictures goes by before the picture is taken. It counts neither
        // for the cost nor for the moments, as its result is dropped and now stays as it is.
        if (Wants("paused")) scene.m_paused = true, Run(0.5f);
        sheet.Add(HostShownPicture());
        scene.m_paused = false;
    }
    std::printf("%-24s costs %.2f on top of %.2f, its start %.2f\n", fx.name, most - without, without, starting);
    sheet.Save(folder + "/" + fx.name + ".png");
}

}  // namespace

int main(int argc, char** argv) {
    if (argc < 2)
        return std::fprintf(stderr, "effect_sheet FOLDER [lit] [slow] [paused] [near] [inside] [NAME...]\n"), 2;
    const std::string folder = argv[1];
    g_wishes.insert(argv + 2, argv + argc);
    // True too if there are no wishes at all. A single word that isn't an option makes it false,
    // and then only the named effects are shown.
    const bool all = std::ranges::all_of(g_wishes, [](const std::string& wish) {
        return wish == "lit" || wish == "slow" || wish == "paused" || wish == "near" || wish == "inside";
    });

    HostStart({.disc = SAMPLE_DISC});
    // The game gets the program's name alone, so it doesn't see the words meant for this tool.
    char* program = argv[0];
    bInitCommandLine(1, &program);
    if (!mainInitialise()) return 1;
    while (!g_strings || !g_strings->m_loaded) mainFrame();
    auto* scene = g_gameStateStack->PushState<Scene>();
    while (!scene->m_robot->m_loaded) mainFrame();
    // Only after loading. Run counts pictures, so the moments still come after the same number of
    // them.
    if (Wants("slow")) g_frame.SetGameSpeed(0.2f, 0);
    for (const _QGM_Fx& fx : g_fxData->m_effects)
        if (fx.nameCRC != NameCRC{} && (all || Wants(fx.name))) Show(*scene, fx, folder);
    mainShutdown();
    HostStop();
}

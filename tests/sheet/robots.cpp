// Shows robots at several moments of a move, each from its own camera:
//     robot_sheet FILE MOVE [NAME...]       without names: all robots of the disc; people have names too
#include <algorithm>
#include <cstdio>
#include <span>
#include <string>
#include <vector>

#include "app/mainLoop.h"
#include "bDisplay/renderState.h"
#include "bKernel/kernel.h"
#include "core/camera.h"
#include "core/displaySettings.h"
#include "debug/debugDisplay.h"
#include "effects/light.h"
#include "progress/robotData.h"
#include "resources/actorResource.h"
#include "resources/packageManager.h"
#include "resources/resourceManager.h"
#include "resources/stringTable.h"
#include "sheet/sheet.h"
#include "states/gameStateStack.h"
#include "states/resourceGameState.h"

namespace {

// Runs the game's loop with a state that holds one robot at a time and looks through the camera
// node of its model. For each name, Scene::Show swaps the robot and waits for it to load; the free
// Show then lets the picture settle, starts the move and adds a picture at each of these moments.
// The sheet has as many columns as there are moments, so each robot that loads fills exactly one
// row.
constexpr float kMoments[] = {0, 0.15f, 0.3f, 0.45f, 0.6f, 0.8f};  // of the move
constexpr int kSettling = 60;                                      // pictures until the loading screen has gone
// The order matters: Scene::Show turns a name's place in here into its QGM_ERobot.
const std::span kRobots(g_robotNames, QGM_ROBOT_COUNT);

class Scene : public QGM_ResourceGameState {
  public:
    Scene() : QGM_ResourceGameState("Sheet") {
        std::copy_n(std::begin({70.f, 100.f, 70.f}), 3, m_clearColour);
        constexpr float kDirection[4] = {0.6f, 1, 0.8f, 1};
        QGM_LightSource* light = m_lightManager->AddLightSource(new QGM_LightSource(0));
        light->SetAsDirectional(kDirection);
        light->SetColour(100, 108, 108);
        light->Enable();
    }

    // A name from kRobots gets its package from RobotPackageName, any other is looked for under
    // "general\". The mesh is the name with ".obe" in both cases. Returns false if it hasn't
    // loaded after 600 pictures, ten seconds at 60 a second, so a wrong name can't hold up the
    // rest.
    bool Show(const std::string& robot) {
        const auto known = std::ranges::find(kRobots, robot);
        const std::string package =
            known == kRobots.end() ? "general\\" + robot : RobotPackageName(QGM_ERobot(known - kRobots.begin()), 0);
        // The robot before goes first, even one that never loaded, so that only one stands in the
        // picture.
        if (m_robot) g_resourceManager->RemoveResource(m_robot);
        m_robot = g_resourceManager->AddResource(
            new QGM_ActorResource(bkStringCRC(package.c_str()), (robot + ".obe").c_str(), nullptr,
                                  QGM_ACTOR_ANIMATED | QGM_ACTOR_DRAWN | QGM_ACTOR_UPDATED | QGM_ACTOR_LIT));
        g_packageManager->SetPackagePriority(package.c_str(), QGM_PRIORITY_NEEDED);
        for (int frame = 0; frame < 600 && !m_robot->m_loaded; ++frame) mainFrame();
        m_label = robot;
        return m_robot->m_loaded;
    }

    void Update() override {
        QGM_ResourceGameState::Update();
        // After the base class has updated the robot, so the node is asked for in its new pose. If
        // the robot gives no camera node, the camera keeps its last place.
        if (m_robot && m_robot->GetCameraNodeInfo(m_camera.m_position, m_camera.m_aim)) m_camera.Update(0);
        m_camera.Activate();
    }
    void Draw() override {
        bdSetRenderState(BRENDERSTATE_LIGHTING, 1);
        QGM_ResourceGameState::Draw();
    }
    void DrawAll() override {
        QGM_ResourceGameState::DrawAll();
        g_debug.ScreenPrint(-240, 205, m_label.c_str(), 120, 120, 120, nullptr);
    }

    // NULL until the first Show, while the state is already updated and drawn.
    QGM_ActorResource* m_robot = nullptr;

  private:
    QGM_Camera m_camera{QGM_AIM_ORIENTATION};
    std::string m_label;
};

void Show(Scene& scene, const std::string& robot, const char* move, Sheet& sheet) {
    if (!scene.Show(robot)) return std::printf("%s isn't on the disc\n", robot.c_str()), void();
    for (int frame = 0; frame < kSettling; ++frame) mainFrame();
    // Whatever is still playing is cleared, so that the progress read below is that of the move.
    scene.m_robot->FlushAnims(0);
    if (!scene.m_robot->PlayAnim(move, 0, 0, 1)) std::printf("%s has no '%s'\n", robot.c_str(), move);
    // A move that ends early, or isn't there, ends the waiting too, and the row still gets all its
    // pictures. The one further mainFrame draws the pose reached; for moment 0, where there is
    // nothing to wait for, it is the first picture of the move.
    for (const float moment : kMoments) {
        while (scene.m_robot->IsAnimPlaying() && scene.m_robot->GetAnimProgress() < moment) mainFrame();
        mainFrame();
        sheet.Add(HostShownPicture());
    }
}

}  // namespace

int main(int argc, char** argv) {
    if (argc < 3) return std::fprintf(stderr, "robot_sheet FILE MOVE [ROBOT...]\n"), 2;
    std::vector<std::string> robots(argv + 3, argv + argc);

    HostStart({.disc = SAMPLE_DISC});
    char* program = argv[0];
    bInitCommandLine(1, &program);
    if (!mainInitialise()) return 1;
    while (!g_strings || !g_strings->m_loaded) mainFrame();
    // Has to wait for neither the state nor a package, as the names are a table of the program.
    if (robots.empty()) robots.assign(kRobots.begin(), kRobots.end());
    auto* scene = g_gameStateStack->PushState<Scene>();
    Sheet sheet(int(std::size(kMoments)));
    for (const std::string& robot : robots) Show(*scene, robot, argv[2], sheet);
    sheet.Save(argv[1]);
    mainShutdown();
    HostStop();
}

// Plays cutscenes and shows each of their shots: half a second after the cut, and then once a second.
//     scene_sheet FILE DISTRICT SCENE...
// The log tells how long each scene lasts, and what its slowest picture costs, in shares of a 60th of a second.
#include <chrono>
#include <cstdio>
#include <cstdlib>

#include "app/mainLoop.h"
#include "bKernel/kernel.h"
#include "console/host.h"
#include "cutScene.h"
#include "resources/stringTable.h"
#include "sheet/sheet.h"
#include "states/gameStateStack.h"

namespace {

constexpr int kLongest = 120 * 60;  // pictures

double CostOfFrame() {
    const auto start = std::chrono::steady_clock::now();
    mainFrame();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count() * 60;
}

void Show(int district, int number, Sheet& sheet) {
    constexpr float kFarthestPan = 60;  // units in a picture; beyond it the camera has cut
    const int below = g_gameStateStack->GetHead();
    OpenCutscene(district, number);
    auto* const scene = static_cast<QGM_CutScene*>(g_gameStateStack->m_head);
    _TBVector3 last;
    int sinceCut = 0, pictures = 0;
    double slowest = 0;
    for (int frame = 0; g_gameStateStack->GetHead() > below && frame < kLongest; ++frame) {
        const double cost = CostOfFrame();
        if (g_gameStateStack->GetHead() == below || scene->GetState() < QGM_CUTSCENE_PLAY) continue;
        const _TBVector3 now(scene->m_camera.m_position);
        sinceCut = bLength(now - last) > kFarthestPan ? 0 : sinceCut + 1;
        last = now;
        slowest = std::max(slowest, cost);
        ++pictures;
        if (sinceCut % 60 == 30) sheet.Add(HostShownPicture());
    }
    std::printf("district %d scene %d: %.1f s, slowest picture %.2f\n", district, number, pictures / 60.0, slowest);
}

}  // namespace

int main(int argc, char** argv) {
    if (argc < 4) return std::fprintf(stderr, "scene_sheet FILE DISTRICT SCENE...\n"), 2;
    HostStart({.disc = SAMPLE_DISC});
    bInitCommandLine(1, argv);
    if (!mainInitialise()) return 1;
    while (!g_strings || !g_strings->m_loaded) mainFrame();
    Sheet sheet(4);
    for (int i = 3; i < argc; ++i) Show(std::atoi(argv[2]), std::atoi(argv[i]), sheet);
    sheet.Save(argv[1]);
    mainShutdown();
    HostStop();
}

// Plays cutscenes and shows each of their shots: half a second after the cut, and then once a second.
//     scene_sheet FILE DISTRICT SCENE...
// The log tells how long each scene lasts, and what its dearest shot costs: the tenth part of its pictures, in
// shares of a 60th of a second on one core.
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <vector>

#include "app/mainLoop.h"
#include "bKernel/kernel.h"
#include "console/host.h"
#include "cutScene.h"
#include "resources/stringTable.h"
#include "sheet/sheet.h"
#include "states/gameStateStack.h"

namespace {

constexpr int kLongest = 120 * 60;  // pictures

// Of all cores together.
double CostOfFrame() {
    const std::clock_t start = std::clock();
    mainFrame();
    return double(std::clock() - start) / CLOCKS_PER_SEC * 60;
}

void Show(int district, int number, Sheet& sheet) {
    constexpr float kFarthestPan = 60;  // units in a picture; beyond it the camera has cut
    const int below = g_gameStateStack->GetHead();
    OpenCutscene(district, number);
    auto* const scene = static_cast<QGM_CutScene*>(g_gameStateStack->m_head);
    _TBVector3 last;
    int sinceCut = 0;
    std::vector<double> costs;
    for (int frame = 0; g_gameStateStack->GetHead() > below && frame < kLongest; ++frame) {
        const double cost = CostOfFrame();
        if (g_gameStateStack->GetHead() == below || scene->GetState() < QGM_CUTSCENE_PLAY) continue;
        const _TBVector3 now(scene->m_camera.m_position);
        sinceCut = bLength(now - last) > kFarthestPan ? 0 : sinceCut + 1;
        last = now;
        costs.push_back(cost);
        if (sinceCut % 60 == 30) sheet.Add(HostShownPicture());
    }
    std::ranges::sort(costs);
    std::printf("district %d scene %d: %.1f s, dearest shot %.2f\n", district, number, double(costs.size()) / 60,
                costs.empty() ? 0 : costs[costs.size() * 9 / 10]);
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

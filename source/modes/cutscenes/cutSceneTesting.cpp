/*
 * Fills the debug menu with a submenu for each district and an item for each of its scenes, and
 * opens the scene that is picked. CreateGUI packs district and scene into the item's number, and
 * the callback takes them apart again.
 */
#include "cutSceneTesting.h"

#include <string>

#include "bDisplay/view.h"
#include "core/cast.h"
#include "debug/debugDisplay.h"
#include "debug/gui.h"
#include "states/screens.h"

namespace {

constexpr int kDistrictStep = 100;  // an item's number is that of the district, times this, and that of the scene
// The place in the table is the district's number, so the order matters. Scenes count from 1 and
// must stay below kDistrictStep: scene 3 of district 2 is item 203, which divides into 2 with 3
// left over.
constexpr struct {
    const char* menu;
    int scenes;
} kDistricts[QGM_LEVEL_COUNT] = {
    {"Residential", 5}, {"Plumbrook Day", 4}, {"Plumbrook Night", 3}, {"Construction", 4}, {"Vossa Base", 4}};

int GuiCallback_CsTest(_QGM_GuiItem item, void*) {
    OpenCutscene(item.id / kDistrictStep, item.id % kDistrictStep);
    return 0;
}

}  // namespace

void QGM_CutSceneTesting::Draw() {
    bdSetIdentityObjectMatrix();
    QGM_ResourceGameState::Draw();
    g_debug.ScreenPrint(-220, 0, "Select a cutscene from the [Cutscene Testing] menu", 127, 127, 127, nullptr);
}

void QGM_CutSceneTesting::CreateGUI() {
    constexpr char kMenu[] = "Cutscene Testing";
    QGM_ResourceGameState::CreateGUI();
    // The items below refer to the callback by this name, so the two strings must match.
    g_gui->RegisterCallback("cstest", GuiCallback_CsTest, this);
    g_gui->AddMenu(kMenu, nullptr);
    for (int district = 0; district < QGM_LEVEL_COUNT; ++district) {
        const auto& [menu, scenes] = kDistricts[district];
        g_gui->AddMenu(menu, kMenu);
        for (int scene = 1; scene <= scenes; ++scene)
            g_gui->AddItem(("scene" + std::to_string(scene)).c_str(), district * kDistrictStep + scene, "cstest",
                           menu);
    }
}

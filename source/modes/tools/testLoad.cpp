/*
 * Asks for up to three more packages on each press of A, in the order of a fixed table and at the
 * priorities given there. m_stage is the index of the next entry: Update moves it on and Draw
 * shows it. The code sets no priority back, so the requests add up until the table is used up.
 */
#include "testLoad.h"

#include <algorithm>
#include <iterator>

#include "bKernel/log.h"
#include "core/controller.h"
#include "debug/debugDisplay.h"
#include "resources/packageManager.h"

namespace {

constexpr int kPackagesAPress = 3;

// In the first 21 entries each press takes a robot, its sound and a level, all at one priority.
// After that there are no levels, so presses cut across the pairs and can mix priorities, as the
// eighth does with NEEDED and MEDIUM.
constexpr struct {
    const char* name;
    QGM_EPakPriority priority;
} g_testLoadPaks[] = {
    {"robots\\tolvar", QGM_PRIORITY_LOW},
    {"robots\\tolvar_sound", QGM_PRIORITY_LOW},
    {"levels\\plumbrookday\\car_park", QGM_PRIORITY_LOW},
    {"robots\\ossary", QGM_PRIORITY_MEDIUM},
    {"robots\\ossary_sound", QGM_PRIORITY_MEDIUM},
    {"levels\\plumbrookday\\donut_ext", QGM_PRIORITY_MEDIUM},
    {"robots\\garnoplus", QGM_PRIORITY_NEEDED},
    {"robots\\garnoplus_sound", QGM_PRIORITY_NEEDED},
    {"levels\\plumbrookday\\fitness_ext", QGM_PRIORITY_NEEDED},
    {"robots\\orlick", QGM_PRIORITY_LOW},
    {"robots\\orlick_sound", QGM_PRIORITY_LOW},
    {"levels\\plumbrookday\\pizza_ext", QGM_PRIORITY_LOW},
    {"robots\\parrow", QGM_PRIORITY_NEEDED},
    {"robots\\parrow_sound", QGM_PRIORITY_NEEDED},
    {"levels\\plumbrookday\\pizza_int", QGM_PRIORITY_NEEDED},
    {"robots\\grubbet", QGM_PRIORITY_MEDIUM},
    {"robots\\grubbet_sound", QGM_PRIORITY_MEDIUM},
    {"levels\\plumbrookday\\road", QGM_PRIORITY_MEDIUM},
    {"robots\\bramble", QGM_PRIORITY_NEEDED},
    {"robots\\bramble_sound", QGM_PRIORITY_NEEDED},
    {"levels\\plumbrookday\\verrin_int", QGM_PRIORITY_NEEDED},
    {"robots\\mowlet", QGM_PRIORITY_NEEDED},
    {"robots\\mowlet_sound", QGM_PRIORITY_MEDIUM},
    {"robots\\dousey", QGM_PRIORITY_MEDIUM},
    {"robots\\dousey_sound", QGM_PRIORITY_MEDIUM},
    {"robots\\calamor", QGM_PRIORITY_LOW},
    {"robots\\calamor_sound", QGM_PRIORITY_LOW},
    {"robots\\zindle", QGM_PRIORITY_LOW},
    {"robots\\zindle_sound", QGM_PRIORITY_MEDIUM},
    {"robots\\pimbly", QGM_PRIORITY_MEDIUM},
    {"robots\\pimbly_sound", QGM_PRIORITY_MEDIUM},
    {"robots\\mrtully", QGM_PRIORITY_MEDIUM},
    {"robots\\mrtully_sound", QGM_PRIORITY_MEDIUM},
    {"robots\\blighter", QGM_PRIORITY_MEDIUM},
    {"robots\\blighter_sound", QGM_PRIORITY_MEDIUM},
    {"robots\\grappen", QGM_PRIORITY_MEDIUM},
    {"robots\\grappen_sound", QGM_PRIORITY_MEDIUM},
};
constexpr int kPackages = std::size(g_testLoadPaks);

}  // namespace

void QGM_TestLoad::Update() {
    QGM_ResourceGameState::Update();
    if (m_paused) return;
    // An equality test is enough, as the loop below stops exactly at kPackages.
    if (!IsPressed(QGM_BUTTON_A) || m_stage == kPackages) return;
    bkPrintf("\nHere comes the next load: (Stage %d - %d)\n\n", m_stage, m_stage + kPackagesAPress);
    // The 37 entries don't divide by three: the thirteenth press begins at 36 and asks for just
    // one.
    const int end = std::min(m_stage + kPackagesAPress, kPackages);
    for (; m_stage < end; ++m_stage) {
        const auto& [name, priority] = g_testLoadPaks[m_stage];
        g_packageManager->SetPackagePriority(name, priority);
    }
}

void QGM_TestLoad::Draw() {
    constexpr QGM_Colour kYellow = {100, 100, 0};
    QGM_ResourceGameState::Draw();
    Print(-50, 0, kYellow, "Test Load");
    Print(-50, -30, kYellow, "Stage %d", m_stage);
}

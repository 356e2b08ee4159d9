/*
 * Holds the debug pages and the table that names them. QGM_DebugControl::Draw calls the current
 * page's function every frame, and the page reads live state from the managers, the controllers or
 * the log and prints it row by row from the top. Pages keep nothing between frames; the history
 * behind the memory curves lies in g_debug. Those about the head state draw nothing unless it is a
 * QGM_ResourceGameState.
 */
#include "debug/debugPages.h"

#include <algorithm>
#include <cctype>
#include <cstdio>

#include "bActor/light.h"
#include "bDisplay/texture.h"
#include "core/controller.h"
#include "core/displaySettings.h"
#include "core/renderStates.h"
#include "core/screenSpace.h"
#include "debug/profile.h"
#include "effects/fxManager.h"
#include "effects/light.h"
#include "resources/packageManager.h"
#include "resources/resourceManager.h"
#include "resources/shared.h"
#include "states/gameStateStack.h"
#include "states/resourceGameState.h"

namespace {

constexpr float kLeft = -220, kTop = 215, kRow = 16;
constexpr QGM_Colour kHeading = {100, 100, 100}, kText = {80, 80, 80}, kGood = {0, 100, 0}, kBad = {120, 0, 0};

// Keeps one row clear of the lower edge: at a height of 480, y must stay above -224. The long
// lists stop at the first row that fails.
bool IsOnScreen(float y) { return y > -float(g_displaySettings.m_height) / 2 + kRow; }

// NULL when the stack has no head or the head is another kind of state, so callers test it.
QGM_ResourceGameState* Head() { return dynamic_cast<QGM_ResourceGameState*>(g_gameStateStack->m_head); }

// ---- Input

void DrawInput() {
    Print(kLeft, kTop, kHeading, "Controller Input");
    for (int port = 0; port < 4; ++port) {
        // Bit 0 of the port adds green and bit 1 adds blue, so ports 0 to 3 come out red, yellow,
        // magenta and grey.
        const QGM_Colour colour = {100, uint8_t(port & 1 ? 100 : 0), uint8_t(port & 2 ? 100 : 0)};
        // Columns lie 110 apart, which puts port 3 at -220 + 330 = 110.
        const float x = kLeft + 110 * float(port);
        float y = kTop - 2 * kRow;
        Print(x, y, colour, "PORT%d", port);
        Print(x, y -= kRow, colour, "ID EDG PAD VALUE");
        for (int i = 0; i < QGM_BUTTON_COUNT; ++i) {
            const QGM_Button& button = g_controller[port].m_buttons[i];
            // Dividing by kPadFull shows a fully pressed button as 1.00.
            Print(x, y -= kRow, colour, "%s  %s   %s  %.2f", g_inputIDs[i].name, button.edge ? "X" : ".",
                  button.level ? "X" : ".", button.analog / kPadFull);
        }
    }
}

// ---- Memory

// What lies above a curve is in use.
void DrawHeapCurves(const QGM_Colour (&colours)[QGM_HeapMonitor::CURVES]) {
    constexpr float kBottom = -200, kWidth = 440, kHeight = 200;
    // The depth comparison always passes, so nothing drawn earlier can hide the graph.
    QGM_RenderStates states({{BRENDERSTATE_BLENDING, 1},
                             {BRENDERSTATE_BLENDMODE, BBLEND_ALPHA},
                             {BRENDERSTATE_DEPTHCOMPARE, BDEPTH_ALWAYS}});
    QGM_ScreenSpace space;
    bdSetTexture(0, nullptr);
    DrawScreenQuad(kLeft, kBottom, kLeft + kWidth, kBottom + kHeight, 1, {.a = 32});

    const QGM_HeapMonitor& monitor = g_debug.m_heapMonitor;
    for (int curve = 0; curve < QGM_HeapMonitor::CURVES; ++curve) {
        const auto [r, g, b, a] = colours[curve];
        _TBPrimVertex points[QGM_HeapMonitor::kSamples];
        for (int i = 0; i < QGM_HeapMonitor::kSamples; ++i) {
            // Starts one past the newest sample, which is the oldest, and ends on the newest. With
            // the position at 10, i = 0 reads sample 11 and i = 89 reads 100 % 90 = 10.
            const int bytes = monitor.samples[curve][(monitor.position + 1 + i) % QGM_HeapMonitor::kSamples];
            // Divided by 89 and not 90, so that the last point lands on the right edge.
            points[i] = {.x = kLeft + kWidth * float(i) / (QGM_HeapMonitor::kSamples - 1),
                         .y = kBottom + kHeight * float(bytes) / float(g_heapsize),
                         .r = r,
                         .g = g,
                         .b = b,
                         .a = a};
        }
        bdDrawPrimitive(BPRIMKIND_LINESTRIP, points, QGM_HeapMonitor::kSamples);
    }
}

void DrawMemory() {
    int block;
    // The first four rows show the heap as it is in this frame; the minimums come from the
    // monitor, which gathers them while this page is open.
    const int free = bkHeapFreeSpace(&block);
    const QGM_HeapMonitor& monitor = g_debug.m_heapMonitor;
    // Each format gets the same two doubles, megabytes and percent of the heap, so a new row must
    // take both.
    const struct {
        const char* format;
        int bytes;
    } rows[] = {{"Heap Size    [%5.2fMb] %5.1f%%", int(g_heapsize)},
                {"Heap Usage   [%5.2fMb] %5.1f%%", int(g_heapsize) - free},
                {"Heap Free    [%5.2fMb] %5.1f%%", free},
                {"Free Block   [%5.2fMb] %5.1f%%", block},
                {"Minimum Free [%5.2fMb] %5.1f%%", monitor.minimumFree},
                {"Minimum Block[%5.2fMb] %5.1f%%", monitor.minimumBlock}};
    float y = kTop;
    Print(kLeft, y, kHeading, "Memory Usage");
    // 16 megabytes of a 64 megabyte heap print as 16.00Mb and 25.0%. The 100.0 makes the product a
    // double, as an int would overflow for large heaps.
    for (const auto& [format, bytes] : rows)
        Print(kLeft, y -= kRow, kText, format, bytes / 1048576.0, 100.0 * bytes / g_heapsize);

    // Colours and legend follow the order of QGM_HeapMonitor::Curve. The second curve holds free
    // memory but is labelled as usage, because the space above it is what is in use.
    constexpr QGM_Colour kColours[] = {{255, 255, 0}, {255, 0, 0}, {0, 255, 0}, {0, 127, 255}};
    constexpr const char* kLegend[] = {"Largest free block", "Total memory usage", "Mem. usage for all packages",
                                       "Mem. usage for needed packages"};
    for (int curve = 0; curve < QGM_HeapMonitor::CURVES; ++curve)
        Print(kLeft, y -= kRow, kColours[curve], "%s", kLegend[curve]);
    DrawHeapCurves(kColours);
}

// ---- Packages

void DrawLoading() {
    // Finished is asked first, so "Waiting..." means neither finished nor loading at the moment.
    const auto [text, colour] = g_packageManager->FinishedLoading()
                                    ? std::pair{"Finished Loading", QGM_Colour{32, 32, 120}}
                                : g_packageManager->IsLoading() ? std::pair{"LOADING", QGM_Colour{127, 64, 64}}
                                                                : std::pair{"Waiting...", QGM_Colour{100, 8, 8}};
    Print(kLeft, kTop, colour, "%s", text);
    g_debug.DrawRectangle(0, kTop - 14, 200, 14, 0, 0, 0, 127, nullptr);
    // Lies over the black box with two pixels of it left above and below. A progress of 0.5 fills
    // 100 of the 200 pixels.
    g_debug.DrawRectangle(0, kTop - 12, 200 * g_packageManager->m_progress, 10, 127, 32, 32, 127, nullptr);
}

void DrawPackages() {
    constexpr float kPriority = -20, kSize = 80, kLoaded = 170;
    constexpr std::pair<const char*, QGM_Colour> kPriorities[] = {{"Not Needed", {0, 0, 128}},
                                                                  {"Low", {0, 128, 0}},
                                                                  {"Medium", {128, 128, 0}},
                                                                  {"High", {128, 64, 0}},
                                                                  {"Needed", {128, 0, 0}}};
    // The table is indexed by priority, so a priority added without an entry stops the build here
    // instead of reading past the end.
    static_assert(std::size(kPriorities) == QGM_PRIORITY_COUNT);
    DrawLoading();
    float y = 187;
    Print(kLeft, y, kHeading, "Package");
    Print(kPriority, y, kHeading, "Priority");
    Print(kSize, y, kHeading, "Size");
    Print(kLoaded, y, kHeading, "Loaded");
    // Begins with the needed packages, so when the screen is full it is the least urgent that are
    // left out.
    for (int priority = QGM_PRIORITY_NEEDED; priority >= 0; --priority) {
        for (const QGM_Package& package : g_packageManager->GetPackages(QGM_EPakPriority(priority))) {
            // The test also moves down to the new row, and the return ends both loops at once.
            if (!IsOnScreen(y -= kRow)) return;
            const auto& [name, colour] = kPriorities[priority];
            Print(kLeft, y, kText, "%s", package.GetName());
            Print(kPriority, y, colour, "%s", name);
            // A size of zero prints as question marks and not as 0.00Mb.
            if (package.m_size)
                Print(kSize, y, kText, "%5.2fMb", package.m_size / 1048576.0);
            else
                Print(kSize, y, kText, "  ??");
            Print(kLoaded, y, package.m_loaded ? kGood : kBad, package.m_loaded ? "Yes" : "No");
        }
    }
}

// ---- States and resources

void DrawGameStates() {
    float y = kTop;
    Print(kLeft, y, kHeading, "GameState Stack");
    // The stack may hold NULL entries; they show as "--" so that the other states keep their place
    // in the picture.
    for (const QGM_GameState* state : g_gameStateStack->m_states)
        Print(kLeft, y -= kRow, kText, "%s", state ? state->m_name.c_str() : "--");
}

void DrawResources() {
    constexpr float kType = -90, kState = 40, kLoaded = 170;
    float y = kTop;
    Print(kLeft, y, kHeading, "Resource");
    Print(kType, y, kHeading, "Type");
    Print(kState, y, kHeading, "State");
    Print(kLoaded, y, kHeading, "Loaded");
    for (const QGM_Resource* resource : g_resourceManager->m_resources) {
        // Filtered by the "Resource Types" menu. Skipped before y moves, so hidden types leave no
        // blank rows.
        if (!g_debug.m_showResourceType[resource->m_kind]) continue;
        if (!IsOnScreen(y -= kRow)) return;
        const QGM_GameState* owner = resource->m_owner;
        Print(kLeft, y, kText, "%s", resource->m_name.c_str());
        Print(kType, y, kText, "%s", g_resourceTypeNames[resource->m_kind]);
        // A resource without an owner stands out in red.
        Print(kState, y, owner ? kText : kBad, "%s", owner ? owner->m_name.c_str() : "NO GAMESTATE");
        Print(kLoaded, y, resource->m_loaded ? kGood : kBad, resource->m_loaded ? "YES" : "NO");
    }
}

void DrawResourceStats() {
    constexpr float kExisting = -60, kLoaded = 40, kMost = 140;
    float y = kTop;
    Print(kLeft, y, kHeading, "Resource Type");
    Print(kExisting, y, kHeading, "Existing");
    Print(kLoaded, y, kHeading, "Loaded");
    Print(kMost, y, kHeading, "Max");
    for (int i = 0; i < QGM_RESOURCE_COUNT; ++i) {
        // Counts cover every resource of the kind; the filter of the resources page has no effect
        // here.
        const auto kind = QGM_EResourceType(i);
        Print(kLeft, y -= kRow, kText, "%s", g_resourceTypeNames[i]);
        Print(kExisting, y, kText, "%4d", g_resourceManager->GetCount(kind));
        Print(kLoaded, y, kText, "%4d", g_resourceManager->GetLoadedCount(kind));
        Print(kMost, y, kText, "%4d", g_resourceManager->GetPeak(kind));
    }
}

// ---- Log

void DrawConsole() {
    // Indexed by QGM_ELogLevel. The first entry serves ring slots not yet written, whose text is
    // empty.
    constexpr QGM_Colour kColours[] = {{}, {120, 0, 0}, {120, 120, 0}, {0, 80, 0}};
    // The last error has the top row to itself and stays there even when it has left the ring.
    Print(kLeft, kTop, kColours[QGM_LOG_ERROR], "%s", g_debug.m_lastError);
    for (int i = 0; i < kLogLines; ++i) {
        const QGM_LogLine& line = g_debug.GetLogLine(i);
        // The oldest line comes first and the newest last, at 215 - 16 * 24 = -169.
        Print(kLeft, kTop - kRow * float(i + 1), kColours[line.level], "%s", line.text);
    }
}

// ---- The head state

void DrawEffects() {
    if (QGM_ResourceGameState* head = Head()) head->m_fxManager->DisplayDebugInfo();
}

void DrawActors() {
    QGM_ResourceGameState* head = Head();
    if (!head) return;
    int actors, drawn, updated, shadowed;
    // Fills all four numbers, which have no value before this call.
    head->GetDebugStats(&actors, &drawn, &updated, &shadowed);
    float y = kTop;
    Print(kLeft, y, kText, "Num actors = %d", actors);
    Print(kLeft, y -= kRow, kText, "Num visible = %d", drawn);
    Print(kLeft, y -= kRow, kText, "Num active = %d", updated);
    Print(kLeft, y -= kRow, kText, "Num casting shadows = %d", shadowed);
}

// Picks the fields that matter for the light's type: a directional light has no position to show,
// and a point light has a range in place of a direction. Text is cut at 159 characters. The caller
// has to rule out NULL first.
std::string Describe(const _TBLightsource& light) {
    const float *p = light.position, *d = light.direction;
    char text[160];
    switch (light.type) {
        case BLIGHT_DIRECTIONAL:
            std::snprintf(text, sizeof text, "DIRECTIONAL  DIR [ %.2f %.2f %.2f ]", d[0], d[1], d[2]);
            return text;
        case BLIGHT_POINT:
            std::snprintf(text, sizeof text, "POINT  POS [ %.2f %.2f %.2f ]  ATT [%.2f]", p[0], p[1], p[2],
                          light.range);
            return text;
        case BLIGHT_SPOT:
            std::snprintf(text, sizeof text, "SPOT  POS [ %.2f %.2f %.2f ]  DIR [ %.2f %.2f %.2f ]", p[0], p[1],
                          p[2], d[0], d[1], d[2]);
            return text;
        default: return "INVALID";
    }
}

void DrawLights() {
    QGM_ResourceGameState* head = Head();
    if (!head) return;
    int count = 0, active = 0;
    // Leaves the top free for the two headings, which are printed last because their totals are
    // known only after the loop.
    float y = 120;
    for (const QGM_LightSource* source : head->m_lightManager->m_lights) {
        const _TBLightsource* light = source->m_light;
        // Inactive lights take a number too, so a light keeps its number when others are switched
        // on or off.
        const int index = count++;
        // A source may have no engine light at all, so the pointer is tested before its flags.
        if (!light || !(light->flags & BLIGHT_ACTIVE)) {
            Print(kLeft, y, kText, "%d: INACTIVE", index);
        } else {
            ++active;
            // Halved to suit text colours, which run to 127: a red of 255 becomes 127. The printed
            // numbers are the halved ones.
            const int r = light->red / 2, g = light->green / 2, b = light->blue / 2;
            const QGM_Colour colour = {uint8_t(r), uint8_t(g), uint8_t(b)};
            Print(kLeft, y, colour, "%d: [%d %d %d] %s", index, r, g, b, Describe(*light).c_str());
        }
        y -= kRow;
    }
    // Counts the engine's slots that are taken. If 5 of 8 were NULL, it would show 3 active and 5
    // free.
    const auto ambit = int(kMaxActiveLights - std::ranges::count(bActiveLight, nullptr));
    Print(kLeft, kTop, kHeading, "Game lights:   Active [%d]  Inactive [%d]", active, count - active);
    Print(kLeft, kTop - kRow, kHeading, "Ambit lights:  Active [%d]  Free [%d]", ambit, kMaxActiveLights - ambit);
}

}  // namespace

// Turns the menu name into what ShowPage compares with, so "Resource Stats" becomes
// "resourcestats". Two names that differ only in case or blanks would give the same word.
std::string QGM_DebugPage::Word() const {
    std::string word = name;
    std::erase(word, ' ');
    std::ranges::transform(word, word.begin(), [](char c) { return char(std::tolower(c)); });
    return word;
}

// The order must be that of QGM_EDebugPage, as the page number is the index; two swapped entries
// would still compile. Heap gets an empty function, so Draw can call it like the others.
const QGM_DebugPage g_debugPages[QGM_DEBUG_COUNT] = {
    {"Input", DrawInput},
    {"Memory", DrawMemory},
    {"Heap", [] {}},
    {"Timers", [] { g_timers.Draw(); }},
    {"Frame Time", [] { g_timers.DrawFrameTimeOnly(); }},
    {"Packages", DrawPackages},
    {"GameStates", DrawGameStates},
    {"Resources", DrawResources},
    {"Resource Stats", DrawResourceStats},
    {"Console", DrawConsole},
    {"Effects", DrawEffects},
    {"Actors", DrawActors},
    {"Lights", DrawLights},
};

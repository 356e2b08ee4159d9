// The debug menus of game states, not the player's.
#include <iterator>

#include "app/modeTable.h"
#include "core/displaySettings.h"
#include "debug/gui.h"
#include "states/resourceGameState.h"

namespace {

// The position of an entry is its item id: CreateGUI numbers the items in this order and the
// callback uses the id as index.
constexpr struct {
    const char* label;
    void (*choose)(QGM_GameState& state);
} kFileItems[] = {
    {"End State", [](auto& state) { state.RequestShutdown(); }},
    {"Restart State", [](auto& state) { state.Restart(); }},
    {"Screenshot", [](auto&) { g_displaySettings.RequestScreenShot(); }},
    {"Exit Menu", [](auto&) {}},
};
constexpr int kFileItemCount = std::size(kFileItems);  // what can be started follows

int GuiCallback_GameState(_QGM_GuiItem item, void* state) {
    // Ids behind the file items are rows of ModeTable. With four file items, id 3 gives -1 and
    // stays a file item, id 4 is row 0 and id 6 row 2. Such a mode opens with default settings.
    const int mode = item.id - kFileItemCount;
    if (item.id < 0 || mode >= int(ModeTable().size())) return 0;
    if (mode < 0)
        kFileItems[item.id].choose(*static_cast<QGM_GameState*>(state));
    else
        ModeTable()[size_t(mode)].open({});
    return 1;
}

int GuiCallback_ResGameState(_QGM_GuiItem, void* state) {
    // The items below point straight at the members, so no value has to be copied here.
    static_cast<QGM_ResourceGameState*>(state)->InitFog();
    return 1;
}

}  // namespace

void QGM_GameState::CreateGUI() {
    g_gui->RegisterCallback("gamestate", GuiCallback_GameState, this);
    g_gui->AddMenu("File", nullptr);
    g_gui->AddMenu("New State", "File");
    int id = 0;
    for (const auto& item : kFileItems) g_gui->AddItem(item.label, id++, "gamestate", "File");
    for (const QGM_ModeRow& mode : ModeTable()) {
        // The id counts on for rows without a label as well. If it didn't, the callback would open
        // a wrong row for every item after the first gap.
        if (mode.label) g_gui->AddItem(mode.label, id, "gamestate", "New State");
        ++id;
    }
}

void QGM_ResourceGameState::CreateGUI() {
    QGM_GameState::CreateGUI();
    // The callback gets this as a void pointer and must cast it back to the very class that
    // registered it, which is why there are two callbacks.
    g_gui->RegisterCallback("gamedebug", GuiCallback_ResGameState, this);
    g_gui->AddMenu("Game Debug", nullptr);
    g_gui->AddIntRefItem("Shadow Density", 0, "gamedebug", "Game Debug", &m_shadowDensity, 1);
    g_gui->AddBooleanRefItem("Fog Enabled", 0, "gamedebug", "Game Debug", &m_fogEnabled);
    const struct {
        const char* label;
        float* value;
        float step;
    } items[] = {
        {"Ambient [R]", &m_ambientColour[0], 0.05f},
        {"Ambient [G]", &m_ambientColour[1], 0.05f},
        {"Ambient [B]", &m_ambientColour[2], 0.05f},
        {"Fog Near Dist", &m_fogNear, 50},
        {"Fog Far Dist", &m_fogFar, 50},
        {"Fog [R]", &m_fogColour[0], 1},
        {"Fog [G]", &m_fogColour[1], 1},
        {"Fog [B]", &m_fogColour[2], 1},
        {"Shadow Dir [X]", &m_shadowDirection[0], 0.05f},
        {"Shadow Dir [Y]", &m_shadowDirection[1], 0.05f},
        {"Shadow Dir [Z]", &m_shadowDirection[2], 0.05f},
    };
    // The array ends with this call, but what goes to the menu are pointers to members and string
    // literals, which stay.
    for (const auto& [label, value, step] : items) {
        g_gui->AddFloatRefItem(label, 0, "gamedebug", "Game Debug", value, step);
    }
}

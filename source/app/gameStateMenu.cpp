// The debug menus of game states, not the player's.
#include <iterator>

#include "core/displaySettings.h"
#include "debug/gui.h"
#include "states/resourceGameState.h"
#include "states/screens.h"

namespace {

struct MenuItem {
    const char* menu;
    const char* label;
    void (*choose)(QGM_GameState& state);
};

template <QGM_EBattleType type>
void PushBattle(QGM_GameState&) {
    OpenBattle(type, "Battle");
}

constexpr MenuItem g_stateItems[] = {
    {"File", "End State", [](auto& state) { state.RequestShutdown(); }},
    {"File", "Restart State", [](auto& state) { state.Restart(); }},
    {"File", "Screenshot", [](auto&) { g_displaySettings.RequestScreenShot(); }},
    {"File", "Exit Menu", [](auto&) {}},
    {"New State", "Model Viewer", [](auto&) { OpenNextState(QGM_NEXT_MODELVIEWER); }},
    {"New State", "Credits", [](auto&) { OpenNextState(QGM_NEXT_CREDITS); }},
    {"New State", "Name Entry",
     [](auto&) {
         static char name[] = {'L', 'C', 'N', 'Z', 'F', 'T'};
         OpenNameEntry(name);
     }},
    {"New State", "Pad explanation", [](auto& state) { OpenPadHelp(state.m_padHelp.get()); }},
    {"New State", "Robot Card explanation", [](auto&) { OpenRobotCardHelp(); }},
    {"New State", "Explore", [](auto&) { CreateExplore(); }},
    {"New State", "Battle (Singleplayer)", PushBattle<QGM_BATTLE_DEBUG>},
    {"New State", "Battle (Auto play)", PushBattle<QGM_BATTLE_DEMOTEAMS>},
    {"New State", "Battle (Multiplayer)", PushBattle<QGM_BATTLE_TWOPLAYERS>},
    {"New State", "Robot's Garage", [](auto&) { OpenGarage(); }},
    {"New State", "Save Game State", [](auto&) { OpenLoadSave(QGM_SAVE_GLOBAL, "Save Global"); }},
    {"New State", "Next Level State", [](auto&) { OpenNextState(QGM_NEXT_DISTRICT); }},
};

int GuiCallback_GameState(_QGM_GuiItem item, void* state) {
    if (item.id < 0 || item.id >= int(std::size(g_stateItems))) return 0;
    g_stateItems[item.id].choose(*static_cast<QGM_GameState*>(state));
    return 1;
}

int GuiCallback_ResGameState(_QGM_GuiItem, void* state) {
    static_cast<QGM_ResourceGameState*>(state)->InitFog();
    return 1;
}

}  // namespace

void QGM_GameState::CreateGUI() {
    g_gui->RegisterCallback("gamestate", GuiCallback_GameState, this);
    g_gui->AddMenu("File", nullptr);
    g_gui->AddMenu("New State", "File");
    for (int i = 0; i < int(std::size(g_stateItems)); ++i) {
        g_gui->AddItem(g_stateItems[i].label, i, "gamestate", g_stateItems[i].menu);
    }
}

void QGM_ResourceGameState::CreateGUI() {
    QGM_GameState::CreateGUI();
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
    for (const auto& [label, value, step] : items) {
        g_gui->AddFloatRefItem(label, 0, "gamedebug", "Game Debug", value, step);
    }
}

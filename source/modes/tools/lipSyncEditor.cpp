/*
 * Edits how the nodes of a face follow speech, with a speaker on view to try it on. Edit takes in
 * a copy of a definition, and SetNewCharacter loads the actor it is meant for. From then on Update
 * hands each frame to one of three modes: viewing, choosing a field and changing it. Y switches
 * between the first two, and A leads from a chosen value into changing it and back. m_row and
 * m_column name the field for both the input and the drawing, where column 0 is the node itself
 * and 1 to 9 are its values.
 */
#include "lipSyncEditor.h"

#include <algorithm>
#include <numbers>

#include "bActor/controller.h"
#include "bDisplay/texture.h"
#include "bMaths/quaternion.h"
#include "bMaths/random.h"
#include "core/controller.h"
#include "core/displaySettings.h"
#include "core/frameInfo.h"
#include "core/renderStates.h"
#include "debug/debugDisplay.h"
#include "debug/debugList.h"
#include "debug/gui.h"
#include "resources/actorResource.h"
#include "resources/packageManager.h"
#include "resources/resourceManager.h"
#include "sound/speechManager.h"

namespace {

struct Speaker {
    const char* model;
    std::string package;
};

// As definitions count them.
const Speaker& SpeakerOf(int character) {
    // The place in this list is the number that a definition stores as its character, so the order
    // can't change. It is built on the first call because the package names are made at run time.
    static const Speaker speakers[] = {
        {"halden.obe", CharPackageName(QGM_CHAR_HALDEN)},     {"lorna.obe", CharPackageName(QGM_CHAR_LORNA)},
        {"ebbert.obe", CharPackageName(QGM_CHAR_EBBERT)},     {"sazzo.obe", CharPackageName(QGM_CHAR_SAZZO)},
        {"pikkel.obe", CharPackageName(QGM_CHAR_PIKKEL)},     {"vossa.obe", CharPackageName(QGM_CHAR_VOSSA)},
        {"marit.obe", CharPackageName(QGM_CHAR_MARIT)},       {"garno.obe", RobotPackageName(QGM_ROBOT_GARNO, 0)},
        {"strunn.obe", RobotPackageName(QGM_ROBOT_STRUNN, 0)}};
    static_assert(std::size(speakers) == kLipSyncCharacters);
    return speakers[character];
}

constexpr int kValues = 9;  // of a node: turns, moves and thresholds, on three axes each
constexpr const char* kGroups[] = {"Angles", "Positions", "Thresholds"};
constexpr char kTestLine[] = "212hn1.wav";
constexpr float kEyeLevel = 312.5f, kLeft = -220, kRow = 16;
constexpr QGM_Colour kText = {100, 100, 0};

}  // namespace

// ---- Who speaks

QGM_LipSyncEditor::QGM_LipSyncEditor(const char* name) : QGM_ResourceGameState(name) {
    m_pivotCamera.SetInfo(0, kEyeLevel, 0, 0, 0, 0, 25, BPIVOT_INVERT);
    m_pivotCamera.SetDistance(500, 0, 6250);  // the face is free of the texts
    m_pivotCamera.SetupAutoBindings(0);
    g_displaySettings.SetupCameraInstance(&m_pivotCamera);
    const _QGM_Fx* const definition = g_fxData->FindEffect("defaultlips");
    Edit(definition ? *definition : _QGM_Fx{.name = "defaultlips", .type = QGM_FX_LIPSYNC});
}

// Speech was given the actor in PlaySpeech, so it is stopped before the actor goes.
QGM_LipSyncEditor::~QGM_LipSyncEditor() {
    g_speechManager->StopSpeech();
    g_resourceManager->RemoveResource(m_actor);
}

int QGM_LipSyncEditor::Activate() {
    QGM_ResourceGameState::Activate();
    // Depends on the character, so whoever changes the character calls Activate again afterwards.
    g_packageManager->SetPackagePriority(SpeakerOf(Character()).package, QGM_PRIORITY_NEEDED);
    m_pivotCamera.Activate();
    return 1;
}

void QGM_LipSyncEditor::Edit(const _QGM_Fx& definition) {
    m_lipSync = definition;
    SetNewCharacter(Character());
    m_mode = QGM_LIPSYNC_VIEW;
}

void QGM_LipSyncEditor::SetNewCharacter(int character) {
    constexpr uint32_t kFlags = QGM_ACTOR_ANIMATED | QGM_ACTOR_DRAWN | QGM_ACTOR_UPDATED;
    // The clamp lets a step go one past either end, which Wrapped then brings round: with 9
    // characters, -1 becomes 8 and 9 becomes 0. It also keeps a stray number from a definition
    // within reach of SpeakerOf, which doesn't check its index. This has to come first, as
    // Character() is read from the definition below.
    m_lipSync.Set(0, Wrapped(std::clamp(character, -1, kLipSyncCharacters), kLipSyncCharacters));
    const auto& [model, package] = SpeakerOf(Character());
    if (m_actor) g_resourceManager->RemoveResource(m_actor);
    m_actor = g_resourceManager->AddResource(new QGM_ActorResource(PackageCRC(package), model, "breathe", kFlags));
    SetRow(0);
}

void QGM_LipSyncEditor::PlaySpeech() {
    QGM_LipSyncData lips;
    // Read from the definition at each press, so changes show when the line is played again.
    lips.SetupParms(m_lipSync);
    g_speechManager->Speak(bkStringCRC(kTestLine), m_actor, lips);
}

// ---- Editing

void QGM_LipSyncEditor::SetRow(int row) {
    m_row = Wrapped(row, kLipSyncNodes);
    // A node that is switched off shows only its name, so there is no value for the column to
    // stand on.
    if (!IsEnabled(m_row)) m_column = 0;
}

// Ten columns with the name, so a step right from 9 comes back to 0.
void QGM_LipSyncEditor::SetColumn(int column) { m_column = IsEnabled(m_row) ? Wrapped(column, 1 + kValues) : 0; }

_TBActorNodeInstance* QGM_LipSyncEditor::Node() const {
    const char* const name = g_lipSyncNodeNames[Character()][m_row];
    // A character may have no node for a row, which its empty name tells. Callers have to expect
    // null.
    return name[0] ? m_actor->FindNode(name) : nullptr;
}

void QGM_LipSyncEditor::ModifyField(int steps) {
    // L wins when both are held.
    const float step = IsHeld(QGM_BUTTON_L) ? 1 : IsHeld(QGM_BUTTON_R) ? 0.01f : 0.1f;
    m_lipSync.Set(LipSyncParameter(m_row) + m_column, Value(m_column) + float(steps) * step);
    SetAdditionalNodeProperties();
}

// Shows what the chosen value does while the mouth is a little open. A threshold counts for both turn and move.
void QGM_LipSyncEditor::SetAdditionalNodeProperties() {
    constexpr float kMouth = 40, kWidest = 255;
    // Needs a column from 1 on, as column 0 would give an axis of -1; both callers see to that.
    // Column 5 gives group 1 and axis 1, the move along y.
    const int group = (m_column - 1) / 3, axis = (m_column - 1) % 3;
    const float above = kMouth - Value(7 + axis);
    _TBActorNodeInstance* const node = Node();
    if (!node) return;
    float angles[3] = {}, position[4] = {0, 0, 0, 1}, turn[4];
    // The turn is a quarter circle for each 255 above the threshold, times the value. With a
    // threshold of 10, 30 is left of the 40, and a value of 1 turns by 30 x 1.571 / 255 = 0.185
    // radians, about 11 degrees. The move below has no such scale: a value of 0.1 gives 30 x 0.1 =
    // 3 units.
    if (group != 1) angles[axis] = above * Value(1 + axis) * std::numbers::pi_v<float> / 2 / kWidest;
    if (group != 0) position[axis] = above * Value(4 + axis);
    bmEulerToQuatXYZ(turn, angles[0], angles[1], angles[2]);
    baSetAdditionalNodeOrientation(node, turn);
    baSetAdditionalNodePosition(node, position);
}

void QGM_LipSyncEditor::ResetNode() {
    _TBActorNodeInstance* const node = Node();
    if (!node) return;
    // What was added stays on the node until it is replaced, so the pose of the test has to be
    // taken off when the change is done.
    baSetAdditionalNodeOrientation(node, bIdentityQuaternion);
    baSetAdditionalNodePosition(node, bIdentityVector);
}

// ---- A frame

void QGM_LipSyncEditor::Update() {
    QGM_ResourceGameState::Update();
    if (m_paused) return;
    if (m_mode == QGM_LIPSYNC_VIEW)
        UpdateView();
    else if (m_mode == QGM_LIPSYNC_CHOOSE)
        UpdateChoice();
    else
        UpdateChange();

    float head[4] = {0, kEyeLevel, 0, 1};
    m_actor->GetNodePosition(m_actor->FindNode("head"), head);
    // The camera follows the head as it moves in the animation, and m_rise keeps the height chosen
    // in the view on top of that.
    m_pivotCamera.SetFocus(head[0], head[1] + m_rise, head[2]);
}

void QGM_LipSyncEditor::UpdateView() {
    constexpr float kSpeed = 625;                  // units a second
    const bool turns = IsHeld(QGM_BUTTON_STICKY);  // the stick counts as up and down, too
    if (!turns) m_rise += float(IsHeld(QGM_BUTTON_UP) - IsHeld(QGM_BUTTON_DOWN)) * kSpeed * g_frame.m_frameTime;
    m_pivotCamera.Update(1);
    if (IsPressed(QGM_BUTTON_Y)) m_mode = QGM_LIPSYNC_CHOOSE;
    if (IsPressed(QGM_BUTTON_X)) PlaySpeech();
}

void QGM_LipSyncEditor::UpdateChoice() {
    if (IsPressed(QGM_BUTTON_Y)) m_mode = QGM_LIPSYNC_VIEW;
    if (IsPressed(QGM_BUTTON_X)) PlaySpeech();
    // Opposite buttons pressed together cancel out to 0, and nothing moves.
    if (const int step = IsPressed(QGM_BUTTON_DOWN) - IsPressed(QGM_BUTTON_UP)) SetRow(m_row + step);
    if (const int step = IsPressed(QGM_BUTTON_RIGHT) - IsPressed(QGM_BUTTON_LEFT)) SetColumn(m_column + step);
    if (const int step = IsPressed(QGM_BUTTON_R) - IsPressed(QGM_BUTTON_L)) {
        SetNewCharacter(Character() + step);
        Activate();  // its package is another one
    }
    // Without a node in this actor there is nothing to switch or to pose, so A does nothing on
    // such a row.
    if (!IsPressed(QGM_BUTTON_A) || !Node()) return;
    if (m_column == 0) {
        m_lipSync.Set(LipSyncParameter(m_row), !IsEnabled(m_row));
    } else {
        SetAdditionalNodeProperties();
        m_mode = QGM_LIPSYNC_CHANGE;
    }
}

void QGM_LipSyncEditor::UpdateChange() {
    // Each step is written to the definition at once, so A only leaves this mode and there is no
    // way back to the old value.
    if (const int step = IsPressed(QGM_BUTTON_RIGHT) - IsPressed(QGM_BUTTON_LEFT)) ModifyField(step);
    if (!IsPressed(QGM_BUTTON_A)) return;
    ResetNode();
    m_mode = QGM_LIPSYNC_CHOOSE;
}

// ---- Drawing

void QGM_LipSyncEditor::PostDraw() {
    // Without comparing depth, the texts and the axes show even where the face is in front of
    // them.
    const QGM_RenderStates states{{BRENDERSTATE_DEPTHWRITE, 0}, {BRENDERSTATE_DEPTHCOMPARE, BDEPTH_ALWAYS}};
    m_saver.Draw(kLeft, 205);
    if (m_mode != QGM_LIPSYNC_VIEW) {
        Print(kLeft, 183, kText, "Node");
        for (float x = -110; const char* group : kGroups) {
            Print(x, 183, kText, "%s", group);
            x += 110;
        }
        for (int row = 0; row < kLipSyncNodes; ++row) DrawRow(row, 151 - kRow * float(row));
    }
    DrawHelp();
    if (m_mode == QGM_LIPSYNC_CHANGE) DrawAxis();
}

void QGM_LipSyncEditor::DrawRow(int row, float y) const {
    constexpr float kGroupWidth = 110, kLetter = 5;
    // While a value is being changed its colour turns from light grey to red, as green and blue
    // drop from 200 to 50.
    const uint8_t light = m_mode == QGM_LIPSYNC_CHANGE ? 50 : 200;
    const bool isSelected = row == m_row;
    const QGM_Colour base = isSelected ? QGM_Colour{50, 120, 50} : QGM_Colour{0, 70, 0};
    const auto colourOf = [&](int column) {
        return isSelected && column == m_column ? QGM_Colour{200, light, light} : base;
    };
    const char* const name = g_lipSyncNodeNames[Character()][row];
    if (!IsEnabled(row)) return Print(kLeft, y, isSelected ? base : QGM_Colour{32, 32, 32}, "%s", name);
    Print(kLeft, y, colourOf(0), "%s", name);
    float x = 0;
    for (int value = 0; value < kValues; ++value) {
        // Each group starts under its heading, at -110, 0 and 110. Within a group the next value
        // follows the length of the text before it: "0.50  " has 6 letters and moves it on by 30.
        if (value % 3 == 0) x = kGroupWidth * float(value / 3 - 1);
        const std::string text = FormatText("%.2f  ", double(m_lipSync.Number(LipSyncParameter(row) + 1 + value)));
        Print(x, y, colourOf(1 + value), "%s", text.c_str());
        x += kLetter * float(text.size());
    }
}

void QGM_LipSyncEditor::DrawHelp() const {
    if (m_mode == QGM_LIPSYNC_VIEW) {
        Print(kLeft, 151, kText, "Press [Y] to go to Edit mode");
        Print(kLeft, 119, kText, "Press [X] to play/restart speech");
    } else if (m_mode == QGM_LIPSYNC_CHOOSE) {
        Print(kLeft, -89, kText, "Press [Y] to go to View mode");
        Print(kLeft, -105, kText, "Press [L] / [R] to change character");
        Print(kLeft, -121, kText, "Press [X] to play/restart speech");
        Print(kLeft, -137, kText, "%s",
              m_column ? "Press [A] to edit field" : "Press [A] to toggle whether node is affected");
    } else {
        Print(kLeft, -89, kText, "Press [Left] / [Right] to edit");
        Print(kLeft, -105, kText, "Press [A] to confirm");
        Print(kLeft, -121, kText, "Hold [L] / [R] for larger / smaller steps");
    }
}

// Of the node: x is red, y green and z blue.
void QGM_LipSyncEditor::DrawAxis() const {
    constexpr float kLength = 150;
    constexpr QGM_Colour kColours[] = {{255, 0, 0, 255}, {0, 255, 0, 255}, {0, 0, 255, 255}};
    const _TBActorNodeInstance* const node = Node();
    if (!node) return;
    _TBPrimVertex lines[6], *out = lines;
    for (int axis = 0; axis < 3; ++axis) {
        for (const float length : {0.f, kLength}) {
            const auto& [r, g, b, a] = kColours[axis];
            // Two points for each axis, the node's own origin and one 150 units along the axis.
            // GetNodePosition turns both into world space, so the lines show how the node is
            // turned.
            float point[4] = {0, 0, 0, 1}, world[4];
            point[axis] = length;
            m_actor->GetNodePosition(node, world, point);
            *out++ = {.x = world[0], .y = world[1], .z = world[2], .r = r, .g = g, .b = b, .a = a};
        }
    }
    bdPushProjectionMode(BPROJECTION_PERSPECTIVE);
    // The points are in the world already and must not be moved by an object's matrix again.
    bdSetIdentityObjectMatrix();
    bdSetTexture(0, nullptr);
    bdDrawPrimitive(BPRIMKIND_LINES, lines, int(std::size(lines)));
    bdPopProjectionMode();
}

// ---- The debug menu

enum QGM_ELipSyncEditorItem {
    QGM_LIPSYNC_SAVE,
    QGM_LIPSYNC_NEW,
    QGM_LIPSYNC_EDIT  // and one for each definition
};

void QGM_LipSyncEditor::CreateGUI() {
    static const char kMenu[] = "Lip Sync", kCallback[] = "lseditor";
    const char* const list = g_fxTypes[QGM_FX_LIPSYNC].name;
    QGM_ResourceGameState::CreateGUI();
    m_pivotCamera.TakeBackZoom();  // the stick opened the menus
    g_gui->RegisterCallback(kCallback, GuiCallback_LsEditor, this);
    g_gui->AddMenu(kMenu, nullptr);
    g_gui->AddItem("Save Current", QGM_LIPSYNC_SAVE, kCallback, kMenu);
    g_gui->AddSeparator(kMenu);
    g_gui->AddMenu(list, kMenu);
    g_gui->AddItem("New Effect", QGM_LIPSYNC_NEW, kCallback, list);
    g_gui->AddSeparator(list);
    for (int id = QGM_LIPSYNC_EDIT; const _QGM_Fx& fx : g_fxData->m_effects) {
        if (fx.nameCRC != NameCRC{} && fx.type == QGM_FX_LIPSYNC) g_gui->AddItem(fx.name, id, kCallback, list);
        // Counts entries that aren't listed, too, so that an id less QGM_LIPSYNC_EDIT is the place
        // in m_effects. The effect at place 5 has id 7, whatever stands before it.
        ++id;
    }
}

int QGM_LipSyncEditor::GuiCallback_LsEditor(_QGM_GuiItem item, void* context) {
    auto* const editor = static_cast<QGM_LipSyncEditor*>(context);
    if (item.id == QGM_LIPSYNC_SAVE) {
        editor->SaveLipSync();
        return 1;
    }
    if (item.id == QGM_LIPSYNC_NEW) {
        _QGM_Fx fx = {.type = QGM_FX_LIPSYNC};
        std::snprintf(fx.name, sizeof fx.name, "New%s%d", g_fxTypes[fx.type].name, bmRand() % 100);
        editor->Edit(fx);
    } else {
        editor->Edit(g_fxData->m_effects[item.id - QGM_LIPSYNC_EDIT]);
    }
    // Edit may have brought in another character, whose package needs its priority raised.
    editor->Activate();
    return 0;
}

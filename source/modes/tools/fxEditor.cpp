/*
 * Edits an effect's parameters in place while the effect runs at m_position. The menu made by
 * CreateGUI leads through its callback to Select, NewEffect or SaveEffect, and Update then lets
 * the pad pick a row and change its value. The selected effect is kept as the CRC of its name and
 * looked up when it is needed, so Update and both drawing methods check for none first. Parameters
 * are matched to the rows of g_fxParameters by position alone: row i describes parameter i.
 */
#include "fxEditor.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "bDisplay/texture.h"
#include "bKernel/resource.h"
#include "bMaths/random.h"
#include "core/controller.h"
#include "core/frameInfo.h"
#include "core/renderStates.h"
#include "debug/debugDisplay.h"
#include "debug/gui.h"
#include "effects/fxManager.h"
#include "resources/packageManager.h"
#include "states/resourceGameState.h"

constexpr float kLifetime = 9999;

// ---- The selected effect

void QGM_FxEditor::Start() {
    // Gets the address of m_position rather than a copy, so the running effect can follow what
    // Update writes there.
    auto where = std::make_unique<QGM_TrackingVectorTransformInfo>(&m_position, nullptr, nullptr);
    m_state->m_fxManager->StartEffect(m_selected, std::move(where), kLifetime, 0);
}

void QGM_FxEditor::Stop() { m_state->m_fxManager->StopEffect(m_selected); }

void QGM_FxEditor::Select(const _QGM_Fx& fx) {
    // The old effect must be stopped before m_selected changes, since Stop goes by it. The row
    // goes back to 0 because the new type may have fewer rows.
    if (m_startOnSelect) Stop();
    m_selected = fx.nameCRC;
    m_param = 0;
    if (m_startOnSelect) Start();
}

const _QGM_Fx* QGM_FxEditor::NewEffect(int type) {
    constexpr int kNumbers = 100;
    _QGM_Fx* const fx = g_fxData->FindFreeEffectSlot();
    if (!fx) return nullptr;
    *fx = {.type = type};
    int number = bmRand() % kNumbers;
    // Counts up from a random number until the name is free: with 57 and 58 taken, 57 ends at 59.
    // The number may pass 99, as only the start is limited.
    do {
        std::snprintf(fx->name, sizeof fx->name, "New%s%d", g_fxTypes[type].name, number++);
    } while (g_fxData->FindEffect(fx->name));
    fx->nameCRC = bkStringCRC(fx->name);
    // Each branch moves i on once, so that parameter and row stay in step. Set has to get the type
    // that is read back later, so the start of a count, held as a float, is turned into an int
    // first.
    for (int i = 0; const QGM_FxParameter& row : g_fxParameters[size_t(type)]) {
        if (row.kind == QGM_FXPARAMETER_TEXTURE)
            fx->Set(i++, bkStringCRC(row.startTexture));
        else if (row.kind == QGM_FXPARAMETER_NUMBER)
            fx->Set(i++, row.start);
        else
            fx->Set(i++, int(row.start));
    }
    Select(*fx);
    return fx;
}

// ---- Editing

int QGM_FxEditor::TakesPad() const { return m_editMode && Selected() && !IsHeld(QGM_BUTTON_X); }

void QGM_FxEditor::Update() {
    constexpr float kTrackSize = 200;
    if (m_state->m_paused) return;
    m_clock += g_frame.m_frameTime;
    if (m_tracking) {
        // Each axis swings between -200 and 200 at its own speed. The fourth element stays 1 in
        // both branches.
        for (int axis = 0; const float speed : {1.f, 0.7f, 1.4f})
            m_position[axis++] = std::sin(m_clock * speed) * kTrackSize;
    } else {
        std::fill_n(m_position, 3, 0.f);
    }

    _QGM_Fx* const fx = TakesPad() ? Selected() : nullptr;
    // A type without rows ends here, because SelectParam takes the remainder by their count and
    // ChangeParam needs a valid row.
    if (!fx || g_fxParameters[size_t(fx->type)].empty()) return;
    SelectParam();
    const bool restarts = ChangeParam(*fx, g_fxParameters[size_t(fx->type)][size_t(m_param)]);
    if (m_restartOnChange && (restarts || IsHeld(QGM_BUTTON_A))) {
        Stop();
        Start();
    }
}

// At once, and from half a second on in every frame.
static bool Repeats(int button, float& timer) {
    constexpr float kDelay = 0.5f;
    const bool isHeld = IsHeld(button), repeats = isHeld && timer <= 0;
    // While released, the timer is -1. The first update of a press repeats and sets 0.5; then it
    // runs down to exactly 0, where every update repeats. It must not fall below 0 while held, or
    // the delay would begin anew.
    timer = !isHeld ? -1 : timer < 0 ? kDelay : std::max(timer - g_frame.m_frameTime, 0.f);
    return repeats;
}

void QGM_FxEditor::SelectParam() {
    const int count = int(g_fxParameters[size_t(Selected()->type)].size());
    // Adding count - 1 steps back without a negative remainder: from row 0 of 5 it gives 4.
    if (Repeats(QGM_BUTTON_UP, m_upRepeat)) m_param = (m_param + count - 1) % count;
    if (Repeats(QGM_BUTTON_DOWN, m_downRepeat)) m_param = (m_param + 1) % count;
}

// Of the effects' package, in the order in which they were loaded. What has none goes on to the first.
static NameCRC StepTexture(NameCRC texture, int step) {
    const QGM_Package* const package = g_packageManager->GetPackageHandle(kFxPackage);
    std::vector<NameCRC> names;
    for (_TBResourceInfo* info = nullptr; (info = bkWalkResourceList(BRES_TEXTURE, info));) {
        // The walk isn't limited to one package, so textures of others are dropped here. While the
        // effects' package has no index, nothing is collected and the texture stays as it is.
        if (package->m_index && bIsSamePackage(info->packageId, package->m_index->packageId) &&
            info->name != NameCRC{})
            names.push_back(info->name);
    }
    if (names.empty()) return texture;
    const auto found = std::ranges::find(names, texture);
    if (found == names.end()) return names.front();
    const int count = int(names.size()), position = int(found - names.begin());
    // The step is -1 or 1, so adding count once is enough: from position 0 of 3, a step back gives
    // 2.
    return names[size_t((position + count + step) % count)];
}

// What comes only now and then comes again at once, so that each change is seen.
static bool ComesRarely(const _QGM_Fx& fx) {
    constexpr float kLongPause = 1;
    const auto& rows = g_fxParameters[size_t(fx.type)];
    const auto pause = std::ranges::find(rows, true, &QGM_FxParameter::isPause);
    // The place of the row in the table is also the index of the parameter. A pause of 1 second or
    // less needs no restart, one of 2.5 does.
    return pause != rows.end() && fx.Number(int(pause - rows.begin())) > kLongPause;
}

// Whether the effect must start again for it.
bool QGM_FxEditor::ChangeParam(_QGM_Fx& fx, const QGM_FxParameter& row) const {
    const int held = IsHeld(QGM_BUTTON_RIGHT) - IsHeld(QGM_BUTTON_LEFT);
    const int pressed = IsPressed(QGM_BUTTON_RIGHT) - IsPressed(QGM_BUTTON_LEFT);
    const bool isLarge = IsHeld(QGM_BUTTON_L), isSmall = IsHeld(QGM_BUTTON_R);
    // The raw 32 bits are compared, which works for numbers, counts and textures alike.
    const uint32_t before = fx.parameters[m_param];
    if (row.kind == QGM_FXPARAMETER_TEXTURE) {
        if (pressed) fx.Set(m_param, StepTexture(fx.Name(m_param), pressed));
    } else if (row.kind == QGM_FXPARAMETER_NUMBER) {
        const float step = isLarge ? 0.1f : isSmall ? 0.001f : 0.01f;
        if (held) fx.Set(m_param, fx.Number(m_param) + float(held) * step);
        if (IsPressed(QGM_BUTTON_B)) fx.Set(m_param, std::trunc(fx.Number(m_param)));
    } else {
        // Choices and, with R, counts move by one for each press, so a held button can't run past
        // the wanted value. Here R wins over L, while for numbers L wins.
        const bool isSingle = row.kind == QGM_FXPARAMETER_CHOICE || isSmall;
        const int change = isSingle ? pressed : held * (isLarge ? 10 : 1);
        if (change) fx.Set(m_param, fx.Integer(m_param) + change);
    }
    return fx.parameters[m_param] != before && (row.restarts || ComesRarely(fx));
}

// ---- Drawing

void QGM_FxEditor::Draw() {
    constexpr int kHalf = 8;
    constexpr float kSquare = 250, kHeight = -1, kEdge = kHalf * kSquare;
    const _QGM_Fx* const fx = Selected();
    if (fx && g_fxTypes[fx->type].pass == QGM_FXPASS_BACKGROUND) return;
    // Each of the 17 passes makes two lines, one along z and one along x, so there are 4 * 17 = 68
    // points. The lines lie 250 apart, from -2000 to 2000.
    _TBPrimVertex points[4 * (2 * kHalf + 1)], *out = points;
    for (int line = -kHalf; line <= kHalf; ++line) {
        const float at = float(line) * kSquare;
        for (const auto& [x, z] : {std::pair{at, -kEdge}, {at, kEdge}, {-kEdge, at}, {kEdge, at}})
            *out++ = {.x = x, .y = kHeight, .z = z, .r = 180, .g = 180, .b = 255, .a = 64};
    }
    const QGM_RenderStates states{{BRENDERSTATE_DEPTHWRITE, 0},
                                  {BRENDERSTATE_DEPTHCOMPARE, BDEPTH_ALWAYS},
                                  {BRENDERSTATE_LIGHTING, 0},
                                  {BRENDERSTATE_BLENDING, 1},
                                  {BRENDERSTATE_BLENDMODE, BBLEND_ALPHA}};
    bdPushProjectionMode(BPROJECTION_PERSPECTIVE);
    bdSetIdentityObjectMatrix();
    bdSetTexture(0, nullptr);
    bdDrawPrimitive(BPRIMKIND_LINES, points, int(std::size(points)));
    bdPopProjectionMode();
}

void QGM_FxEditor::DrawParams() {
    constexpr float kRow = 12, kGap = 4, kEdge = 150;
    const QGM_RenderStates states{{BRENDERSTATE_DEPTHWRITE, 0}, {BRENDERSTATE_DEPTHCOMPARE, BDEPTH_ALWAYS}};
    m_saver.Draw(-200, m_editMode ? 205 : 130);  // free of the owner's own texts
    if (!m_editMode) return;
    const _QGM_Fx* const fx = Selected();
    if (!fx) return Print(-100, 0, {200, 0, 0}, "Please select an effect from the menu");
    const auto& rows = g_fxParameters[size_t(fx->type)];
    const auto height = [&](int row) { return kRow + (rows[size_t(row)].gapBelow ? kGap : 0); };
    float y = 0;
    // The selected row stays at 0 and the others are laid out from it. Both loops take the height
    // of the upper row of a pair, 12 or, with a gap below, 16, so the spacing doesn't depend on
    // which row is selected.
    for (int row = m_param - 1; row >= 0 && (y += height(row)) <= kEdge; --row) DrawParam(row, y);
    y = 0;
    for (int row = m_param; row < int(rows.size()) && y >= -kEdge; y -= height(row++)) DrawParam(row, y);
}

void QGM_FxEditor::DrawParam(int index, float y) const {
    constexpr float kName = -200, kValue = 0, kHelp = -200;
    constexpr QGM_Colour kRed = {200, 0, 0}, kYellow = {100, 100, 0};
    const _QGM_Fx& fx = *Selected();
    const QGM_FxParameter& row = g_fxParameters[size_t(fx.type)][size_t(index)];
    const bool isSelected = index == m_param;
    Print(kName, y, isSelected ? kRed : kYellow, "%s%s", row.of, row.name);
    if (isSelected) {
        Print(kName, kHelp, kRed, "%s", row.help);
        if (row.restarts) Print(kName - 10, kHelp, {200, 40, 40}, "*");
    }

    const QGM_Colour colour = isSelected ? kYellow : kRed;
    if (row.kind == QGM_FXPARAMETER_NUMBER) return Print(kValue, y, colour, "%.3f", double(fx.Number(index)));
    if (row.kind != QGM_FXPARAMETER_TEXTURE) return Print(kValue, y, colour, "%d", fx.Integer(index));
    if (const char* name = FindTextureName(fx.Name(index))) Print(kValue, y, colour, "%s", name);
    auto* const texture = static_cast<_TBTexture*>(
        bkFindResourceByCRC(BRES_TEXTURE, fx.Name(index), bNULLPackageId, kAnyResourceGroup, 0));
    if (isSelected && texture) g_debug.DrawRectangle(120, y - 44, 64, 64, 127, 127, 127, 128, texture);
}

// ---- The debug menu

namespace {

// The callback tells the items apart by ranges of ids, so the order counts. The six backgrounds
// take 4 to 9 and fill the space before QGM_FXEDITOR_NEW exactly; a seventh would be taken for a
// new effect.
enum QGM_EFxEditorItem {
    QGM_FXEDITOR_RESETLIST,
    QGM_FXEDITOR_SWITCH = 2,
    QGM_FXEDITOR_SAVE,
    QGM_FXEDITOR_BACKGROUND,
    QGM_FXEDITOR_NEW = 10,                                 // and one for each type
    QGM_FXEDITOR_CHOOSE = QGM_FXEDITOR_NEW + QGM_FX_COUNT  // and one for each definition
};

constexpr struct {
    const char* name;
    float colour[4];
} kBackgrounds[] = {{"Black", {0, 0, 0, 1}}, {"Grey", {117, 127, 127, 1}}, {"White", {234, 254, 254, 1}},
                    {"Red", {117, 0, 0, 1}}, {"Blue", {58, 63, 190, 1}},   {"Green", {58, 190, 63, 1}}};

constexpr char kCallback[] = "fxeditor";

void AddEffect(const _QGM_Fx& fx) {
    // The id carries the place in m_effects, so fx must be an element of that table and not a
    // copy.
    const int id = QGM_FXEDITOR_CHOOSE + int(&fx - g_fxData->m_effects);
    g_gui->AddItem(fx.name, id, kCallback, g_fxTypes[fx.type].name);
}

}  // namespace

void QGM_FxEditor::CreateGUI() {
    static const char kMenu[] = "Effects", kBackground[] = "Background";
    g_gui->RegisterCallback(kCallback, GuiCallback_FxEditor, this);
    g_gui->AddMenu(kMenu, nullptr);
    g_gui->AddItem("Reset List", QGM_FXEDITOR_RESETLIST, kCallback, kMenu);
    g_gui->AddSeparator(kMenu);
    // The menu gets the address of each flag, and the callback does nothing for them, so both can
    // share one id.
    g_gui->AddBooleanRefItem("Edit Mode", QGM_FXEDITOR_SWITCH, kCallback, kMenu, &m_editMode);
    g_gui->AddBooleanRefItem("Tracking Mode", QGM_FXEDITOR_SWITCH, kCallback, kMenu, &m_tracking);
    g_gui->AddSeparator(kMenu);
    g_gui->AddItem("Save Current", QGM_FXEDITOR_SAVE, kCallback, kMenu);
    g_gui->AddSeparator(kMenu);
    g_gui->AddMenu(kBackground, kMenu);
    for (int id = QGM_FXEDITOR_BACKGROUND; const auto& background : kBackgrounds)
        g_gui->AddItem(background.name, id++, kCallback, kBackground);
    g_gui->AddSeparator(kMenu);
    for (int type = 0; type < QGM_FX_COUNT; ++type) {
        const char* const name = g_fxTypes[type].name;
        if (!g_fxTypes[type].make) continue;  // it has a tool of its own, or nothing to show
        g_gui->AddMenu(name, kMenu);
        g_gui->AddItem("New Effect", QGM_FXEDITOR_NEW + type, kCallback, name);
        g_gui->AddSeparator(name);
    }
    for (const _QGM_Fx& fx : g_fxData->m_effects) {
        // Free slots and unknown types are ruled out first, as the type indexes g_fxTypes in the
        // next line.
        const bool isKnown = fx.nameCRC != NameCRC{} && fx.type >= 0 && fx.type < QGM_FX_COUNT;
        if (isKnown && g_fxTypes[fx.type].make) AddEffect(fx);
    }
}

int QGM_FxEditor::GuiCallback_FxEditor(_QGM_GuiItem item, void* context) {
    auto* const editor = static_cast<QGM_FxEditor*>(context);
    switch (item.id) {
        case QGM_FXEDITOR_RESETLIST: g_gui->RequestReset(); return 1;
        case QGM_FXEDITOR_SWITCH: return 0;
        case QGM_FXEDITOR_SAVE: editor->SaveEffect(); return 1;
        default: break;
    }
    if (item.id < QGM_FXEDITOR_NEW) {
        std::ranges::copy(kBackgrounds[item.id - QGM_FXEDITOR_BACKGROUND].colour, editor->m_state->m_clearColour);
    } else if (item.id < QGM_FXEDITOR_CHOOSE) {
        if (const _QGM_Fx* fx = editor->NewEffect(item.id - QGM_FXEDITOR_NEW)) AddEffect(*fx);
    } else {
        editor->Select(g_fxData->m_effects[item.id - QGM_FXEDITOR_CHOOSE]);
    }
    return 0;
}

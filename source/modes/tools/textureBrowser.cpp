/*
 * Lays out the engine's textures in rows and lets the user scroll through them and pick a scale
 * from the debug menu. Update moves m_scroll, and Draw walks the texture list with a cursor that
 * DrawTexture moves on: x, y and the height of the current row. The length of the layout comes out
 * of that walk, so it is Draw that limits m_scroll, for the next frame.
 */
#include "textureBrowser.h"

#include <algorithm>
#include <cmath>

#include "bDisplay/texture.h"
#include "core/controller.h"
#include "core/renderStates.h"
#include "core/screenSpace.h"
#include "debug/debugDisplay.h"
#include "debug/gui.h"

namespace {

constexpr float kFirstSpeed = 0.7f,
                kAcceleration = 0.02f;  // pixels a frame; for each second that the button is held
constexpr float kStickSpeed = 4;
constexpr float kGap = 4;

constexpr struct {
    const char* name;
    float scale;
} kScales[] = {{"100%", 1}, {"50%", 0.5f}, {"25%", 0.25f}};

float HalfWidth() { return float(g_displaySettings.m_width) / 2; }
float HalfHeight() { return float(g_displaySettings.m_height) / 2; }

}  // namespace

void QGM_TextureBrowser::Update() {
    QGM_ResourceGameState::Update();
    if (m_paused) return;
    const QGM_Button &up = g_controller[0].m_buttons[QGM_BUTTON_UP],
                     &down = g_controller[0].m_buttons[QGM_BUTTON_DOWN];
    // The held time is added in each frame, so the speed itself grows faster and faster; letting
    // go sets it back.
    if (up.level || down.level)
        m_scrollSpeed += kAcceleration * (up.heldTime + down.heldTime);
    else
        m_scrollSpeed = kFirstSpeed;
    if (up.level) m_scroll -= m_scrollSpeed * m_scale;
    if (down.level) m_scroll += m_scrollSpeed * m_scale;
    m_scroll += kStickSpeed * g_controller[0].m_sticks[0].y;
}

// The layout counts downwards.
void QGM_TextureBrowser::Draw() {
    {
        const QGM_ScreenSpace space;
        const QGM_RenderStates states({{BRENDERSTATE_WRAP, BWRAP_CLAMP},
                                       {BRENDERSTATE_DEPTHCOMPARE, BDEPTH_ALWAYS},
                                       {BRENDERSTATE_DEPTHWRITE, 0},
                                       {BRENDERSTATE_BLENDMODE, BBLEND_ALPHA}});
        float x = -HalfHeight(), y = -HalfHeight() - m_scroll, rowHeight = 0;
        _TBResourceInfo* texture = nullptr;
        // The position is checked first, so the walk ends with the list or at the first row below
        // the screen.
        while (y <= HalfHeight() && (texture = bkWalkResourceList(BRES_TEXTURE, texture)))
            DrawTexture(static_cast<_TBTexture*>(texture), x, y, rowHeight);
        // y is now the top of the last row laid out. If that row lies 900 pixels down the list and
        // the scroll is 950, the limit comes to 900. If the walk stopped below the screen, the
        // limit lies above m_scroll and changes nothing.
        m_scroll = std::clamp(m_scroll, 0.0f, std::max(m_scroll + y + HalfHeight(), 0.0f));  // the last row stays
    }
    QGM_ResourceGameState::Draw();
}

void QGM_TextureBrowser::DrawTexture(_TBTexture* texture, float& x, float& y, float& rowHeight) {
    bdSetTextureFrameByTime(texture, int(m_timer * 1000));
    const float width = std::floor(float(texture->width) * m_scale);
    const float height = std::floor(float(texture->height) * m_scale);
    if (x + width > HalfWidth()) {
        x = -HalfWidth();
        y += rowHeight + kGap;
        rowHeight = height;
    }
    rowHeight = std::max(rowHeight, height);
    // x can stay as it is, since this y ends the loop in Draw.
    if (y > HalfHeight()) return;
    // Rows above the screen are not drawn but still move the cursor, or the rows after them would
    // shift up.
    if (y >= -HalfHeight() - height) {
        bdSetTexture(0, nullptr);
        DrawScreenQuad(x - 1, -y - 1, x + width + 1, -(y + height) + 1, 0, kFullColour);
        bdSetTexture(0, texture);
        DrawScreenQuad(x, -y, x + width, -(y + height), 0, kFullColour);
        const bool mayHaveName = m_showNames && texture->name != NameCRC{};  // others are made, not loaded
        const char* name = mayHaveName ? bkFindFilenameByCRC(bNULLPackageId, texture->name) : nullptr;
        if (name) Print(x, -y - height / 2, {100, 100, 0}, "%s", name);
    }
    x += width + kGap;
}

// ---- Debug menu

void QGM_TextureBrowser::CreateGUI() {
    constexpr char kMenu[] = "Texture Browser", kScaleMenu[] = "Texture Scale", kCallback[] = "texturebrowser";
    QGM_GameState::CreateGUI();
    g_gui->RegisterCallback(kCallback, GuiCallback_TextureBrowser, this);
    g_gui->AddMenu(kMenu, nullptr);
    g_gui->AddMenu(kScaleMenu, kMenu);
    // The scales must get the ids from 0 on, as the callback uses them as indices into kScales.
    // The two boolean items come after them and have no callback.
    int id = 0;
    for (const auto& [name, scale] : kScales)
        g_gui->AddItem(name, id++, kCallback, kScaleMenu, scale == m_scale, 1, 1);
    g_gui->AddBooleanRefItem("Show Names", id++, nullptr, kMenu, &m_showNames);
    g_gui->AddBooleanRefItem("Show Info", id, nullptr, kMenu, &m_showInfo);
}

int QGM_TextureBrowser::GuiCallback_TextureBrowser(_QGM_GuiItem item, void* browser) {
    static_cast<QGM_TextureBrowser*>(browser)->m_scale = kScales[item.id].scale;
    return 0;
}

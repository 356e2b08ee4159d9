/*
 * Builds gauges, frames and lines in two ways. The battery and the box make their parts in their
 * constructors, add them to the given set and become their parent. The circles, the ruler and the
 * line have no parts: their Draw binds a texture or none and sends vertices to the display. The
 * circles share DrawSegments, which relies on what its caller has bound.
 */
#include "overlays/shapeOverlay.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "bDisplay/texture.h"
#include "bKernel/text.h"
#include "bMaths/pi.h"
#include "overlays/loadingScreen.h"
#include "overlays/pieces.h"
#include "resources/fileResources.h"
#include "resources/packageNames.h"
#include "resources/resourceManager.h"

// ---- Battery

constexpr float kPartFade = 0.5f;  // seconds
constexpr float kSliver = 0.01f;   // an empty bar needs a width, or it would take its texture's

QGM_BatteryOverlay::QGM_BatteryOverlay(QGM_OverlaySet* set, QGM_TextureResource* leftCap,
                                       QGM_TextureResource* middle, QGM_TextureResource* rightCap,
                                       QGM_TextureResource* fill, float x, float y, float width, float height,
                                       int value, int max, float r, float g, float b, float a, uint32_t style)
    : m_value(value), m_max(max ? max : 1) {
    if (width == 0) width = 128;
    if (height == 0) height = 32;
    Init(x, y, width, height, r, g, b, a, style);

    const auto fadeIn = [&](auto* part) {
        part->SetParent(this);
        part->AlterTo(QGM_INFO_COLOUR, 1, 1, 1, 1, kPartFade);
        return part;
    };
    // Placed by its left edge, measured from the battery's middle. It starts unseen, and fadeIn
    // brings it to full alpha.
    const auto addPart = [&](QGM_TextureResource* texture, float left, float partWidth) {
        return fadeIn(AddPicture(set, texture, {left, 0, partWidth, height, kUnseen, kFromLeft}));
    };
    const float left = -width / 2;
    // In a set that draws in reverse the first part lies lowest, so the fill goes under the caps
    // and the middle, and the text on top. At 128 wide the fill starts at -61, the left cap at
    // -64, the middle runs from -48 to 48 and the right cap starts at 48. The fill's width of 0
    // lasts until ShowValue, which needs both m_fill and m_text.
    m_fill = addPart(fill, left + 3, 0);
    addPart(leftCap, left, 0);
    addPart(rightCap, -left - 16, 0);
    addPart(middle, left + 16, width - 32);
    m_text = fadeIn(
        AddText(set, {0, 0, 0, kUnseen, 1, 1, QGM_STYLE_BLENDED | QGM_STYLE_OWNCOLOUR | QGM_STYLE_PARENTALPHA}));
    ShowValue();
}

void QGM_BatteryOverlay::ShowValue() {
    char16_t text[32];
    bkStringSprintf16(text, std::size(text), "%d/%d", m_value, m_max);
    m_text->SetString(text);
    // The fill has 14 less than the battery's width to cover: at 128 x 32, 50 of 100 gives 50.01 /
    // 100 * 114, about 57, by a height of 26.
    m_fill->SetSize((float(m_value) + kSliver) / float(m_max) * (2 * m_halfWidth - 14), 2 * m_halfHeight - 6);
}

void QGM_BatteryOverlay::SetCurrentValue(int value) {
    m_value = value;
    ShowValue();
}

void QGM_BatteryOverlay::SetMaxValue(int max) {
    // ShowValue divides by the maximum, so 0 must not get through.
    m_max = max ? max : 1;
    ShowValue();
}

// ---- Box

namespace {

// Also the index into kBoxFiles and the loaded textures, so the order must match theirs; the
// assertion below compares just the number.
enum BoxTexture {
    BOX_MIDDLE,
    BOX_BOTTOMLEFT,
    BOX_BOTTOMRIGHT,
    BOX_TOPLEFT,
    BOX_TOPRIGHT,
    BOX_BOTTOM,
    BOX_TOP,
    BOX_LEFT,
    BOX_RIGHT,
    BOX_SHADOW,
    BOX_TEXTURECOUNT
};

constexpr const char* kBoxFiles[] = {"tbox_main.bmp", "tbox_bl.tga",     "tbox_br.tga", "tbox_tl.tga",
                                     "tbox_tr.tga",   "tbox_b.bmp",      "tbox_t.bmp",  "tbox_l.bmp",
                                     "tbox_r.bmp",    "tbox_shad_br.tga"};
static_assert(std::size(kBoxFiles) == BOX_TEXTURECOUNT);

// Index into the lengths that the constructor works out, in the same order. TEXTURE finds 0 there,
// which leaves the size to the texture.
enum BoxLength { TEXTURE, INNERWIDTH, INNERHEIGHT };

constexpr float kInset = 32;  // what the corners take of a side
constexpr float kShadowAlpha = 0.3f;

// The first part lies on top.
constexpr struct {
    BoxTexture texture;
    int sideX, sideY;  // of the box's middle
    // As they are before the turn: the shadow along the bottom has the inner width as its height,
    // because a quarter turn lays it flat.
    BoxLength width, height;
    float offsetX = 0, offsetY = 0;
    float quarterTurns = 0;
} kBoxParts[] = {
    {BOX_MIDDLE, 0, 0, INNERWIDTH, INNERHEIGHT},
    {BOX_BOTTOMLEFT, -1, -1, TEXTURE, TEXTURE},
    {BOX_BOTTOMRIGHT, 1, -1, TEXTURE, TEXTURE},
    {BOX_TOPLEFT, -1, 1, TEXTURE, TEXTURE},
    {BOX_TOPRIGHT, 1, 1, TEXTURE, TEXTURE},
    {BOX_BOTTOM, 0, -1, INNERWIDTH, TEXTURE},
    {BOX_TOP, 0, 1, INNERWIDTH, TEXTURE},
    {BOX_LEFT, -1, 0, TEXTURE, INNERHEIGHT},
    {BOX_RIGHT, 1, 0, TEXTURE, INNERHEIGHT},
    {BOX_SHADOW, -1, -1, TEXTURE, TEXTURE, 8, -8, 3},
    {BOX_SHADOW, 1, -1, TEXTURE, TEXTURE, 8, -8, 0},
    {BOX_SHADOW, 1, 1, TEXTURE, TEXTURE, 8, -8, 1},
    {BOX_SHADOW, 0, -1, TEXTURE, INNERWIDTH, 8, -8, 1},
    {BOX_SHADOW, 1, 0, TEXTURE, INNERHEIGHT, 8, -8, 2},
};

}  // namespace

QGM_BoxOverlay::QGM_BoxOverlay(QGM_OverlaySet* set, float x, float y, float width, float height, float r, float g,
                               float b, float a, uint32_t style) {
    if (width == 0) width = 400;
    if (height == 0) height = 200;
    Init(x, y, width, height, r, g, b, a, style);

    QGM_TextureResource* textures[BOX_TEXTURECOUNT];
    std::ranges::transform(kBoxFiles, textures, [](const char* file) {
        return g_resourceManager->AddMiscResource<QGM_TextureResource>(QGM_MISC_BOOT, file);
    });
    // At 400 x 200 the inner lengths are 368 and 168, which leaves 16 at either end for a corner.
    const float lengths[] = {0, width - kInset, height - kInset};
    for (const auto& part : kBoxParts) {
        // A side of -1, 0 or 1 picks an edge or the middle: at 400 wide, side 1 with an offset of
        // 8 stands at 208. The parts are white, whatever colour the box itself was given.
        auto* overlay = AddPicture(set, textures[part.texture],
                                   {float(part.sideX) * width / 2 + part.offsetX,
                                    float(part.sideY) * height / 2 + part.offsetY,
                                    lengths[part.width],
                                    lengths[part.height],
                                    {1, 1, 1, part.texture == BOX_SHADOW ? kShadowAlpha : 1},
                                    style});
        overlay->SetInfoIdx(QGM_INFO_ROTATION, QGM_Z, part.quarterTurns * kPi / 2);
        overlay->SetParent(this);
    }
}

// ---- Circles

QGM_CircleOverlay::QGM_CircleOverlay(float x, float y, float radius, int segments, int filled, float r, float g,
                                     float b, float a, uint32_t style)
    : m_radius(radius), m_segments(segments), m_filled(filled) {
    Init(x, y, 2 * radius, 2 * radius, r, g, b, a, style);
}

void QGM_CircleOverlay::SetNoOfSegmentsFilled(int filled) {
    if (filled <= m_segments) m_filled = filled;
}

void QGM_CircleOverlay::DrawSegments(float alpha) const {
    const float x = GetInfoIdx(QGM_INFO_POSITION, QGM_X), y = GetInfoIdx(QGM_INFO_POSITION, QGM_Y);
    const auto onRim = [&](QGM_EOverlayCorner corner, int segment) {
        // Sine goes to x and cosine to y, so 0 is at the top and the angle grows clockwise: of 8
        // segments, number 2 begins at the far right, at texture coordinates 1, 0.5.
        const float angle = 2 * kPi * float(segment) / float(m_segments);
        const float sine = std::sin(angle), cosine = std::cos(angle);
        return MakeVertex(corner, alpha, x + m_radius * sine, y + m_radius * cosine, (sine + 1) / 2,
                          (cosine + 1) / 2);
    };
    std::vector<_TBPrimVertex> triangles;
    // The constructor takes the number filled as it comes, so it is held to the count here. With
    // no segments the loop doesn't run, and onRim doesn't divide by 0.
    for (int segment = 0; segment < std::min(m_filled, m_segments); ++segment) {
        triangles.push_back(MakeVertex(QGM_CORNER_TOPLEFT, alpha, x, y, 0.5f, 0.5f));
        triangles.push_back(onRim(QGM_CORNER_BOTTOMLEFT, segment));
        triangles.push_back(onRim(QGM_CORNER_TOPRIGHT, segment + 1));
    }
    if (!triangles.empty()) bdDrawPrimitive(BPRIMKIND_TRIANGLES, triangles.data(), int(triangles.size()));
}

void QGM_CircleOverlay::Draw(float alpha) {
    bdSetTexture(0, nullptr);
    DrawSegments(alpha);
}

void QGM_CircleTextureOverlay::Draw(float alpha) {
    if (!m_texture || !m_texture->m_texture) return;
    bdSetTexture(0, m_texture->m_texture);
    DrawSegments(alpha);
}

// ---- Lines

QGM_HUDRulerOverlay::QGM_HUDRulerOverlay(float x, float y, float width, float height, QGM_TextureResource* texture,
                                         float r, float g, float b, float a, uint32_t style, uint32_t extStyle)
    : m_texture(texture), m_extStyle(extStyle) {
    Init(x, y, width, height, r, g, b, a, style);
}

void QGM_HUDRulerOverlay::Draw(float alpha) {
    bdSetTexture(0, m_texture ? m_texture->m_texture : nullptr);
    const bool horizontal = m_extStyle & QGM_RULER_HORIZONTAL;
    const float along = horizontal ? m_halfWidth : m_halfHeight, across = horizontal ? m_halfHeight : m_halfWidth;
    // A zoom of 0.5 gives 50 ticks; 0 gives none, and the division below isn't reached.
    const int count = int(m_zoom * 100);
    for (int tick = 0; tick < count; ++tick) {
        const float turns = m_position + float(tick) / float(count);
        // Taking off the floor leaves a fraction from 0 to 1, for negative positions too, so a
        // tick that leaves one end comes back at the other. At position 0.5 tick 0 stands in the
        // middle, and tick 25 of 50 wraps round to -along.
        const float place = (2 * (turns - std::floor(turns)) - 1) * along;
        const float length = tick % 2 ? across / 3 : across;
        const auto end = [&](float side) {
            return horizontal ? MakeVertex(QGM_CORNER_TOPLEFT, alpha, place, side, 0, side > 0)
                              : MakeVertex(QGM_CORNER_TOPLEFT, alpha, side, place, side > 0, 0);
        };
        // Ticks grow from one edge: the long ones end in the middle, at 0, the short ones at -2/3
        // of across.
        const _TBPrimVertex ends[2] = {end(-across), end(length - across)};
        bdDrawPrimitive(BPRIMKIND_LINES, ends, 2);
    }
}

void QGM_LineOverlay::Draw(float alpha) {
    bdSetTexture(0, nullptr);
    // The ends take the colours of two opposite corners, so a line can run from one colour into
    // another.
    const _TBPrimVertex ends[2] = {MakeVertex(QGM_CORNER_TOPLEFT, alpha, -m_halfWidth, -m_halfHeight),
                                   MakeVertex(QGM_CORNER_BOTTOMRIGHT, alpha, m_halfWidth, m_halfHeight)};
    bdDrawPrimitive(BPRIMKIND_LINES, ends, 2);
}

/*
 * Draws pictures as textured triangle strips laid around the overlay's own centre, with y pointing
 * up. Fit turns sizes left at 0 into the texture's once it is loaded, and drawing works from the
 * half sizes kept by the base class. Whole textures and parts of textures share DrawPicture and
 * differ only in the texture coordinates they hand to it. Frames keep three textures of their own
 * and build nine pieces from them at each draw.
 */
#include "overlays/textureOverlay.h"

#include <algorithm>

#include "bDisplay/texture.h"
#include "core/colour.h"
#include "core/renderStates.h"
#include "resources/fileResources.h"

namespace {

// Without a resource, or before its texture exists, no texture is bound and the quad shows its
// vertex colours alone.
void BindTexture(const QGM_TextureResource* texture) { bdSetTexture(0, texture ? texture->m_texture : nullptr); }

}  // namespace

// ---- Whole textures

void QGM_TextureOverlay::SetTexture(QGM_TextureResource* texture, char resetSize) {
    m_texture = texture;
    // Sides of 0 are what Fit looks for, so it measures the new texture.
    if (resetSize) SetSize(0, 0);
}

void QGM_TextureOverlay::Fit() {
    // The repeat counts follow the overlay's scale, and this comes before the return below so that
    // it also happens when both sides are known.
    if (m_style & QGM_STYLE_TILED) SetTile(GetInfoIdx(QGM_INFO_SCALE, QGM_X), GetInfoIdx(QGM_INFO_SCALE, QGM_Y));
    // Nothing can be measured before the texture is loaded, and two given sides leave nothing to
    // fit.
    if (!m_texture || !m_texture->m_texture || (m_halfWidth != 0 && m_halfHeight != 0)) return;
    const float width = float(m_texture->m_width), height = float(m_texture->m_height);
    float fittedWidth = m_halfWidth != 0 ? 2 * m_halfWidth : width;
    float fittedHeight = m_halfHeight != 0 ? 2 * m_halfHeight : height;
    // At most one side is given here, so at most one of the two lines applies. A texture of 128 by
    // 64 with a given height of 32 gets the width 128 * 32 / 64 = 64.
    if (m_extStyle & QGM_PICTURE_KEEPASPECT) {
        if (m_halfHeight != 0) fittedWidth = width * fittedHeight / height;
        if (m_halfWidth != 0) fittedHeight = height * fittedWidth / width;
    }
    SetSize(fittedWidth, fittedHeight);
}

void QGM_TextureOverlay::Draw(float alpha) {
    // Coordinates run up to the tile counts, and those above 1 repeat the picture only with this
    // wrap mode.
    if (m_tileU > 1 || m_tileV > 1) bdSetRenderState(BRENDERSTATE_WRAP, BWRAP_REPEAT);
    const bool mirrorX = m_extStyle & QGM_PICTURE_MIRRORX, mirrorY = m_extStyle & QGM_PICTURE_MIRRORY;
    // Mirroring swaps the two ends of an axis, so with one tile the left edge gets 1 and the right
    // edge 0.
    DrawPicture(alpha, mirrorX ? m_tileU : 0, mirrorX ? 0 : m_tileU, mirrorY ? m_tileV : 0, mirrorY ? 0 : m_tileV);
    if (m_extStyle & (QGM_PICTURE_RAISED | QGM_PICTURE_SUNKEN)) DrawBevel(alpha);
}

void QGM_TextureOverlay::DrawPicture(float alpha, float leftU, float rightU, float topV, float bottomV) const {
    BindTexture(m_texture);
    const float x = m_halfWidth, y = m_halfHeight;
    const _TBPrimVertex corners[4] = {MakeVertex(QGM_CORNER_TOPLEFT, alpha, -x, y, leftU, topV),
                                      MakeVertex(QGM_CORNER_BOTTOMLEFT, alpha, -x, -y, leftU, bottomV),
                                      MakeVertex(QGM_CORNER_TOPRIGHT, alpha, x, y, rightU, topV),
                                      MakeVertex(QGM_CORNER_BOTTOMRIGHT, alpha, x, -y, rightU, bottomV)};
    bdDrawPrimitive(BPRIMKIND_TRISTRIP, corners, 4);
}

// A band along the left and top edges and one along the others; light falls from the top left.
void QGM_TextureOverlay::DrawBevel(float alpha) const {
    const QGM_RenderStates states({{BRENDERSTATE_BLENDING, 1}, {BRENDERSTATE_BLENDMODE, BBLEND_ALPHA}});
    bdSetTexture(0, nullptr);
    const float x = m_halfWidth, y = m_halfHeight, inX = x - m_bevelSize, inY = y - m_bevelSize;
    // The strip zigzags between outer and inner edge from the bottom left, round the given corner,
    // to the top right. With half sizes 50 and 20 and a bevel of 3, the corner (-50, 20) pairs
    // with (-47, 17).
    const auto drawBand = [&](float cornerX, float cornerY, float brightness) {
        const auto [r, g, b, a] = MakeColour(brightness, brightness, brightness, alpha / 4);
        const float innerX = cornerX < 0 ? -inX : inX, innerY = cornerY < 0 ? -inY : inY;
        const float places[6][2] = {{-x, -y},         {-inX, -inY}, {cornerX, cornerY},
                                    {innerX, innerY}, {x, y},       {inX, inY}};
        _TBPrimVertex band[6];
        std::ranges::transform(places, band, [&](const float(&place)[2]) {
            return _TBPrimVertex{.x = place[0], .y = place[1], .r = r, .g = g, .b = b, .a = a};
        });
        bdDrawPrimitive(BPRIMKIND_TRISTRIP, band, 6);
    };
    const bool raised = m_extStyle & QGM_PICTURE_RAISED;
    // The first band covers left and top, the second bottom and right. Raised pictures are bright
    // on the first and black on the second; sunken ones are the other way round.
    drawBand(-x, y, raised ? 2 : 0);
    drawBand(x, -y, raised ? 0 : 1);
}

// ---- Parts of textures

void QGM_TextureOverlaySubset::Draw(float alpha) { DrawPicture(alpha, m_leftU, m_rightU, m_topV, m_bottomV); }

// ---- Frames

QGM_TextureBoxOverlay::QGM_TextureBoxOverlay(float x, float y, float width, float height, float cornerWidth,
                                             float cornerHeight, QGM_TextureResource* const* textures, float r,
                                             float g, float b, float a, uint32_t style)
    : m_cornerWidth(cornerWidth), m_cornerHeight(cornerHeight) {
    Init(x, y, width, height, r, g, b, a, style | QGM_STYLE_OWNCOLOUR);
    SetTextures(textures);
}

void QGM_TextureBoxOverlay::SetTextures(QGM_TextureResource* const* textures) {
    // Only the three pointers are copied, so the array may go away afterwards but the textures
    // must stay.
    std::copy_n(textures, std::size(m_textures), m_textures);
}

// Three rows of three pieces. The corners lie across the corners of the box.
void QGM_TextureBoxOverlay::Draw(float alpha) {
    const QGM_TextureResource* corner = m_textures[0];
    // A size that is still 0 is tried again at the next draw. Once taken, it stays, even if
    // SetTextures brings other textures.
    if (m_cornerWidth == 0 && corner) m_cornerWidth = float(corner->m_width);
    if (m_cornerHeight == 0 && corner) m_cornerHeight = float(corner->m_height);

    const float x = m_halfWidth, y = m_halfHeight, w = m_cornerWidth / 2, h = m_cornerHeight / 2;
    // With a half width of 100 and corners 16 wide, the columns are -108, -92, 92 and 108: the
    // frame reaches half a corner beyond the box.
    const float columns[4] = {-x - w, -x + w, x - w, x + w}, rows[4] = {y + h, y - h, -y + h, -y - h};
    for (int piece = 0; piece < 9; ++piece) {
        const int column = piece % 3, row = piece / 3;
        const bool side = row == 1 && column != 1;
        // The sum gives 0 for corners, 1 for edges and 2 for the middle.
        BindTexture(m_textures[(column == 1) + (row == 1)]);
        _TBPrimVertex corners[4];
        for (int i = 0; i < 4; ++i) {
            const int right = i >> 1, bottom = i & 1;
            // The last column and row are mirrored, and the side pieces swap u and v to turn the
            // top edge upright. Thus the top of the edge texture faces outwards on all four sides.
            const float u = float(column == 2 ? !right : right), v = float(row == 2 ? !bottom : bottom);
            corners[i] = MakeVertex(QGM_CORNER_TOPLEFT, alpha, columns[column + right], rows[row + bottom],
                                    side ? v : u, side ? u : v);
        }
        bdDrawPrimitive(BPRIMKIND_TRISTRIP, corners, 4);
    }
}

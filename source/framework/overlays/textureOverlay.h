// Pictures. A size of 0 becomes the texture's own as soon as that is loaded; until then a plain quad is drawn.
#pragma once

#include "overlays/overlay.h"

class QGM_TextureResource;

enum QGM_EPictureStyle : uint32_t {
    QGM_PICTURE_KEEPASPECT = 0x1,  // when one side is given
    QGM_PICTURE_MIRRORX = 0x2,
    QGM_PICTURE_MIRRORY = 0x4,
    QGM_PICTURE_RAISED = 0x8,  // with a bevel
    QGM_PICTURE_SUNKEN = 0x10,
};

class QGM_TextureOverlay : public QGM_Overlay {
  public:
    QGM_TextureOverlay(float x, float y, float width, float height, QGM_TextureResource* texture, float r, float g,
                       float b, float a, uint32_t style, uint32_t extStyle)
        : QGM_TextureOverlay(x, y, width, height, texture, r, g, b, a, r, g, b, a, style, extStyle) {}
    QGM_TextureOverlay(float x, float y, float width, float height, QGM_TextureResource* texture, float r, float g,
                       float b, float a, float r2, float g2, float b2, float a2, uint32_t style, uint32_t extStyle)
        : m_texture(texture), m_extStyle(extStyle) {
        Init2(x, y, width, height, r, g, b, a, r2, g2, b2, a2, style);
    }

    void Draw(float alpha) override;

    void SetTexture(QGM_TextureResource* texture, char resetSize);  // not 0: takes the size of the new texture
    void SetTile(float u, float v) { m_tileU = u, m_tileV = v; }    // how often the texture repeats
    void SetBevelSize(float size) { m_bevelSize = size; }

  protected:
    void Fit() override;
    void DrawPicture(float alpha, float leftU, float rightU, float topV, float bottomV) const;

  private:
    void DrawBevel(float alpha) const;

    QGM_TextureResource* m_texture;
    uint32_t m_extStyle;
    float m_tileU = 1, m_tileV = 1;
    float m_bevelSize = 3;
};

// A part of a texture, in texture coordinates.
class QGM_TextureOverlaySubset : public QGM_TextureOverlay {
  public:
    QGM_TextureOverlaySubset(float x, float y, float width, float height, QGM_TextureResource* texture, float r,
                             float g, float b, float a, uint32_t style, float leftU, float rightU, float topV,
                             float bottomV)
        : QGM_TextureOverlay(x, y, width, height, texture, r, g, b, a, style, 0),
          m_leftU(leftU),
          m_rightU(rightU),
          m_topV(topV),
          m_bottomV(bottomV) {}

    void Draw(float alpha) override;

    void SetTextCoords(float leftU, float topV, float rightU, float bottomV) {
        m_leftU = leftU, m_topV = topV, m_rightU = rightU, m_bottomV = bottomV;
    }

  private:
    float m_leftU, m_rightU, m_topV, m_bottomV;
};

// A frame of three textures, for its corners, edges and middle. The first two show the top-left corner and the top
// edge. A corner size of 0 is the texture's own.
class QGM_TextureBoxOverlay : public QGM_Overlay {
  public:
    QGM_TextureBoxOverlay(float x, float y, float width, float height, float cornerWidth, float cornerHeight,
                          QGM_TextureResource* const* textures, float r, float g, float b, float a, uint32_t style);

    void Draw(float alpha) override;

    void SetTextures(QGM_TextureResource* const* textures);

  private:
    QGM_TextureResource* m_textures[3];
    float m_cornerWidth, m_cornerHeight;
};

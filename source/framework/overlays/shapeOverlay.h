// Gauges, frames and lines. A battery and a box are groups: they add their parts to the set that they are given,
// and the parts follow them. Add the overlay itself to the same set, too.
#pragma once

#include "overlays/overlay.h"

class QGM_OverlaySet;
class QGM_StringOverlay;
class QGM_TextureOverlay;
class QGM_TextureResource;

// A bar between two caps, with "value/maximum" on it. Made for sets that draw in reverse.
class QGM_BatteryOverlay : public QGM_Overlay {
  public:
    // A size of 0 is 128 x 32.
    QGM_BatteryOverlay(QGM_OverlaySet* set, QGM_TextureResource* leftCap, QGM_TextureResource* middle,
                       QGM_TextureResource* rightCap, QGM_TextureResource* fill, float x, float y, float width,
                       float height, int value, int max, float r, float g, float b, float a, uint32_t style);

    void SetCurrentValue(int value);
    void SetMaxValue(int max);  // 0 counts as 1

  private:
    void ShowValue();

    QGM_TextureOverlay* m_fill;
    QGM_StringOverlay* m_text;
    int m_value;
    int m_max;
};

// A frame with a shadow, for texts.
class QGM_BoxOverlay : public QGM_Overlay {
  public:
    // A size of 0 is 400 x 200.
    QGM_BoxOverlay(QGM_OverlaySet* set, float x, float y, float width, float height, float r, float g, float b,
                   float a, uint32_t style);
};

// A ring gauge, filled clockwise from the top. Its centre lies at its position as seen from its own place: under a
// root at the origin, at twice its position.
class QGM_CircleOverlay : public QGM_Overlay {
  public:
    QGM_CircleOverlay(float x, float y, float radius, int segments, int filled, float r, float g, float b, float a,
                      uint32_t style);

    void Draw(float alpha) override;

    void SetNoOfSegmentsFilled(int filled);  // more than there are changes nothing

  protected:
    void DrawSegments(float alpha) const;  // with the texture that is bound

  private:
    float m_radius;
    int m_segments;
    int m_filled;
};

class QGM_CircleTextureOverlay : public QGM_CircleOverlay {
  public:
    QGM_CircleTextureOverlay(float x, float y, float radius, int segments, int filled, QGM_TextureResource* texture,
                             float r, float g, float b, float a, uint32_t style)
        : QGM_CircleOverlay(x, y, radius, segments, filled, r, g, b, a, style), m_texture(texture) {}

    void Draw(float alpha) override;

  private:
    QGM_TextureResource* m_texture;
};

enum QGM_ERulerStyle : uint32_t { QGM_RULER_HORIZONTAL = 1 };

// Tick marks, long and short ones in turn. It shows more of them the greater the zoom, 0 to 1.
class QGM_HUDRulerOverlay : public QGM_Overlay {
  public:
    QGM_HUDRulerOverlay(float x, float y, float width, float height, QGM_TextureResource* texture, float r, float g,
                        float b, float a, uint32_t style, uint32_t extStyle);

    void Draw(float alpha) override;

    void SetPos(float position) { m_position = position; }  // 1 scrolls it once round
    void SetZoom(float zoom) { m_zoom = zoom; }

  private:
    QGM_TextureResource* m_texture;
    float m_position = 0.5f;
    float m_zoom = 0.5f;
    uint32_t m_extStyle;
};

// From the bottom-left to the top-right corner.
class QGM_LineOverlay : public QGM_Overlay {
  public:
    QGM_LineOverlay(float x, float y, float width, float height, float r, float g, float b, float a, uint32_t style)
        : QGM_LineOverlay(x, y, width, height, r, g, b, a, r, g, b, a, style) {}
    QGM_LineOverlay(float x, float y, float width, float height, float r, float g, float b, float a, float r2,
                    float g2, float b2, float a2, uint32_t style) {
        Init2(x, y, width, height, r, g, b, a, r2, g2, b2, a2, style);
    }

    void Draw(float alpha) override;
};

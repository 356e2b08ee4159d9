// The surface of water: a grid of heights in which waves run. It lies on x and z from its position on, and its rim
// stands still and throws the waves back.
#pragma once

#include <vector>

#include "core/colour.h"
#include "core/gameObject.h"
#include "effects/fxDrawing.h"

class CWater3 : public QGM_Object {
  public:
    CWater3(const float* position, float width, float length, int columns, int rows);

    void Update(float damping);  // one step of the waves; damping is the share of their speed that they lose
    // The slopes of the waves shine brighter than the colour, both in the reflection and in the caustics over it.
    void DrawEnvironmentMap(_TBTexture* texture, QGM_Colour colour);
    void DrawCaustics(_TBTexture* texture, QGM_Colour colour, float scroll, float scale);

    // Depths below 0 press the surface down. What lies outside or on the rim has no effect.
    void Splash(float x, float z, float depth);
    void Splash(float x, float z, float depth, float radius);
    void RandomSplash(float depth);

    // Over the position's y; 0 and straight up outside. Either may be NULL.
    void GetWaterInfo(float x, float z, float* height, float (*normal)[4]) const;

    const float m_position[4];  // y is the height of still water
    const float m_width, m_length;

  private:
    struct Point {
        float depth = 0, velocity = 0;
        float normal[3] = {0, 1, 0};
    };
    Point& At(int column, int row) { return m_points[size_t(row * m_columns + column)]; }
    const Point& At(int column, int row) const { return m_points[size_t(row * m_columns + column)]; }
    void SetDepth(int column, int row, float depth);
    void CalculateNormals();
    template <class Place>
    void Draw(_TBTexture* texture, QGM_Colour colour, Place place);

    const int m_columns, m_rows;
    const float m_cellWidth, m_cellLength;
    std::vector<Point> m_points;
    std::vector<float> m_nextDepths;
    std::vector<_TBPrimVertex> m_vertices;
};

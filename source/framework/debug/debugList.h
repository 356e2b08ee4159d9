// A list of values for development tools: up and down choose a row, left and right change its value.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "core/colour.h"

struct QGM_DebugRow {
    std::function<std::string()> text;
    std::function<void(int direction)> step = nullptr;  // -1 to the left, 1 to the right
    bool repeats = false;                               // in every frame while the button is held
    QGM_Colour bar = {0, 128, 0, 64};                   // behind the chosen row
};

inline int Wrapped(int value, int count) { return (value + count) % count; }  // for steps round a list

class QGM_DebugList {
  public:
    // Where the first text begins, and how far the bar reaches from there.
    QGM_DebugList(float x, float y, float width, std::vector<QGM_DebugRow> rows)
        : m_rows(std::move(rows)), m_x(x), m_y(y), m_width(width) {}

    void Update();  // by the first pad
    void Draw() const;
    bool IsLastRow() const { return m_row + 1 == int(m_rows.size()); }

    int m_row = 0;
    std::vector<QGM_DebugRow> m_rows;

  private:
    float m_x, m_y, m_width;
};

// An element that the game draws over its scene: a text, a picture, a gauge, a panel.
// The screen's origin is its centre, x to the right and y up, in pixels. An overlay takes place and colour from its
// parent: it lies in the parent's space and its colour is multiplied by the parent's.
// The screen is flat: an overlay that turns about x or y narrows, and z counts for nothing but in a manager in
// perspective.
#pragma once

#include <array>
#include <optional>

#include "bDisplay/primitive.h"
#include "core/gameObject.h"
#include "core/timeSpan.h"

class QGM_OverlaySet;

enum QGM_EOverlayInfoType {
    QGM_INFO_ANY = -1,
    QGM_INFO_ROTATION,  // radians about x, y, z
    QGM_INFO_SCALE,     // x, y
    QGM_INFO_POSITION,  // x, y, z
    QGM_INFO_COLOUR,    // red, green, blue, alpha, from 0 to 1
    QGM_INFO_COLOUR2,   // of the far corners of a gradient
    QGM_INFO_COUNT
};

// The values of a channel, for functions whose names end in Idx.
enum QGM_EOverlayComponent { QGM_X, QGM_Y, QGM_Z, QGM_RED = 0, QGM_GREEN, QGM_BLUE, QGM_ALPHA };

using _QGM_OverlayInfo = std::array<float, 4>;

enum QGM_EOverlayCorner { QGM_CORNER_TOPLEFT, QGM_CORNER_TOPRIGHT, QGM_CORNER_BOTTOMLEFT, QGM_CORNER_BOTTOMRIGHT };

enum QGM_EOverlayStyle : uint32_t {
    QGM_STYLE_LEFT = 0x1,  // the position names the left edge; without any of these four, the centre
    QGM_STYLE_RIGHT = 0x2,
    QGM_STYLE_BOTTOM = 0x4,
    QGM_STYLE_TOP = 0x8,
    QGM_STYLE_GREY = 0x10,  // texts only
    QGM_STYLE_BLENDED = 0x20,
    QGM_STYLE_ADDITIVE = 0x40,
    QGM_STYLE_SUBTRACTIVE = 0x80,
    QGM_STYLE_ECHO = 0x200,       // drawn once more, unscaled and at half alpha
    QGM_STYLE_GRADIENTX = 0x400,  // from left to right
    QGM_STYLE_GRADIENTY = 0x800,  // from top to bottom
    QGM_STYLE_OWNCOLOUR = 0x1000,
    QGM_STYLE_PARENTALPHA = 0x2000,  // with an own colour
    QGM_STYLE_TILED = 0x4000,        // pictures repeat as often as they are scaled
};

enum QGM_EOverlayTaskFlag : uint32_t {
    QGM_TASK_LOOP = 0x1,
    QGM_TASK_PINGPONG = 0x2,
    QGM_TASK_BACKWARDS = 0x4,    // on the way back of a ping-pong
    QGM_TASK_EXPONENTIAL = 0x8,  // the duration is the part of the remaining way that each frame covers
    QGM_TASK_REBOUND = 0x10,     // arrives, goes back and arrives again
    QGM_TASK_EASEIN = 0x20,
    QGM_TASK_EASEINOUT = 0x40,
    QGM_TASK_EASEOUT = 0x80,
    QGM_TASK_HALFEASED = 0x100,
    QGM_TASK_OVERSHOOT = 0x200,
    QGM_TASK_FLASH = 0x800,  // three times
};

enum QGM_EOverlayAlterMode : uint32_t { QGM_ALTER_RELATIVE = 1 };  // values are added to the present ones

// Takes a channel of an overlay from one value to another.
class QGM_OverlayTask {
  public:
    QGM_OverlayTask(float duration, float delay, uint32_t flags)
        : m_time{.seconds = duration, .delay = delay, .way = 0}, m_flags(flags) {}

    int Update(_QGM_OverlayInfo& info);  // 1 when it has ended; the last step is the caller's

    QGM_TimeSpan m_time;
    uint32_t m_flags;
    _QGM_OverlayInfo m_from = {}, m_to = {};

  private:
    bool Advance();
    float Eased() const;
};

class QGM_Overlay : public QGM_Object {
  public:
    QGM_Overlay() = default;
    QGM_Overlay(float x, float y) { Init(x, y, 0, 0, 1, 1, 1, 1, 0); }
    QGM_Overlay(const QGM_Overlay&) = delete;
    virtual ~QGM_Overlay();  // leaves its set

    virtual void Update();
    virtual void Draw(float /*alpha*/) {}
    int SetObjectMatrix();  // 0 when there is nothing to draw
    void SetObjectMatrixTranslationOnly();

    void Init(float x, float y, float width, float height, float r, float g, float b, float a, uint32_t style) {
        Init2(x, y, width, height, r, g, b, a, r, g, b, a, style);
    }
    void Init2(float x, float y, float width, float height, float r, float g, float b, float a, float r2, float g2,
               float b2, float a2, uint32_t style);
    void SetParent(QGM_Overlay* parent);
    void LeechOffOverlay(QGM_Overlay* other) { m_leech = other; }  // is drawn where the other one is
    void SetSize(float width, float height);
    void SetStyle(uint32_t style) { m_style = style; }
    void AddStyle(uint32_t style) { m_style |= style; }
    void RemoveStyle(uint32_t style) { m_style &= ~style; }

    // SetInfo ends the channel's task; a task goes on over a single value that is set.
    void SetInfo(QGM_EOverlayInfoType type, float a, float b, float c, float d);
    void SetInfoIdx(QGM_EOverlayInfoType type, int component, float value);
    void GetInfo(QGM_EOverlayInfoType type, float* a, float* b, float* c, float* d) const;  // NULL: not wanted
    float GetInfoIdx(QGM_EOverlayInfoType type, int component) const { return m_info[type][component]; }

    // Tasks, one for each channel. Durations and delays are seconds. AlterTo without a duration sets the values as
    // they are given, whatever the mode; AlterFrom without one does nothing.
    void AlterTo(QGM_EOverlayInfoType type, float a, float b, float c, float d, float duration, float delay = 0,
                 uint32_t mode = 0, uint32_t taskFlags = 0);
    void AlterToIdx(QGM_EOverlayInfoType type, int component, float value, float duration, float delay = 0,
                    uint32_t mode = 0, uint32_t taskFlags = 0);
    void AlterFrom(QGM_EOverlayInfoType type, float a, float b, float c, float d, float duration, float delay = 0,
                   uint32_t mode = 0, uint32_t taskFlags = 0);
    void AlterFromIdx(QGM_EOverlayInfoType type, int component, float value, float duration, float delay = 0,
                      uint32_t mode = 0, uint32_t taskFlags = 0);
    void ClearAllTasks();   // they end where they lead; one that waits does so after its delay
    void CancelAllTasks();  // they end where they are
    int IsActive(QGM_EOverlayInfoType type) const;

    float GetColour(int component, QGM_EOverlayCorner corner) const;
    int CanUseQuickColour() const;  // all corners have the colour of GetColourQuick
    float GetColourQuick(int component) const;

  protected:
    // In the colour of a corner.
    _TBPrimVertex MakeVertex(QGM_EOverlayCorner corner, float alpha, float x, float y, float u = 0,
                             float v = 0) const;

    virtual void Fit() {}  // takes what it has from its content; called before its place is used
    virtual bool HasDepth() const { return false; }  // on the flat screen, too

    float m_halfWidth = 0, m_halfHeight = 0;
    uint32_t m_style = 0;

  private:
    friend class QGM_OverlaySet;
    friend class QGM_OverlayManager;

    void UpdateMatrix();
    void BuildMatrix();
    bool IsSeen() const;
    void PlaceEdge(float* position, float halfWidth, float halfHeight) const;
    _QGM_OverlayInfo WithComponent(QGM_EOverlayInfoType type, int component, float value, uint32_t mode) const;
    _QGM_OverlayInfo Target(QGM_EOverlayInfoType type, const _QGM_OverlayInfo& values, uint32_t mode) const;

    QGM_OverlaySet* m_set = nullptr;
    QGM_Overlay* m_parent = nullptr;
    QGM_Overlay* m_leech = nullptr;
    std::array<_QGM_OverlayInfo, QGM_INFO_COUNT> m_info = {};
    std::array<std::optional<QGM_OverlayTask>, QGM_INFO_COUNT> m_tasks;
    float m_matrix[4][4] = {};
    bool m_changed = true;  // since the matrix was built
    uint32_t m_moves = 0;   // how often it was built
    uint32_t m_parentMoves = 0;
};

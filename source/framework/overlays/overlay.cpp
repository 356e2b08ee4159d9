/*
 * Holds the values of an overlay, changes them over time and turns them into a matrix and vertex
 * colours. Each kind of value has room for one task; Update lets the tasks write into m_info and
 * marks the overlay as changed. The matrix is rebuilt only when it is asked for and the overlay or
 * one of its parents has changed. Position, rotation and scale build on the parent's matrix, while
 * colours are multiplied by those of the direct parent.
 */
#include "overlays/overlay.h"

#include <algorithm>
#include <cmath>

#include "bDisplay/view.h"
#include "bMaths/matrix.h"
#include "bMaths/pi.h"
#include "core/colour.h"
#include "core/displaySettings.h"
#include "core/frameInfo.h"
#include "core/utilities.h"
#include "overlays/overlaySet.h"

namespace {

constexpr float kPalStretch = 1.15f;

float SineSquared(float angle) { return std::sin(angle) * std::sin(angle); }

// The first one that a task has is taken.
constexpr struct {
    // The curves written out here all end at 1, so the task arrives at its target. REBOUND gets
    // there at a third of the way, falls back to 0 at two thirds and returns; FLASH peaks at 0.2,
    // 0.6 and 1. OVERSHOOT goes up to about 1.08 at 0.8 and comes back.
    uint32_t flag;
    float (*ease)(float t);
} kCurves[] = {
    {QGM_TASK_REBOUND, [](float t) { return SineSquared(1.5f * kPi * t); }},
    {QGM_TASK_EASEIN, EaseIn},
    {QGM_TASK_EASEINOUT, EaseInOut},
    {QGM_TASK_EASEOUT, EaseOut},
    {QGM_TASK_OVERSHOOT, [](float t) { return std::sin(kPi * 5 / 8 * t) / std::sin(kPi * 5 / 8); }},
    {QGM_TASK_FLASH, [](float t) { return SineSquared(2.5f * kPi * t); }},
};

}  // namespace

// ---- Tasks

int QGM_OverlayTask::Update(_QGM_OverlayInfo& info) {
    // Nothing is written during the delay, so the overlay keeps the value it has.
    if (m_time.delay > 0) {
        m_time.Step(g_frame.m_frameTime);
        return 0;
    }
    // The value is left short of the target here; QGM_Overlay::Update then sets the target
    // exactly.
    if (!Advance()) return 1;
    const float way = Eased();
    for (size_t i = 0; i < info.size(); ++i) info[i] = m_from[i] + (m_to[i] - m_from[i]) * way;
    return 0;
}

// False when it has arrived and does not go on.
bool QGM_OverlayTask::Advance() {
    float& way = m_time.way;
    if (m_flags & QGM_TASK_EXPONENTIAL) {
        // Here seconds is no time but the share of the rest that each call covers. With 0.5 the
        // way is 0.5, 0.75, 0.875 and so on, and the seventh call passes 0.99 and counts as
        // arrived.
        way += (1 - way) * std::min(m_time.seconds, 1.0f);
        if (way >= (m_flags & QGM_TASK_BACKWARDS ? 0.999f : 0.99f)) way = 1;
    } else {
        m_time.Step(g_frame.m_frameTime);
    }
    if (way < 1) return true;
    if (!(m_flags & (QGM_TASK_LOOP | QGM_TASK_PINGPONG))) return false;
    // Keeps what went beyond the end, so that the motion stays even: 1.25 becomes 0.25. A pingpong
    // then runs backwards and stands at 0.75. With both flags set, LOOP wins.
    way -= std::floor(way);
    if (!(m_flags & QGM_TASK_LOOP)) m_flags ^= QGM_TASK_BACKWARDS;
    return true;
}

float QGM_OverlayTask::Eased() const {
    const float way = m_flags & QGM_TASK_BACKWARDS ? 1 - m_time.way : m_time.way;
    for (const auto& curve : kCurves) {
        if (!(m_flags & curve.flag)) continue;
        return std::lerp(way, curve.ease(way), m_flags & QGM_TASK_HALFEASED ? 0.5f : 1.0f);
    }
    return way;
}

// ---- Values

QGM_Overlay::~QGM_Overlay() {
    // Otherwise the set would keep a pointer to an overlay that is gone.
    if (m_set) m_set->Unlink(this);
}

void QGM_Overlay::Init2(float x, float y, float width, float height, float r, float g, float b, float a, float r2,
                        float g2, float b2, float a2, uint32_t style) {
    SetInfo(QGM_INFO_POSITION, x, y, 0, 0);
    SetInfo(QGM_INFO_ROTATION, 0, 0, 0, 0);
    SetInfo(QGM_INFO_SCALE, 1, 1, 0, 0);
    SetInfo(QGM_INFO_COLOUR, r, g, b, a);
    SetInfo(QGM_INFO_COLOUR2, r2, g2, b2, a2);
    SetSize(width, height);
    SetStyle(style);
}

void QGM_Overlay::SetSize(float width, float height) {
    m_halfWidth = width / 2;
    m_halfHeight = height / 2;
    m_changed = true;
}

void QGM_Overlay::SetInfo(QGM_EOverlayInfoType type, float a, float b, float c, float d) {
    // A running task would overwrite the new value at its next step.
    m_tasks[type].reset();
    m_info[type] = {a, b, c, d};
    m_changed = true;
}

// Unlike SetInfo this leaves a running task alone, and that task writes all four components again
// once its delay is over.
void QGM_Overlay::SetInfoIdx(QGM_EOverlayInfoType type, int component, float value) {
    m_info[type][component] = value;
    m_changed = true;
}

void QGM_Overlay::GetInfo(QGM_EOverlayInfoType type, float* a, float* b, float* c, float* d) const {
    float* const out[] = {a, b, c, d};
    for (int i = 0; i < 4; ++i) {
        if (out[i]) *out[i] = m_info[type][i];
    }
}

// ---- Changes over time

_QGM_OverlayInfo QGM_Overlay::WithComponent(QGM_EOverlayInfoType type, int component, float value,
                                            uint32_t mode) const {
    // For a relative change the other components are 0, so that Target adds nothing to them. At
    // position 10, 20 a relative 5 for y gives 0, 5 here and 10, 25 as the target; an absolute one
    // gives 10, 5.
    _QGM_OverlayInfo info = mode & QGM_ALTER_RELATIVE ? _QGM_OverlayInfo{} : m_info[type];
    info[component] = value;
    return info;
}

_QGM_OverlayInfo QGM_Overlay::Target(QGM_EOverlayInfoType type, const _QGM_OverlayInfo& values,
                                     uint32_t mode) const {
    _QGM_OverlayInfo target = values;
    if (mode & QGM_ALTER_RELATIVE) {
        for (size_t i = 0; i < target.size(); ++i) target[i] += m_info[type][i];
    }
    return target;
}

void QGM_Overlay::AlterTo(QGM_EOverlayInfoType type, float a, float b, float c, float d, float duration,
                          float delay, uint32_t mode, uint32_t taskFlags) {
    // Without a duration the values are taken as they are; delay and mode don't count.
    if (duration == 0) return SetInfo(type, a, b, c, d);
    QGM_OverlayTask& task = m_tasks[type].emplace(duration, delay, taskFlags);
    task.m_from = m_info[type];
    task.m_to = Target(type, {a, b, c, d}, mode);
    m_changed = true;
}

void QGM_Overlay::AlterToIdx(QGM_EOverlayInfoType type, int component, float value, float duration, float delay,
                             uint32_t mode, uint32_t taskFlags) {
    // As AlterTo ignores the mode when the duration is 0, the other components must then hold
    // their present values and not zeros.
    const auto [a, b, c, d] = WithComponent(type, component, value, duration == 0 ? 0 : mode);
    AlterTo(type, a, b, c, d, duration, delay, mode, taskFlags);
}

void QGM_Overlay::AlterFrom(QGM_EOverlayInfoType type, float a, float b, float c, float d, float duration,
                            float delay, uint32_t mode, uint32_t taskFlags) {
    if (duration == 0) return;
    // Has to be read before emplace destroys the old task. Its target counts, not the halfway
    // value that m_info holds in the middle of a change.
    const _QGM_OverlayInfo to = m_tasks[type] ? m_tasks[type]->m_to : m_info[type];
    QGM_OverlayTask& task = m_tasks[type].emplace(duration, delay, taskFlags);
    task.m_to = to;
    // Written to m_info at once, so that the overlay already stands at the start while the delay
    // runs.
    task.m_from = m_info[type] = Target(type, {a, b, c, d}, mode);
    m_changed = true;
}

void QGM_Overlay::AlterFromIdx(QGM_EOverlayInfoType type, int component, float value, float duration, float delay,
                               uint32_t mode, uint32_t taskFlags) {
    const auto [a, b, c, d] = WithComponent(type, component, value, mode);
    AlterFrom(type, a, b, c, d, duration, delay, mode, taskFlags);
}

void QGM_Overlay::Update() {
    for (int type = 0; type < QGM_INFO_COUNT; ++type) {
        std::optional<QGM_OverlayTask>& task = m_tasks[type];
        if (!task) continue;
        m_changed = true;
        if (!task->Update(m_info[type])) continue;
        m_info[type] = task->m_to;
        if (type == QGM_INFO_ROTATION) std::ranges::transform(m_info[type], m_info[type].begin(), utilAabs);
        task.reset();
    }
}

void QGM_Overlay::ClearAllTasks() {
    for (std::optional<QGM_OverlayTask>& task : m_tasks) {
        if (!task) continue;
        // Without this a repeating task would wrap round instead of arriving in the Update below.
        task->m_flags &= ~(QGM_TASK_LOOP | QGM_TASK_PINGPONG);
        task->m_time.way = 1;
    }
    Update();
}

// The values stay where the tasks have brought them, so the matrix needs no rebuilding.
void QGM_Overlay::CancelAllTasks() {
    for (std::optional<QGM_OverlayTask>& task : m_tasks) task.reset();
}

int QGM_Overlay::IsActive(QGM_EOverlayInfoType type) const {
    // A task that is still in its delay counts too.
    if (type != QGM_INFO_ANY) return m_tasks[type].has_value();
    return std::ranges::any_of(m_tasks, [](const auto& task) { return task.has_value(); });
}

// ---- Place

void QGM_Overlay::SetParent(QGM_Overlay* parent) {
    m_parent = parent;
    m_changed = true;
}

int QGM_Overlay::SetObjectMatrix() {
    UpdateMatrix();
    if (!IsSeen()) return 0;
    float matrix[4][4];
    // Only a copy is flattened, because children multiply by m_matrix and need its depth.
    std::copy_n(&m_matrix[0][0], 16, &matrix[0][0]);
    if (bViewInfo.projectionMode == BPROJECTION_SCREEN && !HasDepth()) {
        for (float* row : matrix) row[2] = 0;  // what stands out of the screen would be clipped
    }
    bdSetObjectMatrix(matrix);
    return 1;
}

// The parent may be drawn later, or not at all.
void QGM_Overlay::UpdateMatrix() {
    Fit();
    if (m_parent) {
        m_parent->UpdateMatrix();
        // m_moves counts the rebuilds, and each child remembers the count it saw last. A flag on
        // the parent would be cleared after the first child, and the others would miss the move.
        m_changed |= m_parentMoves != m_parent->m_moves;
        m_parentMoves = m_parent->m_moves;
    }
    if (!m_changed) return;
    BuildMatrix();
    m_changed = false;
    ++m_moves;
}

void QGM_Overlay::BuildMatrix() {
    const _QGM_OverlayInfo& angles = m_info[QGM_INFO_ROTATION];
    const _QGM_OverlayInfo& scale = m_info[QGM_INFO_SCALE];
    bmMatXYZRotation(m_matrix, utilAabs(angles[0]), utilAabs(angles[1]), utilAabs(angles[2]));
    // Scaling these columns works after the rotation, along the parent's axes: an overlay turned
    // by a quarter with an x scale of 2 becomes wider, not taller. The position is filled in
    // afterwards and so isn't scaled.
    for (int axis = 0; axis < 3; ++axis) {
        m_matrix[axis][0] *= scale[0];
        m_matrix[axis][1] *= scale[1];
    }
    // The scaled half sizes keep the chosen edge in place. With the left edge at -120, a width of
    // 240 and a scale of 0.5, the middle lies at -60 and the right edge at 0.
    PlaceEdge(m_matrix[3], m_halfWidth * scale[0], m_halfHeight * scale[1]);
    m_matrix[3][2] = m_info[QGM_INFO_POSITION][2];

    if (m_parent) {
        bmMatMultiply(m_matrix, m_parent->m_matrix, m_matrix);
    } else if (g_displaySettings.m_palMode) {
        // Only roots are stretched, as their children get it through the parent's matrix.
        for (float* row : m_matrix) row[1] *= kPalStretch;
    }
}

void QGM_Overlay::PlaceEdge(float* position, float halfWidth, float halfHeight) const {
    // The position names the edge given by the style, and the middle lies half a size further in.
    // Without a style it is the middle itself.
    const auto side = [this](uint32_t low, uint32_t high) { return m_style & low ? 1 : m_style & high ? -1 : 0; };
    position[0] = m_info[QGM_INFO_POSITION][0] + float(side(QGM_STYLE_LEFT, QGM_STYLE_RIGHT)) * halfWidth;
    position[1] = m_info[QGM_INFO_POSITION][1] + float(side(QGM_STYLE_BOTTOM, QGM_STYLE_TOP)) * halfHeight;
}

// Roots are always seen: they only carry others.
bool QGM_Overlay::IsSeen() const {
    if (!m_parent) return true;
    const bool gradient = m_style & (QGM_STYLE_GRADIENTX | QGM_STYLE_GRADIENTY);
    // With a gradient both ends must be clear before the overlay can be skipped.
    const bool clear =
        m_info[QGM_INFO_COLOUR][QGM_ALPHA] == 0 && (!gradient || m_info[QGM_INFO_COLOUR2][QGM_ALPHA] == 0);
    return !clear && m_info[QGM_INFO_SCALE][0] != 0 && m_info[QGM_INFO_SCALE][1] != 0;
}

// Leaves out rotation, scale, depth and the parent.
void QGM_Overlay::SetObjectMatrixTranslationOnly() {
    float position[2], matrix[4][4];
    PlaceEdge(position, m_halfWidth, m_halfHeight);
    bmMatTranslate(matrix, position[0], position[1], 0);
    bdSetObjectMatrix(matrix);
}

// ---- Colour

float QGM_Overlay::GetColour(int component, QGM_EOverlayCorner corner) const {
    const bool right = corner == QGM_CORNER_TOPRIGHT || corner == QGM_CORNER_BOTTOMRIGHT;
    const bool bottom = corner == QGM_CORNER_BOTTOMLEFT || corner == QGM_CORNER_BOTTOMRIGHT;
    // GRADIENTX is looked at first, so GRADIENTY counts only without it.
    const bool far = m_style & QGM_STYLE_GRADIENTX ? right : m_style & QGM_STYLE_GRADIENTY && bottom;
    const QGM_EOverlayInfoType type = far ? QGM_INFO_COLOUR2 : QGM_INFO_COLOUR;

    const bool inherits =
        !(m_style & QGM_STYLE_OWNCOLOUR) || (m_style & QGM_STYLE_PARENTALPHA && component == QGM_ALPHA);
    // The second colour is multiplied by the parent's second colour, not its first. An alpha of
    // 0.5 under a parent's 0.5 gives 0.25, which is how fading a parent fades its children.
    return m_info[type][component] * (m_parent && inherits ? m_parent->m_info[type][component] : 1);
}

// True when GetColour would give the same product at every corner. It also makes sure of the
// parent, which GetColourQuick uses unchecked.
int QGM_Overlay::CanUseQuickColour() const {
    constexpr uint32_t kOwnRules =
        QGM_STYLE_GRADIENTX | QGM_STYLE_GRADIENTY | QGM_STYLE_OWNCOLOUR | QGM_STYLE_PARENTALPHA;
    return m_parent && !(m_style & kOwnRules);
}

float QGM_Overlay::GetColourQuick(int component) const {
    return m_info[QGM_INFO_COLOUR][component] * m_parent->m_info[QGM_INFO_COLOUR][component];
}

// The extra alpha scales only the alpha of the vertex, on top of what the overlay and its parent
// give.
_TBPrimVertex QGM_Overlay::MakeVertex(QGM_EOverlayCorner corner, float alpha, float x, float y, float u,
                                      float v) const {
    const bool quick = CanUseQuickColour();
    const auto value = [&](int component) {
        return quick ? GetColourQuick(component) : GetColour(component, corner);
    };
    const auto [r, g, b, a] = MakeColour(value(0), value(1), value(2), value(QGM_ALPHA) * alpha);
    return {.x = x, .y = y, .r = r, .g = g, .b = b, .a = a, .u = u, .v = v};
}

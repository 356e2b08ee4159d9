/*
 * Keeps a set's overlays, the root they hang from and the set's fade. Link hangs each new overlay
 * on the root, and Unlink mends what pointed to one that leaves. Update moves m_alpha towards the
 * target that AlphaFade gave, and hides the set when a fade ends at 0.
 */
#include "overlays/overlaySet.h"

#include <algorithm>
#include <cstring>

#include "core/frameInfo.h"
#include "overlays/overlayManager.h"

constexpr size_t kLongestName = 31;

QGM_OverlaySet::QGM_OverlaySet(float dimAlpha, const char* name, uint32_t flags)
    : m_name(name && std::strlen(name) <= kLongestName ? name : "OverlaySet"),
      m_dimAlpha(dimAlpha),
      m_flags(flags) {
    // m_root is still null while Link runs, so the root itself gets no parent.
    m_root = AddOverlay(new QGM_Overlay(0, 0));
}

QGM_OverlaySet::~QGM_OverlaySet() {
    while (!m_overlays.empty()) delete m_overlays.front();
    if (m_manager) m_manager->m_sets.remove(this);
}

// ---- Members

void QGM_OverlaySet::Link(QGM_Overlay* overlay) {
    m_overlays.push_front(overlay);
    overlay->m_set = this;
    overlay->SetParent(m_root);
}

void QGM_OverlaySet::Unlink(QGM_Overlay* overlay) {
    m_overlays.remove(overlay);
    // Done first, so that what hung on the root is left without a parent.
    if (overlay == m_root) m_root = nullptr;
    for (QGM_Overlay* other : m_overlays) {
        if (other->m_parent == overlay) other->SetParent(m_root);
        if (other->m_leech == overlay) other->m_leech = nullptr;
    }
}

void QGM_OverlaySet::ForceOverlayToFront(QGM_Overlay* overlay) {
    m_overlays.splice(m_overlays.end(), m_overlays, std::ranges::find(m_overlays, overlay));
}

int QGM_OverlaySet::IsPerformingTask() const {
    return std::ranges::any_of(m_overlays, [](QGM_Overlay* overlay) { return overlay->IsActive(QGM_INFO_ANY); });
}

void QGM_OverlaySet::ClearAllTasks() {
    for (QGM_Overlay* overlay : m_overlays) overlay->ClearAllTasks();
    Update();
}

void QGM_OverlaySet::CancelAllTasks() {
    for (QGM_Overlay* overlay : m_overlays) overlay->CancelAllTasks();
    Update();
}

// ---- Fades

void QGM_OverlaySet::SetVisible(int on) {
    SetFlag(QGM_SET_VISIBLE, on);
    // A fade under way survives being shown again: 0.4 stays 0.4, while 0 jumps to 1.
    if (on ? m_alpha <= 0 : m_alpha > 0) m_alpha = m_targetAlpha = on ? 1 : 0;
}

void QGM_OverlaySet::AlphaFade(float target, float duration, float delay) {
    m_targetAlpha = target;
    m_fadeDuration = duration;
    m_fadeDelay = delay;
    // A set without the visible flag may still have alpha 1, so a fade in starts it from 0.
    if (duration == 0 && delay == 0)
        m_alpha = target;
    else if (target > 0 && !IsVisible())
        m_alpha = 0;
    if (target > 0) SetFlag(QGM_SET_VISIBLE, 1);
}

void QGM_OverlaySet::Update() {
    if (m_fadeDelay > 0) {
        m_fadeDelay -= g_frame.m_frameTime;
        return;
    }
    if (m_alpha == m_targetAlpha) return;
    // From 1 to 0.5 with a duration of 2 takes 1 second; a duration of 0 jumps once the delay is
    // over.
    const float step = m_fadeDuration > 0 ? g_frame.m_frameTime / m_fadeDuration : 1;
    m_alpha =
        m_alpha > m_targetAlpha ? std::max(m_alpha - step, m_targetAlpha) : std::min(m_alpha + step, m_targetAlpha);
    if (m_alpha == m_targetAlpha && m_alpha <= 0) SetVisible(0);
}

// A group of overlays, which it owns. They lie in the space of its root, through which the whole group is moved,
// scaled and tinted. The newest overlay is drawn first, under the others, unless the set draws in reverse.
#pragma once

#include <list>
#include <string>

#include "overlays/overlay.h"

class QGM_OverlayManager;

enum QGM_EOverlaySetFlag : uint32_t { QGM_SET_VISIBLE = 1, QGM_SET_ACTIVE = 2, QGM_SET_REVERSE = 4 };

class QGM_OverlaySet : public QGM_Object {
  public:
    // A set with a dimming alpha darkens what lies under it.
    QGM_OverlaySet(float dimAlpha, const char* name, uint32_t flags);
    QGM_OverlaySet(const QGM_OverlaySet&) = delete;
    virtual ~QGM_OverlaySet();  // leaves its manager

    template <class Overlay>
    Overlay* AddOverlay(Overlay* overlay) {
        Link(overlay);
        return overlay;
    }
    void ForceOverlayToFront(QGM_Overlay* overlay);
    QGM_Overlay* GetFirstOverlay() const { return m_overlays.empty() ? nullptr : m_overlays.front(); }

    void SetVisible(int on);  // at once, without a fade
    void SetActive(int on) { SetFlag(QGM_SET_ACTIVE, on); }
    void SetDrawReverse(int on) { SetFlag(QGM_SET_REVERSE, on); }
    // The effect on the whole picture ends under this set.
    void SetScreenFxTerminator(int on) { m_screenFxTerminator = on; }

    // The duration is that of a fade from 0 to 1, in seconds. Fading to 0 hides the set in the end.
    void AlphaFade(float target, float duration, float delay);
    void Update();
    int IsActive() const { return m_alpha != m_targetAlpha; }  // whether it fades
    int IsVisible() const { return m_flags & QGM_SET_VISIBLE && m_alpha > 0; }

    int IsPerformingTask() const;
    void ClearAllTasks();
    void CancelAllTasks();

    // The operations of QGM_Overlay on the whole group.
    template <class... T>
    void SetInfo(QGM_EOverlayInfoType type, T... values) {
        m_root->SetInfo(type, values...);
    }
    template <class... T>
    void SetInfoIdx(QGM_EOverlayInfoType type, T... values) {
        m_root->SetInfoIdx(type, values...);
    }
    template <class... T>
    void AlterTo(QGM_EOverlayInfoType type, T... values) {
        m_root->AlterTo(type, values...);
    }
    template <class... T>
    void AlterToIdx(QGM_EOverlayInfoType type, T... values) {
        m_root->AlterToIdx(type, values...);
    }
    template <class... T>
    void AlterFrom(QGM_EOverlayInfoType type, T... values) {
        m_root->AlterFrom(type, values...);
    }
    template <class... T>
    void AlterFromIdx(QGM_EOverlayInfoType type, T... values) {
        m_root->AlterFromIdx(type, values...);
    }

    // The same on each of its overlays but the root.
    template <class... T>
    void SetAllInfo(QGM_EOverlayInfoType type, T... values) {
        ForEachMember([=](QGM_Overlay& overlay) { overlay.SetInfo(type, values...); });
    }
    template <class... T>
    void SetAllInfoIdx(QGM_EOverlayInfoType type, T... values) {
        ForEachMember([=](QGM_Overlay& overlay) { overlay.SetInfoIdx(type, values...); });
    }
    template <class... T>
    void AlterAllTo(QGM_EOverlayInfoType type, T... values) {
        ForEachMember([=](QGM_Overlay& overlay) { overlay.AlterTo(type, values...); });
    }
    template <class... T>
    void AlterAllToIdx(QGM_EOverlayInfoType type, T... values) {
        ForEachMember([=](QGM_Overlay& overlay) { overlay.AlterToIdx(type, values...); });
    }
    template <class... T>
    void AlterAllFrom(QGM_EOverlayInfoType type, T... values) {
        ForEachMember([=](QGM_Overlay& overlay) { overlay.AlterFrom(type, values...); });
    }
    template <class... T>
    void AlterAllFromIdx(QGM_EOverlayInfoType type, T... values) {
        ForEachMember([=](QGM_Overlay& overlay) { overlay.AlterFromIdx(type, values...); });
    }

    std::string m_name;

  private:
    friend class QGM_Overlay;
    friend class QGM_OverlayManager;

    void Link(QGM_Overlay* overlay);
    void Unlink(QGM_Overlay* overlay);
    void SetFlag(uint32_t flag, int on) { m_flags = on ? m_flags | flag : m_flags & ~flag; }
    template <class Action>
    void ForEachMember(Action action) {
        for (QGM_Overlay* overlay : m_overlays) {
            if (overlay != m_root) action(*overlay);
        }
    }

    QGM_OverlayManager* m_manager = nullptr;
    std::list<QGM_Overlay*> m_overlays;  // as they are drawn
    QGM_Overlay* m_root = nullptr;
    float m_dimAlpha;
    float m_alpha = 1;
    float m_targetAlpha = 1;
    float m_fadeDuration = 0;
    float m_fadeDelay = 0;
    uint32_t m_flags;
    int m_screenFxTerminator = 0;
};

// A page of the front end's menu. The front end creates all of them once, so each keeps its item and its choices
// while others are shown and while modes run above.
#pragma once

#include <vector>

#include "menuRows.h"
#include "overlays/menuLook.h"
#include "resources/packageManager.h"

class QGM_FrontEnd;
class QGM_TextureOverlay;
class QGM_TextureResource;

QGM_TextureResource* LoadMenuPicture(const char* file);

class QGM_FrontEndMenu : public QGM_Object {
  public:
    QGM_FrontEndMenu(QGM_FrontEnd* frontEnd, const QGM_MenuPageRow& row);
    QGM_FrontEndMenu(const QGM_FrontEndMenu&) = delete;
    virtual ~QGM_FrontEndMenu() = default;

    virtual QGM_EMenuPage Update() = 0;  // each frame while it is shown; the page to show next or QGM_PAGE_NONE
    virtual void SelectItem(int newItem, int oldItem) = 0;  // -1: none; a new one becomes the current item
    virtual void StartFadeIn(int item);                     // -1: the current item
    virtual void StartFadeOut();
    void WantSplash(QGM_EPakPriority priority) const;  // of the mode that can be started here

    QGM_FrontEnd* const m_frontEnd;
    const QGM_MenuPageRow& m_row;
    int m_currentItem = 0;

  protected:
    QGM_OverlaySet* m_set;  // all that it shows
};

// A page whose row says everything.
class QGM_FrontEndMenuItems : public QGM_FrontEndMenu {
  public:
    QGM_FrontEndMenuItems(QGM_FrontEnd* frontEnd, const QGM_MenuPageRow& row);

    QGM_EMenuPage Update() override;
    void SelectItem(int newItem, int oldItem) override;
    void StartFadeIn(int item) override;

    void ShowMark(int item, int mark);  // -1: none
    void ShowClosedHint();              // how a closed item opens

    struct Item {
        QGM_StringOverlay* name = nullptr;
        QGM_TextureOverlay* mark = nullptr;
        QGM_TextureOverlay* picture = nullptr;
    };
    std::vector<Item> m_items;
    int m_choice = 0;  // for the page's own use

  private:
    Item AddItem(const QGM_MenuItemRow& item);
    int GetNextItem(QGM_EButton direction) const {
        return m_row.next(m_currentItem, direction, int(m_items.size()));
    }
    void Move(int pad);
    QGM_EMenuPage Accept();

    void TurnRing(int front);
    void Highlight(int item, bool on);

    std::vector<QGM_TextureResource*> m_marks;
    QGM_StringOverlay* m_closedHint;
};

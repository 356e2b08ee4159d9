/*
 * Holds what all menu pages share and the kind of page that is built wholly from a table row. A
 * page keeps its overlays in one set, which is made unseen and then faded in and out, while the
 * robot, the logo and the splash picture follow the page that comes in. A page of items first lets
 * its row's own update act and then reads each pad for back, move and accept. Each change of the
 * current item goes through SelectItem, which also changes the looks. The front end gets back the
 * page to show next, or QGM_PAGE_NONE to stay.
 */
#include "frontEndMenu.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "bMaths/pi.h"
#include "frontEnd.h"
#include "overlays/overlayManager.h"
#include "overlays/ring.h"
#include "resources/fileResources.h"
#include "resources/resourceManager.h"
#include "sound/sfxManager.h"

namespace {

constexpr float kFadeSeconds = 0.5f;
constexpr uint32_t kTextStyle = QGM_TEXT_UPPER | QGM_TEXT_SHADOW;
constexpr float kHelpDistance = 70, kHelpHeight = -200;
constexpr float kSelectSeconds = 0.2f, kSwingSeconds = 0.5f;
constexpr float kAtRest = 0.9f;  // the scale of pictures that aren't the current one
constexpr float kGroundSize = 250;
constexpr float kHintHeight = -160, kHintSeconds = 2;

// To and fro about a place; by nothing, it comes to rest there.
void Swing(QGM_Overlay* name, float x, float by) {
    // The pingpong runs between where the name stands and x + by, so it has to begin at the other
    // end: x 100 and by 5 swing from 95 to 105. Without a swing the name glides to x from wherever
    // it is.
    if (by > 0) name->SetInfoIdx(QGM_INFO_POSITION, QGM_X, x - by);
    name->AlterToIdx(QGM_INFO_POSITION, QGM_X, x + by, kSwingSeconds, 0, 0,
                     QGM_TASK_EASEINOUT | (by > 0 ? uint32_t(QGM_TASK_PINGPONG) : 0));
}

}  // namespace

// The backslash decides the package: a file in a folder, as main\main_redbar.bmp, comes from the
// front end's, and a bare name, as miniarrow.tga, from the boot package.
QGM_TextureResource* LoadMenuPicture(const char* file) {
    const QGM_EMiscPackage package = std::strchr(file, '\\') ? QGM_MISC_FRONTEND : QGM_MISC_BOOT;
    return g_resourceManager->AddMiscResource<QGM_TextureResource>(package, file);
}

// ---- Every page

QGM_FrontEndMenu::QGM_FrontEndMenu(QGM_FrontEnd* frontEnd, const QGM_MenuPageRow& row)
    : m_frontEnd(frontEnd), m_row(row), m_set(AddSet(*frontEnd->m_overlayManager, "Menu Page")) {
    // All pages are created together, so each has to be unseen until its StartFadeIn.
    m_set->AlphaFade(0, 0, 0);
}

// The item is of no use here. A page that overrides this has to call it too, or its set stays
// unseen.
void QGM_FrontEndMenu::StartFadeIn(int) {
    m_set->AlphaFade(1, kFadeSeconds, 0);
    m_frontEnd->WimboSetPosition(m_row.mascot[0], m_row.mascot[1]);
    m_frontEnd->WimboAnimate(m_row.mascotMove);
    m_frontEnd->MoveLogo(m_row.logoHeight, kFadeSeconds);
    WantSplash(QGM_PRIORITY_MEDIUM);
}

// The robot and the logo are left where they are, since the next page sends them to its own
// places.
void QGM_FrontEndMenu::StartFadeOut() {
    m_set->AlphaFade(0, kFadeSeconds, 0);
    WantSplash(QGM_PRIORITY_NOTNEEDED);
}

void QGM_FrontEndMenu::WantSplash(QGM_EPakPriority priority) const {
    // QGM_SPLASH_COUNT in a row means that the page has no splash picture.
    if (m_row.splash != QGM_SPLASH_COUNT) g_packageManager->SetSplashPackagePriority(m_row.splash, priority);
}

// ---- Pages of items

QGM_FrontEndMenuItems::QGM_FrontEndMenuItems(QGM_FrontEnd* frontEnd, const QGM_MenuPageRow& row)
    : QGM_FrontEndMenu(frontEnd, row) {
    // A page with no way back doesn't react to B, so it gets one centred help text and not a line
    // in two halves.
    if (row.back == QGM_PAGE_NONE)
        AddText(m_set, {0, kHelpHeight, kTextStyle}, row.help);
    else
        AddHelpLine(m_set, kHelpDistance, kHelpHeight, kTextStyle, row.help);
    for (const auto& [name, x, y, colour] : row.headings) AddText(m_set, {x, y, kTextStyle, colour}, name);
    for (const char* mark : row.marks) {
        // Empty entries are dropped, so the numbers for ShowMark count only the marks that exist.
        // They must be loaded before the items, because AddItem gives each item the first one.
        if (mark) m_marks.push_back(LoadMenuPicture(mark));
    }
    // Items keep the order of the row, so one index serves both m_items and m_row.items, as Accept
    // and Highlight expect.
    for (const QGM_MenuItemRow& item : row.items) m_items.push_back(AddItem(item));
    m_closedHint = AddText(m_set, {0, kHintHeight, QGM_TEXT_INK, kUnseen}, "STR_CLOSED");
    // What follows is only for pages with a ground. It is added last so that it lies beneath the
    // rest.
    if (!row.ground) return;
    AddPicture(m_set, LoadMenuPicture(row.ground), {0, 0, kGroundSize, kGroundSize, {1, 1, 1, 0.2f}});
}

QGM_FrontEndMenuItems::Item QGM_FrontEndMenuItems::AddItem(const QGM_MenuItemRow& row) {
    const auto addPicture = [this](float x, float y, float size, QGM_TextureResource* texture) {
        return AddPicture(m_set, texture, {x, y, size, size});
    };
    const float x = row.x, y = row.y + m_row.ringPlace[1];
    Item item;
    const uint32_t letters = m_row.look == QGM_LOOK_LIST ? uint32_t(QGM_TEXT_SHADOW) : kTextStyle;
    // In a ring the names begin unseen, and Highlight brings out the one in front.
    item.name = AddText(
        m_set, {x + m_row.name[0], y + m_row.name[1], letters, m_row.look == QGM_LOOK_RING ? kUnseen : kMenuRed},
        row.name);
    item.name->AddStyle(m_row.nameStyle);
    if (!m_marks.empty())
        item.mark = addPicture(x + m_row.markPlace[0], y + m_row.markPlace[1], m_row.markSize, m_marks.front());
    if (row.picture) item.picture = addPicture(x, y, m_row.pictureSize, LoadMenuPicture(row.picture));
    return item;
}

// Only for pages whose row has marks, as the overlay is used without a test. A negative mark hides
// it and leaves its texture as it was.
void QGM_FrontEndMenuItems::ShowMark(int item, int mark) {
    QGM_TextureOverlay* overlay = m_items[item].mark;
    if (mark >= 0) overlay->SetTexture(m_marks[mark], 0);
    overlay->SetInfoIdx(QGM_INFO_COLOUR, QGM_ALPHA, mark >= 0);
}

void QGM_FrontEndMenuItems::ShowClosedHint() {
    // Full at once, then faded after two seconds. Another try at a closed item begins the time
    // anew.
    m_closedHint->SetInfoIdx(QGM_INFO_COLOUR, QGM_ALPHA, 1);
    SetAlpha(m_closedHint, 0, kFadeSeconds, kHintSeconds);
}

void QGM_FrontEndMenuItems::StartFadeIn(int item) {
    QGM_FrontEndMenu::StartFadeIn(item);
    // A negative item keeps the one that was current when the page was last shown.
    const int chosen = item < 0 ? m_currentItem : item;
    for (int i = 0; i < int(m_items.size()); ++i) {
        // A new item of -1 takes the focus from item i and leaves m_currentItem alone. The chosen
        // item comes last, so the ring is turned just once.
        if (i != chosen) SelectItem(-1, i);
    }
    SelectItem(chosen, -1);
}

// ---- Input

// The first press that leads away ends it: two pads can press at once.
QGM_EMenuPage QGM_FrontEndMenuItems::Update() {
    // The row's own update may lead to another page before any button is read.
    const QGM_EMenuPage page = m_row.update ? m_row.update(*this) : QGM_PAGE_NONE;
    if (page != QGM_PAGE_NONE) return page;
    for (int pad = 0; pad < m_row.pads; ++pad) {
        if (m_row.back != QGM_PAGE_NONE && IsPressed(QGM_BUTTON_B, pad)) {
            PlayPresetSfx(QGM_SFX_BACK);
            return m_row.back;
        }
        // Moving comes before A, so a direction and A pressed in the same frame accept the item
        // that was just reached.
        Move(pad);
        if (IsPressed(QGM_BUTTON_A, pad)) return Accept();
    }
    return QGM_PAGE_NONE;
}

void QGM_FrontEndMenuItems::Move(int pad) {
    int next = -1;
    for (const QGM_EButton direction : {QGM_BUTTON_LEFT, QGM_BUTTON_RIGHT, QGM_BUTTON_UP, QGM_BUTTON_DOWN}) {
        // Every direction is worked out from the same current item, and a negative result means no
        // move. If several are pressed in one frame, the last in this list wins, and there is one
        // move and one sound.
        const int item = IsPressed(direction, pad) ? GetNextItem(direction) : -1;
        if (item >= 0) next = item;
    }
    if (next < 0) return;
    SelectItem(next, m_currentItem);
    PlayPresetSfx(QGM_SFX_MOVE);
}

QGM_EMenuPage QGM_FrontEndMenuItems::Accept() {
    const int item = m_currentItem;
    // A page without isOpen has all its items open. A closed item plays the sound for going back,
    // shows the hint and stays on the page.
    if (m_row.isOpen && !m_row.isOpen(item)) {
        PlayPresetSfx(QGM_SFX_BACK);
        ShowClosedHint();
        return QGM_PAGE_NONE;
    }
    PlayPresetSfx(QGM_SFX_SELECT);
    const QGM_MenuItemRow& row = m_row.items[item];
    // Start is queued, so the change to row.page, if there is one, comes first and the mode opens
    // at the end of the frame. The item goes along as a copy, so a later move can't change which
    // one starts.
    if (row.start) m_frontEnd->OpenAfterUpdate([this, &row, item] { row.start(*this, item); });
    return row.page;
}

// ---- Looks

void QGM_FrontEndMenuItems::SelectItem(int newItem, int oldItem) {
    // The old item goes first, so if both are the same it ends up highlighted.
    if (oldItem >= 0) Highlight(oldItem, false);
    if (newItem < 0) return;
    m_currentItem = newItem;
    Highlight(newItem, true);
    if (m_row.look == QGM_LOOK_RING) TurnRing(newItem);
}

void QGM_FrontEndMenuItems::Highlight(int index, bool on) {
    const auto& [name, mark, picture] = m_items[index];
    if (on)
        FocusText(name, m_row.nameSwell);
    else
        DefocusText(name);

    switch (m_row.look) {
        case QGM_LOOK_RING:  // only the name in front can be seen
            if (!on) name->AlterTo(QGM_INFO_COLOUR, 1, 1, 1, 0, kSelectSeconds);
            break;
        case QGM_LOOK_STANDING:
            if (on)
                Swell(picture, kAtRest, 1);
            else
                Rest(picture, kAtRest);
            break;
        case QGM_LOOK_LIST:
            if (mark) SetAlpha(mark, on, kSelectSeconds);
            // The middle of the swing is the same x that AddItem gave the name. An item that loses
            // the focus gets 0 and glides back there.
            if (m_row.nameSwing > 0) Swing(name, m_row.items[index].x + m_row.name[0], on ? m_row.nameSwing : 0);
            break;
    }
}

void QGM_FrontEndMenuItems::TurnRing(int front) {
    std::vector<QGM_Overlay*> pictures;
    for (const Item& item : m_items) pictures.push_back(item.picture);
    PlaceRing(m_set, pictures, front, [this](int, float turns) {
        const auto [radius, y] = m_row.ringPlace;
        // The callback gets the distance from the front as a part of a full turn. A quarter turn
        // puts the picture a whole radius to the side with a depth value of about 0.71, and half a
        // turn puts it behind the front one with 0.
        const float angle = 2 * kPi * turns;
        const auto [scale, alpha] =
            turns == 0 ? QGM_RingDepth{1, 1} : m_row.ringDepth(std::abs(std::cos(angle / 2)));
        return QGM_RingPlace{radius * std::sin(angle), y, scale, alpha};
    });
}

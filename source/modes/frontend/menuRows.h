// The pages of the front end's menu as rows of tables. Most pages are nothing but their row; battle players, cheats
// and minigame players add code of their own.
#pragma once

#include <array>
#include <span>

#include "core/controller.h"
#include "overlays/menuLook.h"
#include "resources/packageNames.h"

constexpr float kOffScreen = 350;  // a height

class QGM_FrontEndMenuItems;

enum QGM_EMenuPage {
    QGM_PAGE_NONE = -1,
    QGM_PAGE_MAIN,
    QGM_PAGE_CHARACTER,  // who plays a new story
    QGM_PAGE_MINIGAMEPLAYERS,
    QGM_PAGE_MINIGAMES,  // how many rounds
    QGM_PAGE_BATTLEPLAYERS,
    QGM_PAGE_QUICKBATTLE,  // no other page leads there
    QGM_PAGE_TUTORIAL,
    QGM_PAGE_ARENA,
    QGM_PAGE_CHALLENGE,
    QGM_PAGE_STORY,
    QGM_PAGE_TOURNAMENT,
    QGM_PAGE_EXTRAS,
    QGM_PAGE_CHEATS,
    QGM_PAGE_VIDEO,
    QGM_PAGE_CUTSCENES,
    QGM_PAGE_COUNT,
    QGM_PAGE_PREVIOUS  // the one that led here
};

// Pictures lie in general\frontend, and those without a folder in general\boot.
struct QGM_MenuItemRow {
    const char* picture;
    const char* name;                                                // a key of the game's texts
    QGM_EMenuPage page = QGM_PAGE_NONE;                              // where A leads, ...
    void (*start)(QGM_FrontEndMenuItems& page, int item) = nullptr;  // ... and what it opens
    float x = 0, y = 0;                                              // but in a ring
};

struct QGM_MenuHeading {
    const char* name;
    float x, y;
    _QGM_OverlayInfo colour = kMenuWhite;
};

enum QGM_EMenuLook {
    QGM_LOOK_RING,      // a carousel of pictures, with the name of the one in front
    QGM_LOOK_STANDING,  // pictures with their names
    QGM_LOOK_LIST       // names, with a mark beside the current one
};

// How a picture of a ring looks whose place is that near, from 0 at the back to 1 in front.
struct QGM_RingDepth {
    float scale, alpha;
};

struct QGM_MenuPageRow {
    QGM_EMenuPage page;
    QGM_EMenuPage back = QGM_PAGE_NONE;
    int pads = 1;  // that choose

    std::array<float, 2> mascot = {185, 115};  // beside the logo
    const char* mascotMove = "spin";
    float logoHeight = 95;                     // of the band with the street and the logo
    QGM_ESplashPak splash = QGM_SPLASH_COUNT;  // loads while the page is shown

    const char* help = "STR_HELP_TEXT_SELECT";
    std::span<const QGM_MenuHeading> headings = {};
    const char* ground = nullptr;  // a faint picture behind the items

    QGM_EMenuLook look = QGM_LOOK_STANDING;
    std::span<const QGM_MenuItemRow> items = {};
    int (*next)(int item, QGM_EButton direction, int count) = nullptr;  // -1: none that way
    float pictureSize = 0;                                              // 0: the picture's own
    std::array<float, 2> name = {0, -80};                               // from the picture
    float nameSwell = 1.1f;
    uint32_t nameStyle = 0;                 // more QGM_EOverlayStyle
    float nameSwing = 0;                    // of a list's current one, to and fro
    std::array<const char*, 3> marks = {};  // one of these pictures can stand beside an item
    std::array<float, 2> markPlace = {};    // from the item's picture
    float markSize = 0;
    std::array<float, 2> ringPlace = {};  // radius and height
    QGM_RingDepth (*ringDepth)(float nearness) = nullptr;

    int (*isOpen)(int item) = nullptr;  // without it all items are
    // What is special about the page, in each frame. May lead to another page.
    QGM_EMenuPage (*update)(QGM_FrontEndMenuItems& page) = nullptr;
};

extern const QGM_MenuPageRow g_menuPages[QGM_PAGE_COUNT];

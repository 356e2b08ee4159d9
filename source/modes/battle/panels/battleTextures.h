// The pictures of the battle's screens, from the package "general\\battleres".
#pragma once

#include <array>

#include "core/gameObject.h"
#include "resources/packageNames.h"

class QGM_TextureResource;

// Where groups of pictures begin: those that belong to a number stand in its order.
enum QGM_EBattleTexture {
    QGM_BT_CURSOR = 5,
    QGM_BT_WHITE = 10,  // for blocks of one colour
    QGM_BT_STANCES = 11,
    QGM_BT_TICK = 14,
    QGM_BT_TYPES = 15,
    QGM_BT_CLASHES = 20,
    QGM_BT_CARDS = 23,
    QGM_BT_NOCARD = 30,  // two pieces, one above the other
    QGM_BT_CARDSHADOW = 32,
    QGM_BT_POINTER = 34,
    QGM_BT_BORDER = 35,  // nine pieces, row by row
    QGM_BT_GLOW = 44,    // five
    QGM_BT_OWNSLICE = 50,
    QGM_BT_OTHERSLICE = 52,
    QGM_BT_STREAKS = 54,  // for each streak one in blue and one in orange
    QGM_BT_BATTERY = 60,  // left, middle, right
    QGM_BT_FACES = 63,
    QGM_BT_SHUTTERS = 73,    // and on to 110, but for the banner
    QGM_BT_BANNER = 87,      // four pieces of the lower half, then four of the upper one
    QGM_BT_ROBOTCARD = 113,  // two pieces, one above the other
    QGM_BT_DOORS = 115,      // two pieces for each: three blue doors, then three orange ones
    QGM_BT_BONUSFRAME = 127,
    QGM_BT_FACEFRAME = 128,    // four pieces
    QGM_BT_DOORSHADOW = 136,   // two pieces
    QGM_BT_FRAMES = 138,       // eight pieces in blue, then eight in orange
    QGM_BT_STATIC = 154,       // two
    QGM_BT_FRAMESHADOW = 156,  // two pieces at the top, two from 159 on at the bottom
    QGM_BT_LIGHTS = 162,       // green, red and grey
    QGM_BT_WORKSHOP = 171,     // four pieces, but 173 isn't one
    QGM_BT_SELECTDISPLAY = 178,
    QGM_BT_BARFRAMES = 180,  // of the attack and the card bar in blue, then both in orange
    QGM_BT_STANCEICONS = 199,
    QGM_BT_GRIDS = 202,             // blue and orange, like the next one
    QGM_BT_COLUMNS = 204,           // lines between them
    QGM_BT_STATSTITLE = 206,        // four pieces
    QGM_BT_STATSTITLESHADOW = 210,  // the same
    QGM_BT_WINNERFRAME = 214,
    QGM_BT_PICKS = 216,  // a mark in blue and one in orange
    QGM_BT_END = 218,
    QGM_BT_VERSUS = 219,
    QGM_BT_RESULTFRAMES = 220,  // six pieces for each team
    QGM_BT_BOXFRAME = 232,      // nine pieces, row by row; white
    QGM_BT_SCREENTEXT = 243,
    QGM_BT_SCREENCIRCLE = 244,
    QGM_BT_SPINNERS = 245,  // three
    QGM_BT_WHEELSHADOW = 248,
    QGM_BT_COUNT = 249
};

extern const char* const g_battleTextureName[];

class QGM_BattleTextures : public QGM_Object {
  public:
    QGM_BattleTextures();  // they go with the state that makes them

    QGM_TextureResource* BattleTexture(int index) const { return m_textures[size_t(index)]; }
    QGM_TextureResource* RobotTexture(int robot) const { return m_robots[size_t(robot)]; }  // small
    QGM_TextureResource* RobotTextureBig(int robot) const { return m_bigRobots[size_t(robot)]; }

  private:
    std::array<QGM_TextureResource*, QGM_BT_COUNT> m_textures;
    std::array<QGM_TextureResource*, QGM_ROBOT_COUNT> m_robots, m_bigRobots;
};

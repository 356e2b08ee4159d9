// Vossa's Base, below the town. Its lifts ask who is in the player's team.
#include "rooms/storyRoom.h"

const QGM_RoomRow g_vossasBase[] = {
    {.nearby = "1"},
    {.nearby = "2"},
    {.name = "Laboratory",
     .nearby = "31",
     .lift = {"lift ",
              {QGM_ROBOT_FENNET, QGM_ROBOT_TOLVAR, QGM_ROBOT_DOUSEY},
              {{"STR_CONTROL_ROOM_TEXT3", "STR_LABORATORY_TEXT3"},
               {"STR_CONTROL_ROOM_TEXT4", "STR_LABORATORY_TEXT3"},
               {"STR_LABORATORY_TEXT2", "STR_LABORATORY_TEXT3"}}}},
    {.name = "Shaft 1",
     .nearby = "257",
     .lift = {"lift 2",
              {QGM_ROBOT_SAVORO, QGM_ROBOT_GORRAK},
              {{"STR_CONTROL_ROOM_TEXT3"}, {"STR_CONTROL_ROOM_TEXT4"}}}},
    {},  // a trial room
    {.name = "Omrah Chamber", .nearby = "3", .textures = {{"textures\\omrahscreen1.gif"}}},
    {},
    {.name = "Control Room", .nearby = "3"},
};

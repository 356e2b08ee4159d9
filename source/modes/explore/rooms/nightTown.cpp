// Plumbrook by night, without light.
#include "rooms/storyRoom.h"

const QGM_RoomRow g_nightTown[] = {
    {},
    {.name = "Shopping Interior", .nearby = "2", .textures = {{.file = "textures\\runningwater.bmp", .v = -5}}},
    {.name = "Cinema Ext", .nearby = "134"},
    {.name = "Cinema Interior", .nearby = "2", .textures = {{"textures\\ci_sparkledust.gif"}}},
    {.name = "Charge Station", .nearby = "25"},
    {.name = "Battery Tanks", .nearby = "4"},
    {},
    {},
};

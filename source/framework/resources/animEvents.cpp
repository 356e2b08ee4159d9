/*
 * Turns the first word of an animation event's text into its number by looking it up in a table
 * whose positions are the values of the enum. The caller's pointer then moves on to the arguments,
 * so that whoever handles the event can read them from there.
 */
#include "resources/animEvents.h"

#include <algorithm>
#include <iterator>
#include <string_view>

// A name's place is its value, so the order must follow the enum; the assertion below compares
// only the counts.
const char* const g_animEventLUT[] = {
    "",
    "hitenemy",
    "hitenemyweak",
    "hitenemyloop",
    "hitenemyend",
    "hitfloor",
    "hideme",
    "showme",
    "hideenemy",
    "showenemy",
    "gotomycam",
    "gotoenemycam",
    "attach",
    "scaledattach",
    "permanentattach",
    "detach",
    "attachanim",
    "setcameranode",
    "defaultcameranode",
    "hidehud",
    "showhud",
    "slowtime",
    "normaltime",
    "hideshadow",
    "showshadow",
    "faceswitch",
    "wimbobelly_anim",
    "wimbobelly_reset",
    "facenode",
    "lookatnode",
    "stoplooking",
    "anim",
    "defaultanim",
    "walkto",
    "runto",
    "snapto",
    "speech",
    "wait",
    "waitvalid",
    "clearqueue",
    "cameracut",
    "camerapan",
    "camerashake",
    "hidegroup",
    "showgroup",
    "setgroup",
    "attachtochar",
    "detachfromchar",
    "validaction",
    "playsfx",
    "stopsfx",
    "walkleft",
    "walkright",
    "runleft",
    "runright",
    "moveblock",
    "footstepleft",
    "footstepright",
    "bounce",
    "GULP",
    "falling",
};
static_assert(std::size(g_animEventLUT) == QGM_ANIMEVENT_COUNT);

// " attach hand" gives the value of "attach" and leaves the pointer at "hand"; after the last word
// it becomes null.
QGM_EAnimEvent animEventConvertStringToEnum(char** text) {
    char* start = *text;
    while (*start == ' ') ++start;
    char* end = start;
    while (*end && *end != ' ') ++end;
    const auto found = std::ranges::find(g_animEventLUT, std::string_view(start, end));
    // The pointer stays where it was, leading spaces included.
    if (found == std::end(g_animEventLUT)) return QGM_ANIMEVENT_NONE;
    *text = *end ? end + 1 : nullptr;
    return QGM_EAnimEvent(found - g_animEventLUT);
}

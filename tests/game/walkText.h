// How a test player walks through a room: reads walks/ROOM.txt and does what stands there.
//
// HOW TO WRITE A WALK
//
// The file is named like the room. No list has to be changed; its tests are called Walks.Succeeds/ROOM_halden and
// ROOM_lorna. With the variable WALK_PICTURES=FOLDER they save a picture each second.
//
// A file has one or more walks. Each begins with the line "from" and a new visit of the room. The first one solves
// the room. Together they should come in and leave by each door,
// before and after the room is finished. What is indented here is such a file:
//
//     # The crate opens the gate. A comment stands on a line of its own.
//     from donut_ext
//         push crate east 2
//         push crate north
//         finished
//         ride "big lift"
//         go doughnut
//         leave pizza_int
//     from pizza_int after pizza_ext strunn
//         leave donut_ext
//
// Things have the names that they have in the room's script. Those with a blank stand in quotes. Tiles are counted
// as in scripts: a push is one tile, while a trolley slides as far as it does. The player finds his way himself: he
// walks, jumps up one tile and over a gap of two, drops down, keeps clear of water and dangers, and waits when a
// gate is closed or a lift is away. He reads what is said to him and skips scenes.
//
//     from ROOM after WHAT...   comes in by the door from there ("start": where a story begins). Behind "after"
//                               stand rooms that are finished and robots that are won.
//     go THING                  onto it, or into it: a plate, a crate, a doughnut, a robot
//     go THING DIRECTION        beside it, to its north, east, south or west
//     go X Z                    to a tile
//     push THING DIRECTION N    whatever B does with it: pushes, rolls, slides or stacks. N is 1 if it isn't said.
//     ride THING                onto a lift or platform when it comes, and to its next stop
//     stomp                     where he stands
//     press BUTTON              "press a" jumps, "press x" lets the messenger or Marit speak
//     talk PERSON               to the end of what is said
//     fight, lose               the battle that begins now. The enemy falls at once, and so does the player.
//     leave ROOM                by the door to it
//     wait SECONDS
//     await THING X Z           until it passes that tile
//     finished, unfinished      the room has to be
//     gone THING                there is no such thing any longer
//     ended                     the district: he is in the next one by now, or in the menu
//
// walks/districts/ holds walks through whole districts. They begin with "from title", or with the room where one
// arrives in the district, and have one more step:
//     solve                     what solves the room: the steps of its own file, without leaving
// With WALK_FIGHTS=1 he plays their battles himself, and tries again when he loses.
//
// A walk that fails names its line and the place where the player stands.
#pragma once

#include <string>
#include <vector>

#include "walker.h"

struct WalkStep {
    int line = 0;
    std::vector<std::string> words;
};

struct Walk {
    std::string file;
    std::vector<WalkStep> steps;  // the first one is "from"

    bool FitsStory() const;  // whether the room, and all that stands behind "after", is as g_gameData has it
};

// What was fetched or won already isn't there. Where a room can't be restarted, blocks may stand where they belong.
bool IsGone(const std::string& thing);

std::vector<Walk> ReadWalks(const std::string& file);
const Walk& FindFittingWalk(const std::vector<Walk>& walks);    // the one after most that was achieved
std::vector<std::string> ListWalks(const std::string& folder);  // their files; "" or "districts/"

// Does it, as the hero of g_gameData, or throws a std::runtime_error.
void Take(Walker& player, const Walk& walk, const WalkStep& step);

// The same with steps of a district. Whoever loses a battle there repeats what he did since he came into the room.
void TakeWithRetries(Walker& player, const Walk& walk, size_t first, size_t last);

/*
 * Describes the minigames in two tables that are tied together by a game's number. One has a row
 * for each game, with what both its variants share: packages, music and the function that builds
 * it. The other has an entry for each variant, first all the first ones and then all the second
 * ones in the same order, so a second variant is found kMinigames places after the first: memory
 * is 0 and 8. The functions turn words and state names into numbers, and numbers into packages and
 * running games.
 */
#include "minigameTable.h"

#include <algorithm>

#include "cube/garnoCubeGameState.h"
#include "garbage/garbageGameState.h"
#include "magnet/tolvarGameState.h"
#include "memory/memoryGameState.h"
#include "minigameState.h"
#include "slider/sliderGameState.h"
#include "spotter/spotterGameState.h"
#include "states/gameStateStack.h"
#include "target/vossaGameState.h"
#include "wheel/wheelGameState.h"

namespace {

// Gives the games' different classes one kind of function, so that a row can hold it as a plain
// pointer.
template <class Game>
QGM_MinigameState* PushMinigame(const char* name, int variant, SG_Player_States* players, SG_Scores* scores) {
    return g_gameStateStack->PushState<Game>(name, variant, players, scores);
}

// Packages that the slider game needs besides its own; WantMinigamePackages gives them the same
// priority.
constexpr const char* kSliderRobots[] = {"robots\\lindel", "robots\\gorrak", "robots\\orlick",
                                         "robots\\pimbly", "robots\\fennet", "robots\\strunn"};

}  // namespace

// A row's place is the number of the game's first variant, from memory at 0 to target at 7. A row
// that moves or is added has to do the same in both halves of g_minigameVariants, or a game gets
// the texts of another.
const QGM_MinigameRow g_minigames[kMinigames] = {
    {"memory", QGM_MINIGAME_MGAMES3, {}, "minigame_menu.wav", PushMinigame<QGM_MemoryGameState>},
    {"slider", QGM_MINIGAME_MGAMES2, kSliderRobots, "minigame_menu.wav", PushMinigame<QGM_SliderGameState>},
    {"spotter", QGM_MINIGAME_MGAMES6, {}, "minigame_menu.wav", PushMinigame<QGM_SpotterGameState>},
    {"wheel", QGM_MINIGAME_MGAMES1, {}, "minigame_brisko.wav", PushMinigame<QGM_WheelGameState>},
    {"garbage", QGM_MINIGAME_MGAMES4, {}, "minigame_1.wav", PushMinigame<QGM_GarbageGameState>},
    {"cube", QGM_MINIGAME_GARNOCUBE, {}, "minigame_1.wav", PushMinigame<QGM_GarnoCubeGameState>},
    {"magnet", QGM_MINIGAME_TOLVAR, {}, "minigame_2.wav", PushMinigame<QGM_TolvarGameState>},
    {"target", QGM_MINIGAME_VOSSATARGET, {}, "minigame_2.wav", PushMinigame<QGM_VossaGameState>},
};

// Entries 0 to 7 are the first variants and 8 to 15 the second. Most games use one state name for
// both, and only the variant tells them apart; the wheel has two, "Wheel Race" at 3 and "Wheel
// Trial" at 11. The name must be unique within its half, because a running game finds its own
// entry by name and variant.
const QGM_MinigameVariant g_minigameVariants[kMinigameVariants] = {
    {"STR_MINIGAME_WIMBO_SPEED",
     "STR_INSTRUCTIONS_WIMBO",
     {"STR_INSTRUCTIONS_MOVE_CURSOR", "STR_INSTRUCTIONS_TURN_CARD"},
     "wimbo speed match.tga",
     "sazzo_wimbosspeed.wav",
     "sazzo",
     "MemoryGame"},
    {"STR_MINIGAME_OSSARY_KNOCKOUT",
     "STR_INSTRUCTIONS_OSSARY",
     {"STR_INSTRUCTIONS_MOVE_CURSOR", "STR_INSTRUCTIONS_SLIDE_TILE"},
     "ossary slider knockout.tga",
     "sazzo_ossarysslider.wav",
     "sazzo",
     "SliderGame"},
    {"STR_MINIGAME_QUILLON_COUNT",
     "STR_INSTRUCTIONS_QUILLON",
     {"STR_INSTRUCTIONS_ADD_ROBOT", "STR_INSTRUCTIONS_REMOVE_ROBOT"},
     "quillon robot count.tga",
     "sazzo_quillonsrobot.wav",
     "sazzo",
     "SpotterGame"},
    {"STR_MINIGAME_BRISKO_RACE",
     "STR_INSTRUCTIONS_BRISKO",
     {"STR_INSTRUCTIONS_TAP_TO_RUN", "STR_INSTRUCTIONS_JUMP"},
     "brisko wheel race.tga",
     "sazzo_briskoswheelrace.wav",
     "sazzo",
     "Wheel Race"},
    {"STR_MINIGAME_GRUBBET_GOBBLE",
     "STR_INSTRUCTIONS_GRUBBET",
     {"STR_INSTRUCTIONS_MOVE_LEFT_RIGHT"},
     "grubbet garbage gobble.tga",
     "sazzo_grubbetsgarbage.wav",
     "sazzo",
     "GarbageGame"},
    {"STR_MINIGAME_GARNO_PATTERNS",
     "STR_INSTRUCTIONS_GARNO",
     {"STR_INSTRUCTIONS_GREEN_CUBE", "STR_INSTRUCTIONS_RED_CUBE", "STR_INSTRUCTIONS_BLUE_CUBE"},
     "garno cube match.tga",
     "sazzo_garnoscube.wav",
     "pikkel",
     "GarnoCubeGame"},
    {"STR_MINIGAME_TOLVAR_PULL",
     "STR_INSTRUCTIONS_TOLVAR",
     {"STR_INSTRUCTIONS_MOVE_LEFT_RIGHT", "STR_INSTRUCTIONS_PULL_DOWNWARDS"},
     "tolvar magnet grab.tga",
     "sazzo_tolvarsmagnet.wav",
     "sazzo",
     "TolvarGame"},
    {"STR_MINIGAME_VOSSA_TARGETSHOOT",
     "STR_INSTRUCTIONS_VOSSA",
     {"STR_INSTRUCTIONS_AIM", "STR_INSTRUCTIONS_FIRE_ANTICS"},
     "vossa target range.tga",
     "pikkel_vossasrapidfire.wav",
     "pikkel",
     "VossaGame"},

    {"STR_MINIGAME_WIMBO_MEMORY",
     "STR_INSTRUCTIONS_WIMBO_TURN",
     {"STR_INSTRUCTIONS_MOVE_CURSOR", "STR_INSTRUCTIONS_TURN_CARD"},
     "wimbo memory game.tga",
     "pikkel_wimbodmemory.wav",
     "pikkel",
     "MemoryGame"},
    {"STR_MINIGAME_OSSARY_PUZZLE",
     "STR_INSTRUCTIONS_OSSARY_SPEED",
     {"STR_INSTRUCTIONS_MOVE_CURSOR", "STR_INSTRUCTIONS_SLIDE_TILE"},
     "ossary tile puzzle.tga",
     "pikkel_ossarystile.wav",
     "pikkel",
     "SliderGame"},
    {"STR_MINIGAME_QUILLON_SPOTTER",
     "STR_INSTRUCTIONS_QUILLON_JOKER",
     {},
     "quillon multi spotter.tga",
     "pikkel_quillonmulti.wav",
     "pikkel",
     "SpotterGame"},
    {"STR_MINIGAME_BRISKO_TRIAL",
     "STR_INSTRUCTIONS_BRISKO_TOKENS",
     {"STR_INSTRUCTIONS_TAP_TO_RUN", "STR_INSTRUCTIONS_JUMP"},
     "brisko time trial.tga",
     "pikkel_briskostimetrial.wav",
     "pikkel",
     "Wheel Trial"},
    {"STR_MINIGAME_GRUBBET_MUNCH",
     "STR_INSTRUCTIONS_GRUBBET_OMRAH",
     {"STR_INSTRUCTIONS_MOVE_LEFT_RIGHT"},
     "grubbet junk munch.tga",
     "pikkel_grubbetsjunkmaunch.wav",
     "pikkel",
     "GarbageGame"},
    {"STR_MINIGAME_GARNO_REACTION",
     "STR_INSTRUCTIONS_GARNO_REACTION",
     {"STR_INSTRUCTIONS_GREEN_CUBE", "STR_INSTRUCTIONS_RED_CUBE", "STR_INSTRUCTIONS_BLUE_CUBE"},
     "garno reaction game.tga",
     "pikkel_garnoreactiongame.wav",
     "pikkel",
     "GarnoCubeGame"},
    {"STR_MINIGAME_TOLVAR_OBSTACLE",
     "STR_INSTRUCTIONS_TOLVAR_OBSTACLE",
     {"STR_INSTRUCTIONS_MOVE_LEFT_RIGHT", "STR_INSTRUCTIONS_PULL_DOWNWARDS"},
     "tolvar obstacle race.tga",
     "pikkel_tolvarsobst.wav",
     "pikkel",
     "TolvarGame"},
    {"STR_MINIGAME_VOSSA_RAPIDFIRE",
     "STR_INSTRUCTIONS_VOSSA_RAPIDFIRE",
     {"STR_INSTRUCTIONS_AIM", "STR_INSTRUCTIONS_FIRE_ANTICS"},
     "vossa rapid fire.tga",
     "sazzo_vossastarget.wav",
     "sazzo",
     "VossaGame"},
};

int FindMinigame(std::string_view word) {
    // The word "wheel" gives 3, and "wheel2" loses its last character and gives 3 + 8 = 11. A word
    // in the table must therefore not end in 2 itself, as it could not be found. Unknown words
    // give -1.
    const bool second = word.ends_with('2');
    if (second) word.remove_suffix(1);
    const auto row = std::ranges::find(g_minigames, word, &QGM_MinigameRow::word);
    return row == std::end(g_minigames) ? -1 : int(row - g_minigames) + kMinigames * second;
}

int FindMinigameState(std::string_view stateName, int variant) {
    for (int game = 0; game < kMinigames; ++game) {
        // The variant has to be 1 or 2, as it chooses the half to search: "Wheel Trial" with 2 is
        // found at 3 + 8 = 11, but with 1 only places 0 to 7 are looked at and the answer is -1.
        const int number = game + kMinigames * (variant - 1);
        if (g_minigameVariants[number].stateName == stateName) return number;
    }
    return -1;
}

void WantMinigamePackages(int number, QGM_EPakPriority priority) {
    // Both variants of a game lead to the same row, so they share their packages. Wanting and
    // giving up go through the same list, so a package added to a row is also released with the
    // others.
    const QGM_MinigameRow& row = MinigameOf(number);
    g_packageManager->SetMinigamePackagePriority(row.package, priority);
    for (const char* package : row.morePackages) g_packageManager->SetPackagePriority(package, priority);
}

QGM_MinigameState* BuildMinigame(int number, SG_Player_States* players, SG_Scores* scores) {
    // Number 11 takes the wheel's function, the name "Wheel Trial" and variant 2. From that name
    // and variant the new state works out its number again by FindMinigameState. The players and
    // scores are passed on as pointers that the game keeps, so both have to live until it has
    // gone.
    return MinigameOf(number).build(g_minigameVariants[number].stateName, VariantOf(number), players, scores);
}

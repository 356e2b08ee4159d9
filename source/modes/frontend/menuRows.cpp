/*
 * Describes the pages of the front end's menu: g_menuPages holds one row for each page, and the
 * tables and small functions above it are what these rows point to. An item's index ties them
 * together, since the same number picks the item's row, its entry in side tables such as
 * kArenaPlaces and its record in g_gameSave. Update functions such as ShowTicks bring the items in
 * line with the saved game and return QGM_PAGE_NONE to stay on the page. Choices that outlive a
 * page are kept in m_frontEnd, as m_battle is from the quick battle page to the arena page.
 */
#include "menuRows.h"

#include <algorithm>
#include <utility>

#include "bKernel/text.h"
#include "frontEnd.h"
#include "frontEndMenu.h"
#include "progress/battleInfo.h"
#include "resources/stringTable.h"
#include "sound/sfxManager.h"
#include "states/screens.h"

namespace {

// ---- Ways from item to item

int InRow(int item, QGM_EButton direction, int count) {
    // Adding count first keeps the sum from going below zero: left from item 0 of 7 gives 6 % 7 =
    // 6. Up and down give -1, on which InGrid builds.
    if (direction == QGM_BUTTON_LEFT) return (item + count - 1) % count;
    return direction == QGM_BUTTON_RIGHT ? (item + 1) % count : -1;
}

int InColumn(int item, QGM_EButton direction, int count) {
    if (direction == QGM_BUTTON_UP) return (item + count - 1) % count;
    return direction == QGM_BUTTON_DOWN ? (item + 1) % count : -1;
}

// Does not wrap: item 0 answers only to right and item 1 only to left. Needs a page of exactly two
// items.
int BetweenTwo(int item, QGM_EButton direction, int) {
    return direction == (item ? QGM_BUTTON_LEFT : QGM_BUTTON_RIGHT) ? 1 - item : -1;
}

int ToTheOther(int item, QGM_EButton, int) { return 1 - item; }

constexpr int kColumns = 3;

int InGrid(int item, QGM_EButton direction, int count) {
    // Left and right wrap inside the row: left from item 3 gives column 2, so 3 - 0 + 2 = 5. Up
    // and down both go three on and wrap at count, from 4 to 7 % 6 = 1, which suits both as long
    // as there are two full rows.
    const int along = InRow(item % kColumns, direction, kColumns);
    return along >= 0 ? item - item % kColumns + along : (item + kColumns) % count;
}

// ---- Rings

constexpr float kBehind = 0.5f;  // nearer pictures are clear

QGM_RingDepth FadeAway(float nearness) { return {0.8f * nearness, nearness}; }
// Behind the middle all pictures look alike. At a nearness of 0.5 the scale goes on smoothly from
// 0.5, but alpha jumps from 0.4 to 0.8.
QGM_RingDepth StayInSight(float nearness) {
    return nearness < kBehind ? QGM_RingDepth{0.5f, 0.4f} : QGM_RingDepth{nearness, 0.8f};
}

// ---- Main and extras

constexpr QGM_MenuItemRow kMain[] = {
    {"main\\icon_exploration.tga", "STR_STORYMODE", QGM_PAGE_STORY},
    {"main\\icon_battle.tga", "STR_BATTLE", QGM_PAGE_BATTLEPLAYERS},
    {"main\\icon_challenge.tga", "STR_CHALLENGES", QGM_PAGE_CHALLENGE},
    {"main\\icon_tournament.tga", "STR_TOURNAMENT", QGM_PAGE_TOURNAMENT},
    {"main\\icon_minigames.tga", "STR_MINIGAMES", QGM_PAGE_MINIGAMEPLAYERS},
    {"main\\icon_options.tga", "STR_OPTIONS", QGM_PAGE_NONE, [](auto&, int) { OpenOptions(); }},
    {"main\\icon_extras.tga", "STR_EXTRAS", QGM_PAGE_EXTRAS},
};

constexpr QGM_MenuItemRow kExtras[] = {
    {"main\\icon_credits.tga", "STR_CREDITS", QGM_PAGE_NONE, [](auto&, int) { OpenNextState(QGM_NEXT_CREDITS); }},
    {"main\\icon_battletutorial.tga", "STR_TUTORIALS", QGM_PAGE_TUTORIAL},
    {"main\\icon_cheats.tga", "STR_CHEATS", QGM_PAGE_CHEATS},
    {"main\\movie.tga", "STR_BONUSVIDEO", QGM_PAGE_VIDEO},
    {"main\\cutscene.tga", "STR_CUTSCENES", QGM_PAGE_CUTSCENES},
};

// ---- Story

constexpr QGM_MenuItemRow kStory[] = {
    {"main\\icon_newgame.tga", "STR_STORY_NEWGAME", QGM_PAGE_CHARACTER, nullptr, -100, -65},
    {"main\\icon_continuegame.tga", "STR_STORY_CONTINUEGAME", QGM_PAGE_MAIN,
     [](auto&, int) { OpenLoadSave(QGM_LOAD_STORY, "Explore Load"); }, 100, -65},
};

// Whoever has a saved game mostly wants to go on with it.
QGM_EMenuPage PreferSavedGame(QGM_FrontEndMenuItems& page) {
    constexpr int kNew = 0, kContinue = 1;
    const bool isSaved =
        std::ranges::any_of(g_gameSave.m_slots, [](const QGM_GameSlotData& slot) { return !slot.m_empty; });
    // m_choice serves as a flag here: the first frame that finds a saved game sets it to 1 and
    // moves from the new game to the other item. Later frames get the 1 back and leave the
    // player's own choice alone. Without a saved game the exchange is not even reached, so the
    // flag stays as it was.
    if (isSaved && !std::exchange(page.m_choice, 1)) page.SelectItem(kContinue, kNew);
    return QGM_PAGE_NONE;
}

// Halden's row passes 1 and Lorna's 0, the numbers that ShowTicks uses for them too.
void BeginStory(QGM_FrontEndMenuItems& page, int item) { page.m_frontEnd->BeginStory(item == 0); }

constexpr QGM_MenuItemRow kCharacters[] = {
    {"main\\icon_halden.tga", "STR_PLAYHALDEN", QGM_PAGE_NONE, BeginStory, -100, -65},
    {"main\\icon_lorna.tga", "STR_PLAYLORNA", QGM_PAGE_NONE, BeginStory, 100, -65},
};

// A tick for whom the story was finished with.
QGM_EMenuPage ShowTicks(QGM_FrontEndMenuItems& page) {
    for (int item = 0; item < 2; ++item) {
        // The saved game numbers the two the other way round than the page: item 0 is character 1.
        const int character = item == 0;
        const int finished = g_gameSave.m_bonus.IsDistrictComplete(QGM_LEVEL_VOSSABASE, character);
        page.m_items[item].mark->SetInfoIdx(QGM_INFO_COLOUR, QGM_ALPHA, float(finished));
    }
    return QGM_PAGE_NONE;
}

// ---- Battles

constexpr struct {
    // Vossa Base stands here twice, so the district alone does not name a place; the variant tells
    // its two rows apart.
    QGM_ELevel district;
    int variant;
} kArenaPlaces[] = {{QGM_LEVEL_RESIDENTIAL, 0},    {QGM_LEVEL_PLUMBROOKDAY, 0}, {QGM_LEVEL_CONSTRUCTION, 0},
                    {QGM_LEVEL_PLUMBROOKNIGHT, 0}, {QGM_LEVEL_VOSSABASE, 0},    {QGM_LEVEL_VOSSABASE, 1}};

void StartInArena(QGM_FrontEndMenuItems& page, int item) {
    // A copy, so that the front end's battle keeps the type and enemy chosen before but does not
    // take on the arena.
    QGM_MenuBattle battle = page.m_frontEnd->m_battle;
    battle.arena = kArenaPlaces[item].district;
    battle.arenaVariant = kArenaPlaces[item].variant;
    StartMenuBattle(battle);
}

constexpr QGM_MenuItemRow kArenas[] = {
    {"map\\map icon_residential.tga", "STR_RESIDENTIAL", QGM_PAGE_NONE, StartInArena},
    {"map\\map icon_plumbrookday.tga", "STR_PLUMBROOKDAY", QGM_PAGE_NONE, StartInArena},
    {"map\\map icon_construction.tga", "STR_CONSTRUCTION", QGM_PAGE_NONE, StartInArena},
    {"map\\map icon_plumbrooknight.tga", "STR_PLUMBROOKNIGHT", QGM_PAGE_NONE, StartInArena},
    {"map\\map icon_vossa.tga", "STR_VOSSABASE", QGM_PAGE_NONE, StartInArena},
    {"map\\map icon_vossa int.tga", "STR_VOSSABASE", QGM_PAGE_NONE, StartInArena},
};
// Only the counts are compared. That picture and place belong together rests on the same order in
// both tables.
static_assert(std::size(kArenas) == std::size(kArenaPlaces));

constexpr int kQuickRobots = 35;  // from which the enemy is chosen
constexpr int kChosenRobot = -1;

constexpr struct {
    QGM_EBattleType type;
    int enemy = QGM_ROBOT_COUNT;
} kQuickBattleTypes[] = {{QGM_BATTLE_DEMOTEAMS},
                         {QGM_BATTLE_DEBUG},
                         {QGM_BATTLE_STORY, kChosenRobot},
                         {QGM_BATTLE_STORY, QGM_ROBOT_DARNO},
                         {QGM_BATTLE_TWOPLAYERS}};
// The place of the kChosenRobot row in the table above. Both must move together, because left and
// right and the robot's name are tied to this number.
constexpr int kRobotItem = 2;

constexpr QGM_MenuItemRow kQuickBattles[] = {
    {"generic\\main_box.tga", "STR_BATTLEAUTO", QGM_PAGE_ARENA, nullptr, -202, -50},
    {"generic\\main_box.tga", "STR_BATTLESINGLEPLAYER", QGM_PAGE_ARENA, nullptr, -202, -76},
    {"generic\\main_box.tga", "STR_BATTLESINGLEPLAYER", QGM_PAGE_ARENA, nullptr, -202, -102},
    {"generic\\main_box.tga", "STR_BATTLEDARNO", QGM_PAGE_ARENA, nullptr, -202, -128},
    {"generic\\main_box.tga", "STR_BATTLEMULTIPLAYER", QGM_PAGE_ARENA, nullptr, -202, -154},
};
static_assert(std::size(kQuickBattles) == std::size(kQuickBattleTypes));

// Left and right choose the enemy. The arena page starts the battle of the item that was left last.
QGM_EMenuPage ChooseQuickBattle(QGM_FrontEndMenuItems& page) {
    if (page.m_currentItem == kRobotItem) {
        // Left and right in the same frame cancel out. Adding kQuickRobots keeps the sum from
        // going below zero: left from 0 gives 34 % 35 = 34.
        const int step = IsPressed(QGM_BUTTON_RIGHT) - IsPressed(QGM_BUTTON_LEFT);
        page.m_choice = (page.m_choice + step + kQuickRobots) % kQuickRobots;
    }
    char16_t text[kLongestText + 1];
    bkStringSprintf16(text, std::size(text), "%S <%S>", g_strings->String("STR_BATTLESINGLEPLAYER"),
                      g_strings->String("STR_ROBOTNAME_FIRST", page.m_choice));
    page.m_items[kRobotItem].name->SetString(text);

    const auto& [type, enemy] = kQuickBattleTypes[page.m_currentItem];
    // Replaces the whole battle, so all members not named here return to their defaults and
    // nothing of an earlier choice is left. With m_choice at 7, item 2 stores a story battle
    // against robot 7, and item 3 one against Darno whatever m_choice is.
    page.m_frontEnd->m_battle = {.type = type, .enemy = enemy == kChosenRobot ? page.m_choice : enemy};
    return QGM_PAGE_NONE;
}

// Lessons count from 1: the item at 0 starts lesson 1.
void BeginTutorial(QGM_FrontEndMenuItems&, int item) { StartLesson(item + 1, 0); }

constexpr QGM_MenuItemRow kTutorials[] = {
    {"main\\icon_tutorial1.tga", "STR_TUTORIAL_BASIC", QGM_PAGE_NONE, BeginTutorial, -140, -80},
    {"main\\icon_tutorial2.tga", "STR_TUTORIAL_EPU", QGM_PAGE_NONE, BeginTutorial, 0, -80},
    {"main\\icon_tutorial3.tga", "STR_TUTORIAL_MODIFIERS", QGM_PAGE_NONE, BeginTutorial, 140, -80},
};

// ---- Challenges and tournaments

void OpenChallenge(QGM_FrontEndMenuItems&, int item) { StartChallenge(item); }

// The index goes to StartChallenge and to the saved game as the challenge's number, so the order
// here has a meaning. It differs from kArenas: Plumbrook by night is item 2 and the construction
// site item 3.
constexpr QGM_MenuItemRow kChallengeItems[] = {
    {"map\\map icon_residential.tga", "STR_RESIDENTIAL", QGM_PAGE_NONE, OpenChallenge, -150, 110},
    {"map\\map icon_plumbrookday.tga", "STR_PLUMBROOKDAY", QGM_PAGE_NONE, OpenChallenge, 0, 110},
    {"map\\map icon_plumbrooknight.tga", "STR_PLUMBROOKNIGHT", QGM_PAGE_NONE, OpenChallenge, 150, 110},
    {"map\\map icon_construction.tga", "STR_CONSTRUCTION", QGM_PAGE_NONE, OpenChallenge, -150, -70},
    {"map\\map icon_vossa.tga", "STR_VOSSABASE", QGM_PAGE_NONE, OpenChallenge, 0, -70},
    {"main\\icon_bosschallenge.tga", "STR_BOSSCHALLENGE", QGM_PAGE_NONE, OpenChallenge, 150, -70},
};
static_assert(std::size(kChallengeItems) == kChallenges);

QGM_EMenuPage ShowMedals(QGM_FrontEndMenuItems& page) {
    for (int item = 0; item < kChallenges; ++item) {
        const float light = g_gameSave.m_bonus.IsChallengeUnlocked(item) ? 1 : 0.3f;
        page.m_items[item].picture->SetInfo(QGM_INFO_COLOUR, light, light, light, 1);
        // Marks count from 0 and medals from 1: 1 gives mark 0, the bronze trophy, and 3 gives
        // mark 2. A 0 becomes -1, which is no place in the marks.
        page.ShowMark(item, g_gameSave.m_bonus.WhichChallengeMedalAwarded(item) - 1);
    }
    return QGM_PAGE_NONE;
}

constexpr QGM_MenuItemRow kTournaments[] = {
    {"main\\icon_tournament.tga", "STR_NEWTOURNAMENT", QGM_PAGE_NONE, [](auto&, int) { StartTournament(); }, -100,
     -65},
    {"main\\icon_continuetournament.tga", "STR_CONTINUETOURNAMENT", QGM_PAGE_NONE,
     [](auto&, int) { OpenLoadSave(QGM_LOAD_TOURNAMENT, "Load Tournament"); }, 100, -65},
};

// ---- Minigames

void StartRounds(QGM_FrontEndMenuItems& page, int item) {
    constexpr int kRounds[] = {5, 10, kEndlessRounds};
    page.m_frontEnd->m_playerStates.numRounds = kRounds[item];
    page.m_frontEnd->m_playerStates.restart = 0;
    // The games get the address of the front end's own states, not a copy. So the players chosen
    // on the page before come along, and LeaveWithGame can find abandoned set when the menu is
    // back.
    OpenMinigames(&page.m_frontEnd->m_playerStates);
}

constexpr QGM_MenuHeading kRoundsHeading[] = {{"STR_NUMBEROFROUNDS", 0, -10}};
constexpr QGM_MenuItemRow kRoundItems[] = {
    {"main\\5rounds.tga", "STR_5ROUNDS", QGM_PAGE_NONE, StartRounds, -160, -80},
    {"main\\10rounds.tga", "STR_10ROUNDS", QGM_PAGE_NONE, StartRounds, 0, -80},
    {"main\\continuous.tga", "STR_CONTINUOUS", QGM_PAGE_NONE, StartRounds, 160, -80},
};

// Who leaves a game may want other players.
QGM_EMenuPage LeaveWithGame(QGM_FrontEndMenuItems& page) {
    // Read and cleared in one step. If the flag stayed set, this page would send the player away
    // again at every later visit.
    const bool left = std::exchange(page.m_frontEnd->m_playerStates.abandoned, 0);
    return left ? QGM_PAGE_MINIGAMEPLAYERS : QGM_PAGE_NONE;
}

// ---- Videos

constexpr const char* g_videoNames[] = {"attract.h4m",  "theqorr.h4m", "burgoad.h4m",
                                        "suddenly.h4m", "vossa.h4m",   "nobody_gc.h4m"};
constexpr float kLockedAlpha = 0.4f;

void PlayVideo(QGM_FrontEndMenuItems& page, int item) {
    // The page has no isOpen, so locked videos count as open items too, and the lock is checked
    // here.
    if (g_gameSave.m_bonus.IsVideoUnlocked(item)) {
        OpenVideo(g_videoNames[item]);
    } else {
        PlayPresetSfx(QGM_SFX_BACK);
        page.ShowClosedHint();
    }
}

constexpr QGM_MenuHeading kVideoHeading[] = {{"STR_BONUSVIDEO", 0, 170}};
constexpr QGM_MenuItemRow kVideos[] = {
    {"main\\movie.tga", nullptr, QGM_PAGE_NONE, PlayVideo, -150, 90},
    {"main\\movie.tga", nullptr, QGM_PAGE_NONE, PlayVideo, 0, 90},
    {"main\\movie.tga", nullptr, QGM_PAGE_NONE, PlayVideo, 150, 90},
    {"main\\movie.tga", nullptr, QGM_PAGE_NONE, PlayVideo, -150, -60},
    {"main\\movie.tga", nullptr, QGM_PAGE_NONE, PlayVideo, 0, -60},
    {"main\\movie.tga", nullptr, QGM_PAGE_NONE, PlayVideo, 150, -60},
};
static_assert(std::size(kVideos) == std::size(g_videoNames));

// One of them can be seen before it is unlocked.
int g_hiddenVideoCount = 0;
// Counted from 0, so this is the fifth name. The comparison below is strict: 20 presses are too
// few, and the 21st opens the way.
constexpr int kHiddenVideo = 4, kHiddenPresses = 20;

QGM_EMenuPage ShowVideos(QGM_FrontEndMenuItems& page) {
    for (int item = 0; item < int(std::size(kVideos)); ++item) {
        const float alpha = g_gameSave.m_bonus.IsVideoUnlocked(item) ? 1 : kLockedAlpha;
        const char16_t number[] = {char16_t(u'1' + item), 0};
        page.m_items[item].name->SetString(number);
        // The current name is fully visible even when locked, so the player sees which item is
        // chosen; the picture goes on telling the lock.
        page.m_items[item].name->SetInfoIdx(QGM_INFO_COLOUR, QGM_ALPHA, item == page.m_currentItem ? 1 : alpha);
        page.m_items[item].picture->SetInfoIdx(QGM_INFO_COLOUR, QGM_ALPHA, alpha);
    }
    // Z is read from pad 1. The count is a global and goes on when the page is left and opened
    // again; only opening the video sets it back.
    g_hiddenVideoCount += IsPressed(QGM_BUTTON_Z, 1);
    const bool asked = IsPressed(QGM_BUTTON_Y) && IsHeld(QGM_BUTTON_L) && IsHeld(QGM_BUTTON_R);
    if (asked && g_hiddenVideoCount > kHiddenPresses) {
        g_hiddenVideoCount = 0;
        page.m_frontEnd->OpenAfterUpdate([] { OpenVideo(g_videoNames[kHiddenVideo]); });
    }
    return QGM_PAGE_NONE;
}

// ---- Cutscenes

struct Scene {
    QGM_ELevel district;
    int number;
};

// Turns a place in kCutscenes into a district and a number by taking off whole groups. Item 10:
// less 5 is 5, less 4 is 1, and 1 is below the 4 of the construction site, so it is that
// district's scene 2. The groups hold 20 scenes together, and item must be below that, since the
// loop has no other end.
Scene SceneOf(int item) {
    constexpr struct {
        QGM_ELevel district;
        int scenes;
    } kGroups[] = {{QGM_LEVEL_RESIDENTIAL, 5},
                   {QGM_LEVEL_PLUMBROOKDAY, 4},
                   {QGM_LEVEL_CONSTRUCTION, 4},
                   {QGM_LEVEL_PLUMBROOKNIGHT, 3},
                   {QGM_LEVEL_VOSSABASE, 4}};
    const auto* group = kGroups;
    while (item >= group->scenes) item -= group++->scenes;
    return {group->district, item + 1};
}

int IsSceneViewed(int item) {
    const auto [district, number] = SceneOf(item);
    return g_gameSave.m_bonus.IsCutsceneViewed(district, number);
}

// The key is only the text. Which scene plays follows from the item's place through SceneOf, so
// the rows of kCutscenes must keep to the order and sizes of its groups.
constexpr QGM_MenuItemRow TitleOf(const char* key, float x, float y) {
    const auto play = [](QGM_FrontEndMenuItems&, int item) {
        const auto [district, number] = SceneOf(item);
        OpenCutscene(district, number);
    };
    return {nullptr, key, QGM_PAGE_NONE, play, x, y};
}

constexpr float kLeft = -128, kRight = 128;
constexpr _QGM_OverlayInfo kNavy = {0.1f, 0.18f, 0.4f, 1};
constexpr QGM_MenuHeading kCutsceneHeadings[] = {{"STR_RESIDENTIAL", kLeft, 184, kNavy},
                                                 {"STR_PLUMBROOKDAY", kLeft, 24, kNavy},
                                                 {"STR_CONSTRUCTION", kRight, 204, kNavy},
                                                 {"STR_PLUMBROOKNIGHT", kRight, 77, kNavy},
                                                 {"STR_VOSSABASE", kRight, -26, kNavy}};
constexpr QGM_MenuItemRow kCutscenes[] = {
    TitleOf("STR_CUTSCENE_RESIDENTIAL1", kLeft, 160),    TitleOf("STR_CUTSCENE_RESIDENTIAL2", kLeft, 136),
    TitleOf("STR_CUTSCENE_RESIDENTIAL3", kLeft, 112),    TitleOf("STR_CUTSCENE_RESIDENTIAL4", kLeft, 88),
    TitleOf("STR_CUTSCENE_RESIDENTIAL5", kLeft, 64),     TitleOf("STR_CUTSCENE_PLUMBROOKDAY1", kLeft, 0),
    TitleOf("STR_CUTSCENE_PLUMBROOKDAY2", kLeft, -24),   TitleOf("STR_CUTSCENE_PLUMBROOKDAY3", kLeft, -48),
    TitleOf("STR_CUTSCENE_PLUMBROOKDAY4", kLeft, -72),   TitleOf("STR_CUTSCENE_CONSTRUCTION1", kRight, 180),
    TitleOf("STR_CUTSCENE_CONSTRUCTION2", kRight, 156),  TitleOf("STR_CUTSCENE_CONSTRUCTION3", kRight, 132),
    TitleOf("STR_CUTSCENE_CONSTRUCTION4", kRight, 108),  TitleOf("STR_CUTSCENE_PLUMBROOKNIGHT1", kRight, 53),
    TitleOf("STR_CUTSCENE_PLUMBROOKNIGHT2", kRight, 29), TitleOf("STR_CUTSCENE_PLUMBROOKNIGHT3", kRight, 5),
    TitleOf("STR_CUTSCENE_VOSSABASE1", kRight, -50),     TitleOf("STR_CUTSCENE_VOSSABASE2", kRight, -74),
    TitleOf("STR_CUTSCENE_VOSSABASE3", kRight, -98),     TitleOf("STR_CUTSCENE_VOSSABASE4", kRight, -122),
};

// Up and down go through both columns, left and right to the top of the other one.
int ThroughCutscenes(int item, QGM_EButton direction, int count) {
    // The first title on the right, after 5 and 4 on the left. It has to change with those groups.
    constexpr int kRightColumn = 9;
    const int along = InColumn(item, direction, count);
    // Down from 8 gives 9 and so passes into the other column by itself. Left or right from 12
    // gives 0, and from 3 gives 9.
    return along >= 0 ? along : item < kRightColumn ? kRightColumn : 0;
}

QGM_EMenuPage HideUnseenTitles(QGM_FrontEndMenuItems& page) {
    for (int item = 0; item < int(std::size(kCutscenes)); ++item) {
        page.m_items[item].name->SetString(IsSceneViewed(item) ? g_strings->String(kCutscenes[item].name) : u"?");
    }
    return QGM_PAGE_NONE;
}

constexpr std::array<float, 2> kCorner = {-212, -202};  // where no text stands

}  // namespace

// The header declares this array extern, which gives the constexpr constant a linkage that other
// sources can use. A field left out keeps the default of QGM_MenuPageRow: the story page, for one,
// shows standing pictures with the mascot at 185, 115. Rows without items, such as the one for the
// cheats, leave next null as well.
constexpr QGM_MenuPageRow g_menuPages[QGM_PAGE_COUNT] = {
    {.page = QGM_PAGE_MAIN,
     .mascot = {185, 90},
     .look = QGM_LOOK_RING,
     .items = kMain,
     .next = InRow,
     .name = {0, -85},
     .nameSwell = 1.2f,
     .ringPlace = {180, -70},
     .ringDepth = FadeAway},
    {.page = QGM_PAGE_CHARACTER,
     .back = QGM_PAGE_STORY,
     .mascot = {-185, 80},
     .items = kCharacters,
     .next = ToTheOther,
     .marks = {"tick.bmp"},
     .markPlace = {60, -50},
     .markSize = 40,
     .update = ShowTicks},
    {.page = QGM_PAGE_MINIGAMEPLAYERS,
     .back = QGM_PAGE_MAIN,
     .mascot = {-185, 110},
     .splash = QGM_SPLASH_MINIGAMES},
    {.page = QGM_PAGE_MINIGAMES,
     .back = QGM_PAGE_MINIGAMEPLAYERS,
     .pads = 4,
     .mascot = {-185, 110},
     .splash = QGM_SPLASH_MINIGAMES,
     .headings = kRoundsHeading,
     .items = kRoundItems,
     .next = InRow,
     .pictureSize = 110,
     .name = {0, -74},
     .update = LeaveWithGame},
    {.page = QGM_PAGE_BATTLEPLAYERS, .back = QGM_PAGE_MAIN, .mascot = {-185, 90}},
    {.page = QGM_PAGE_QUICKBATTLE,
     .back = QGM_PAGE_MAIN,
     .look = QGM_LOOK_LIST,
     .items = kQuickBattles,
     .next = InColumn,
     .pictureSize = 24,
     .name = {32, 0},
     .nameSwell = 1,
     .nameStyle = QGM_STYLE_LEFT,
     .nameSwing = 10,
     .marks = {"generic\\g_logo.tga"},
     .markSize = 18,
     .update = ChooseQuickBattle},
    {.page = QGM_PAGE_TUTORIAL,
     .back = QGM_PAGE_EXTRAS,
     .mascot = {185, 105},
     .items = kTutorials,
     .next = InRow,
     .name = {0, -70}},
    {.page = QGM_PAGE_ARENA,
     .back = QGM_PAGE_PREVIOUS,
     .mascot = {0, -400},  // below the screen
     .mascotMove = "spin2",
     .look = QGM_LOOK_RING,
     .items = kArenas,
     .next = InRow,
     .name = {0, -70},
     .nameSwell = 1,
     .ringPlace = {120, -80},
     .ringDepth = StayInSight},
    {.page = QGM_PAGE_CHALLENGE,
     .back = QGM_PAGE_MAIN,
     .mascot = kCorner,
     .logoHeight = kOffScreen,
     .splash = QGM_SPLASH_CHALLENGE,
     .items = kChallengeItems,
     .next = InGrid,
     .name = {0, -65},
     .nameSwell = 1,
     .marks = {"main\\bronze_trophy.tga", "main\\silver_trophy.tga", "main\\icon_tournament.tga"},
     .markPlace = {20, 25},
     .markSize = 51,
     .isOpen = [](int item) { return g_gameSave.m_bonus.IsChallengeUnlocked(item); },
     .update = ShowMedals},
    {.page = QGM_PAGE_STORY, .back = QGM_PAGE_MAIN, .items = kStory, .next = BetweenTwo, .update = PreferSavedGame},
    {.page = QGM_PAGE_TOURNAMENT, .back = QGM_PAGE_MAIN, .items = kTournaments, .next = BetweenTwo},
    {.page = QGM_PAGE_EXTRAS,
     .back = QGM_PAGE_MAIN,
     .mascot = {185, 105},
     .look = QGM_LOOK_RING,
     .items = kExtras,
     .next = InRow,
     .name = {0, -85},
     .nameSwell = 1.2f,
     .ringPlace = {180, -70},
     .ringDepth = StayInSight},
    {.page = QGM_PAGE_CHEATS, .back = QGM_PAGE_EXTRAS, .mascot = {185, 105}},
    {.page = QGM_PAGE_VIDEO,
     .back = QGM_PAGE_EXTRAS,
     .mascot = kCorner,
     .logoHeight = kOffScreen,
     .headings = kVideoHeading,
     .items = kVideos,
     .next = InGrid,
     .name = {0, 0},
     .update = ShowVideos},
    {.page = QGM_PAGE_CUTSCENES,
     .back = QGM_PAGE_EXTRAS,
     .mascot = kCorner,
     .logoHeight = kOffScreen,
     .help = "STR_SELECTCUTSCENE",
     .headings = kCutsceneHeadings,
     .ground = "main\\cutscene.tga",
     .look = QGM_LOOK_LIST,
     .items = kCutscenes,
     .next = ThroughCutscenes,
     .name = {0, 0},
     .nameSwell = 1.1f,
     .isOpen = IsSceneViewed,
     .update = HideUnseenTitles},
};

// Rows are found by page number, so each must stand at its own. A row left out at the end is
// caught too: its page would be 0, the main page, and differ from its index.
static_assert([] {
    for (int page = 0; page < QGM_PAGE_COUNT; ++page)
        if (g_menuPages[page].page != page) return false;
    return true;
}());

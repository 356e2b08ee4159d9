/*
 * Checks that a saved game keeps its byte layout, that senseless values are replaced when it is
 * read, and that two saves merge part by part. The layout test builds an image by hand, decodes
 * it, compares fields with the bytes at fixed offsets, and encodes the result back over a dirty
 * image. The other tests set fields directly and watch what CopyFrom, Reset and the methods of a
 * story game or a tournament do with them. The tournament is drawn from g_gameSave, so that has to
 * be filled before the tournament is constructed.
 */
#include "progress/gameData.h"

#include <algorithm>
#include <bit>
#include <vector>

namespace {

// The blocks follow each other without holes: 16 + 3 * 1488 = 4480, 4480 + 3 * 1440 = 8800, 8800 +
// 160 = 8960. If the size of one changes, all offsets behind it move.
constexpr int kSlot = 16, kSlotBytes = 1488;
constexpr int kTournament = 4480, kTournamentBytes = 1440;
constexpr int kGarage = 8800, kGarageBytes = 160;
constexpr int kOptions = 8960, kBonus = 8992;
// A float is stored by its bit pattern, so it is turned into an int that Put can write. The half
// second has an exact float value, which lets the round trip be compared bit for bit.
constexpr int kPlayTime = std::bit_cast<int>(5025.5f);  // seconds

using Image = std::vector<uint8_t>;

// Writes the highest byte first: the value 3 in four bytes becomes 0, 0, 0, 3. With one byte only
// the lowest eight bits are kept, and -1 gives 0xFF in every byte.
void Put(Image& image, int offset, int bytes, int value) {
    for (int i = 0; i < bytes; ++i) image[size_t(offset + i)] = uint8_t(value >> 8 * (bytes - 1 - i));
}

// Reads the same order back without a sign, so a single byte gives 0 to 255 and a stored -1 gives
// 0xFFFFFFFF.
uint32_t Get(const Image& image, int offset, int bytes) {
    uint32_t value = 0;
    for (int i = 0; i < bytes; ++i) value = value << 8 | image[size_t(offset + i)];
    return value;
}

// The span has a fixed size, so the image must hold exactly kGameSaveBytes; a shorter or longer
// vector would be undefined behaviour.
std::span<uint8_t, kGameSaveBytes> All(Image& image) { return std::span<uint8_t, kGameSaveBytes>(image); }

// No byte is 0 except in the gaps. Fields that have a range hold a value of it.
Image FullImage() {
    Image image(kGameSaveBytes);
    // The remainder is 0 to 250, so the bytes are 1 to 251. As 251 is prime, any 251 bytes in a
    // row are all different (1, 38, 75 and so on), and a field read from a neighbouring offset
    // shows up.
    for (size_t i = 0; i < image.size(); ++i) image[i] = uint8_t(1 + i * 37 % 251);

    // Garages of the same layout lie in three places: one of the save itself, one at the end of
    // each slot (1328 + 160 = 1488) and eight in each tournament. That makes 1 + 3 + 3 * 8 = 28,
    // which are patched together below.
    std::vector<int> garages = {kGarage};
    for (int i = 0; i < 3; ++i) {
        const int slot = kSlot + i * kSlotBytes, tournament = kTournament + i * kTournamentBytes;
        garages.push_back(slot + 1328);
        for (int entrant = 0; entrant < 8; ++entrant) garages.push_back(tournament + 16 + entrant * kGarageBytes);

        // Pairs of offset and value. The pattern would give these fields huge numbers, which
        // decoding replaces, and then the encoded image could not equal this one.
        const int fields[][2] = {{12, kPlayTime}, {16, 3},  {936, 0},  {940, 2}, {948, 7}, {956, 4},
                                 {960, 5},        {964, 1}, {968, -1}, {976, 1}, {980, 1}};
        for (const auto& [offset, value] : fields) Put(image, slot + offset, 4, value);
        // Pairs of offset and length for the gaps between fields. For example, five bytes of
        // m_districtOpen end at 745 and the next int starts at 748, which leaves three.
        for (const auto& [offset, bytes] : {std::pair{6, 2}, {745, 3}, {933, 3}, {1316, 12}})
            std::fill_n(&image[size_t(slot + offset)], bytes, 0);

        Put(image, tournament + 8, 4, kPlayTime);
        // Counts down from 7 to 0, so that place 5 holds 2 where a new tournament has 5.
        for (int entrant = 0; entrant < 8; ++entrant) Put(image, tournament + 1296 + entrant, 1, 7 - entrant);
        Put(image, tournament + 1360, 4, 8);
        Put(image, tournament + 1372, 4, 6);
        // The 15 places get 2 to 16, all different, so that a shifted place is noticed.
        for (int place = 0; place < 15; ++place) Put(image, tournament + 1376 + 4 * place, 4, place + 2);
        for (const auto& [offset, bytes] : {std::pair{6, 2}, {12, 4}, {1364, 4}, {1436, 4}})
            std::fill_n(&image[size_t(tournament + offset)], bytes, 0);
    }
    // Within a garage lie 46 flags, the count at 46, 46 charges from 47 and 46 bonus values from
    // 93. They end at 139, so one byte is left before the int at 140; the last int ends at 152,
    // and eight bytes follow it.
    for (int garage : garages) {
        Put(image, garage + 46, 1, 45);
        std::fill_n(&image[size_t(garage + 139)], 1, 0);
        std::fill_n(&image[size_t(garage + 152)], 8, 0);
    }
    // The volumes become 208, 212 and 216; if two of them were swapped, the comparison would fail.
    for (int offset : {8, 12, 16}) Put(image, kOptions + offset, 4, 200 + offset);
    // Six medals with the values 1, 2, 3, 1, 2, 3.
    for (int i = 0; i < 6; ++i) Put(image, kBonus + 29 + i, 1, 1 + i % 3);
    // These offsets count from the start of the image: behind the save ID, behind the options, and
    // behind the byte arrays of the bonus data.
    for (const auto& [offset, bytes] : {std::pair{4, 12}, {8984, 8}, {kBonus + 5, 3}, {kBonus + 35, 1}})
        std::fill_n(&image[size_t(offset)], bytes, 0);
    return image;
}

}  // namespace

TEST(GameSave, HasItsPlaceForEveryField) {
    Image image = FullImage();
    auto save = std::make_unique<QGM_GameSaveData>();
    save->Decode(All(image));

    // Neither is the first of its kind, so a wrong distance between slots or tournaments would be
    // found too: the slot starts at 16 + 1488 = 1504, the tournament at 4480 + 2880 = 7360.
    const QGM_GameSlotData& slot = save->m_slots[1];
    const QGM_TournamentData& cup = save->m_tournaments[2];
    const int s = kSlot + kSlotBytes, t = kTournament + 2 * kTournamentBytes;
    // Compares floats by their bits; going through uint32_t keeps the upper half of the int64_t
    // zero.
    auto bits = [](float value) { return int64_t(std::bit_cast<uint32_t>(value)); };
    // Where an array has several dimensions, the chosen element proves the length of the inner
    // ones: m_helpDialogs[4][7][3] is number (4 * 8 + 7) * 4 + 3 = 159, and 20 + 4 * 159 = 656.
    const struct {
        int offset, bytes;
        int64_t field;
    } fields[] = {
        {0, 4, save->m_saveID},
        {s, 1, slot.m_saveTime.second},
        {s + 5, 1, slot.m_saveTime.year},
        {s + 8, 4, slot.m_empty},
        {s + 12, 4, bits(slot.m_playTime)},
        {s + 16, 4, slot.m_lives},
        {s + 20, 4, slot.m_helpDialogs[0][0][0]},
        {s + 656, 4, slot.m_helpDialogs[4][7][3]},
        {s + 660 + 9, 1, slot.m_cutsceneNumbers[1][1]},
        {s + 700 + 39, 1, slot.m_roomFinished[4][7]},
        {s + 744, 1, slot.m_districtOpen[4]},
        {s + 748 + 4 * 10, 4, slot.m_collectibles[1][2]},
        {s + 908 + 16, 4, slot.m_robotParts[4]},
        {s + 928, 1, slot.m_batteryPowerUps[0]},
        {s + 936, 4, slot.m_character},
        {s + 940, 4, slot.m_district},
        {s + 944, 4, slot.m_rebuildExplore},
        {s + 948, 4, slot.m_room},
        {s + 952, 4, slot.m_entryPoint},
        {s + 956, 4, slot.m_nextDistrict},
        {s + 960, 4, slot.m_previousRoom},
        {s + 964, 4, slot.m_previousDistrict},
        {s + 968, 4, slot.m_enteredFrom},
        {s + 972, 4, slot.m_respawn},
        {s + 976, 4, slot.m_cameraChoice},
        {s + 980, 4, slot.m_cameraZoom},
        {s + 984 + 4 * 39, 4, slot.m_roomState[4][7]},
        {s + 1148, 4, slot.m_puzzleState[1]},
        {s + 1152, 4, slot.m_spentBlocks[0][0]},
        {s + 1312, 4, slot.m_flags},
        {s + 1328 + 45, 1, slot.m_garage.m_collected[45]},
        {t, 1, cup.m_saveTime.second},
        {t + 8, 4, bits(cup.m_playTime)},
        {t + 16 + 7 * kGarageBytes, 1, cup.m_garages[7].m_collected[0]},
        {t + 1296 + 3, 1, cup.m_order[3]},
        {t + 1304 + 6 * 7 + 5, 1, cup.m_names[7][5]},
        {t + 1352, 1, cup.m_computer[0]},
        {t + 1360, 4, cup.m_entrants},
        {t + 1368, 4, cup.m_settingUp},
        {t + 1372, 4, cup.m_currentMatch},
        {t + 1376 + 4 * 14, 4, cup.m_bracket[14]},
        {kGarage + 46, 1, save->m_garage.m_robotCount},
        {kGarage + 47, 1, save->m_garage.m_charge[0]},
        {kGarage + 93 + 45, 1, save->m_garage.m_bonusDamage[45]},
        {kGarage + 140, 4, save->m_garage.m_battery},
        {kGarage + 144, 4, save->m_garage.m_batteryMax},
        {kGarage + 148, 4, save->m_garage.m_mirrorToGlobal},
        {kOptions, 4, save->m_options.m_screenOffsetX},
        {kOptions + 4, 4, save->m_options.m_screenOffsetY},
        {kOptions + 8, 4, save->m_options.m_sfxVolume},
        {kOptions + 12, 4, save->m_options.m_speechVolume},
        {kOptions + 16, 4, save->m_options.m_musicVolume},
        {kOptions + 20, 4, save->m_options.m_rumble},
        {kBonus + 4, 1, save->m_bonus.m_districtComplete[4]},
        {kBonus + 8, 4, save->m_bonus.m_minigames},
        {kBonus + 12, 4, save->m_bonus.m_challenges},
        {kBonus + 16, 4, save->m_bonus.m_cheats},
        {kBonus + 20, 4, save->m_bonus.m_cheatsNew},
        {kBonus + 24, 4, save->m_bonus.m_videos},
        {kBonus + 28, 1, save->m_bonus.m_newUnlock},
        {kBonus + 34, 1, save->m_bonus.m_medals[5]},
        {kBonus + 52, 4, save->m_bonus.m_cutscenesViewed[4]},
        {kBonus + 56, 4, bits(save->m_bonus.m_bestValue)},
        {kBonus + 60, 4, save->m_bonus.m_mascotFootball},
    };
    // A signed byte field widens to a negative number, so only its lowest eight bits are compared.
    // The offset in the message tells which row failed.
    for (const auto& [offset, bytes, field] : fields)
        EXPECT_EQ(Get(image, offset, bytes), uint32_t(field) & (bytes == 1 ? 0xFF : 0xFFFFFFFF)) << offset;

    // Starts dirty, because a gap that Encode left alone would then keep 0xAA where the image has
    // 0.
    Image written(kGameSaveBytes, 0xAA);
    save->Encode(All(written));
    // When both are equal the iterator stands at the end, so the index is the full size; otherwise
    // the message shows where they part.
    const auto [here, there] = std::ranges::mismatch(written, image);
    EXPECT_EQ(here - written.begin(), kGameSaveBytes) << "the first byte that differs";
}

TEST(GameSave, ValuesWithoutSenseAreThoseOfANewGame) {
    // Repeated over four bytes these give a huge positive int, the most negative kind, and one not
    // far below zero; as single signed bytes they are 127, -128 and -2.
    for (int byte : {0x7F, 0x80, 0xFE}) {
        Image image(kGameSaveBytes, uint8_t(byte));
        auto save = std::make_unique<QGM_GameSaveData>();
        save->Decode(All(image));
        const QGM_GameSlotData& slot = save->m_slots[0];
        const int fields[] = {
            slot.m_lives,        slot.m_character,    slot.m_district,         slot.m_room,
            slot.m_nextDistrict, slot.m_previousRoom, slot.m_previousDistrict, slot.m_cameraChoice};
        EXPECT_EQ(std::vector<int>(std::begin(fields), std::end(fields)), std::vector({4, 1, 0, 0, -1, -1, -1, 0}));
        // The bytes 0x7F7F7F7F are a float of about 3.4e38. Below 2e9 the seconds still fit into
        // an int.
        EXPECT_LT(slot.m_playTime, 2e9f) << "it is shown as hours and minutes";
        const QGM_TournamentData& cup = save->m_tournaments[2];
        EXPECT_EQ(cup.m_entrants, 8);
        EXPECT_EQ(cup.m_currentMatch, 0);
        EXPECT_EQ(cup.m_order[5], 5);
        // The first places are drawn by chance, so only their range can be checked.
        EXPECT_LT(cup.m_bracket[0], 8);
        EXPECT_EQ(cup.m_bracket[14], kUndecided);
        EXPECT_EQ(save->m_bonus.WhichChallengeMedalAwarded(3), 0);
    }
}

TEST(GameSave, TakesOverTheWantedParts) {
    auto card = std::make_unique<QGM_GameSaveData>(), save = std::make_unique<QGM_GameSaveData>();
    card->m_saveID = 77;
    card->m_slots[1].m_lives = 2;
    card->m_slots[1].m_nextDistrict = 3;
    card->m_slots[1].m_helpDialogs[1][1][1] = 5;
    card->m_slots[1].m_saveTime.hour = 9;
    card->m_tournaments[2].m_currentMatch = 4;
    card->m_options.m_musicVolume = 1;
    card->m_garage.m_collected[QGM_ROBOT_HOPLIN] = 1;
    // The two games have different videos, so the merge below has to keep both.
    card->m_bonus.UnlockVideo(5);
    save->m_bonus.UnlockVideo(4);
    save->m_slots[1].m_nextDistrict = 2;

    // With no part wanted only the save ID comes over; lives and volume keep the values of a new
    // game.
    save->CopyFrom(*card, 0);
    EXPECT_EQ(save->m_saveID, 77u);
    EXPECT_EQ(save->m_slots[1].m_lives, 4);
    EXPECT_EQ(save->m_options.m_musicVolume, 140);

    save->CopyFrom(*card, 15);
    EXPECT_EQ(save->m_slots[1].m_lives, 2);
    EXPECT_EQ(save->m_slots[1].m_saveTime.hour, 9);
    EXPECT_EQ(save->m_slots[1].m_nextDistrict, -1) << "neither game's";
    EXPECT_EQ(save->m_slots[1].m_helpDialogs[1][1][1], 0) << "belongs to the run";
    EXPECT_EQ(save->m_tournaments[2].m_currentMatch, 4);
    EXPECT_EQ(save->m_options.m_musicVolume, 1);
    // On the card only the flag was set, not its count. The 5 therefore comes from counting while
    // merging: the four robots of a new garage and QGM_ROBOT_HOPLIN.
    EXPECT_EQ(save->m_garage.m_robotCount, 5);
    EXPECT_TRUE(save->m_bonus.IsVideoUnlocked(4) && save->m_bonus.IsVideoUnlocked(5));

    // Starts the games anew but keeps the save ID, the time of saving and the unlocked videos.
    save->Reset();
    EXPECT_EQ(save->m_saveID, 77u);
    EXPECT_EQ(save->m_slots[1].m_lives, 4);
    EXPECT_EQ(save->m_slots[1].m_saveTime.hour, 9);
    EXPECT_EQ(save->m_garage.m_robotCount, 4);
    EXPECT_TRUE(save->m_bonus.IsVideoUnlocked(5));
}

TEST(StoryGame, CountsItsCutscenesByRoom) {
    QGM_GameSlotData game;
    // A room may be given by its number in the whole game: 25 is 3 * 8 + 1, which is read back as
    // room 1 of district 3.
    game.SetCutsceneNumber(7, 3, 25);
    EXPECT_EQ(game.GetCutsceneNumber(3, 1), 7);
    game.m_district = 1;
    game.m_room = 2;
    // -1 stands for the current district and room; a room whose number was not set yet gives 1.
    EXPECT_EQ(game.GetCutsceneNumber(-1, -1), 1);
    game.m_room = -1;
    EXPECT_EQ(game.GetCutsceneNumber(-1, -1), 0) << "between two districts";

    game.CompleteDistrict(QGM_LEVEL_PLUMBROOKDAY);
    EXPECT_TRUE(game.m_roomFinished[1][7] && game.m_garage.m_collected[13] && game.m_garage.m_collected[30]);
    game.ResetDistrict(QGM_LEVEL_PLUMBROOKDAY);
    EXPECT_FALSE(game.m_roomFinished[1][7] || game.m_garage.m_collected[13] || game.m_garage.m_collected[30]);
}

TEST(Tournament, DrawsItsEntrants) {
    // Must come before the tournament is made, as its constructor takes the robots from the global
    // garage.
    g_gameSave.m_garage.m_collected[QGM_ROBOT_TOLVAR] = 1;
    QGM_TournamentData cup;
    // Sorting removes the chance from the draw: whatever the order, each entrant must stand there
    // exactly once.
    std::vector<int> places(cup.m_bracket, cup.m_bracket + 8);
    std::ranges::sort(places);
    EXPECT_EQ(places, std::vector({0, 1, 2, 3, 4, 5, 6, 7}));
    EXPECT_TRUE(cup.m_garages[7].m_collected[QGM_ROBOT_TOLVAR]);
    EXPECT_FALSE(cup.m_garages[7].m_mirrorToGlobal);

    // An entrant plus 8 keeps its name, so 9 is entrant 1 again; 16 and -1 are nobody and give a
    // blank.
    for (const auto& [entrant, name] :
         {std::pair{0, u"P1"}, {1, u"CPU2"}, {7, u"CPU8"}, {9, u"CPU2"}, {16, u" "}, {-1, u" "}})
        EXPECT_EQ(std::u16string(cup.GetName(entrant)), name) << entrant;

    const int winner = cup.m_bracket[0], loser = cup.m_bracket[1];
    EXPECT_FALSE(cup.IsPlayerDefeated(loser));
    // Played by hand as a match result: both places get 8 added and the winner moves on to place
    // 8. With 3 beating 5, the places hold 11, 13 and 3, so only 3 still stands somewhere without
    // the 8.
    cup.m_bracket[0] += 8;
    cup.m_bracket[1] += 8;
    cup.m_bracket[8] = winner;
    EXPECT_TRUE(cup.IsPlayerDefeated(loser));
    EXPECT_FALSE(cup.IsPlayerDefeated(winner));
}

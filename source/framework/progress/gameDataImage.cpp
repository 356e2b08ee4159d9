// How the saved record lies on the memory card: big-endian, with gaps. One description serves both ways, so that
// reading and writing can't differ.
#include <algorithm>
#include <bit>
#include <ranges>

#include "bKernel/reader.h"
#include "progress/gameData.h"

namespace {

constexpr int kMostLives = 5;
constexpr int kMostSeconds = 1'000'000'000;  // of play; a damaged time may be no number at all

// It offers the same three calls as ImageWriter: a plain call, Within and Gap. The record
// functions below take either one as auto&, so a call added to one class is needed in the other as
// well.
class ImageReader {
  public:
    explicit ImageReader(std::span<const uint8_t> image) : m_in(image) {}

    void Gap(size_t bytes) { m_in.Skip(bytes); }

    template <class T>
    void operator()(T& value) {
        // Arrays, nested ones too, are walked down to their single elements in index order, so a
        // table by district and room lies district by district.
        if constexpr (std::ranges::range<T>)
            for (auto& element : value) (*this)(element);
        else
            value = Take(value);
    }

    // A value outside its range leaves the start value.
    template <class T>
    void Within(int lowest, int highest, T& value) {
        if constexpr (std::ranges::range<T>) {
            for (auto& element : value) Within(lowest, highest, element);
        } else {
            // The bytes are taken before the check, so that a rejected value still moves the
            // reading position and the next field is read from its own place. Nine lives, for
            // example, exceed kMostLives, and m_lives stays 4. A NaN fails both comparisons and is
            // rejected too.
            const T read = Take(value);
            if (read >= lowest && read <= highest) value = read;
        }
    }

  private:
    // The argument only picks the overload, and with it the width and sign of what is read; its
    // value is ignored. The width must match what ImageWriter writes for the same type.
    uint8_t Take(uint8_t) { return m_in.U8(); }
    int8_t Take(int8_t) { return m_in.I8(); }
    char Take(char) { return char(m_in.U8()); }
    int32_t Take(int32_t) { return m_in.I32(); }
    uint32_t Take(uint32_t) { return m_in.U32(); }
    float Take(float) { return m_in.F32(); }

    Reader m_in;
};

class ImageWriter {
  public:
    // Only the start is kept, so all fields and gaps in Save must together fit into
    // kGameSaveBytes.
    explicit ImageWriter(std::span<uint8_t> image) : m_out(image.data()) {}

    void Gap(size_t bytes) { m_out = std::fill_n(m_out, bytes, uint8_t(0)); }

    template <class T>
    void operator()(const T& value) {
        if constexpr (std::ranges::range<T>) {
            for (const auto& element : value) (*this)(element);
        } else if constexpr (sizeof(T) == 1) {
            *m_out++ = uint8_t(value);
        } else {
            // A float is stored by its bit pattern, not converted. The highest byte goes first:
            // 300 is 0x12c and becomes 00 00 01 2c.
            const auto bits = std::bit_cast<uint32_t>(value);
            for (int shift = 24; shift >= 0; shift -= 8) *m_out++ = uint8_t(bits >> shift);
        }
    }

    // Ranges count in reading only. A value outside its range is written as it stands and gives
    // way to the start value when it is decoded.
    template <class T>
    void Within(int, int, const T& value) {
        (*this)(value);
    }

  private:
    uint8_t* m_out;
};

// ---- The records, field by field

void Clock(auto& image, auto& clock) {
    image(clock.second);
    image(clock.minute);
    image(clock.hour);
    image(clock.day);
    image(clock.month);
    image(clock.year);
    image.Gap(2);
}

void Garage(auto& image, auto& garage) {
    image(garage.m_collected);
    image.Within(0, QGM_ROBOT_COUNT, garage.m_robotCount);
    image(garage.m_charge);
    image(garage.m_bonusDamage);
    // With 46 robots the fields so far take 46 + 1 + 46 + 46 = 139 bytes, and the gap makes that
    // 140, a multiple of four.
    image.Gap(1);
    image(garage.m_battery);
    image(garage.m_batteryMax);
    image(garage.m_mirrorToGlobal);
    image.Gap(8);
}

// The order of these calls is the layout on the card. Moving, adding or widening a field shifts
// all that follows, unless a gap gives up the same number of bytes.
void Slot(auto& image, auto& slot) {
    constexpr int kLastDistrict = QGM_LEVEL_COUNT - 1, kLastRoom = kRoomsPerLevel - 1;
    Clock(image, slot.m_saveTime);
    image(slot.m_empty);
    image.Within(0, kMostSeconds, slot.m_playTime);
    image.Within(0, kMostLives, slot.m_lives);
    image(slot.m_helpDialogs);
    image(slot.m_cutsceneNumbers);
    image(slot.m_roomFinished);
    image(slot.m_districtOpen);
    image.Gap(3);
    image(slot.m_collectibles);
    image(slot.m_robotParts);
    image(slot.m_batteryPowerUps);
    image.Gap(3);
    image.Within(0, 1, slot.m_character);
    image.Within(0, kLastDistrict, slot.m_district);
    image(slot.m_rebuildExplore);
    image.Within(-1, kLastRoom, slot.m_room);
    image(slot.m_entryPoint);
    image.Within(-1, kLastDistrict, slot.m_nextDistrict);
    image.Within(-1, kLastRoom, slot.m_previousRoom);
    image.Within(-1, kLastDistrict, slot.m_previousDistrict);
    image.Within(-1, kLastRoom, slot.m_enteredFrom);
    image(slot.m_respawn);
    image.Within(0, 1, slot.m_cameraChoice);
    image.Within(0, 1, slot.m_cameraZoom);
    image(slot.m_roomState);
    image(slot.m_puzzleState);
    image(slot.m_spentBlocks);
    image(slot.m_flags);
    image.Gap(12);
    Garage(image, slot.m_garage);
}

void Tournament(auto& image, auto& tournament) {
    Clock(image, tournament.m_saveTime);
    image.Within(0, kMostSeconds, tournament.m_playTime);
    image.Gap(4);
    // A garage is a class and no range, so the plain call can't take it apart.
    for (auto& garage : tournament.m_garages) Garage(image, garage);
    image.Within(0, kEntrants - 1, tournament.m_order);
    image(tournament.m_names);
    image(tournament.m_computer);
    image.Within(0, kEntrants, tournament.m_entrants);
    image.Gap(4);
    image(tournament.m_settingUp);
    image.Within(0, kMatches, tournament.m_currentMatch);
    image.Within(0, kUndecided, tournament.m_bracket);
    image.Gap(4);
}

void Options(auto& image, auto& options) {
    image(options.m_screenOffsetX);
    image(options.m_screenOffsetY);
    image.Within(0, 255, options.m_sfxVolume);
    image.Within(0, 255, options.m_speechVolume);
    image.Within(0, 255, options.m_musicVolume);
    image(options.m_rumble);
}

void Bonus(auto& image, auto& bonus) {
    image(bonus.m_districtComplete);
    image.Gap(3);
    image(bonus.m_minigames);
    image(bonus.m_challenges);
    image(bonus.m_cheats);
    image(bonus.m_cheatsNew);
    image(bonus.m_videos);
    image(bonus.m_newUnlock);
    image.Within(0, 3, bonus.m_medals);
    image.Gap(1);
    image(bonus.m_cutscenesViewed);
    image(bonus.m_bestValue);
    image(bonus.m_mascotFootball);
}

// In Encode the record is const and in Decode it isn't; auto& accepts both. The tournaments
// precede the global garage here, although the class declares them the other way round.
void Save(auto& image, auto& save) {
    image(save.m_saveID);
    image.Gap(12);
    for (auto& slot : save.m_slots) Slot(image, slot);
    for (auto& tournament : save.m_tournaments) Tournament(image, tournament);
    Garage(image, save.m_garage);
    Options(image, save.m_options);
    image.Gap(8);
    Bonus(image, save.m_bonus);
}

}  // namespace

void QGM_GameSaveData::Encode(std::span<uint8_t, kGameSaveBytes> image) const {
    ImageWriter writer(image);
    Save(writer, *this);
}

void QGM_GameSaveData::Decode(std::span<const uint8_t, kGameSaveBytes> image) {
    *this = {};
    // The start values had to be put back first, because Within leaves a rejected field as it is.
    // Otherwise a damaged field would keep what this record held before.
    ImageReader reader(image);
    Save(reader, *this);
}

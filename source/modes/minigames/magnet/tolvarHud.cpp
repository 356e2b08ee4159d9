/*
 * Builds the overlays of the magnet game once and afterwards only animates them. Every seat gets a
 * set for its place, which starts transparent, and a seat that plays also gets a stack of robot
 * icons. TakeRobot fades one icon for each robot that comes down. ShowPlace fills and fades in a
 * seat's set, and HidePlaces later fades out those that were shown.
 */
#include "tolvarHud.h"

#include "characters.h"
#include "overlays/pieces.h"
#include "playerStrip.h"
#include "resources/fileResources.h"
#include "resources/resourceManager.h"
#include "resources/stringTable.h"

namespace {

// A place grows from kSmall to its full size as it appears, and swells to kLarge as it vanishes.
constexpr float kSmall = 0.75f, kLarge = 3;
constexpr float kFadeSeconds = 1;

// In seconds: the fourth place starts at once, the first after 3.
float DelayOf(int place) { return float(kSeats - place); }

}  // namespace

QGM_TolvarHud::QGM_TolvarHud(QGM_OverlayManager& manager, const QGM_Seats& seats) {
    constexpr float kPlaceX[kSeats] = {-190, -60, 60, 190}, kPlaceY = 60;
    constexpr float kStackY = -166, kStackStep = 6, kIconSize = 32;
    for (int i = 0; i < kSeats; ++i) {
        const std::string file = "num_" + std::to_string(i + 1) + ".tga";
        // The shared icons supply the numbers 1 to 3; the 4 comes from the game's own package.
        m_numbers[i] =
            i < 3 ? g_resourceManager->AddMiscResource<QGM_TextureResource>(QGM_MISC_PLAYERICONS, file.c_str())
                  : LoadForCharacter(MinigamePackageName(QGM_MINIGAME_TOLVAR), "textures\\num_4.tga", 0);
    }
    for (int seat = 0; seat < kSeats; ++seat) {
        QGM_OverlaySet* set = AddSet(manager, "Place");
        // The first number is only a start, as ShowPlace sets the right one before the set can be
        // seen.
        m_places[seat] = {set, AddText(set, {40, 10, QGM_TEXT_SHADOW, kUntinted, 1.5f, 1.5f}),
                          AddPicture(set, m_numbers[0], {0, 0})};
        set->SetInfo(QGM_INFO_POSITION, kPlaceX[seat], kPlaceY, 0.0f, 0.0f);
        set->SetInfo(QGM_INFO_SCALE, kSmall, kSmall, 0.0f, 0.0f);
        set->SetInfo(QGM_INFO_COLOUR, 1.0f, 1.0f, 1.0f, 0.0f);
    }
    QGM_OverlaySet* set = AddSet(manager, "Robots");
    for (int seat = 0; seat < kSeats; ++seat) {
        // The icons of such a seat stay null, so TakeRobot must not be called for it.
        if (!seats[seat].plays) continue;
        QGM_TextureResource* icon = LoadForCharacter(MinigamePackageName(QGM_MINIGAME_TOLVAR),
                                                     "textures\\orlick_life_{letter}.tga", seats[seat].character);
        // Index 0 is at the top, and each further icon lies 6 lower.
        for (int i = 0; i < QGM_TolvarRules::kRobots; ++i)
            m_robots[seat][i] = AddPicture(
                set, icon, {QGM_PlayerStrip::ScoreX(seat), kStackY - kStackStep * float(i), kIconSize, kIconSize});
    }
}

void QGM_TolvarHud::TakeRobot(int seat, int robots) {
    constexpr float kSeconds = 0.5f;
    // Takes the topmost icon that is left: the first robot down removes index 0. The count must be
    // at least 1, or the index falls before the array.
    m_robots[seat][robots - 1]->AlterToIdx(QGM_INFO_COLOUR, QGM_ALPHA, 0.0f, kSeconds, 0.0f, 0, QGM_TASK_EASEOUT);
}

void QGM_TolvarHud::ShowPlace(int seat, int place) {
    constexpr const char* kKeys[kSeats] = {"STR_TOLVAR_1ST", "STR_TOLVAR_2ND", "STR_TOLVAR_3RD", "STR_TOLVAR_4TH"};
    Place& shown = m_places[seat];
    // Remembered for HidePlaces, which skips seats that still have 0 here and needs the place for
    // the delay.
    shown.place = place;
    shown.picture->SetTexture(m_numbers[place - 1], 1);
    shown.text->SetString(g_strings->String(kKeys[place - 1]));
    shown.set->AlterToIdx(QGM_INFO_COLOUR, QGM_ALPHA, 1.0f, kFadeSeconds, DelayOf(place));
    shown.set->AlterTo(QGM_INFO_SCALE, 1.0f, 1.0f, 0.0f, 0.0f, kFadeSeconds, DelayOf(place));
}

void QGM_TolvarHud::HidePlaces() {
    for (const Place& shown : m_places) {
        if (!shown.place) continue;
        shown.set->AlterToIdx(QGM_INFO_COLOUR, QGM_ALPHA, 0.0f, kFadeSeconds, DelayOf(shown.place));
        shown.set->AlterTo(QGM_INFO_SCALE, kLarge, kLarge, 0.0f, 0.0f, kFadeSeconds, DelayOf(shown.place));
    }
}

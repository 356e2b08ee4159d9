/*
 * Shows scores, gains, bars and announcements of the garbage games. The constructor makes the
 * texts and bars once; Step then reads the points of the eaters and what is new in the rules, and
 * starts the animations. A bar remembers in points the score it is growing to, so that Step moves
 * it only when the score differs.
 */
#include "garbageHud.h"

#include <string>

#include "characters.h"
#include "overlays/menuLook.h"
#include "resources/fileResources.h"
#include "resources/shared.h"
#include "resources/stringTable.h"

constexpr float kBarFoot = -100, kPointHeight = 1.175f;

static float BarX(int seat) { return -121 + 122 * float(seat); }

// What is made first lies on top.
QGM_GarbageHud::QGM_GarbageHud(QGM_OverlayManager& manager, const QGM_Seats& seats, bool hasOmrahs)
    : m_set(AddSet(manager, "Garbage")),
      m_faster(AddText(m_set, {0, 100, QGM_TEXT_SHADOW, kUnseen}, "STR_GRUBBET_SPEEDING_UP")),
      m_time(AddText(m_set, {0, 190, QGM_TEXT_PLATE, kUnseen})),
      m_strip(manager, seats) {
    for (int seat = 0; seat < kSeats; ++seat) {
        m_gains[seat] = AddText(m_set, {0, 0, 0, kUnseen});
        // Without Omrahs there are no bars, and Step skips seats whose fill is null.
        if (hasOmrahs && seats[seat].plays) AddBar(seat, seats[seat].character);
    }
}

void QGM_GarbageHud::AddBar(int seat, int character) {
    constexpr float kWidth = 8;
    Bar& bar = m_bars[seat];
    bar.colour = LoadForCharacter(MinigamePackageName(QGM_MINIGAME_MGAMES4), "mem_{short}_graph.bmp", character);
    // The picture is as high as one point, so its Y scale is the number of points: 40 points are
    // 47 units high.
    const QGM_PictureRow row = {BarX(seat),   kBarFoot,  kWidth,
                                kPointHeight, kUntinted, QGM_STYLE_BLENDED | QGM_STYLE_BOTTOM};
    for (QGM_TextureOverlay** part : {&bar.spoils, &bar.fill}) {
        *part = AddPicture(m_set, bar.colour, row);
        (*part)->SetInfoIdx(QGM_INFO_SCALE, QGM_Y, 0);
    }
}

void QGM_GarbageHud::Step(const QGM_GarbageRules& rules) {
    constexpr float kSeconds = 0.2f;
    for (int seat = 0; seat < kSeats; ++seat) {
        const QGM_GarbageEater& eater = rules.m_eaters[seat];
        m_strip.SetScore(seat, eater.points);
        if (eater.now.gain) ShowGain(seat, eater.now.gain);
        if (eater.now.lost) ShowSpoils(eater.now.robber, seat, eater.now.lost);
    }
    // This needs a loop of its own. ShowSpoils stores the robber's new total in bar.points, so the
    // slow growth it starts is left alone here. In a single loop a robber seated before the victim
    // would already have got the quick one.
    for (int seat = 0; seat < kSeats; ++seat) {
        Bar& bar = m_bars[seat];
        if (!bar.fill || bar.points == rules.m_eaters[seat].points) continue;
        Fill(bar, rules.m_eaters[seat].points, kSeconds);
        SetAlpha(bar.spoils, 0);
    }
    if (rules.m_now.getsFaster) ShowFaster();
    if (rules.m_now.tenSecondsLeft) ShowTime("STR_GRUBBET_TEN_SECONDS");
    if (rules.m_now.timeIsUp) ShowTime("STR_GRUBBET_TIME_UP");
}

void QGM_GarbageHud::Fill(Bar& bar, int points, float seconds) {
    bar.points = points;
    bar.fill->AlterToIdx(QGM_INFO_SCALE, QGM_Y, float(points), seconds);
}

// They grow on the bar while it grows behind them.
void QGM_GarbageHud::ShowSpoils(int robber, int victim, int points) {
    constexpr float kSeconds = 1, kFadeSeconds = 0.2f;
    Bar& bar = m_bars[robber];
    // The bar may still be growing, so it is set to its full height first, and the spoils start at
    // its top: with 20 points at -100 + 1.175 * 20 = -76.5.
    bar.fill->SetInfoIdx(QGM_INFO_SCALE, QGM_Y, float(bar.points));
    bar.spoils->SetTexture(m_bars[victim].colour, 0);
    bar.spoils->SetInfoIdx(QGM_INFO_POSITION, QGM_Y, kBarFoot + kPointHeight * float(bar.points));
    bar.spoils->SetInfo(QGM_INFO_SCALE, 1, 0, 0, 0);
    bar.spoils->SetInfo(QGM_INFO_COLOUR, 1, 1, 1, 1);
    bar.spoils->AlterToIdx(QGM_INFO_SCALE, QGM_Y, float(points), kSeconds);
    SetAlpha(bar.spoils, 0, kFadeSeconds, kSeconds);
    // Fill changes bar.points, so it comes after the lines that need the old total.
    Fill(bar, bar.points + points, kSeconds);
}

void QGM_GarbageHud::ShowGain(int seat, int gain) {
    constexpr float kX[] = {-179, -53, 70, 190}, kY = -10, kRise = 20, kSmall = 1.1f, kLarge = 2.1f, kSeconds = 1;
    const std::string digits = std::to_string(gain);
    QGM_StringOverlay* text = m_gains[seat];
    text->SetString(std::u16string(digits.begin(), digits.end()).c_str(), g_numFont);
    // The last gain left the text high, large and transparent, so all three are put back before it
    // moves again.
    text->SetInfo(QGM_INFO_POSITION, kX[seat], kY, 0, 0);
    text->SetInfo(QGM_INFO_SCALE, kSmall, kSmall, 0, 0);
    text->SetInfo(QGM_INFO_COLOUR, 1, 1, 1, 1);
    text->AlterTo(QGM_INFO_POSITION, kX[seat], kY + kRise, 0, 0, kSeconds);
    text->AlterTo(QGM_INFO_SCALE, kLarge, kLarge, 0, 0, kSeconds);
    SetAlpha(text, 0, kSeconds);
}

void QGM_GarbageHud::ShowTime(const char* key) {
    constexpr float kSeconds = 3, kFadeSeconds = 0.5f;
    // Both announcements share this text, so a new one replaces the old. It stays for 3 seconds
    // and then fades for half a second.
    m_time->SetString(g_strings->String(key));
    m_time->SetInfo(QGM_INFO_COLOUR, 1, 1, 1, 1);
    SetAlpha(m_time, 0, kFadeSeconds, kSeconds);
}

void QGM_GarbageHud::ShowFaster() {
    constexpr float kSmall = 2, kLarge = 4, kSeconds = 1, kFadeDelay = 0.3f;
    m_faster->SetInfo(QGM_INFO_SCALE, kSmall, kSmall, 0, 0);
    m_faster->SetInfo(QGM_INFO_COLOUR, 1, 1, 1, 1);
    m_faster->AlterTo(QGM_INFO_SCALE, kLarge, kLarge, 0, 0, kSeconds);
    // The fade starts 0.3 seconds into the growth and takes as long, so the text is gone 0.3
    // seconds after reaching its full size.
    SetAlpha(m_faster, 0, kSeconds, kFadeDelay);
}

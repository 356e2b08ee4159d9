/*
 * Builds one row for each seat that plays, a single time and in a hidden set, then fills the rows
 * and fades them in whenever results are shown. The constructor settles whether they hold words or
 * bars, and Show follows that choice. The numbers are read straight from the rules, so Show has to
 * come after QGM_SpotterRules::EndRound, which fills in the computers' counts.
 */
#include "spotterCountRows.h"

#include <algorithm>

#include "bKernel/text.h"
#include "characters.h"
#include "minigameFile.h"
#include "overlays/menuLook.h"
#include "resources/fileResources.h"
#include "resources/stringTable.h"

namespace {

constexpr float kFadeSeconds = 1;
constexpr float kTop = 110, kRowHeight = 65;

constexpr float kTextPortraitX = -190, kTextX = -155, kTextWidth = 360;

constexpr float kBarPortraitX = -155, kButtonX = -115, kSignX = -90, kBarX = -65, kBarStep = 18, kBarHeight = 12;
constexpr float kRobotWidth = 10;  // of a bar, for each robot
constexpr int kLongestBar = 20;

QGM_TextureResource* LoadPicture(const char* file) {
    return LoadMinigameFile<QGM_TextureResource>(QGM_MINIGAME_MGAMES6, file);
}

}  // namespace

// Who takes no part has no row.
QGM_SpotterCountRows::QGM_SpotterCountRows(QGM_OverlayManager& manager, const QGM_Seats& seats, bool asBars)
    : m_seats(seats), m_set(AddHiddenSet(manager, "Counts")) {
    // Both pictures have to be there before AddBars runs, as it gives each sign the tick to begin
    // with.
    if (asBars) m_tick = LoadPicture("tick.bmp"), m_cross = LoadPicture("cross.bmp");
    float y = kTop;
    for (int seat = 0; seat < kSeats; ++seat) {
        if (!seats[seat].plays) continue;
        AddPicture(m_set, LoadPortrait(seats[seat].character), {asBars ? kBarPortraitX : kTextPortraitX, y});
        // The three bars lie 18 apart, so beginning one step above y centres them on the portrait:
        // at 128, 110 and 92 in the first row.
        if (asBars)
            AddBars(seat, y + kBarStep);
        else
            m_texts[seat] = AddText(m_set, {kTextX, y, 0, kMenuRed, 1, 1, kFromLeft});
        y -= kRowHeight;
    }
}

void QGM_SpotterCountRows::AddBars(int seat, float y) {
    constexpr const char16_t* kButtons[kSpotterCounts] = {u"@(S)", u"@(X)", u"@(Z)"};
    QGM_TextureResource* colour = LoadForCharacter(MinigamePackageName(QGM_MINIGAME_MGAMES6),
                                                   "mem_{short}_graph.bmp", m_seats[seat].character);
    QGM_TextureResource* mark = LoadPicture("bar.bmp");
    for (int i = 0; i < kSpotterCounts; ++i, y -= kBarStep) {
        Bar& bar = m_bars[seat][i];
        AddText(m_set, {kButtonX, y, QGM_TEXT_COLOURBUTTONS, kUntinted, 0.6f, 0.6f}, kButtons[i]);
        bar.sign = AddPicture(m_set, m_tick, {kSignX, y, 16, 16});
        bar.truth = AddPicture(m_set, mark, {kBarX, y, 4, kBarStep});
        bar.bar = AddPicture(m_set, colour, {kBarX, y, kRobotWidth, kBarHeight, kUntinted, kFromLeft});
    }
}

void QGM_SpotterCountRows::Show(const QGM_SpotterRules& rules) {
    for (int seat = 0; seat < kSeats; ++seat) {
        if (!m_seats[seat].plays) continue;
        // Only the row in words sets m_texts, so a null entry for a seat that plays means that
        // AddBars has built its row.
        m_texts[seat] ? ShowText(rules, seat) : ShowBars(rules, seat);
    }
    m_set->AlphaFade(1, kFadeSeconds, 0);
}

void QGM_SpotterCountRows::Hide() { m_set->AlphaFade(0, kFadeSeconds / 2, 0); }

void QGM_SpotterCountRows::ShowText(const QGM_SpotterRules& rules, int seat) {
    const int mistake = rules.GetMistake(seat);
    char16_t text[128];
    bkStringSprintf16(text, std::size(text), "%S %d %S %d %S %d", g_strings->String("STR_SPOTTER_COUNTED"),
                      rules.m_players[seat].counts[0], g_strings->String("STR_SPOTTER_HE_WAS_OUT"), mistake,
                      g_strings->String("STR_SPOTTER_SO_SCORES"), QGM_SpotterRules::PointsFor(mistake));
    m_texts[seat]->SetString(text);
    m_texts[seat]->FitInto(kTextWidth);
}

// One count after the other: the bar grows, and then it is said whether it is right.
void QGM_SpotterCountRows::ShowBars(const QGM_SpotterRules& rules, int seat) {
    for (int i = 0; i < kSpotterCounts; ++i) {
        const Bar& bar = m_bars[seat][i];
        const float delay = float(i);
        // A bar is 10 wide at scale 1, so its scale is the count itself: 7 robots make it 70 wide,
        // ending at -65 + 70 = 5, where the mark for a true count of 7 stands. The bar grows no
        // further than 20 robots.
        const int robots = std::min(rules.m_players[seat].counts[i], kLongestBar);
        // The same bars serve every round, so each goes back to no length before it grows.
        bar.bar->SetInfo(QGM_INFO_SCALE, 0, 1, 0, 0);
        bar.bar->AlterTo(QGM_INFO_SCALE, float(robots), 1, 0, 0, 1, delay);
        bar.truth->SetInfoIdx(QGM_INFO_POSITION, QGM_X, kBarX + kRobotWidth * float(rules.GetTrueCounts()[i]));
        bar.sign->SetTexture(rules.GetMistake(seat, i) ? m_cross : m_tick, 0);
        SetAlpha(bar.sign, 0);
        // Bar i grows from second i to i + 1. Its sign comes only after that, within half a
        // second, while the next bar is already growing.
        SetAlpha(bar.sign, 1, 0.5f, delay + 1);
    }
}

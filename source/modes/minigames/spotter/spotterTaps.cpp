/*
 * Gives each seat without a computer a portrait and a sign, both unseen at first, and flashes them
 * whenever the last step of the rules has added or removed something for that seat.
 */
#include "spotterTaps.h"

#include "characters.h"
#include "overlays/pieces.h"
#include "playerStrip.h"

QGM_SpotterTaps::QGM_SpotterTaps(QGM_OverlayManager& manager, const QGM_Seats& seats) {
    constexpr float kY = -170, kSignX = 48, kSignSize = 1.6f;
    QGM_OverlaySet* set = AddSet(manager, "Taps");
    for (int seat = 0; seat < kSeats; ++seat) {
        if (seats[seat].isAI) continue;
        const float x = QGM_PlayerStrip::PortraitX(seat);
        m_taps[seat] = {AddPicture(set, LoadPortrait(seats[seat].character), {x, kY, 0, 0, kUnseen}),
                        AddText(set, {x + kSignX, kY, QGM_TEXT_SHADOW, kUnseen, kSignSize, kSignSize})};
    }
}

void QGM_SpotterTaps::Step(const QGM_SpotterRules& rules) {
    constexpr float kSwollen = 1.3f, kRestSeconds = 0.2f, kSeenSeconds = 0.3f, kFadeSeconds = 0.4f;
    for (int seat = 0; seat < kSeats; ++seat) {
        const auto& now = rules.m_players[seat].now;
        const auto [portrait, sign] = m_taps[seat];
        // The constructor leaves out computers, so their portrait is still null and nothing of
        // theirs is touched.
        if (!portrait || !(now.added || now.removed)) continue;
        sign->SetString(now.added ? u"+1" : u"-1");
        portrait->SetInfo(QGM_INFO_SCALE, kSwollen, kSwollen, 0, 0);
        portrait->AlterTo(QGM_INFO_SCALE, 1, 1, 0, 0, kRestSeconds);
        for (QGM_Overlay* overlay : {static_cast<QGM_Overlay*>(portrait), static_cast<QGM_Overlay*>(sign)}) {
            // Fully seen at once, then fading: it begins after 0.3 seconds and takes 0.4, so all
            // is gone after 0.7.
            SetAlpha(overlay, 1);
            SetAlpha(overlay, 0, kFadeSeconds, kSeenSeconds);
        }
    }
}

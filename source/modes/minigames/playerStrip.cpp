/*
 * Builds one overlay set with a portrait, a score and perhaps a caption for each seat, and keeps
 * the pointers so that later calls can change or fade them by seat.
 */
#include "playerStrip.h"

#include <utility>

#include "characters.h"
#include "overlays/menuLook.h"
#include "resources/shared.h"

constexpr float kAbsentAlpha = 0.2f;

QGM_PlayerStrip::QGM_PlayerStrip(QGM_OverlayManager& manager, const QGM_Seats& seats, float y,
                                 const char* caption) {
    constexpr float kCaptionDrop = 15, kCaptionSize = 0.6f;
    constexpr float kScoreRaise = 5;  // digits stand on their line
    QGM_OverlaySet* set = AddSet(manager, "Players");
    for (int seat = 0; seat < kSeats; ++seat) {
        Place& place = m_places[seat];
        place.score = AddText(set, {ScoreX(seat), y + kScoreRaise, 0, kMenuRed});
        if (caption && seats[seat].plays)
            AddText(set, {ScoreX(seat), y - kCaptionDrop, 0, kMenuRed, kCaptionSize, kCaptionSize}, caption);
        place.portrait = AddPicture(set, LoadPortrait(seats[seat].character), {PortraitX(seat), y});
        // Dim uses both pointers of the place, so it has to come after they are set. An absent
        // seat gets no caption, and so there is none to dim.
        if (!seats[seat].plays) Dim(seat, kAbsentAlpha, 0);
    }
    AddBox(set, {0, y, 462, 50});
}

void QGM_PlayerStrip::SetScore(int seat, int score) {
    // The exchange stores the new score and hands back the old one, so a game may pass its score
    // at every step and the text is only rebuilt on a change. As shown starts at -1, a first score
    // of 0 is still written.
    if (std::exchange(m_places[seat].shown, score) == score) return;
    const std::string digits = std::to_string(score);
    m_places[seat].score->SetString(std::u16string(digits.begin(), digits.end()).c_str(), g_numFont);
}

void QGM_PlayerStrip::SetPortrait(int seat, QGM_TextureResource* picture) {
    m_places[seat].portrait->SetTexture(picture, 0);
}

void QGM_PlayerStrip::Dim(int seat, float alpha, float seconds) {
    DimPortrait(seat, alpha, seconds);
    SetAlpha(m_places[seat].score, alpha, seconds);
}

void QGM_PlayerStrip::DimPortrait(int seat, float alpha, float seconds) {
    SetAlpha(m_places[seat].portrait, alpha, seconds);
}

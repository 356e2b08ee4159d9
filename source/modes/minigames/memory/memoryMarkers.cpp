/*
 * Keeps the overlays of each seat in line with the card rules. They are made once, in the
 * constructor, and later just moved, faded and flashed. Step reads what each player did in the
 * last step of the rules, which the rules clear in the next one, so it has to follow each of their
 * steps or a pair goes by without its flash.
 */
#include "memoryMarkers.h"

#include "characters.h"
#include "memoryBoard.h"
#include "overlays/pieces.h"

// The pictures are 64 pixels wide, and the frame in them begins in their top-left corner, as a card does.
static void MoveTo(QGM_TextureOverlay* mark, int card, float seconds = 0) {
    constexpr float kHalfPicture = 32;
    const auto [x, y] = PlaceOfCell(card);
    // A cell at (100, 50) puts the mark at (132, 18).
    mark->AlterTo(QGM_INFO_POSITION, x + kHalfPicture, y - kHalfPicture, 0, 0, seconds);
}

// What is made first lies on top.
QGM_MemoryMarkers::QGM_MemoryMarkers(QGM_OverlayManager& manager, const QGM_Seats& seats,
                                     const QGM_MemoryRules& rules)
    : m_seats(seats), m_rules(rules) {
    QGM_OverlaySet* set = AddSet(manager, "Markers");
    for (int seat = 0; seat < kSeats; ++seat) {
        const auto load = [&](const char* pattern) {
            return LoadMemoryPicture(ForCharacter(pattern, seats[seat].character));
        };
        const auto add = [&](QGM_TextureResource* picture, bool isSeen) {
            QGM_TextureOverlay* mark = AddPicture(set, picture, {0, 0, 0, 0, isSeen ? kUntinted : kUnseen});
            MoveTo(mark, 0);
            return mark;
        };
        QGM_TextureResource* thick = load("mem_boundary_{colour}.bmp");
        QGM_TextureResource* usual = rules.TakesTurns() ? thick : load("mem_marker_{colour}.bmp");
        Marks& marks = m_marks[seat];
        for (QGM_TextureOverlay*& flash : marks.pair) flash = add(thick, false);
        marks.firstCard = add(usual, false);
        // Step passes over seats that do not play, so their marks stay unseen as they are made
        // here.
        marks.marker = add(usual, seats[seat].plays && rules.HasTurn(seat));
    }
}

void QGM_MemoryMarkers::Step() {
    constexpr float kGlide = 0.1f, kFlash = 1;
    for (int seat = 0; seat < kSeats; ++seat) {
        if (!m_seats[seat].plays) continue;
        const QGM_MemoryPlayer& player = m_rules.m_players[seat];
        const Marks& marks = m_marks[seat];
        if (player.now.moved) MoveTo(marks.marker, player.cursor, kGlide);
        SetAlpha(marks.marker, m_rules.HasTurn(seat));
        // After a miss in the second variant the first card lies open a little longer, but the
        // turn has passed on, so its frame goes at once.
        SetAlpha(marks.firstCard, player.first != kNoCard && m_rules.HasTurn(seat));
        if (player.first != kNoCard) MoveTo(marks.firstCard, player.first);
        for (int i = 0; i < int(marks.pair.size()); ++i) {
            if (player.now.pair[i] == kNoCard) continue;
            MoveTo(marks.pair[i], player.now.pair[i]);
            // The flash takes the alpha towards zero, so it has to be raised again for each pair.
            SetAlpha(marks.pair[i], 1);
            marks.pair[i]->AlterTo(QGM_INFO_COLOUR, 1, 1, 1, 0, kFlash, 0, 0, QGM_TASK_FLASH);
        }
    }
}

// A new turn puts the cursor back to card 0 without reporting a move, so Step would leave the
// marker where it was.
void QGM_MemoryMarkers::GreetTurn() {
    constexpr float kSwollen = 1.2f, kSeconds = 0.8f;
    const int seat = m_rules.GetTurn();
    QGM_TextureOverlay* marker = m_marks[seat].marker;
    MoveTo(marker, m_rules.m_players[seat].cursor);
    marker->SetInfo(QGM_INFO_SCALE, kSwollen, kSwollen, 0, 0);
    marker->AlterTo(QGM_INFO_SCALE, 1, 1, 0, 0, kSeconds, 0, 0, QGM_TASK_FLASH);
}

void QGM_MemoryMarkers::End() {
    // The flashes are left out, so that of the last pair can run to its end.
    for (const Marks& marks : m_marks)
        for (QGM_TextureOverlay* mark : {marks.marker, marks.firstCard}) SetAlpha(mark, 0, 1);
}

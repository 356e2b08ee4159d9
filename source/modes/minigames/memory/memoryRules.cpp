/*
 * Deals the pairs and moves the game on one step at a time. The wishes of all seats are gathered
 * first and then played in the order of the seats, so the computers decide before any card of that
 * step changes. A card's state is shared, while each player remembers the cards they have open
 * themselves, so two players can have the same card open. What a player did is kept for one step,
 * for those who show it.
 */
#include "memoryRules.h"

#include <algorithm>
#include <utility>

#include "bMaths/random.h"

constexpr int kMoveSteps = 12;  // between two moves of a marker
constexpr int kOpenSteps = 50;  // that a miss can be seen

QGM_MemoryRules::QGM_MemoryRules(const QGM_Seats& seats, int variant, SG_AI_DIFFICULTY difficulty)
    : m_seats(seats), m_variant(variant) {
    Deal();
    for (int seat = 0; seat < kSeats; ++seat) m_computers.emplace_back(difficulty);
    // Draws again until the seat is one that plays. With nobody playing the count ends the loop,
    // which would otherwise go on forever.
    do m_turn = bmRand() % kSeats;
    while (!seats[m_turn].plays && CountPlaying(seats));
}

// Each match has fourteen faces that follow each other in the list.
void QGM_MemoryRules::Deal() {
    constexpr int kSwaps = 300;
    const int start = bmRand() % kMemoryFaces;
    // Two neighbours share a face: from a start of 20, cards 0 and 1 get face 20, and cards 18 and
    // 19 get (9 + 20) % 29 = 0. Fourteen faces in a row out of 29 cannot meet again, so each is
    // there exactly twice.
    for (int card = 0; card < kMemoryCards; ++card) m_faces[card] = (card / 2 + start) % kMemoryFaces;
    for (int i = 0; i < kSwaps; ++i) {
        const int card = bmRand() % kMemoryCards;
        std::swap(m_faces[card], m_faces[bmRand() % kMemoryCards]);
    }
}

void QGM_MemoryRules::Step(const QGM_SeatPads& pads) {
    // From here on nothing clears the players' last step any more, so the final pair stays in it.
    if (IsOver()) return;
    ++m_turnSteps;
    QGM_PerSeat<QGM_MemoryWish> wishes;
    for (int seat = 0; seat < kSeats; ++seat)
        if (m_seats[seat].plays)
            wishes[seat] = m_seats[seat].isAI ? AskComputer(seat) : ReadPad(m_players[seat], pads[seat]);
    m_computersThink = !m_computersThink;
    for (int seat = 0; seat < kSeats; ++seat) Play(seat, wishes[seat]);
    if (!TakesTurns() || GetTurnSeconds() <= GetMostTurnSeconds()) return;
    // Has to come before the turn passes, as m_turn then names somebody else and the open card
    // would stay up.
    CoverCards(m_turn);
    PassTurn();
}

// ---- Turns

void QGM_MemoryRules::GiveTurn(int seat) {
    m_turn = seat;
    m_turnSteps = 0;
    m_players[seat].cursor = 0;
}

void QGM_MemoryRules::PassTurn() {
    int next = m_turn;
    // With seats 0 and 2 playing, the turn goes from 0 past 1 to 2. A player alone comes round to
    // their own seat and gets a fresh turn.
    do next = (next + 1) % kSeats;
    while (!m_seats[next].plays && next != m_turn);
    GiveTurn(next);
}

// ---- What the players want

// A held direction repeats, two at once move nothing, and a held button turns one card.
QGM_MemoryWish QGM_MemoryRules::ReadPad(QGM_MemoryPlayer& player, const QGM_SeatPad& pad) {
    const int x = pad.Held(QGM_BUTTON_RIGHT) - pad.Held(QGM_BUTTON_LEFT);
    const int y = pad.Held(QGM_BUTTON_DOWN) - pad.Held(QGM_BUTTON_UP);
    player.moveWait = std::max(player.moveWait - 1, 0);
    // TurnCard clears this only when a card really turns, so a button held over a taken card still
    // turns the next one that the marker reaches.
    if (!pad.Held(QGM_BUTTON_A)) player.isReleased = true;
    QGM_MemoryWish wish{.turns = pad.Held(QGM_BUTTON_A) && player.isReleased};
    if (!player.moveWait && !(x && y)) wish.x = x, wish.y = y;
    return wish;
}

QGM_MemoryWish QGM_MemoryRules::AskComputer(int seat) {
    // Computers watch in each step, also while others have the turn.
    m_computers[seat].Watch(*this, seat);
    return HasTurn(seat) && m_computersThink ? m_computers[seat].Think(*this, m_players[seat]) : QGM_MemoryWish{};
}

// ---- What comes of it

void QGM_MemoryRules::Play(int seat, const QGM_MemoryWish& wish) {
    QGM_MemoryPlayer& player = m_players[seat];
    const auto isTaken = [this](int card) { return card != kNoCard && m_cards[card] == QGM_CARD_TAKEN; };
    const bool isOutdone = isTaken(player.first) || isTaken(player.second);  // by somebody else
    player.now = {};
    // Set to 50 by a miss, this covers the cards 50 steps later, or at once if somebody has taken
    // one of them. Nothing else is done in that step.
    if (player.openSteps && (isOutdone || --player.openSteps == 0)) return CoverCards(seat);
    if (isOutdone) player.first = kNoCard;
    if (wish.turns && !player.openSteps && HasTurn(seat)) TurnCard(seat);
    // Asked again, because a miss in the line above may have passed the turn on.
    if (HasTurn(seat)) MoveMarker(player, wish);
}

void QGM_MemoryRules::TurnCard(int seat) {
    QGM_MemoryPlayer& player = m_players[seat];
    const int card = player.cursor;
    // A card cannot be paired with itself, but one that somebody else has open may be turned.
    if (card == player.first || m_cards[card] == QGM_CARD_TAKEN) return;
    player.isReleased = false;
    if (player.first == kNoCard) {
        player.first = player.now.turned = card;
        m_cards[card] = QGM_CARD_TURNED;
    } else if (m_faces[card] == m_faces[player.first]) {
        TakePair(player);
    } else {
        Miss(player);
    }
}

void QGM_MemoryRules::TakePair(QGM_MemoryPlayer& player) {
    // Noted before the first card is forgotten. Others who had one of these cards open find it
    // taken in their own next Play.
    player.now.pair = {player.first, player.cursor};
    for (const int card : player.now.pair) m_cards[card] = QGM_CARD_TAKEN;
    player.first = kNoCard;
    ++player.pairs;
    m_turnSteps = 0;
}

void QGM_MemoryRules::Miss(QGM_MemoryPlayer& player) {
    player.second = player.now.missed = player.cursor;
    m_cards[player.cursor] = QGM_CARD_TURNED;
    player.openSteps = kOpenSteps;
    // The missed cards are still open now; Play goes on counting their steps without the turn.
    if (TakesTurns()) PassTurn();
}

// Those that somebody else has turned as well stay open.
void QGM_MemoryRules::CoverCards(int seat) {
    QGM_MemoryPlayer& player = m_players[seat];
    for (int* card : {&player.first, &player.second}) {
        if (*card != kNoCard && m_cards[*card] == QGM_CARD_TURNED && !IsNeeded(*card, seat))
            m_cards[*card] = QGM_CARD_DOWN;
        *card = kNoCard;
    }
    player.openSteps = 0;
}

bool QGM_MemoryRules::IsNeeded(int card, int exceptSeat) const {
    for (int seat = 0; seat < kSeats; ++seat)
        if (seat != exceptSeat && (m_players[seat].first == card || m_players[seat].second == card)) return true;
    return false;
}

void QGM_MemoryRules::MoveMarker(QGM_MemoryPlayer& player, const QGM_MemoryWish& wish) {
    const int x = player.cursor % kMemoryColumns + wish.x, y = player.cursor / kMemoryColumns + wish.y;
    // Column and row are checked apart, so a move right from the last column does not come out in
    // the next row.
    if ((!wish.x && !wish.y) || x < 0 || x >= kMemoryColumns || y < 0 || y >= kMemoryRows) return;
    player.cursor = x + y * kMemoryColumns;
    player.moveWait = kMoveSteps;
    player.now.moved = true;
}

// ---- The result

bool QGM_MemoryRules::IsOver() const {
    return std::ranges::all_of(m_cards, [](EMemoryCard card) { return card == QGM_CARD_TAKEN; });
}

QGM_PerSeat<int> QGM_MemoryRules::GetPoints() const { return OfEach(m_players, &QGM_MemoryPlayer::pairs); }

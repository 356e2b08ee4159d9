/*
 * Shows the cards of a memory game as overlays that follow the state of the rules. The constructor
 * loads the textures and stacks the overlays; from then on Step compares each card with what it
 * shows, turns it or takes a pair away. A turn spans several steps: Turn brings the card to its
 * edge, and a later Step swaps the picture there and turns it back. The board keeps references to
 * seats and rules, so both must outlive it.
 */
#include "memoryBoard.h"

#include <utility>

#include "bMaths/random.h"
#include "characters.h"
#include "minigameFile.h"
#include "overlays/pieces.h"
#include "resources/fileResources.h"

namespace {

constexpr float kCell = 56;
constexpr float kLeft = -196, kTop = 180;  // of all cells
constexpr float kHalfTurn = 0.05f;         // seconds, until a card is seen from its edge

constexpr const char* kFaces[] = {
    "tembry", "wadell",  "tolvar",  "lindel",  "gorrak",   "ossary", "garno",   "garnoplus", "savoro", "orlick",
    "parrow", "grubbet", "bramble", "hoplin",  "mowlet",   "dousey", "calamor", "grappen",   "vastor", "gizmoth",
    "zindle", "strunn",  "pimbly",  "mrtully", "blighter", "fennet", "hemmet",  "coinley",   "rivvet"};
static_assert(std::size(kFaces) == kMemoryFaces);

constexpr const char* kGrounds[] = {"quillon",  "brisko", "strunn", "fennet",
                                    "scruffel", "vossa",  "tembry", "wimbo"};

}  // namespace

// Card 9 is in column 2 of row 1, so its corner lies at -196 + 2 * 56 = -84 and 180 - 56 = 124.
QGM_CellPlace PlaceOfCell(int card) {
    return {kLeft + kCell * float(card % kMemoryColumns), kTop - kCell * float(card / kMemoryColumns)};
}

QGM_TextureResource* LoadMemoryPicture(const std::string& file) {
    return LoadMinigameFile<QGM_TextureResource>(QGM_MINIGAME_MGAMES3, file.c_str());
}

// What is made first lies on top.
QGM_MemoryBoard::QGM_MemoryBoard(QGM_OverlayManager& manager, const QGM_Seats& seats, const QGM_MemoryRules& rules)
    : m_seats(seats), m_rules(rules), m_back(LoadMemoryPicture("bluecard.bmp")) {
    for (int face = 0; face < kMemoryFaces; ++face)
        m_faces[face] = LoadMemoryPicture(std::string("cards\\") + kFaces[face] + "_icon.tga");
    for (int character = 0; character < kSeats; ++character)
        m_tiles[character] = LoadMemoryPicture(ForCharacter("mem_{short}tile.bmp", character));

    QGM_OverlaySet* set = AddSet(manager, "Cards");
    for (int card = 0; card < kMemoryCards; ++card) {
        const auto [x, y] = PlaceOfCell(card);
        m_cards[card].picture = set->AddOverlay(
            new QGM_TextureOverlaySubset(x, y, kCell, kCell, nullptr, 1, 1, 1, 1, kFromTopLeft, 0, 1, 0, 1));
        m_cards[card].isOpen = !rules.TakesTurns();
        ShowSide(card);
    }
    // A loop of its own, so that no tile lies above a card. Tiles stay unseen and without a
    // texture until Take gives them one.
    for (int card = 0; card < kMemoryCards; ++card) {
        const auto [x, y] = PlaceOfCell(card);
        m_cards[card].tile = AddPicture(set, nullptr, {x, y, kCell, kCell, kUnseen, kFromTopLeft});
    }
    const std::string ground = kGrounds[bmRand() % std::size(kGrounds)];
    AddPicture(set, LoadMemoryPicture("mem_" + ground + ".bmp"), {kLeft, kTop, 0, 0, kUntinted, kFromTopLeft});
    AddFrame(set, !rules.TakesTurns());
    AddPicture(set, LoadMemoryPicture("mem_gradiant.bmp"), {0, 0, 512, 448});
}

void QGM_MemoryBoard::AddFrame(QGM_OverlaySet* set, bool hasPlate) {
    constexpr struct {
        float x, y;
        float width = 0, height = 0;
    } kPieces[] = {{-212, 196},        {-180, 196, 360}, {180, 196},       {-212, 164, 0, 192},
                   {196, 164, 0, 192}, {-212, -28},      {-180, -44, 360}, {180, -28},
                   {-24, -60},         {-8, -60, 136},   {128, -60}};
    // With the plate all eleven pieces are made, without it the first eight, mem_frame1 to
    // mem_frame8.
    constexpr int kPlate = 8;  // the first of its pieces
    for (int i = 0; i < (hasPlate ? int(std::size(kPieces)) : kPlate); ++i) {
        const auto& [x, y, width, height] = kPieces[i];
        AddPicture(set, LoadMemoryPicture("mem_frame" + std::to_string(i + 1) + ".bmp"),
                   {x, y, width, height, kUntinted, kFromTopLeft});
    }
}

// ---- Cards

// The back's picture is larger than the card.
void QGM_MemoryBoard::ShowSide(int card) {
    constexpr float kShareOfBack = 56.0f / 64;
    const auto& [picture, tile, isOpen, isTurning] = m_cards[card];
    // The card takes 56 of the back's 64 pixels, so 0.875 of the texture; a face is shown whole.
    const float share = isOpen ? 1 : kShareOfBack;
    picture->SetTexture(isOpen ? m_faces[m_rules.GetFace(card)] : m_back, 0);
    picture->SetTextCoords(0, 0, share, share);
}

// Changes isOpen along with the picture; otherwise the next Step would find the cards open against
// the rules and turn each of them over.
void QGM_MemoryBoard::CoverAll() {
    for (int card = 0; card < kMemoryCards; ++card) {
        m_cards[card].isOpen = false;
        ShowSide(card);
    }
}

void QGM_MemoryBoard::Step() {
    // Pairs come first, so that Take ends a turn of theirs before the loop below looks at
    // isTurning.
    for (int seat = 0; seat < kSeats; ++seat)
        for (const int card : m_rules.m_players[seat].now.pair)
            if (card != kNoCard) Take(card, m_seats[seat].character);
    for (int card = 0; card < kMemoryCards; ++card) {
        if (m_rules.GetCard(card) != QGM_CARD_TAKEN) Turn(card, m_rules.GetCard(card) == QGM_CARD_TURNED);
        // The picture is swapped only once the rotation has ended, when the card is seen from its
        // edge and the change doesn't show.
        if (!m_cards[card].isTurning || m_cards[card].picture->IsActive(QGM_INFO_ROTATION)) continue;
        m_cards[card].isTurning = false;
        ShowSide(card);
        m_cards[card].picture->AlterTo(QGM_INFO_ROTATION, 0, 0, 0, 0, kHalfTurn);
    }
}

void QGM_MemoryBoard::Turn(int card, bool open) {
    constexpr float kQuarter = 1.5707963f;
    // Step asks this again and again, so only a change may start a rotation. If a card is wanted
    // back before it reached its edge, isOpen changes again, and the side shown there is the one
    // wanted last.
    if (std::exchange(m_cards[card].isOpen, open) == open) return;
    m_cards[card].isTurning = true;
    m_cards[card].picture->AlterTo(QGM_INFO_ROTATION, 0, kQuarter, 0, 0, kHalfTurn);
}

// Both cards are seen for a moment before they go.
void QGM_MemoryBoard::Take(int card, int character) {
    constexpr float kSeen = 1, kCardFade = 0.1f, kTileFade = 1, kTileAlpha = 0.7f;
    auto& [picture, tile, isOpen, isTurning] = m_cards[card];
    // The card may still be turning, so its face and upright position are set at once; it has to
    // be readable during the second before it fades.
    isOpen = true;
    isTurning = false;
    ShowSide(card);
    picture->SetInfo(QGM_INFO_ROTATION, 0, 0, 0, 0);
    SetAlpha(picture, 0, kCardFade, kSeen);
    tile->SetTexture(m_tiles[character], 0);
    tile->AlterTo(QGM_INFO_COLOUR, 1, 1, 1, kTileAlpha, kTileFade, kSeen, 0, QGM_TASK_FLASH);
}

void QGM_MemoryBoard::End() {
    // Cards that nobody took must fade too, or they would hide the picture beneath.
    for (const Card& card : m_cards) {
        SetAlpha(card.picture, 0, 1);
        SetAlpha(card.tile, 0, 1);
    }
}

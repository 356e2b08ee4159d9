/*
 * Draws the board of one seat: ground and frame in one set, tiles and cursor in a second, the
 * robot and the shuffling text in sets of their own. SetPicture supplies the texture and the
 * robot, PutBack lays each piece in its own cell, and Show compares a board with m_cells to glide
 * just the tiles that have moved. Celebrate and KnockOut end a round; PutBack then restores the
 * tiles and the ground. It also hides the tiles' set, so a Fade has to bring them in.
 */
#include "sliderBoardView.h"

#include <utility>

#include "bMaths/random.h"
#include "boardFrame.h"
#include "characters.h"
#include "overlays/actorOverlay.h"
#include "overlays/pieces.h"
#include "resources/actorResource.h"

namespace {

constexpr float kSize = 128, kTile = kSize / kSliderSide;
constexpr float kEdgeWidth = 12, kEdgeHeight = 16;  // of the frame
constexpr float kAbsentAlpha = 0.2f;
constexpr _QGM_OverlayInfo kGold = {0.5f, 0.5f, 0.2f, 1};

// From the board's corner to the middle of a cell.
float CellX(int cell) { return kTile * (float(cell % kSliderSide) + 0.5f); }
// Cells count downwards but y goes up, hence the minus: cell 5 is in row 1 and lies at -42.67 *
// 1.5 = -64.
float CellY(int cell) { return -kTile * (float(cell / kSliderSide) + 0.5f); }

QGM_TextureResource* LoadPicture(const char* pattern, int character) {
    return LoadForCharacter(MinigamePackageName(QGM_MINIGAME_MGAMES2), pattern, character);
}

}  // namespace

// What is made first lies on top.
QGM_SliderBoardView::QGM_SliderBoardView(QGM_OverlayManager& manager, int seat, const QGM_Seat& player)
    : m_x(seat % 2 ? 64 : -192), m_y(seat < 2 ? 195 : 28) {
    // m_x and m_y are the upper left corner. Even seats are on the left, and seats 0 and 1 on top;
    // seat 3 has its corner at 64, 28 and its middle at 128, -36.
    const float middleX = m_x + kSize / 2, middleY = m_y - kSize / 2;
    constexpr float kPivot[4] = {0, 0, 0, 1}, kAmbient[4] = {76, 82, 82, 1};
    m_shuffling = AddText(AddSet(manager, "Shuffling"), {middleX, middleY, QGM_TEXT_SHADOW, kUnseen},
                          "STR_MINIGAMES_SHUFFLING");
    m_shuffling->FitInto(kSize);
    m_shuffling->AlterTo(QGM_INFO_SCALE, 1.1f, 1.1f, 0, 0, 0.3f, 0, 0, QGM_TASK_PINGPONG);

    m_robotSet = AddHiddenSet(manager, "Robot");
    m_robot = m_robotSet->AddOverlay(new QGM_ActorOverlay(middleX, middleY, kSize, kSize, nullptr, kPivot, 300, 1,
                                                          1, 1, 1, QGM_STYLE_BLENDED, 0));
    m_robot->SetupAmbientLight(kAmbient, 1);
    m_robot->SetupFrontLight();

    m_set = AddHiddenSet(manager, "Board");
    // The set carries the board's position, so tiles and cursor are placed from its corner.
    m_set->SetInfo(QGM_INFO_POSITION, m_x, m_y, 0.0f, 0.0f);
    m_cursor = AddPicture(m_set, LoadPicture("marker.tga", player.character), {0, 0, kTile, kTile, kUnseen});
    for (int piece = 0; piece < kTiles; ++piece) {
        constexpr float kPart = 0.328125f;  // of the picture, whose last two pixels aren't seen
        // Piece 5 is in column 2 and row 1, so its u runs from 0.65625 to 0.984375 and its v from
        // 0.328125 to 0.65625.
        const float u = kPart * float(piece % kSliderSide), v = kPart * float(piece / kSliderSide);
        m_tiles[piece] = m_set->AddOverlay(new QGM_TextureOverlaySubset(
            0, 0, kTile, kTile, nullptr, 1, 1, 1, 1, QGM_STYLE_BLENDED, u, u + kPart, v, v + kPart));
    }

    QGM_OverlaySet* frame = AddSet(manager, "Frame");
    m_ground = AddPicture(frame, LoadPicture("sld_grad_{frame}.bmp", player.character),
                          {m_x, m_y, kSize, kSize, kUntinted, kFromTopLeft});
    AddBoardFrame(frame, QGM_MINIGAME_MGAMES2, "", player.character,
                  {m_x, m_y, kSize, kSize, kEdgeWidth, kEdgeHeight});
    // Nobody plays here, so the frame stays dim and needs no picture of a loser.
    if (!player.plays) {
        frame->SetInfo(QGM_INFO_COLOUR, 1.0f, 1.0f, 1.0f, kAbsentAlpha);
        return;
    }
    // Made last in its set, and so hidden beneath the ground until KnockOut fades that away.
    AddPicture(frame,
               LoadForCharacter(MiscPackageName(QGM_MISC_PLAYERICONS), "char_{name}128_lose.tga", player.character),
               {middleX, middleY, kSize + 1.5f * kEdgeWidth, kSize + 1.5f * kEdgeHeight});
}

void QGM_SliderBoardView::SetPicture(QGM_TextureResource* picture, QGM_ActorResource* robot) {
    constexpr float kShare = 0.9f;
    for (QGM_TextureOverlay* tile : m_tiles) tile->SetTexture(picture, 0);
    m_robot->SetActor(robot);
    m_robot->FitActor(kShare);
}

void QGM_SliderBoardView::PutBack() {
    m_robotSet->SetVisible(0);
    m_set->SetVisible(0);
    m_cursor->SetInfo(QGM_INFO_COLOUR, 1, 1, 1, 0);
    for (int piece = 0; piece < kTiles; ++piece) {
        // m_cells has to agree with the positions set here, or Show would leave out a tile that
        // must move.
        m_cells[piece] = piece;
        m_tiles[piece]->SetInfo(QGM_INFO_POSITION, CellX(piece), CellY(piece), 0, 0);
        // Celebrate turns the tiles, so their angle goes back to 0 along with their place.
        m_tiles[piece]->SetInfo(QGM_INFO_ROTATION, 0, 0, 0, 0);
    }
    // Takes back the gold of Celebrate and the fade of KnockOut.
    m_ground->AlterTo(QGM_INFO_COLOUR, 1, 1, 1, 1, 0.2f);
}

void QGM_SliderBoardView::Show(const QGM_SliderBoard& board, float glideSeconds) {
    // The cursor jumps to its cell at once; only the tiles glide.
    m_cursor->SetInfo(QGM_INFO_POSITION, CellX(board.cursor), CellY(board.cursor), 0, 0);
    for (int cell = 0; cell < kSliderCells; ++cell) {
        const int piece = board.tiles[cell];
        // The gap is tested first, so that its number is never used as an index. A tile whose cell
        // is unchanged is passed over, which keeps a glide under way from being started afresh by
        // the next call.
        if (piece == QGM_SliderBoard::kGap || std::exchange(m_cells[piece], cell) == cell) continue;
        m_tiles[piece]->AlterTo(QGM_INFO_POSITION, CellX(cell), CellY(cell), 0, 0, glideSeconds);
    }
}

void QGM_SliderBoardView::Fade(float alpha, float seconds) { m_set->AlphaFade(alpha, seconds, 0); }

// The bool serves as the alpha, 1 or 0.
void QGM_SliderBoardView::ShowShuffling(bool on) { SetAlpha(m_shuffling, on, 0.5f); }

void QGM_SliderBoardView::ShowCursor(float alpha, float seconds) { SetAlpha(m_cursor, alpha, seconds); }

void QGM_SliderBoardView::Celebrate() {
    constexpr float kFlight = 200, kSeconds = 1, kTurn = 2 * 3.14159265f;
    // Away from the middle of the screen: the tiles of seat 0 fly left and up, those of seat 3
    // right and down.
    const float outwards = m_x < 0 ? -1 : 1, upwards = m_y > kSize ? 1 : -1;
    for (QGM_TextureOverlay* tile : m_tiles) {
        // The distance is added to where the tile is now, with a random share of 200 units for
        // each direction, so that the tiles scatter.
        tile->AlterTo(QGM_INFO_POSITION, outwards * kFlight * bmRandShare(), upwards * kFlight * bmRandShare(), 0,
                      0, kSeconds, 0, QGM_ALTER_RELATIVE);
        tile->AlterTo(QGM_INFO_ROTATION, 0, 0, kTurn, 0, 0.1f + bmRandShare(), 0, 0, QGM_TASK_LOOP);
    }
    // Half as long as the flight, so the tiles vanish on their way.
    Fade(0, kSeconds / 2);
    m_ground->AlterTo(QGM_INFO_COLOUR, kGold[0], kGold[1], kGold[2], kGold[3], 0.2f);
    m_robotSet->SetVisible(1);
    // There is no actor to animate until SetPicture has set one.
    if (QGM_ActorResource* robot = m_robot->GetActor()) {
        robot->FlushAnims(0);
        robot->PlayAnim("resultshappy", 0, 1, 1);
    }
}

void QGM_SliderBoardView::KnockOut() {
    Fade(0, 1);
    // Waits a second, until the tiles have faded, and then uncovers the picture beneath.
    SetAlpha(m_ground, 0, 1, 1);
}

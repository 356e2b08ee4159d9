/*
 * Shows one seat's part of the rules, which it reads but does not change. BeginStage reacts once
 * to a new stage with texts, points and the cube's return, while Step follows the events of a
 * single step: answers, mistakes, being out. Drawing is split in two because the cube is an actor
 * rendered in between, over the ground and under the cover. The cover also hides the moment at
 * which a faded cube is made visible again.
 */
#include "garnoCubeBoard.h"

#include <algorithm>

#include "boardFrame.h"
#include "characters.h"
#include "effects/fxDrawing.h"
#include "overlays/pieces.h"
#include "resources/fileResources.h"
#include "resources/resourceManager.h"
#include "resources/stringTable.h"
#include "sound/sfxManager.h"

namespace {

constexpr float kSize = 140, kEdgeWidth = 12, kEdgeHeight = 16;
constexpr float kCubeSize = 0.5f;

// The default character does for patterns without a placeholder, where it makes no difference.
QGM_TextureResource* Load(const std::string& pattern, int character = 0) {
    return LoadForCharacter(MinigamePackageName(QGM_MINIGAME_GARNOCUBE), pattern.c_str(), character);
}

}  // namespace

QGM_GarnoCubeBoard::QGM_GarnoCubeBoard(QGM_OverlayManager& manager, int seat, const QGM_Seat& player)
    : m_seat(seat),
      m_x(seat % 2 ? 168 : -168),
      m_y(seat < 2 ? 129 : -41),
      m_cube(m_x, m_y, kCubeSize),
      m_ground(Load("textures\\charback_{colour}.tga", player.character)),
      m_portrait(Load("textures\\char_{name}128.tga", player.character)),
      m_sadPortrait(Load("textures\\char_{name}128_lose.tga", player.character)),
      m_question(Load("textures\\box_qmark.bmp")),
      m_tick(Load("textures\\box_tick.bmp")),
      m_cross(Load("textures\\box_cross.bmp")) {
    for (int i = 0; i <= kSeats; ++i) {
        const std::string file = "num_" + std::to_string(i) + ".tga";
        m_numbers[i] =
            i % kSeats ? g_resourceManager->AddMiscResource<QGM_TextureResource>(QGM_MISC_PLAYERICONS, file.c_str())
                       : Load("textures\\" + file);
    }
    QGM_OverlaySet* set = AddSet(manager, "Board");
    m_text = AddText(set, {m_x, m_y - 57, QGM_TEXT_SHADOW, kUnseen});
    m_points = AddPicture(set, m_numbers[0], {m_x, m_y + 10, 0, 0, kUnseen});
    AddBoardFrame(set, QGM_MINIGAME_GARNOCUBE, "textures\\", player.character,
                  {m_x - kSize / 2, m_y + kSize / 2, kSize, kSize, kEdgeWidth, kEdgeHeight});
}

void QGM_GarnoCubeBoard::BeginStage(const QGM_GarnoCubeRules& rules) {
    const QGM_GarnoCubePlayer& player = rules.m_players[m_seat];
    switch (rules.GetStage()) {
        case QGM_CUBE_ROUND:
            SetAlpha(m_text, 0, 0.25f);
            // Brings back a cube that tumbled away after a mistake in the memory game; without
            // lives it stays gone.
            if (player.lives) m_cube.ComeBack();
            return;
        case QGM_CUBE_PAUSE:
            // The points shown fall with the place: with four seats the first gets 4 and the
            // fourth 1. Place 0 means none and shows a 0.
            if (!rules.IsMemory()) return ShowPoints(player.place ? kSeats + 1 - player.place : 0);
            // Only a player who is still in and made no mistake is told that they were correct.
            if (!player.lives || player.failed) return;
            m_text->SetString(g_strings->String("STR_GARNOCUBE_CORRECT"));
            return SetAlpha(m_text, 1, 0.25f);
        case QGM_CUBE_OVER:
            SetAlpha(m_text, 0, 0.25f);
            // The last ShowPoints may have left the cube faded out, and the winner's has to be
            // seen.
            m_cube.FadeTo(1);
            return;
        default: return;
    }
}

// The cube makes room for them.
void QGM_GarnoCubeBoard::ShowPoints(int points) {
    // The points must be from 0 to kSeats, the range of m_numbers.
    constexpr float kSeen = 1, kGrowSeconds = 0.5f, kGrowth = 1.4f;
    m_cube.FadeTo(0);
    m_points->SetTexture(m_numbers[points], 1);
    m_points->SetInfo(QGM_INFO_SCALE, 1, 1, 0, 0);
    m_points->AlterTo(QGM_INFO_SCALE, kGrowth, kGrowth, 0, 0, kGrowSeconds, kSeen);
    m_text->SetString(g_strings->String(points == 1 ? "STR_MINIGAMES_POINT" : "STR_MINIGAMES_POINTS"));
    for (QGM_Overlay* overlay : {static_cast<QGM_Overlay*>(m_points), static_cast<QGM_Overlay*>(m_text)}) {
        // Full opacity is set at once, as an earlier fade has left both overlays unseen; the fade
        // after it starts anew from there.
        overlay->SetInfoIdx(QGM_INFO_COLOUR, QGM_ALPHA, 1);
        SetAlpha(overlay, 0, kGrowSeconds, kSeen);
    }
}

void QGM_GarnoCubeBoard::Step(const QGM_GarnoCubeRules& rules) {
    constexpr float kCovering = 0.05f, kFlashing = 1 / 32.f;
    const QGM_GarnoCubePlayer& player = rules.m_players[m_seat];
    const EGarnoCubeGameState stage = rules.GetStage();
    // Once the game is over, lives no longer count: whoever is not ahead is out, even if they have
    // some left.
    m_isOut = rules.IsOver() ? !rules.IsAhead(m_seat) : !player.lives;
    // The cover takes 20 steps to close or open. In QGM_CUBE_ROUND it stays as it is, unless the
    // player is out.
    if (m_isOut || stage == QGM_CUBE_WAIT || stage == QGM_CUBE_SHOW || stage == QGM_CUBE_READY)
        m_cover = std::min(m_cover + kCovering, 1.0f);
    else if (stage != QGM_CUBE_ROUND)
        m_cover = std::max(m_cover - kCovering, 0.0f);
    // Clamping makes the cover exactly 1, so the comparison holds. Only then is the cube that
    // ShowPoints faded made visible again, out of sight behind the portrait.
    if (m_cover == 1) m_cube.FadeTo(1);

    // The fading comes before the test for a mistake, so that a new one is drawn at full strength.
    // About half of it is left after 22 steps.
    m_flash -= m_flash * kFlashing;
    if (player.now.failed) {
        m_flash = 1;
        PlaySfx("sfx\\wronganswer.wav");
    }
    // Needs m_isOut of this step, and sets the cube's targets before the cube moves.
    TurnCube(player, rules);
    m_cube.Step();
}

// Who is through with a round of the memory game turns theirs about, so that nobody copies from it.
void QGM_GarnoCubeBoard::TurnCube(const QGM_GarnoCubePlayer& player, const QGM_GarnoCubeRules& rules) {
    constexpr int kStunned = 60;
    if (player.now.colour != QGM_CUBE_NOTHING) {
        m_cube.TurnToFace(player.now.colour);
        if (rules.GetStage() == QGM_CUBE_ANSWER) PlayGarnoCubeNote(player.now.colour);
    } else if (rules.IsMemory() && rules.GetStage() == QGM_CUBE_ANSWER && player.isDone && m_cube.IsAtRest()) {
        m_cube.TurnToFace(EGarnoCubeColour(m_idleColour++ % 3), true);
    }
    // The order matters: being out beats everything and tumbles without delay, and the end of the
    // game brings the winner's cube back. A mistake that leaves lives waits 60 steps, so the wrong
    // colour can be seen first; the next round brings the cube back.
    if (m_isOut)
        m_cube.TumbleAway();
    else if (rules.IsOver())
        m_cube.ComeBack();
    else if (rules.IsMemory() && player.now.failed)
        m_cube.TumbleAway(kStunned);
}

// ---- Drawing

void QGM_GarnoCubeBoard::Draw(QGM_TextureResource* picture, float light, float alpha) const {
    // The caller must have set up screen space and blending, since the corners are given in
    // pixels.
    const QGM_Colour colour = MakeColour(light, light, light, alpha, kEvenColour);
    bdSetTexture(0, picture->m_texture);
    DrawScreenQuad(m_x - kSize / 2, m_y + kSize / 2, m_x + kSize / 2, m_y - kSize / 2, 0, colour);
}

// A mistake turns the ground black, and it brightens again as m_flash runs down.
void QGM_GarnoCubeBoard::DrawGround() const { Draw(m_ground, 1 - m_flash, 1); }

void QGM_GarnoCubeBoard::DrawCover(const QGM_GarnoCubeRules& rules) const {
    if (m_cover > 0) Draw(m_isOut ? m_sadPortrait : m_portrait, 1, m_cover);
    if (rules.IsMemory() && !m_isOut) DrawSigns(rules);
}

// A question mark for each colour, which lights up when the colour is shown, and again when it is answered.
void QGM_GarnoCubeBoard::DrawSigns(const QGM_GarnoCubeRules& rules) const {
    const QGM_GarnoCubePlayer& player = rules.m_players[m_seat];
    const EGarnoCubeGameState stage = rules.GetStage();
    const int length = rules.GetLength();
    // Signs before this index show whether the answer was right, the others a question mark. In a
    // replay of 5 colours with 2 shown, signs 0 and 1 are judged and 2 to 4 are lit question
    // marks. The comparisons rely on the order of the stages' values.
    const int checked = stage == QGM_CUBE_REPLAY ? rules.GetShown() : stage > QGM_CUBE_REPLAY ? length : 0;
    const int lit = stage == QGM_CUBE_SHOW     ? rules.GetShown()
                    : stage == QGM_CUBE_ANSWER ? player.answered
                    : stage >= QGM_CUBE_REPLAY ? length
                                               : 0;
    for (int i = 0; i < length; ++i) {
        if (i >= checked)
            DrawSign(i, m_question, MakeColour(1, 1, 1, i < lit ? 1 : 0.4f));
        else if (player.answers[i] == rules.GetColour(i))
            DrawSign(i, m_tick, MakeColour(1, 1.5f, 1));
        else
            DrawSign(i, m_cross, MakeColour(1.5f, 1, 1));
    }
}

void QGM_GarnoCubeBoard::DrawSign(int index, QGM_TextureResource* picture, QGM_Colour colour) const {
    constexpr int kInRow = 6;
    constexpr float kHalf = 8, kStepX = 20, kStepY = 18, kMarginX = 20, kMarginY = 12;
    // Six signs span m_x - 50 to m_x + 50, so a full row is centred. Index 7 is the second of the
    // second row, at (m_x - 30, m_y + 40).
    const float x = m_x - kSize / 2 + kMarginX + kStepX * float(index % kInRow);
    const float y = m_y + kSize / 2 - kMarginY - kStepY * float(index / kInRow);
    bdSetTexture(0, picture->m_texture);
    DrawScreenQuad(x - kHalf, y + kHalf, x + kHalf, y - kHalf, 0, colour);
}

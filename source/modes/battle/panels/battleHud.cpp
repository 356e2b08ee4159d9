/*
 * Draws a decorated frame around the screen for one of two sides, with a column of squares that
 * shows a streak. The constructor builds both frames from one table of pieces, turning side 0's
 * upside down. Show picks the side and mode, which Hide, Update and HidesShadows then read, so
 * these act on the side shown last. Mode 0 slides the frame in and out; any other mode fades it in
 * place. Update makes the newest square blink and scrolls the text picture.
 */
#include "panels/battleHud.h"

#include <algorithm>

#include "overlays/overlayManager.h"
#include "overlays/pieces.h"
#include "panels/battleTextures.h"
#include "resources/fileResources.h"

namespace {

constexpr float kFadeSeconds = 1.0f / 6, kSlideSeconds = 0.37f;
constexpr float kSlideWay = 448;
// Added once per Update call, so the speed follows the calls and not the seconds: one round takes
// about 200 of them.
constexpr float kScrollStep = 0.005f;
constexpr float kStepsX = 220, kStepsY = -150, kStepDistance = 16, kStepSize = 12, kNewestSize = 8;

// In each of these tables the index is the side, so one piece can have a different colour in
// either frame.
constexpr _QGM_OverlayInfo kBands[] = {{0, 0.08f, 0.71f, 0.39f}, {0.71f, 0.08f, 0, 0.39f}};
constexpr _QGM_OverlayInfo kGlows[] = {{0.3f, 0.5f, 1, 0.63f}, {1, 0.5f, 0.2f, 0.63f}};
constexpr _QGM_OverlayInfo kPlain[] = {{1, 1, 1, 1}, {1, 1, 1, 1}};

// As the second team sees it; the first team's frame is its mirror image, upside down. What stands first is on top.
struct Piece {
    float x, y, width, height;  // its centre
    int textures[2];
    const _QGM_OverlayInfo* colours;
    uint32_t style = QGM_STYLE_BLENDED;
    uint32_t extStyle = 0;
};
// The border's parts touch without gaps: across, they reach from -240 to -176, on to 176 and on to
// 240. Whoever changes one size has to move the neighbours' centres too.
constexpr Piece kPieces[] = {
    // A banner along one edge: half a picture and its mirror image.
    {-224, 200, 64, 48, {QGM_BT_BANNER, QGM_BT_BANNER + 4}, kPlain},
    {-160, 200, 64, 48, {QGM_BT_BANNER + 1, QGM_BT_BANNER + 5}, kPlain},
    {-96, 200, 64, 48, {QGM_BT_BANNER + 2, QGM_BT_BANNER + 6}, kPlain},
    {-32, 200, 64, 48, {QGM_BT_BANNER + 3, QGM_BT_BANNER + 7}, kPlain},
    {32, 200, 64, 48, {QGM_BT_BANNER + 3, QGM_BT_BANNER + 7}, kPlain, QGM_STYLE_BLENDED, QGM_PICTURE_MIRRORX},
    {96, 200, 64, 48, {QGM_BT_BANNER + 2, QGM_BT_BANNER + 6}, kPlain, QGM_STYLE_BLENDED, QGM_PICTURE_MIRRORX},
    {160, 200, 64, 48, {QGM_BT_BANNER + 1, QGM_BT_BANNER + 5}, kPlain, QGM_STYLE_BLENDED, QGM_PICTURE_MIRRORX},
    {224, 200, 64, 48, {QGM_BT_BANNER, QGM_BT_BANNER + 4}, kPlain, QGM_STYLE_BLENDED, QGM_PICTURE_MIRRORX},
    // The border, in three rows of three.
    {-208, 144, 64, 64, {35, 35}, kGlows},
    {0, 144, 352, 64, {36, 36}, kGlows},
    {208, 144, 64, 64, {37, 37}, kGlows},
    {-208, -16, 64, 256, {38, 38}, kGlows},
    {0, -16, 352, 256, {39, 39}, kGlows},
    {208, -16, 64, 256, {40, 40}, kGlows},
    {-208, -176, 64, 64, {41, 41}, kGlows},
    {0, -176, 352, 64, {42, 42}, kGlows},
    {208, -176, 64, 64, {43, 43}, kGlows},
    {-180, -180, 92, 64, {QGM_BT_SCREENTEXT, QGM_BT_SCREENTEXT}, kGlows, QGM_STYLE_ADDITIVE | QGM_STYLE_TILED},
    {220, -94, 32, 144, {179, 179}, kGlows},
    // A glow in the corners and in the middle of the far edge.
    {-192, 128, 96, 96, {44, 44}, kGlows, QGM_STYLE_ADDITIVE},
    {192, 128, 96, 96, {45, 45}, kGlows, QGM_STYLE_ADDITIVE},
    {-192, -160, 96, 96, {46, 46}, kGlows, QGM_STYLE_ADDITIVE},
    {192, -160, 96, 96, {47, 47}, kGlows, QGM_STYLE_ADDITIVE},
    {0, -160, 288, 96, {48, 48}, kGlows, QGM_STYLE_ADDITIVE},
    {0, 168, 512, 80, {QGM_BT_WHITE, QGM_BT_WHITE}, kBands},
};

}  // namespace

// MakeFrame fills m_newest and m_steps while m_frames is still being initialised, so neither may
// have an initialiser that runs after it and overwrites them.
QGM_BattleHud::QGM_BattleHud(QGM_OverlayManager* manager, const QGM_BattleTextures& textures)
    : m_frames{MakeFrame(manager, textures, 0), MakeFrame(manager, textures, 1)},
      m_text(textures.BattleTexture(QGM_BT_SCREENTEXT)) {}

QGM_OverlaySet* QGM_BattleHud::MakeFrame(QGM_OverlayManager* manager, const QGM_BattleTextures& textures,
                                         int side) {
    auto* frame = AddSet(*manager, "HUD");
    const float up = side == 0 ? -1 : 1;
    const uint32_t flip = side == 0 ? uint32_t{QGM_PICTURE_MIRRORY} : 0;
    auto add = [&](const Piece& piece) {
        return AddPicture(frame, textures.BattleTexture(piece.textures[side]),
                          {piece.x, up * piece.y, piece.width, piece.height, piece.colours[side], piece.style,
                           piece.extStyle ^ flip});
    };
    // Added before the steps and the table, so the small square lies on top of the larger step,
    // and both on top of the border.
    m_newest[side] = add({kStepsX, kStepsY, kNewestSize, kNewestSize, {QGM_BT_WHITE, QGM_BT_WHITE}, kPlain});
    for (int i = 0; i < kMostSteps; ++i)
        m_steps[side][i] = add({kStepsX,
                                kStepsY + float(i) * kStepDistance,
                                kStepSize,
                                kStepSize,
                                {QGM_BT_WHITE, QGM_BT_WHITE},
                                kGlows});
    for (const Piece& piece : kPieces) add(piece);
    frame->SetVisible(0);
    return frame;
}

void QGM_BattleHud::Show(int side, int mode, int streak) {
    if (!m_text || !m_text->m_loaded) return;  // pieces without their pictures would cover everything
    // Must come before the new side and mode are stored, as Hide reads the old ones to take the
    // right frame away in the right manner.
    if (side != m_side) Hide();
    m_side = side;
    m_mode = mode;
    const float up = side == 0 ? -1 : 1;
    QGM_OverlaySet* frame = m_frames[side];
    // In mode 0 side 1 starts at -448 and side 0 at 448; in other modes the frame already stands
    // at 0 and the slide below changes nothing.
    frame->SetInfo(QGM_INFO_POSITION, 0, mode ? 0 : -up * kSlideWay, 0, 0);
    frame->AlterTo(QGM_INFO_POSITION, 0, 0, 0, 0, kSlideSeconds);
    frame->AlphaFade(1, kFadeSeconds, 0);

    // At least one step stays lit, and a longer streak stops at the last one. A streak of 3 lights
    // steps 0 to 3 and puts the newest at -150 + 3 * 16 = -102, or at 102 on side 0.
    const int newest = std::clamp(streak, 0, kMostSteps - 1);
    for (int i = 0; i < kMostSteps; ++i) m_steps[side][i]->SetInfoIdx(QGM_INFO_COLOUR, QGM_ALPHA, i <= newest);
    m_newest[side]->SetInfoIdx(QGM_INFO_POSITION, QGM_Y, up * (kStepsY + float(newest) * kStepDistance));
}

void QGM_BattleHud::Hide() {
    QGM_OverlaySet* frame = m_frames[m_side];
    if (m_mode) {
        frame->AlphaFade(0, kFadeSeconds, 0);
    } else {
        const float up = m_side == 0 ? -1 : 1;
        frame->AlterTo(QGM_INFO_POSITION, 0, -up * kSlideWay, 0, 0, kSlideSeconds);
        // The fade waits for the end of the slide, so the frame leaves at full strength.
        frame->AlphaFade(0, kFadeSeconds, kSlideSeconds);
    }
}

void QGM_BattleHud::Update(float seconds) {
    if (!m_frames[m_side]->IsVisible()) return;
    // Needs a running time, not the length of a frame: 4.7 gives 4 and shows the square, 5.2 gives
    // 5 and hides it, so it changes every second.
    m_newest[m_side]->SetInfoIdx(QGM_INFO_COLOUR, QGM_ALPHA, int(seconds) % 2 == 0);
    m_textScroll += kScrollStep;
    if (m_textScroll > 1) m_textScroll = 0;
    if (m_text) m_text->ScrollTexture(0, m_textScroll);
}

// Hide leaves m_mode as it was, so the mode alone does not tell whether the frame is still there.
int QGM_BattleHud::HidesShadows() const { return m_mode >= 2 && m_frames[m_side]->IsVisible(); }

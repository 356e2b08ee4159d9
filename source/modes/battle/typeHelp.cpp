/*
 * Lays out a grid of pictures once and afterwards only changes what they show. The constructor
 * puts the attackers' types down the left, the defenders' along the top and a clash where row and
 * column meet. InitTable then gives each cell its texture and hides the unused ones, so it can be
 * called again whenever a team changes. The textures are kept by reference and must outlive the
 * chart.
 */
#include "typeHelp.h"

#include <numbers>

#include "battleTextures.h"
#include "overlays/textOverlay.h"
#include "overlays/textureOverlay.h"
#include "panelFrame.h"
#include "panelLook.h"

namespace {

constexpr float kLeft = -40;
// The rows lie at 140, 98 and 56, the columns at 110, 152 and 194; the gap between cells is 42 -
// 32 = 10.
constexpr float kSize = 32, kStep = 42;
constexpr float kColumns = 110, kRows = 140;  // the middle of the first cell
constexpr float kHeaderGap = 8, kPlate = 40;
constexpr _QGM_OverlayInfo kTeamColours[2] = {{0, 0.5f, 0.9f, 1}, {1, 0.6f, 0, 1}};

}  // namespace

QGM_BattleDisplayTypeHelp::QGM_BattleDisplayTypeHelp(QGM_OverlaySet* set, const QGM_BattleTextures& textures,
                                                     int side)
    : m_textures(textures) {
    const auto add = [&](float x, float y, int texture) {
        return AddPicture(set, textures, {x, y, kSize, kSize, texture, kUntinted, QGM_STYLE_BLENDED});
    };
    AddText(set, {24, kRows - kStep, 1, 1, kUntinted, QGM_STYLE_BLENDED, QGM_TEXT_SHADOW},
            "STR_ATTACKRESULT_ATTACK")
        ->SetInfo(QGM_INFO_ROTATION, 0, 0, std::numbers::pi_v<float> / 2, 0);
    for (int i = 0; i < kTeamSize; ++i) {
        const float way = float(i) * kStep;
        m_attackers[i] = add(kColumns - kStep - kHeaderGap, kRows - way, QGM_BT_TYPES);
        m_defenders[i] = add(kColumns + way, kRows + kStep + kHeaderGap, QGM_BT_TYPES);
        for (int k = 0; k < kTeamSize; ++k)
            m_clashes[i][k] = add(kColumns + float(k) * kStep, kRows - way, QGM_BT_CLASHES);
    }
    // The team's colour lies behind its types.
    constexpr float kLong = (kTeamSize - 1) * kStep + kPlate;
    const auto addPlate = [&](float x, float y, float width, float height, int team) {
        AddPicture(set, textures, {x, y, width, height, QGM_BT_WHITE, kTeamColours[team], QGM_STYLE_BLENDED});
    };
    // The plate is 2 * 42 + 40 = 124 long and centred on the middle row, so it reaches 4 beyond
    // the outer cells.
    addPlate(kColumns - kStep - kHeaderGap, kRows - kStep, kPlate, kLong, side);
    addPlate(kColumns + kStep, kRows + kStep + kHeaderGap, kLong, kPlate, 1 - side);
    AddPanelFrame(set, textures, kLeft, side);
}

void QGM_BattleDisplayTypeHelp::InitTable(const QGM_BattleSide& attackers, const QGM_BattleSide& defenders) {
    const auto typeOf = [](const QGM_BattleSide& team, int i) {
        return g_robotData->GetType(team.m_robots[size_t(i)].robot);
    };
    // Cells past a team's size turn invisible but stay in place. Two robots against two leave four
    // of the nine clashes.
    const auto show = [&](QGM_TextureOverlay* cell, bool isUsed, int texture) {
        SetAlpha(cell, isUsed);
        cell->SetTexture(m_textures.BattleTexture(texture), 0);
    };
    for (int i = 0; i < kTeamSize; ++i) {
        const int type = typeOf(attackers, i);
        show(m_attackers[i], i < attackers.m_robotCount, QGM_BT_TYPES + type);
        show(m_defenders[i], i < defenders.m_robotCount, QGM_BT_TYPES + typeOf(defenders, i));
        // The attacker's type picks the table's row and the defender's its column; swapped, the
        // chart would show the defenders' strength.
        for (int k = 0; k < kTeamSize; ++k)
            show(m_clashes[i][k], i < attackers.m_robotCount && k < defenders.m_robotCount,
                 QGM_BT_CLASHES + int{g_battleAttackEffectivnessLUT[type][typeOf(defenders, k)]});
    }
}

/*
 * Lays out a chart of clash pictures with a row for each attacker, a column for each defender and
 * a team's colour behind either heading. The constructor makes the overlays once and keeps
 * pointers to them, with row i and column i standing for type i. InitTable later swaps textures
 * and hides cells to suit the robots of two teams; it moves nothing and adds nothing, so the chart
 * has to be made with a count of at least kTeamSize.
 */
#include "panels/typeHelp.h"

#include <numbers>

#include "overlays/textOverlay.h"
#include "overlays/textureOverlay.h"
#include "panels/battleTextures.h"
#include "panels/panelFrame.h"
#include "panels/panelLook.h"

namespace {

constexpr float kLeft = -40;
constexpr float kTop = 210, kFirstColumn = 40;                  // of the plates behind the types
constexpr float kPlate = 0.95f, kPicture = 0.76f, kGap = 0.2f;  // parts of the way from cell to cell

}  // namespace

QGM_BattleDisplayTypeHelp::QGM_BattleDisplayTypeHelp(QGM_OverlaySet* set, const QGM_BattleTextures& textures,
                                                     int side, int count)
    : m_textures(textures) {
    // The smaller chart gets wider steps. For three robots the step is 42, so the middle of the
    // column headings lies at 210 - 19.95 = 190.05 and that of the first row at 190.05 - 50.4 =
    // 139.65.
    const float step = count == kTeamSize ? 42 : 29;
    const float header = kTop - step * kPlate / 2, left = kFirstColumn + step * kPlate / 2;
    const float top = header - step * (1 + kGap), first = left + step * (1 + kGap);  // the middle of the first cell
    const auto add = [&](float x, float y, int texture) {
        return AddPicture(set, textures,
                          {x, y, step * kPicture, step * kPicture, texture, kUntinted, QGM_STYLE_BLENDED});
    };
    // From the middle of the first cell to the middle of the whole row: 42 for three cells.
    const float half = float(count - 1) / 2 * step;
    AddText(set, {24, top - half, QGM_TEXT_SHADOW}, "STR_ATTACKRESULT_ATTACK")
        ->SetInfo(QGM_INFO_ROTATION, 0, 0, std::numbers::pi_v<float> / 2, 0);
    for (int i = 0; i < count; ++i) {
        const float way = float(i) * step;
        m_attackers[i] = add(left, top - way, QGM_BT_TYPES + i);
        m_defenders[i] = add(first + way, header, QGM_BT_TYPES + i);
        for (int k = 0; k < count; ++k)
            m_clashes[i][k] =
                add(first + float(k) * step, top - way, QGM_BT_CLASHES + int{g_battleAttackEffectivnessLUT[i][k]});
    }
    // The team's colour lies behind its types.
    const float wide = step * kPlate, lengthwise = 2 * half + wide;
    const auto addPlate = [&](float x, float y, float width, float height, int team) {
        AddPicture(set, textures, {x, y, width, height, QGM_BT_WHITE, kTeamColours[team], QGM_STYLE_BLENDED});
    };
    addPlate(left, top - half, wide, lengthwise, side);
    addPlate(first + half, header, lengthwise, wide, 1 - side);
    AddPanelFrame(set, textures, kLeft, side);
}

void QGM_BattleDisplayTypeHelp::InitTable(const QGM_BattleSide& attackers, const QGM_BattleSide& defenders) {
    const auto typeOf = [](const QGM_BattleSide& team, int i) {
        return g_robotData->GetType(team.m_robots[size_t(i)].robot);
    };
    // An unused cell is only made transparent and still gets a texture, so the robots in places
    // past m_robotCount are looked up too.
    const auto show = [&](QGM_TextureOverlay* cell, bool isUsed, int texture) {
        SetAlpha(cell, isUsed);
        cell->SetTexture(m_textures.BattleTexture(texture), 0);
    };
    for (int i = 0; i < kTeamSize; ++i) {
        const int type = typeOf(attackers, i);
        show(m_attackers[i], i < attackers.m_robotCount, QGM_BT_TYPES + type);
        show(m_defenders[i], i < defenders.m_robotCount, QGM_BT_TYPES + typeOf(defenders, i));
        for (int k = 0; k < kTeamSize; ++k)
            show(m_clashes[i][k], i < attackers.m_robotCount && k < defenders.m_robotCount,
                 QGM_BT_CLASHES + int{g_battleAttackEffectivnessLUT[type][typeOf(defenders, k)]});
    }
}

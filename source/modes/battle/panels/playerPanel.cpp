/*
 * Builds a team's panel as four hidden sets, the face and three bars, which slide in from the left
 * and out again independently. The constructor makes the parts once; Show picks by mode which sets
 * are in and which labels and cards can be seen, and may be called again to change the mode. Hide
 * sends all four sets out. How full the bars are is decided elsewhere, through the two public fill
 * pictures.
 */
#include "panels/playerPanel.h"

#include "bKernel/text.h"
#include "fight/battle.h"
#include "overlays/overlayManager.h"
#include "panels/battleTextures.h"
#include "panels/panelLook.h"
#include "resources/stringTable.h"

namespace {

constexpr float kTop[2] = {144, -104};
constexpr float kSlideWay = -120, kSlideSeconds = 0.3f;
constexpr float kFaceWidth = 60;

constexpr _QGM_OverlayInfo kTextColours[2] = {{0.85f, 0.95f, 1, 1}, {1, 0.95f, 0.85f, 1}};
constexpr _QGM_OverlayInfo kFills[2] = {{0.1f, 0.35f, 0.9f, 1}, {0.8f, 0.1f, 0.1f, 1}};
constexpr _QGM_OverlayInfo kBackings[2] = {{0.1f, 0.2f, 0.4f, 1}, {0.5f, 0, 0, 1}};

}  // namespace

QGM_BattleDisplayPlayerPanel::QGM_BattleDisplayPlayerPanel(float x, int side, QGM_OverlayManager* manager,
                                                           QGM_Battle* battle)
    : m_battle(battle), m_side(side) {
    // In the order of Part, whose values index m_sets.
    constexpr const char* kNames[PARTS] = {"Player", "Attack Bar", "Card Bar", "Winner Bar"};
    for (int i = 0; i < PARTS; ++i) {
        m_sets[i] = AddHiddenSet(*manager, kNames[i]);
        // Starts where Slide sends a hidden part, so that the first Show moves it in.
        m_sets[i]->SetInfoIdx(QGM_INFO_POSITION, QGM_X, kSlideWay);
    }
    MakeFace(x, kTop[side]);
    MakeBars(x, kTop[side]);
}

void QGM_BattleDisplayPlayerPanel::MakeFace(float x, float y) {
    const QGM_BattleTextures& textures = *m_battle->m_textures;
    QGM_OverlaySet* set = m_sets[FACE];
    if (const std::string& entrant = m_battle->GetEntrant(m_side); !entrant.empty()) {
        char16_t name[16];
        bkString8to16(name, std::size(name), entrant.c_str());
        AddText(set, {x + 60, y - 60, QGM_TEXT_SHADOW, kUntinted, 0.7f, 0.7f})->SetString(name);
    }
    // In the portrait's place but added before it, so the card covers the face as soon as Show
    // raises its alpha from 0.
    m_newCard = AddPicture(set, textures, {x + 28, y - 4, 64, 64, QGM_BT_CARDS, kUnseen});
    m_name = AddText(set, {x + 61, y - 40, 0, kUnseen, 1.25f, 2});
    // Made whatever the character is, but stays unseen until Show meets QGM_PLAYER_WILDROBOT.
    m_name->SetString(u"OMRAH");
    m_name->FitInto(kFaceWidth);
    m_portrait = AddPicture(set, textures, {x + 28, y - 4, 64, 64, QGM_BT_FACES});
    constexpr QGM_PanelPicture kPieces[] = {{0, 0, 64, 64, QGM_BT_FACEFRAME},
                                            {64, 0, 32, 64, QGM_BT_FACEFRAME + 1},
                                            {0, -64, 64, 8, QGM_BT_FACEFRAME + 2},
                                            {64, -64, 32, 8, QGM_BT_FACEFRAME + 3}};
    for (QGM_PanelPicture piece : kPieces) {
        piece.x += x, piece.y += y;
        AddPicture(set, textures, piece);
    }
}

void QGM_BattleDisplayPlayerPanel::MakeBars(float x, float y) {
    const QGM_BattleTextures& textures = *m_battle->m_textures;
    const _QGM_OverlayInfo &fill = kFills[m_side], &backing = kBackings[m_side];
    _QGM_OverlayInfo colour = kTextColours[m_side];
    const int frames = 2 * m_side;  // each has a blue and an orange one

    AddText(m_sets[WINNERBAR], {x + 54, y + 16, 0, colour}, "STR_RESULTS_WINNER");
    AddPicture(m_sets[WINNERBAR], textures, {x, y + 27, 114, 22, QGM_BT_WHITE, backing});
    AddPicture(m_sets[WINNERBAR], textures, {x, y + 32, 128, 32, QGM_BT_WINNERFRAME});

    // From here on the labels start unseen and Show raises them. The winner's text above was made
    // with full alpha, so this line mustn't move up.
    colour[3] = 0;
    m_attackText = AddText(m_sets[ATTACKBAR], {x + 60, y + 12, 0, colour, 0.8f, 0.75f}, "STR_WILDCARD_CURRENT_BAR");
    // The fill and its backing share one rectangle; the fill is added first and covers the backing
    // as far as it is scaled.
    m_attackFill = AddPicture(m_sets[ATTACKBAR], textures, {x + 16, y + 20, 92, 16, QGM_BT_WHITE, fill});
    AddPicture(m_sets[ATTACKBAR], textures, {x + 16, y + 20, 92, 16, QGM_BT_WHITE, backing});
    // The frames stand as attack and card bar in blue, then both in orange: for side 1 this is
    // QGM_BT_BARFRAMES + 2, and the card bar's below is + 3.
    AddPicture(m_sets[ATTACKBAR], textures, {x, y + 24, 128, 32, QGM_BT_BARFRAMES + frames});

    m_cardText = AddText(m_sets[CARDBAR], {x + 60, y - 90, 0, colour}, "STR_NEW_EPU");
    m_cardFill = AddPicture(m_sets[CARDBAR], textures, {x + 16, y - 77, 92, 22, QGM_BT_WHITE, fill});
    AddPicture(m_sets[CARDBAR], textures, {x + 16, y - 77, 92, 22, QGM_BT_WHITE, backing});
    AddPicture(m_sets[CARDBAR], textures, {x, y - 72, 128, 32, QGM_BT_BARFRAMES + 1 + frames});
    // Empty at first, with a scale of 0 along x. At 0.5 a fill would cover 46 of its 92 units.
    for (QGM_TextureOverlay* bar : {m_attackFill, m_cardFill}) bar->SetInfo(QGM_INFO_SCALE, 0, 1, 0, 0);
}

void QGM_BattleDisplayPlayerPanel::Slide(Part part, bool in) {
    m_sets[part]->AlterToIdx(QGM_INFO_POSITION, QGM_X, in ? 0 : kSlideWay, kSlideSeconds);
    // On the way in the set is visible at once and moves for 0.3 seconds. On the way out the alpha
    // drops after those 0.3 seconds, so that the slide can still be seen.
    m_sets[part]->AlphaFade(in, 0, in ? 0 : kSlideSeconds);
}

void QGM_BattleDisplayPlayerPanel::ShowBonusText(const char* key) {
    m_cardText->SetString(g_strings->String(key));
    m_cardText->SetInfo(QGM_INFO_SCALE, 1, 1, 0, 0);
}

void QGM_BattleDisplayPlayerPanel::Show(QGM_EPlayerPanelMode mode) {
    const QGM_BattleTextures& textures = *m_battle->m_textures;
    const QGM_BattleTeam& team = m_battle->m_teams[m_side];
    m_portrait->SetTexture(textures.BattleTexture(QGM_BT_FACES + team.m_character), 0);
    if (team.m_character == QGM_PLAYER_WILDROBOT) SetAlpha(m_name, 0.5f);

    const bool both = mode == QGM_PANEL_BARS || mode == QGM_PANEL_NEWCARD || mode == QGM_PANEL_BONUS;
    Slide(FACE, true);
    Slide(ATTACKBAR, both || mode == QGM_PANEL_ATTACKBAR);
    Slide(CARDBAR, both || mode == QGM_PANEL_CARDBAR);
    Slide(WINNERBAR, mode == QGM_PANEL_WINNER);
    m_shown = true;

    switch (mode) {
        case QGM_PANEL_NEWCARD:
            ShowBonusText("STR_NEW_EPU");
            SetAlpha(m_cardText, 1, 2);
            m_newCard->SetTexture(textures.BattleTexture(QGM_BT_CARDS + int{team.m_newCard}), 0);
            SetAlpha(m_newCard, 1, 2);
            break;
        case QGM_PANEL_BONUS:
            ShowBonusText("STR_WILDCARD_BONUSBAR");
            // Pulses between a bright and a dimmer colour until CalmCardBar puts the team's colour
            // back.
            m_cardText->SetInfo(QGM_INFO_COLOUR, 1.25f, 1.25f, 1.25f, 1);
            m_cardText->AlterTo(QGM_INFO_COLOUR, 0.9f, 0.9f, 0.9f, 0.65f, 0.5f, 0.2f, 0,
                                QGM_TASK_PINGPONG | QGM_TASK_EASEIN);
            SetAlpha(m_attackText, 1, 2);
            break;
        case QGM_PANEL_WINNER:
            SetAlpha(m_cardText, 0);
            SetAlpha(m_newCard, 0, 1);
            break;
        // The face alone, a single bar or both bars: the labels are plain, and the new card
        // uncovers the face again.
        default:
            ShowBonusText("STR_WILDCARD_BONUSBAR");
            SetAlpha(m_cardText, 1);
            SetAlpha(m_attackText, 1);
            SetAlpha(m_newCard, 0, 1);
    }
}

void QGM_BattleDisplayPlayerPanel::CalmCardBar() {
    const auto [r, g, b, a] = kTextColours[m_side];
    m_cardText->SetInfo(QGM_INFO_COLOUR, r, g, b, a);
}

void QGM_BattleDisplayPlayerPanel::Hide() {
    // A second Hide would otherwise start the slide out again.
    if (!m_shown) return;
    m_shown = false;
    for (int i = 0; i < PARTS; ++i) Slide(Part(i), false);
    // The modes for a new card and for the winner don't set this label, so after a Hide it stays
    // unseen in them.
    SetAlpha(m_attackText, 0);
}

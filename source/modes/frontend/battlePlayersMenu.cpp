/*
 * Runs the menu page on which two sides pick their fighters with left and right. The constructor
 * loads the pictures and builds the overlays of both sides, and StartFadeIn brings them up to
 * date. Update then polls the pads: a changed choice or a second pad coming or going ends in
 * UpdateIcon, which redraws that side from its choice. That choice indexes both m_pictures and
 * g_battlePlayers, so the two must keep the same order. Accept turns the choices into the front
 * end's battle settings and leads to the arena page.
 */
#include "battlePlayersMenu.h"

#include "frontEnd.h"
#include "resources/stringTable.h"
#include "sound/sfxManager.h"

namespace {

constexpr uint32_t kTextStyle = QGM_TEXT_UPPER | QGM_TEXT_SHADOW;
constexpr float kSideX[] = {-140, 140}, kPictureY = -65, kNameY = -140;
constexpr float kArrowDistance = 60;
constexpr float kPictureScale = 1.3f, kPictureSwell = 1.4f;

// The index of the computer's row in the table below; the two have to move together.
constexpr int kComputer = 3;
constexpr struct {
    const char* picture;
    const char* name;
    int character;
} g_battlePlayers[] = {{"charselect\\char_halden.tga", "STR_CHAR_HALDEN", QGM_PLAYER_HALDEN},
                       {"charselect\\char_lorna.tga", "STR_CHAR_LORNA", QGM_PLAYER_LORNA},
                       {"charselect\\char_vossa.tga", "STR_CHAR_VOSSA", QGM_PLAYER_VOSSA},
                       {"charselect\\char_ai.tga", "STR_CHAR_COMPUTER", QGM_PLAYER_VOSSA}};

}  // namespace

QGM_FrontEndMenuBattle::QGM_FrontEndMenuBattle(QGM_FrontEnd* frontEnd, const QGM_MenuPageRow& row)
    : QGM_FrontEndMenu(frontEnd, row), m_arrow(LoadMenuPicture("charselect\\miniarrow.tga")) {
    // Comes before AddSide, which already shows the first picture. The table needs kChoices rows.
    for (int i = 0; i < kChoices; ++i) m_pictures[i] = LoadMenuPicture(g_battlePlayers[i].picture);
    AddHelpLine(m_set, 70, -200, kTextStyle);
    for (int side = 0; side < kSides; ++side) AddSide(side);
    AddPicture(m_set, LoadMenuPicture("main\\versus.tga"), {0, kPictureY});
}

void QGM_FrontEndMenuBattle::AddSide(int side) {
    const auto add = [this](float x, QGM_TextureResource* texture, float alpha) {
        return AddPicture(m_set, texture, {x, kPictureY, 0, 0, {1, 1, 1, alpha}});
    };
    const float x = kSideX[side];
    m_sides[side] = {.choice = side == 0 ? 0 : kComputer,
                     .name = AddText(m_set, {x, kNameY, kTextStyle | QGM_TEXT_PLATE}),
                     .picture = add(x, m_pictures[0], 1),
                     .arrows = {add(x - kArrowDistance, m_arrow, 0), add(x + kArrowDistance, m_arrow, 0)}};
    // A negative width mirrors the one arrow picture, so that it points left.
    m_sides[side].arrows[0]->SetInfo(QGM_INFO_SCALE, -1, 1, 0, 0);
}

void QGM_FrontEndMenuBattle::StartFadeIn(int item) {
    QGM_FrontEndMenu::StartFadeIn(item);
    for (int side = 0; side < kSides; ++side) UpdateIcon(side);
}

// Without a second pad the computer fights.
void QGM_FrontEndMenuBattle::UpdateIcon(int index) {
    Side& side = m_sides[index];
    const bool chooses = index == 0 || m_secondPad;
    // Also drops what the second player had chosen when his pad goes.
    if (!chooses) side.choice = kComputer;
    side.picture->SetTexture(m_pictures[side.choice], 1);
    side.name->SetString(g_strings->String(g_battlePlayers[side.choice].name));
    const auto [r, g, b, a] = chooses ? kMenuWhite : kMenuRed;
    side.name->SetInfo(QGM_INFO_COLOUR, r, g, b, a);
    for (QGM_Overlay* arrow : side.arrows) SetAlpha(arrow, chooses, 0.3f);
    if (chooses) {
        Swell(side.picture, kPictureSwell, kPictureScale);
        Swell(side.name, 1.1f, 1);
    } else {
        Rest(side.picture, kPictureScale, 0.2f);
        Rest(side.name, 1, 0.2f);
    }
}

QGM_EMenuPage QGM_FrontEndMenuBattle::Update() {
    // Acts only on a change. A pad that is plugged in leaves the computer selected until its
    // player moves.
    if (m_secondPad != bool(g_controller[1].IsConnected())) {
        m_secondPad = !m_secondPad;
        UpdateIcon(1);
    }
    for (int side = 0; side < kSides; ++side) {
        if (IsPressed(QGM_BUTTON_B, side)) {
            PlayPresetSfx(QGM_SFX_BACK);
            return m_row.back;
        }
        // Left is a step of 3 in a ring of 4, the same as one back, and it keeps the sum from
        // going negative.
        if (IsPressed(QGM_BUTTON_LEFT, side)) Choose(side, kChoices - 1);
        if (IsPressed(QGM_BUTTON_RIGHT, side)) Choose(side, 1);
    }
    return IsPressed(QGM_BUTTON_A) ? Accept() : QGM_PAGE_NONE;
}

void QGM_FrontEndMenuBattle::Choose(int side, int step) {
    int& choice = m_sides[side].choice;
    // The first side passes over the computer: left from 0 gives 3, which is refused, then (3 + 3)
    // % 4 = 2.
    do choice = (choice + step) % kChoices;
    while (side == 0 && choice == kComputer);
    PlayPresetSfx(QGM_SFX_MOVE);
    UpdateIcon(side);
}

QGM_EMenuPage QGM_FrontEndMenuBattle::Accept() const {
    PlayPresetSfx(QGM_SFX_SELECT);
    const int enemy = m_sides[1].choice;
    // The second side's choice alone sets the type. With choices 1 and 3 it is Lorna against the
    // computer, who fights as Vossa, for one player.
    m_frontEnd->m_battle = {.type = enemy == kComputer ? QGM_BATTLE_ONEPLAYER : QGM_BATTLE_TWOPLAYERS,
                            .characterA = g_battlePlayers[m_sides[0].choice].character,
                            .characterB = g_battlePlayers[enemy].character};
    return QGM_PAGE_ARENA;
}

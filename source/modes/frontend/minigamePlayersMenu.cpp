/*
 * Lets up to four pads join, choose a character each and go on to the page for the rounds. A
 * player moves between OUT, CHOOSING and READY, with A forward and B back, and Enter makes each
 * change so that arrows, tick and picture follow the state. When nobody is choosing any more, A of
 * a ready player has GoOn write the result into the front end's m_playerStates, which StartRounds
 * later hands to the minigames.
 */
#include "minigamePlayersMenu.h"

#include <algorithm>
#include <utility>

#include "frontEnd.h"
#include "resources/shared.h"
#include "resources/stringTable.h"
#include "sound/sfxManager.h"

namespace {

constexpr uint32_t kTextStyle = QGM_TEXT_UPPER | QGM_TEXT_SHADOW;
constexpr float kPlaceWidth = 110, kPictureY = -100, kPictureSize = 70, kNumberY = -160, kArrowDistance = 45;
constexpr float kTickPlace = 27, kTickSize = 34;  // on the picture's corner
constexpr float kShowSeconds = 0.3f, kTickSeconds = 0.2f;

// By QGM_EMinigameCharacter.
constexpr const char* g_iconNames[] = {"charselect\\char_sazzo.tga", "charselect\\char_halden.tga",
                                       "charselect\\char_pikkel.tga", "charselect\\char_lorna.tga"};

void Show(QGM_Overlay* overlay, int on, float seconds = kShowSeconds) { SetAlpha(overlay, float(on), seconds); }

}  // namespace

QGM_FrontEndMenuMiniGamesChar::QGM_FrontEndMenuMiniGamesChar(QGM_FrontEnd* frontEnd, const QGM_MenuPageRow& row)
    : QGM_FrontEndMenu(frontEnd, row),
      m_emptyPicture(LoadMenuPicture("charselect\\char_empty.tga")),
      m_computerPicture(LoadMenuPicture("charselect\\char_ai.tga")),
      m_tickPicture(LoadMenuPicture("tick.bmp")),
      m_arrowPicture(LoadMenuPicture("miniarrow.tga")),
      m_toggleAIText(AddText(m_set, {0, -40, kTextStyle, kUnseen}, "STR_TOGGLEAI")),
      m_prompts(AddHelpLine(m_set, 70, -200, kTextStyle)) {
    for (int i = 0; i < kCharacters; ++i) m_pictures[i] = LoadMenuPicture(g_iconNames[i]);
    AddText(m_set, {0, -10, kTextStyle, kUntinted, 1.2f, 1.2f}, "STR_MINIGAMES_CHAR_SELECT_CHARACTER");
    for (int pad = 0; pad < kMinigamePlayers; ++pad) AddPlayer(pad);
}

void QGM_FrontEndMenuMiniGamesChar::AddPlayer(int pad) {
    // Centres the four places: pads 0 to 3 stand at -165, -55, 55 and 165.
    const float x = kPlaceWidth * (float(pad) - 1.5f);
    const auto add = [this](float left, float y, float size, QGM_TextureResource* texture, float alpha) {
        return AddPicture(m_set, texture, {left, y, size, size, {1, 1, 1, alpha}});
    };
    const char16_t number[] = {char16_t(u'1' + pad), 0};
    AddText(m_set, {x, kNumberY, QGM_TEXT_SHADOW})->SetString(number, g_numFont);
    // Each player begins at the character of their own pad, so at first no two look at the same
    // one.
    m_players[pad] = {.character = pad,
                      .tick = add(x + kTickPlace, kPictureY - kTickPlace, kTickSize, m_tickPicture, 0),
                      .picture = add(x, kPictureY, kPictureSize, m_computerPicture, 1),
                      .arrows = {add(x - kArrowDistance, kPictureY, 0, m_arrowPicture, 0),
                                 add(x + kArrowDistance, kPictureY, 0, m_arrowPicture, 0)}};
    // Both sides use the same picture; a scale of -1 across mirrors it for the left one.
    m_players[pad].arrows[0]->SetInfo(QGM_INFO_SCALE, -1, 1, 0, 0);
}

int QGM_FrontEndMenuMiniGamesChar::CountInState(State state) const {
    return int(std::ranges::count(m_players, state, &Player::state));
}

// Only READY holds a character. Players who are choosing may look at the same one until one of
// them takes it.
int QGM_FrontEndMenuMiniGamesChar::IsTaken(int character) const {
    return std::ranges::any_of(
        m_players, [=](const Player& player) { return player.state == READY && player.character == character; });
}

void QGM_FrontEndMenuMiniGamesChar::SetMessageStatus() {
    const auto show = [this](const char16_t* left, const char* right) {
        m_prompts.left->SetString(left);
        m_prompts.right->SetString(g_strings->String(right));
    };
    // This case must come first, since nobody is choosing then either. With one player ready and
    // three out the second case offers to continue; as soon as somebody chooses, the third one
    // applies.
    if (CountInState(OUT) == kMinigamePlayers)
        show(u"@(Y) Join", "STR_HELP_TEXT_SELBACK");
    else if (!CountInState(CHOOSING))
        show(g_strings->String("STR_HELP_TEXT_CONTINUE"), "STR_DESELECT");
    else
        show(g_strings->String("STR_SELECT"), CountInState(READY) ? "STR_DESELECT" : "STR_HELP_TEXT_SELBACK");
}

// ---- Players

void QGM_FrontEndMenuMiniGamesChar::Enter(Player& player, State state) {
    player.state = state;
    for (QGM_Overlay* arrow : player.arrows) Show(arrow, state == CHOOSING);
    Show(player.tick, state == READY, kTickSeconds);
    ShowPicture(player);
    if (state == CHOOSING)
        Swell(player.picture, 1, 1.1f);
    else
        Rest(player.picture, 1, 0.2f);
}

void QGM_FrontEndMenuMiniGamesChar::ShowPicture(Player& player) {
    const bool computers = m_frontEnd->m_playerStates.aiPlayersOn;
    player.picture->SetTexture(player.state != OUT ? m_pictures[player.character]
                               : computers         ? m_computerPicture
                                                   : m_emptyPicture,
                               0);
}

// Passes over characters that are taken.
void QGM_FrontEndMenuMiniGamesChar::Move(Player& player, int step) {
    // Steps at least once: left from 0 gives 3, and goes on to 2 if 3 is taken. The loop ends
    // because the player who moves is not ready, so the others hold at most three of the four
    // characters.
    do player.character = (player.character + step + kCharacters) % kCharacters;
    while (IsTaken(player.character));
    ShowPicture(player);
    PlayPresetSfx(QGM_SFX_MOVE);
}

// Others who look at the same character go on to one that nobody looks at.
void QGM_FrontEndMenuMiniGamesChar::Take(Player& player) {
    Enter(player, READY);
    for (Player& other : m_players) {
        if (&other == &player || other.character != player.character) continue;
        // Looks for the lowest character at which no player stands, those who are out included.
        // One is free, because player and other stand at the same. At 0, 0, 2, 3 the first taking
        // 0 sends the second to 1.
        int character = 0;
        while (std::ranges::count(m_players, character, &Player::character)) ++character;
        other.character = character;
        ShowPicture(other);
    }
}

// ---- Input

QGM_EMenuPage QGM_FrontEndMenuMiniGamesChar::Update() {
    // Stands before the loop, which may return early, and so shows the states as the frame found
    // them.
    SetMessageStatus();
    bool switched = false;
    for (int pad = 0; pad < kMinigamePlayers; ++pad) {
        switched |= IsPressed(QGM_BUTTON_X, pad);
        const int ready = CountInState(READY);
        const QGM_EMenuPage page = UpdatePlayer(pad);
        if (page != QGM_PAGE_NONE) return page;
        if (CountInState(READY) > ready)
            return QGM_PAGE_NONE;  // others may look at another character than they saw
    }
    UpdateSwitch(switched);
    return QGM_PAGE_NONE;
}

QGM_EMenuPage QGM_FrontEndMenuMiniGamesChar::UpdatePlayer(int pad) {
    Player& player = m_players[pad];
    if (!g_controller[pad].IsConnected()) {
        if (player.state != OUT) Enter(player, OUT);
        return QGM_PAGE_NONE;
    }
    // One step back for each press: ready, choosing, out. Only from out does B leave the page.
    if (IsPressed(QGM_BUTTON_B, pad)) {
        PlayPresetSfx(QGM_SFX_BACK);
        if (player.state == OUT) return m_row.back;
        Enter(player, player.state == READY ? CHOOSING : OUT);
        return QGM_PAGE_NONE;
    }
    if (player.state == CHOOSING) {
        // Read before A, so that a direction and A in one frame take the new character.
        if (IsPressed(QGM_BUTTON_LEFT, pad)) Move(player, -1);
        if (IsPressed(QGM_BUTTON_RIGHT, pad)) Move(player, 1);
    }
    if (!IsPressed(QGM_BUTTON_A, pad)) return QGM_PAGE_NONE;
    if (player.state == READY) return CountInState(CHOOSING) ? QGM_PAGE_NONE : GoOn();
    if (player.state == CHOOSING && IsTaken(player.character)) return QGM_PAGE_NONE;
    PlayPresetSfx(QGM_SFX_SELECT);
    if (player.state == OUT)
        Enter(player, CHOOSING);
    else
        Take(player);
    return QGM_PAGE_NONE;
}

// Those who have not joined get the characters that are left. Someone may just have left with the same frame's
// press, so that computers have to play after all.
QGM_EMenuPage QGM_FrontEndMenuMiniGamesChar::GoOn() {
    PlayPresetSfx(QGM_SFX_SELECT);
    UpdateSwitch(false);
    SG_Player_States& states = m_frontEnd->m_playerStates;
    constexpr int kNobody = -1;
    // Two passes, because all choices must be known before the rest are filled in. With pads 0 and
    // 2 ready at 2 and 0 the first leaves 2, -1, 0, -1, and the second gives the lowest free ones,
    // 1 to pad 1 and 3 to pad 3.
    for (int pad = 0; pad < kMinigamePlayers; ++pad) {
        const Player& player = m_players[pad];
        states.isAI[pad] = player.state != READY;
        states.character[pad] = player.state == READY ? player.character : kNobody;
    }
    for (int32_t& character : states.character) {
        if (character != kNobody) continue;
        int free = 0;
        while (std::ranges::count(states.character, free)) ++free;
        character = free;
    }
    states.aiDifficulty = SG_AI_EASY;
    states.numHumans = CountInState(READY);
    return QGM_PAGE_MINIGAMES;
}

// Only two or three players can do without the computer.
void QGM_FrontEndMenuMiniGamesChar::UpdateSwitch(bool pressed) {
    const int out = CountInState(OUT);
    const bool offered = out == 1 || out == 2;
    // Fades only when the offer changes; otherwise the fade would be started anew in each frame.
    if (std::exchange(m_switchOffered, offered) != offered) Show(m_toggleAIText, offered);
    const int on = m_frontEnd->m_playerStates.aiPlayersOn;
    // With none, three or four players out the computers are forced on, whatever was chosen
    // before.
    if (!offered) {
        if (!on) SwitchComputers(1);
    } else if (pressed) {
        PlayPresetSfx(on ? QGM_SFX_BACK : QGM_SFX_SELECT);
        SwitchComputers(!on);
    }
}

void QGM_FrontEndMenuMiniGamesChar::SwitchComputers(int on) {
    m_frontEnd->m_playerStates.aiPlayersOn = on;
    // The places of players who are out show either the computer or the empty picture, so they
    // depend on this switch.
    for (Player& player : m_players) ShowPicture(player);
}

/*
 * Leads the player through a ladder of battles by steps: splash, choice of a team, then a loop of
 * waiting and fighting that ends in a medal at the top, or early when no team is chosen or a
 * battle isn't won. m_fight counts the beaten and so also points to the next enemy; it drives the
 * enemy, the arena and the noise over the beaten. A battle reports back through g_battleInfo. The
 * garage copy carries the robots' charge from one battle to the next, and the team's order and the
 * medal follow from it.
 */
#include "challengeGameState.h"

#include <algorithm>
#include <string>

#include "bMaths/random.h"
#include "core/controller.h"
#include "effects/fxManager.h"
#include "overlays/loadingScreen.h"
#include "overlays/menuLook.h"
#include "overlays/overlayManager.h"
#include "progress/battleInfo.h"
#include "progress/cardControl.h"
#include "progress/robotData.h"
#include "resources/fileResources.h"
#include "resources/packageManager.h"
#include "resources/resourceManager.h"
#include "resources/stringTable.h"
#include "sound/sfxManager.h"
#include "states/battles.h"

namespace {

constexpr int kLongestLadder = 5;
constexpr int kTop = kNoRobot;  // where a ladder is shorter
// One row a ladder. The first has three enemies, so with m_fight at 3 GetEnemy finds kTop and the
// medal follows.
constexpr int g_challengeEnemies[kChallenges][kLongestLadder] = {
    {QGM_ROBOT_STRUNN, QGM_ROBOT_MOWLET, QGM_ROBOT_OSSARY, kTop, kTop},
    {QGM_ROBOT_PIMBLY, QGM_ROBOT_WADELL, QGM_ROBOT_MRTULLY, QGM_ROBOT_GRUBBET, QGM_ROBOT_HOPLIN},
    {QGM_ROBOT_COINLEY, QGM_ROBOT_BLIGHTER, QGM_ROBOT_TEMBRY, QGM_ROBOT_ZINDLE, QGM_ROBOT_ORLICK},
    {QGM_ROBOT_HEMMET, QGM_ROBOT_PARROW, QGM_ROBOT_LINDEL, QGM_ROBOT_RIVVET, QGM_ROBOT_BRAMBLE},
    {QGM_ROBOT_DOUSEY, QGM_ROBOT_TOLVAR, QGM_ROBOT_FENNET, QGM_ROBOT_SAVORO, QGM_ROBOT_GORRAK},
    {QGM_ROBOT_CALAMOR, QGM_ROBOT_GRAPPEN, QGM_ROBOT_GIZMOTH, QGM_ROBOT_VASTOR, kTop}};
constexpr int kBossLadder = 5;

constexpr float kSplashSeconds = 4, kIgnoreSeconds = 1;

constexpr float kPortraitX = 72, kPortraitY = 104, kEnemyX = 96, kEnemyY = -100;
constexpr float kIconSize = 64;

// A medal for each robot that still stands.
constexpr struct {
    const char* text;
    const char* picture;
} kMedals[] = {{"STR_TROPHY_BRONZE", "bronze trophy.tga"},
               {"STR_TROPHY_SILVER", "silver trophy.tga"},
               {"STR_TROPHY_GOLD", "gold trophy.tga"}};
// The medal's rank less one is the index, and the rank goes up to the team's size.
static_assert(std::size(kMedals) == kTeamSize);

QGM_TextureResource* AddTexture(const std::string& file) {
    return g_resourceManager->AddMiscResource<QGM_TextureResource>(QGM_MISC_CHALLENGE, file.c_str());
}

// The robot's number indexes the names, so callers leave out kNoRobot first.
QGM_TextureOverlay* AddIcon(QGM_OverlaySet* set, float x, float y, int robot) {
    return AddPicture(set, AddTexture("roboticons\\" + std::string(g_robotNames[robot]) + "_icon.tga"),
                      {x, y, kIconSize, kIconSize});
}

}  // namespace

std::span<const QGM_StepRow<QGM_ChallengeGameState>> QGM_ChallengeGameState::Rows() {
    using C = QGM_ChallengeGameState;
    static constexpr QGM_StepRow<C> kRows[] = {{SPLASH, nullptr, &C::AwaitSplash},
                                               {TEAM, &C::ChooseTeam, &C::TakeTeam},
                                               {NEXTFIGHT, &C::PrepareFight, &C::AwaitPress},
                                               {FIGHT, &C::Fight, &C::TakeResult},
                                               {MEDAL, &C::ShowMedal, &C::AwaitEnd}};
    return kRows;
}

QGM_ChallengeGameState::QGM_ChallengeGameState(int ladder, const char* name)
    : QGM_ResourceGameState(name, QGM_STATE_CHALLENGE),
      m_ladder(ladder),
      m_garage(g_gameSave.m_garage),
      m_splash(g_resourceManager->AddResource(new QGM_SplashResource(
          PackageCRC(SplashPackageName(QGM_SPLASH_CHALLENGE)), "challenge_tournament.bmp"))) {
    m_steps.Begin(SPLASH);
}

// The record must not point to the garage that goes.
QGM_ChallengeGameState::~QGM_ChallengeGameState() { *g_battleInfo = {}; }

int QGM_ChallengeGameState::Activate() {
    const int result = QGM_ResourceGameState::Activate();
    g_packageManager->SetMiscPackagePriority(QGM_MISC_BATTLERES, QGM_PRIORITY_NEEDED);
    g_packageManager->SetMiscPackagePriority(QGM_MISC_CHALLENGE, QGM_PRIORITY_NEEDED);
    // AwaitSplash gives the splash's package up, so a later activation must not ask for it again.
    if (m_steps.GetStep() == SPLASH) {
        g_packageManager->SetSplashPackagePriority(QGM_SPLASH_CHALLENGE, QGM_PRIORITY_NEEDED);
        g_loadingScreen->HideLoading();
    }
    return result;
}

void QGM_ChallengeGameState::Draw() {
    if (m_steps.GetStep() == SPLASH) m_splash->Draw();
    QGM_ResourceGameState::Draw();
}

void QGM_ChallengeGameState::Update() {
    QGM_ResourceGameState::Update();
    // Before the pause is tested, so that the noise flickers on while paused. Without m_teamSet
    // there are no pictures yet.
    if (m_teamSet) UpdateStatic();
    if (m_paused) return;
    // The splash needs no wait here, since AwaitSplash watches the loading itself. The later steps
    // hold until the needed packages are in, as SetupOverlay takes its textures from them.
    if (m_steps.GetStep() == SPLASH || g_packageManager->FinishedLoadingNeeded()) m_steps.Update(0);
}

// ---- The steps, in order

void QGM_ChallengeGameState::AwaitSplash() {
    // Both must be over: with 2 seconds of loading the splash still stays for 4, with 10 it stays
    // for about 10.
    if (m_timer <= kSplashSeconds || g_packageManager->IsLoading()) return;
    g_packageManager->SetSplashPackagePriority(QGM_SPLASH_CHALLENGE, QGM_PRIORITY_NOTNEEDED);
    m_fxManager->StartEffect("battleswirl", nullptr, kUntilStopped, 0);
    m_steps.Begin(TEAM);
}

void QGM_ChallengeGameState::ChooseTeam() { ChooseChallengeTeam(m_garage, GetEnemy(), m_team); }

void QGM_ChallengeGameState::TakeTeam() {
    // An empty team ends the challenge. The overlay is built only now because its portraits come
    // from the team.
    if (!m_team.Count(0)) return RequestShutdown();
    SetupOverlay();
    m_steps.Begin(NEXTFIGHT);
}

int QGM_ChallengeGameState::GetEnemy() const {
    // A full ladder has no kTop in its row; after five wins the test keeps the index from running
    // past its end.
    return m_fight < kLongestLadder ? g_challengeEnemies[m_ladder][m_fight] : kTop;
}

// The bosses fight in one district after the other, from Plumbrook on.
QGM_ELevel QGM_ChallengeGameState::GetArena() const {
    // Ladder 2 stays in level 2 throughout, while the boss ladder goes from 1 in its first battle
    // to 4 in its last.
    return QGM_ELevel(m_ladder == kBossLadder ? m_fight + 1 : m_ladder);
}

// What the battle will ask for is loaded while the player looks at the ladder.
void QGM_ChallengeGameState::PrepareFight() {
    const int enemy = GetEnemy();
    // Checked first, since kTop is no robot and has no packages to prepare.
    if (enemy == kTop) return m_steps.Begin(MEDAL);
    const auto prepare = [](int robot, int variant) {
        g_packageManager->SetRobotSpeechPackagePriority(QGM_ERobot(robot), QGM_PRIORITY_HIGH);
        g_packageManager->SetRobotPackagePriority(QGM_ERobot(robot), variant, QGM_PRIORITY_HIGH);
    };
    for (int i = 0; i < kTeamSize; ++i)
        if (m_team.robots[i] != kNoRobot) prepare(m_team.robots[i], 0);
    prepare(enemy, GetEnemyVariant(enemy));
    g_packageManager->SetArenaPackagePriority(GetArena(), 0, QGM_PRIORITY_HIGH);
    SetAlpha(m_prompt, 1, 0.4f);
}

void QGM_ChallengeGameState::AwaitPress() {
    if (!IsPressed(QGM_BUTTON_A)) return;
    PlayPresetSfx(QGM_SFX_SELECT);
    SetAlpha(m_prompt, 0);
    m_steps.Begin(FIGHT);
}

void QGM_ChallengeGameState::Fight() { StartChallengeBattle(m_garage, GetEnemy(), GetArena(), m_team); }

void QGM_ChallengeGameState::TakeResult() {
    if (g_battleInfo->m_result != 1) return RequestShutdown();
    // The place is passed before it is raised: after the first win UpdateOverlay gets 0 and
    // m_fight becomes 1, from which UpdateStatic knows to cover that enemy.
    UpdateOverlay(m_fight++);
    m_steps.Begin(NEXTFIGHT);
}

bool QGM_ChallengeGameState::IsStanding(int place) const {
    // An empty place is tested first, as kNoRobot must not index the charges. The charge goes by
    // robot, not by place, so it stays right when the team is reordered.
    return m_team.robots[place] != kNoRobot && m_garage.m_charge[m_team.robots[place]] > 0;
}

void QGM_ChallengeGameState::ShowMedal() {
    // Otherwise a press left over from the battle could end the medal's display in AwaitEnd before
    // it was seen.
    g_controller[0].IgnoreButton(QGM_BUTTON_A, kIgnoreSeconds);
    // Three standing give 3 and gold. A win with none standing still gives 1, which also keeps the
    // index below from becoming -1.
    const int medal = std::max(1, int(IsStanding(0)) + int(IsStanding(1)) + int(IsStanding(2)));
    g_gameSave.m_bonus.AwardChallengeMedal(m_ladder, medal);

    const auto grow = [](QGM_Overlay* overlay) {
        overlay->SetInfo(QGM_INFO_SCALE, 0, 0, 0, 0);
        overlay->AlterTo(QGM_INFO_SCALE, 1, 1, 0, 0, 0.6f, 1.3f, 0, QGM_TASK_OVERSHOOT);
        SetAlpha(overlay, 1, 0.3f, 1.3f);
    };
    m_trophy->SetTexture(AddTexture(kMedals[medal - 1].picture), 0);
    m_medalText->SetString(g_strings->String(kMedals[medal - 1].text));
    grow(m_trophy);
    grow(m_medalText);
    SetAlpha(m_prompt, 1, 0.3f, 1.3f);
    // The versus picture lies where the trophy appears, so it begins to shrink earlier, at 0.2
    // against the trophy's 1.3.
    m_versus->AlterTo(QGM_INFO_SCALE, 0, 0, 0, 0, 0.6f, 0.2f);
    m_enemySet->AlterToIdx(QGM_INFO_POSITION, QGM_X, -512, 1.3f);
    m_enemySet->AlphaFade(0, 0.3f, 1.3f);
}

void QGM_ChallengeGameState::AwaitEnd() {
    if (!IsPressed(QGM_BUTTON_A)) return;
    PlayPresetSfx(QGM_SFX_SELECT);
    RequestShutdown();
    // Offered only with a card present or a slot in use; the medal already stands in g_gameSave by
    // now.
    if (g_cardControl->m_cardPresent || g_cardControl->m_activeSlot >= 0)
        OpenLoadSave(QGM_SAVE_GLOBAL, "Save Global Data");
}

// ---- The ladder on the screen. What is made first lies on top.

void QGM_ChallengeGameState::SetupOverlay() {
    m_teamSet = AddSet(*m_overlayManager, "Team");
    m_enemySet = AddSet(*m_overlayManager, "Enemies");
    m_beatenLight = AddTexture("challenge\\enemy_light02.tga");
    // The files run from static03 to static10, so the zero is put in only for numbers of one
    // digit.
    for (int i = 0; i < kNoises; ++i) {
        const std::string number = std::to_string(i + 3);
        m_noises[i] = AddTexture((number.size() < 2 ? "static0" : "static") + number + ".bmp");
    }
    m_prompt =
        AddText(m_teamSet, {0, -170, QGM_TEXT_COLOURBUTTONS | QGM_TEXT_SHADOW, kUnseen}, "STR_HELP_TEXT_CONTINUE");
    m_medalText = AddText(m_teamSet, {0, -120, QGM_TEXT_SHADOW, kUnseen});
    m_trophy = AddPicture(m_teamSet, nullptr, {0, -20, 96, 96, kUnseen});
    m_versus = AddPicture(m_teamSet, AddTexture("versus.tga"), {0, 6, 96, 96});
    MakeTeam();
    MakeEnemies();
}

// Above and below runs a strip whose right half mirrors the left one.
void QGM_ChallengeGameState::MakeFrame(QGM_OverlaySet* set) {
    constexpr int kPieces = 4, kFirst = 15;
    for (int i = 0; i < 2 * kPieces; ++i) {
        // Pieces 0 to 3 are the upper strip and 4 to 7 the lower. The first lies at -224 and its
        // mirror at 224, where the negative width flips it.
        const float x = 32 + 64 * float(i % kPieces);
        const float y = i < kPieces ? 208.0f : -208.0f;
        QGM_TextureResource* piece = AddTexture("battle_base" + std::to_string(kFirst + i) + ".bmp");
        AddPicture(set, piece, {x - 256, y, 64, 32});
        AddPicture(set, piece, {256 - x, y, -64, 32});
    }
}

void QGM_ChallengeGameState::MakeTeam() {
    for (int i = 0; i < kTeamSize; ++i) {
        // The portrait stays null for an empty place, so later users test for it.
        if (m_team.robots[i] == kNoRobot) continue;
        m_portraits[i] = AddIcon(m_teamSet, kPortraitX * float(i - 1), kPortraitY, m_team.robots[i]);
    }
    MakeFrame(m_teamSet);
    for (int i = 0; i < 4; ++i)
        AddPicture(m_teamSet, AddTexture("challenge\\chal_team0" + std::to_string(i + 1) + ".bmp"),
                   {128 * float(i) - 192, 88, 128, 128});
}

void QGM_ChallengeGameState::MakeEnemies() {
    QGM_TextureResource* waiting = AddTexture("challenge\\enemy_light01.tga");
    for (int i = 0; i < kFights && g_challengeEnemies[m_ladder][i] != kTop; ++i) {
        const float x = kEnemyX * float(i - 2);
        m_lights[i] = AddPicture(m_enemySet, waiting, {x, kEnemyY + 42, 16, 16});
        m_enemies[i] = AddIcon(m_enemySet, x, kEnemyY, g_challengeEnemies[m_ladder][i]);
    }
    // Two tiles a column, 128 and 32 high. They meet at -156: -92 - 64 from above, -172 + 16 from
    // below.
    for (int i = 0; i < 8; ++i)
        AddPicture(m_enemySet, AddTexture("challenge\\enemy_play0" + std::to_string(i + 1) + ".bmp"),
                   {128 * float(i / 2) - 192, i % 2 ? -172.0f : -92.0f, 128, i % 2 ? 32.0f : 128.0f});
    m_enemySet->SetInfoIdx(QGM_INFO_POSITION, QGM_X, -512);
    m_enemySet->AlterToIdx(QGM_INFO_POSITION, QGM_X, 0, 1.2f, 0, 0, QGM_TASK_EASEOUT);
}

void QGM_ChallengeGameState::UpdateOverlay(int beaten) {
    SortTeamByHealth();
    m_lights[beaten]->SetTexture(m_beatenLight, 0);
}

// So that the next battle begins with a robot that can fight.
void QGM_ChallengeGameState::SortTeamByHealth() {
    // With charges of 0, 40 and 70 the second robot goes to the front; with 0, 0 and 70 the third
    // does. If none stands, nothing is moved.
    if (IsStanding(0)) return;
    const int next = IsStanding(1) ? 1 : 2;
    if (!IsStanding(next)) return;
    std::swap(m_team.robots[0], m_team.robots[next]);
    // The portraits go along, because UpdateStatic takes the same index for robot and portrait.
    std::swap(m_portraits[0], m_portraits[next]);
    for (int i = 0; i < kTeamSize; ++i)
        if (m_portraits[i]) m_portraits[i]->SetInfoIdx(QGM_INFO_POSITION, QGM_X, kPortraitX * float(i - 1));
}

// Nothing is left of the beaten but noise.
void QGM_ChallengeGameState::UpdateStatic() {
    for (int i = 0; i < kTeamSize; ++i)
        if (m_portraits[i] && !IsStanding(i)) ShowNoise(m_portraits[i]);
    for (int i = 0; i < m_fight; ++i) ShowNoise(m_enemies[i]);
}

void QGM_ChallengeGameState::ShowNoise(QGM_TextureOverlay* picture) {
    picture->SetTexture(m_noises[bmRand() % kNoises], 0);
    // A negative scale mirrors the picture, so eight noises in four positions give 32 looks.
    const float x = bmRand() & 1 ? 1.0f : -1.0f, y = bmRand() & 1 ? 1.0f : -1.0f;
    picture->SetInfo(QGM_INFO_SCALE, x, y, 0, 0);
}

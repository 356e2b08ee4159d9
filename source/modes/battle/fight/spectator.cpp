/*
 * An event of the battle becomes at most one spoken line and one gesture. ReactToEvent drops the
 * event while a commentator of either side still speaks; otherwise Choose looks at the teams, the
 * wheel and the last damage and returns a Remark, a row of the line table with a reaction.
 * GetStringCRC turns the row and a running counter into a sound, Speak plays it, and PlayReaction
 * starts the actor's animation. The actor appears only with the next Update. Many choices lean on
 * the order of the robot enum and on runs of neighbouring rows in the table.
 */
#include "fight/spectator.h"

#include <algorithm>

#include "bMaths/random.h"
#include "fight/battle.h"
#include "fight/spectatorLines.h"
#include "fight/wheel.h"
#include "progress/battleInfo.h"
#include "resources/packageManager.h"
#include "resources/resourceManager.h"
#include "sound/speechManager.h"

// Both arrays are indexed by QGM_ESpectatorReaction and sized by QGM_REACTION_NONE, so that value
// has to stay last in the enum and is no index itself. A reaction needs a name in at least one of
// the arrays, as PlayReaction falls back on the breath when the move is "".
struct QGM_Commentator {
    int character;  // of the team
    const char* model;
    QGM_ECharacter package;
    const char* lipSync;
    const char* reactions[QGM_REACTION_NONE];
    const char* breaths[QGM_REACTION_NONE];  // what follows; "": the pose stays
};

namespace {

// The order has to be that of QGM_ECommentator: ReactToEvent takes an entry's index as the column
// of the line table, and IsVossa finds hers by that enum. The assertion below checks only the
// count.
constexpr QGM_Commentator kCommentators[] = {
    {QGM_PLAYER_HALDEN,
     "halden.obe",
     QGM_CHAR_HALDEN,
     "halden_normal",
     {"battleunhappy", "battledisappointed", "battleconcerned", "battlepleased", "battlehappy", "battleveryhappy"},
     {"", "", "", "", "breathe", ""}},
    {QGM_PLAYER_LORNA,
     "lorna.obe",
     QGM_CHAR_LORNA,
     "lorna_normal",
     {"battleunhappy", "battledisappointed", "battleconcerned", "battlepleased", "battlehappy", "battleveryhappy"},
     {"", "", "", "", "", ""}},
    {QGM_PLAYER_VOSSA,
     "vossa.obe",
     QGM_CHAR_VOSSA,
     "vossa_normal",
     {"", "", "battleconcerned", "", "battlehappy", "battleveryhappy"},
     {"battleunhappy", "battledisappointed", "", "battlepleased", "", ""}}};
static_assert(std::size(kCommentators) == QGM_COMMENTATOR_COUNT);

constexpr float kPlaceX = -1000, kPlaceZ = 1300;
constexpr int kShadowSize = 128;
// In points of health, not a share: a robot with 1 to 10 left is nearly down, one with 11 isn't.
constexpr int kNearlyDown = 10;

// A higher argument makes true rarer: 0.7 needs a draw of at least 22937 out of 32767. Behind an
// && the generator is drawn from only if the tests before it hold.
bool Chance(float above) { return float(bmRand()) / 32767 > above; }

bool IsShape(int robot) { return robot <= QGM_ROBOT_GARNOPLUS; }

// The robot on the field, which can differ from Selected(), the one of the coming round. m_current
// starts at -1, so a robot must have taken the field before this is called.
int InPlay(const QGM_BattleTeam& team) { return team.m_robots[size_t(team.m_current)].robot; }

// Which line of a run belongs to a robot that Vossa sends; -1 for others.
int FindBoss(const QGM_BattleTeam& team) {
    // The index is added to the first row of a run, so this order and that of the boss rows for
    // intro, hits and loss must change together. QGM_ROBOT_GIZMOTH gives 2, the third row of a
    // run.
    constexpr int kBosses[] = {QGM_ROBOT_CALAMOR, QGM_ROBOT_GRAPPEN, QGM_ROBOT_GIZMOTH, QGM_ROBOT_VASTOR,
                               QGM_ROBOT_DARNO};
    const auto boss = std::ranges::find(kBosses, InPlay(team));
    return boss != std::end(kBosses) ? int(boss - kBosses) : -1;
}

}  // namespace

QGM_BattleSpectator::QGM_BattleSpectator(QGM_Battle* battle, int side, int character)
    : m_battle(battle), m_side(side), m_counter(bmRand()) {
    // A character without an entry leaves m_person and m_actor NULL; the other methods take that
    // as a commentator who stays silent.
    const auto person = std::ranges::find(kCommentators, character, &QGM_Commentator::character);
    m_person = person != std::end(kCommentators) ? &*person : nullptr;
    if (!m_person) return;
    m_actor = g_resourceManager->AddResource(
        new QGM_ActorResource(PackageCRC(CharPackageName(m_person->package)), m_person->model, "breathe",
                              QGM_ACTOR_ANIMATED | QGM_ACTOR_UPDATED | QGM_ACTOR_LIT));
    m_actor->SetupShadow(kShadowSize, kShadowSize);
    // Both positions get the same place, so the actor has no way to go at the start. Side 0 stands
    // at z 1300 and side 1 at -1300, across the middle from each other.
    for (float* position : {m_actor->m_position, m_actor->m_nextPosition}) {
        position[0] = kPlaceX;
        position[2] = side == 0 ? kPlaceZ : -kPlaceZ;
    }
    constexpr float kMiddle[4] = {0, 0, 0, 1};
    m_actor->YRotateToFace(kMiddle);
}

QGM_BattleSpectator::~QGM_BattleSpectator() {
    if (m_actor) g_resourceManager->RemoveResource(m_actor);
}

void QGM_BattleSpectator::SetPackagePriorities() {
    if (m_person && g_battleInfo->m_spectators)
        g_packageManager->SetCharPackagePriority(m_person->package, QGM_PRIORITY_NEEDED);
}

void QGM_BattleSpectator::Update() {
    // Needs no test of m_actor: only PlayReaction sets the request, and ReactToEvent gets there
    // only with a person, who has an actor.
    if (m_showRequested) m_actor->ShowMe();
    m_showRequested = false;
}

void QGM_BattleSpectator::Hide() {
    if (m_actor) m_actor->HideMe();
    // Without this a reaction begun just before would bring the actor back at the next Update.
    m_showRequested = false;
}

int QGM_BattleSpectator::HasFinishedSpeaking() {
    // The stream is forgotten once it has ended, so it isn't asked about again. Someone who hasn't
    // spoken yet counts as finished.
    if (m_speech && g_speechManager->HasSpeechFinished(m_speech)) m_speech = nullptr;
    return !m_speech;
}

// ---- Reactions

int QGM_BattleSpectator::ReactToEvent(QGM_ESpectatorEventType event) {
    if (!m_person || !g_battleInfo->m_spectators) return 0;
    // Asks both sides, this one included. It comes before Choose, because Choose can draw random
    // numbers and set m_wasHit, which a dropped event must not do.
    for (auto& spectator : m_battle->m_spectators)
        if (spectator && !spectator->HasFinishedSpeaking()) return 0;

    const auto [row, reaction] = Choose(event);
    const auto commentator = QGM_ECommentator(m_person - kCommentators);
    // There are two ways to silence: a negative row from an empty Remark, and an empty cell in
    // this commentator's column. Neither moves the counter on.
    const NameCRC line = row < 0 ? NameCRC{} : GetStringCRC(row, commentator, m_counter);
    if (line == NameCRC{}) return 0;
    ++m_counter;
    Speak(line, reaction);
    // 0 doesn't mean silence: the line is already playing, but has no gesture or the actor isn't
    // loaded yet.
    return PlayReaction(reaction);
}

void QGM_BattleSpectator::Speak(NameCRC line, QGM_ESpectatorReaction reaction) {
    m_speech = reaction == QGM_REACTION_NONE
                   ? g_speechManager->PlaySpeech(line)
                   : g_speechManager->PlaySpeechAndLipSync(line, m_actor, bkStringCRC(m_person->lipSync));
}

int QGM_BattleSpectator::PlayReaction(QGM_ESpectatorReaction reaction) {
    // QGM_REACTION_NONE has to be caught first, as it would index past the end of both arrays.
    if (reaction == QGM_REACTION_NONE || !m_actor->m_loaded) return 0;
    const char *move = m_person->reactions[reaction], *breath = m_person->breaths[reaction];
    m_showRequested = true;
    m_actor->FlushAnims(0);
    m_actor->PlayAnim(*move ? move : breath, 0, 0, 1);
    // What follows the move must be set anew for every reaction, or the breath of an earlier one
    // would come after this. Halden's happy move goes over into "breathe"; Vossa's unhappy pose is
    // both the move and what follows.
    if (*breath)
        m_actor->SetDefaultAnim(breath, 0, 0);
    else
        m_actor->ClearDefaultAnim();
    return 1;
}

// ---- What to say

QGM_BattleSpectator::Remark QGM_BattleSpectator::Choose(QGM_ESpectatorEventType event) {
    switch (event) {
        case QGM_SPECTATOR_INTRO: return ReactToIntro();
        case QGM_SPECTATOR_WHEELSTOP: return ReactToWheelStop();
        case QGM_SPECTATOR_CARDPLAYED: return {QGM_LINE_CARD_PLAYED};
        case QGM_SPECTATOR_CARDGAINED: return {QGM_LINE_CARD_GAINED};
        case QGM_SPECTATOR_ATTACKRESULT:
            return m_battle->m_attacker == m_side ? ReactToGoodResults() : ReactToBadResults();
        case QGM_SPECTATOR_WIN: return ReactToWin();
        default: return ReactToLoss();
    }
}

bool QGM_BattleSpectator::IsVossa() const { return m_person == &kCommentators[QGM_COMMENTATOR_VOSSA]; }

bool QGM_BattleSpectator::IsWithVossa() const {
    const auto& other = m_battle->m_spectators[1 - m_side];
    return other && other->m_person && other->IsVossa();
}

QGM_BattleSpectator::Remark QGM_BattleSpectator::ReactToIntro() const {
    const QGM_BattleTeam& own = m_battle->m_teams[m_side];
    // A Remark with only a row keeps QGM_REACTION_NONE, so the intro is heard without a gesture.
    if (IsVossa()) return {FindBoss(own) < 0 ? QGM_LINE_INTRO : QGM_LINE_INTRO_BOSSES + FindBoss(own)};
    const bool isShape = IsShape(own.Selected().robot);
    if (IsWithVossa()) return {isShape ? QGM_LINE_INTRO_VOSSA_SHAPE : QGM_LINE_INTRO_VOSSA};
    return {isShape ? QGM_LINE_INTRO_SHAPE : QGM_LINE_INTRO};
}

QGM_BattleSpectator::Remark QGM_BattleSpectator::ReactToWheelStop() const {
    const bool led = m_battle->m_previousAttacker == m_side, won = m_battle->m_attacker == m_side;
    const bool withVossa = IsWithVossa();
    if (led && won) return {withVossa ? QGM_LINE_WHEEL_KEPT_VOSSA : QGM_LINE_WHEEL_KEPT};
    if (!led && !won) return {withVossa ? QGM_LINE_WHEEL_MISSED_VOSSA : QGM_LINE_WHEEL_MISSED};
    if (!withVossa) return {led ? QGM_LINE_WHEEL_LOST : QGM_LINE_WHEEL_WON};
    // Drawn only when the lead has changed hands and Vossa is on the other side. Either way the
    // line is played from here, without lip sync.
    const bool sheSpeaks = Chance(0.5f);
    if (led) return {sheSpeaks ? QGM_LINE_WHEEL_LOST_VOSSASPEAKS : QGM_LINE_WHEEL_LOST_VOSSA};
    return {sheSpeaks ? QGM_LINE_WHEEL_WON_VOSSASPEAKS : QGM_LINE_WHEEL_WON_VOSSA};
}

QGM_BattleSpectator::Remark QGM_BattleSpectator::ReactToGoodResults() const {
    const QGM_BattleTeam &own = m_battle->m_teams[m_side], &other = m_battle->m_teams[1 - m_side];
    const int enemy = other.Selected().robot, health = other.Selected().health;
    // Silent at the last robot's fall, which leaves the commentators free for the win or the loss.
    if (other.IsEverybodyDeadYet()) return {};
    if (health <= 0) {
        if (IsVossa() && IsShape(enemy)) return {QGM_LINE_DOWN_SHAPE, QGM_REACTION_HAPPY};
        if (!IsVossa() && enemy >= QGM_ROBOT_CALAMOR)
            return {QGM_LINE_DOWN_BOSS + g_robotData->GetType(enemy), QGM_REACTION_HAPPY};
        // Empty places count as dead, so 2 can also mean one fallen robot beside one empty place.
        return {other.HowManyRobotsAreDead() == 2 ? QGM_LINE_DOWN_SECOND : QGM_LINE_DOWN, QGM_REACTION_HAPPY};
    }
    if (health <= kNearlyDown) {
        // The last test that holds wins: Vossa's QGM_ROBOT_DARNO against a shape gives the shape's
        // line, not his own.
        int line = QGM_LINE_HURT;
        if (!IsVossa() && enemy == QGM_ROBOT_DARNO) line = QGM_LINE_HURT_DARNO;
        if (IsVossa() && own.Selected().robot == QGM_ROBOT_DARNO) line = QGM_LINE_HURT_BYDARNO;
        if (IsVossa() && IsShape(enemy)) line = QGM_LINE_HURT_SHAPE;
        return {line, QGM_REACTION_HAPPY};
    }
    const int type = g_robotData->GetType(own.Selected().robot), flags = m_battle->m_damageFlags;
    // The rows of a run follow the type numbers of the attacking robot. If the draw fails, the hit
    // is treated as an ordinary one further down, so about half of the strong hits are named as
    // such.
    if (flags & QGM_DAMAGE_STRONGTYPE && Chance(0.5f)) return {QGM_LINE_STRONG + type, QGM_REACTION_PLEASED};
    if (flags & QGM_DAMAGE_WEAKTYPE && Chance(0.5f)) return {QGM_LINE_WEAK + type, QGM_REACTION_CONCERNED};
    return ReactToHit();
}

// One of several in a row.
QGM_BattleSpectator::Remark QGM_BattleSpectator::ReactToHit() const {
    const QGM_BattleTeam& own = m_battle->m_teams[m_side];
    constexpr int kWeakestAttack = 3;
    if (own.m_lastAttack == kWeakestAttack) return {};
    // Without a wheel a hit counts as the first. Streaks above 4 are cut to 4, so a sixth win in a
    // row still takes the default.
    switch (m_battle->m_wheel ? std::min(m_battle->m_wheel->m_streak, 4) : 1) {
        case 0: return {};
        case 1:
            if (IsVossa() && FindBoss(own) >= 0) return {QGM_LINE_HIT_BOSSES + FindBoss(own), QGM_REACTION_PLEASED};
            if (!IsVossa() && IsShape(own.Selected().robot)) return {QGM_LINE_HIT_SHAPE, QGM_REACTION_PLEASED};
            return {QGM_LINE_HIT1, QGM_REACTION_PLEASED};
        case 2:
            if (IsVossa() && own.Selected().robot >= QGM_ROBOT_CALAMOR)
                return {QGM_LINE_HIT2_BOSS, QGM_REACTION_HAPPY};
            return {QGM_LINE_HIT2, QGM_REACTION_HAPPY};
        case 3: return {QGM_LINE_HIT3, QGM_REACTION_VERYHAPPY};
        default: return {QGM_LINE_HIT4, QGM_REACTION_VERYHAPPY};
    }
}

QGM_BattleSpectator::Remark QGM_BattleSpectator::ReactToBadResults() {
    const QGM_BattleTeam& own = m_battle->m_teams[m_side];
    const int health = own.Selected().health;
    // The old value is read before it is set below, so the first hit gets another line than later
    // ones. It is set even if this hit ends in silence or a different remark, and isn't cleared
    // again.
    const bool isShape = IsShape(own.Selected().robot), again = m_wasHit;
    m_wasHit = true;
    if (own.IsEverybodyDeadYet()) return {};
    if (health <= 0) return {isShape ? QGM_LINE_OWN_DOWN_SHAPE : QGM_LINE_OWN_DOWN, QGM_REACTION_DISAPPOINTED};
    if (health <= kNearlyDown)
        return {isShape ? QGM_LINE_OWN_HURT_SHAPE : QGM_LINE_OWN_HURT, QGM_REACTION_CONCERNED};
    // Vossa mocks about three in ten of the hits below 10 that leave her robot more than
    // kNearlyDown.
    if (IsVossa() && m_battle->m_damage < 10 && Chance(0.7f))
        return {QGM_LINE_OWN_HIT_WEAKLY, QGM_REACTION_PLEASED};
    return {again ? QGM_LINE_OWN_HIT_AGAIN : QGM_LINE_OWN_HIT, QGM_REACTION_CONCERNED};
}

QGM_BattleSpectator::Remark QGM_BattleSpectator::ReactToWin() const {
    const QGM_BattleTeam& own = m_battle->m_teams[m_side];
    const int robot = own.Selected().robot;
    if (IsVossa()) {
        if (InPlay(own) == QGM_ROBOT_VASTOR) return {QGM_LINE_WIN_VASTOR, QGM_REACTION_VERYHAPPY};
        if (robot == QGM_ROBOT_DARNO) return {QGM_LINE_WIN_DARNO, QGM_REACTION_VERYHAPPY};
        return {InPlay(own) < QGM_ROBOT_CALAMOR ? QGM_LINE_WIN : QGM_LINE_WIN_BOSS, QGM_REACTION_VERYHAPPY};
    }
    // The same row serves both sides through its columns: Vossa is very happy to win with this
    // robot, while the others are concerned though they have just beaten it.
    if (m_battle->m_teams[1 - m_side].Selected().robot == QGM_ROBOT_DARNO)
        return {QGM_LINE_WIN_DARNO, QGM_REACTION_CONCERNED};
    return {IsShape(robot) ? QGM_LINE_WIN_SHAPE : QGM_LINE_WIN, QGM_REACTION_VERYHAPPY};
}

QGM_BattleSpectator::Remark QGM_BattleSpectator::ReactToLoss() const {
    // Only Vossa has rows for single bosses; the others get the common line whichever robot they
    // lose with.
    const int boss = IsVossa() ? FindBoss(m_battle->m_teams[m_side]) : -1;
    return {boss < 0 ? QGM_LINE_LOSS : QGM_LINE_LOSS_BOSSES + boss, QGM_REACTION_UNHAPPY};
}

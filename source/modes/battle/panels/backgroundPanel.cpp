/*
 * Builds one shutter of the battle screen from pictures and runs it through a table of timed
 * steps. SetState starts one of two chains: closing slides the shutter in, shows the locks and
 * stretches the help display; opening takes these back in reverse order. A step's begin method
 * starts the movements, and Continue passes on once its time is up, so the chains advance only
 * through Update. Both sides share this code, but locks, bars and help texts exist on side 0
 * alone, and m_side guards the ways to them. Sounds are gathered as bits and played at the end of
 * Update.
 */
#include "panels/backgroundPanel.h"

#include "effects/light.h"
#include "overlays/actorOverlay.h"
#include "overlays/overlayManager.h"
#include "panels/battleTextures.h"
#include "panels/panelLook.h"
#include "resources/actorResource.h"
#include "resources/resourceManager.h"
#include "resources/stringTable.h"
#include "sound/sfxManager.h"

namespace {

constexpr float kLeft = -256;
// Index 0 is the upper shutter, 1 the lower one, and y grows upwards. On side 0 the frame reaches
// from 224 down to 32 and the joint from 32 to 0; on side 1 the joint reaches from 0 to -32 and
// the frame on to -224. So the two meet at y 0.
constexpr float kTop[2] = {224, -32}, kJointTop[2] = {32, 0};
constexpr float kOutside[2] = {240, -240};  // where a shutter waits
constexpr float kSlideSeconds = 0.2f;

// The shutter's frame, from its top-left corner.
constexpr struct {
    float x, y, size;
    int textures[2];  // from QGM_BT_SHUTTERS on
} kFrame[] = {{0, 0, 64, {0, 22}},      {0, 64, 64, {37, 27}},    {0, 128, 64, {6, 29}},
              {64, 0, 128, {1, 23}},    {192, 0, 128, {2, 24}},   {320, 0, 128, {3, 25}},
              {64, 128, 64, {7, 30}},   {128, 128, 64, {8, 31}},  {192, 128, 64, {9, 32}},
              {256, 128, 64, {10, 33}}, {320, 128, 64, {11, 34}}, {384, 128, 64, {12, 35}},
              {448, 128, 64, {13, 36}}, {448, 0, 64, {4, 26}},    {448, 64, 64, {5, 28}}};
constexpr int kJointPieces = 4;  // from either end to the middle
constexpr float kJointPiece = 64, kJointHeight = 32;

// The doors begin at x -136, -8 and 120. On side 0 the upper part reaches from 200 down to 72 and
// the lower one from 72 to 40.
constexpr float kDoorX = -136, kDoorWidth = 128, kDoorTop[2] = {200, -48}, kUpperPart = 128, kLowerPart = 32;
constexpr float kDoorWay = 192;

constexpr float kLockPlaces[] = {-168, 0, 168};
constexpr float kLockSize = 400, kLockDistance = 2200;

constexpr float kBarPlaces[2] = {-13, 13}, kBarY = 23, kBarEnd = 16, kBarMiddle = 110, kBarHeight = 64;
constexpr float kHelpPlaces[2] = {-72, 72}, kHelpY = -9, kHelpWidth = 112;
constexpr float kHelpFade = 0.5f, kHelpTurn = 4.5f;

// In the order of the enum Sound: Update takes the number of a bit in m_sounds as the index here.
constexpr const char* kSounds[] = {"metalshutterup.wav",
                                   "metalshutterdown.wav",
                                   "screenslide.wav",
                                   "lockengage.wav",
                                   "lockdisengage.wav",
                                   "centraldisplayengage.wav",
                                   "centraldisplaydisengage.wav"};

}  // namespace

std::span<const QGM_StepRow<QGM_BattleDisplayBackgroundPanel>> QGM_BattleDisplayBackgroundPanel::States() {
    using P = QGM_BattleDisplayBackgroundPanel;
    // A row holds a step, the method that begins it and, where the step ends by itself, the one
    // that waits. ExtendBars and Open have no such method, so the panel rests there until SetState
    // is called. The rows are static because the returned span points at them. From Close to the
    // bars it takes about 0.5 + 0.7 = 1.2 seconds.
    static constexpr QGM_StepRow<P> kRows[] = {
        {QGM_BACKGROUND_CLOSE, &P::Close, &P::Continue<QGM_BACKGROUND_CLOSELOCKS, 500>},
        {QGM_BACKGROUND_CLOSELOCKS, &P::CloseLocks, &P::Continue<QGM_BACKGROUND_EXTENDBARS, 700>},
        {QGM_BACKGROUND_EXTENDBARS, &P::ExtendBars},
        {QGM_BACKGROUND_RETRACTBARS, &P::RetractBars, &P::Continue<QGM_BACKGROUND_OPENLOCKS, 900>},
        {QGM_BACKGROUND_OPENLOCKS, &P::OpenLocks, &P::Continue<QGM_BACKGROUND_OPEN, 1000>},
        {QGM_BACKGROUND_OPEN, &P::Open}};
    return kRows;
}

template <QGM_EBackgroundState state, int milliseconds>
void QGM_BattleDisplayBackgroundPanel::Continue() {
    // The time must outlast what the step has begun, or the next step cuts into it: RetractBars
    // needs 0.4 + 0.2 seconds and gets 0.9.
    if (m_states.GetTime() * 1000 > milliseconds) SetState(state);
}

// ---- Construction

QGM_BattleDisplayBackgroundPanel::QGM_BattleDisplayBackgroundPanel(int side, QGM_OverlayManager* manager,
                                                                   const QGM_BattleTextures& textures)
    : m_side(side), m_manager(manager) {
    // On the lower shutter these pointers stay null, so a method that uses them has to ask for
    // m_side first.
    if (side == 0) {
        MakeLocks();
        for (int bar : {0, 1}) MakeBar(bar, textures);
    }
    MakeShutter(textures);
    for (int door = 0; door < kDoors; ++door) MakeDoor(door, textures);
}

void QGM_BattleDisplayBackgroundPanel::MakeShutter(const QGM_BattleTextures& textures) {
    m_shutter = AddHiddenSet(*m_manager, "Background Panel");
    // The set's position is added to that of its pieces: 240 lifts the lower edge of the upper
    // shutter from 0 to 240, beyond the 224 of its closed upper edge.
    m_shutter->SetInfoIdx(QGM_INFO_POSITION, QGM_Y, kOutside[m_side]);
    for (const auto& piece : kFrame)
        AddPicture(m_shutter, textures,
                   {kLeft + piece.x, kTop[m_side] - piece.y, piece.size, piece.size,
                    QGM_BT_SHUTTERS + piece.textures[m_side]});
    for (int i = 0; i < kJointPieces; ++i) {
        const int texture = QGM_BT_BANNER + i + (m_side == 0 ? kJointPieces : 0);
        const float x = kLeft + float(i) * kJointPiece;
        AddPicture(m_shutter, textures, {x, kJointTop[m_side], kJointPiece, kJointHeight, texture});
        // The negative width turns the picture round: for i = 0 the pair covers -256 to -192 and
        // 256 back to 192, and for i = 3 both end at 0.
        AddPicture(m_shutter, textures, {-x, kJointTop[m_side], -kJointPiece, kJointHeight, texture});  // mirrored
    }
}

void QGM_BattleDisplayBackgroundPanel::MakeDoor(int door, const QGM_BattleTextures& textures) {
    // Each door has its own set, so that it can move while the shutter stays.
    QGM_OverlaySet* set = AddHiddenSet(*m_manager, "BackPanel");
    set->SetInfoIdx(QGM_INFO_POSITION, QGM_Y, kOutside[m_side]);
    m_doors[door].set = set;

    const float x = kDoorX + float(door) * kDoorWidth, upper = kDoorTop[m_side], lower = upper - kUpperPart;
    // Two pictures a door, side 0's doors first: door 1 of side 1 gets QGM_BT_DOORS + 2 * (3 + 1),
    // that is + 8, and + 9 for its lower part.
    const int cover = QGM_BT_DOORS + 2 * (kDoors * m_side + door);
    // What is added first lies on top, so the shadows have to come before the covers.
    m_doors[door].shadows[0] =
        AddPicture(set, textures, {x, upper, kDoorWidth, kUpperPart, QGM_BT_DOORSHADOW, kUnseen});
    m_doors[door].shadows[1] =
        AddPicture(set, textures, {x, lower, kDoorWidth, kLowerPart, QGM_BT_DOORSHADOW + 1, kUnseen});
    AddPicture(set, textures, {x, upper, kDoorWidth, kUpperPart, cover});
    AddPicture(set, textures, {x, lower, kDoorWidth, kLowerPart, cover + 1});
}

void QGM_BattleDisplayBackgroundPanel::MakeLocks() {
    // One actor serves all three overlays, so a single PlayAnim moves the three locks together.
    m_lock = g_resourceManager->AddMiscResource<QGM_ActorResource>(QGM_MISC_BATTLERES, "lock.obe", nullptr,
                                                                   QGM_ACTOR_ANIMATED | QGM_ACTOR_UPDATED);
    m_lockSet = AddHiddenSet(*m_manager, "Lock");
    for (const float x : kLockPlaces) {
        constexpr float kPivot[4] = {0, 0, 0, 1}, kAmbient[4] = {76, 82, 82, 1},
                        kLight[4] = {0, 0.4472f, -0.8944f, 0};
        auto* overlay = m_lockSet->AddOverlay(new QGM_ActorOverlay(
            x, 0, kLockSize, kLockSize, m_lock, kPivot, kLockDistance, 1, 1, 1, 1, QGM_STYLE_BLENDED, 0));
        overlay->SetupAmbientLight(kAmbient, 1);
        auto* light = new QGM_LightSource(0);
        light->SetAsDirectional(kLight);
        light->SetColour(50, 70, 90);
        overlay->SetupLight(light, 1);
    }
}

// Half of the display, which grows out of the lock in the middle.
void QGM_BattleDisplayBackgroundPanel::MakeBar(int bar, const QGM_BattleTextures& textures) {
    QGM_OverlaySet* set = AddHiddenSet(*m_manager, bar == 0 ? "bar1" : "bar2");
    set->SetInfo(QGM_INFO_POSITION, kBarPlaces[bar], 0, 0, 0);
    set->SetInfo(QGM_INFO_SCALE, 0, 1, 0, 0);
    m_bars[bar] = set;
    const QGM_TextRow line = {kHelpPlaces[bar], kHelpY, QGM_TEXT_UPPER | QGM_TEXT_COLOURBUTTONS | QGM_TEXT_SHADOW,
                              kUnseen};
    m_help[bar] = AddText(set, line);
    // This text shares its place with the right help line, and ShowTypeHelp fades between them.
    // Its string stays the same, so fitting it once is enough.
    if (bar == 1) {
        m_typeHelp = AddText(set, line, "STR_TYPEHELP");
        m_typeHelp->FitInto(kHelpWidth);
    }
    // A bar is 2 * 16 + 110 = 142 wide. Bar 0 reaches from -142 to 0 and bar 1 from 0 to 142, so
    // the inner end lies at the set's origin and scaling from 0 makes the bar grow outwards.
    const float left = bar == 0 ? -2 * kBarEnd - kBarMiddle : 0;
    AddPicture(set, textures, {left, kBarY, kBarEnd, kBarHeight, QGM_BT_SELECTDISPLAY});
    AddPicture(set, textures, {left + kBarEnd, kBarY, kBarMiddle, kBarHeight, QGM_BT_SELECTDISPLAY + 1});
    AddPicture(set, textures, {left + 2 * kBarEnd + kBarMiddle, kBarY, -kBarEnd, kBarHeight, QGM_BT_SELECTDISPLAY});
}

// ---- Its states

void QGM_BattleDisplayBackgroundPanel::Update(float seconds) {
    m_states.Update(seconds);
    if (m_takesTurns && m_states.GetStep() == QGM_BACKGROUND_EXTENDBARS) TakeTurns(seconds);
    // Comes after the steps, so that a step begun in this update is heard at once. Several
    // requests for the same sound, such as three doors opening together, set one bit and play it
    // once.
    for (size_t i = 0; i < std::size(kSounds); ++i) {
        if (m_sounds & 1u << i) PlaySfx(kSounds[i]);
    }
    m_sounds = 0;
}

void QGM_BattleDisplayBackgroundPanel::Slide(float y, float alpha) {
    const auto slide = [&](QGM_OverlaySet* set) {
        set->AlterToIdx(QGM_INFO_POSITION, QGM_Y, y, kSlideSeconds);
        // On the way in the set is visible at once; on the way out it fades only after the slide,
        // or the movement would not be seen.
        set->AlphaFade(alpha, 0, alpha > 0 ? 0 : kSlideSeconds);
    };
    slide(m_shutter);
    for (const Door& door : m_doors) slide(door.set);
}

// Both close together: one is heard.
void QGM_BattleDisplayBackgroundPanel::Close() {
    Slide(0, 1);
    if (m_side != 0) return;
    m_lockSet->SetVisible(0);
    // Set without a transition, since closing can start while the bars are still extended.
    for (QGM_OverlaySet* bar : m_bars) bar->SetInfo(QGM_INFO_SCALE, 0, 1, 0, 0);
    Request(SLIDE);
}

void QGM_BattleDisplayBackgroundPanel::CloseLocks() {
    if (m_side != 0) return;
    m_lock->FlushAnims(0);
    m_lock->PlayAnim("default", 0, 0, 1);
    m_lockSet->SetVisible(1);
    Request(LOCK);
}

void QGM_BattleDisplayBackgroundPanel::ExtendBars() {
    if (m_side != 0) return;
    for (QGM_OverlaySet* bar : m_bars) {
        bar->SetVisible(1);
        bar->AlterTo(QGM_INFO_SCALE, 1, 1, 0, 0, kSlideSeconds);
    }
    for (QGM_StringOverlay* help : m_help) SetAlpha(help, 1, 0.5f, 0.3f);
    Request(EXTEND);
}

void QGM_BattleDisplayBackgroundPanel::RetractBars() {
    if (m_side != 0) return;
    // The texts fade within 0.3 seconds and the bars shrink from 0.4 to 0.6, so no text is left
    // hanging outside its bar.
    for (QGM_OverlaySet* bar : m_bars) bar->AlterTo(QGM_INFO_SCALE, 0, 1, 0, 0, kSlideSeconds, 0.4f);
    for (QGM_StringOverlay* help : {m_help[0], m_help[1], m_typeHelp}) SetAlpha(help, 0, 0.3f);
    // The next ExtendBars shows the plain right line, so the turns must start from there with a
    // full period.
    m_isTypeHelp = false;
    m_turnSeconds = 0;
    Request(RETRACT);
}

void QGM_BattleDisplayBackgroundPanel::OpenLocks() {
    if (m_side != 0) return;
    m_lock->FlushAnims(0);
    m_lock->PlayAnim("open", 0, 0, 1);
    Request(UNLOCK);
}

void QGM_BattleDisplayBackgroundPanel::Open() {
    Slide(kOutside[m_side], 0);
    if (m_side != 0) return;
    // Slide moves only the shutter and its doors; the locks would stay behind in the middle.
    m_lockSet->SetVisible(0);
    Request(SLIDE);
}

void QGM_BattleDisplayBackgroundPanel::SetHelp(const char* left, const char* right) {
    if (m_side != 0) return;
    m_help[0]->SetString(left ? g_strings->String(left) : nullptr);
    m_help[1]->SetString(right ? g_strings->String(right) : nullptr);
    // The fit depends on the text, so it has to follow SetString.
    for (QGM_StringOverlay* help : m_help) help->FitInto(kHelpWidth);
}

void QGM_BattleDisplayBackgroundPanel::ToggleFadeHelp(int on) {
    m_takesTurns = on && m_side == 0;
    // Brings the right line back if the other text stands in its place; otherwise nothing needs to
    // fade.
    if (!on && m_isTypeHelp) ShowTypeHelp(false);
}

void QGM_BattleDisplayBackgroundPanel::TakeTurns(float seconds) {
    m_turnSeconds += seconds;
    // ShowTypeHelp also sets the clock back to 0, so each text gets its own 4.5 seconds.
    if (m_turnSeconds > kHelpTurn) ShowTypeHelp(!m_isTypeHelp);
}

void QGM_BattleDisplayBackgroundPanel::ShowTypeHelp(bool on) {
    m_isTypeHelp = on;
    m_turnSeconds = 0;
    SetAlpha(m_help[1], !on, kHelpFade);
    SetAlpha(m_typeHelp, on, kHelpFade);
}

// ---- Doors

void QGM_BattleDisplayBackgroundPanel::OpenDoor(int index) {
    Door& door = m_doors[index];
    // A repeated call must neither restart the movement nor request the sound again.
    if (door.isOpen) return;
    door.isOpen = true;
    // The shadows come first, within 0.05 seconds; the door moves from 0.15 to 0.25 and fades from
    // 0.4 on.
    door.set->AlterToIdx(QGM_INFO_POSITION, QGM_Y, kDoorWay, 0.1f, 0.15f);
    door.set->AlphaFade(0, 0.1f, 0.4f);
    for (QGM_TextureOverlay* shadow : door.shadows) SetAlpha(shadow, 1, 0.05f);
    Request(DOORUP);
}

void QGM_BattleDisplayBackgroundPanel::CloseDoor(int index) {
    Door& door = m_doors[index];
    if (!door.isOpen) return;
    door.isOpen = false;
    // Visible again before it moves, so that the door is seen coming back; the shadows wait until
    // it has arrived.
    door.set->AlphaFade(1, 0, 0);
    door.set->AlterToIdx(QGM_INFO_POSITION, QGM_Y, 0, 0.1f);
    for (QGM_TextureOverlay* shadow : door.shadows) SetAlpha(shadow, 0, 0.05f, 0.2f);
    Request(DOORDOWN);
}

/*
 * Runs two pages in one state, the menu and the page that moves the picture; m_adjusting says
 * which of them gets the buttons. Volumes and rumble are written straight into
 * g_gameSave.m_options. The picture's offset is kept in m_offsetX and m_offsetY and shown at once,
 * but reaches the options only when A accepts it; ResetPicture copies the other way. Both pages
 * report to m_changed, which Leave reads to decide whether to open saving.
 */
#include "optionsGameState.h"

#include <algorithm>
#include <cstdlib>

#include "bDisplay/display.h"
#include "core/controller.h"
#include "effects/fxManager.h"
#include "monitor.h"
#include "overlays/overlayManager.h"
#include "progress/cardControl.h"
#include "progress/gameData.h"
#include "resources/fileResources.h"
#include "resources/packageManager.h"
#include "resources/resourceManager.h"
#include "resources/stringTable.h"
#include "sound/sfxManager.h"
#include "states/screens.h"

namespace {

constexpr uint32_t kLook = QGM_TEXT_COLOURBUTTONS | QGM_TEXT_SHADOW;
constexpr _QGM_OverlayInfo kBlue = {0.14f, 0.32f, 0.6f, 1}, kPaleBlue = {0.43f, 0.7f, 0.77f, 1};
constexpr _QGM_OverlayInfo kFaint = {0.24f, 0.42f, 0.7f, 1};  // the half of "On Off" that doesn't count
constexpr float kColourSeconds = 0.2f, kPulseSeconds = 0.3f;
constexpr float kHideSeconds = 0.15f, kShowSeconds = 0.3f;  // of the two pages

constexpr float kHelpX = 80, kHelpY = -176;
constexpr float kTitleX = -144, kTitleY = 96;
constexpr float kItemX = -128, kFirstItemY = 48, kItemStep = 32;
// Rows go downwards from 48: PICTURE stands there, RUMBLE, the fifth, at 48 - 4 * 32 = -80.
constexpr float ItemY(int item) { return kFirstItemY - kItemStep * float(item); }

constexpr int kLoudest = 255, kVolumeStep = 2;  // a frame
constexpr float kBarX = 48.8f, kBarHeight = 12, kGaugeX = 88;
// From 2 for silence, so that a sliver of the bar remains, to 78.5 at 255.
constexpr float BarWidth(int volume) { return 2 + 0.3f * float(volume); }

constexpr int kFurthest = 50;  // that the picture moves each way
constexpr float kMoveSoundSeconds = 0.3f;
constexpr QGM_MonitorPicture kMarks[] = {
    {"top_lft.tga", {-232, 200, 32, 32}},     {"top_rgt.tga", {232, 200, 32, 32}},
    {"bottom_lft.tga", {-232, -200, 32, 32}}, {"bottom_rgt.tga", {232, -200, 32, 32}},
    {"centre.tga", {0, 0, 64, 64}},
};

// How each volume sounds is heard while it changes. Music plays anyway.
constexpr struct {
    // A pointer to the member, so that one piece of code serves all three volumes. The rows must
    // keep the order SFX, SPEECH, MUSIC, as they are found by m_item - SFX.
    int32_t QGM_GameOptionsData::*value;
    // The pause between two samples while the button is held. The row for music has an empty
    // function instead of a null one, so the caller needs no test.
    float sampleSeconds;
    void (*playSample)(QGM_SFXManager& sounds);
} kVolumeRows[] = {
    {&QGM_GameOptionsData::m_sfxVolume, 0.3f, [](QGM_SFXManager& sounds) { sounds.PlaySfx(QGM_SFX_BACK); }},
    {&QGM_GameOptionsData::m_speechVolume, 0.7f,
     [](QGM_SFXManager& sounds) { sounds.PlaySpeech("lorna\\victoryshort.wav", 1, 1, 0, 0); }},
    {&QGM_GameOptionsData::m_musicVolume, 0, [](QGM_SFXManager&) {}}};

QGM_StringOverlay* AddLabel(QGM_OverlaySet* set, const char16_t* text, float x, float y,
                            const _QGM_OverlayInfo& colour) {
    return AddText(set, {x, y, 0, colour, 1, 1, kFromLeft}, text);
}

void GlideTo(QGM_Overlay* text, const _QGM_OverlayInfo& colour, float seconds, uint32_t taskFlags = 0) {
    const auto [r, g, b, a] = colour;
    text->AlterTo(QGM_INFO_COLOUR, r, g, b, a, seconds, 0, 0, taskFlags);
}

}  // namespace

// ---- Building

QGM_OptionsGameState::QGM_OptionsGameState(const char* name) : QGM_ResourceGameState(name) {
    const auto addSet = [this](const char* set) { return AddHiddenSet(*m_overlayManager, set); };
    m_logoSet = addSet("Logo");
    m_adjustSet = addSet("Screen Adjust");
    m_menuSet = addSet("Options");
    EnablePause(0);

    auto* logo = g_resourceManager->AddMiscResource<QGM_TextureResource>(QGM_MISC_LOADING, "garno_logo.tga");
    AddPicture(m_logoSet, logo, {0, 172, 128, 64});
    CreateScreenAdjust();
    CreateMenu();
    // Comes after CreateMenu, since it works on the labels and the help line made there.
    SetMenuOption(PICTURE);
    // The adjust page stays hidden until ShowScreenAdjust asks for it.
    for (QGM_OverlaySet* set : {m_logoSet, m_menuSet}) set->AlphaFade(1, 0.5f, 0.1f);
    m_fxManager->StartEffect("YellowSwirl", nullptr, kUntilStopped, 0);
}

// A place that was only tried goes with the screen, also when a reset ends it.
QGM_OptionsGameState::~QGM_OptionsGameState() { ResetPicture(); }

void QGM_OptionsGameState::CreateScreenAdjust() {
    AddTextBox(m_adjustSet, {0, -64, 280, 100, kLook}, "STR_SCREENADJUSTHELP");
    AddHelpLine(m_adjustSet, kHelpX, kHelpY, kLook, "STR_OK", "STR_CANCEL");
    AddPictures(m_adjustSet, kMarks);
}

void QGM_OptionsGameState::CreateMenu() {
    m_help = AddHelpLine(m_menuSet, kHelpX, kHelpY, kLook);
    AddLabel(m_menuSet, g_strings->String("STR_OPTIONS"), kTitleX, kTitleY, kBlue);
    // The labels are looked up by the row's number from one starting name, so the strings must
    // stand in the order of Item.
    for (int i = 0; i < ITEMS; ++i)
        m_items[i] = AddLabel(m_menuSet, g_strings->String("STR_OPTIONS_START", i), kItemX, ItemY(i), kPaleBlue);
    m_on = AddLabel(m_menuSet, g_strings->String("STR_ON"), 51, ItemY(RUMBLE), kBlue);
    m_off = AddLabel(m_menuSet, g_strings->String("STR_OFF"), 91, ItemY(RUMBLE), kBlue);
    // The width of 1 only holds the place; Activate gives each bar its real width through
    // ShowVolume.
    for (int i = 0; i < kVolumes; ++i)
        m_bars[i] = AddPicture(m_menuSet,
                               {"yellow_bar_02.bmp", {kBarX, ItemY(SFX + i), 1, kBarHeight, kUntinted, kFromLeft}});
    for (int i = SFX; i <= RUMBLE; ++i) AddPicture(m_menuSet, {"gauge.tga", {kGaugeX, ItemY(i), 96, 24}});
    AddPicture(m_menuSet, {"title_plate.tga", {kTitleX + 40, kTitleY, 112, 32}});
    AddMonitor(m_menuSet);
}

// The memory card may have brought other settings.
int QGM_OptionsGameState::Activate() {
    QGM_ResourceGameState::Activate();
    g_packageManager->SetPackagePriority(kMonitorPackage, QGM_PRIORITY_NEEDED);
    g_cardControl->m_watchCard = true;
    for (int i = 0; i < kVolumes; ++i) ShowVolume(i);
    ShowRumble(0);
    // Loads the saved place before anything can be moved; otherwise the first step would start
    // from 0, 0.
    ResetPicture();
    return 1;
}

void QGM_OptionsGameState::ShowVolume(int volume) {
    m_bars[volume]->SetSize(BarWidth(g_gameSave.m_options.*kVolumeRows[volume].value), kBarHeight);
}

void QGM_OptionsGameState::ShowRumble(float seconds) {
    const bool on = g_gameSave.m_options.m_rumble;
    GlideTo(m_on, on ? kMenuWhite : kFaint, seconds);
    GlideTo(m_off, on ? kFaint : kMenuWhite, seconds);
}

void QGM_OptionsGameState::Update() {
    QGM_ResourceGameState::Update();
    if (m_adjusting)
        UpdateScreenAdjust();
    else
        UpdateMenu();
}

// Limits sounds that are asked for in every frame while a button is held. The time is noted only
// when the answer is yes: after a sound at 1.0 with a pause of 0.3, the next comes in the first
// frame past 1.3. Volumes and picture share the one time.
bool QGM_OptionsGameState::IsSoundDue(float pause) {
    if (m_timer - m_lastSound <= pause) return false;
    m_lastSound = m_timer;
    return true;
}

// ---- The menu

void QGM_OptionsGameState::UpdateMenu() {
    // Up and down together cancel out. The cursor wraps round, from the first row up to (0 - 1 +
    // 5) % 5 = 4. It moves before the row is handled, so the new row already gets this frame's
    // buttons.
    if (const int step = IsPressed(QGM_BUTTON_DOWN) - IsPressed(QGM_BUTTON_UP)) {
        PlayPresetSfx(QGM_SFX_MOVE);
        SetMenuOption((m_item + step + ITEMS) % ITEMS);
    } else if (IsPressed(QGM_BUTTON_B)) {
        // Returns so that the row under the cursor can't change anything more in the frame that
        // closes the screen.
        return Leave();
    }
    if (m_item == RUMBLE)
        UpdateRumble();
    else if (m_item != PICTURE)
        UpdateVolume();
    else if (IsPressed(QGM_BUTTON_A)) {
        PlayPresetSfx(QGM_SFX_SELECT);
        ShowScreenAdjust(1);
    }
}

void QGM_OptionsGameState::SetMenuOption(int item) {
    // The first call, from the constructor, finds -1 and has no old row to put back.
    if (m_item >= 0) {
        GlideTo(m_items[m_item], kPaleBlue, kColourSeconds);
        m_items[m_item]->RemoveExtendedStyle(QGM_TEXT_PLATE);
    }
    m_item = item;
    m_items[item]->AddExtendedStyle(QGM_TEXT_PLATE);
    // Pale blue comes first so that the pulse to white and back starts there, even if an earlier
    // glide had not ended.
    GlideTo(m_items[item], kPaleBlue, 0);
    GlideTo(m_items[item], kMenuWhite, kPulseSeconds, QGM_TASK_PINGPONG | QGM_TASK_EASEINOUT);
    // Only the picture's row opens something with A; the others are changed in place.
    m_help.left->SetString(g_strings->String(item == PICTURE ? "STR_HELP_TEXT_SELECT" : "STR_OPTIONS_CHANGE"));
}

void QGM_OptionsGameState::UpdateVolume() {
    // Held buttons count here, so the volume keeps sliding. Left wins if both are down.
    const int delta = IsHeld(QGM_BUTTON_LEFT) ? -kVolumeStep : IsHeld(QGM_BUTTON_RIGHT) ? kVolumeStep : 0;
    if (!delta) return;
    ChangeVolume(delta);
    const auto& row = kVolumeRows[m_item - SFX];
    if (IsSoundDue(row.sampleSeconds)) row.playSample(*m_sfxManager);
}

void QGM_OptionsGameState::ChangeVolume(int delta) {
    const int volume = m_item - SFX;
    int32_t& value = g_gameSave.m_options.*kVolumeRows[volume].value;
    // The ends needn't be a multiple of the step: 254 + 2 stops at 255, and the next step down
    // gives 253. The bar's width relies on this range.
    value = std::clamp(value + delta, 0, kLoudest);
    m_changed = true;
    ShowVolume(volume);
}

// "On" stands to the left of "off".
void QGM_OptionsGameState::UpdateRumble() {
    int32_t& rumble = g_gameSave.m_options.m_rumble;
    // A switches either way, but a direction only counts towards the other word: with rumble on,
    // right turns it off and left does nothing.
    const bool isPressed = IsPressed(QGM_BUTTON_A) || IsPressed(rumble ? QGM_BUTTON_RIGHT : QGM_BUTTON_LEFT);
    if (!isPressed) return;
    rumble = !rumble;
    m_changed = true;
    PlayPresetSfx(QGM_SFX_SELECT);
    // Lets the player feel what was turned on; turning it off stays still.
    if (rumble) m_fxManager->StartRumbleEffect("stomprumble", 0);
    ShowRumble(kColourSeconds);
}

void QGM_OptionsGameState::Leave() {
    PlayPresetSfx(QGM_SFX_BACK);
    // Without a card or an active slot no saving is opened, but the changes remain in g_gameSave.
    const bool hasCard = g_cardControl->m_cardPresent || g_cardControl->m_activeSlot >= 0;
    if (m_changed && hasCard) OpenLoadSave(QGM_SAVE_GLOBAL, "Save Global Data");
    RequestShutdown();
}

// ---- Where the picture lies

void QGM_OptionsGameState::ShowScreenAdjust(int on) {
    // The buttons go to the new page at once, while the pages are still fading into each other.
    m_adjusting = on;
    (on ? m_menuSet : m_adjustSet)->AlphaFade(0, kHideSeconds, 0);
    (on ? m_adjustSet : m_menuSet)->AlphaFade(1, kShowSeconds, 0);
}

void QGM_OptionsGameState::UpdateScreenAdjust() {
    const int x = IsHeld(QGM_BUTTON_RIGHT) - IsHeld(QGM_BUTTON_LEFT);
    const int y = IsHeld(QGM_BUTTON_DOWN) - IsHeld(QGM_BUTTON_UP);
    // Moves before A and B are read, so a step made in the same frame as A is accepted with the
    // rest.
    if (x || y) MovePicture(x, y);

    if (IsPressed(QGM_BUTTON_B)) {
        ResetPicture();
        PlayPresetSfx(QGM_SFX_BACK);
        ShowScreenAdjust(0);
    } else if (IsPressed(QGM_BUTTON_A)) {
        // Accepting a picture that wasn't moved is no reason to save. The mark is only added to
        // m_changed, so an earlier change to a volume isn't forgotten.
        m_changed |= m_pictureMoved;
        m_pictureMoved = false;
        g_gameSave.m_options.m_screenOffsetX = m_offsetX;
        g_gameSave.m_options.m_screenOffsetY = m_offsetY;
        PlayPresetSfx(QGM_SFX_MOVE);
        ShowScreenAdjust(0);
    }
}

void QGM_OptionsGameState::MovePicture(int x, int y) {
    m_offsetX = std::clamp(m_offsetX + x, -kFurthest, kFurthest);
    m_offsetY = std::clamp(m_offsetY + y, -kFurthest, kFurthest);
    bdSetScreenOffset(m_offsetX, m_offsetY);
    m_pictureMoved = true;
    // Only an axis that is being pushed counts: with x at 50, moving just up or down still gives
    // the normal sound, while pushing on to the right gives the other.
    const bool atBound = (x && std::abs(m_offsetX) == kFurthest) || (y && std::abs(m_offsetY) == kFurthest);
    if (IsSoundDue(kMoveSoundSeconds)) PlayPresetSfx(atBound ? QGM_SFX_BACK : QGM_SFX_MOVE);
}

// To the place that was accepted last.
void QGM_OptionsGameState::ResetPicture() {
    m_offsetX = g_gameSave.m_options.m_screenOffsetX;
    m_offsetY = g_gameSave.m_options.m_screenOffsetY;
    // A cancelled try must not count as a change when the page is next accepted.
    m_pictureMoved = false;
    bdSetScreenOffset(m_offsetX, m_offsetY);
}

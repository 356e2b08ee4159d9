/*
 * Takes the player through loading from or saving to a memory card, in the steps listed in Rows.
 * The longest path reads the card into m_cardRecord, asks about a changed card, lets a slot be
 * chosen, asks before overwriting, runs the operation and fades out. g_gameSave is the copy in
 * memory: parts of the card are taken into it before a save, and a loaded slot goes from it to the
 * running game at the very end. While m_control is active the steps wait.
 */
#include "loadSave.h"

#include "bDisplay/display.h"
#include "bKernel/log.h"
#include "bKernel/text.h"
#include "core/controller.h"
#include "core/frameInfo.h"
#include "effects/fxManager.h"
#include "overlays/menuLook.h"
#include "overlays/overlayManager.h"
#include "progress/battleInfo.h"
#include "progress/cardControl.h"
#include "resources/fileResources.h"
#include "resources/packageManager.h"
#include "resources/resourceManager.h"
#include "resources/stringTable.h"
#include "sound/musicManager.h"
#include "sound/sfxManager.h"
#include "states/gameStateStack.h"

namespace {

constexpr float kFadeSeconds = 0.2f;
constexpr float kChangeSeconds = 0.12f;  // from one box to the other
constexpr float kLeaveSeconds = 0.4f, kLoadedSeconds = 1.5f;
constexpr float kIconScale = 1.7f, kIconAlpha = 0.2f;

constexpr uint32_t kLook = QGM_TEXT_COLOURBUTTONS | QGM_TEXT_INK;

// What of a card takes the place of memory's, so that a save keeps it: all but the options.
constexpr int kKeptParts = QGM_SAVEPART_SLOTS | QGM_SAVEPART_TOURNAMENTS | QGM_SAVEPART_COLLECTION;

bool SavesSlot(QGM_ELoadSaveType type) { return type == QGM_SAVE_STORY || type == QGM_SAVE_TOURNAMENT; }

}  // namespace

// ---- Building

QGM_LoadSaveGameState::QGM_LoadSaveGameState(QGM_ELoadSaveType type, QGM_GarageData* garage, int askFirst,
                                             const char* name)
    : QGM_ResourceGameState(name, QGM_STATE_LOADSAVE),
      m_type(type),
      m_targetGarage(garage),
      m_dimmingSet(AddHiddenSet(*m_overlayManager, "Dimming", 1)),
      m_questionSet(AddHiddenSet(*m_overlayManager, "Question")),
      m_control(m_overlayManager.get()),
      m_slotDisplay(m_overlayManager.get(), &m_cardRecord, type),
      m_backgroundSet(AddHiddenSet(*m_overlayManager, "Background")),
      m_steps(this, Rows()),
      m_finishSeconds(kLeaveSeconds) {
    m_pauseEnabled = false;  // the pad is the dialogs'
    AddQuestion();
    AddBackground();
    m_dimmingSet->AlphaFade(1, 0, 0);
    m_dimmingSet->AlphaFade(0, 0.25f, 0.1f);
    m_fxManager->StartEffect("YellowSwirl", nullptr, kUntilStopped, 0);
    // Last in the constructor, as the steps show the question and the background made above.
    if (askFirst)
        m_steps.Begin(CONFIRM);
    else
        Reset();
}

void QGM_LoadSaveGameState::AddQuestion() {
    for (QGM_StringOverlay*& line : m_questionLines) line = AddTextBox(m_questionSet, {0, 0, 380, 100, kLook});
    m_answers = AddHelpLine(m_questionSet, 70, -140, kLook, "STR_YES", "STR_NO");
    const auto addButton = [](QGM_StringOverlay* answer, const char* format, const char* key) {
        char16_t text[kLongestText + 1];
        bkStringSprintf16(text, std::size(text), format, g_strings->String(key));
        answer->SetString(text);
    };
    addButton(m_answers.left, "@(Y) %S", "STR_YES");
    addButton(m_answers.right, "@(N) %S", "STR_NO");
    m_questionSet->AlphaFade(0, 0, 0);
}

void QGM_LoadSaveGameState::AddBackground() {
    auto* icon =
        g_resourceManager->AddMiscResource<QGM_TextureResource>(QGM_MISC_LOADSAVE, "icon_continuegame.tga");
    AddPicture(m_backgroundSet, icon, {0, 0, 0, 0, {1, 1, 1, kIconAlpha}})
        ->SetInfo(QGM_INFO_SCALE, kIconScale, kIconScale, 0, 0);
    AddBox(m_backgroundSet, {0, 0, 400, 300});
    m_backgroundSet->AlphaFade(0, 0, 0);
}

int QGM_LoadSaveGameState::Activate() {
    QGM_ResourceGameState::Activate();
    g_musicManager->SetCurrentTrack(NameCRC{}, 0.5f, 2.5f, 255);
    g_packageManager->SetMiscPackagePriority(QGM_MISC_LOADSAVE, QGM_PRIORITY_NEEDED);
    constexpr float kBlue[] = {50, 72, 108, 128};
    std::ranges::copy(kBlue, m_clearColour);
    return 1;
}

// ---- Every frame

std::span<const QGM_LoadSaveGameState::Steps::Row> QGM_LoadSaveGameState::Rows() {
    using State = QGM_LoadSaveGameState;
    // A row holds what starts a step, what runs in it and, where something has to be cleared away,
    // what ends it. GETINFO and DOOPTION start an operation, and since Update holds the steps back
    // while m_control is active, their handlers find its result.
    static constexpr Steps::Row kRows[] = {
        {CONFIRM, &State::AskFirst, &State::HandleStageConfirm, &State::HideQuestion},
        {GETINFO, &State::GetInfo, &State::HandleStageGetInfo},
        {CONFIRMNEWCARD, &State::AskNewCard, &State::HandleStageConfirmNewCard, &State::HideQuestion},
        {GETSLOT, &State::ShowSlots, &State::HandleStageGetSlot, &State::HideSlots},
        {CONFIRMSLOT, &State::AskSlot, &State::HandleStageConfirmSlot, &State::HideQuestion},
        {DOOPTION, &State::DoOption, &State::HandleStageDoOption},
        {FINISHED, &State::Finish, &State::HandleStageFinished},
    };
    return kRows;
}

void QGM_LoadSaveGameState::Update() {
    // g_lastKnownID keeps the last ID that wasn't 0, even after HandleStageConfirmNewCard has set
    // m_saveID to 0.
    if (g_gameSave.m_saveID != 0) g_lastKnownID = g_gameSave.m_saveID;
    QGM_ResourceGameState::Update();
    if (m_control.IsActive())
        m_control.Update();
    else if (m_control.m_restart)
        Reset();
    else
        m_steps.Update(g_frame.m_frameTime);
}

void QGM_LoadSaveGameState::Reset() {
    m_slot = -1;  // it was one of a card that may be gone
    // A garage skips GETINFO, because DoOption reads the card for it.
    m_steps.Begin(m_type == QGM_LOAD_GARAGE ? DOOPTION : GETINFO);
}

// From the moment on in which the card was read. Nothing else gives a status without an operation.
bool QGM_LoadSaveGameState::HasCardChanged() {
    if (g_cardControl->GetStatus() == BSTATUS_IDLE) return false;
    // The step has changed when this returns true, so callers return at once and do nothing more
    // for the old one.
    Reset();
    return true;
}

// ---- Questions

void QGM_LoadSaveGameState::Ask(const char* line1, const char* line2) {
    m_questionLines[0]->SetString(g_strings->String(line1));
    m_questionLines[0]->SetInfoIdx(QGM_INFO_POSITION, QGM_Y, line2 ? 60 : 0);
    m_questionLines[1]->SetString(line2 ? g_strings->String(line2) : nullptr);
    m_questionLines[1]->SetInfoIdx(QGM_INFO_POSITION, QGM_Y, -40);
    m_questionSet->AlphaFade(1, kFadeSeconds, 0);
    ShowBackground();
}

// After the list, which goes first.
void QGM_LoadSaveGameState::ShowBackground() {
    // The delay of 0.12 seconds is as long as the list takes to fade, so the two boxes don't
    // overlap. A background already in sight needs none.
    m_backgroundSet->AlphaFade(1, kChangeSeconds, m_backgroundSet->IsVisible() ? 0 : kChangeSeconds);
}

void QGM_LoadSaveGameState::HideQuestion() { m_questionSet->AlphaFade(0, kFadeSeconds, 0); }

// With its sound.
bool QGM_LoadSaveGameState::IsAnswered(int button) {
    if (!IsPressed(button)) return false;
    PlayPresetSfx(button == QGM_BUTTON_A ? QGM_SFX_SELECT : QGM_SFX_BACK);
    return true;
}

void QGM_LoadSaveGameState::Decline() {
    // Set before the step begins: without a type and a slot, Finish and HandleStageFinished copy
    // nothing into the game.
    m_type = QGM_LOADSAVE_NONE;
    m_slot = -1;
    m_steps.Begin(FINISHED);
}

void QGM_LoadSaveGameState::AskFirst() {
    Ask(m_type == QGM_LOAD_GARAGE ? "STR_LOADSAVE_INSERTCARD" : "STR_LOADSAVE_CONFIRMSAVE");
}

void QGM_LoadSaveGameState::HandleStageConfirm() {
    if (IsAnswered(QGM_BUTTON_A))
        Reset();
    else if (IsAnswered(QGM_BUTTON_B))
        Decline();
}

// ---- Reading the card

void QGM_LoadSaveGameState::GetInfo() {
    ShowBackground();
    // Emptied first, so that nothing of an earlier card is left in it.
    m_cardRecord = {};
    m_control.StartProcess(QGM_READ_CARD, &m_cardRecord, m_type);
}

void QGM_LoadSaveGameState::HandleStageGetInfo() {
    const bool read = m_control.m_succeeded;
    // With 7 in memory and 9 on the card, the player is asked. While g_lastKnownID is 0 there is
    // nothing to compare with, and the card is taken as it is.
    if (read && g_lastKnownID != 0 && m_cardRecord.m_saveID != g_gameSave.m_saveID) {
        bkPrintf("There is a save, and there was previously a save, and ID is unique [%u] [%u]\n",
                 g_gameSave.m_saveID, m_cardRecord.m_saveID);
        m_steps.Begin(CONFIRMNEWCARD);
    } else if (FoundNoFile() && g_gameSave.m_saveID != 0) {
        bkPrintf("If save has magically vanished then card must have been removed\n");
        m_steps.Begin(CONFIRMNEWCARD);
    } else if (LoadsSlot(m_type) ? read : m_control.m_finished) {
        // To load a slot the reading must have succeeded, while the other types go on once it is
        // finished. Types with a slot choose one first.
        m_steps.Begin(LoadsSlot(m_type) || SavesSlot(m_type) ? GETSLOT : DOOPTION);
    } else {
        m_steps.Begin(FINISHED);
    }
}

void QGM_LoadSaveGameState::AskNewCard() {
    Ask("STR_LOADSAVE_MEMORYCARDCHANGED", "STR_LOADSAVE_MEMORYCARDCHANGED2");
}

void QGM_LoadSaveGameState::HandleStageConfirmNewCard() {
    if (HasCardChanged()) return;
    if (IsAnswered(QGM_BUTTON_B)) return Decline();
    if (!IsAnswered(QGM_BUTTON_A)) return;
    const bool read = m_control.m_succeeded;
    if (!read) {
        bkPrintf("No save found - reset temp data so nothing gets merged by accident\n");
        // Without this, the Reset below would lead to a card without a file while m_saveID isn't
        // 0, and so to the same question again. With 0, loading a slot ends in FINISHED instead.
        g_gameSave.m_saveID = 0;
    }
    if (LoadsSlot(m_type) && !read)
        Reset();  // which tells the player
    else
        m_steps.Begin(LoadsSlot(m_type) || SavesSlot(m_type) ? GETSLOT : DOOPTION);
}

// ---- Choosing a slot

void QGM_LoadSaveGameState::ShowSlots() {
    // Both directions need this: a slot is loaded from g_gameSave, and a save that replaces one
    // slot writes the card's other slots back with it.
    g_gameSave.CopyFrom(m_cardRecord, kKeptParts);
    m_slot = m_slotDisplay.ShowSlot(-1);
    m_slotDisplay.FadeOn(kChangeSeconds, kChangeSeconds);
    m_backgroundSet->AlphaFade(0, kChangeSeconds, 0);
}

void QGM_LoadSaveGameState::HideSlots() { m_slotDisplay.FadeOff(kChangeSeconds); }

void QGM_LoadSaveGameState::HandleStageGetSlot() {
    if (HasCardChanged()) return;
    if (const int step = IsPressed(QGM_BUTTON_RIGHT) - IsPressed(QGM_BUTTON_LEFT)) {
        PlayPresetSfx(QGM_SFX_MOVE);
        // From slot 0, left gives the last one; the added kSaveSlots keeps the remainder from
        // being negative.
        m_slot = m_slotDisplay.ShowSlot((m_slot + step + kSaveSlots) % kSaveSlots);
    }
    if (IsAnswered(QGM_BUTTON_B)) return Decline();
    if (!IsAnswered(QGM_BUTTON_A)) return;
    // An empty slot can be saved to at once but not loaded, and the list stays. A used one needs
    // no DOOPTION to be loaded, since ShowSlots has already put it into g_gameSave.
    const bool used = m_slotDisplay.IsUsed(m_slot);
    if (SavesSlot(m_type))
        m_steps.Begin(used ? CONFIRMSLOT : DOOPTION);
    else if (used)
        m_steps.Begin(FINISHED);
}

void QGM_LoadSaveGameState::AskSlot() {
    Ask("STR_LOADSAVE_OVERWRITE");
    // A has just chosen the slot, and here the same button overwrites it.
    g_controller[0].AwaitCalm(QGM_BUTTON_A, kCalmSeconds);
}

void QGM_LoadSaveGameState::HandleStageConfirmSlot() {
    if (HasCardChanged()) return;
    if (IsAnswered(QGM_BUTTON_A)) return void(m_steps.Begin(DOOPTION));
    if (!IsAnswered(QGM_BUTTON_B)) return;
    g_controller[0].IgnoreButton(QGM_BUTTON_A, 0);  // only the question waited for a calm press
    m_steps.Begin(GETSLOT);
}

// ---- The operation itself

void QGM_LoadSaveGameState::DoOption() {
    ShowBackground();
    QGM_GameSaveData* record = &g_gameSave;
    switch (m_type) {
        case QGM_LOAD_GLOBAL:
            // m_type stays changed, so HandleStageDoOption sees a save and goes on to the end.
            if (FoundNoFile()) m_type = QGM_SAVE_GLOBAL;  // the card gets one
            break;
        case QGM_SAVE_GLOBAL:
            // Until StartProcess below, m_succeeded still speaks of the reading in GETINFO. The
            // card keeps its slots, tournaments and collection, and gets the options from memory.
            if (m_control.m_succeeded) g_gameSave.CopyFrom(m_cardRecord, kKeptParts);
            break;
        case QGM_SAVE_STORY:
            // The time goes in before the copy, so that the slot can take it along.
            bkReadClock(&g_gameData.m_saveTime);
            g_gameSave.m_slots[m_slot].CopyFrom(g_gameData);
            g_gameSave.m_slots[m_slot].m_empty = 0;
            break;
        case QGM_SAVE_TOURNAMENT:
            bkReadClock(&g_tournament->m_saveTime);
            g_gameSave.m_tournaments[m_slot] = *g_tournament;
            break;
        case QGM_LOAD_GARAGE:
            // The garage goes through m_cardRecord, so the player's own g_gameSave isn't the
            // target of this load.
            m_cardRecord = {};
            record = &m_cardRecord;
            break;
        default: break;
    }
    m_control.StartProcess(m_type, record);
}

void QGM_LoadSaveGameState::HandleStageDoOption() {
    // A file that GETINFO saw may be gone by now. Then the step runs a second time, and DoOption
    // turns the load into a save. A third time can't follow, as the type has changed.
    m_steps.Begin(m_type == QGM_LOAD_GLOBAL && FoundNoFile() ? DOOPTION : FINISHED);
}

// ---- The end

void QGM_LoadSaveGameState::Finish() {
    bdSetScreenOffset(g_gameSave.m_options.m_screenOffsetX, g_gameSave.m_options.m_screenOffsetY);
    if (m_type == QGM_LOAD_GARAGE && m_control.m_finished && m_targetGarage)
        *m_targetGarage = m_cardRecord.m_garage;  // a new one where the card holds no game
    if (LoadsSlot(m_type) && m_slot >= 0) {
        Ask("STR_LOADSAVE_LOADOK");
        // The question's box serves as a message here, with nothing to answer.
        for (QGM_Overlay* answer : {m_answers.left, m_answers.right})
            answer->SetInfoIdx(QGM_INFO_COLOUR, QGM_ALPHA, 0);
        m_finishSeconds = kLoadedSeconds;
    }
    // It is full just when the step ends. After loading a slot it waits 1.5 - 0.4 = 1.1 seconds
    // and then fades for 0.4; otherwise it starts at once.
    m_dimmingSet->AlphaFade(1, kLeaveSeconds, m_finishSeconds - kLeaveSeconds);
}

void QGM_LoadSaveGameState::HandleStageFinished() {
    if (m_steps.GetTime() < m_finishSeconds) return;
    RequestShutdown();
    // No slot was chosen, or the player declined. Saves do have a slot, but match neither type
    // below.
    if (m_slot < 0) return;
    if (m_type == QGM_LOAD_STORY) {
        // Asked before CopyFrom, which may replace the lives.
        const bool wasOver = g_gameData.m_lives < 0;
        g_gameData.CopyFrom(g_gameSave.m_slots[m_slot]);
        if (wasOver) g_gameData.m_lives = -1;  // the room gives new ones
        PlayWithStoryGarage();
        g_gameStateStack->m_nextState = g_gameData.m_room == -1 ? QGM_NEXT_DISTRICT : QGM_NEXT_EXPLORE;
    } else if (m_type == QGM_LOAD_TOURNAMENT) {
        *g_tournament = g_gameSave.m_tournaments[m_slot];
        g_gameStateStack->m_nextState = QGM_NEXT_TOURNAMENT;
    }
}

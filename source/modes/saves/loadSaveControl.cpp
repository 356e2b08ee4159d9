/*
 * Leads one card operation from start to end by translating between the card control and the
 * player. Update compares the card's status with the one handled last and hands a new one to
 * TakeStatus, which looks up its effect, runs the action belonging to it and then shows the
 * dialog. What the player presses goes through TakeAnswer and becomes a response to the card, a
 * deletion, a fresh start or the end. m_type tells whether a process runs, so an action that ends
 * it also stops the rest of that frame's work. The three result flags outlive the process for its
 * owner to read.
 */
#include "loadSaveControl.h"

#include <algorithm>

#include "bKernel/log.h"
#include "core/controller.h"
#include "progress/cardControl.h"
#include "resources/stringTable.h"

namespace {

// m_type is an int so that it can hold this value too. It differs from QGM_LOADSAVE_NONE, so the
// process counts as active during the deletion.
constexpr int kDeleteDamaged = QGM_LOADSAVE_NONE + 1;  // a type of the control's own

// Sets of types.
constexpr uint32_t Types(auto... types) { return (0u | ... | (1u << types)); }
// One bit per type: types 2 and 5 would give 4 + 32 = 36, and a single & tests membership. The
// shift requires type numbers below 32.
constexpr uint32_t kGlobal = Types(QGM_LOAD_GLOBAL, QGM_SAVE_GLOBAL);
// Not just for wording: Begin writes to the card for these types and reads for the others.
constexpr uint32_t kSaves = Types(QGM_SAVE_STORY, QGM_SAVE_GLOBAL, QGM_SAVE_TOURNAMENT);
constexpr uint32_t kLoads = Types(QGM_LOAD_STORY, QGM_LOAD_TOURNAMENT, QGM_LOAD_GARAGE);

// The values index kLayouts in ShowDialog, so both must keep the same order.
enum Layout {
    MESSAGE,
    BUTTON,
    RETRY,  // one button, and the third for trying again
    CHOICE,
    LIST  // of three choices: what the first label says, going on, trying again
};

constexpr const char* kUsual = nullptr;  // in place of the first button's label
constexpr const char* kGoOn = "STR_LOADSAVE_CONTINUEWITHOUTSAVING";

// ShowDialog puts it only into its own copy of the status. m_status keeps BSTATUS_UNUSABLE, or
// Update would take the same status as new in each frame.
constexpr int kWrongSectors = BSTATUS_COUNT;  // stands for BSTATUS_UNUSABLE when that is the reason

// The first row with the status and one of the types counts.
struct Dialog {
    int status;
    Layout layout;
    const char* lines[2];
    const char* firstLabel = kUsual;
    // The default matches any type, so a row without types must come after the narrower rows of
    // its status, or it would hide them.
    uint32_t types = ~0u;
};
// ShowDialog searches with the bits of both m_type and m_messageType, so the order also decides
// between those two. A QGM_READ_CARD with the wording of QGM_SAVE_STORY that ends in
// BSTATUS_IO_ERROR meets the row for reading before the one for kSaves, and reports a failed load.
constexpr Dialog kDialogs[] = {
    {BSTATUS_CHECKING, MESSAGE, {"STR_LOADSAVE_CHECKINGMEDIA"}},
    {BSTATUS_NO_CARD, RETRY, {"STR_LOADSAVE_NOMEDIA_AUTOLOAD", "STR_LOADSAVE_NOMEDIA_CONTINUE"}, kUsual, kGlobal},
    {BSTATUS_NO_CARD, RETRY, {"STR_LOADSAVE_NOMEDIA_LOAD"}, "STR_LOADSAVE_CONTINUEWITHOUTSAVE2", kLoads},
    {BSTATUS_NO_CARD, RETRY, {"STR_LOADSAVE_NOMEDIA_SAVE"}, kGoOn},
    {BSTATUS_UNUSABLE, RETRY, {"STR_LOADSAVE_WRONGDEVICE"}, kGoOn},
    {kWrongSectors, RETRY, {"STR_LOADSAVE_INVALIDCARDTYPE"}, kGoOn},
    {BSTATUS_CARD_READY, MESSAGE, {"STR_LOADSAVE_READINGFILESYSTEM"}},
    {BSTATUS_READING_FILES, MESSAGE, {"STR_LOADSAVE_READINGFILESYSTEM"}},
    {BSTATUS_BROKEN, LIST, {"STR_LOADSAVE_LOADFAILEDCRC", "STR_LOADSAVE_FORMATYN"}, "STR_LOADSAVE_FORMAT"},
    {BSTATUS_UNFORMATTED, LIST, {"STR_LOADSAVE_UNFORMATTED", "STR_LOADSAVE_FORMATYN"}, "STR_LOADSAVE_FORMAT"},
    {BSTATUS_FORMATTING, MESSAGE, {"STR_LOADSAVE_FORMATINPROGRESS"}},
    {BSTATUS_FORMAT_FAILED, BUTTON, {"STR_LOADSAVE_FORMATFAILED"}},
    {BSTATUS_FORMATTED, BUTTON, {"STR_LOADSAVE_FORMATSUCCESSFUL"}},
    {BSTATUS_FULL, LIST, {"STR_LOADSAVE_MEDIAFULL", "STR_LOADSAVE_MEDIAFULLMANAGEYN"}, "STR_LOADSAVE_MANAGECARD"},
    {BSTATUS_CONFIRM_SAVE, MESSAGE, {"STR_LOADSAVE_SAVEINPROGRESS"}},
    {BSTATUS_SAVING, MESSAGE, {"STR_LOADSAVE_SAVEINPROGRESS"}},
    {BSTATUS_SAVED, BUTTON, {"STR_LOADSAVE_SAVEOK"}},
    {BSTATUS_SAVE_FAILED, RETRY, {"STR_LOADSAVE_SAVEFAIL"}, kGoOn},
    {BSTATUS_SAVE_CANCELLED, BUTTON, {"STR_LOADSAVE_SAVECANCELED"}},
    {BSTATUS_CHOOSE_LOAD, MESSAGE, {"STR_LOADSAVE_READINGFILESYSTEM"}},
    {BSTATUS_NOTHING_TO_LOAD, RETRY, {"STR_LOADSAVE_LOADNOTFOUNDCREATE"}, kUsual, kGlobal},
    {BSTATUS_NOTHING_TO_LOAD, RETRY, {"STR_LOADSAVE_LOADNOTFOUND"}},
    {BSTATUS_LOADING, MESSAGE, {"STR_LOADSAVE_READINGFILESYSTEM"}, kUsual, Types(QGM_READ_CARD)},
    {BSTATUS_LOADING, MESSAGE, {"STR_LOADSAVE_LOADINPROGRESS"}},
    {BSTATUS_LOADED, BUTTON, {"STR_LOADSAVE_LOADOK"}},
    {BSTATUS_LOAD_FAILED, RETRY, {"STR_LOADSAVE_LOADFAIL"}},
    {BSTATUS_DAMAGED,
     LIST,
     {"STR_LOADSAVE_LOADFAILEDCRC", "STR_LOADSAVE_DELETECORRUPTFILE"},
     "STR_LOADSAVE_DELETE"},
    {BSTATUS_LOAD_CANCELLED, BUTTON, {"STR_LOADSAVE_LOADCANCELED"}},
    {BSTATUS_IO_ERROR, RETRY, {"STR_LOADSAVE_LOADFAIL"}, kGoOn, Types(QGM_READ_CARD)},
    {BSTATUS_IO_ERROR, RETRY, {"STR_LOADSAVE_DELETEFAIL"}, kGoOn, Types(kDeleteDamaged)},
    {BSTATUS_IO_ERROR, RETRY, {"STR_LOADSAVE_SAVEFAIL"}, kGoOn, kSaves},
    {BSTATUS_IO_ERROR, RETRY, {"STR_LOADSAVE_LOADFAIL"}, kGoOn},
    {BSTATUS_CHOOSE_DELETE, CHOICE, {"STR_LOADSAVE_DELETECONFIRM"}, "STR_LOADSAVE_DELETE2"},
    {BSTATUS_NOTHING_TO_DELETE, BUTTON, {"STR_LOADSAVE_DELETENOTFOUND"}},
    {BSTATUS_DELETING, MESSAGE, {"STR_LOADSAVE_DELETEINPROGRESS"}},
    {BSTATUS_DELETED, BUTTON, {"STR_LOADSAVE_DELETEOK"}},
    {BSTATUS_DELETE_FAILED, RETRY, {"STR_LOADSAVE_DELETEFAIL"}},
    {BSTATUS_DELETE_CANCELLED, BUTTON, {"STR_LOADSAVE_DELETECANCELED"}},
};

// FAILED is also the default, and so covers a status that is merely on the way. FINISHED without
// success is what tells the owner that there was no file.
enum Result { FAILED, FINISHED, SUCCEEDED };

constexpr float kWriteSeconds = 0.5f, kLoadSeconds = 1;  // so that their messages can be read
// About eleven and a half days: the card isn't polled again while the message about the formatting
// waits for the player.
constexpr float kForGood = 999999;

}  // namespace

// What else comes with a status.
struct QGM_LoadAndSaveControl::Effect {
    int status = BSTATUS_IDLE;
    Result result = FAILED;
    float hold = 0;     // seconds in which the card isn't polled
    float timeout = 0;  // seconds after which the message counts as confirmed; 0: none
    void (QGM_LoadAndSaveControl::*action)() = nullptr;
};

// A status without a row gets the default Effect: no action, no delay, and both result flags
// cleared.
QGM_LoadAndSaveControl::Effect QGM_LoadAndSaveControl::EffectOf(int status) {
    using Control = QGM_LoadAndSaveControl;
    static constexpr Effect kEffects[] = {
        {.status = BSTATUS_NO_CARD, .action = &Control::LeaveWithoutCard},
        {.status = BSTATUS_CARD_READY, .action = &Control::Accept},
        {.status = BSTATUS_FORMATTED, .result = FINISHED, .hold = kForGood},
        {.status = BSTATUS_CONFIRM_SAVE, .action = &Control::AcceptSave},
        {.status = BSTATUS_SAVING, .hold = kWriteSeconds},
        {.status = BSTATUS_SAVED, .result = SUCCEEDED, .timeout = 2, .action = &Control::KeepIdentity},
        {.status = BSTATUS_SAVE_CANCELLED, .result = FINISHED, .action = &Control::LeaveAfterRefusal},
        {.status = BSTATUS_CHOOSE_LOAD, .action = &Control::Accept},
        {.status = BSTATUS_NOTHING_TO_LOAD, .result = FINISHED, .action = &Control::LeaveWithoutFile},
        {.status = BSTATUS_LOADING, .hold = kLoadSeconds},
        {.status = BSTATUS_LOADED, .result = SUCCEEDED, .timeout = 1, .action = &Control::TakeRecord},
        {.status = BSTATUS_LOAD_CANCELLED, .action = &Control::LeaveAfterRefusal},
        {.status = BSTATUS_DELETING, .hold = kWriteSeconds},
        {.status = BSTATUS_DELETED, .timeout = 2},
        {.status = BSTATUS_DELETE_CANCELLED, .timeout = 2},
    };
    const auto effect = std::ranges::find(kEffects, status, &Effect::status);
    return effect == std::end(kEffects) ? Effect{} : *effect;
}

// ---- Beginning and ending

QGM_LoadAndSaveControl::~QGM_LoadAndSaveControl() {
    // m_buffer was handed to the card control and dies with this object, so a running operation is
    // given up first. An identity made for the unfinished save goes with it.
    if (!IsActive()) return;
    g_cardControl->AbandonProcess();
    DropUnusedIdentity();
}

// Without a messageType both types are the same, and the dialogs follow the operation itself. The
// record is kept as a pointer, because Begin may run again for a retry and TakeRecord writes to it
// later.
void QGM_LoadAndSaveControl::StartProcess(QGM_ELoadSaveType type, QGM_GameSaveData* record,
                                          QGM_ELoadSaveType messageType) {
    m_type = type;
    m_messageType = messageType == QGM_LOADSAVE_NONE ? type : messageType;
    m_record = record;
    Begin();
}

// Also the way to try again: Confirm and TakeAnswer call it with type, record and wording left as
// they were.
void QGM_LoadAndSaveControl::Begin() {
    m_succeeded = m_finished = m_restart = false;
    // Makes the next status count as new even if it equals the last one. Without this, a retry
    // that finds no card again would show no dialog.
    m_status = BSTATUS_IDLE;
    if (kSaves & Types(m_type)) {
        m_record->Encode(m_buffer);
        g_cardControl->StartSave(m_buffer, kGameSaveBytes);
    } else {
        g_cardControl->StartLoad(m_buffer, kGameSaveBytes);
    }
    g_cardControl->UsePreviousActiveSlot();
    m_display.ArrangeOverlays(QGM_ARRANGE_MESSAGE, 0);
    m_display.SetMessage(nullptr);
    m_display.Show(0);
}

// Leaves the result flags alone, so callers can set m_restart afterwards. A is ignored for a
// moment so that the press that closed the dialog doesn't also act on what follows.
void QGM_LoadAndSaveControl::EndProcess() {
    g_controller[0].IgnoreButton(QGM_BUTTON_A, 0.3f);
    g_cardControl->EndProcess();
    DropUnusedIdentity();
    m_type = QGM_LOADSAVE_NONE;
    m_display.Hide(0);
}

// ---- Every frame

void QGM_LoadAndSaveControl::Update() {
    const int status = g_cardControl->GetStatus();
    if (status != m_status && status != BSTATUS_IDLE) TakeStatus(status);
    // Asked after TakeStatus, whose action may just have ended the process.
    if (IsActive()) TakeAnswer(m_display.Update());
}

void QGM_LoadAndSaveControl::TakeStatus(int status) {
    const Effect effect = EffectOf(status);
    m_succeeded = effect.result == SUCCEEDED;
    m_finished = effect.result != FAILED;
    if (effect.hold > 0) g_cardControl->m_pollDelay = effect.hold;
    // Runs while m_status still holds the previous status, which LeaveAfterRefusal needs. Setting
    // m_status earlier would break that.
    if (effect.action) (this->*effect.action)();
    m_status = status;
    // EndProcess has hidden the display, and a dialog shown now would belong to no process.
    if (!IsActive()) return;
    ShowDialog(status);
    if (effect.timeout > 0) m_display.SetTimeout(effect.timeout);
}

void QGM_LoadAndSaveControl::ShowDialog(int status) {
    const int slot = biGameSaveGetActiveCardSlot();
    if (status == BSTATUS_UNUSABLE &&
        biGameSaveGetCardSlotStatus(slot, nullptr, nullptr) == BCARDSLOT_WRONG_SECTORS)
        status = kWrongSectors;
    const uint32_t types = Types(m_type, m_messageType);
    const auto dialog = std::ranges::find_if(
        kDialogs, [=](const Dialog& row) { return row.status == status && row.types & types; });
    // The dialog shown before stays when no row fits.
    if (dialog == std::end(kDialogs)) return;

    // Indexed by Layout: RETRY is 2 and gives the button arrangement with a third button, LIST is
    // 4 and gives the choice with a third.
    constexpr struct {
        QGM_ELoadSaveOverlayArrangement arrangement;
        int thirdButton;
    } kLayouts[] = {{QGM_ARRANGE_MESSAGE, 0},
                    {QGM_ARRANGE_BUTTONS, 0},
                    {QGM_ARRANGE_BUTTONS, 1},
                    {QGM_ARRANGE_CHOICE, 0},
                    {QGM_ARRANGE_CHOICE, 1}};
    const auto text = [](const char* key) { return key ? g_strings->String(key) : nullptr; };
    const bool list = dialog->layout == LIST;
    m_display.ArrangeOverlays(kLayouts[dialog->layout].arrangement, kLayouts[dialog->layout].thirdButton);
    m_display.SetMessage(text(dialog->lines[0]), text(dialog->lines[1]));
    m_display.SetButtonText(text(dialog->firstLabel), text(list ? "STR_LOADSAVE_CONTINUEWITHOUTSAVE" : kUsual),
                            text(list ? "STR_LOADSAVE_SPECIALRETRY" : kUsual));
    if (list) m_display.SetSpecialLayout(1);
    if (list || dialog->layout == CHOICE)  // the first one formats, deletes or ends the game
        g_controller[0].AwaitCalm(list ? QGM_BUTTON_X : QGM_BUTTON_A, kCalmSeconds);
}

// ---- Actions that come with a status

void QGM_LoadAndSaveControl::Accept() { g_cardControl->ResponseOK(); }

// Begin filled the buffer before there was an ID, so the record must be encoded once more before
// the card gets its OK. An ID of 0 means that the game has none yet.
void QGM_LoadAndSaveControl::AcceptSave() {
    if (g_gameSave.m_saveID == 0) {
        g_gameSave.GenerateUniqueID();
        m_givesIdentity = true;
        m_record->Encode(m_buffer);
        bkPrintf("Generated Unique ID for save\n");
    }
    g_cardControl->ResponseOK();
}

// A card that wasn't written doesn't carry it.
void QGM_LoadAndSaveControl::DropUnusedIdentity() {
    // Only an ID made during this process is taken back. KeepIdentity clears the flag once the
    // card reports the save as done, and EndProcess then leaves the ID alone.
    if (m_givesIdentity) g_gameSave.m_saveID = 0;
    m_givesIdentity = false;
}

// Reading it anew tells the player, and goes on when it is back.
void QGM_LoadAndSaveControl::LeaveWithoutCard() {
    // Plain reading stays in its dialog, where the player can retry.
    if (OnlyReads()) return;
    EndProcess();
    m_restart = true;
}

void QGM_LoadAndSaveControl::LeaveWithoutFile() {
    if (kGlobal & Types(m_messageType)) g_gameSave.m_saveID = 0;  // this card gets its own
    // With global wording the ID has just become 0, so the dialog about the missing file appears.
    // With other wording, a game that already has an ID ends the reading without a message.
    if (m_type == QGM_READ_CARD && g_gameSave.m_saveID != 0) EndProcess();
}

void QGM_LoadAndSaveControl::LeaveAfterRefusal() {
    // m_status is still the status before the cancellation. Someone who declined to format or to
    // make room needs no second message, so the process ends at once.
    if (m_status == BSTATUS_BROKEN || m_status == BSTATUS_UNFORMATTED || m_status == BSTATUS_FULL) EndProcess();
}

void QGM_LoadAndSaveControl::TakeRecord() {
    constexpr int kAllParts =
        QGM_SAVEPART_SLOTS | QGM_SAVEPART_TOURNAMENTS | QGM_SAVEPART_OPTIONS | QGM_SAVEPART_COLLECTION;
    QGM_GameSaveData card;
    card.Decode(m_buffer);
    m_record->CopyFrom(card, kAllParts);
    // Ending here skips the dialog for a finished load, since TakeStatus finds the process
    // inactive.
    if (m_type == QGM_READ_CARD) EndProcess();
}

// ---- Answers

void QGM_LoadAndSaveControl::TakeAnswer(int answer) {
    // A damaged file is settled here and not by a response to the card: back gives up, the first
    // choice deletes.
    const bool damaged = g_cardControl->GetStatus() == BSTATUS_DAMAGED;
    switch (answer) {
        case QGM_ANSWER_BACK: damaged ? EndProcess() : void(g_cardControl->ResponseCancel()); break;
        case QGM_ANSWER_FIRST: damaged ? DeleteFile() : Accept(); break;
        case QGM_ANSWER_CONFIRM: Confirm(); break;
        case QGM_ANSWER_THIRD:
            // Reading can simply run again. Other types end, and their owner learns from m_restart
            // that the card must be read first.
            if (OnlyReads()) return Begin();
            EndProcess();
            m_restart = true;
            break;
    }
}

// The changed type selects the wording for deletion, and the reset status lets the card's next
// report count as new. Confirm later turns the type into QGM_READ_CARD.
void QGM_LoadAndSaveControl::DeleteFile() {
    m_type = kDeleteDamaged;
    m_status = BSTATUS_IDLE;
    g_cardControl->StartDelete();
}

void QGM_LoadAndSaveControl::Confirm() {
    const int status = g_cardControl->GetStatus();
    const bool formatted = status == BSTATUS_FORMATTED;
    if (status == BSTATUS_DELETED) m_type = QGM_READ_CARD;
    if (status == BSTATUS_DELETED || (formatted && OnlyReads())) return Begin();
    // Must be worked out before EndProcess, which sets m_type to QGM_LOADSAVE_NONE. OnlyReads
    // would then be false, and a failed reading would ask for a restart.
    const bool restart = !OnlyReads() && (formatted || status == BSTATUS_LOAD_FAILED);
    EndProcess();
    m_restart = restart;
}

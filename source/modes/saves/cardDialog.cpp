/*
 * Shows messages and buttons for the memory card and turns presses into answers. ArrangeOverlays
 * picks what is on show and puts button texts, layout and time-out back to their usual state, so
 * SetButtonText, SetSpecialLayout and SetTimeout have to come after it. Show and Hide fade the
 * box, and Update, meant for every frame, reads the pad and returns an answer. What a button means
 * depends on the arrangement, on m_thirdButton and on m_specialLayout.
 */
#include "cardDialog.h"

#include "bInput/gameSave.h"
#include "core/controller.h"
#include "core/frameInfo.h"
#include "overlays/menuLook.h"
#include "overlays/overlayManager.h"
#include "resources/fileResources.h"
#include "resources/resourceManager.h"
#include "resources/stringTable.h"
#include "sound/sfxManager.h"

namespace {

constexpr float kFadeSeconds = 0.2f, kButtonFadeSeconds = 0.1f;
constexpr uint32_t kLook = QGM_TEXT_COLOURBUTTONS | QGM_TEXT_INK;
constexpr float kSlotX = 110;

constexpr const char* kButtonKeys[] = {"STR_OK", "STR_CANCEL", "STR_LOADSAVE_RETRY"};

QGM_StringOverlay* AddLine(QGM_OverlaySet* set, float y) { return AddTextBox(set, {0, y, 380, 100, kLook}); }

}  // namespace

// The class declares the sets before the lines, and must go on doing so: members are built in that
// order, and AddLine needs m_dialogSet.
QGM_MemoryCardDisplay::QGM_MemoryCardDisplay(QGM_OverlayManager* manager)
    : m_dialogSet(AddHiddenSet(*manager, "Card Dialog")),
      m_slotSet(AddHiddenSet(*manager, "Card Slots")),
      m_line1(AddLine(m_dialogSet, 30)),
      m_line2(AddLine(m_dialogSet, -70)) {
    for (int i = 0; i < kButtons; ++i) m_buttons[i] = AddText(m_dialogSet, {0, 0, kLook}, kButtonKeys[i]);
    AddSlots();
    Hide(1);
}

void QGM_MemoryCardDisplay::AddSlots() {
    auto* card = g_resourceManager->AddMiscResource<QGM_TextureResource>(QGM_MISC_BOOT, "memcard.bmp");
    constexpr const char16_t* kNames[] = {u"Slot A", u"Slot B"};
    for (int i = 0; i < kSlots; ++i) {
        const float x = i ? kSlotX : -kSlotX;
        m_slotLabels[i] = AddText(m_slotSet, {x, -40, QGM_TEXT_INK}, kNames[i]);
        m_slotPictures[i] = AddPicture(m_slotSet, card, {x, 50, 128, 128});
    }
}

// ---- What it shows

void QGM_MemoryCardDisplay::SetMessage(const char16_t* line1, const char16_t* line2) {
    m_line1->SetString(line1);
    // A single line stands in the middle. These heights replace those of SetSpecialLayout, so a
    // message has to be set before that layout is turned on.
    m_line1->SetInfoIdx(QGM_INFO_POSITION, QGM_Y, line2 ? 40 : 0);
    m_line2->SetString(line2);
    m_line2->SetInfoIdx(QGM_INFO_POSITION, QGM_Y, -70);
}

void QGM_MemoryCardDisplay::SetButtonText(const char16_t* first, const char16_t* second, const char16_t* third) {
    const char16_t* const texts[] = {first, second, third};
    for (int i = 0; i < kButtons; ++i)
        if (texts[i]) m_buttons[i]->SetString(texts[i]);
}

bool QGM_MemoryCardDisplay::IsShown(int button) const {
    const bool choice = m_arrangement == QGM_ARRANGE_CARDSLOTS || m_arrangement == QGM_ARRANGE_CHOICE;
    const bool shown[kButtons] = {choice || m_arrangement == QGM_ARRANGE_BUTTONS, choice, m_thirdButton};
    return shown[button];
}

void QGM_MemoryCardDisplay::ArrangeOverlays(QGM_ELoadSaveOverlayArrangement arrangement, int thirdButton) {
    // Asked of the old arrangement, before it is replaced.
    if (m_arrangement == QGM_ARRANGE_CARDSLOTS) m_slotSet->AlphaFade(0, kFadeSeconds, 0);
    m_arrangement = arrangement;
    m_thirdButton = thirdButton && arrangement != QGM_ARRANGE_MESSAGE;
    ClearTimeout();
    for (int i = 0; i < kButtons; ++i) m_buttons[i]->SetString(g_strings->String(kButtonKeys[i]));
    // After the two members above are set, since IsShown reads them to centre the row.
    SetSpecialLayout(0);
    for (int i = 0; i < kButtons; ++i) {
        // All of them vanish at once, then those on show fade in from nothing.
        m_buttons[i]->SetInfo(QGM_INFO_COLOUR, 1, 1, 1, 0);
        if (IsShown(i)) SetAlpha(m_buttons[i], 1, kButtonFadeSeconds);
    }
    if (arrangement != QGM_ARRANGE_CARDSLOTS) return;
    ShowSlots();
    m_slotSet->AlphaFade(1, kButtonFadeSeconds, 0);
}

void QGM_MemoryCardDisplay::SetSpecialLayout(int on) {
    m_specialLayout = on;
    const int count = IsShown(0) + IsShown(1) + IsShown(2);
    const float step = count > 2 ? 120 : 180;
    // Centred on 0: three buttons stand at -120, 0 and 120, two at -90 and 90, one at 0.
    float x = -step * float(count - 1) / 2, y = -80;
    for (int i = 0; i < kButtons; ++i) {
        if (on) {
            m_buttons[i]->AddStyle(QGM_STYLE_LEFT);
            m_buttons[i]->SetInfo(QGM_INFO_POSITION, -100, y, 0, 0);
            y -= 30;
        } else {
            m_buttons[i]->RemoveStyle(QGM_STYLE_LEFT);
            m_buttons[i]->SetInfo(QGM_INFO_POSITION, x, -140, 0, 0);
            // A hidden button takes no room in the row, whereas in the column above it keeps its
            // place.
            if (IsShown(i)) x += step;
        }
    }
    if (!on) return;
    m_line1->SetInfoIdx(QGM_INFO_POSITION, QGM_Y, 100);
    m_line2->SetInfoIdx(QGM_INFO_POSITION, QGM_Y, 0);
}

void QGM_MemoryCardDisplay::SetTimeout(float seconds) {
    for (QGM_StringOverlay* button : m_buttons) button->SetInfo(QGM_INFO_COLOUR, 1, 1, 1, 0);
    m_timeout = seconds;
    m_elapsed = 0;
}

// The slots are left out. ArrangeOverlays fades them in, so after Hide it has to be called again
// to bring them back.
void QGM_MemoryCardDisplay::Show(int instant) { m_dialogSet->AlphaFade(1, instant ? 0 : kFadeSeconds, 0); }

void QGM_MemoryCardDisplay::Hide(int instant) {
    for (QGM_OverlaySet* set : {m_dialogSet, m_slotSet}) set->AlphaFade(0, instant ? 0 : kFadeSeconds, 0);
}

// ---- Card slots

void QGM_MemoryCardDisplay::ShowSlots() {
    for (int slot = 0; slot < kSlots; ++slot) {
        const auto colour = [&](float grey, float alpha) {
            for (QGM_Overlay* overlay : {m_slotLabels[slot], m_slotPictures[slot]})
                overlay->SetInfo(QGM_INFO_COLOUR, grey, grey, grey, alpha);
        };
        // A status without a case leaves the slot as it looked.
        switch (biGameSaveGetCardSlotStatus(slot, nullptr, nullptr)) {
            case BCARDSLOT_EMPTY: colour(0.5f, 0.25f); break;
            case BCARDSLOT_USABLE: colour(0.75f, 0.75f); break;
            case BCARDSLOT_FORMAT_FAILED: colour(0, 0.25f); break;
            case BCARDSLOT_ACTIVE:
                colour(1, 1);
                m_slotPictures[slot]->AlterToIdx(QGM_INFO_COLOUR, QGM_ALPHA, 0.7f, 0.75f, 0.15f, 0,
                                                 QGM_TASK_PINGPONG | QGM_TASK_EASEINOUT);
                break;
        }
    }
}

void QGM_MemoryCardDisplay::MoveSlot(int step) {
    PlayPresetSfx(QGM_SFX_MOVE);
    // Goes on in the same direction past slots that can't be made active, and stops at the ends
    // without going round. If none is found, the active slot stays.
    int slot = biGameSaveGetActiveCardSlot() + step;
    while (slot >= 0 && slot < kSlots && !biGameSaveSetActiveCardSlot(slot)) slot += step;
    ShowSlots();
}

// ---- Every frame

int QGM_MemoryCardDisplay::PressedAnswer() const {
    const bool buttons = m_arrangement == QGM_ARRANGE_BUTTONS;
    const struct {
        int button;
        QGM_ECardAnswer answer;
    } answers[] = {
        {m_specialLayout ? QGM_BUTTON_X : QGM_BUTTON_A, buttons ? QGM_ANSWER_CONFIRM : QGM_ANSWER_FIRST},
        {m_specialLayout ? QGM_BUTTON_A : QGM_BUTTON_X, m_thirdButton ? QGM_ANSWER_THIRD : QGM_ANSWER_NONE},
        {QGM_BUTTON_B, buttons ? QGM_ANSWER_NONE : QGM_ANSWER_BACK}};
    // The order of the table decides when several buttons are pressed at once. Entries without an
    // answer are passed over, so they don't hide a later one.
    for (const auto& [button, answer] : answers)
        if (IsPressed(button) && answer != QGM_ANSWER_NONE) return answer;
    return QGM_ANSWER_NONE;
}

int QGM_MemoryCardDisplay::Update() {
    m_elapsed += g_frame.m_frameTime;
    // Without buttons no time-out runs out either, as it is tested further down.
    if (m_arrangement == QGM_ARRANGE_MESSAGE || m_arrangement == QGM_ARRANGE_NONE) return QGM_ANSWER_NONE;
    if (m_arrangement == QGM_ARRANGE_CARDSLOTS) {
        if (IsPressed(QGM_BUTTON_LEFT)) MoveSlot(-1);
        if (IsPressed(QGM_BUTTON_RIGHT)) MoveSlot(1);
    }
    const int answer = PressedAnswer();
    if (answer != QGM_ANSWER_NONE) {
        PlayPresetSfx(answer == QGM_ANSWER_BACK ? QGM_SFX_BACK : QGM_SFX_SELECT);
    } else if (m_timeout >= 0 && m_elapsed >= m_timeout) {
        // Cleared before answering, so the time-out confirms once and not again in the next frame.
        // A press in the same frame goes first.
        ClearTimeout();
        return QGM_ANSWER_CONFIRM;
    }
    return answer;
}

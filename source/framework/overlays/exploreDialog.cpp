/*
 * Keeps a list of spoken lines and shows them one at a time on a set of overlays. Every way of
 * adding a line ends in the AddDialog that takes the text itself, which appends a node.
 * DisplayNextDialog and DisplayPrevDialog move m_current through the list, let DisplayDialog put
 * that node on the overlays and then start its voice. Closing the box keeps the list, so the next
 * call opens it again at the first line.
 */
#include "overlays/exploreDialog.h"

#include <algorithm>
#include <string_view>

#include "bKernel/text.h"
#include "overlays/overlayManager.h"
#include "overlays/textureOverlay.h"
#include "resources/fileResources.h"
#include "resources/resourceManager.h"
#include "resources/stringTable.h"
#include "sound/speechManager.h"
#include "states/gameStateStack.h"

namespace {

constexpr float kBoxDrop = 60;  // below the place that a line asks for
constexpr float kPromptX = 70;
constexpr float kIconScale = 0.9f;

// By QGM_EPortrait.
constexpr struct {
    char16_t letter;
    const char* portrait;
} kSpeakers[] = {{0, nullptr},
                 {u'R', "help_marit.bmp"},
                 {u'S', "help_strunn.bmp"},
                 {u'D', "help_halden.bmp"},
                 {u'L', "help_lorna.bmp"},
                 {u'V', "help_vexlo.bmp"}};
// A row's number is the icon number that nodes store, so the rows must stand in the order of the
// enum. This catches a missing row, but not two that are swapped.
static_assert(std::size(kSpeakers) == QGM_PORTRAIT_COUNT);

}  // namespace

// The set is made from m_overlayManager, which works because the header declares that member
// before m_set.
QGM_ExploreDialog::QGM_ExploreDialog()
    : m_overlayManager(g_gameStateStack->GetOwner()->m_overlayManager.get()),
      m_set(AddSet(*m_overlayManager, "Dialog")) {
    m_textBox = AddTextBox(m_set, {40, 22, 345, 200, QGM_TEXT_COLOURBUTTONS, kMenuRed, QGM_BOX_LEFT});
    m_prompts = AddHelpLine(m_set, kPromptX, -44, QGM_TEXT_COLOURBUTTONS | QGM_TEXT_INK);
    m_iconOverlay = AddPicture(m_set, nullptr, {-188, 0, 10, 10});
    // SetIcon returns early for the icon it already has, and m_icon starts at 0. So the empty
    // picture has to be hidden here.
    m_iconOverlay->SetInfo(QGM_INFO_SCALE, 0, 0, 0, 0);
    AddBox(m_set, {0, 0, 450, 120});
    m_set->SetVisible(0);
}

// ---- Lines

int QGM_ExploreDialog::Say(const char* key, QGM_EPortrait portrait, float y) {
    return AddDialog(key, y, 0, 0, 0, 0, portrait, 0);
}

int QGM_ExploreDialog::Say(int string, QGM_EPortrait portrait, float y) { return AddLine(string, portrait, y, 0); }

int QGM_ExploreDialog::AddDialog(const char* key, float y, float, float, float, float, int icon, int question) {
    return AddLine(g_strings->StringNameToIndex(key), icon, y, question);
}

int QGM_ExploreDialog::AddLine(int string, int icon, float y, int question) {
    // A text without an audio name gets the default NameCRC, which Speak takes as having no voice.
    const char* speech = g_strings->AudioName(string);
    return AddDialog(g_strings->String(string), y, 0, 0, 0, 0,
                     speech && *speech ? bkStringLwrCRC(speech) : NameCRC{}, question, icon);
}

int QGM_ExploreDialog::AddDialog(const char16_t* text, float y, float, float, float, float, NameCRC speech,
                                 int question, int icon) {
    // Testing text[0] first keeps an empty text from being read past its end. "S:Hello" becomes
    // "Hello" with icon 2; an unknown letter is cut off as well, but leaves the caller's icon.
    if (text[0] && text[1] == u':') {
        const auto speaker = std::ranges::find(kSpeakers, text[0], [](const auto& row) { return row.letter; });
        if (speaker != std::end(kSpeakers)) icon = int(speaker - kSpeakers);
        text += 2;
    }
    question |= std::u16string_view(text).find(u"@(?") != std::u16string_view::npos;
    // Taken before the push, the size is the index of the new node.
    m_current = m_nodes.size();
    m_nodes.push_back({text, y - kBoxDrop, icon, question, speech});
    return 1;
}

void QGM_ExploreDialog::ClearDialogList() {
    m_nodes.clear();
    m_current = 0;
}

// ---- Showing them

void QGM_ExploreDialog::ResetDialog() {
    // DisplayDialog and Speak index the list unchecked, so it must hold at least one line by now.
    if (m_nodes.empty()) AddDialog(u"NO DIALOG FOUND", 0, 0, 0, 0, 0, {}, 0, 0);
    m_current = 0;
    DisplayDialog();
}

int QGM_ExploreDialog::DisplayNextDialog() {
    m_overlayManager->ForceSetToFront(m_set);
    // The line stays as it is while a voice is being sought, and 1 tells the owner that the box is
    // still open.
    if (m_shown && g_speechManager->IsSeeking()) return 1;
    g_speechManager->StopSpeech();
    if (!m_shown) {
        // Must be set before ResetDialog, since DisplayDialog does nothing while the box is not
        // shown.
        m_shown = 1;
        m_set->AlphaFade(1, 0.35f, 0);
        m_iconOverlay->SetInfo(QGM_INFO_COLOUR, 1, 1, 1, 0);
        SetAlpha(m_iconOverlay, 1, 0.25f, 0.1f);
        ResetDialog();
    } else if (m_current + 1 < m_nodes.size()) {
        ++m_current;
        DisplayDialog();
    } else {
        m_current = 0;
        m_shown = 0;
        m_set->SetVisible(0);
        return 0;
    }
    Speak();
    return 1;
}

int QGM_ExploreDialog::DisplayPrevDialog() {
    m_overlayManager->ForceSetToFront(m_set);
    if (!m_shown || m_current == 0) return 0;
    g_speechManager->StopSpeech();
    --m_current;
    DisplayDialog();
    Speak();
    return 1;
}

void QGM_ExploreDialog::DisplayDialog() {
    if (!m_shown) return;
    const Node& node = m_nodes[m_current];
    SetIcon(node.icon);
    // ShowPrompts reads this, so it has to be set first.
    m_questionShown = node.question;
    ShowPrompts();
    m_set->SetInfoIdx(QGM_INFO_POSITION, QGM_Y, node.y);
    m_textBox->SetString(node.text);
}

// The first line has no way back, but a question always has two answers.
void QGM_ExploreDialog::ShowPrompts() {
    const auto show = [](QGM_StringOverlay* prompt, const char* format, const char* key) {
        char16_t text[kLongestText + 1];
        bkStringSprintf16(text, std::size(text), format, g_strings->String(key));
        prompt->SetString(text);
    };
    show(m_prompts.left, m_questionShown ? "@(Y) %S" : "%S",
         m_questionShown ? "STR_YES" : "STR_HELP_TEXT_CONTINUE");
    show(m_prompts.right, m_questionShown ? "@(N) %S" : "%S", m_questionShown ? "STR_NO" : "STR_HELP_TEXT_SELBACK");
    // A first line that is no question has its left prompt in the middle, at x 0, and the right
    // one at alpha 0. Otherwise they stand at -70 and 70.
    const bool both = m_questionShown || m_current > 0;
    m_prompts.left->SetInfoIdx(QGM_INFO_POSITION, QGM_X, both ? -kPromptX : 0);
    m_prompts.right->SetInfoIdx(QGM_INFO_COLOUR, QGM_ALPHA, both);
}

void QGM_ExploreDialog::SetIcon(int icon) {
    if (icon == m_icon) return;
    m_icon = icon;
    // The overlay lets go of the texture before the resource is removed, so that it never points
    // to one that is gone.
    m_iconOverlay->SetTexture(nullptr, 0);
    if (m_iconTexture) g_resourceManager->RemoveResource(m_iconTexture);
    const char* portrait = icon > 0 && icon < int(std::size(kSpeakers)) ? kSpeakers[icon].portrait : nullptr;
    m_iconTexture =
        portrait ? g_resourceManager->AddMiscResource<QGM_TextureResource>(QGM_MISC_BOOT, portrait) : nullptr;
    m_iconOverlay->SetTexture(m_iconTexture, 1);
    // A scale of 0 keeps the overlay from being drawn when there is no portrait.
    const float scale = portrait ? kIconScale : 0;
    m_iconOverlay->SetInfo(QGM_INFO_SCALE, scale, scale, 0, 0);
}

void QGM_ExploreDialog::Speak() const {
    const NameCRC speech = m_nodes[m_current].speech;
    if (speech != NameCRC{}) g_speechManager->PlaySpeech(speech);
}

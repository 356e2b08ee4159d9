/*
 * Builds a help screen out of one picture, a title, a line that tells how to go on and labels
 * beside the picture. The base constructor fills one overlay set with what both screens share;
 * each derived constructor then walks through its own table and has AddLabel put the texts into
 * the same set. After that the state only waits for A.
 */
#include "helpGameState.h"

#include "core/controller.h"
#include "effects/fxManager.h"
#include "overlays/menuLook.h"
#include "overlays/overlayManager.h"
#include "resources/fileResources.h"
#include "resources/packageManager.h"
#include "resources/resourceManager.h"
#include "resources/stringTable.h"

constexpr uint32_t kLook = QGM_TEXT_COLOURBUTTONS | QGM_TEXT_SHADOW;
constexpr float kPictureSize = 320;

QGM_HelpGameState::QGM_HelpGameState(const char* name, const char* titleKey, QGM_EMiscPackage package,
                                     const char* picture)
    : QGM_ResourceGameState(name), m_package(package), m_set(AddSet(*m_overlayManager, "Help")) {
    m_set->SetDrawReverse(1);
    auto* texture = g_resourceManager->AddMiscResource<QGM_TextureResource>(package, picture);
    AddPicture(m_set, texture, {0, 0, kPictureSize, kPictureSize});
    AddText(m_set, {0, 200, kLook}, titleKey);
    AddText(m_set, {0, -200, kLook}, "STR_HELP_TEXT_CONTINUE");
    m_fxManager->StartEffect("battleswirl", nullptr, kUntilStopped, 0);
    EnablePause(0);
}

// A label with the right side ends at its x and grows to the left, by its width at most: {-135,
// 45, kRight, 112} fills -247 to -135. A side of 0 adds nothing to the style, so the text stays
// centred on x.
void QGM_HelpGameState::AddLabel(const Label& label, const char16_t* text) {
    AddText(m_set, {label.x, label.y, QGM_TEXT_SHADOW, kUntinted, 1, 1, QGM_STYLE_BLENDED | label.side}, text)
        ->FitInto(label.width);
}

int QGM_HelpGameState::Activate() {
    QGM_ResourceGameState::Activate();
    // Done at each activation and not in the constructor, which is why the package is kept as a
    // member.
    g_packageManager->SetMiscPackagePriority(m_package, QGM_PRIORITY_NEEDED);
    return 1;
}

void QGM_HelpGameState::Update() {
    QGM_ResourceGameState::Update();
    if (IsPressed(QGM_BUTTON_A)) RequestShutdown();
}

// ---- The two screens

QGM_PadHelpGameState::QGM_PadHelpGameState(const char* name, const _QGM_PadHelpText* texts)
    : QGM_HelpGameState(name, "STR_PAD_HELP_TITLE", QGM_MISC_BOOT, "gcpad.bmp") {
    constexpr uint32_t kLeft = QGM_STYLE_LEFT, kRight = QGM_STYLE_RIGHT;
    constexpr float kBeside = 112, kBelow = 180;
    constexpr Label kLabels[] = {{-135, 45, kRight, kBeside}, {-135, 20, kRight, kBeside},
                                 {-135, -5, kRight, kBeside}, {-135, -30, kRight, kBeside},
                                 {-135, -100, 0, kBelow},     {137, 45, kLeft, kBeside},
                                 {137, 20, kLeft, kBeside},   {137, -5, kLeft, kBeside},
                                 {137, -30, kLeft, kBeside},  {90, -100, 0, kBelow}};
    // Label and text are paired by index alone, so a new label needs its text at the same place in
    // the array.
    static_assert(std::size(kLabels) == std::extent_v<decltype(_QGM_PadHelpText::text)>);
    for (size_t i = 0; i < std::size(kLabels); ++i) AddLabel(kLabels[i], texts ? texts->text[i] : u"None");
}

QGM_RobotCardHelpGameState::QGM_RobotCardHelpGameState(const char* name)
    : QGM_HelpGameState(name, "STR_ROBOTCARD_HELP_TITLE", QGM_MISC_BATTLERES, "newmenu\\help_card.bmp") {
    constexpr uint32_t kLeft = QGM_STYLE_LEFT, kRight = QGM_STYLE_RIGHT;
    // The first and the fourth row share the height 144: one ends at -12 and the other begins at
    // 25, so they grow away from each other.
    constexpr struct {
        const char* key;
        Label label;
    } kRows[] = {
        {"STR_ROBOTCARD_HELP_DP", {-12, 144, kRight, 220}},
        {"STR_ROBOTCARD_HELP_IMAGE", {-120, -15, kRight, 124}},
        {"STR_ROBOTCARD_HELP_ENERGY", {-120, -77, kRight, 124}},
        {"STR_ROBOTCARD_HELP_BONUSDP", {25, 144, kLeft, 210}},
        {"STR_ROBOTCARD_HELP_BONUSBAR", {115, 63, kLeft, 130}},
        {"STR_ROBOTCARD_HELP_NAME", {115, 6, kLeft, 130}},
        {"STR_BATTLEINFO_TYPE", {115, -70, kLeft, 130}},
    };
    for (const auto& [key, label] : kRows) AddLabel(label, g_strings->String(key));
}

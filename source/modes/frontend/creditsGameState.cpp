/*
 * Makes an overlay of each credits line in the string table and lets them all climb through one
 * tilted set. The constructor starts every line's whole journey at once, so Update only hides the
 * lines that are far off, passes the sticks on to the set and watches for the end. The state asks
 * to be shut down when the time for all lines is over or when A or B is pressed.
 */
#include "creditsGameState.h"

#include <algorithm>
#include <cmath>

#include "bDisplay/view.h"
#include "core/controller.h"
#include "effects/fxManager.h"
#include "overlays/overlayManager.h"
#include "overlays/pieces.h"
#include "resources/stringTable.h"
#include "sound/musicManager.h"

namespace {

constexpr float kSecondsPerLine = 0.7f;
constexpr float kLineStep = 20;
constexpr float kEntry = 250;  // below the middle, where the first line comes in, and above, where the last leaves
constexpr float kFurthest = 700;  // from the middle that a line is drawn
constexpr float kDistance = 350;
constexpr _QGM_OverlayInfo kHeading = {1, 0.9f, 0.2f, 1};

// A glide to where the sticks are begins anew in each frame, so most of the way takes half a second.
constexpr float kGlideSeconds = 0.15f;

// Counts from the first marker, itself included, up to the second. A missing first marker, or an
// end that lies before it, gives 0 lines, and the credits then last no time.
int CountLines() {
    const int first = g_strings->StringNameToIndex("STR_BEGINCREDITS");
    const int end = g_strings->StringNameToIndex("STR_ENDCREDITS");
    return first < 0 ? 0 : std::max(end - first, 0);
}

}  // namespace

QGM_CreditsGameState::QGM_CreditsGameState(const char* name)
    : QGM_ResourceGameState(name), m_set(AddSet(*m_overlayManager, nullptr)) {
    m_overlayManager->SetProjectionMode(BPROJECTION_PERSPECTIVE);
    const int lines = CountLines();
    m_seconds = kSecondsPerLine * float(lines);
    for (int i = 0; i < lines; ++i) {
        const char16_t* text = g_strings->String("STR_BEGINCREDITS", i);
        // A leading # marks a heading. Adding the bool to the pointer skips that one character, so
        // it isn't shown.
        const bool isHeading = *text == u'#';
        auto* line =
            AddText(m_set, {0, -kEntry - kLineStep * float(i), QGM_TEXT_SHADOW, isHeading ? kHeading : kUntinted},
                    text + isHeading);
        // Each line travels 500 + 20 * lines in the same time, so all have one speed and keep
        // their distance. With 100 lines that is 2500 in 70 seconds.
        line->AlterTo(QGM_INFO_POSITION, 0, kEntry + kLineStep * float(lines - i), 1, 1, m_seconds);
        m_creditsStrings.push_back(line);
    }
    m_set->SetInfo(QGM_INFO_ROTATION, 0.6f, 0, 0.4f, 0);
    m_set->SetInfoIdx(QGM_INFO_POSITION, QGM_Z, kDistance);
    m_fxManager->StartEffect("YellowSwirl", nullptr, kUntilStopped, 0);
    EnablePause(0);
}

int QGM_CreditsGameState::Activate() {
    QGM_ResourceGameState::Activate();
    g_musicManager->SetCurrentTrack("explore_vossabase.wav", 0.5f, 2.5f, 255);
    return 1;
}

void QGM_CreditsGameState::Update() {
    QGM_ResourceGameState::Update();
    if (m_timer > m_seconds || IsPressed(QGM_BUTTON_A) || IsPressed(QGM_BUTTON_B)) RequestShutdown();
    FollowSticks();
    for (QGM_StringOverlay* line : m_creditsStrings) {
        const bool isNear = std::abs(line->GetInfoIdx(QGM_INFO_POSITION, QGM_Y)) <= kFurthest;
        line->SetInfoIdx(QGM_INFO_COLOUR, QGM_ALPHA, isNear);
    }
}

void QGM_CreditsGameState::FollowSticks() {
    const auto& [stretch, tilt] = g_controller[0].m_sticks;
    // Sticks at rest lead back to no tilt and a scale of 1, so the tilt set in the constructor is
    // only where the glide begins. A full 1 or -1 stretches to 1.5 or 0.5.
    m_set->AlterTo(QGM_INFO_ROTATION, 1.2f * tilt.y, 0, 1.6f * tilt.x, 0, kGlideSeconds);
    m_set->AlterTo(QGM_INFO_SCALE, 1 + 0.5f * stretch.x, 1 + 0.5f * stretch.y, 1, 1, kGlideSeconds);
}

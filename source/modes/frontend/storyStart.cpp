/*
 * Starts a new story and covers the menu while it does. The constructor does nearly all the work:
 * it resets the game data, sets the character and starts overlay animations that run on their own.
 * Update only counts down the same two seconds, and its 0 tells the caller that the screen is
 * dark.
 */
#include "storyStart.h"

#include "core/displaySettings.h"
#include "core/frameInfo.h"
#include "frontEnd.h"
#include "overlays/overlayManager.h"
#include "progress/battleInfo.h"
#include "resources/fileResources.h"
#include "resources/packageManager.h"
#include "resources/resourceManager.h"
#include "sound/sfxManager.h"

namespace {

constexpr float kSeconds = 2;
constexpr float kPictureFadeStart = 0.5f;
constexpr float kLogoLeaves = 0.4f;

constexpr struct {
    const char* picture;
    const char* cheer;
} kHeroes[] = {{"main\\icon_lorna.tga", "lorna\\victoryshort.wav"},
               {"main\\icon_halden.tga", "halden\\victoryshort.wav"}};

}  // namespace

// The flag is also the index into the table: false takes the first row, true the second.
QGM_StoryStart::QGM_StoryStart(QGM_FrontEnd* frontEnd, bool halden)
    : m_texture(LoadMenuPicture(kHeroes[halden].picture)),
      m_set(new QGM_OverlaySet(0, "Story Start", QGM_SET_VISIBLE | QGM_SET_ACTIVE)),
      m_timer(kSeconds) {
    // Comes first, so that the reset can't undo the play time and character set after it.
    g_gameData.Reset();
    g_gameData.m_playTime = 0;
    g_gameData.m_character = halden ? QGM_CHAR_HALDEN : QGM_CHAR_LORNA;
    PlayWithStoryGarage();

    frontEnd->m_sfxManager->PlaySfx(kHeroes[halden].cheer, 1, 1, 0, 0);
    frontEnd->MoveLogo(kOffScreen, kLogoLeaves);
    frontEnd->WimboSetPosition(-450, 80);

    frontEnd->m_overlayManager->AddOverlaySet(m_set.get());
    frontEnd->m_overlayManager->ForceSetToFront(m_set.get());
    auto* picture = AddPicture(m_set.get(), m_texture, {0, 0});
    picture->SetInfo(QGM_INFO_SCALE, 0, 0, 0, 0);
    picture->AlterTo(QGM_INFO_SCALE, 2, 2, 0, 0, kSeconds);
    // Waits half a second and fades for the other 1.5, so the picture is gone just as it reaches
    // double size.
    picture->AlterTo(QGM_INFO_COLOUR, 1, 1, 1, 0, kSeconds - kPictureFadeStart, kPictureFadeStart);
    // A black sheet without a texture, as large as the display, that goes from clear to solid.
    auto* dark =
        AddPicture(m_set.get(), nullptr,
                   {0, 0, float(g_displaySettings.m_width), float(g_displaySettings.m_height), {0, 0, 0, 0}});
    dark->AlterTo(QGM_INFO_COLOUR, 0, 0, 0, 1, kSeconds);

    for (const QGM_ECharacter character : {QGM_CHAR_HALDEN, QGM_CHAR_LORNA, QGM_CHAR_PIKKEL, QGM_CHAR_SAZZO})
        g_packageManager->SetCharPackagePriority(character, QGM_PRIORITY_MEDIUM);
}

QGM_StoryStart::~QGM_StoryStart() {
    // The set goes before the texture its picture shows; left to the member's own destructor, it
    // would go after.
    m_set.reset();
    g_resourceManager->RemoveResource(m_texture);
}

int QGM_StoryStart::Update() {
    m_timer -= g_frame.m_frameTime;
    return m_timer > 0;
}

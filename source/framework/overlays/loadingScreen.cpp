/*
 * Shows a black backdrop and moving graphics from an overlay manager of its own while needed
 * packages load. Update watches the package manager and goes from hidden to shown to leaving and
 * back to hidden; FadeOn and FadeOff start the fades that belong to these steps. The screen starts
 * out as shown, so the first Update that finds everything needed loaded takes it away.
 */
#include "overlays/loadingScreen.h"

#include <numbers>

#include "overlays/overlayManager.h"
#include "overlays/pieces.h"
#include "resources/fileResources.h"
#include "resources/packageManager.h"
#include "resources/resourceManager.h"
#include "resources/shared.h"

namespace {

QGM_TextureResource* MakeTexture(const char* file) {
    return g_resourceManager->AddMiscResource<QGM_TextureResource>(QGM_MISC_LOADING, file);
}

}  // namespace

QGM_LoadingScreen::QGM_LoadingScreen() : m_overlayManager(new QGM_OverlayManager) {
    g_font = g_resourceManager->AddMiscResource<QGM_FontResource>(QGM_MISC_BOOT, "futurabc.ttf");
    g_numFont = g_resourceManager->AddMiscResource<QGM_FontResource>(QGM_MISC_BOOT, "numfont.ttf");

    m_graphicsSet = AddSet(*m_overlayManager, "Loading");
    m_backdropSet = AddSet(*m_overlayManager, "Loading Backdrop", 1);
    CreateGraphics();
    m_graphicsSet->AlphaFade(1, 0.1f, 0);
    m_backdropSet->AlphaFade(1, 0.1f, 0);
}

// Stands here because the unique_ptr needs the whole QGM_OverlayManager to delete it, and the
// header only declares its name.
QGM_LoadingScreen::~QGM_LoadingScreen() = default;

// The set draws its newest overlay first, so that the first one lies on top.
void QGM_LoadingScreen::CreateGraphics() {
    const auto add = [this](const char* file, const QGM_PictureRow& picture) {
        return AddPicture(m_graphicsSet, file ? MakeTexture(file) : nullptr, picture);
    };
    constexpr _QGM_OverlayInfo kGrey = {0.7f, 0.7f, 0.7f, 1};
    constexpr _QGM_OverlayInfo kUnseenYellow = {2, 1.8f, 0.2f, 0};  // of a bar that was given up

    QGM_Overlay* radar = add("loadradar.bmp", {0, 0, 0, 0, kGrey, QGM_STYLE_SUBTRACTIVE});
    // One full turn in pi seconds, which is 2 radians a second. The end is the same angle as the
    // start, so the loop has no seam.
    radar->AlterToIdx(QGM_INFO_ROTATION, QGM_Z, 2 * std::numbers::pi_v<float>, std::numbers::pi_v<float>, 0, 0,
                      QGM_TASK_LOOP);
    add("verrinload.bmp", {0, 0, 0, 0, kUntinted, QGM_STYLE_ADDITIVE});

    m_progressBar = add(nullptr, {-120, -100, 240, 44, kUnseenYellow, kFromLeft});
    add("load_2.bmp", {0, -100, 200, 64, kUnseen});
    add("load_1.bmp", {-116, -100, 32, 64, kUnseen});
    // The negative scale mirrors the left end piece.
    add("load_1.bmp", {116, -100, 32, 64, kUnseen})->SetInfoIdx(QGM_INFO_SCALE, QGM_X, -1);
}

void QGM_LoadingScreen::Update() {
    const bool neededAreLoaded = g_packageManager->FinishedLoadingNeeded();
    // Packages that load without being needed don't bring up the screen. While it is leaving, a
    // new load has to wait until the state is hidden.
    if (m_state == QGM_LOADING_HIDDEN && g_packageManager->IsLoading() && !neededAreLoaded)
        FadeOn();
    else if (m_state == QGM_LOADING_SHOWN && neededAreLoaded)
        FadeOff();
    else if (m_state == QGM_LOADING_LEAVING && !m_graphicsSet->IsActive())
        m_state = QGM_LOADING_HIDDEN;

    m_overlayManager->Update();
    m_progressBar->SetInfoIdx(QGM_INFO_SCALE, QGM_X, g_packageManager->m_progress);
}

void QGM_LoadingScreen::Draw() { m_overlayManager->Draw(); }

void QGM_LoadingScreen::ShowLoading(int showGraphics) {
    // FadeOn does nothing unless this is set first. If nothing needed is loading, the next Update
    // fades the screen off again.
    m_enabled = true;
    m_showGraphics = showGraphics;
    FadeOn();
}

void QGM_LoadingScreen::HideLoading() {
    FadeOff();
    m_enabled = false;
}

void QGM_LoadingScreen::FadeOn() {
    if (!m_enabled) return;
    m_state = QGM_LOADING_SHOWN;
    if (m_showGraphics)
        m_graphicsSet->AlphaFade(1, 0.5f, 1);  // short waits stay black
    else
        m_graphicsSet->AlphaFade(0, 0.2f, 0);
    // Without a duration the black is there at once, whatever the graphics do.
    m_backdropSet->AlphaFade(1, 0, 0);
}

void QGM_LoadingScreen::FadeOff() {
    m_state = QGM_LOADING_LEAVING;
    // The graphics go in the first 0.1 s, and only then does the black clear, over another 0.3 s.
    m_graphicsSet->AlphaFade(0, 0.1f, 0);
    m_backdropSet->AlphaFade(0, 0.3f, 0.1f);
}

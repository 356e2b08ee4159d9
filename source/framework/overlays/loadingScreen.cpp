#include "overlays/loadingScreen.h"

#include <numbers>

#include "overlays/overlayManager.h"
#include "overlays/overlaySet.h"
#include "overlays/textureOverlay.h"
#include "resources/fileResources.h"
#include "resources/packageManager.h"
#include "resources/resourceManager.h"
#include "resources/shared.h"

namespace {

constexpr uint32_t kShownAndActive = QGM_SET_VISIBLE | QGM_SET_ACTIVE;

QGM_TextureResource* MakeTexture(const char* file) {
    return g_resourceManager->AddMiscResource<QGM_TextureResource>(QGM_MISC_LOADING, file);
}

}  // namespace

QGM_LoadingScreen::QGM_LoadingScreen() : m_overlayManager(new QGM_OverlayManager) {
    g_font = g_resourceManager->AddMiscResource<QGM_FontResource>(QGM_MISC_BOOT, "futurabc.ttf");
    g_numFont = g_resourceManager->AddMiscResource<QGM_FontResource>(QGM_MISC_BOOT, "numfont.ttf");

    m_graphicsSet = m_overlayManager->AddOverlaySet(new QGM_OverlaySet(0, "Loading", kShownAndActive));
    m_backdropSet = m_overlayManager->AddOverlaySet(new QGM_OverlaySet(1, "Loading Backdrop", kShownAndActive));
    CreateGraphics();
    m_graphicsSet->AlphaFade(1, 0.1f, 0);
    m_backdropSet->AlphaFade(1, 0.1f, 0);
}

QGM_LoadingScreen::~QGM_LoadingScreen() = default;

// The set draws its newest overlay first, so that the first one lies on top.
void QGM_LoadingScreen::CreateGraphics() {
    auto add = [&](float x, float y, float width, float height, const char* file, const float(&colour)[4],
                   uint32_t style) {
        return m_graphicsSet->AddOverlay(new QGM_TextureOverlay(x, y, width, height,
                                                                file ? MakeTexture(file) : nullptr, colour[0],
                                                                colour[1], colour[2], colour[3], style, 0));
    };
    constexpr float kGrey[] = {0.7f, 0.7f, 0.7f, 1}, kWhite[] = {1, 1, 1, 1};
    constexpr float kHiddenYellow[] = {2, 1.8f, 0.2f, 0}, kHidden[] = {1, 1, 1, 0};  // of a bar that was given up

    QGM_Overlay* radar = add(0, 0, 0, 0, "loadradar.bmp", kGrey, QGM_STYLE_SUBTRACTIVE);
    radar->AlterToIdx(QGM_INFO_ROTATION, 2, 2 * std::numbers::pi_v<float>, std::numbers::pi_v<float>, 0, 0,
                      QGM_TASK_LOOP);
    add(0, 0, 0, 0, "verrinload.bmp", kWhite, QGM_STYLE_ADDITIVE);

    m_progressBar = add(-120, -100, 240, 44, nullptr, kHiddenYellow, QGM_STYLE_LEFT | QGM_STYLE_BLENDED);
    add(0, -100, 200, 64, "load_2.bmp", kHidden, QGM_STYLE_BLENDED);
    add(-116, -100, 32, 64, "load_1.bmp", kHidden, QGM_STYLE_BLENDED);
    add(116, -100, 32, 64, "load_1.bmp", kHidden, QGM_STYLE_BLENDED)->SetInfoIdx(QGM_INFO_SCALE, 0, -1);
}

void QGM_LoadingScreen::Update() {
    const bool neededAreLoaded = g_packageManager->FinishedLoadingNeeded();
    if (m_state == QGM_LOADING_HIDDEN && g_packageManager->IsLoading() && !neededAreLoaded)
        FadeOn();
    else if (m_state == QGM_LOADING_SHOWN && neededAreLoaded)
        FadeOff();
    else if (m_state == QGM_LOADING_LEAVING && !m_graphicsSet->IsActive())
        m_state = QGM_LOADING_HIDDEN;

    m_overlayManager->Update();
    m_progressBar->SetInfoIdx(QGM_INFO_SCALE, 0, g_packageManager->m_progress);
}

void QGM_LoadingScreen::Draw() { m_overlayManager->Draw(); }

void QGM_LoadingScreen::ShowLoading(int showGraphics) {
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
    m_backdropSet->AlphaFade(1, 0, 0);
}

void QGM_LoadingScreen::FadeOff() {
    m_state = QGM_LOADING_LEAVING;
    m_graphicsSet->AlphaFade(0, 0.1f, 0);
    m_backdropSet->AlphaFade(0, 0.3f, 0.1f);
}

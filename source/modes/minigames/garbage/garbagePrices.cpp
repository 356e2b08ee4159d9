/*
 * Builds a hidden page with one row for each kind of junk, a turning model beside its points, and
 * fades it in and out. The models and the board are separate sets because they leave in different
 * ways. The constructor makes everything once; Show and Hide only change what is seen.
 */
#include "garbagePrices.h"

#include "bKernel/text.h"
#include "bMaths/pi.h"
#include "garbageKinds.h"
#include "minigameFile.h"
#include "overlays/actorOverlay.h"
#include "overlays/menuLook.h"
#include "resources/actorResource.h"
#include "resources/stringTable.h"

constexpr float kFadeSeconds = 0.5f;

// What is made first lies on top.
QGM_GarbagePrices::QGM_GarbagePrices(QGM_OverlayManager& manager)
    : m_junk(AddHiddenSet(manager, "Junk")), m_board(AddHiddenSet(manager, "Prices")) {
    constexpr float kTurnSeconds = 2.1f, kTilt = kPi / 8;
    constexpr float kTop = 100, kHeight = 60, kSize = 112, kShare = 0.48f, kPivot[4] = {0, 0, 0, 1};
    AddText(m_board, {0, 170, QGM_TEXT_SHADOW | QGM_TEXT_PLATE}, "STR_GRUBBET_TRASH_POINTS");
    AddText(m_board, {0, -90, QGM_TEXT_COLOURBUTTONS, kMenuRed}, "STR_HELP_TEXT_CONTINUE");
    for (int kind = 0; kind < int(std::size(kJunkPoints)); ++kind) {
        // Rows lie at 100, 40 and -20, and each model starts a quarter turn ahead of the one
        // above.
        const float y = kTop - kHeight * float(kind), angle = kPi / 2 * float(kind);
        char16_t text[32];
        bkStringSprintf16(
            text, std::size(text), "%d %S", kJunkPoints[kind],
            g_strings->String(kJunkPoints[kind] == 1 ? "STR_MINIGAMES_POINT" : "STR_MINIGAMES_POINTS"));
        AddText(m_board, {50, y, 0, kMenuRed, 1.2f, 1.2f}, text);

        auto* junk = LoadMinigameFile<QGM_ActorResource>(QGM_MINIGAME_MGAMES4, kGarbageKinds[kind].model, nullptr,
                                                         QGM_ACTOR_ANIMATED | QGM_ACTOR_UPDATED);
        auto* view = m_junk->AddOverlay(
            new QGM_ActorOverlay(-50, y, kSize, kSize, junk, kPivot, 100, 1, 1, 1, 1, QGM_STYLE_BLENDED, 0));
        view->FitActor(kShare);
        view->SetupFrontLight();
        view->SetInfo(QGM_INFO_ROTATION, kTilt, angle, 0, 0);
        // A whole turn ends where it began, so the loop repeats without a jump.
        view->AlterTo(QGM_INFO_ROTATION, kTilt, angle + 2 * kPi, 0, 0, kTurnSeconds, 0, 0, QGM_TASK_LOOP);
    }
    // Made last, so that it lies behind the text.
    AddBox(m_board, {0, 40, 250, 280});
}

void QGM_GarbagePrices::Show() {
    m_junk->AlphaFade(1, kFadeSeconds, 0);
    m_board->AlphaFade(1, kFadeSeconds, 0);
}

void QGM_GarbagePrices::Hide() {
    // Only the board fades; the models go at once.
    m_junk->SetVisible(0);
    m_board->AlphaFade(0, kFadeSeconds, 0);
}

/*
 * Holds the calls in the middle of the screen, made once and unseen, and animated anew when they
 * are needed. Burst first puts size and alpha back, since a text that has played is left large and
 * transparent. The task shares a set of its own with its box, so that both are hidden and scaled
 * together.
 */
#include "garnoCubeTexts.h"

#include <iterator>

#include "bKernel/text.h"
#include "overlays/menuLook.h"
#include "resources/stringTable.h"

constexpr float kLarge = 2, kLarger = 4;

// From large to larger, and gone.
static void Burst(QGM_StringOverlay* text, float delay) {
    constexpr float kGrowSeconds = 1, kFadeSeconds = 1.2f;
    text->SetInfo(QGM_INFO_SCALE, kLarge, kLarge, 0, 0);
    text->SetInfoIdx(QGM_INFO_COLOUR, QGM_ALPHA, 1);
    text->AlterTo(QGM_INFO_SCALE, kLarger, kLarger, 0, 0, kGrowSeconds, delay);
    SetAlpha(text, 0, kFadeSeconds, delay);
}

QGM_GarnoCubeTexts::QGM_GarnoCubeTexts(QGM_OverlayManager& manager) {
    QGM_OverlaySet* set = AddSet(manager, "Calls");
    m_round = AddText(set, {0, 40, QGM_TEXT_SHADOW, kUnseen, kLarge, kLarge});
    m_ready = AddText(set, {0, 40, QGM_TEXT_SHADOW, kUnseen, kLarge, kLarge}, u"READY!");
    m_taskSet = AddHiddenSet(manager, "Task");
    m_taskSet->SetInfo(QGM_INFO_POSITION, 0.0f, -80.0f, 0.0f, 0.0f);
    m_task = AddText(m_taskSet, {0, 0, 0, kMenuRed});
    AddBox(m_taskSet, {0, 0, 150, 40});
}

void QGM_GarnoCubeTexts::ShowRound(int round) {
    char16_t text[64];
    bkStringSprintf16(text, std::size(text), "%S %d", g_strings->String("STR_GARNOCUBE_ROUND"), round);
    m_round->SetString(text);
    Burst(m_round, 0.8f);
}

void QGM_GarnoCubeTexts::ShowReady() { Burst(m_ready, 0.5f); }

void QGM_GarnoCubeTexts::ShowTask(const char* key) {
    constexpr float kWidth = 140, kPop = 1.3f, kSeconds = 0.3f;
    m_taskSet->SetVisible(key != nullptr);
    if (!key) return;
    m_task->SetString(g_strings->String(key));
    m_task->FitInto(kWidth);
    // AlterFrom is told where to start, not where to end, so the scale is set to 1 first and the
    // task shrinks to it from 1.3.
    m_taskSet->SetInfo(QGM_INFO_SCALE, 1.0f, 1.0f, 0.0f, 0.0f);
    m_taskSet->AlterFrom(QGM_INFO_SCALE, kPop, kPop, 0.0f, 0.0f, kSeconds);
}

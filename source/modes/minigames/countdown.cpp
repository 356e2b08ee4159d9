/*
 * Runs the countdown from a single step counter: the number due and the steps spent on it are
 * derived from it afresh at each call. Each number is first spoken and then shown on one shared
 * picture, whose texture changes. The pictures are loaded up front, and Restart only has to reset
 * the counter.
 */
#include "countdown.h"

#include <cmath>
#include <string>

#include "overlays/pieces.h"
#include "resources/fileResources.h"
#include "resources/resourceManager.h"
#include "seats.h"
#include "sound/speechManager.h"

constexpr const char* kNumbers[] = {"go", "1", "2", "3"};

QGM_Countdown::QGM_Countdown(QGM_OverlayManager& manager, const char* announcer, const QGM_CountdownPace& pace)
    : m_announcer(announcer), m_pace(pace) {
    for (int i = 0; i < int(std::size(kNumbers)); ++i) {
        const std::string file = std::string("num_") + kNumbers[i] + ".tga";
        m_pictures[i] = g_resourceManager->AddMiscResource<QGM_TextureResource>(QGM_MISC_PLAYERICONS, file.c_str());
    }
    m_picture = AddPicture(AddSet(manager, "Countdown"), m_pictures[3], {0, 0, 0, 0, kUnseen});
}

// A word is heard a moment after it is asked for, so its picture waits for it.
bool QGM_Countdown::Step() {
    constexpr int kVoiceDelay = 5;
    const int stepsOfNumber = int(std::lround(m_pace.seconds / kStepSeconds));
    // With 60 steps to a number, steps 0 to 59 give 4, 60 to 119 give 3, and "go" is spoken at
    // step 240 and shown at 245, where true is returned. The caller must then stop calling until
    // Restart, since the numbers go no lower than 0.
    const int number = 4 - m_step / stepsOfNumber, steps = m_step++ % stepsOfNumber;  // 4: not yet
    if (number > 3) return false;
    if (steps == 0) Say(number);
    if (steps == kVoiceDelay) Show(number);
    return number == 0 && steps == kVoiceDelay;
}

void QGM_Countdown::Say(int number) const {
    const std::string word = std::string(m_announcer) + "_" + kNumbers[number] + ".wav";
    g_speechManager->PlaySpeech(bkStringLwrCRC(word.c_str()));
}

void QGM_Countdown::Show(int number) const {
    constexpr float kGrowSeconds = 1, kFadeSeconds = 1.2f;
    m_picture->SetTexture(m_pictures[number], 1);
    // The last number left the picture large and faded, so both are reset before the next one
    // grows.
    m_picture->SetInfo(QGM_INFO_SCALE, 1, 1, 0, 0);
    m_picture->SetInfo(QGM_INFO_COLOUR, 1, 1, 1, 1);
    m_picture->AlterTo(QGM_INFO_SCALE, m_pace.growth, m_pace.growth, 0, 0, kGrowSeconds);
    m_picture->AlterTo(QGM_INFO_COLOUR, 1, 1, 1, 0, kFadeSeconds, 0, 0, QGM_TASK_EASEOUT);
}

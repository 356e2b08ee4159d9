/*
 * Shows how each runner is doing, beside and above the portraits of the strip. The constructor
 * decides between laps and strength bars, so ShowLap works only in a race and ShowHealth only
 * without one. Both may be called for each frame: they remember what they last showed and start
 * messages or blinking only on a change. Each seat has one message text, shared by Flash and
 * ShowPlace.
 */
#include "wheelHud.h"

#include <iterator>
#include <utility>

#include "bKernel/text.h"
#include "overlays/menuLook.h"
#include "resources/fileResources.h"
#include "resources/stringTable.h"
#include "wheelFile.h"

namespace {

constexpr float kStripY = -186;  // below the runners' feet
constexpr float kMessageY = kStripY + 43;
constexpr float kBarFoot = kStripY - 22, kBarHeight = 44;

}  // namespace

QGM_WheelHud::QGM_WheelHud(QGM_OverlayManager& manager, const QGM_Seats& seats, bool race)
    : m_set(AddSet(manager, "Wheels")), m_strip(manager, seats, kStripY) {
    constexpr float kAbsentAlpha = 0.2f;
    if (!race) {
        m_strength = LoadWheelFile<QGM_TextureResource>("energy fill.bmp");
        m_warning = LoadWheelFile<QGM_TextureResource>("energy warning.bmp");
    }
    for (int seat = 0; seat < kSeats; ++seat) {
        const float middle = (QGM_PlayerStrip::PortraitX(seat) + QGM_PlayerStrip::ScoreX(seat)) / 2;
        m_messages[seat] = AddText(m_set, {middle, kMessageY, QGM_TEXT_PLATE, kUnseen});
        // Absent players keep their place in the strip but are faint.
        const float alpha = seats[seat].plays ? 1 : kAbsentAlpha;
        race ? AddLap(seat, alpha) : AddBar(seat, alpha);
    }
}

void QGM_WheelHud::AddLap(int seat, float alpha) {
    constexpr float kLabelY = kStripY + 14, kNumberY = kStripY - 8, kLabelScale = 0.8f, kNumberScale = 1.3f;
    const _QGM_OverlayInfo colour = {kMenuRed[0], kMenuRed[1], kMenuRed[2], alpha};
    const float x = QGM_PlayerStrip::ScoreX(seat);
    AddText(m_set, {x, kLabelY, 0, colour, kLabelScale, kLabelScale}, "STR_BRISKO_LAP");
    m_laps[seat] = AddText(m_set, {x, kNumberY, 0, colour, kNumberScale, kNumberScale});
}

void QGM_WheelHud::AddBar(int seat, float alpha) {
    constexpr float kFillWidth = 16;
    constexpr struct {
        const char* file;
        float y;
    } kFrame[] = {{"top.bmp", kStripY + 21}, {"middle.bmp", kStripY}, {"bottom.bmp", kStripY - 21}};
    const float x = QGM_PlayerStrip::ScoreX(seat);
    const _QGM_OverlayInfo colour = {1, 1, 1, alpha};
    // Made before the frame, so that it lies on top of it. It is held by its foot at -208, so that
    // a smaller scale lowers the top and leaves the foot where it is.
    m_bars[seat].fill = AddPicture(
        m_set, m_strength, {x, kBarFoot, kFillWidth, kBarHeight, colour, QGM_STYLE_BLENDED | QGM_STYLE_BOTTOM});
    for (const auto& [file, y] : kFrame)
        AddPicture(m_set, LoadWheelFile<QGM_TextureResource>(file), {x, y, 0, 0, colour});
}

void QGM_WheelHud::ShowLap(int seat, int lapsDone) {
    // The remembered count begins at -1, so that even the first call with 0 shows a number.
    if (std::exchange(m_lapsDone[seat], lapsDone) == lapsDone) return;
    // Shows the lap being run, one more than those done; after the last it stays at kWheelLaps
    // instead of counting on.
    SetNumber(m_laps[seat], "%d", std::min(lapsDone + 1, kWheelLaps));
    const int toGo = kWheelLaps - lapsDone;
    // Nothing is announced at the start, nor when no lap is left.
    if (!lapsDone || !toGo) return;
    char16_t text[64];
    const char* key = toGo == 1 ? "STR_BRISKO_LAP_TO_GO" : "STR_BRISKO_LAPS_TO_GO";
    bkStringSprintf16(text, std::size(text), "%d %S", toGo, g_strings->String(key));
    Flash(seat, text);
}

void QGM_WheelHud::ShowHealth(int seat, int health) {
    constexpr int kWarning = 11;
    constexpr float kDim = 0.2f, kBlinkSeconds = 0.4f;
    Bar& bar = m_bars[seat];
    // The cast keeps the share from being divided as whole numbers, which would give 0 for
    // anything below full health.
    bar.fill->SetInfoIdx(QGM_INFO_SCALE, QGM_Y, float(health) / kWheelHealth);
    const bool warns = health < kWarning;
    // Blinking starts only when health falls from 11 to 10 or below; without this it would begin
    // anew in each frame. Rising again to 11 brings back the usual picture.
    if (std::exchange(bar.warns, warns) == warns) return;
    bar.fill->SetTexture(warns ? m_warning : m_strength, 0);
    bar.fill->SetInfo(QGM_INFO_COLOUR, 1, 1, 1, 1);
    if (warns) bar.fill->AlterToIdx(QGM_INFO_COLOUR, QGM_ALPHA, kDim, kBlinkSeconds, 0, 0, QGM_TASK_PINGPONG);
}

void QGM_WheelHud::Flash(int seat, const char16_t* text) {
    constexpr float kSmall = 0.7f, kLarge = 0.85f, kSeconds = 1.5f;
    QGM_StringOverlay* message = m_messages[seat];
    message->SetString(text);
    // The last message left the text larger and transparent, so both are set back before it grows
    // and fades again.
    message->SetInfo(QGM_INFO_SCALE, kSmall, kSmall, 0, 0);
    message->SetInfo(QGM_INFO_COLOUR, 1, 1, 1, 1);
    message->AlterTo(QGM_INFO_SCALE, kLarge, kLarge, 0, 0, kSeconds);
    message->AlterToIdx(QGM_INFO_COLOUR, QGM_ALPHA, 0, kSeconds);
}

void QGM_WheelHud::ShowPlace(int seat, int place) {
    constexpr const char* kKeys[kSeats] = {"STR_BRISKO_FIRST", "STR_BRISKO_SECOND", "STR_BRISKO_THIRD",
                                           "STR_BRISKO_FOURTH"};
    QGM_StringOverlay* message = m_messages[seat];
    // Places count from 1; 0, for a runner still on the way, must not come here. Unlike Flash,
    // nothing fades the text, so it stays.
    message->SetString(g_strings->String(kKeys[place - 1]));
    message->SetInfo(QGM_INFO_SCALE, 1, 1, 0, 0);
    message->SetInfo(QGM_INFO_COLOUR, 1, 1, 1, 1);
}

void QGM_WheelHud::PutOut(int seat) {
    constexpr float kOutAlpha = 0.2f, kSeconds = 1;
    m_strip.Dim(seat, kOutAlpha, kSeconds);
}

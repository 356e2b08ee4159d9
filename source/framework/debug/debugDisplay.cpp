/*
 * Puts debug text and shapes on the screen, keeps the last log lines and heap samples, and runs
 * the flying camera and the debug menu. Each frame Update moves the camera and takes samples, then
 * Draw darkens the game and calls the chosen entry of g_debugPages. That page reads the state kept
 * here and prints back through Print, which ends in ScreenPrint. Init has to come first, since it
 * makes the camera and the font that the rest relies on.
 */
#include "debug/debugDisplay.h"

#include <algorithm>
#include <cstdio>
#include <cstring>

#include "bDisplay/font.h"
#include "bDisplay/view.h"
#include "bKernel/log.h"
#include "bKernel/text.h"
#include "cameras/flyAroundCamera.h"
#include "core/displaySettings.h"
#include "core/frameInfo.h"
#include "core/renderStates.h"
#include "core/screenSpace.h"
#include "debug/debugPages.h"
#include "debug/gui.h"
#include "debug/profile.h"
#include "effects/screenFx.h"
#include "resources/fileResources.h"
#include "resources/packageManager.h"
#include "resources/resourceManager.h"
#include "resources/shared.h"

namespace {

// With 90 samples this makes a curve cover 180 seconds of watching the memory page.
constexpr float kSampleSeconds = 2;
constexpr int kPageVeil = 80;         // darkens the game behind a page
constexpr float kCameraSpeed = 2000;  // units a second

}  // namespace

// The header gives this array no initial values, so without the fill the resources page would
// filter by garbage.
QGM_DebugControl::QGM_DebugControl() { std::ranges::fill(m_showResourceType, true); }
// Defined here, where CBFlyAroundCamera is a complete type; the header only declares it, and the
// unique_ptr needs the full class to delete it.
QGM_DebugControl::~QGM_DebugControl() = default;

void QGM_DebugControl::Init() {
    // Text calls return without drawing until this font has loaded, so they may come early.
    m_font = g_resourceManager->AddMiscResource<QGM_FontResource>(QGM_MISC_BOOT, "debug.ttf");
    m_camera = std::make_unique<CBFlyAroundCamera>();
    m_camera->SetupAutoBindings(0);
    m_camera->SetInfo(0, 0, 0, 0, 0, 0, kCameraSpeed, BFLYAROUND_INVERTPITCH);
    g_displaySettings.SetupCameraInstance(m_camera.get());
    // Needs the heap as it is now, because the curves start from these readings.
    InitHeapMonitor();
}

void QGM_DebugControl::Shutdown() {
    m_camera.reset();
    // Only the pointer is dropped here. Text calls that name no font of their own then draw
    // nothing.
    m_font = nullptr;
}

void QGM_DebugControl::Update() {
    // A fixed camera stays active but gets no update, so its view stands still while the game goes
    // on.
    if (m_debugCameraOn && !m_debugCameraFixed) m_camera->Update(g_frame.m_frameTime);
    // Sampling stops while another page is shown, so the curves join up over the gap and the
    // minimums miss what happened in it.
    if (m_show && m_page == QGM_DEBUG_MEMORY) UpdateHeapMonitor();
}

void QGM_DebugControl::Draw() {
    if (!m_show) return;
    // The veil comes before the page, or it would darken the page's text too.
    ScreenFade(kPageVeil);
    g_debugPages[m_page].draw();
}

void QGM_DebugControl::ShowPage(std::string_view word) {
    // Compares with the page's name in lower case without blanks, so "frametime" opens Frame Time.
    // The word must already be in that form. An unknown word changes neither the page nor whether
    // it shows.
    for (int i = 0; i < QGM_DEBUG_COUNT; ++i) {
        if (g_debugPages[i].Word() != word) continue;
        m_page = QGM_EDebugPage(i);
        m_show = true;
    }
}

// ---- Text and shapes

void QGM_DebugControl::ScreenPrint(float x, float y, const char* text, int red, int green, int blue,
                                   QGM_FontResource* font) {
    if (!font) font = m_font;
    if (!font || !font->m_loaded) return;
    char16_t wide[1024];
    bkString8to16(wide, std::size(wide), text);

    QGM_ScreenSpace space;
    QGM_RenderStates states(
        {{BRENDERSTATE_BLENDING, 1}, {BRENDERSTATE_BLENDMODE, BBLEND_ALPHA}, {BRENDERSTATE_DEPTHWRITE, 0}});
    // A black copy one pixel right and one down serves as a shadow. It is drawn with depth writes
    // off, so it leaves no depth for the text over it to be tested against.
    bdPrintFontLite(font->m_font, wide, bkStringLength16(wide), x + 1, y - 1, 0, 0, 0, 127);
    bdSetRenderState(BRENDERSTATE_DEPTHWRITE, 1);
    bdPrintFontLite(font->m_font, wide, bkStringLength16(wide), x, y, red, green, blue, 127);
}

void QGM_DebugControl::ScreenPrintRect(float x, float y, float width, float height, const char* text, int red,
                                       int green, int blue) {
    if (!m_font || !m_font->m_loaded) return;
    char16_t wide[1024];
    bkString8to16(wide, std::size(wide), text);

    QGM_ScreenSpace space;
    QGM_RenderStates states({{BRENDERSTATE_BLENDING, 1}, {BRENDERSTATE_BLENDMODE, BBLEND_ALPHA}});
    // The area makes the engine wrap the text at the given width. Unlike ScreenPrint this draws no
    // shadow and always takes the debug font.
    const _TBFontFormatting area = {.x = x, .y = y, .width = width, .height = height, .wrap = 1};
    bdPrintFont(m_font->m_font, wide, bkStringLength16(wide), &area, red, green, blue, 127);
}

void QGM_DebugControl::DrawRectangle(float x, float y, float width, float height, int red, int green, int blue,
                                     int alpha, _TBTexture* texture) {
    QGM_ScreenSpace space;
    // Set even when NULL, or the quad would take whatever texture was used last.
    bdSetTexture(0, texture);
    // With y up, x and y name the lower left corner. Colours are cut to eight bits, so 256 would
    // become 0. No blending is set here, so how alpha acts depends on the caller's render states.
    DrawScreenQuad(x, y, x + width, y + height, 1, {uint8_t(red), uint8_t(green), uint8_t(blue), uint8_t(alpha)});
}

void QGM_DebugControl::ScreenFade(int alpha) {
    QGM_RenderStates states({{BRENDERSTATE_BLENDING, 1}, {BRENDERSTATE_BLENDMODE, BBLEND_ALPHA}});
    QGM_ScreenSpace space;
    bdSetTexture(0, nullptr);
    DrawWholeScreen(1, {.a = uint8_t(alpha)});
}

// Shared by the two variadic functions below. Their va_list matches this overload exactly, which
// beats the ellipsis, so the public FormatText doesn't call itself. Text beyond 1023 characters is
// cut.
static std::string FormatText(const char* format, va_list arguments) {
    char text[1024];
    std::vsnprintf(text, sizeof text, format, arguments);
    return text;
}

std::string FormatText(const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    std::string text = FormatText(format, arguments);
    va_end(arguments);
    return text;
}

void Print(float x, float y, QGM_Colour colour, const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    const std::string text = FormatText(format, arguments);
    va_end(arguments);
    // The text is already formatted and goes on as plain characters, so a percent sign in it does
    // no harm. The colour's alpha is not passed on; ScreenPrint uses 127.
    g_debug.ScreenPrint(x, y, text.c_str(), colour.r, colour.g, colour.b, nullptr);
}

// ---- Log

void QGM_DebugControl::Log(QGM_ELogLevel level, const char* format, va_list arguments) {
    char text[1024];
    std::vsnprintf(text, sizeof text, format, arguments);
    // Passed as an argument and not as the format, or a percent sign in the message would be read
    // as a conversion.
    bkPrintf("%s", text);

    // The slot of the next line is also that of the oldest, which is why GetLogLine counts from
    // it. With the position at 5, index 0 reads slot 5 and index 23 reads slot 4, the newest.
    auto& [line, lineLevel] = m_log[m_logPosition];
    // At most 127 characters, which leaves room for the closing zero in the 128 bytes.
    std::snprintf(line, sizeof line, "%.127s", text);
    // Drops line ends, as each entry gets its own row on the console page. The test of length
    // stops the loop when a text holds nothing else.
    for (size_t length = std::strlen(line); length && line[length - 1] == '\n';) line[--length] = 0;
    lineLevel = level;
    // Kept apart from the ring, so the last error stays readable after 24 newer lines have pushed
    // it out.
    if (level == QGM_LOG_ERROR) std::copy_n(line, sizeof line, m_lastError);
    m_logPosition = (m_logPosition + 1) % kLogLines;
}

void QGM_DebugControl::PrintError(const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    Log(QGM_LOG_ERROR, format, arguments);
    va_end(arguments);
}

void QGM_DebugControl::PrintWarning(const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    Log(QGM_LOG_WARNING, format, arguments);
    va_end(arguments);
}

void QGM_DebugControl::PrintMessage(const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    Log(QGM_LOG_MESSAGE, format, arguments);
    va_end(arguments);
}

// ---- Memory

void QGM_DebugControl::InitHeapMonitor() {
    // Clears all fields, then fills every curve with a starting value, so the graph begins as flat
    // lines and not with a jump from zero.
    m_heapMonitor = {.countdown = kSampleSeconds};
    QGM_HeapMonitor& monitor = m_heapMonitor;
    monitor.minimumFree = bkHeapFreeSpace(&monitor.minimumBlock);
    std::ranges::fill(monitor.samples[QGM_HeapMonitor::FREE], monitor.minimumFree);
    std::ranges::fill(monitor.samples[QGM_HeapMonitor::LARGESTBLOCK], monitor.minimumBlock);
    // Package curves hold the heap's size less the bytes used, so a full heap here stands for
    // packages that use nothing.
    std::ranges::fill(monitor.samples[QGM_HeapMonitor::USEDBYPACKAGES], int(g_heapsize));
    std::ranges::fill(monitor.samples[QGM_HeapMonitor::NEEDEDBYPACKAGES], int(g_heapsize));
}

void QGM_DebugControl::UpdateHeapMonitor() {
    QGM_HeapMonitor& monitor = m_heapMonitor;
    int block;
    const int free = bkHeapFreeSpace(&block);
    // Taken every frame, ahead of the countdown, so a short dip between two samples still counts.
    monitor.minimumFree = std::min(monitor.minimumFree, free);
    monitor.minimumBlock = std::min(monitor.minimumBlock, block);
    monitor.countdown -= g_frame.m_frameTime;
    if (monitor.countdown > 0) return;

    // Adding keeps the overshoot: a countdown of -0.5 becomes 1.5, and the average interval stays
    // two seconds. After a very long frame it may remain below zero, and the next frame samples
    // again.
    monitor.countdown += kSampleSeconds;
    // Goes from 89 back to 0 and so overwrites the oldest sample.
    monitor.position = (monitor.position + 1) % QGM_HeapMonitor::kSamples;
    auto set = [&](QGM_HeapMonitor::Curve curve, int bytes) { monitor.samples[curve][monitor.position] = bytes; };
    set(QGM_HeapMonitor::FREE, free);
    set(QGM_HeapMonitor::LARGESTBLOCK, block);
    set(QGM_HeapMonitor::USEDBYPACKAGES, int(g_heapsize) - g_packageManager->GetMemoryUsed());
    set(QGM_HeapMonitor::NEEDEDBYPACKAGES, int(g_heapsize) - g_packageManager->GetMemoryNeeded());
}

// ---- Choices

void QGM_DebugControl::ToggleDebugCamera() {
    m_debugCameraOn = !m_debugCameraOn;
    if (m_debugCameraOn) {
        // Read before the switch, while the view is still the game's, so the flight starts where
        // the player was looking from.
        m_camera->SetPosition(bViewInfo.position[0], bViewInfo.position[1], bViewInfo.position[2]);
        m_camera->SetTilt(0);
        // The instance returned here is what the switch back hands to baSetCameraInstance.
        m_gameCamera = m_camera->Activate();
    } else {
        baSetCameraInstance(m_gameCamera);
    }
}

// The callers flip their flag first, so the display is set up again with the new value.
static void ReopenDisplay() {
    g_displaySettings.CloseDisplay();
    g_displaySettings.SetupDisplay(-1, -1);
}

void QGM_DebugControl::ToggleFullScreen() {
    g_displaySettings.m_fullScreen = !g_displaySettings.m_fullScreen;
    ReopenDisplay();
}

namespace {

enum MenuGroup { PAGES = 1, SPEEDS };

// The index is added to kDebugItemSpeeds to make the item's id, and the callback takes it off
// again, so both follow this order.
constexpr struct {
    const char* name;
    float timeScale;
    bool slowStepping;
} kSpeeds[] = {{"Normal", 1, false}, {"Fast", 2, false}, {"Slow", 0.25f, false}, {"Frame drop", 1, true}};

}  // namespace

void QGM_DebugControl::CreateGUI() {
    constexpr char kMenu[] = "debug";
    // Items name their callback by this string. Those made with a reference get none, as they are
    // given the address of the value itself.
    g_gui->RegisterCallback(kMenu, GuiCallback_Debug, nullptr);
    g_gui->AddMenu("Debug", nullptr);
    g_gui->AddItem("PAL Mode", QGM_DEBUGITEM_PALMODE, kMenu, "Debug", g_displaySettings.m_palMode);
    g_gui->AddItem("Full Screen", QGM_DEBUGITEM_FULLSCREEN, kMenu, "Debug", g_displaySettings.m_fullScreen);
    g_gui->AddItem("Use render target", QGM_DEBUGITEM_RENDERTARGET, kMenu, "Debug", g_useRenderTarget);
    g_gui->AddBooleanRefItem("Show debug", 0, nullptr, "Debug", &m_show);
    g_gui->AddMenu("Debug Mode", "Debug");
    for (int i = 0; i < QGM_DEBUG_COUNT; ++i)
        g_gui->AddItem(g_debugPages[i].name, kDebugItemPages + i, kMenu, "Debug Mode", i == m_page, 1, PAGES);
    g_gui->AddMenu("Resource Types", "Debug");
    for (int i = 0; i < QGM_RESOURCE_COUNT; ++i)
        g_gui->AddBooleanRefItem(g_resourceTypeNames[i], 0, nullptr, "Resource Types", &m_showResourceType[i]);
    g_gui->AddIntRefItem("Timer threshold", 0, nullptr, "Debug", &g_timerThreshold, 1);
    g_gui->AddMenu("Game Speed", "Debug");
    for (int i = 0; i < int(std::size(kSpeeds)); ++i) {
        const auto& [name, timeScale, slowStepping] = kSpeeds[i];
        // Both fields are compared because Normal and Frame drop share the scale 1. Exact
        // comparison works for speeds set from this same table.
        const bool current = g_frame.m_timeScale == timeScale && g_frame.m_slowStepping == slowStepping;
        g_gui->AddItem(name, kDebugItemSpeeds + i, kMenu, "Game Speed", current, 1, SPEEDS);
    }
    g_gui->AddItem("Use debug camera", QGM_DEBUGITEM_CAMERA, kMenu, "Debug", m_debugCameraOn);
    g_gui->AddBooleanRefItem("Fix debug camera", 0, nullptr, "Debug", &m_debugCameraFixed);
}

int QGM_DebugControl::GuiCallback_Debug(_QGM_GuiItem item, void*) {
    // Ids 0 to 3 are switches, 100 to 103 speeds and 200 to 212 pages. The result is 1 for an id
    // handled here and 0 for any other.
    switch (item.id) {
        case QGM_DEBUGITEM_PALMODE:
            g_displaySettings.m_palMode = !g_displaySettings.m_palMode;
            ReopenDisplay();
            return 1;
        case QGM_DEBUGITEM_FULLSCREEN: g_debug.ToggleFullScreen(); return 1;
        case QGM_DEBUGITEM_RENDERTARGET:
            g_useRenderTarget = g_useRenderTarget ? QGM_CAPTURE_NONE : QGM_CAPTURE_DRAW;
            return 1;
        case QGM_DEBUGITEM_CAMERA: g_debug.ToggleDebugCamera(); return 1;
    }
    if (item.id >= kDebugItemSpeeds && item.id < kDebugItemSpeeds + int(std::size(kSpeeds))) {
        // Id 102 gives entry 2, Slow, with a time scale of 0.25.
        const auto& speed = kSpeeds[item.id - kDebugItemSpeeds];
        g_frame.m_timeScale = speed.timeScale;
        g_frame.m_slowStepping = speed.slowStepping;
        return 1;
    }
    if (item.id < kDebugItemPages || item.id >= kDebugItemPages + QGM_DEBUG_COUNT) return 0;
    // Id 209 gives page 9, the console. Unlike ShowPage this leaves m_show alone; "Show debug" has
    // its own menu item.
    g_debug.m_page = QGM_EDebugPage(item.id - kDebugItemPages);
    return 1;
}

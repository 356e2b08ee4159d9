// Aids for development: text on the screen, the last lines of the log, a camera that flies, and pages about what
// goes on in the game. Start the game with "debug PAGE", or choose a page in the debug menus.
// Positions are display pixels from the screen's centre, y up. Colours run from 0 to 127.
#pragma once

#include <cstdarg>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

#include "core/colour.h"
#include "resources/resource.h"

struct _TBCameraInstance;
struct _TBTexture;
class CBFlyAroundCamera;
class QGM_FontResource;

enum QGM_EDebugPage {
    QGM_DEBUG_INPUT,
    QGM_DEBUG_MEMORY,
    QGM_DEBUG_HEAP,  // empty
    QGM_DEBUG_TIMERS,
    QGM_DEBUG_FRAMETIME,
    QGM_DEBUG_PACKAGES,
    QGM_DEBUG_GAMESTATES,
    QGM_DEBUG_RESOURCES,
    QGM_DEBUG_RESOURCESTATS,
    QGM_DEBUG_CONSOLE,
    QGM_DEBUG_EFFECTS,
    QGM_DEBUG_ACTORS,
    QGM_DEBUG_LIGHTS,
    QGM_DEBUG_COUNT
};

// Items of its menu. Those of the game's speeds are normal, fast, slow, and half a second a frame.
enum QGM_EDebugItem {
    QGM_DEBUGITEM_PALMODE,
    QGM_DEBUGITEM_FULLSCREEN,
    QGM_DEBUGITEM_RENDERTARGET,
    QGM_DEBUGITEM_CAMERA
};
constexpr int kDebugItemSpeeds = 100, kDebugItemPages = 200;

enum QGM_ELogLevel { QGM_LOG_NONE, QGM_LOG_ERROR, QGM_LOG_WARNING, QGM_LOG_MESSAGE };

constexpr int kLogLines = 24;

struct QGM_LogLine {
    char text[128] = {};
    QGM_ELogLevel level = QGM_LOG_NONE;
};

// What the memory page shows, a sample every two seconds.
struct QGM_HeapMonitor {
    static constexpr int kSamples = 90;
    enum Curve { LARGESTBLOCK, FREE, USEDBYPACKAGES, NEEDEDBYPACKAGES, CURVES };

    int samples[CURVES][kSamples] = {};
    int position = 0;  // of the newest sample
    int minimumFree = 0, minimumBlock = 0;
    float countdown = 0;
};

class QGM_DebugControl {
  public:
    QGM_DebugControl();
    ~QGM_DebugControl();

    void Init();  // after the resource manager was made
    void Shutdown();
    void Update();
    void Draw();
    void ShowPage(std::string_view word);  // QGM_DebugPage::Word

    // With NULL in the debug font.
    void ScreenPrint(float x, float y, const char* text, int red, int green, int blue, QGM_FontResource* font);
    void ScreenPrintRect(float x, float y, float width, float height, const char* text, int red, int green,
                         int blue);
    void DrawRectangle(float x, float y, float width, float height, int red, int green, int blue, int alpha,
                       _TBTexture* texture);
    void ScreenFade(int alpha);

    // Lines go to the engine's log in full; the last ones are kept.
    [[gnu::format(printf, 2, 3)]] void PrintError(const char* format, ...);
    [[gnu::format(printf, 2, 3)]] void PrintWarning(const char* format, ...);
    [[gnu::format(printf, 2, 3)]] void PrintMessage(const char* format, ...);
    const QGM_LogLine& GetLogLine(int index) const {  // from the oldest, 0
        return m_log[(m_logPosition + index) % kLogLines];
    }

    void ToggleDebugCamera();
    void ToggleFullScreen();

    QGM_FontResource* GetFont() const { return m_font; }

    void CreateGUI();
    static int GuiCallback_Debug(struct _QGM_GuiItem item, void* context);

    bool m_show = false;
    QGM_EDebugPage m_page = QGM_DEBUG_CONSOLE;
    bool m_showResourceType[QGM_RESOURCE_COUNT];
    bool m_debugCameraOn = false;
    bool m_debugCameraFixed = false;
    char m_lastError[128] = {};
    QGM_HeapMonitor m_heapMonitor;

  private:
    [[gnu::format(printf, 3, 0)]] void Log(QGM_ELogLevel level, const char* format, va_list arguments);
    void InitHeapMonitor();
    void UpdateHeapMonitor();

    std::unique_ptr<CBFlyAroundCamera> m_camera;
    _TBCameraInstance* m_gameCamera = nullptr;  // to return to
    QGM_FontResource* m_font = nullptr;
    QGM_LogLine m_log[kLogLines];
    int m_logPosition = 0;  // of the next line
};

inline QGM_DebugControl g_debug;

[[gnu::format(printf, 1, 2)]] std::string FormatText(const char* format, ...);
// In the debug font.
[[gnu::format(printf, 4, 5)]] void Print(float x, float y, QGM_Colour colour, const char* format, ...);

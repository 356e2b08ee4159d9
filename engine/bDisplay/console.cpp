/*
 * Keeps the latest lines of printed text in a ring and draws the finished ones as a debug overlay.
 * One window exists at a time; while there is none the calls that print, format or render do
 * nothing, so settings made before enabling it are lost. Text is formatted, split into lines and
 * stored on printing, and drawn only when bRenderConsoleWindow runs with a font set.
 */
#include "bDisplay/console.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <utility>

#include "bDisplay/debugDraw.h"
#include "bDisplay/font.h"
#include "bDisplay/renderState.h"
#include "bDisplay/view.h"
#include "bKernel/heap.h"
#include "bKernel/log.h"
#include "bKernel/text.h"
#include "bMaths/matrix.h"

constexpr int kLines = 80;
constexpr int kLineUnits = 1024;  // with the terminator

class CBConsoleWindow {
  public:
    void Clear();
    void SetRect(int x, int y, int width, int height);
    void SetFont(_TBFont* font, float scale, int red, int green, int blue, int alpha);
    void Show(int shown) { m_shown = shown; }
    void Print(const char* text);
    void Render() const;

  private:
    void EndLine();
    int ShownLines() const;

    char16_t m_lines[kLines][kLineUnits] = {};  // a ring
    int m_line = 0, m_column = 0;
    _TBFont* m_font = nullptr;
    int m_red = 127, m_green = 127, m_blue = 127, m_alpha = 127;
    int m_x = -100, m_y = 100, m_width = 200, m_height = 200;
    int m_shown = 1;
    float m_scale = 1;
};

static CBConsoleWindow* consoleWindow;

// A wanted value of -1 keeps the old one, so -1 itself can't be set, not even as a coordinate.
static void Set(int& value, int wanted) {
    if (wanted != -1) value = wanted;
}

void CBConsoleWindow::Clear() {
    // Every line is emptied, because rendering also reaches ring lines that have not been written
    // since. Font, place and visibility stay.
    std::fill_n(&m_lines[0][0], kLines * kLineUnits, u'\0');
    m_line = m_column = 0;
}

void CBConsoleWindow::SetRect(int x, int y, int width, int height) {
    Set(m_x, x);
    Set(m_y, y);
    Set(m_width, width);
    Set(m_height, height);
}

void CBConsoleWindow::SetFont(_TBFont* font, float scale, int red, int green, int blue, int alpha) {
    m_font = font;
    // The scale is a divisor when rendering, so 0 becomes 1.
    m_scale = scale == 0 ? 1 : scale;
    Set(m_red, red);
    Set(m_green, green);
    Set(m_blue, blue);
    Set(m_alpha, alpha);
}

void CBConsoleWindow::EndLine() {
    m_lines[m_line][m_column] = 0;
    m_column = 0;
    m_line = (m_line + 1) % kLines;
}

// Both a line feed and the two characters \n end a line.
void CBConsoleWindow::Print(const char* text) {
    bool escaped = false;
    for (; *text; ++text) {
        if (*text == '\\') {
            // The backslash itself is never stored: before an n it ends the line, before anything
            // else it vanishes. The state is local, so a pair split over two calls doesn't end a
            // line.
            escaped = true;
            continue;
        }
        if (*text == '\n' || (escaped && *text == 'n')) {
            EndLine();
        } else if (m_column < kLineUnits - 1) {
            // The cast keeps characters above 127 in the range 128 to 255 instead of
            // sign-extending them. Once 1023 units are stored, the rest of the line is dropped.
            m_lines[m_line][m_column++] = uint8_t(*text);
        }
        escaped = false;
    }
    m_lines[m_line][m_column] = 0;
}

int CBConsoleWindow::ShownLines() const {
    const float height = float(m_height) / m_scale;
    // One line less than the ring holds, since the line being written isn't shown. A height of 200
    // at scale 2 with a font height of 12.5 gives 100 / 12, so 8 lines.
    return int(std::clamp(height / std::floor(m_font->height), 0.0f, float(kLines - 1)));
}

void CBConsoleWindow::Render() const {
    if (!m_shown || !m_font) return;
    bBeginDebugPicture();
    bdPushRenderState(BRENDERSTATE_OBJECTMATRIX, 1);
    float matrix[4][4];
    bmMatScale(matrix, m_scale, m_scale, 1);
    bdSetObjectMatrix(matrix);

    // The matrix scales positions too, so they are divided first: x -100 at scale 2 is passed as
    // -50 and lands on -100 again.
    float y = float(m_y) / m_scale;
    for (int back = ShownLines(); back > 0; --back, y -= m_font->height) {
        // Runs from the oldest shown line to the last finished one. Adding kLines keeps the index
        // from going negative: with m_line 2 and back 5 it is 77.
        const char16_t* line = m_lines[(m_line - back + kLines) % kLines];
        bdPrintFontLite(m_font, line, bkStringLength16(line), float(m_x) / m_scale, y, m_red, m_green, m_blue,
                        m_alpha);
    }

    bdPopRenderState(BRENDERSTATE_OBJECTMATRIX);
    bEndDebugPicture();
}

void bdEnableConsoleWindow(int enable) {
    if (!enable) {
        // The pointer is cleared before the window is deleted. Enabling a window that exists keeps
        // it with its text.
        bkHeapDelete(std::exchange(consoleWindow, nullptr), "consoleWindow");
    } else if (!consoleWindow) {
        bkHeapGroupPush("ConsoleWindow");
        consoleWindow = bkHeapNew<CBConsoleWindow>(BHEAP_DISPLAY);
        bkHeapGroupPop();
        if (!consoleWindow) {
            bkPrintf("bdEnableConsoleWindow: OUT OF MEMORY, console window not enabled\n");
        }
    }
}

void bdConsoleWindowPrintf(const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    bdConsoleWindowVPrintf(format, arguments);
    va_end(arguments);
}

void bdConsoleWindowVPrintf(const char* format, va_list arguments) {
    if (!consoleWindow) return;
    char text[2048];
    // Cuts the formatted text off after 2047 characters, terminator not counted.
    std::vsnprintf(text, sizeof text, format, arguments);
    consoleWindow->Print(text);
}

void bdResetConsoleWindow() {
    if (consoleWindow) consoleWindow->Clear();
}

void bdFormatConsoleWindow(int x, int y, int height) {
    // Passes -1 to leave the width as it is.
    if (consoleWindow) consoleWindow->SetRect(x, y, -1, height);
}

void bdSetConsoleWindowFont(_TBFont* font, float scale, int red, int green, int blue, int alpha) {
    if (consoleWindow) consoleWindow->SetFont(font, scale, red, green, blue, alpha);
}

void bdShowConsoleWindow(int shown) {
    if (consoleWindow) consoleWindow->Show(shown);
}

void bRenderConsoleWindow() {
    if (consoleWindow) consoleWindow->Render();
}

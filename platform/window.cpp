/*
 * Shows the console's picture in an SDL window and collects the keys. The main thread opens the
 * window, calls UpdateWindow again and again and closes it at the end; drawing and events stay
 * there. The console's threads leave a new picture under a mutex, and keys, title notes and the
 * reset cross over in atomics. Flags say what has to be done anew, and UpdateWindow clears each of
 * them before it does the work.
 */
#include "window.h"

#include <SDL.h>

#include <array>
#include <atomic>
#include <cstdio>
#include <cstdlib>
#include <mutex>
#include <string>
#include <string_view>
#include <utility>

#include "run.h"
#include "service.h"

namespace {

constexpr int kRasterWidth = 640, kRasterHeight = 480;
constexpr int kWaitMilliseconds = 10;
constexpr SDL_Scancode kFullScreenKey = SDL_SCANCODE_F11, kResetKey = SDL_SCANCODE_F12;
constexpr uint32_t kResetMilliseconds = 1000;  // a slip beside the full-screen key costs nothing

SDL_Window* g_window = nullptr;
SDL_Renderer* g_renderer = nullptr;

struct Key {
    // Pressed stays set after the key is up, so a tap between two questions of the console is not
    // lost.
    std::atomic<bool> held, pressed;
};
std::array<Key, SDL_NUM_SCANCODES> g_keys;
uint32_t g_resetKeyDown = 0;  // since when; 0 when it is up or has done its work
std::atomic<bool> g_reset = false;

std::array<std::atomic<const char*>, TITLE_NOTES> g_titleNotes;
// Begins true so that the first UpdateWindow writes the title.
std::atomic<bool> g_newTitle = true;

std::mutex g_scanoutMutex;
Scanout g_scanout;
std::atomic<bool> g_redraw = true;

struct DestroyTexture {
    void operator()(SDL_Texture* texture) const { SDL_DestroyTexture(texture); }
};
using Texture = std::unique_ptr<SDL_Texture, DestroyTexture>;

Texture MakeTexture(SDL_TextureAccess access, int width, int height, SDL_ScaleMode scaling) {
    Texture texture(SDL_CreateTexture(g_renderer, SDL_PIXELFORMAT_RGBA32, access, width, height));
    // Pixels replace what is below them, whatever their alpha says.
    SDL_SetTextureBlendMode(texture.get(), SDL_BLENDMODE_NONE);
    SDL_SetTextureScaleMode(texture.get(), scaling);
    return texture;
}

// Grown by whole factors first, the picture stays sharp when it is then fitted smoothly to the window.
Texture EnlargePicture(const Picture& picture) {
    int windowWidth = 0, windowHeight = 0;
    SDL_GetRendererOutputSize(g_renderer, &windowWidth, &windowHeight);
    // Rounded up, so the enlarged picture is at least as big as the window: 640 pixels in a window
    // of 960 give (960 + 639) / 640 = 2, a width of 1280.
    const int across = (windowWidth + picture.width - 1) / picture.width;
    const int down = (windowHeight + picture.height - 1) / picture.height;

    const Texture small =
        MakeTexture(SDL_TEXTUREACCESS_STREAMING, picture.width, picture.height, SDL_ScaleModeNearest);
    SDL_UpdateTexture(small.get(), nullptr, picture.pixels.data(), picture.width * int(sizeof(uint32_t)));
    Texture large =
        MakeTexture(SDL_TEXTUREACCESS_TARGET, picture.width * across, picture.height * down, SDL_ScaleModeLinear);
    SDL_SetRenderTarget(g_renderer, large.get());
    // The small texture is scaled to the nearest pixel, which turns each pixel into a block of
    // across by down.
    SDL_RenderCopy(g_renderer, small.get(), nullptr, nullptr);
    // Back to the window, where Draw copies the result.
    SDL_SetRenderTarget(g_renderer, nullptr);
    return large;
}

void Draw(const Scanout& scanout) {
    SDL_SetRenderDrawColor(g_renderer, 0, 0, 0, 255);
    SDL_RenderClear(g_renderer);
    // An empty picture would make EnlargePicture divide by zero.
    if (scanout.picture && !scanout.picture->pixels.empty()) {
        const Texture picture = EnlargePicture(*scanout.picture);
        // In units of the 640 x 480 raster; SDL scales them to the window because of the logical
        // size set in OpenWindow.
        const SDL_Rect place{scanout.x, scanout.y, scanout.width, scanout.height};
        SDL_RenderCopy(g_renderer, picture.get(), nullptr, &place);
    }
    SDL_RenderPresent(g_renderer);
}

void ToggleFullScreen() {
    const bool full = SDL_GetWindowFlags(g_window) & SDL_WINDOW_FULLSCREEN_DESKTOP;
    SDL_SetWindowFullscreen(g_window, full ? 0 : SDL_WINDOW_FULLSCREEN_DESKTOP);
    // The state before the change: who leaves full screen gets the cursor back.
    SDL_ShowCursor(full);
}

// A letter is the key that bears it, wherever the host's layout has it.
SDL_Scancode KeyOf(const SDL_Keysym& key) {
    const bool letter = key.sym >= SDLK_a && key.sym <= SDLK_z;
    // On a French keyboard the key that bears A stands where Q is elsewhere, and gives
    // SDL_SCANCODE_A. Other keys go by their place.
    return letter ? SDL_Scancode(SDL_SCANCODE_A + (key.sym - SDLK_a)) : key.scancode;
}

void HandleKey(const SDL_KeyboardEvent& event) {
    // Repeats would set pressed again while a key is held, and would start the time of the reset
    // key anew.
    if (event.repeat) return;
    const SDL_Scancode code = KeyOf(event.keysym);
    const bool down = event.type == SDL_KEYDOWN;
    g_keys[code].held = down;
    if (down) g_keys[code].pressed = true;
    if (down && code == kFullScreenKey) ToggleFullScreen();
    if (code == kResetKey) g_resetKeyDown = down ? SDL_GetTicks() : 0;
}

void TimeReset() {
    // The unsigned difference stays right when SDL's milliseconds wrap round. A key down since
    // 5000 does its work from 6000 on.
    if (!g_resetKeyDown || SDL_GetTicks() - g_resetKeyDown < kResetMilliseconds) return;
    // Cleared so that one long hold gives one reset; the key must go up and down again for
    // another.
    g_resetKeyDown = 0;
    g_reset = true;
}

void Handle(const SDL_Event& event) {
    if (event.type == SDL_QUIT) WantClosing();
    if (event.type == SDL_KEYDOWN || event.type == SDL_KEYUP) HandleKey(event.key);
    // The window may have been uncovered or resized, which needs a new drawing though the picture
    // is the same.
    if (event.type == SDL_WINDOWEVENT) g_redraw = true;
}

// Without a screen SDL falls back to drawing into memory, unless somebody chose that.
bool SomebodySees() {
    return SDL_GetHint(SDL_HINT_VIDEODRIVER) || std::string_view(SDL_GetCurrentVideoDriver()) != "offscreen";
}

void WriteTitle() {
    std::string title = "Garno Vantle";
    for (const char* note : g_titleNotes)
        if (note) title += std::string(" - ") + note;
    SDL_SetWindowTitle(g_window, title.c_str());
}

}  // namespace

void OpenWindow() {
    // The order counts: SDL has a current video driver to ask about only after it was started.
    const bool screen = SDL_Init(SDL_INIT_VIDEO) == 0 && SomebodySees() &&
                        SDL_CreateWindowAndRenderer(960, 720, SDL_WINDOW_RESIZABLE, &g_window, &g_renderer) == 0;
    if (!screen) {
        std::fprintf(stderr, "There is no screen for the game's window; --headless runs without one\n");
        std::exit(HOST_EXIT_NO_SCREEN);
    }
    // Keeps the shape of 4 to 3 in a window of any other, with bars beside the picture.
    SDL_RenderSetLogicalSize(g_renderer, kRasterWidth, kRasterHeight);
    SDL_RenderSetVSync(g_renderer, 1);
    // Started here, once and for all devices, since SDL must not start things while another thread uses it.
    SDL_InitSubSystem(SDL_INIT_GAMECONTROLLER);
    // Sound is not essential: the speakers are then left closed and the game runs on.
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0) std::fprintf(stderr, "There is no sound (%s)\n", SDL_GetError());
}

void UpdateWindow() {
    SDL_Event event;
    // Waits for the first event, then takes the rest without waiting. After 10 milliseconds
    // without one it goes on, since the reset key has to be timed all the same.
    if (SDL_WaitEventTimeout(&event, kWaitMilliseconds)) do
            Handle(event);
        while (SDL_PollEvent(&event));
    TimeReset();
    if (g_newTitle.exchange(false)) WriteTitle();
    if (!g_redraw.exchange(false)) return;
    // Copied under the lock but drawn outside it, so the console doesn't wait for the screen. The
    // copy shares ownership of the picture and keeps it alive while it is drawn.
    const Scanout scanout = [] {
        const std::lock_guard lock(g_scanoutMutex);
        return g_scanout;
    }();
    Draw(scanout);
}

void CloseWindow() {
    SDL_DestroyRenderer(g_renderer);
    SDL_DestroyWindow(g_window);
    SDL_Quit();
}

void ShowInWindow(const Scanout& scanout) {
    const std::lock_guard lock(g_scanoutMutex);
    // Pictures are compared by pointer, not by pixels. The same one at the same place needs no new
    // drawing.
    if (scanout == g_scanout) return;
    g_scanout = scanout;
    g_redraw = true;
    // Handle does nothing with this event; it ends the wait in UpdateWindow early.
    SDL_Event wake{.type = SDL_USEREVENT};
    SDL_PushEvent(&wake);
}

void LeaveWindow() { SDL_TLSCleanup(); }

// The scancode is used as an index and must be below SDL_NUM_SCANCODES.
bool KeyHeld(int scancode) { return g_keys[scancode].held; }
bool TakeKeyPress(int scancode) { return g_keys[scancode].pressed.exchange(false); }

void TellInTitle(TitleNote note, const char* text) {
    // Compares pointers, not letters. The text is read later by the window's thread, so it must
    // stay valid and unchanged.
    if (g_titleNotes[note].exchange(text) != text) g_newTitle = true;
}

bool TakeReset() { return g_reset.exchange(false); }

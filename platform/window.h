// The window on the host's screen, and its keys.
//
// The window belongs to the process's main thread, so it lives on whatever the console does. ShowInWindow and the
// keys are for the console.
#pragma once

#include <memory>

#include "frameBuffer.h"

void OpenWindow();    // ends the process when the host has no screen
void UpdateWindow();  // waits a short time for something to do
void CloseWindow();

// A picture at its place on the visible raster, 640 x 480, whose rest is black.
struct Scanout {
    std::shared_ptr<const Picture> picture;  // none: all is black
    int x = 0;
    int y = 0;
    int width = 0;
    int height = 0;
    bool operator==(const Scanout&) const = default;
};
void ShowInWindow(const Scanout& scanout);
void LeaveWindow();  // frees what SDL keeps for the console's main thread, at its end

bool TakeReset();  // once for each time that the reset key was held for a second

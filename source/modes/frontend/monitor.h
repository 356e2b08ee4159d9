// The monitor in which the options and the name entry stand, and the other pictures of its package.
#pragma once

#include <span>

#include "overlays/textureOverlay.h"

class QGM_OverlaySet;

constexpr char kMonitorPackage[] = "general\\options";

struct QGM_MonitorPicture {
    const char* file;
    float x, y;  // of its centre
    float width, height;
    uint32_t extStyle = 0;  // QGM_EPictureStyle
};

// What is added first lies on top.
QGM_TextureOverlay* AddPicture(QGM_OverlaySet* set, const QGM_MonitorPicture& picture);
void AddPictures(QGM_OverlaySet* set, std::span<const QGM_MonitorPicture> pictures);
void AddMonitor(QGM_OverlaySet* set);

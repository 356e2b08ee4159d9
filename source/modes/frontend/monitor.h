// The monitor in which the options and the name entry stand, and the other pictures of its package.
#pragma once

#include <span>

#include "overlays/pieces.h"

constexpr char kMonitorPackage[] = "general\\options";

struct QGM_MonitorPicture {
    const char* file;
    QGM_PictureRow place;
};

QGM_TextureOverlay* AddPicture(QGM_OverlaySet* set, const QGM_MonitorPicture& picture);
void AddPictures(QGM_OverlaySet* set, std::span<const QGM_MonitorPicture> pictures);
void AddMonitor(QGM_OverlaySet* set);

/*
 * Puts pictures from one package into an overlay set. A row gives a file and a place, a table of
 * rows goes through the single form one by one, and the monitor is a fixed table of that kind. Its
 * right side is the left side's file, mirrored.
 */
#include "monitor.h"

#include "resources/fileResources.h"
#include "resources/resourceManager.h"

constexpr QGM_MonitorPicture kMonitor[] = {
    {"monitor_sign.tga", {0, 172, 192, 76}},
    {"monitor_side.tga", {-176, -20, 64, 360}},
    {"monitor_middle.bmp", {0, -20, 288, 360}},
    {"monitor_side.tga", {176, -20, 64, 360, kUntinted, QGM_STYLE_BLENDED, QGM_PICTURE_MIRRORX}},
};

QGM_TextureOverlay* AddPicture(QGM_OverlaySet* set, const QGM_MonitorPicture& picture) {
    auto* texture =
        g_resourceManager->AddResource(new QGM_TextureResource(PackageCRC(kMonitorPackage), picture.file));
    return AddPicture(set, texture, picture.place);
}

void AddPictures(QGM_OverlaySet* set, std::span<const QGM_MonitorPicture> pictures) {
    for (const QGM_MonitorPicture& picture : pictures) AddPicture(set, picture);
}

void AddMonitor(QGM_OverlaySet* set) { AddPictures(set, kMonitor); }

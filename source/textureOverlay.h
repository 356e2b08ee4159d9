/*
 * An overlay built from a texture resource; the constructor keeps none of its arguments.
 */
#pragma once

#include "overlay.h"

class QGM_TextureResource;

class QGM_TextureOverlay : public QGM_Overlay {
  public:
    QGM_TextureOverlay(float, float, float, float, QGM_TextureResource*, float, float, float, float, uint32_t,
                       uint32_t) {}
};

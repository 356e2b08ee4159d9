// An element on the screen. Not drawn yet.
#pragma once

#include "gameObject.h"

// Names the value that SetInfoIdx or AlterToIdx is aimed at.
enum QGM_EOverlayInfoType {
    QGM_INFO_ROTATION,
    QGM_INFO_SCALE,
    QGM_INFO_POSITION,
    QGM_INFO_COLOUR,
    QGM_INFO_COLOUR2
};

// The values are separate bits, so styles can be joined with | in one uint32_t.
enum QGM_EOverlayStyle : uint32_t {
    QGM_STYLE_LEFT = 0x1,
    QGM_STYLE_BLENDED = 0x20,
    QGM_STYLE_ADDITIVE = 0x40,
    QGM_STYLE_SUBTRACTIVE = 0x80,
};

enum QGM_EOverlayTaskFlag : uint32_t { QGM_TASK_LOOP = 0x1 };

class QGM_Overlay : public QGM_Object {
  public:
    // Virtual because QGM_OverlaySet deletes its overlays through pointers to this base class.
    virtual ~QGM_Overlay() = default;
    void SetInfoIdx(QGM_EOverlayInfoType, int, float) {}
    void AlterToIdx(QGM_EOverlayInfoType, int, float, float, float, uint32_t, uint32_t) {}
};

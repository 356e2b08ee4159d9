// A camera that circles around a point which it always looks at.
#pragma once

#include <limits>

#include "cameras/cameraBase.h"

enum EBPivotOption : uint32_t { BPIVOT_INVERT = 2 };

class CBPivotCamera : public CBCameraBase {
  public:
    CBPivotCamera();
    void Update(float timeStep) override;

    // Speed in units of the world for each unit of time.
    void SetInfo(float x, float y, float z, float pitch, float yaw, float extra, float zoomSpeed, uint32_t options);
    void SetFocus(float x, float y, float z);
    void SetDistance(float distance, float minimum, float maximum);
    void SetChannels(_TBIInputChannel* leftRight, _TBIInputChannel* upDown, _TBIInputChannel* forwardBack,
                     _TBIInputChannel* turbo, _TBIInputChannel* slow);
    void TakeBackZoom();  // the stick as it is held now was meant for something else

    float focus[4] = {0, 0, 0, 1};
    float distance = 100, minimum = 1, maximum = 100000;
    float floor = -std::numeric_limits<float>::infinity();  // a height that the eye doesn't sink below
    float extra = 0;                                        // the caller's

  private:
    void StayAboveFloor();

    float m_zoomSpeed = 1;
    float m_settled = 100;  // the distance while the stick was last at rest
};

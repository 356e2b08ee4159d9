// A camera that flies freely through the scene.
#pragma once

#include "cameras/cameraBase.h"

enum EBFlyAroundOption : uint32_t { BFLYAROUND_INVERTPITCH = 1 };

class CBFlyAroundCamera : public CBCameraBase {
  public:
    CBFlyAroundCamera();
    void Update(float timeStep) override;

    // Speed in units of the world for each unit of time.
    void SetInfo(float x, float y, float z, float pitch, float yaw, float extra, float speed, uint32_t options);
    void SetPosition(float x, float y, float z);
    void SetChannels(_TBIInputChannel* leftRight, _TBIInputChannel* upDown, _TBIInputChannel* forwardBack,
                     _TBIInputChannel* strafe, _TBIInputChannel* turbo, _TBIInputChannel* slow);

    float position[4] = {0, 0, 0, 1};
    float extra = 0;  // the caller's

  private:
    float m_speed = 1.0f / kPadFull;
};

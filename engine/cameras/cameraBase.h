// Cameras that a developer steers with a pad: call Update once a frame, after biReadDevices.
// A camera is its own camera instance and shows its view while it is the current one.
#pragma once

#include <span>

#include "bActor/camera.h"
#include "bInput/input.h"
#include "bKernel/heap.h"

// NULL: not steered by it.
struct BCameraChannels {
    _TBIInputChannel* leftRight = nullptr;
    _TBIInputChannel* upDown = nullptr;
    _TBIInputChannel* forwardBack = nullptr;
    _TBIInputChannel* strafe = nullptr;
    _TBIInputChannel* turbo = nullptr;
    _TBIInputChannel* slow = nullptr;
};

struct BCameraBinding {
    _TBIInputChannel* BCameraChannels::*channel;
    const char* name;
    int type;
    uint32_t input;
};

class CBCameraBase : public _TBCameraInstance, public BHeapObject {
  public:
    CBCameraBase(const CBCameraBase&) = delete;
    virtual ~CBCameraBase();
    virtual void Update(float timeStep) = 0;

    _TBCameraInstance* Activate() { return baSetCameraInstance(this); }  // returns the one that was current
    void SetupAutoBindings(int port);                                    // -1: no pad
    void SetOrientation(float pitch, float yaw, float tilt);
    void SetTilt(float tilt) { this->tilt = tilt; }

    float pitch = 0, yaw = 0, tilt = 0;
    uint32_t options = 0;

  protected:
    CBCameraBase(std::span<const BCameraBinding> bindings, const _TBCameraInstanceControl& source,
                 const _TBCameraInstanceControl& target);

    void Turn(bool invertPitch, bool invertYaw);
    float HurriedStep(float timeStep) const;  // longer or shorter while Turbo or Slow is held
    static int Value(const _TBIInputChannel* channel) { return channel ? channel->value : 0; }

    BCameraChannels m_channels;

  private:
    std::span<const BCameraBinding> m_bindings;
    _TBIChannelMap* m_map = nullptr;
};

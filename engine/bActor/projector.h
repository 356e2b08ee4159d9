// Projectors throw a texture onto the geometry that is drawn while they are enabled.
// A shadow projector's texture is the picture of an actor, drawn in one colour from the projector's point of view.
// Setters take effect at once; what is followed is taken over by Update and must live as long.
#pragma once

#include <cstdint>

#include "bActor/renderMode.h"
#include "bKernel/heap.h"

struct _TBActorInstance;
struct _TBRenderTarget;

enum EBProjectorControl : int32_t {
    BPROJECTOR_LOOKAT,  // the eye looks at the focus
    BPROJECTOR_ORBIT    // the eye is at a distance from the focus, against its orientation
};

enum EBProjectorFlag : uint32_t {
    BPROJECTOR_SHOWMASK = 1,            // draws the lit volume when it is enabled
    BPROJECTOR_FILTERPICTURE = 0x40000  // a shadow's picture goes through the display's copy filter
};

class CBProjector : public BHeapObject {
  public:
    CBProjector(EBProjectorControl control, uint32_t flags);
    CBProjector(const CBProjector&) = delete;
    virtual ~CBProjector() = default;
    virtual void Enable(int stage) = 0;
    // For every object that is drawn while it is enabled.
    virtual void SetRecievingGeometryMatrix(const float (*matrix)[4]) = 0;
    virtual void Disable(int stage) = 0;

    void CalcProjectionMatrix();
    void UpdateOrientationPosition();
    void Update();

    void SetFocus(float x, float y, float z);
    void SetFocus(const float* point, int follow);
    void FocusOnActor(_TBActorInstance* instance, const float* offset, int follow);  // NULL: at its middle height
    void SetPosition(float x, float y, float z);
    void SetPosition(const float* point, int follow);
    // A distance of 0 keeps the old one.
    void SetOrientation(float x, float y, float z, float distance);
    void SetOrientation(const float* x, const float* y, const float* z, float distance);  // follows the angles
    void SetOrientation(const float* quaternion, float distance, int follow);
    void SetOrientation(const float (*matrix)[4], float distance, int follow);
    void SetViewInfo(float fovX, float fovY, float nearPlane, float farPlane);  // 0 keeps the old value
    void SetDistance(float distance);

    bool Reaches(const _TBActorInstance* instance) const;  // whether its picture may fall on that

    void DrawMaskFrustum(const float (*view)[4]);
    void Show();

  protected:
    void GetView(float (*view)[4]) const;

    EBProjectorControl m_control;
    uint32_t m_flags;
    float m_focus[4] = {0, 0, 0, 1};
    float m_eye[4] = {0, 0, -100, 1};
    float m_viewRotation[4][4];  // from the world's axes to the projector's, which looks along its z axis
    float m_distance = 100;
    float m_fovX, m_fovY;
    float m_near = 5, m_far = 5000;
    float m_projection[4][4];  // to the texture
    _TBActorInstance* m_actor = nullptr;

  private:
    void FollowNoOrientation(float distance);

    const float* m_followedFocus = nullptr;
    float m_focusOffset[4] = {};
    const float* m_followedEye = nullptr;
    const float* m_followedAngles[3] = {};
    const float* m_followedQuaternion = nullptr;
    const float (*m_followedMatrix)[4] = nullptr;
};

enum EBShadowProjectorStyle : int32_t {
    BSHADOWSTYLE_FRAMEBUFFER,  // on stage 0: drawing the surface again darkens what is in the frame buffer
    BSHADOWSTYLE_BOTH,         // the same, together with further shadows on the other stages
    BSHADOWSTYLE_SURFACE       // darkens the surface as it is drawn; not for stage 0, which has its own texture
};

enum EBShadowDrawFlag : uint32_t {
    BSHADOWDRAW_CLEAR = 1,
    BSHADOWDRAW_INTOTARGET = 2,
    BSHADOWDRAW_BACKTOSCREEN = 4,
};

// Without memory for its picture it does nothing. Enabling it on a stage disables the one that was there.
class CBShadowProjector : public CBProjector {
  public:
    CBShadowProjector(EBProjectorControl control, int width, int height, uint32_t flags, int colourBits);
    ~CBShadowProjector() override;

    _TBRenderTarget* GetPicture() const { return m_target; }  // NULL without memory
    void SetShadowDensity(int density);  // the brightness of the shadow: 0 is black, 255 invisible
    void DrawActorInstance(_TBActorInstance* instance, uint32_t passes, uint32_t flags);  // NULL: the one in focus

    void Enable(int stage) override { Enable(stage, BSHADOWSTYLE_FRAMEBUFFER); }
    void Enable(int stage, EBShadowProjectorStyle style);
    void SetRecievingGeometryMatrix(const float (*matrix)[4]) override;
    void Disable(int stage) override;

  private:
    _TBRenderTarget* m_target;
    _TBColourData m_density = {64, 64, 64};
    int m_stage = 0;
    EBShadowProjectorStyle m_style[8] = {};  // by stage
    float m_worldToTexture[4][4];
};

extern CBProjector* bActiveProjector[8];  // by stage

// Projectors throw a texture onto the geometry that is drawn while they are enabled.
// A shadow projector's texture is the picture of an actor, drawn in one colour from the projector's point of view.
#pragma once

#include <cstdint>

struct _TBActorInstance;
struct _TBRenderTarget;

enum EBProjectorControl : int32_t {
    BPROJECTOR_LOOKAT,  // the eye looks at the focus
    BPROJECTOR_ORBIT    // the eye is at a distance from the focus, along the orientation
};

enum EBProjectorFlag : uint32_t {
    BPROJECTOR_SHOWMASK = 0x01,
    BPROJECTOR_FOLLOWFOCUS = 0x02,
    BPROJECTOR_FOLLOWANGLES = 0x04,
    BPROJECTOR_FOLLOWQUATERNION = 0x08,
    BPROJECTOR_FOLLOWMATRIX = 0x10,
    BPROJECTOR_FOLLOWEYE = 0x20,
};

class CBProjector {
  public:
    CBProjector(EBProjectorControl control, uint32_t flags);
    virtual ~CBProjector() = default;
    virtual void Enable(int stage) = 0;
    virtual void SetRecievingGeometryMatrix(const float (*matrix)[4]) = 0;
    virtual void Disable(int stage) = 0;

    void CalcProjectionMatrix();
    void UpdateOrientationPosition();
    void Update();  // takes over what is followed

    void SetFocus(float x, float y, float z);
    void SetFocus(const float* point, int follow);
    void FocusOnActor(_TBActorInstance* instance, const float* offset, int follow);
    void SetPosition(float x, float y, float z);
    void SetPosition(const float* point, int follow);
    // A distance of 0 keeps the old one.
    void SetOrientation(float x, float y, float z, float distance);
    void SetOrientation(const float* x, const float* y, const float* z, float distance);
    void SetOrientation(const float* quaternion, float distance, int follow);
    void SetOrientation(const float (*matrix)[4], float distance, int follow);
    void SetViewInfo(float fovX, float fovY, float nearPlane, float farPlane);  // 0 keeps the old value
    void SetDistance(float distance);

    void DrawMaskFrustum(const float (*view)[4]);
    void Show();

  protected:
    EBProjectorControl m_control;
    float m_focus[4] = {0, 0, 0, 1};
    float m_eye[4] = {0, 0, -100, 1};
    float m_viewRotation[4][4] = {};
    float m_orientation[4][4] = {};
    float m_distance = 100;
    uint32_t m_flags;
    _TBActorInstance* m_actor = nullptr;
    float m_focusOffset[4] = {};
    const float* m_followedFocus = nullptr;
    const float* m_followedEye = nullptr;
    const void* m_followedOrientation[3] = {};
    float m_fovX, m_fovY;
    float m_focalX = 1, m_focalY = 1;
    float m_near = 5, m_far = 5000;
    float m_projection[4][4] = {};
    float m_textureScaleS = 0.5f, m_textureScaleT = 0.5f;
    int m_stage = 0;
    float m_worldToTexture[4][4] = {};
};

enum EBShadowProjectorStyle : int32_t {
    BSHADOWSTYLE_FRAMEBUFFER,  // darkens what is in the frame buffer
    BSHADOWSTYLE_BOTH,         // the frame buffer on stage 0, the surface on others
    BSHADOWSTYLE_SURFACE       // darkens the surface as it is drawn
};

class CBShadowProjector : public CBProjector {
  public:
    CBShadowProjector(EBProjectorControl control, int width, int height, uint32_t flags, int colourBits);
    ~CBShadowProjector() override;

    void SetShadowDensity(int density);
    void DrawActorInstance(_TBActorInstance* instance, uint32_t passes, uint32_t flags);

    void Enable(int stage) override { Enable(stage, BSHADOWSTYLE_FRAMEBUFFER); }
    void Enable(int stage, EBShadowProjectorStyle style);
    void SetRecievingGeometryMatrix(const float (*matrix)[4]) override;
    void Disable(int stage) override;

  private:
    _TBRenderTarget* m_target = nullptr;
    int32_t m_density[3] = {64, 64, 64};
    EBShadowProjectorStyle m_style[8] = {};
};

extern CBProjector* bActiveProjector[8];  // one for each texture stage

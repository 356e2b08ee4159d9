// A 3D actor among the overlays, seen through the overlay's rectangle. Turning the overlay turns the actor. From
// then on the state's own drawing leaves the actor out.
#pragma once

#include "overlays/overlay.h"

class QGM_ActorResource;
class QGM_LightSource;

enum QGM_EActorOverlayFlag : uint32_t {
    QGM_ACTOROVERLAY_OWNAMBIENT = 0x1,
    QGM_ACTOROVERLAY_OWNLIGHT = 0x2,
    QGM_ACTOROVERLAY_BACKDROP = 0x4,  // a dark one
    QGM_ACTOROVERLAY_SHADOW = 0x8,    // on the ground, when the state has drawn the actor's
};

class QGM_ActorOverlay : public QGM_Overlay {
  public:
    // The camera looks at the pivot, a point of four floats, from that distance.
    QGM_ActorOverlay(float x, float y, float width, float height, QGM_ActorResource* actor, const float* pivot,
                     float distance, float r, float g, float b, float a, uint32_t style, uint32_t flags);

    void Draw(float alpha) override;

    void SetActor(QGM_ActorResource* actor);
    QGM_ActorResource* GetActor() const { return m_actor; }
    void SetPivotToOffset(const float* pivot);
    void SetZDist(float distance) { m_distance = distance; }
    // The camera stands so that the actor, as it is first seen, fills that share of the rectangle. The smaller the
    // share, the flatter it looks. It must stand at the origin.
    void FitActor(float share) { m_share = share, m_fittedLoad = -1; }
    void SetShadowScale(float scale) { m_shadowScale = scale; }  // from its middle to a corner
    void SetupAmbientLight(const float* rgba, int use);          // red 0 to 117, green and blue to 127
    // The light goes to the active state, which owns it from then on. It shines for this overlay alone.
    void SetupLight(QGM_LightSource* light, int use);
    void SetupFrontLight();  // of its own, soft and a little cold

  protected:
    bool HasDepth() const override { return true; }

  private:
    struct Window {
        int x, y, width, height;  // in display pixels from the top-left corner
        float eye[4];
    };

    Window Place() const;
    void FitCamera();
    void DrawActor();
    void DrawShadow() const;

    QGM_ActorResource* m_actor = nullptr;
    float m_pivot[4];
    float m_distance;
    float m_ambient[4] = {117, 127, 127, 1};
    QGM_LightSource* m_light = nullptr;
    uint32_t m_flags;
    float m_shadowScale = 125;
    float m_share = 0;      // 0: pivot and distance are the owner's
    int m_fittedLoad = -1;  // of the actor, for which they were found
};

// Projectors throw a texture onto the geometry that is drawn while they are enabled.
#pragma once

class CBProjector {
  public:
    virtual ~CBProjector() = default;
    virtual void Enable(int stage) = 0;
    virtual void SetRecievingGeometryMatrix(const float (*matrix)[4]) = 0;
    virtual void Disable(int stage) = 0;
};

extern CBProjector* bActiveProjector[8];  // one for each texture stage

// A texture whose pixels the game rewrites: static, sparkles, or a sway of its own picture.
#pragma once

#include <cstdint>
#include <vector>

#include "fileResources.h"

enum QGM_EProceduralKind {
    QGM_PROCEDURAL_STATIC,
    QGM_PROCEDURAL_WATER,
    QGM_PROCEDURAL_FIRE,  // fire and mist leave the pixels as they are
    QGM_PROCEDURAL_MIST,
    QGM_PROCEDURAL_GRASS
};

class QGM_ProceduralTexture : public QGM_TextureResource {
  public:
    QGM_ProceduralTexture(NameCRC package, const char* file, QGM_EProceduralKind kind)
        : QGM_TextureResource(package, file), m_kind(kind) {}

    int Load(_TBPackageIndex* package) override;
    void Unload() override;

    void Update(float seconds);
    int Restore();  // puts the loaded picture back

    float m_clock = 0;

  private:
    QGM_EProceduralKind m_kind;
    std::vector<uint8_t> m_copy;  // of the picture as it was loaded
};

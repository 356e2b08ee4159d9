// A texture whose pixels the game rewrites: static, sparkles, or a sway of its own picture.
// Only pictures whose palette keeps alpha change; others stay as they are.
#pragma once

#include <cstdint>
#include <vector>

#include "resources/fileResources.h"

enum QGM_EProceduralKind {
    QGM_PROCEDURAL_STATIC,
    QGM_PROCEDURAL_WATER,
    QGM_PROCEDURAL_FIRE,  // fire and mist leave the pixels alone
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
    struct Picture;

    template <class Change>
    int ChangePicture(Change change);
    void UpdateGrass(const Picture& picture);

    QGM_EProceduralKind m_kind;
    std::vector<uint8_t> m_copy;  // of the pixels as they were loaded
};

// Resources of one engine object or one whole file of a package.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "bDisplay/textureFormat.h"
#include "resources/resource.h"

struct _TBFont;
struct _TBSet;
struct _TBTexture;

// A file of 32-bit words. Words of up to 24 bits tell by themselves in which byte order they were written; a file
// with larger ones needs to be known as big-endian.
enum QGM_EDataOrder { QGM_DATAORDER_DETECT, QGM_DATAORDER_BIGENDIAN };

class QGM_DataResource : public QGM_Resource {
  public:
    QGM_DataResource(NameCRC package, const char* file, QGM_EDataOrder order = QGM_DATAORDER_DETECT)
        : QGM_Resource(package, file, QGM_RESOURCE_DATA), m_order(order) {}

    int Load(_TBPackageIndex* package) override;
    void Unload() override;

    std::vector<uint32_t> m_data;

  private:
    QGM_EDataOrder m_order;
};

class QGM_ScriptResource : public QGM_Resource {
  public:
    QGM_ScriptResource(NameCRC package, const char* file) : QGM_Resource(package, file, QGM_RESOURCE_SCRIPT) {}

    int Load(_TBPackageIndex* package) override;
    void Unload() override;

    std::string m_text;
};

class QGM_FontResource : public QGM_Resource {
  public:
    QGM_FontResource(NameCRC package, const char* file) : QGM_Resource(package, file, QGM_RESOURCE_FONT) {}

    int Load(_TBPackageIndex* package) override;
    void Unload() override;

    _TBFont* m_font = nullptr;
};

class QGM_SetResource : public QGM_Resource {
  public:
    QGM_SetResource(NameCRC package, const char* file) : QGM_Resource(package, file, QGM_RESOURCE_SET) {}

    int Load(_TBPackageIndex* package) override;
    void Unload() override;
    int Draw();

    _TBSet* m_set = nullptr;
};

class QGM_SplashResource : public QGM_Resource {
  public:
    QGM_SplashResource(NameCRC package, const char* file) : QGM_Resource(package, file, QGM_RESOURCE_SPLASH) {}

    int Load(_TBPackageIndex* package) override;
    void Unload() override;
    int Draw();  // in the middle of the screen

    _TBTexture* m_splash = nullptr;
};

class QGM_TextureResource : public QGM_Resource {
  public:
    QGM_TextureResource(NameCRC package, const char* file) : QGM_Resource(package, file, QGM_RESOURCE_TEXTURE) {}
    QGM_TextureResource(NameCRC package, NameCRC file) : QGM_Resource(package, file, QGM_RESOURCE_TEXTURE) {}

    int Load(_TBPackageIndex* package) override;
    void Unload() override;

    int SetFrame(int frame);  // returns the frame, counted round
    int SetFrameByTime(float seconds);
    int GetNumFrames() const;
    int ScrollTexture(float u, float v);

    _TBTexture* m_texture = nullptr;
    int m_width = 0, m_height = 0;
    EBTextureFormat m_format = {};
};

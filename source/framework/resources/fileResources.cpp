/*
 * Loads and unloads the resources that are either one whole file of a package or one engine object
 * in it. Whole files are copied into the resource's own memory and released at once, while engine
 * objects are only pointed to. Those pointers are null outside the time between Load and Unload,
 * so the methods that draw or set frames test them first.
 */
#include "resources/fileResources.h"

#include <algorithm>

#include "bActor/set.h"
#include "bDisplay/font.h"
#include "bDisplay/splash.h"
#include "bDisplay/texture.h"
#include "bDisplay/view.h"
#include "bKernel/reader.h"
#include "bMaths/random.h"

// ---- Whole files

constexpr uint32_t kLargestWord = 0xFFFFFF;

int QGM_DataResource::Load(_TBPackageIndex* package) {
    int size = 0;
    const uint8_t* file = bkLoadFileByCRC(package, m_nameCRC, nullptr, &size);
    if (!file) return 0;
    Reader in(file, size);
    // Bytes after the last whole word are dropped: a file of 10 bytes gives 2 words.
    m_data.resize(size / 4);
    for (uint32_t& word : m_data) word = in.U32();
    bkFreeFile(package->packageId, file);

    // A small word read in the wrong order shows a value in its top byte: 5 becomes 0x05000000,
    // above 0xFFFFFF. One such word is enough to turn round the whole file.
    const bool isReversed =
        m_order == QGM_DATAORDER_DETECT && std::ranges::any_of(m_data, [](uint32_t w) { return w > kLargestWord; });
    if (isReversed)
        for (uint32_t& word : m_data) word = __builtin_bswap32(word);
    return 1;
}

void QGM_DataResource::Unload() {
    m_data.clear();
    QGM_Resource::Unload();
}

int QGM_ScriptResource::Load(_TBPackageIndex* package) {
    int size = 0;
    const uint8_t* file = bkLoadFileByCRC(package, m_nameCRC, nullptr, &size);
    if (!file) return 0;
    m_text.assign(reinterpret_cast<const char*>(file), size);
    bkFreeFile(package->packageId, file);
    return 1;
}

void QGM_ScriptResource::Unload() {
    m_text.clear();
    QGM_Resource::Unload();
}

// ---- Engine objects

int QGM_FontResource::Load(_TBPackageIndex* package) {
    m_font = Find<_TBFont>(BRES_FONT, m_nameCRC, package);
    return m_font != nullptr;
}

void QGM_FontResource::Unload() {
    // Texture stage 0 may still hold the font's texture from the last text, so it is cleared
    // before the font goes.
    if (m_font) bdSetTexture(0, nullptr);
    m_font = nullptr;
    QGM_Resource::Unload();
}

int QGM_SetResource::Load(_TBPackageIndex* package) {
    m_set = Find<_TBSet>(BRES_SET, m_nameCRC, package);
    return m_set != nullptr;
}

void QGM_SetResource::Unload() {
    m_set = nullptr;
    QGM_Resource::Unload();
}

int QGM_SetResource::Draw() {
    if (!m_set) return 0;
    // A matrix left by an earlier object would move the set.
    bdSetIdentityObjectMatrix();
    for (const int pass : {1, 2, 4}) baDrawSet(m_set, pass);
    return 1;
}

int QGM_SplashResource::Load(_TBPackageIndex* package) {
    m_splash = Find<_TBSplash>(BRES_SPLASH, bdFixSplashCRC(m_nameCRC), package);
    return m_splash != nullptr;
}

void QGM_SplashResource::Unload() {
    m_splash = nullptr;
    QGM_Resource::Unload();
}

int QGM_SplashResource::Draw() {
    if (!m_splash) return 0;
    bdDrawSplash(m_splash, -1, -1, 0);
    return 1;
}

int QGM_TextureResource::Load(_TBPackageIndex* package) {
    m_texture = Find<_TBTexture>(BRES_TEXTURE, m_nameCRC, package);
    if (!m_texture) return 0;
    // Unload leaves these three as they are, so the size and format can still be read while the
    // package is away.
    m_width = m_texture->width;
    m_height = m_texture->height;
    m_format = m_texture->format;
    return 1;
}

void QGM_TextureResource::Unload() {
    m_texture = nullptr;
    QGM_Resource::Unload();
}

int QGM_TextureResource::SetFrame(int frame) { return m_texture ? bdSetTextureFrame(m_texture, frame) : -1; }

int QGM_TextureResource::SetFrameByTime(float seconds) {
    // The engine counts in milliseconds: 1.5 seconds become 1500. Without a texture the result is
    // -1.
    return m_texture ? bdSetTextureFrameByTime(m_texture, bmFloatToInt(seconds * 1000)) : -1;
}

int QGM_TextureResource::GetNumFrames() const { return m_texture ? m_texture->frames : 0; }

int QGM_TextureResource::ScrollTexture(float u, float v) {
    if (!m_texture) return 0;
    bdScrollTexture(m_texture, m_texture, u, v);
    return 1;
}

/*
 * Tests how resources follow the packages they belong to. The tests store small packages with
 * PutPackages, start the game, and let packages come with Need and go with Drop while they watch
 * the resources made by Add. A resource is bound to one package by its NameCRC and to a file by
 * name: it fills when the package is there and empties when that leaves, but stays listed in the
 * manager until it is removed. Data, string tables and procedural textures are also checked for
 * what they make of their bytes.
 */
#include "bDisplay/texture.h"
#include "managerTest.h"
#include "pictures/textures.h"
#include "resources/fileResources.h"
#include "resources/proceduralTexture.h"
#include "resources/stringTable.h"

static constexpr NameCRC kFirst = bkStringCRC("first"), kSecond = bkStringCRC("second");

static std::vector<uint8_t> Texture(const char* format, const char* size, const char* layer) {
    return MakeTexture({{}, {format, size, layer}}).bytes;
}

class Resource : public ManagerTest {
  protected:
    template <class Type, class... Arguments>
    Type* Add(Arguments... arguments) {
        // The manager keeps the new object, so a test doesn't delete it but calls RemoveResource.
        return g_resourceManager->AddResource(new Type(arguments...));
    }
    void Drop(const char* package) { g_packageManager->SetPackagePriority(package, QGM_PRIORITY_NOTNEEDED, 1); }
};

TEST_F(Resource, BindsWhileItsOwnPackageIsThere) {
    const auto picture = Texture("rgba8", "16x8", "fill:ff0000");
    // Both packages have a script, but only the second has the picture. So script mustn't take the
    // other text and foreign mustn't find the picture, although the second package is loaded
    // first.
    PutPackages({{"first", {{"script", "", BytesOf("ready")}}},
                 {"second", {{"script", "", BytesOf("other")}, {"picture", "TEXR", picture}}}});
    StartGame();
    Need("second");
    auto* script = Add<QGM_ScriptResource>(kFirst, "script");
    auto* foreign = Add<QGM_TextureResource>(kFirst, "picture");
    auto* own = Add<QGM_TextureResource>(kSecond, "picture");
    EXPECT_FALSE(script->m_loaded);
    EXPECT_TRUE(own->m_loaded && own->m_width == 16 && own->m_height == 8);

    // The second round shows that a resource that was emptied is filled again.
    for (int time = 0; time < 2; ++time) {
        Need("first");
        EXPECT_EQ(script->m_text, "ready");
        EXPECT_FALSE(foreign->m_loaded);
        Drop("first");
        EXPECT_TRUE(!script->m_loaded && script->m_text.empty());
    }
    Drop("second");
    // Without its package the texture pointer is null, and SetFrame answers -1.
    EXPECT_TRUE(!own->m_texture && own->SetFrame(1) == -1);
    // An unloaded resource still counts. Only its removal lowers the count, and the peak stays at
    // 2 even then.
    EXPECT_EQ(g_resourceManager->GetCount(QGM_RESOURCE_TEXTURE), 2);
    g_resourceManager->RemoveResource(own);
    EXPECT_EQ(g_resourceManager->GetCount(QGM_RESOURCE_TEXTURE), 1);
    EXPECT_EQ(g_resourceManager->GetPeak(QGM_RESOURCE_TEXTURE), 2);
}

TEST_F(Resource, DataTellsItsByteOrder) {
    // Read as big endian, 2 1 0 0 is 0x02010000; as little endian it is 0x102, the word that big
    // begins with too. The file short has five bytes, and the one left over at its end is dropped.
    const std::vector<uint8_t> big = {0, 0, 1, 2, 0, 0xFF, 0xFF, 0xFF}, little = {2, 1, 0, 0, 1, 0, 0, 0};
    PutPackages({{"first", {{"big", "", big}, {"little", "", little}, {"short", "", {0, 0, 0, 7, 1}}}}});
    StartGame();
    Need("first");
    const struct {
        const char* file;
        QGM_EDataOrder order;
        std::vector<uint32_t> words;
    } cases[] = {
        {"big", QGM_DATAORDER_DETECT, {0x102, 0xFFFFFF}},
        {"little", QGM_DATAORDER_DETECT, {0x102, 1}},
        {"little", QGM_DATAORDER_DETECT, {0x102, 1}},  // the package's own bytes stay as they were
        {"little", QGM_DATAORDER_BIGENDIAN, {0x02010000, 0x01000000}},
        {"short", QGM_DATAORDER_DETECT, {7}},
    };
    for (const auto& c : cases)
        EXPECT_EQ(Add<QGM_DataResource>(kFirst, c.file, c.order)->m_data, c.words) << c.file;
}

TEST_F(Resource, StringTableFindsTextsByKey) {
    const auto texts = Texts("STR_A = first\nSTR_B [b.wav] = second\nSTR_C = third\n");
    // STR_LOST points beyond the three texts and STR_BROKEN has no number, so both must yield
    // none.
    const char* const keys = "enum Stray { STR_A = 0,\n STR_B = 1,\n STR_C = 2,\n STR_LOST = 9, STR_BROKEN";
    PutPackages({{"first", {{"texts.us", "STAB", texts}, {"keys", "", BytesOf(keys)}}}});
    StartGame();
    auto* strings = Add<QGM_StringTableResource>(kFirst, "texts", "keys");
    const std::u16string none = u"NO STRING";
    for (int time = 0; time < 2; ++time) {
        EXPECT_EQ(strings->String("STR_A"), none);
        EXPECT_EQ(strings->String(0), none);
        Need("first");
        // The offset is added to the key's number: STR_A and 2 give the third text, while 3 and -1
        // lie outside the table. Upper and lower case differ in keys.
        const struct {
            const char* key;
            int offset;
            std::u16string text;
        } cases[] = {{"STR_A", 0, u"first"}, {"STR_A", 2, u"third"}, {"STR_A", 3, none},     {"STR_A", -1, none},
                     {"str_a", 0, none},     {"STR_LOST", 0, none},  {"STR_BROKEN", 0, none}};
        for (const auto& c : cases) EXPECT_EQ(strings->String(c.key, c.offset), c.text) << c.key << c.offset;
        // The length of "second" alone, as the sound's name in brackets isn't part of the text.
        EXPECT_EQ(strings->StrLen(1), 6);
        EXPECT_STREQ(strings->AudioName("STR_B"), "b.wav");
        // A known text without a sound gives null, an unknown key an empty string.
        EXPECT_STREQ(strings->AudioName("STR_A"), nullptr);
        EXPECT_STREQ(strings->AudioName("str_a"), "");
        Drop("first");
    }
}

TEST_F(Resource, ProceduralTexturesRewriteTheirPicture) {
    // Four rows of tiles, each in a colour of its own.
    Picture rows(8, 16);
    for (int y = 0; y < 16; ++y)
        for (int x = 0; x < 8; ++x) rows.At(x, y) = {y / 4 / 3.0f, 0, 0, 1};
    PutPackages({{"first",
                  {{"rows", "TEXR", StoreTexture({rows}, {.format = BTEXFORMAT_C8_RGB5A3})},
                   {"small", "TEXR", StoreTexture({rows}, {.format = BTEXFORMAT_C4_RGB5A3})},
                   {"opaque", "TEXR", StoreTexture({rows}, {.format = BTEXFORMAT_C8_RGB565})}}}});
    StartGame();
    auto* grass = Add<QGM_ProceduralTexture>(kFirst, "rows", QGM_PROCEDURAL_GRASS);
    auto* opaque = Add<QGM_ProceduralTexture>(kFirst, "opaque", QGM_PROCEDURAL_GRASS);
    // Nothing is loaded yet, but the time counts: this half second and the next make up the second
    // after which the picture is back where it began.
    grass->Update(0.5f);
    Need("first");
    const auto rowOf = [](const QGM_ProceduralTexture* texture, int row) {
        // C8 stores 8 by 4 pixels in a tile of 32 bytes and the picture is one tile wide, so this
        // is the first pixel of a row of tiles.
        return texture->m_texture->pixels[row * 32];
    };
    const uint8_t first = rowOf(grass, 0), second = rowOf(grass, 1), opaqueFirst = rowOf(opaque, 0);
    EXPECT_NE(first, second);
    grass->Update(0.5f);  // 48 lines after a second: thrice round
    EXPECT_EQ(rowOf(grass, 0), first);
    grass->Update(0.1f);  // 53 lines
    EXPECT_EQ(rowOf(grass, 0), second);
    EXPECT_EQ(grass->Restore(), 1);
    EXPECT_EQ(rowOf(grass, 0), first);
    // 0.1 seconds are nearly 5 lines, which would bring the second colour to the top if this
    // picture moved. With its RGB565 palette it stays.
    opaque->Update(0.1f);
    EXPECT_EQ(rowOf(opaque, 0), opaqueFirst);

    auto* noise = Add<QGM_ProceduralTexture>(kFirst, "small", QGM_PROCEDURAL_STATIC);
    const uint8_t* palette = noise->m_texture->palette;
    // Palette entries are two bytes, the high one first. The top bit marks an opaque colour in
    // RGB5A3, so the first entry is black and the sixteenth a grey of 30 out of 31.
    EXPECT_EQ(palette[0] << 8 | palette[1], 0x8000);
    EXPECT_EQ(palette[30] << 8 | palette[31], 0x8000 | 30 << 10 | 30 << 5 | 30);
    // 8 by 16 pixels of 4 bits are 64 bytes, the whole picture.
    const std::vector<uint8_t> before(noise->m_texture->pixels, noise->m_texture->pixels + 64);
    noise->Update(0.1f);
    EXPECT_NE(std::vector<uint8_t>(noise->m_texture->pixels, noise->m_texture->pixels + 64), before);
}

// The texts that the player reads, by index or by the name of a key plus an offset into the run of texts that it
// begins. A text that is missing reads "NO STRING".
#pragma once

#include <string>
#include <unordered_map>

#include "bKernel/file.h"
#include "resources/resource.h"

struct _TBStringEntry;
struct _TBStringTable;

class QGM_StringTableResource : public QGM_Resource {
  public:
    // The header, which may be NULL, lists the keys. Makes US English the engine's language.
    QGM_StringTableResource(NameCRC package, const char* table, const char* header);

    int Load(_TBPackageIndex* package) override;
    void Unload() override;

    const char16_t* String(int index) const;
    const char16_t* String(const char* key, int offset = 0) const;
    int StrLen(int index) const;
    const char* AudioName(int index) const;  // of the text's speech; "" without a text, NULL without speech
    const char* AudioName(const char* key, int offset = 0) const;
    int StringNameToIndex(const char* key) const;  // -1 when there is no such key

    void SetLanguage(EBLanguageID language);  // counts from the next load

    _TBStringTable* m_table = nullptr;

  private:
    void GenerateHeaderData(std::string_view header);
    const _TBStringEntry* Entry(int index) const;

    EBLanguageID m_language = BLANG_US;
    NameCRC m_headerCRC{};
    std::unordered_map<NameCRC, int> m_indices;
};

// The game's texts.
inline QGM_StringTableResource* g_strings = nullptr;

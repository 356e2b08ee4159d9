/*
 * Finds a table of texts in a package and answers for its entries by index or by key. Load turns
 * the optional header into a map from a key's CRC to its index. Lookups by key go through that map
 * and then through those by index, where Entry checks the range. Before Load and after Unload
 * there is no table, and they give the fallbacks.
 */
#include "resources/stringTable.h"

#include <algorithm>
#include <charconv>
#include <string_view>

#include "bKernel/text.h"

static constexpr char16_t kFallback[] = u"NO STRING";

QGM_StringTableResource::QGM_StringTableResource(NameCRC package, const char* table, const char* header)
    : QGM_Resource(package, table, QGM_RESOURCE_STRINGTABLE), m_headerCRC(bkStringCRC(header ? header : "")) {
    bkSetLanguage(m_language);
}

int QGM_StringTableResource::Load(_TBPackageIndex* package) {
    bkSetLanguage(m_language);
    m_table = Find<_TBStringTable>(BRES_STRINGTABLE, bkFixStringTableCRC(m_nameCRC), package);
    if (!m_table) return 0;
    int size = 0;
    const uint8_t* header =
        m_headerCRC != NameCRC{} ? bkLoadFileByCRC(package, m_headerCRC, nullptr, &size) : nullptr;
    if (header) {
        GenerateHeaderData({reinterpret_cast<const char*>(header), size_t(size)});
        // The map holds CRCs and numbers, no pointers into the header, so the file can go at once.
        bkFreeFile(package->packageId, header);
    }
    return 1;
}

void QGM_StringTableResource::Unload() {
    m_table = nullptr;
    m_indices.clear();
    QGM_Resource::Unload();
}

void QGM_StringTableResource::SetLanguage(EBLanguageID language) {
    m_language = language;
    if (m_table) bkSetLanguage(language);
}

// The header is an enumeration, { STR_NAME = 12, ... }, whose keys begin with a capital S.
void QGM_StringTableResource::GenerateHeaderData(std::string_view header) {
    size_t place = header.find('{');
    while ((place = header.find_first_of("S}", place)) != header.npos && header[place] != '}') {
        // The last entry may lack a comma: end is then npos, substr takes what is left, and the
        // next search finds nothing.
        const size_t end = header.find(',', place);
        const std::string_view entry = header.substr(place, end - place);
        // In "STR_NAME = 12" the key ends at the blank, at 8, and the digits begin at 11. They are
        // sought from the '=' on, since a key such as STR_LEVEL2 has digits too.
        const size_t blank = entry.find(' '), digits = entry.find_first_of("0123456789", entry.find('='));
        int index = 0;
        // A key that is listed twice keeps its first index.
        if (digits != entry.npos && std::from_chars(entry.begin() + digits, entry.end(), index).ec == std::errc{})
            m_indices.try_emplace(bkCRC32(entry.data(), int(std::min(blank, entry.size())), NameCRC{}), index);
        place = end;
    }
}

const _TBStringEntry* QGM_StringTableResource::Entry(int index) const {
    return m_table && index >= 0 && index < m_table->count ? m_table->entries + index : nullptr;
}

const char16_t* QGM_StringTableResource::String(int index) const {
    const _TBStringEntry* entry = Entry(index);
    return entry && entry->text ? entry->text : kFallback;
}

int QGM_StringTableResource::StrLen(int index) const { return bkStringLength16(String(index)); }

const char* QGM_StringTableResource::AudioName(int index) const {
    const _TBStringEntry* entry = Entry(index);
    return entry && entry->text ? entry->sampleName : "";
}

int QGM_StringTableResource::StringNameToIndex(const char* key) const {
    const auto found = m_indices.find(bkStringCRC(key));
    return found == m_indices.end() ? -1 : found->second;
}

const char16_t* QGM_StringTableResource::String(const char* key, int offset) const {
    const int index = StringNameToIndex(key);
    // Tested before the offset is added: an unknown key gives -1, which an offset of 1 would turn
    // into text 0.
    return index < 0 ? kFallback : String(index + offset);
}

const char* QGM_StringTableResource::AudioName(const char* key, int offset) const {
    const int index = StringNameToIndex(key);
    return index < 0 ? "" : AudioName(index + offset);
}

/*
 * Reads sources and notes each with a sum of what it held, so that stored results can later be
 * compared with what stands there. The SourceNotes of a thread form a stack with t_notes at its
 * top: what is noted goes to the top one, and is dropped when there is none.
 */
#include "packing/sources.h"

#include <algorithm>
#include <fstream>
#include <functional>
#include <stdexcept>

#include "pictures/palette.h"

constexpr std::string_view kColour = "colour ";

static thread_local SourceNotes* t_notes = nullptr;

SourceNotes::SourceNotes() : m_outer(t_notes) { t_notes = this; }
SourceNotes::~SourceNotes() {
    t_notes = m_outer;
    if (!m_outer) return;
    m_outer->used.merge(used);
    m_outer->names.merge(names);
}

size_t SumOf(const std::string& bytes) { return std::hash<std::string>()(bytes); }

static bool Read(const std::filesystem::path& file, std::string& text) {
    std::ifstream in(file, std::ios::binary | std::ios::ate);
    if (!in) return false;
    text.resize(size_t(in.tellg()));
    in.seekg(0);
    return bool(in.read(text.data(), std::streamsize(text.size())));
}

static std::vector<std::filesystem::path> List(const std::filesystem::path& folder) {
    std::vector<std::filesystem::path> files;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder))
        if (entry.path().extension() == ".txt") files.push_back(entry.path());
    // Folders are listed in no fixed order. Unsorted, the sum of the list and the numbers of the
    // texts could change while the files stay the same.
    std::ranges::sort(files);
    return files;
}

// Only the names count here, so a file that is added, removed or renamed changes the sum. What the
// files hold is noted by ReadText.
static size_t SumOfList(const std::vector<std::filesystem::path>& files) {
    std::string names;
    for (const std::filesystem::path& file : files) names += file.string() + '\n';
    return SumOf(names);
}

// Must work out the same sums that ReadText, TextFiles and NoteColour note, or stored results
// would never match. A file that can't be read gives 0.
size_t SumOfUsed(const std::string& name) {
    if (name.starts_with(kColour)) return SumOfColour(name.substr(kColour.size()));
    if (std::filesystem::is_directory(name)) return SumOfList(List(name));
    std::string text;
    return Read(name, text) ? SumOf(text) : 0;
}

std::string ReadText(const std::filesystem::path& file) {
    std::string text;
    if (std::filesystem::is_directory(file) || !Read(file, text))
        throw std::runtime_error("there is no file '" + file.filename().string() + "'");
    NoteUsed(file.string(), SumOf(text));
    return text;
}

std::vector<std::filesystem::path> TextFiles(const std::filesystem::path& folder) {
    if (!std::filesystem::is_directory(folder)) return {folder};
    const std::vector<std::filesystem::path> files = List(folder);
    NoteUsed(folder.string(), SumOfList(files));
    return files;
}

void NoteUsed(const std::string& name, size_t sum) {
    if (t_notes) t_notes->used[name] = sum;
}

void NoteFile(const std::filesystem::path& file) {
    if (t_notes && !t_notes->used.contains(file.string())) NoteUsed(file.string(), SumOfUsed(file.string()));
}

void NoteColour(const std::string& name) { NoteUsed(std::string(kColour) + name, SumOfColour(name)); }

void NoteName(const DiscName& name) {
    if (t_notes) t_notes->names.insert(name);
}

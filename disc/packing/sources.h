// The sources that the disc is made from. What a file of the disc was made from, and what it names, is noted while
// it is made, so that it can be kept until that changes, and so that names that don't exist are found.
#pragma once

#include <filesystem>
#include <map>
#include <set>
#include <string>
#include <vector>

std::string ReadText(const std::filesystem::path& file);
// All text files in the folder and those below it, by name. A file stands for itself.
std::vector<std::filesystem::path> TextFiles(const std::filesystem::path& folder);

// A file that must be on the disc, or the key of a text.
struct DiscName {
    std::string name;
    std::string place;  // file and line that name it

    auto operator<=>(const DiscName&) const = default;
};

// Notes for this thread from here on; a thread that takes none may call what notes. What others note meanwhile
// belongs to these as well.
class SourceNotes {
  public:
    SourceNotes();
    ~SourceNotes();
    SourceNotes(const SourceNotes&) = delete;
    SourceNotes& operator=(const SourceNotes&) = delete;

    std::map<std::string, size_t> used;  // with the sums of what they held
    std::set<DiscName> names;

  private:
    SourceNotes* m_outer;
};
void NoteUsed(const std::string& name, size_t sum);
void NoteFile(const std::filesystem::path& file);  // that something else than ReadText reads
void NoteColour(const std::string& name);
void NoteName(const DiscName& name);

size_t SumOf(const std::string& bytes);
// Of what stands there under a name from the notes.
size_t SumOfUsed(const std::string& name);

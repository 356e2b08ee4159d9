// Makes the files of a disc, or takes them from earlier discs, so that only what changed is made again. A result
// lies in a file under the sum of the words that ask for it and of the writer, together with the sums of all that
// it was made from.
#pragma once

#include <mutex>
#include <optional>

#include "packing/packageList.h"

struct DiscResult {
    DiscData data;
    std::set<DiscName> names;  // that the disc must have as well
};

class Results {
  public:
    // The lines are those of the whole disc.
    Results(const std::filesystem::path& folder, const std::vector<FileLine>& lines);
    ~Results();

    // From any thread.
    DiscResult Get(const FileLine& line);
    DiscResult GetOther(const std::string& path);
    const FileLine& FindOther(const std::string& path) const;

    // Those that nobody has asked for since yesterday.
    void RemoveOld() const;

  private:
    std::optional<DiscResult> Load(const std::filesystem::path& file, SourceNotes& notes);
    size_t SumNow(const std::string& name);

    std::filesystem::path m_folder;
    const std::vector<FileLine>& m_lines;
    size_t m_writer;
    std::mutex m_guard;
    std::map<std::string, size_t> m_sums;  // many results are made from the same files
};

// For files that are made from others: PACKAGE\\NAME on the disc that is being made.
DiscResult OtherFile(const std::string& path);
std::string PackageOf(const std::string& path);

// What was made for earlier discs, so that only what changed is made again. A result lies in a file under the sum
// of the words that ask for it and of the writer, together with the sums of all that it was made from.
#pragma once

#include <functional>
#include <mutex>
#include <optional>

#include "kinds.h"

struct DiscResult {
    DiscData data;
    std::set<DiscName> names;  // that the disc must have as well
};

class Results {
  public:
    explicit Results(const std::filesystem::path& folder);

    // From any thread.
    DiscResult Get(const std::string& words, const std::function<DiscData()>& make);

    // Of no use any more is what wasn't asked for.
    void RemoveOthers() const;

  private:
    std::optional<DiscResult> Load(const std::filesystem::path& file);
    size_t SumNow(const std::string& name);

    std::filesystem::path m_folder;
    size_t m_writer;
    std::mutex m_guard;
    std::set<std::string> m_asked;
    std::map<std::string, size_t> m_sums;  // many results are made from the same files
};

// A folder of a test's own, gone when the test ends.
#pragma once

#include <stdlib.h>

#include <filesystem>
#include <fstream>
#include <string>

// Makes a new folder under the system's temporary one and removes it with all its contents in the
// destructor. Names given to the methods are relative to it.
class TemporaryFolder {
  public:
    TemporaryFolder() {
        std::string name = std::filesystem::temp_directory_path() / "garnovantle-XXXXXX";
        // mkdtemp puts the unique letters into name itself.
        if (mkdtemp(name.data())) m_path = name;
    }
    ~TemporaryFolder() {
        std::error_code error;
        std::filesystem::remove_all(m_path, error);
    }
    // A copy's destructor would remove the folder while the other still uses it.
    TemporaryFolder(const TemporaryFolder&) = delete;
    TemporaryFolder& operator=(const TemporaryFolder&) = delete;

    std::filesystem::path operator/(const std::string& name) const { return m_path / name; }
    std::string Path() const { return m_path; }

    // Makes the folders in between, so "a/b" works at once.
    void Write(const std::string& name, const std::string& bytes) const {
        std::filesystem::create_directories((m_path / name).parent_path());
        std::ofstream(m_path / name, std::ios::binary) << bytes;
    }
    // A file that can't be opened reads as empty.
    std::string Read(const std::string& name) const {
        std::ifstream file(m_path / name, std::ios::binary);
        return {std::istreambuf_iterator(file), {}};
    }

  private:
    std::filesystem::path m_path;
};

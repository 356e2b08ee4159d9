/*
 * Gives the program plain files in one folder of the host. PlaceOf turns a console path into a
 * host path or refuses it, and the descriptor that HostFileOpen returns serves the other calls
 * directly.
 */
#include "console/hostFiles.h"

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <cctype>
#include <filesystem>
#include <string>

#include "service.h"

namespace fs = std::filesystem;

// Empty for what has no place in the folder.
static fs::path PlaceOf(std::string path) {
    constexpr std::string_view kFolder = "c:/garno/";
    std::ranges::transform(path, path.begin(),
                           [](unsigned char c) { return c == '\\' ? '/' : char(std::tolower(c)); });
    // Compared after the change to lower case, so "C:\Garno\A.DAT" becomes "a.dat" in the host
    // folder.
    if (Options().host.empty() || !path.starts_with(kFolder)) return {};
    const fs::path inside = path.substr(kFolder.size());
    // An absolute path, as from "c:/garno//x", would replace the host folder when joined to it,
    // and ".." would climb out.
    if (inside.is_absolute() || std::ranges::find(inside, "..") != inside.end()) return {};
    return Options().host / inside;
}

int HostFileOpen(const char* path, HostFileMode mode) {
    const fs::path place = PlaceOf(path);
    if (place.empty()) return -1;
    if (mode == HOST_FILE_READ) return open(place.c_str(), O_RDONLY | O_CLOEXEC);
    std::error_code error;
    // The error is dropped, since open then fails and returns -1.
    fs::create_directories(place.parent_path(), error);
    return open(place.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0666);
}

int HostFileRead(int file, void* buffer, int bytes) { return int(read(file, buffer, size_t(std::max(bytes, 0)))); }

int HostFileWrite(int file, const void* buffer, int bytes) {
    return int(write(file, buffer, size_t(std::max(bytes, 0))));
}

int HostFileSeekTo(int file, int offset, HostFileSeek from) {
    // Indexed by HostFileSeek, whose order must match.
    constexpr int kFrom[] = {SEEK_SET, SEEK_CUR, SEEK_END};
    return int(lseek(file, offset, kFrom[from]));
}

void HostFileClose(int file) { close(file); }

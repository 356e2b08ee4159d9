// Writes packages as the engine reads them. What breaks a rule of theirs throws std::runtime_error.
#pragma once

#include <cstdint>
#include <functional>
#include <span>
#include <string>
#include <vector>

constexpr uint32_t kGranularity = 2048;

struct DiscFile {
    std::string name;  // exactly as the game asks for it: lower case, with backslashes
    std::string tag;   // of its resource type; none for scripts and data
    std::vector<uint8_t> bytes;

    // Data for streaming, which lies behind the file and is no part of it. The file stores its position, counted in
    // granules from the package's start, in the word at tailWord.
    std::vector<uint8_t> tail = {};
    uint32_t tailWord = 0;

    size_t room = 0;  // for contents that are put into the package later, in the place of bytes
    size_t Size() const { return bytes.size() + room; }
};

void CheckFileName(const std::string& name);

// Every package of a disc has an id of its own, even and not 0.
std::vector<uint8_t> WritePackage(uint32_t id, std::vector<DiscFile> files);

// A package without its files: what stands before them, where each of them begins, and at last where the package
// ends. Equal files begin at the same place.
struct PackageFrame {
    std::vector<uint8_t> bytes;
    std::vector<size_t> places;
};
PackageFrame FramePackage(uint32_t id, std::vector<DiscFile>& files);  // sorts them
// Hands over every part of the package with its place.
void PutPackage(const PackageFrame& frame, std::span<const DiscFile> files,
                const std::function<void(size_t place, const std::vector<uint8_t>& bytes)>& put);

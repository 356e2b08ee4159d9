/*
 * Lays out a package: header, entries, tags, names and then the files, each of these starting on a
 * granule. A place is known only when its turn comes, so the words for it are first written as 0
 * and filled in later. Files are checked and sorted by the CRC of their names before anything is
 * written, and entries and files keep that one order.
 */
#include "package.h"

#include <algorithm>
#include <stdexcept>

#include "bKernel/crc.h"
#include "bytes.h"

constexpr uint32_t kBuildNumber = 67;
constexpr uint32_t kHeaderBytes = 320;
constexpr uint32_t kMemoryMayBeReleased = 2;

static void Check(const DiscFile& file) {
    const auto isWrong = [](char letter) { return (letter >= 'A' && letter <= 'Z') || letter == '/'; };
    if (file.name.empty() || std::any_of(file.name.begin(), file.name.end(), isWrong))
        throw std::runtime_error("'" + file.name + "' is no name: lower case and backslashes only");
    if (file.bytes.empty()) throw std::runtime_error("'" + file.name + "' is empty");
    if (!file.tag.empty() && file.tag.size() != 4) throw std::runtime_error("'" + file.tag + "' is no type tag");
}

static void Sort(std::vector<DiscFile>& files) {
    const auto crc = [](const DiscFile& file) { return bkStringCRC(file.name.c_str()); };
    std::sort(files.begin(), files.end(), [&](auto& a, auto& b) { return crc(a) < crc(b); });
    // After sorting, equal CRCs are neighbours, so comparing each file with the next finds them.
    const auto twin =
        std::adjacent_find(files.begin(), files.end(), [&](auto& a, auto& b) { return crc(a) == crc(b); });
    if (twin != files.end())
        throw std::runtime_error("'" + twin->name + "' and '" + twin[1].name + "' have the same name CRC");
}

// Starts the next part of the package on a granule and returns the granule's number.
static uint32_t NextGranule(Bytes& out) {
    out.PadTo(kGranularity);
    return uint32_t(out.Size() / kGranularity);
}

static void WriteFile(Bytes& out, DiscFile& file, size_t entry) {
    const uint32_t position = NextGranule(out);
    out.SetU32(entry, position);
    out.Data(file.bytes);
    if (file.tail.empty()) return;
    const uint32_t tailPosition = NextGranule(out);
    // The tail's granule number goes into the file's own bytes, at tailWord from their start, so
    // they must have been written before. The size in the entry doesn't include the tail.
    out.SetU32(position * kGranularity + file.tailWord, tailPosition);
    out.Data(file.tail);
}

std::vector<uint8_t> WritePackage(uint32_t id, std::vector<DiscFile> files) {
    if (files.empty()) throw std::runtime_error("a package needs a file");
    for (const DiscFile& file : files) Check(file);
    Sort(files);

    Bytes tags, names, entries;
    for (const DiscFile& file : files) {
        // An entry has 32 bytes. Its first word waits for WriteFile. The places of name and tag
        // are byte offsets into their tables, so they are taken before this file's own are added.
        entries.U32(0);
        entries.U32(uint32_t(bkStringCRC(file.name.c_str())));
        entries.U32(uint32_t(file.bytes.size()));
        entries.U32(uint32_t(names.Size()));
        entries.U32(file.tag.empty() ? 0 : 1);
        entries.U32(uint32_t(tags.Size()));
        entries.Zeros(8);
        names.Text(file.name);
        for (char letter : file.tag) tags.U8(uint8_t(letter));
    }
    const bool onlySamples =
        std::all_of(files.begin(), files.end(), [](const DiscFile& file) { return file.tag == "SAMP"; });

    Bytes out;
    out.U32(id);
    out.U32(kGranularity);
    out.U32(onlySamples ? kMemoryMayBeReleased : 0);
    out.U32(uint32_t(files.size()));
    // This is byte 16. The granule numbers of the entries, the tags and the names go to bytes 16,
    // 20 and 40, so words can't be added or moved here without changing the offsets used below.
    const size_t offsets = out.Size();
    out.Zeros(12);
    out.U32(uint32_t(tags.Size() / 4));
    out.Zeros(8);
    out.U32(0);
    out.U32(uint32_t(names.Size()));
    out.Zeros(8);
    out.U32(kBuildNumber);
    out.Zeros(kHeaderBytes - out.Size());

    const auto place = [&](size_t headerWord, Bytes& table) {
        out.SetU32(headerWord, NextGranule(out));
        const size_t start = out.Size();
        out.Data(table.Take());
        return start;
    };
    const size_t index = place(offsets, entries);
    place(offsets + 4, tags);
    place(offsets + 24, names);
    // The entry of the third file, i = 2, begins 64 bytes into the table.
    for (size_t i = 0; i < files.size(); ++i) WriteFile(out, files[i], index + i * 32);
    out.PadTo(kGranularity);
    return out.Take();
}

/*
 * Lays out a package and writes it. FramePackage checks and sorts the files, builds the header and
 * the three tables behind it, and gives each file a place at the start of a granule. PutPackage
 * then hands out the frame and the files by those places, so it needs the files in the order that
 * framing left them. WritePackage does both into one buffer, while other callers can use the two
 * steps themselves.
 */
#include "packing/package.h"

#include <algorithm>
#include <map>
#include <stdexcept>
#include <string_view>
#include <tuple>

#include "bKernel/crc.h"
#include "packing/bytes.h"

constexpr uint32_t kBuildNumber = 67;
constexpr uint32_t kHeaderBytes = 320;
constexpr uint32_t kMemoryMayBeReleased = 2;

void CheckFileName(const std::string& name) {
    const auto isWrong = [](char letter) { return (letter >= 'A' && letter <= 'Z') || letter == '/'; };
    if (name.empty() || std::any_of(name.begin(), name.end(), isWrong))
        throw std::runtime_error("'" + name + "' is no name: lower case and backslashes only");
}

static void Check(const DiscFile& file) {
    CheckFileName(file.name);
    if (file.Size() == 0) throw std::runtime_error("'" + file.name + "' is empty");
    if (!file.tag.empty() && file.tag.size() != 4) throw std::runtime_error("'" + file.tag + "' is no type tag");
}

// Equal CRCs end up side by side, so comparing neighbours finds them. A name given twice is
// refused the same way.
static void Sort(std::vector<DiscFile>& files) {
    const auto crc = [](const DiscFile& file) { return bkStringCRC(file.name.c_str()); };
    std::sort(files.begin(), files.end(), [&](auto& a, auto& b) { return crc(a) < crc(b); });
    const auto twin =
        std::adjacent_find(files.begin(), files.end(), [&](auto& a, auto& b) { return crc(a) == crc(b); });
    if (twin != files.end())
        throw std::runtime_error("'" + twin->name + "' and '" + twin[1].name + "' have the same name CRC");
}

static size_t NextGranule(size_t place) { return (place + kGranularity - 1) / kGranularity * kGranularity; }

// Equal files lie in one place, except for those whose contents come later.
static auto ContentsOf(const DiscFile& file) {
    const auto view = [](const auto& data) {
        return std::string_view(reinterpret_cast<const char*>(data.data()), data.size());
    };
    // The name keeps files with room apart: while their bytes are still empty, they would
    // otherwise look equal and share a place.
    return std::tuple(view(file.bytes), view(file.tail), file.room ? view(file.name) : std::string_view());
}

PackageFrame FramePackage(uint32_t id, std::vector<DiscFile>& files) {
    if (files.empty()) throw std::runtime_error("a package needs a file");
    for (const DiscFile& file : files) Check(file);
    Sort(files);

    Bytes tags, names, entries;
    for (const DiscFile& file : files) {
        // Each entry takes 32 bytes: six words and 8 zero bytes. This first word is the granule
        // where the file begins, set once places are known.
        entries.U32(0);
        entries.U32(uint32_t(bkStringCRC(file.name.c_str())));
        entries.U32(uint32_t(file.Size()));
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
    const size_t offsets = out.Size();
    // Room for the positions of the first two tables, set below. The one for the names is the word
    // of 0 in front of their size: offsets is 16, and 24 more is byte 40.
    out.Zeros(12);
    out.U32(uint32_t(tags.Size() / 4));
    out.Zeros(8);
    out.U32(0);
    out.U32(uint32_t(names.Size()));
    out.Zeros(8);
    out.U32(kBuildNumber);
    out.Zeros(kHeaderBytes - out.Size());

    const auto place = [&](size_t headerWord, Bytes& table) {
        out.PadTo(kGranularity);
        // The header takes up granule 0, so the first table starts at byte 2048 and is noted as 1.
        out.SetU32(headerWord, uint32_t(out.Size() / kGranularity));
        const size_t start = out.Size();
        out.Data(table.Take());
        return start;
    };
    const size_t index = place(offsets, entries);
    place(offsets + 4, tags);
    place(offsets + 24, names);

    PackageFrame frame;
    std::map<decltype(ContentsOf(files[0])), size_t> known;
    size_t end = NextGranule(out.Size());
    for (const DiscFile& file : files) {
        // For equal contents this gives the earlier place, and end doesn't move.
        const auto [contents, isNew] = known.try_emplace(ContentsOf(file), end);
        out.SetU32(index + frame.places.size() * 32, uint32_t(contents->second / kGranularity));
        frame.places.push_back(contents->second);
        // A file of 3000 bytes at 4096 ends at 7096, so its tail starts at 8192; a tail of 100
        // bytes then moves end to 10240.
        if (isNew) end = NextGranule(NextGranule(end + file.Size()) + file.tail.size());
    }
    // The keys are views into the files' bytes, which the loop below writes to.
    known.clear();  // the files change
    for (size_t i = 0; i < files.size(); ++i) {
        if (files[i].tail.empty()) continue;
        const size_t tail = NextGranule(frame.places[i] + files[i].Size());
        SetU32(files[i].bytes, files[i].tailWord, uint32_t(tail / kGranularity));
    }
    frame.places.push_back(end);
    frame.bytes = out.Take();
    return frame;
}

// Files with room but no bytes put nothing here, so their place is left for the caller to fill.
void PutPackage(const PackageFrame& frame, std::span<const DiscFile> files,
                const std::function<void(size_t place, const std::vector<uint8_t>& bytes)>& put) {
    put(0, frame.bytes);
    for (size_t i = 0; i < files.size(); ++i) {
        put(frame.places[i], files[i].bytes);
        put(NextGranule(frame.places[i] + files[i].Size()), files[i].tail);
    }
}

std::vector<uint8_t> WritePackage(uint32_t id, std::vector<DiscFile> files) {
    const PackageFrame frame = FramePackage(id, files);
    // Starts as zeros, which fill the gaps between files.
    std::vector<uint8_t> package(frame.places.back());
    PutPackage(frame, files, [&](size_t place, const std::vector<uint8_t>& bytes) {
        std::ranges::copy(bytes, package.begin() + std::ptrdiff_t(place));
    });
    return package;
}

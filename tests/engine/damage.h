// Stored images with one wrong word each, and loaders that must refuse them with one line on the log.
#pragma once

#include <algorithm>
#include <span>
#include <vector>

#include "logOf.h"
#include "packing/bytes.h"
#include "packing/package.h"

struct DamagedImage {
    const char* fault;  // also its file's name
    size_t at;
    uint32_t word;
    const char* message = "is damaged";
};

inline std::vector<DiscFile> StoreDamaged(const std::vector<uint8_t>& sound, const char* tag,
                                          std::span<const DamagedImage> cases) {
    std::vector<DiscFile> files;
    for (const DamagedImage& c : cases) {
        Bytes damaged;
        damaged.Data(sound);
        damaged.SetU32(c.at, c.word);
        files.push_back({c.fault, tag, damaged.Take()});
    }
    return files;
}

template <class Load>
void ExpectRefused(std::span<const DamagedImage> cases, Load load) {
    for (const DamagedImage& c : cases) {
        const std::string log = LogOf([&] { EXPECT_FALSE(load(bkStringCRC(c.fault))) << c.fault; });
        EXPECT_TRUE(Contains(log, c.message)) << c.fault << ": " << log;
        EXPECT_EQ(std::ranges::count(log, '\n'), 1) << log;
    }
}

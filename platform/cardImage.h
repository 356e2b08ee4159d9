// The image file of a memory card.
//
// It is only ever replaced as a whole, so it holds either all of a save or nothing of it.
#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <vector>

#include "console/card.h"

constexpr int32_t kCardSectorBytes = 8192;
constexpr int32_t kCardMegabitBytes = 131072;

struct CardFile {
    CARDStat stat;
    std::vector<uint8_t> data;  // empty: the entry is free
};
using CardFiles = std::array<CardFile, CARD_MAX_FILES>;

// Which file stands at a path. It changes whenever the image is replaced.
struct CardImageId {
    uint64_t device = 0;
    uint64_t file = 0;
    int64_t changedSeconds = 0;
    int64_t changedNanoseconds = 0;
    int64_t bytes = 0;
    bool operator==(const CardImageId&) const = default;
};

// CARD_RESULT_READY, CARD_RESULT_NOCARD, or CARD_RESULT_WRONGDEVICE for a file that can't be a card.
int32_t FindCardImage(const std::string& path, CardImageId* id);

// What is left for the files on a card of that size.
int32_t CardRoom(int64_t imageBytes);

// Also CARD_RESULT_ENCODING, for a card that was never formatted too, and CARD_RESULT_BROKEN; then `mendable` tells
// whether the files were found all the same.
int32_t ReadCardImage(const std::string& path, CardFiles* files, bool* mendable);

// Replaces the image that `id` stands for (all zeros: none) and renews the id. CARD_RESULT_NOCARD when another one
// is there now, CARD_RESULT_IOERROR when it can't be written; either way that one stays as it is.
int32_t ReplaceCardImage(const std::string& path, const CardFiles& files, int64_t imageBytes, CardImageId* id);

// Puts a card that was never formatted where there is none. Answers as ReplaceCardImage does.
int32_t MakeBlankCardImage(const std::string& path, int64_t imageBytes);

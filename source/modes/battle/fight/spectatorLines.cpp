/*
 * Turns a row of the line table, a commentator's column and a counter into the CRC of one sound
 * file's name. A cell holds names parted by spaces, where a range stands for several; ReadNames
 * spells them out and GetStringCRC picks one by the counter, so that repeated events go through
 * the list in turn. An empty cell means that this commentator says nothing there, and gives an
 * empty NameCRC.
 */
#include "fight/spectatorLines.h"

#include <cctype>
#include <sstream>
#include <string>
#include <vector>

// Halden, Lorna, Vossa. "hit1lr1..4" stands for four names.
static constexpr const char* kLines[][QGM_COMMENTATOR_COUNT] = {
    // Teams appear.
    {"stahn1..3", "stalr1..3", "stavs1..3 2stavs1"},
    {"stachn4", "staclr4", ""},
    {"stabhn1..3", "stablr1..3", ""},
    {"stabchn4", "stabclr4", ""},
    {"", "", "stakvs1..3 2stavs1"},
    {"", "", "stakvs4..6 2stavs1"},
    {"", "", "stakvs7..9 2stavs1"},
    {"", "", "stakvs13..15 2stavs1"},
    {"", "", "stakvs10..12 2stavs1"},
    // The wheel has stopped.
    {"outhn1..4", "inblr1 outlr1..4", ""},
    {"outhn1..4 inbvs2..4 2inbvs1", "inblr1 outlr1..4 inbvs2..4 2inbvs1", ""},
    {"outbvs1..3 outbvs6..8", "outbvs1..3 outbvs6..8", ""},
    {"inhn1..4 inbhn2..3", "inlr2..4 inblr2..4", ""},
    {"inhn1..4 inbhn2..4 inbvs5..6 outbvs4", "inlr2..4 inblr2..4 inbvs5..6 outbvs4", ""},
    {"inhn2 inhn4 outbhn1..4", "inlr1..2 inblr2..3 outlr4 outblr1..2 outblr4", ""},
    {"inhn2 inhn4 outbhn1..4 inbhn1", "inlr1..2 inblr2..3 outlr4 outblr1..4", ""},
    {"outvs1..4 outbvs5 outbvs9", "outvs1..4 outbvs5 outbvs9", ""},
    {"", "inblr1 outlr2..3", ""},
    {"inbvs1..4", "inbvs1..4", ""},
    // Cards.
    {"epuhn1", "epulr1", "epuvs1"},
    {"epubhn1", "epublr1", "epubvs1"},
    // The enemy is down.
    {"downphn5", "downplr5", ""},
    {"downfhn2", "downflr2", ""},
    {"downwhn4", "downwlr4", ""},
    {"downehn1", "downelr1", ""},
    {"downrhn3", "downrlr3", ""},
    {"down2hn5 downhn3", "down2lr5 downlr3", "down2vs5 downvs3 downvs7..8"},
    {"down1hn4 downhn1..2", "down1lr4 downlr1..2", "down1vs4 downvs1..2 downvs6"},
    {"", "", "downcvs1..2"},
    // It nearly is.
    {"hurthn1..4", "hurtlr1..4", "hurtvs1..6"},
    {"", "", "hurtcvs1..2"},
    {"hurtkhn1", "hurtlr1..4", ""},
    {"", "", "hurtkvs1..2"},
    // The attack was strong against its type.
    {"effhn2..3", "efflr1 efflr3", "effpvs9 effvs3"},
    {"efffhn6 effhn1", "effflr6 efflr3", "efffvs7 effvs4"},
    {"effwhn9 effhn4", "effwlr9 efflr4", "effwvs10 effvs2"},
    {"effehn5 effehn7", "effelr5 efflr2", "effevs5..6"},
    {"effrhn8 effhn3", "effrlr8 efflr3", "effvs1 effvs3"},
    // Weak.
    {"inephn3 inehn3", "ineplr9 inelr3", "inepvs10 inevs8"},
    {"inefhn6 inehn4", "ineflr6 inelr5", "inevs3..4"},
    {"inewhn8 inehn1", "inelr1..2", "inevs7..8"},
    {"ineehn5 inehn4", "inelr2 inelr4", "inevs1..2"},
    {"inehn2..3", "inerlr7 inelr4", "inevs5..6"},
    // One hit after the other.
    {"hitchn1..2", "hitclr1..2", ""},
    {"", "", "hitkvs5..6 hitkvs12 2hitvs1"},
    {"", "", "hitkvs7 hitkvs11 2hitvs1 2hitvs4"},
    {"", "", "hitkvs8 hitkvs13 2hitvs1 2hitvs4"},
    {"", "", "hitkvs1..4 2hitvs1"},
    {"", "", "hitkvs9..10 2hitvs1 2hitvs4"},
    {"hit1hn1..4", "hit1lr1..4", "hit1vs1..4 2hitvs1"},
    {"hit2hn1..4", "hit2lr1..4", "hit2vs1..4 2hitvs2..3"},
    {"hit3hn1..4", "hit3lr1..4", "hit3vs1..4"},
    {"hit4hn1..4", "hit4lr1..4", "hit4vs1..4"},
    {"", "", "hit2kvs1..2 2hitvs2..3"},
    // The own robot is down, was hit, and nearly is down.
    {"dishn1..4", "dislr1..4", "downbvs1..4 2disvs2"},
    {"dischn5", "disclr5", "downbvs1..4 2disvs2"},
    {"nme1hn1..3", "nme1lr1..3", "2nme1vs2..3"},
    {"nme2hn1..3", "nme2lr1..2", "2nme1vs2..3"},
    {"", "", "2nme1vs1"},
    {"redhn1..4", "redlr1..4", "2redvs1..2 2disvs1 2disvs3"},
    {"redhn5", "redclr5", "2redvs1..2 2disvs1 2disvs3"},
    // The end.
    {"winhn1..4", "winlr1..4", "winvs1..4"},
    {"winchn1..2", "winclr1..2", ""},
    {"winkhn1", "winklr1", "winkvs3"},
    {"", "", "winkvs1..2"},
    {"", "", "winkvs4..6"},
    {"defhn1..4", "deflr1..4", "defvs6..9"},
    {"", "", "defvs1"},
    {"", "", "defvs2"},
    {"", "", "defvs3"},
    {"", "", "defvs5"},
    {"", "", "defvs4 2defvsk"},
};
// Catches a row too many or too few, but not two that have changed places. The rows must keep the
// order of the QGM_LINE_ values, above all within runs, where callers add a boss's index or a type
// to the first row.
static_assert(std::size(kLines) == QGM_LINE_COUNT);

// Names come out in the order of the text, ranges in rising order, and "" gives an empty list.
// "stavs1..3 2stavs1" becomes stavs1, stavs2, stavs3, 2stavs1.
static std::vector<std::string> ReadNames(const char* text) {
    std::vector<std::string> names;
    std::istringstream words(text);
    for (std::string word; words >> word;) {
        const size_t dots = word.find("..");
        if (dots == std::string::npos) {
            names.push_back(word);
            continue;
        }
        // Walks back over the digits right before the dots, so only the last number counts:
        // "hit1lr1..4" keeps "hit1lr" as its stem, and "stakvs10..12" starts at 10, not at 0. The
        // stem must end in something other than a digit, or the walk would leave the front of the
        // word.
        size_t digits = dots;
        while (std::isdigit(word[digits - 1])) --digits;
        const int last = std::stoi(word.substr(dots + 2));
        // std::stoi stops at the first dot, so "1..3" reads as 1. Both ends belong to the range; a
        // last number below the first would add no names.
        for (int i = std::stoi(word.substr(digits)); i <= last; ++i)
            names.push_back(word.substr(0, digits) + std::to_string(i));
    }
    return names;
}

NameCRC GetStringCRC(int line, QGM_ECommentator commentator, int counter) {
    // The line must be a valid row, as it isn't checked here; ReactToEvent keeps negative ones
    // away. The cell is read anew at each call.
    const std::vector<std::string> names = ReadNames(kLines[line][commentator]);
    // The test for an empty list must come first, since the remainder by 0 is undefined. One
    // counter serves lists of different lengths: at 7, a list of four gives index 3 and a list of
    // three index 1, so "stahn1..3" yields "stahn2.wav". The cast to size_t keeps the index within
    // the list even for a negative counter.
    return names.empty() ? NameCRC{} : bkStringLwrCRC((names[size_t(counter) % names.size()] + ".wav").c_str());
}

/*
 * Turns English sentences into phones. SoundsOf goes through the sentence and takes the phones of
 * a word from the given pronunciations or, if it isn't among them, from SoundsOfWord. That one
 * works from left to right: at each place FindRule picks the first rule that fits, whose letters
 * are then used up, and at the end Stress marks one vowel. The order of the rules decides the
 * result, so a special rule must stand above a general one that would fit as well.
 */
#include "sounds/spelling.h"

#include <algorithm>
#include <sstream>
#include <stdexcept>
#include <string_view>

#include "packing/words.h"
#include "sounds/voice.h"

// In what stands before and after the letters, a blank is the word's edge, and capitals are classes of letters.
struct Rule {
    // Just the letters are used up; what stands before and after is looked at, but spoken by its
    // own rules. The sounds are phones with blanks between them, or nothing for silent letters.
    // The letters mustn't be empty, or SoundsOfWord would stay at the same place forever.
    std::string_view before, letters, after, sounds;
};

// Any other sign gives an empty list, from which Fits knows that the sign stands for itself.
static std::string_view LettersOf(char letterClass) {
    switch (letterClass) {
        case 'V': return "aeiouy";
        // There is no y here, as it counts as a vowel, so * stops at it.
        case 'C': return "bcdfghjklmnpqrstvwxz";
        // Before these, c becomes S and g becomes JH.
        case 'E': return "eiy";
        case 'U': return "pkfsxhct";  // ends without voice
        case 'Z': return "szcxgh";    // hisses
    }
    return "";
}

// The first that fits wins. * stands for any number of consonants, % for an ending that softens the vowel before.
constexpr Rule kRules[] = {
    {"", "able", " ", "AX B AX L"},
    {"V*", "age", " ", "IH JH"},
    {"", "air", "", "EH R"},
    {"", "are", " ", "EH R"},
    {"", "arr", "", "AE R"},
    {"w", "ar", "", "AO R"},
    {"", "ar", "", "AA R"},
    {"", "au", "", "AO"},
    {"", "aw", "", "AO"},
    {"", "ay", "", "EY"},
    {"", "ai", "", "EY"},
    {"", "al", "k", "AO"},
    {"", "all", "", "AO L"},
    {"", "al", " ", "AX L"},
    {"w", "a", "", "AA"},
    {"", "a", "C%", "EY"},
    {"", "a", " ", "AX"},
    {"", "a", "", "AE"},
    {"", "bb", "", "B"},
    {"m", "b", " ", ""},
    {"", "b", "", "B"},
    {"", "ch", "", "CH"},
    {"", "ck", "", "K"},
    {"", "cc", "", "K"},
    {"s", "c", "E", ""},
    {"", "ci", "a", "SH"},
    {"", "ci", "o", "SH"},
    {"", "c", "E", "S"},
    {"", "c", "", "K"},
    {"", "dd", "", "D"},
    {"", "dg", "e", "JH"},
    {"", "d", "", "D"},
    {"t", "ed", " ", "IH D"},
    {"d", "ed", " ", "IH D"},
    {"V*U", "ed", " ", "T"},
    {"V*", "ed", " ", "D"},
    {"V*Z", "es", " ", "IH Z"},
    {"V*U", "es", " ", "S"},
    {"V*", "es", " ", "Z"},
    {"V*", "e", " ", ""},
    {"", "ere", " ", "IH R"},
    {"", "e", " ", "IY"},
    {"V*", "e", "ly ", ""},
    {"V*", "e", "ful", ""},
    {"V*", "e", "ment", ""},
    {"", "eer", "", "IH R"},
    {"", "ear", "C", "ER"},
    {"", "ear", "", "IH R"},
    {"", "ee", "", "IY"},
    {"", "ea", "d", "EH"},
    {"", "ea", "th", "EH"},
    {"", "ea", "", "IY"},
    {"", "eigh", "", "EY"},
    {"", "ei", "", "IY"},
    {"", "ey", " ", "IY"},
    {"", "ew", "", "UW"},
    {"", "err", "", "EH R"},
    {"", "er", "y", "ER"},
    {"", "er", "", "ER"},
    {"V*", "el", " ", "AX L"},
    {"V*", "en", " ", "AX N"},
    {"", "e", "Ce ", "IY"},
    {"", "e", "", "EH"},
    {"", "ff", "", "F"},
    {"", "f", "", "F"},
    {"", "gg", "", "G"},
    {"", "gh", "", ""},
    {"", "gn", " ", "N"},
    {"", "gu", "E", "G"},
    {"", "g", "E", "JH"},
    {"", "g", "", "G"},
    {"V", "h", "C", ""},
    {"V", "h", " ", ""},
    {"", "h", "", "HH"},
    {"", "igh", "", "AY"},
    {"", "ign", " ", "AY N"},
    {"", "ind", " ", "AY N D"},
    {"", "ild", " ", "AY L D"},
    {"V*", "ies", " ", "IY Z"},
    {"V*", "ied", " ", "IY D"},
    {"", "ied", " ", "AY D"},
    {"", "ies", " ", "AY Z"},
    {"", "ie", " ", "AY"},
    {"", "ie", "", "IY"},
    {"", "ire", "", "AY ER"},
    {"", "ir", "", "ER"},
    {"", "ing", " ", "IH NG"},
    {"", "i", "C%", "AY"},
    {"", "i", " ", "IY"},
    {"", "i", "", "IH"},
    {"", "j", "", "JH"},
    {" ", "kn", "", "N"},
    {"", "k", "", "K"},
    {"C", "le", " ", "AX L"},
    {"", "ll", "", "L"},
    {"", "l", "", "L"},
    {"", "mm", "", "M"},
    {"", "m", "", "M"},
    {"", "nn", "", "N"},
    {"", "ng", " ", "NG"},
    {"", "ng", "E", "N JH"},
    {"", "ng", "s", "NG"},
    {"", "ng", "", "NG G"},
    {"", "n", "k", "NG"},
    {"", "n", "", "N"},
    {"", "ought", "", "AO T"},
    {"", "oor", "", "AO R"},
    {"", "oo", "k", "UH"},
    {"", "oo", "", "UW"},
    {"", "our", "", "AO R"},
    {"", "ould", "", "UH D"},
    {"V*", "ous", " ", "AX S"},
    {"", "ou", "", "AW"},
    {"", "ow", " ", "OW"},
    {"", "ow", "n ", "OW"},
    {"", "ow", "", "AW"},
    {"", "oy", "", "OY"},
    {"", "oi", "", "OY"},
    {"", "oa", "", "OW"},
    {"V*", "or", " ", "ER"},
    {"w", "or", "C", "ER"},
    {"", "ore", " ", "AO R"},
    {"", "or", "", "AO R"},
    {"", "old", "", "OW L D"},
    {"", "oll", "", "OW L"},
    {"", "ost", " ", "OW S T"},
    {"", "o", " ", "OW"},
    {"", "o", "C%", "OW"},
    {"V*", "on", " ", "AX N"},
    {"", "o", "", "AA"},
    {"", "ph", "", "F"},
    {"", "pp", "", "P"},
    {"", "p", "", "P"},
    {"", "qu", "", "K W"},
    {"", "rr", "", "R"},
    {"", "r", "", "R"},
    {"", "sh", "", "SH"},
    {"", "ssion", "", "SH AX N"},
    {"V", "sion", "", "ZH AX N"},
    {"", "sion", "", "SH AX N"},
    {"V", "sure", " ", "ZH ER"},
    {"", "ss", "", "S"},
    {"V", "s", "V", "Z"},
    {"U", "s", " ", "S"},
    {"V*", "s", " ", "Z"},
    {"", "s", "", "S"},
    {"", "tch", "", "CH"},
    {"V", "ther", "", "DH ER"},
    {"", "th", "", "TH"},
    {"", "tion", "", "SH AX N"},
    {"", "ture", " ", "CH ER"},
    {"", "tt", "", "T"},
    {"", "t", "", "T"},
    {"", "ure", " ", "Y UH R"},
    {"", "ur", "", "ER"},
    {"", "ue", " ", "UW"},
    {"", "ui", "", "UW"},
    {"", "ull", "", "UH L"},
    {"", "ush", "", "UH SH"},
    {"", "u", "C%", "UW"},
    {"", "u", "", "AH"},
    {"", "v", "", "V"},
    {"", "wh", "", "W"},
    {" ", "wr", "", "R"},
    {"", "w", "", "W"},
    {"", "x", "", "K S"},
    {" ", "y", "", "Y"},
    {"V*", "y", " ", "IY"},
    {"", "y", " ", "AY"},
    {"", "y", "", "IH"},
    {"", "zz", "", "Z"},
    {"", "z", "", "Z"},
    {"", "'", "", ""},
};

static bool Contains(std::string_view letters, char letter) { return letters.find(letter) != letters.npos; }

// Goes from the place through the word, in steps of 1 or -1, as the pattern says.
static bool Fits(const std::string& word, size_t place, int step, std::string pattern) {
    // What stands before the letters is tried backwards, from the nearest letter on. For the "ed"
    // of jumped, V*U is tried as U, *, V: p is in U, m is skipped and u is a vowel, so the ending
    // sounds as T.
    if (step < 0) std::reverse(pattern.begin(), pattern.end());
    for (char sign : pattern) {
        if (sign == '%') {
            // The rest of the word, without its closing blank, must be exactly one of these. In
            // making, "ing" follows the k, so the a is EY; in mapping, "ping" follows the first p,
            // so it is AE. The answer is given at once, so % has to be the last sign of a pattern.
            static const std::vector<std::string> endings = {"e", "es", "ed", "er", "ers", "ing", "y"};
            const std::string rest = word.substr(place, word.size() - 1 - place);
            return std::find(endings.begin(), endings.end(), rest) != endings.end();
        }
        // Takes as many consonants as there are and gives none back, so a sign for a consonant
        // that is tried after it can't fit. The blank at the word's edge stops it at the latest.
        if (sign == '*') {
            while (Contains(LettersOf('C'), word[place])) place += size_t(step);
            continue;
        }
        const std::string_view letters = LettersOf(sign);
        if (letters.empty() ? word[place] != sign : !Contains(letters, word[place])) return false;
        // Stays where it is at a blank, so the place can't leave the word. Adding size_t(-1) wraps
        // round and thus goes back by one.
        if (word[place] != ' ') place += size_t(step);
    }
    return true;
}

// The word stands between blanks.
static const Rule& FindRule(const std::string& word, size_t place) {
    for (const Rule& rule : kRules)
        if (word.compare(place, rule.letters.size(), rule.letters) == 0 &&
            Fits(word, place - 1, -1, std::string(rule.before)) &&
            Fits(word, place + rule.letters.size(), 1, std::string(rule.after)))
            return rule;
    // A q without a u comes to this, for instance, as qu is its one rule. Such a word needs an
    // entry among the pronunciations.
    throw std::runtime_error("'" + word.substr(place, 1) + "' can't be spoken");
}

// The first letter of a phone decides, so Y counts as a consonant here, unlike the letter y in the
// rules.
static bool IsVowel(const std::string& phone) { return Contains("AEIOU", phone[0]); }

// On the first vowel, or on the second behind a short prefix.
static void Stress(Phones& phones, const std::string& word) {
    // These point into the phones, which mustn't grow as long as they are used.
    std::vector<std::string*> vowels;
    for (std::string& phone : phones)
        if (IsVowel(phone)) vowels.push_back(&phone);
    const bool hasPrefix = word.starts_with(" re") || word.starts_with(" be") || word.starts_with(" de");
    // The index is false or true, so 0 or 1: repeat becomes R EH P IY1 T, while red has a single
    // vowel and is stressed on it. A word without vowels gets no mark.
    if (!vowels.empty()) *vowels[hasPrefix && vowels.size() > 1] += '1';
}

static Phones SoundsOfWord(const std::string& plain) {
    // The blanks are the edges that the rules test for, and they let Fits look one letter beyond
    // either end.
    const std::string word = " " + plain + " ";
    Phones phones;
    // Ends before the closing blank. In phase, "ph" gives F, the a gives EY because "se" follows,
    // the s between vowels gives Z, and the e is silent. With the stress that is F EY1 Z.
    for (size_t place = 1; place + 1 < word.size();) {
        const Rule& rule = FindRule(word, place);
        std::istringstream in{std::string(rule.sounds)};
        for (std::string phone; in >> phone;) phones.push_back(phone);
        place += rule.letters.size();
    }
    Stress(phones, word);
    return phones;
}

Pronunciations ReadPronunciations(const std::filesystem::path& file) {
    Pronunciations words;
    ReadWords(file, [&](const std::vector<std::string>& line, const std::string&) {
        const Phones phones = {line.begin() + 1, line.end()};
        std::ranges::for_each(phones, CheckPhone);
        // The word must be in lower case in the file, since SoundsOf looks it up that way. A later
        // line for the same word replaces the earlier one.
        words[line[0]] = phones;
    });
    return words;
}

Phones SoundsOf(const std::string& sentence, const Pronunciations& words) {
    Phones phones;
    const auto add = [&](const Phones& more) { phones.insert(phones.end(), more.begin(), more.end()); };
    for (size_t place = 0; place < sentence.size();) {
        const char sign = sentence[place];
        if (sign == '{') {
            // If the closing brace is missing, the phones go on to the end of the sentence. The
            // place then lies beyond it, which ends the loop.
            const size_t end = std::min(sentence.find('}', place), sentence.size());
            std::istringstream in(sentence.substr(place + 1, end - place - 1));
            for (std::string phone; in >> phone; phones.push_back(phone)) CheckPhone(phone);
            place = end + 1;
        } else if (std::isalpha(static_cast<unsigned char>(sign))) {
            std::string word;
            // An apostrophe belongs to a word that has begun, as in don't. One in front of a word
            // is refused below.
            for (; place < sentence.size() &&
                   (std::isalpha(static_cast<unsigned char>(sentence[place])) || sentence[place] == '\'');
                 ++place)
                word += char(std::tolower(sentence[place]));
            // Phones from the list are taken as they stand and don't pass through Stress, so they
            // must bring their own mark. The same goes for those in braces.
            const auto known = words.find(word);
            add(known != words.end() ? known->second : SoundsOfWord(word));
        } else {
            // These marks are passed on as phones of one sign. Blanks and hyphens merely part the
            // words, so both sides of a hyphen get their own stress. Digits are refused, so
            // numbers have to be written out.
            if (Contains(",.!?", sign))
                phones.push_back({sign});
            else if (!Contains(" -", sign))
                throw std::runtime_error("'" + std::string(1, sign) + "' can't be spoken");
            ++place;
        }
    }
    return phones;
}

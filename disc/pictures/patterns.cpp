/*
 * Turns one line of words into the lines it stands for. Expand first replaces the * by the names
 * of matching files and then, in each line that results, the braces by their words. Stars and
 * braces therefore multiply, while braces among themselves go in step: with three files and {a,b}
 * there are six lines. Broken patterns end in an exception that names the trouble.
 */
#include "pictures/patterns.h"

#include <algorithm>
#include <stdexcept>

#include "packing/words.h"

// ---- Files

// What the * stands for in "models/*.txt", in order.
static WordList FindFiles(const std::filesystem::path& folder, const std::string& path) {
    const std::filesystem::path pattern = folder / path;
    const std::string name = pattern.filename().string();
    const size_t star = name.find('*');
    if (star == std::string::npos) throw std::runtime_error("a * can stand for files only, not for folders");
    const std::string before = name.substr(0, star), after = name.substr(star + 1);
    WordList found;
    std::error_code error;
    // With the error code a missing folder yields no entries instead of throwing, and ends in the
    // message below.
    for (const auto& entry : std::filesystem::directory_iterator(pattern.parent_path(), error)) {
        const std::string file = entry.path().filename().string();
        // The * must stand for at least one character, which also keeps the parts before and after
        // it from overlapping.
        if (file.size() > before.size() + after.size() && file.starts_with(before) && file.ends_with(after))
            found.push_back(file.substr(before.size(), file.size() - before.size() - after.size()));
    }
    if (found.empty()) throw std::runtime_error("there is no file '" + path + "'");
    // A folder lists its files in no fixed order; sorting makes the result repeatable.
    std::ranges::sort(found);
    return found;
}

static std::vector<WordList> ExpandFiles(const WordList& words, size_t firstSource,
                                         const std::filesystem::path& folder) {
    const auto hasStar = [](const std::string& word) { return word.find('*') != std::string::npos; };
    // Only a * from the first source on chooses files. Without one the line stays as it is, even
    // if an earlier word has a *. firstSource must not exceed the number of words.
    const auto source = std::find_if(words.begin() + std::ptrdiff_t(firstSource), words.end(), hasStar);
    if (source == words.end()) return {words};
    const size_t star = source->find('*');
    const size_t begin = source->find_last_of("=:", star) + 1, end = source->find(':', star);
    std::vector<WordList> lines;
    for (const std::string& item : FindFiles(folder, source->substr(begin, end - begin))) {
        WordList line = words;
        for (std::string& word : line) {
            for (size_t at; (at = word.find('*')) != std::string::npos;) word.replace(at, 1, item);
        }
        lines.push_back(line);
    }
    return lines;
}

// ---- Braces

// "robots.voice"
static WordList ReadColumn(const std::filesystem::path& folder, const std::string& name) {
    const size_t dot = name.find('.');
    size_t column = 0;
    WordList names, items;
    ReadWords(folder / (name.substr(0, dot) + ".txt"), [&](const WordList& words, const std::string&) {
        // The first line names the columns and yields no item; it settles which column the later
        // lines are read from.
        if (names.empty()) {
            names = words;
            column = size_t(std::ranges::find(names, name.substr(dot + 1)) - names.begin());
            if (column == names.size()) throw std::runtime_error("there is no column for '" + name + "'");
        } else if (words.size() != names.size()) {
            throw std::runtime_error("a line needs a word for each column");
        } else {
            items.push_back(words[column]);
        }
    });
    return items;
}

// "01..14", or one word.
static WordList ExpandRange(const std::string& text) {
    const size_t dots = text.find("..");
    const auto isNumber = [](const std::string& part) {
        // One to four digits, which keeps std::stoi within range. Anything else leaves the text a
        // plain word.
        return !part.empty() && part.size() < 5 && part.find_first_not_of("0123456789") == std::string::npos;
    };
    if (dots == std::string::npos || !isNumber(text.substr(0, dots)) || !isNumber(text.substr(dots + 2)))
        return {text};
    WordList numbers;
    for (int number = std::stoi(text); number <= std::stoi(text.substr(dots + 2)); ++number) {
        std::string digits = std::to_string(number);
        // The place of the dots is the number of digits in the first number, and so the least
        // width: "01..14" gives 01, 02 and so on, "8..11" gives 8, 9, 10, 11.
        if (digits.size() < dots) digits.insert(0, dots - digits.size(), '0');
        numbers.push_back(digits);
    }
    return numbers;
}

static WordList ExpandBrace(const std::string& text, const std::filesystem::path& folder) {
    const WordList parts = Split(text, ',');
    // A single word with a dot in it is taken for a column of a file. With a comma, as in
    // {0.5,0.7}, the words stand for themselves.
    if (parts.size() == 1 && text.find('.') != std::string::npos && text.find("..") == std::string::npos)
        return ReadColumn(folder, text);
    WordList items;
    for (const std::string& part : parts) std::ranges::copy(ExpandRange(part), std::back_inserter(items));
    return items;
}

static std::vector<WordList> ExpandBraces(const WordList& words, const std::filesystem::path& folder) {
    std::vector<WordList> lines;
    for (size_t i = 0; i < words.size(); ++i) {
        // The search runs over the original words, while the replacing is done in the copies.
        for (size_t at = 0; (at = words[i].find('{', at)) != std::string::npos; ++at) {
            const size_t end = words[i].find('}', at);
            if (end == std::string::npos) throw std::runtime_error("'" + words[i] + "' lacks a }");
            const WordList items = ExpandBrace(words[i].substr(at + 1, end - at - 1), folder);
            // The first brace decides how many lines there are, and the others must match it:
            // "{a,b} x{1..2}" gives "a x1" and "b x2".
            if (lines.empty()) lines.resize(items.size(), words);
            if (lines.size() != items.size())
                throw std::runtime_error("'" + words[i].substr(at, end + 1 - at) + "' stands for " +
                                         std::to_string(items.size()) + " words, the one before it for " +
                                         std::to_string(lines.size()));
            for (size_t line = 0; line < lines.size(); ++line) {
                std::string& word = lines[line][i];
                const size_t brace = word.find('{');  // those before it are gone
                word.replace(brace, word.find('}', brace) + 1 - brace, items[line]);
            }
        }
    }
    if (lines.empty()) lines.push_back(words);
    return lines;
}

std::vector<WordList> Expand(const WordList& words, size_t firstSource, const std::filesystem::path& folder) {
    std::vector<WordList> lines;
    for (const WordList& line : ExpandFiles(words, firstSource, folder))
        std::ranges::copy(ExpandBraces(line, folder), std::back_inserter(lines));
    return lines;
}

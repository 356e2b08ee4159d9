// Collects mistakes, so that a build shows all of them and not only the first.
#pragma once

#include <algorithm>

#include "packing/words.h"

class Mistakes {
  public:
    // Goes on behind what is thrown.
    void Try(const std::string& place, const std::function<void()>& read) {
        try {
            ReadingPlace(place, read);
        } catch (const SourceError& error) {
            AddLine(error.what());
        }
    }
    void Add(const std::string& place, const std::string& text) { AddLine(place + ": " + text); }
    void Throw() const {
        std::string text;
        for (const std::string& line : m_lines) text += (text.empty() ? "" : "\n") + line;
        if (!text.empty()) throw SourceError(text);
    }

  private:
    void AddLine(const std::string& line) {
        if (std::ranges::find(m_lines, line) == m_lines.end()) m_lines.push_back(line);
    }

    std::vector<std::string> m_lines;
};

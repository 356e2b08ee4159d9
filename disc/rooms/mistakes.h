// Collects mistakes, so that a build shows all of them and not only the first.
#pragma once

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
        if (!m_text.empty()) throw SourceError(m_text);
    }

  private:
    void AddLine(const std::string& line) { m_text += (m_text.empty() ? "" : "\n") + line; }

    std::string m_text;
};

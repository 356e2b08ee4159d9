// Pad input from a text: lines "FROM-TO PORT INPUT...", with pictures counted from 1 and ports from 1 to 4.
// Inputs are a b x y l r z start up down left right, stick=X,Y and cstick=X,Y with X and Y from -1 to 1, and off
// for an unplugged pad. '#' begins a comment. Lines for the same picture and port add up.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

struct PadStick {
    float x = 0;  // right and up are positive
    float y = 0;
};

// What a player does with one pad, however it is read.
struct PadInput {
    uint16_t buttons = 0;
    PadStick stick;
    PadStick substick;
    float triggerLeft = 0;  // 0 to 1
    float triggerRight = 0;

    // Both together: every button, and of each stick and trigger what is pushed further.
    void Join(const PadInput& other);

    bool Parse(std::string_view words);  // "stick=0,1 a"; adds them, or returns false for one that is unknown
};

class PadFile {
  public:
    // Returns what is wrong, naming the line, or nothing.
    std::string Parse(std::string_view text);

    bool Empty() const { return m_lines.empty(); }
    // Port 0 has a pad from the start, another one when the text names it.
    bool PluggedIn(int port, int picture) const;
    PadInput Input(int port, int picture) const;

  private:
    struct Line {
        int from = 0;
        int to = 0;
        int port = 0;
        bool off = false;
        PadInput input;
    };
    static bool ParseLine(std::string_view text, Line& line);

    std::vector<Line> m_lines;
};

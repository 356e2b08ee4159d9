// What the tables of fxParameters.cpp are built from. Lengths of effects are counted in squares of the editor's
// grid.
#pragma once

#include <algorithm>

#include "fxParameters.h"

// ---- One value

inline constexpr char kSquares[] = "squares of the grid";
inline constexpr char kSquaresASecond[] = "squares of the grid a second";
inline constexpr char kUnits[] = "250 are a square of the grid";
inline constexpr char kPixels[] = "pixels of the screen";
inline constexpr char kOfScreen[] = "1 is half of the screen";
inline constexpr char kSeconds[] = "seconds";
inline constexpr char kTurns[] = "1 is a full turn";
inline constexpr char kRadians[] = "radians: 6.283 are a full turn";
inline constexpr char kRadiansASecond[] = "radians a second: 6.283 are a full turn";
inline constexpr char kASecond[] = "in a second";
inline constexpr char kTimes[] = "times";
inline constexpr char kTimesASecond[] = "times a second";
inline constexpr char kLight[] = "1 is full, 2 is as bright as it gets";
inline constexpr char kOpacity[] = "0 can't be seen";
inline constexpr char kFade[] = "1 fades to its end, 2 twice as fast, 0 never; below 0 it grows";
inline constexpr char kYesNo[] = "0 is no, 1 is yes";
inline constexpr char kPart[] = "part of the whole";

// Built while compiling, so that a mistake in a table stops the build. The kind stays at its
// default.
consteval QGM_FxParameter Number(const char* name, const char* help, float start) {
    return {.name = name, .help = help, .start = start};
}
// The start is a float for all kinds and NewEffect turns it back into an int. A float holds whole
// numbers of the size used here exactly, such as 4096.
consteval QGM_FxParameter Count(const char* name, const char* help, int start) {
    return {.name = name, .help = help, .kind = QGM_FXPARAMETER_COUNT, .start = float(start)};
}
consteval QGM_FxParameter Choice(const char* name, const char* help, int start) {
    return {.name = name, .help = help, .kind = QGM_FXPARAMETER_CHOICE, .start = float(start)};
}
consteval QGM_FxParameter Picture(const char* name, const char* start) {
    return {.name = name,
            .help = "left and right go through the pictures of effects",
            .kind = QGM_FXPARAMETER_TEXTURE,
            .startTexture = start,
            .restarts = true};
}
// The value is the whole width of the range: with 0.5, a time of 2 seconds varies from 1.5 to 2.5.
consteval QGM_FxParameter Variation(const char* name, float start) {
    return Number(name, "0.5: from a quarter less to a quarter more", start);
}
// isPause lets the editor find this row among the others: with a value above 1 second, it starts
// the effect again after a change. It takes the first such row of a table.
consteval QGM_FxParameter Pause(float start) {
    return {.name = "seconds between bursts", .help = kSeconds, .start = start, .isPause = true};
}
// Keeps the place of a parameter that a kind ignores, because the rows after it are matched by
// position.
consteval QGM_FxParameter Unused() { return Choice("(no effect)", "this kind doesn't read it", 0); }
consteval QGM_FxParameter Blending(int start) {
    return Choice("blending", "0 adds its light, 1 takes it away, 2 covers", start);
}

// ---- Several

template <size_t count>
using QGM_FxParameters = std::array<QGM_FxParameter, count>;

struct QGM_FxGap {};
inline constexpr QGM_FxGap kGap;  // stands in the list below the row before it

// How many rows a part adds to a Table: 1 for a row, 0 for a gap, and for a table as many as it
// holds.
template <class Part>
inline constexpr size_t kRowsIn = 1;
template <>
inline constexpr size_t kRowsIn<QGM_FxGap> = 0;
template <size_t count>
inline constexpr size_t kRowsIn<QGM_FxParameters<count>> = count;

// Of rows, gaps and other tables.
template <class... Parts>
consteval auto Table(const Parts&... parts) {
    // A row, a gap and a table of three make 1 + 0 + 3 = 4 rows. The sum has to match what add
    // writes.
    QGM_FxParameters<(0 + ... + kRowsIn<Parts>)> rows{};
    QGM_FxParameter* out = rows.data();
    // Takes the parts from left to right. A gap marks the row written last, so it can't come
    // first: there out[-1] would lie before the array, which the compiler refuses here.
    const auto add = [&out]<class Part>(const Part& part) {
        if constexpr (kRowsIn<Part> == 0)
            out[-1].gapBelow = true;
        else if constexpr (std::is_same_v<Part, QGM_FxParameter>)
            *out++ = part;
        else
            out = std::ranges::copy(part, out).out;
    };
    (..., add(parts));
    return rows;
}

// What an effect reads only when it starts.
template <class... Parts>
consteval auto AtStart(const Parts&... parts) {
    auto rows = Table(parts...);
    // Marks the rows of nested tables, too. ChangeParam then asks for a restart whenever the value
    // of one of them changes.
    for (QGM_FxParameter& row : rows) row.restarts = true;
    return rows;
}

// The editor prints a row's name right after this text with nothing between them, so the text must
// end with its own space. An outer Of replaces what an inner one has set.
template <class... Parts>
consteval auto Of(const char* what, const Parts&... parts) {
    auto rows = Table(parts...);
    for (QGM_FxParameter& row : rows) row.of = what;
    return rows;
}

// ---- What kinds share

consteval auto Colour(const char* of, float red, float green, float blue) {
    return Of(of, Number("red", kLight, red), Number("green", kLight, green), Number("blue", kLight, blue));
}
consteval auto Colour(const char* of, float red, float green, float blue, float opacity) {
    return Table(Colour(of, red, green, blue), Of(of, Number("opacity", kOpacity, opacity)));
}

// Of a picture that covers a backdrop.
consteval auto Repeats(const char* of, float across, float down) {
    return Of(of, Number("repeats across", kTimes, across), Number("repeats down", kTimes, down));
}
consteval auto Scrolls(const char* of, float across, float down) {
    return Of(of, Number("scrolls across", kTimesASecond, across), Number("scrolls down", kTimesASecond, down));
}

// The cells into which the screen's picture is cut to be bent.
consteval auto Net(int columns, int rows) {
    return Table(Count("cells across", "up to 64; more bend more smoothly", columns),
                 Count("cells down", "up to 64; more bend more smoothly", rows));
}

consteval auto Points(int count, float seconds, float variation) {
    // Only the count is marked for a restart; the two rows about seconds are left as they are.
    return Table(AtStart(Count("points", "up to 4096", count)), Number("seconds until gone", kSeconds, seconds),
                 Variation("seconds differ", variation));
}

// The order of rows is the order of parameters, so this fits only kinds that read the speed and,
// right after it, the extra.
consteval auto Spin(float speed, float extra) {
    return Table(Number("spin", "half turns a second, to either side", speed),
                 Number("more spin", "up to so much on top of it", extra));
}

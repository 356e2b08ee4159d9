/*
 * Describes the values that effect definitions hold, kind by kind: names, help texts and what a
 * new effect starts with. Smaller pieces are joined into whole tables, and g_fxParameters points
 * to the finished table for each kind. The place of a row is the number of its parameter, since
 * PrintFx counts the rows and reads the parameter with the same number. Swapping, adding or
 * dropping a row therefore changes the meaning of the rows after it. The sort of row matters as
 * much, as it decides whether PrintFx reads a texture, a number or an integer.
 */
#include "fxParameters.h"

#include "fxParameterRows.h"
#include "sound/lipSyncData.h"

// A line for each value or each colour, as they stand in the list.
// clang-format off
namespace {

// ---- Backdrops

constexpr auto kGradient = Table(
    Colour("first side ", 0.2f, 0.45f, 0.7f),
    Colour("other side ", 0.35f, 0.2f, 0.55f),
    Number("turning", kRadiansASecond, 0.1f),
    kGap,
    Picture("picture", "haze.bmp"),
    Number("begins across", kPart, 0),
    Number("begins down", kPart, 0),
    Repeats("", 2, 2),
    Scrolls("", 0.02f, 0.03f));

// Unused() holds the place of a parameter that has no meaning here. Without it the turning and
// everything below it would be taken from one parameter too early.
constexpr auto kSwirl = Table(
    Picture("band picture", "streak.bmp"),
    Number("band width", kUnits, 34),
    Number("spread up and down", "heights of the screen", 0.15f),
    Unused(),
    Number("turning", kRadiansASecond, 0.5f),
    kGap,
    Colour("some bands ", 0.1f, 0.3f, 1),
    Colour("other bands ", 0.4f, 0.8f, 1),
    Number("band opacity", kOpacity, 0.24f),
    kGap,
    Picture("head picture", "glow.bmp"),
    Number("head size", kUnits, 16),
    Number("head opacity", kOpacity, 0.5f),
    kGap,
    Colour("bottom ", 0.02f, 0.04f, 0.16f),
    Colour("top ", 0.1f, 0.24f, 0.7f));

// Only the number of streaks is in AtStart, so it alone needs a new start of the effect before a
// change shows. With the values here, 16 streaks of 0.02 radians take up 0.32 of the 6.28 radians
// of a circle, about a twentieth. The space between streaks is 0.42 x 100 = 42 pixels.
constexpr auto kStreaks = Table(
    Colour("first side ", 0.06f, 0.16f, 0.5f),
    Colour("other side ", 0.1f, 0.4f, 0.9f),
    Number("direction", kRadians, 1.2f),
    kGap,
    Picture("backdrop picture", "haze.bmp"),
    Repeats("backdrop ", 2, 2),
    Scrolls("backdrop ", 0, 0.6f),
    kGap,
    AtStart(Count("streaks", "up to 64", 16)),
    Picture("streak picture", "streak.bmp"),
    Number("streak width", "radians, seen from the middle", 0.02f),
    Number("space between streaks", "100 pixels of the screen", 0.42f),
    Number("streak opacity", kOpacity, 0.6f),
    Repeats("streak ", 2, 1),
    Scrolls("streak ", 1.4f, 0),
    Colour("streak start ", 0.6f, 0.8f, 1),
    Colour("streak end ", 1, 1, 1));

// Waves and repeats are counted over the whole length, so a longer tunnel stretches them. With 24
// squares, 4 half waves across are 6 squares long each and 3 half waves up are 8, and the picture
// repeats every 24 / 6 = 4 squares. Width and height are halves: 1.6 makes a tunnel 3.2 squares
// wide.
constexpr auto kTunnel = Table(
    Number("length", kSquares, 24),
    Number("half width", kSquares, 1.6f),
    Number("half height", kSquares, 1.4f),
    kGap,
    Number("bends across", kUnits, 60),
    Number("bends up", kUnits, 60),
    Number("number across", "half waves along the tunnel", 4),
    Number("number up", "half waves along the tunnel", 3),
    Number("speed across", kRadiansASecond, 1.1f),
    Number("speed up", kRadiansASecond, 0.8f),
    kGap,
    Colour("narrow parts ", 0.3f, 0.7f, 1.6f, 1),
    Colour("wide parts ", 1.2f, 0.4f, 1.5f, 1),
    kGap,
    Picture("picture", "haze.bmp"),
    Number("repeats around", kTimes, 4),
    Number("repeats along", kTimes, 6),
    Number("scrolls around", kTimesASecond, 0.05f),
    Number("scrolls along", kTimesASecond, -0.8f),
    kGap,
    Number("turned aside", kTurns, 0),
    Choice("narrows to a point", kYesNo, 1));

// Turning is in steps of 0.6 radians a second, so 0.4 gives 0.24 and a full turn takes about 26
// seconds. The place of the middle and the ray length are whole pixels and are read as integers,
// unlike the numbers around them.
constexpr auto kBanzai = Table(
    Colour("ray start ", 2, 1.9f, 1.2f),
    Colour("ray end ", 2, 1.3f, 0.2f),
    Number("ray opacity", kOpacity, 1),
    kGap,
    Colour("backdrop ", 1, 0.42f, 0.08f, 1),
    kGap,
    Number("turning", "0.6 radians a second", 0.4f),
    AtStart(Count("rays", "up to 256", 12)),
    Picture("ray picture", "ray.bmp"),
    Picture("backdrop picture", "haze.bmp"),
    kGap,
    Count("middle to the right", kPixels, 0),
    Count("middle up", kPixels, 0),
    Count("ray length", kPixels, 360),
    Repeats("backdrop ", 1, 1));

// What belongs to the single clouds is read only at the start, while both colours and the part in
// view can change as the effect runs. A drift of 0.004 takes 1 / 0.004 = 250 seconds to go round
// the horizon. PrintFx keeps three decimals, so a finer drift than steps of 0.001 is lost on
// saving. A part in view of 0.21 is about 76 of the 360 degrees.
constexpr auto kSky = Table(
    Colour("top ", 0.4f, 0.9f, 1.7f),
    Colour("bottom ", 1.5f, 1.8f, 2),
    kGap,
    AtStart(Count("clouds", "up to 64", 24),
            Picture("1st cloud", "cloud1.bmp"),
            Picture("2nd cloud", "cloud2.bmp"),
            Picture("3rd cloud", "cloud3.bmp"),
            Number("cloud width", kOfScreen, 0.34f),
            Variation("widths differ", 0.8f),
            Number("cloud height", kOfScreen, 0.2f),
            Variation("heights differ", 0.6f),
            kGap,
            Number("lowest cloud", "0 is the horizon, 1 half a screen above it", 0.1f),
            Number("highest cloud", "0 is the horizon, 1 half a screen above it", 0.95f),
            Number("drift", "times round the horizon in a second", 0.004f),
            Variation("drifts differ", 1)),
    Number("part in view", "of the horizon, across the screen", 0.21f));

// ---- What throws out small pictures

template <class Colour>
consteval auto Sprites(const char* picture, Colour colour) {
    // Smoke, bubbles, jet and omrah all begin with these rows, so a change here moves the
    // parameters of all four. The colour comes in ready-made because the template parameter hides
    // the Colour helper inside this function. The start values fit together: one picture every
    // 0.05 seconds that lasts 0.9 seconds makes about 18 at a time, below the limit of 24. Past 24
    // x 0.05 = 1.2 seconds the limit would begin to hold bursts back.
    return Table(
        AtStart(Count("most at a time", "up to 512", 24)),
        Picture("picture", picture),
        kGap,
        Number("seconds until gone", kSeconds, 0.9f),
        Variation("seconds differ", 0.4f),
        Pause(0.05f),
        Count("in a burst", "as far as there are any left", 1),
        kGap,
        Number("speed", kSquaresASecond, 0.7f),
        Variation("speeds differ", 0.8f),
        Number("slowing down", "part of the speed, in a second", 1.5f),
        Number("falling", "faster by so many squares a second; below 0 it rises", -0.4f),
        kGap,
        Number("size", kSquares, 0.14f),
        Number("growth", kSquaresASecond, 0.6f),
        Variation("sizes differ", 0.4f),
        kGap,
        Number("spread from upright", kTurns, 0.3f),
        Number("spread all round", kTurns, 1),
        Choice("spread evenly", kYesNo, 0),
        Number("begins away by", kSquares, 0.1f),
        kGap,
        colour,
        Number("red fades", kFade, 0),
        Number("green fades", kFade, 0),
        Number("blue fades", kFade, 0),
        Number("opacity fades", kFade, 1),
        kGap);
}

// The bounce is the part of the speed that is left: a picture that meets the floor at 1 square a
// second leaves it at 0.2.
constexpr auto kSmoke = Table(
    Sprites("smoke.bmp", Colour("", 0.9f, 0.9f, 0.94f, 0.6f)),
    Spin(0.1f, 0.2f),
    AtStart(Choice("bounces", "off the floor, which lies at height 0", 0),
            Number("bounce", "part of the speed that is left", 0.2f),
            Blending(2)));

// The width of the source stands before the spin here, while smoke has its spin straight after the
// shared rows. The tails of these tables can't be copied from one another.
constexpr auto kBubbles = Table(
    Sprites("bubble.bmp", Colour("", 0.8f, 1, 1.1f, 0.8f)),
    Number("width of the source", kSquares, 1.2f),
    Spin(0.1f, 0.2f),
    AtStart(Blending(0)));

// The shared rows describe the small pictures, and the flame has its own size, picture and colour
// below. "Grows from" runs backwards, from 1 at the start of a picture's time to 0 at its end, so
// 0.75 would be a quarter of the way through.
constexpr auto kJet = Table(
    Sprites("smoke.bmp", Colour("", 0.9f, 0.6f, 0.4f, 0.1f)),
    Spin(0.5f, 1),
    Unused(),
    kGap,
    Number("flame width", kSquares, 0.45f),
    Number("flame length", kSquares, 0.9f),
    Picture("flame picture", "flames.bmp"),
    Colour("flame ", 2, 1.1f, 0.4f, 1),
    kGap,
    Number("begins further out by", "25 are a square of the grid", 0),
    Number("grows from", "1 is its start, 0.5 the middle of its time", 0),
    Number("opacity before that", kOpacity, 0.1f));

// Two parameters in a row have no meaning for this kind, and both need their place so that the
// last row is read from the right one.
constexpr auto kOmrah = Table(
    Sprites("smoke.bmp", Colour("", 0.3f, 1.1f, 1, 0.2f)),
    Spin(0.3f, 0.6f),
    Unused(),
    Unused(),
    Number("wanders about within", kSquares, 0.6f));

// Sparks don't use the shared rows, as their time is in two parts and their spread is measured
// otherwise. A spark lasts 0.1 + 0.45 = 0.55 seconds before variation, just under the pause of
// 0.6, so one burst is mostly gone when the next comes. The limit of 150 leaves room for 50 that
// last longer than that.
constexpr auto kSparks = Table(
    AtStart(Count("most at a time", "up to 256", 150)),
    Picture("picture", "glow.bmp"),
    kGap,
    Number("seconds until it fades", kSeconds, 0.1f),
    Number("seconds of fading", kSeconds, 0.45f),
    Variation("seconds differ", 1.2f),
    Pause(0.6f),
    Count("in a burst", "as far as there are any left", 100),
    kGap,
    Number("speed", kSquaresASecond, 5.5f),
    Variation("speeds differ", 1.6f),
    Number("falling", "faster by so many squares a second", 7),
    Number("size", kSquares, 0.03f),
    Variation("sizes differ", 1.2f),
    kGap,
    Number("spread up and down", kTurns, 1),
    Number("spread aside", kTurns, 1),
    Choice("spread evenly", kYesNo, 0),
    Number("begins away by", kSquares, 0),
    kGap,
    Colour("", 2.2f, 1.4f, 0.6f, 1),
    Blending(0),
    Number("bounce", "part of the speed that the floor leaves", 0.4f));

// All of it lies in AtStart, so no change shows before the effect starts again. The spray below
// begins with Points too, but leaves its speed, falling and colour open to change while it runs.
constexpr auto kImpact = AtStart(
    Points(160, 0.7f, 1),
    Number("speed", kSquaresASecond, 2.2f),
    Variation("speeds differ", 1.6f));

// Speed and falling have different units. A speed of 5 is 5 x 2.4 = 12 squares a second, and a
// falling of 150 takes 150 / 250 = 0.6 from it in each picture, so the rise ends after 20
// pictures.
constexpr auto kSpray = Table(
    Points(2000, 0.68f, 0.15f),
    Number("speed up", "2.4 squares of the grid a second", 5),
    Unused(),
    Number("falling", "250 are a square a second slower in each picture", 150),
    kGap,
    Colour("", 0.25f, 0.4f, 0.6f, 0.5f));

// ---- Rain, fire and water

constexpr auto kRain = Table(
    Count("speed", "250 are a square of the grid a second", 15000),
    Count("red", "0 to 255", 200),
    Count("green", "0 to 255", 230),
    Count("blue", "0 to 255", 255));

// Turning depends on the flicker: 0.002 x 60 x 6 is 0.72 radians a second, and doubling the
// flicker doubles it. Only three decimals are saved, so the smallest step of 0.001 already changes
// the turning by half of its start value.
constexpr auto kFire = Table(
    Number("width", kSquares, 1.1f),
    Number("height", kSquares, 1.1f),
    Number("depth", kSquares, 1.1f),
    Picture("picture", "flame.bmp"),
    Colour("", 1.1f, 0.42f, 0.1f, 0.45f),
    kGap,
    AtStart(Number("flame width", kPart, 0.6f),
            Number("flicker", kRadiansASecond, 6),
            Number("sway", kPart, 0.2f),
            Number("second sway", "the two add up", 0.1f),
            Number("bend", "radians of the sway from bottom to top", 3),
            Number("second bend", "radians of the sway from bottom to top", 5)),
    Number("turning", "60 times the flicker", 0.002f));

// The net is laid out at the start: 28 points have 27 spaces between them, so over 900 units they
// stand about 33 apart. The last choices go by their sign and not by yes or no, so 0 still shows
// the light, and only a value below 0 takes it away. Light that scrolls at 0.2 moves 0.2 x 0.6 =
// 0.12 times a second.
constexpr auto kWater = Table(
    Number("light moves", "half pictures of it in each of the screen", 0.3f),
    Picture("reflection", "water.bmp"),
    Picture("light", "caustics.bmp"),
    kGap,
    AtStart(Count("points across", "3 to 128; more make finer waves", 28),
            Count("points along", "3 to 128; more make finer waves", 28),
            Count("width", kUnits, 900),
            Count("length", kUnits, 900)),
    Count("drops", "in each picture, up to 64", 1),
    kGap,
    Colour("", 0.8f, 0.95f, 1, 0.8f),
    Number("depth of drops", "below 0 they press the water down", -14),
    Number("calming", "part of the waves' speed that is lost", 0.015f),
    kGap,
    Number("light scrolls", "0.6 times a second", 0.2f),
    Choice("light is there", "below 0 it isn't", 1),
    Number("light opacity", kOpacity, 0.35f),
    Choice("blending", "below 0 it covers, else it adds its light", -1));

// ---- Electricity

constexpr auto kElectric = Table(
    AtStart(Count("arms", "up to 64", 14),
            Count("corners of an arm", "2 to 32", 9)),
    Picture("arm picture", "glow.bmp"),
    Picture("glow picture", "glow.bmp"),
    kGap,
    Colour("start ", 1.4f, 1.8f, 2, 1),
    Colour("end ", 0.3f, 0.7f, 2),
    Picture("middle picture", "glow.bmp"),
    Number("middle size", kPart, 0.8f),
    kGap,
    Number("seconds until gone", "at most", 0.25f),
    Number("turning", "turns a second, at most", 0.4f),
    Number("size", kSquares, 0.45f),
    kGap,
    Number("width at the start", kPart, 0.07f),
    Number("width at the end", kPart, 0.02f),
    Number("glow width", "times that of the arm", 4),
    Variation("widths differ", 0.6f),
    Number("trembling", kPart, 0.09f));

// Of an arc. A free end is one that meets no other conductor.
consteval auto AlongArc(const char* of, float start, float middle, float end) {
    // Width, bend and trembling each take three values along the arc, told apart by the word that
    // Of puts before the names. Bend and trembling start with 0 at both ends, so only the middle
    // of a new arc strays.
    return Of(of,
              Number("at the start", kSquares, start),
              Number("in the middle", kSquares, middle),
              Number("at a free end", kSquares, end));
}

// A new effect has 8 arcs, which is past the 5 from which half of them flicker. With 4 or fewer
// none of them does.
constexpr auto kElectricityConductor = Table(
    AtStart(Count("arcs", "up to 64; from 5 on, half of them flicker", 8)),
    Number("seconds until it jumps", kSeconds, 0.12f),
    Variation("seconds differ", 1),
    kGap,
    AlongArc("width ", 0.012f, 0.008f, 0),
    Variation("widths differ", 0.6f),
    Number("length", kSquares, 1),
    Variation("lengths differ", 0.6f),
    Number("spread up and down", kTurns, 1),
    Number("spread aside", kTurns, 1),
    kGap,
    AlongArc("bend ", 0, 0.06f, 0),
    AlongArc("trembling ", 0, 0.012f, 0),
    Variation("trembling differs", 1),
    Unused(),
    Count("corners of an arc", "1 to 32", 12),
    Number("growth", kASecond, 0),
    Choice("round", kYesNo, 1),
    Choice("bends as far as it can", kYesNo, 0),
    Picture("arc picture", "glow.bmp"),
    kGap,
    Colour("start ", 1.2f, 1.6f, 2, 1),
    Colour("middle ", 0.3f, 0.8f, 2, 0.9f),
    Colour("free end ", 0.1f, 0.3f, 1.6f, 0),
    kGap,
    Picture("glow picture", "glow.bmp"),
    Number("glow size", "times the length", 0.7f),
    Number("reach to others", "times the length", 0));

// ---- Lights

constexpr auto kLightSource = Table(
    AtStart(Colour("", 2, 1.4f, 0.6f)),
    Number("reach", kSquares, 3),
    AtStart(Choice("shines on gloss", kYesNo, 0),
            Number("seconds to come", kSeconds, 0.05f)),
    Number("seconds to go", kSeconds, 0.15f));

// One reflection as a block of rows, closed by a gap so that the blocks stand apart in a list. The
// place runs along the line from the light through the middle of the screen.
consteval auto Reflection(const char* of, const char* picture, float size, float place, float opacity) {
    return Of(of,
              Picture("picture", picture),
              Number("size", "pixels, as seen from 128 squares away", size),
              Number("place", "0 on the light, -1 in the middle of the screen", place),
              Number("opacity", kOpacity, opacity),
              kGap);
}

// All eight blocks are written out, whatever the number of reflections, because each has its own
// parameters. A place of -0.6 lies between the light and the middle, and -1.3 lies beyond the
// middle, on the side away from the light.
constexpr auto kCorona = Table(
    AtStart(Count("reflections", "up to 8", 4)),
    Unused(),
    Colour("", 1, 0.9f, 0.7f),
    kGap,
    Reflection("1st ", "flare.bmp", 2.6f, 0, 0.5f),
    Reflection("2nd ", "glow.bmp", 4, 0, 0.25f),
    Reflection("3rd ", "glow.bmp", 0.5f, -0.6f, 0.15f),
    Reflection("4th ", "bubble.bmp", 0.8f, -1.3f, 0.08f),
    Reflection("5th ", "", 0, 0, 0),
    Reflection("6th ", "", 0, 0, 0),
    Reflection("7th ", "", 0, 0, 0),
    Reflection("8th ", "", 0, 0, 0));

// ---- Shapes and marks

constexpr auto kGeosphere = Table(
    AtStart(Colour("", 0.4f, 1, 1.6f, 0.9f)),
    Number("more red", kASecond, 0),
    Number("more green", kASecond, 0),
    Number("more blue", kASecond, 0),
    Number("more opacity", kASecond, 0),
    kGap,
    Picture("picture", "shield.bmp"),
    Number("coarseness", "the higher, the fewer corners it has", 0.3f),
    AtStart(Number("radius", kSquares, 1)),
    Number("growth", kSquaresASecond, 0),
    kGap,
    Number("tumbling", "radians in each picture", 0),
    Number("turning", "radians in each picture", 0.012f),
    AtStart(Number("scrolls", "6 times a second", 0)),
    Number("scrolls faster", kASecond, 0),
    Blending(0));

// Width and opacity both run to 0 at the tail, so a new ribbon ends in a point without a hard
// edge. The length is read at the start only, and it depends on the space between corners as well.
constexpr auto kRibbon = Table(
    Picture("picture", "trail.bmp"),
    Number("space between corners", kSquares, 0.04f),
    AtStart(Number("length", "also grows with that space", 0.55f)),
    kGap,
    Number("width of its head", kSquares, 0.16f),
    Number("width of its middle", kSquares, 0.12f),
    Number("width of its tail", kSquares, 0),
    kGap,
    Colour("head ", 1.4f, 1.2f, 0.7f, 0.9f),
    Colour("middle ", 1.3f, 0.6f, 0.1f, 0.6f),
    Colour("tail ", 0.9f, 0.1f, 0, 0));

// A named array with static lifetime, as rows keep only a pointer to their help text. Both kinds
// of scorch share it.
constexpr char kRelief[] = "0 is flat, else its edge shines, by so many squares";

constexpr auto kScorch = Table(
    Picture("picture", "smoke.bmp"),
    Number("width", kSquares, 1.2f),
    Number("length", kSquares, 1.2f),
    Number("relief", kRelief, 0),
    kGap,
    Colour("", 0.5f, 0.35f, 0.2f),
    Number("brightness", kLight, 1));

// Here the picture that is drawn is the second of three. The two others still have rows, because
// PrintFx has to write a texture in their places for the later values to be read back from the
// right ones.
constexpr auto kMultiScorch = Table(
    Picture("(not drawn)", ""),
    Picture("picture", "smoke.bmp"),
    Picture("(not drawn)", ""),
    Number("width", kSquares, 0.3f),
    Unused(),
    Number("relief", kRelief, 0),
    kGap,
    Colour("", 0.5f, 0.35f, 0.2f));

// ---- The whole screen

constexpr auto kScreenFlash = AtStart(
    Colour("start ", 2.2f, 2, 2, 0),
    Number("seconds to the middle", kSeconds, 0.3f),
    kGap,
    Colour("middle ", 2.2f, 2, 1.8f, 0.9f),
    Number("seconds to the end", kSeconds, 0.6f),
    kGap,
    Colour("end ", 2.2f, 1.8f, 1.2f, 0));

// Side and end are chosen apart from each other, so side 1 with end 2 is the upper left corner,
// and 0 for both ties the picture to no edge.
constexpr auto kScreenOverlay = Table(
    Picture("picture", "coin.bmp"),
    Choice("side", "1 is the left one, 2 the right one, 0 neither", 0),
    Choice("end", "1 is the bottom, 2 the top, 0 neither", 0),
    Choice("fills the width", kYesNo, 0),
    Choice("fills the height", kYesNo, 0),
    kGap,
    Number("to the right", kOfScreen, 0),
    Number("up", kOfScreen, 0),
    Count("width", kPixels, 128),
    Count("height", kPixels, 128),
    kGap,
    Choice("follows its place", kYesNo, 0),
    Choice("grows with its place", kYesNo, 0),
    Choice("turns with its place", kYesNo, 0),
    Colour("", 1, 1, 1, 0.9f));

// Three of the values are multiples of a fixed amount. At the start the waves run at 2 x 5 = 10
// radians a second, are 314 / 2 = 157 pixels from one to the next and 1.6 x 10 = 16 pixels high.
constexpr auto kScreenRipple = AtStart(
    Net(32, 28),
    Number("seconds until calm", kSeconds, 1.6f),
    Number("speed", "5 radians a second", 2),
    Number("narrowness of waves", "1 has 314 pixels from wave to wave", 2),
    Number("height", "10 pixels of the screen", 1.6f),
    kGap,
    Colour("", 1.085f, 1, 1));

constexpr auto kScreenVortex = AtStart(
    Net(32, 28),
    Number("to the right", kOfScreen, 0),
    Number("up", kOfScreen, 0),
    Number("seconds until calm", kSeconds, 2),
    Number("pull", "below 0 it swells", 1.6f),
    Choice("comes and goes", kYesNo, 1),
    Number("slowness of that", "seconds for a radian", 0.3f),
    kGap,
    Colour("", 1.085f, 1, 1));

constexpr auto kScreenWarp = AtStart(
    Net(16, 14),
    Number("seconds until gone", kSeconds, 2),
    Colour("", 1.085f, 1, 1));

// What passes over the picture in the end.
consteval auto Light(const char* of) {
    return Of(of,
              Number("light", "below 0 it darkens", 0),
              Choice("light is the picture", "0 is an even grey", 0));
}

// Three layers of light follow the blur, each with the same two rows, so the second begins two
// parameters after the first.
constexpr auto kScreenBlur = Table(
    Number("seconds to come", kSeconds, 0.25f),
    Number("width", kPixels, 4),
    Number("brightness", "0.25 leaves it as it is", 0.25f),
    kGap,
    Light("1st "),
    Light("2nd "),
    Light("3rd "));

constexpr auto kScreenTwist = AtStart(
    Count("pictures", "up to 16", 6),
    Number("turned at first", kRadians, 0),
    Number("turned at the end", kRadians, 1.2f),
    Number("seconds until gone", kSeconds, 2.1f));

// ---- Faces. The lip-sync editor shows these in its own way

consteval auto FaceNode() {
    // The first row switches the node on or off, and the nine after it are three turns, three
    // moves and three thresholds. The editor counts on this order when it adds a column to the
    // first parameter of a node. Choice makes the switch an integer and kValue makes the others
    // numbers, and PrintFx needs that even though the names are empty.
    constexpr QGM_FxParameter kValue = Number("", "", 0);
    return Table(Choice("", "", 0), kValue, kValue, kValue, kValue, kValue, kValue, kValue, kValue, kValue);
}

// 1 + 8 x 10 = 81 rows. Node n begins at parameter 1 + 10 x n, so n = 2 has its switch at 21,
// turns from 22, moves from 25 and thresholds from 28 to 30. The number of nodes here has to fit
// kLipSyncNodes, or the values of the last ones aren't saved.
constexpr auto kLipSync = Table(
    Choice("character", "", 0),
    FaceNode(), FaceNode(), FaceNode(), FaceNode(), FaceNode(), FaceNode(), FaceNode(), FaceNode());

}  // namespace
// clang-format on

const QGM_FxParameterTables g_fxParameters = [] {
    // A kind that isn't assigned below keeps an empty span, and PrintFx then writes its name and
    // type without values.
    QGM_FxParameterTables tables;
    // A span points to its rows and doesn't own them, so each table has to last as long as the
    // program, as the constants above do. A table built inside this function would be gone once it
    // returns.
    tables[QGM_FX_GRADIENT] = kGradient;
    tables[QGM_FX_SWIRL] = kSwirl;
    tables[QGM_FX_STREAKS] = kStreaks;
    tables[QGM_FX_TUNNEL] = kTunnel;
    tables[QGM_FX_WATER] = kWater;
    tables[QGM_FX_SMOKE] = kSmoke;
    tables[QGM_FX_LIPSYNC] = kLipSync;
    tables[QGM_FX_RAIN] = kRain;
    tables[QGM_FX_ELECTRIC] = kElectric;
    tables[QGM_FX_ELECTRICITYCONDUCTOR] = kElectricityConductor;
    tables[QGM_FX_FIRE] = kFire;
    tables[QGM_FX_CORONA] = kCorona;
    tables[QGM_FX_SPRAY] = kSpray;
    tables[QGM_FX_BANZAI] = kBanzai;
    tables[QGM_FX_SCREENFLASH] = kScreenFlash;
    tables[QGM_FX_SCREENOVERLAY] = kScreenOverlay;
    tables[QGM_FX_IMPACT] = kImpact;
    tables[QGM_FX_LIGHTSOURCE] = kLightSource;
    tables[QGM_FX_SKY] = kSky;
    tables[QGM_FX_GEOSPHERE] = kGeosphere;
    tables[QGM_FX_JET] = kJet;
    tables[QGM_FX_RIBBON] = kRibbon;
    tables[QGM_FX_SPARKS] = kSparks;
    tables[QGM_FX_OMRAH] = kOmrah;
    tables[QGM_FX_SCORCH] = kScorch;
    tables[QGM_FX_MULTISCORCH] = kMultiScorch;
    tables[QGM_FX_BUBBLES] = kBubbles;
    tables[QGM_FX_RIPPLE] = kScreenRipple;
    tables[QGM_FX_VORTEX] = kScreenVortex;
    tables[QGM_FX_WARP] = kScreenWarp;
    tables[QGM_FX_BLUR] = kScreenBlur;
    tables[QGM_FX_TWIST] = kScreenTwist;
    return tables;
}();

/*
 * Formats text into a 16-bit buffer of fixed size. Format walks the format string: plain units go
 * straight to Output, and each '%' is read by ReadConversion, sorted by WantedBy and printed by
 * PutArgument from the front of the argument list. Output drops what does not fit, so the number
 * printers need no size checks, and Finish must come last to write the terminator.
 */
#include <algorithm>
#include <cmath>

#include "bKernel/text.h"
#include "bMaths/random.h"

constexpr int kLargestWidth = 9999;

class Output {
  public:
    // Holds back the last unit for the terminator, so size must be at least 1; Format sees to
    // that.
    Output(char16_t* out, int size) : m_begin(out), m_at(out), m_end(out + size - 1) {}

    void Put(char16_t unit) {
        if (m_at < m_end) *m_at++ = unit;
    }
    void Put(char16_t unit, int count) {
        while (count-- > 0) Put(unit);
    }
    template <class Unit>
    void PutText(const Unit* text, int limit) {
        // A limit of -1, as a missing precision gives, starts below 0 and so sets no limit. The
        // unsigned cast keeps 8-bit letters above 0x7F from being sign-extended.
        for (; text && limit != 0 && *text; --limit) Put(char16_t(std::make_unsigned_t<Unit>(*text++)));
    }
    void DropTrailingZeros() {
        while (m_at > m_begin && m_at[-1] == '0') --m_at;
        if (m_at > m_begin && m_at[-1] == '.') --m_at;
    }
    int Finish() {
        *m_at = 0;
        // Counts the units written, so cut text gives its cut length.
        return int(m_at - m_begin);
    }

  private:
    char16_t* m_begin;
    char16_t* m_at;
    char16_t* m_end;
};

struct Conversion {
    char16_t letter = 0;
    char16_t pad = ' ';
    int width = 0;
    int precision = -1;  // none given

    int PrecisionOr(int value) const { return precision < 0 ? value : precision; }
};

static void PutInteger(Output& out, const Conversion& conversion, uint32_t magnitude, bool negative) {
    // Enough for 4294967295, the largest magnitude.
    char digits[10];
    int count = 0;
    for (; magnitude; magnitude /= 10) digits[count++] = char('0' + magnitude % 10);

    // A zero leaves count at 0, and the default precision of 1 then prints one '0'. For -42 in %5d
    // shown is 2, which gives the sign, three blanks and 42.
    const int shown = std::max(count, conversion.PrecisionOr(1));
    if (negative) out.Put('-');
    out.Put(conversion.pad, conversion.width - shown);
    out.Put('0', shown - count);
    while (count) out.Put(digits[--count]);
}

static int IntegerDigits(float value) {
    int count = 0;
    for (; value >= 1; value /= 10) ++count;
    return count;
}

// Digits are cut, not rounded, and worked out in single precision: 2.3 then reads 2.3 and not 2.2999999.
static void PutFixed(Output& out, float value, int precision) {
    const float scaled = value * std::pow(10.0f, float(precision));
    // Walks from the highest digit down, with at least one before the point. 12.5 at precision 2
    // is scaled to 1250, and places 3 to 0 give 1, 2, the point, 5 and 0.
    for (int place = std::max(IntegerDigits(value), 1) + precision - 1; place >= 0; --place) {
        const float digit = std::fmod(scaled / std::pow(10.0f, float(place)), 10.0f);
        out.Put(char16_t('0' + bmFloatToInt(digit)));
        if (place == precision) out.Put('.');
    }
}

// Scales into [1, 10) with the exponent that undoes it. Double precision keeps the digits; where to stop is decided
// as they will be printed.
static float Normalise(double value, int* exponent) {
    *exponent = 0;
    // Tests the float, because 9.99999999 rounds to 10.0f and PutFixed would then print two digits
    // before the point.
    for (; float(value) >= 10; value /= 10) ++*exponent;
    for (; value > 0 && float(value) < 1; value *= 10) --*exponent;
    return float(value);
}

// The exponent has at least three digits: 1500 becomes 1.500000e+003 at precision 6, or 1.5e+003
// with the zeros dropped.
static void PutExponential(Output& out, float value, int precision, char16_t letter, bool dropZeros) {
    int exponent;
    PutFixed(out, Normalise(value, &exponent), precision);
    if (dropZeros) out.DropTrailingZeros();
    out.Put(letter);
    out.Put(exponent < 0 ? '-' : '+');
    PutInteger(out, {.precision = 3}, uint32_t(std::abs(exponent)), false);
}

static void PutReal(Output& out, const Conversion& conversion, float value) {
    const int precision = conversion.PrecisionOr(6);
    if (value < 0) out.Put('-');
    value = std::abs(value);
    if (!std::isfinite(value)) return out.PutText(std::isnan(value) ? "nan" : "inf", -1);

    switch (conversion.letter) {
        case 'f': return PutFixed(out, value, precision);
        case 'e':
        case 'E': return PutExponential(out, value, precision, conversion.letter, false);
        default: break;
    }
    // The general form takes an exponent above 10 to the power of the precision: at 6, 2000000
    // becomes 2e+006.
    if (value > std::pow(10.0f, float(precision)))
        return PutExponential(out, value, precision, conversion.letter == 'g' ? 'e' : 'E', true);
    PutFixed(out, value, precision);
    out.DropTrailingZeros();
}

enum class Wanted { NOTHING, INTEGER, REAL, TEXT, UNKNOWN };

static Wanted WantedBy(char16_t letter) {
    switch (letter) {
        case '%': return Wanted::NOTHING;
        case 'd':
        case 'i':
        case 'u':
        case 'c':
        case 'C': return Wanted::INTEGER;
        case 'f':
        case 'e':
        case 'E':
        case 'g':
        case 'G': return Wanted::REAL;
        case 's':
        case 'S': return Wanted::TEXT;
        default: return Wanted::UNKNOWN;
    }
}

static void PutArgument(Output& out, const Conversion& conversion, Wanted wanted,
                        const _TBFormatArgument& argument) {
    const bool isText = argument.kind == _TBFormatArgument::TEXT8 || argument.kind == _TBFormatArgument::TEXT16;
    if (wanted == Wanted::REAL && argument.kind == _TBFormatArgument::REAL) PutReal(out, conversion, argument.real);
    if (wanted == Wanted::TEXT && isText) {
        if (argument.kind == _TBFormatArgument::TEXT8)
            out.PutText(argument.text8, conversion.precision);
        else
            out.PutText(argument.text16, conversion.precision);
    }
    if (wanted != Wanted::INTEGER || argument.kind != _TBFormatArgument::INTEGER) return;

    // Keeps the low 32 bits. Negating them as unsigned also works for -2147483648, whose magnitude
    // fits no int32_t.
    const auto value = uint32_t(argument.integer);
    const bool negative = conversion.letter != 'u' && int32_t(value) < 0;
    if (conversion.letter == 'c' || conversion.letter == 'C')
        out.Put(char16_t(value));
    else
        PutInteger(out, conversion, negative ? 0 - value : value, negative);
}

template <class Unit>
static int ReadNumber(const Unit*& format) {
    int value = 0;
    // Capping at each digit keeps the product from overflowing and bounds the fill that a format
    // can ask for.
    for (; *format >= '0' && *format <= '9'; ++format)
        value = std::min(value * 10 + int(*format - '0'), kLargestWidth);
    return value;
}

// Starts after the '%' and ends after the letter, or at the end of the format.
template <class Unit>
static Conversion ReadConversion(const Unit*& format) {
    Conversion conversion;
    // The zero is not skipped here; ReadNumber takes it as a leading digit of the width.
    if (*format == '0') conversion.pad = '0';
    conversion.width = ReadNumber(format);
    if (*format == '.') conversion.precision = ReadNumber(++format);
    if (*format == 'l') ++format;
    conversion.letter = char16_t(*format);
    // Does not step over the terminator: a lone '%' at the end yields letter 0, which WantedBy
    // calls unknown.
    if (*format) ++format;
    return conversion;
}

template <class Unit>
static int Format(char16_t* text, int size, const Unit* format, std::span<const _TBFormatArgument> arguments) {
    if (size <= 0) return 0;
    Output out(text, size);
    while (*format) {
        const Unit unit = *format++;
        if (unit != '%') {
            out.Put(char16_t(unit));
            continue;
        }
        const Conversion conversion = ReadConversion(format);
        const Wanted wanted = WantedBy(conversion.letter);
        if (wanted == Wanted::UNKNOWN) {
            out.Finish();
            return 0;
        }
        if (wanted == Wanted::NOTHING)
            out.Put('%');
        else if (!arguments.empty()) {
            PutArgument(out, conversion, wanted, arguments.front());
            // The argument is used up even if its kind did not fit, which keeps the later ones in
            // step.
            arguments = arguments.subspan(1);
        }
    }
    return out.Finish();
}

int bkStringVSprintf16(char16_t* out, int size, const char16_t* format,
                       std::span<const _TBFormatArgument> arguments) {
    return Format(out, size, format, arguments);
}

int bkStringVSprintf16(char16_t* out, int size, const char* format, std::span<const _TBFormatArgument> arguments) {
    return Format(out, size, format, arguments);
}

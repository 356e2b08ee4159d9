// Numbers side by side, as many as the processor takes at once. Each lane is a pixel, and no lane looks at another,
// so any width gives the same results.
//
// To be included inside an unnamed namespace, once for each kind of processor.

#if defined(LANES_AVX512)
constexpr int kLanes = 16;
#elif defined(LANES_AVX2)
constexpr int kLanes = 8;
#else
constexpr int kLanes = 4;
#endif
constexpr int kLaneBytes = 4 * kLanes;
using Floats = float __attribute__((vector_size(kLaneBytes)));
using Ints = int32_t __attribute__((vector_size(kLaneBytes)));    // also masks: all ones or 0
using Words = uint32_t __attribute__((vector_size(kLaneBytes)));  // also pixels
using Shorts = int16_t __attribute__((vector_size(kLaneBytes)));
using Halves = uint16_t __attribute__((vector_size(kLaneBytes)));

#define LANES_INLINE [[gnu::always_inline]] inline

template <class To, class From>
LANES_INLINE To As(From value) {
    return reinterpret_cast<To>(value);
}

LANES_INLINE Ints LaneNumbers() {
    Ints numbers{};
    for (int i = 0; i < kLanes; i++) numbers[i] = i;
    return numbers;
}
LANES_INLINE Ints ToInts(Floats value) { return __builtin_convertvector(value, Ints); }  // towards 0
LANES_INLINE Floats ToFloats(Ints value) { return __builtin_convertvector(value, Floats); }

// Gives low where the value is not a number.
LANES_INLINE Floats Clamp(Floats value, float low, float high) {
    Floats lows = Floats{} + low, highs = Floats{} + high;
    value = value > lows ? value : lows;
    return value < highs ? value : highs;
}
LANES_INLINE Floats Floor(Floats value) {
    Floats whole = ToFloats(ToInts(value));
    return whole - (whole > value ? Floats{} + 1 : Floats{});
}

LANES_INLINE Floats SquareRoot(Floats value) {
#if defined(LANES_AVX512)
    return _mm512_mask_sqrt_ps(value, 0xFFFF, value);
#elif defined(LANES_AVX2)
    return _mm256_sqrt_ps(value);
#elif defined(__SSE2__)
    return _mm_sqrt_ps(value);
#else
    for (int i = 0; i < kLanes; i++) value[i] = std::sqrt(value[i]);
    return value;
#endif
}

template <class Vector>
LANES_INLINE Vector Load(const void* from) {
    Vector value;
    __builtin_memcpy(&value, from, sizeof value);
    return value;
}
template <class Vector>
LANES_INLINE void Store(void* to, Vector value) {
    __builtin_memcpy(to, &value, sizeof value);
}

// One bit for each lane of a mask.
LANES_INLINE unsigned Bits(Ints mask) {
#if defined(LANES_AVX512)
    return _mm512_movepi32_mask(As<__m512i>(mask));
#elif defined(LANES_AVX2)
    return static_cast<unsigned>(_mm256_movemask_ps(As<__m256>(mask)));
#elif defined(__SSE2__)
    return static_cast<unsigned>(_mm_movemask_ps(As<__m128>(mask)));
#else
    unsigned bits = 0;
    for (int i = 0; i < kLanes; i++) bits |= (mask[i] & 1u) << i;
    return bits;
#endif
}
constexpr unsigned kAllBits = (1u << kLanes) - 1;

LANES_INLINE Words Gather(const uint32_t* from, Ints index) {
#if defined(LANES_AVX512)
    return As<Words>(_mm512_mask_i32gather_epi32(__m512i{}, 0xFFFF, As<__m512i>(index), from, 4));
#elif defined(LANES_AVX2)
    return As<Words>(_mm256_i32gather_epi32(reinterpret_cast<const int*>(from), As<__m256i>(index), 4));
#else
    Words values{};
    for (int i = 0; i < kLanes; i++) values[i] = from[index[i]];
    return values;
#endif
}

LANES_INLINE Halves AddSaturated(Halves a, Halves b) {
#if defined(LANES_AVX512)
    return As<Halves>(_mm512_adds_epu16(As<__m512i>(a), As<__m512i>(b)));
#elif defined(LANES_AVX2)
    return As<Halves>(_mm256_adds_epu16(As<__m256i>(a), As<__m256i>(b)));
#elif defined(__SSE2__)
    return As<Halves>(_mm_adds_epu16(As<__m128i>(a), As<__m128i>(b)));
#else
    Halves sum = a + b;
    return sum | As<Halves>(sum < a);
#endif
}

// Code for plainer processors runs much slower while the wide registers are in use.
LANES_INLINE void FreeWideRegisters() {
#if defined(LANES_AVX2) || defined(LANES_AVX512)
    _mm256_zeroupper();
#endif
}

// ---- pixels ----

// The colours of pixels, each component with room for a product.
struct Colors {
    Halves redBlue, greenAlpha;
};

LANES_INLINE Colors Split(Words pixels) {
    return {As<Halves>(pixels & 0x00FF00FF), As<Halves>(pixels >> 8 & 0x00FF00FF)};
}
LANES_INLINE Words Join(Colors c) { return As<Words>(c.redBlue) | As<Words>(c.greenAlpha) << 8; }
LANES_INLINE Colors Splat(uint32_t pixel) { return Split(Words{} + pixel); }

template <class Function, class... More>
LANES_INLINE Colors Each(Function function, Colors first, More... more) {
    return {function(first.redBlue, more.redBlue...), function(first.greenAlpha, more.greenAlpha...)};
}

LANES_INLINE Halves BothHalves(Words value) { return As<Halves>(value | value << 16); }

LANES_INLINE Words Alpha(Colors c) { return As<Words>(c.greenAlpha) >> 16; }
LANES_INLINE Colors AlphaOf(Colors c) {
    Halves alpha = BothHalves(Alpha(c));
    return {alpha, alpha};
}
LANES_INLINE Colors WithAlpha(Colors color, Colors alpha) {
    Words green = As<Words>(color.greenAlpha) & 0xFFFF, alphas = As<Words>(alpha.greenAlpha) & 0xFFFF0000;
    return {color.redBlue, As<Halves>(green | alphas)};
}

// From a to b by a weight from 0 to 256.
LANES_INLINE Halves Mix(Halves a, Halves b, Halves weight) { return (a * (256 - weight) + b * weight + 128) >> 8; }
LANES_INLINE Colors Mix(Colors a, Colors b, Halves weight) {
    return {Mix(a.redBlue, b.redBlue, weight), Mix(a.greenAlpha, b.greenAlpha, weight)};
}

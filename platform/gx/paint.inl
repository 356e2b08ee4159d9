// Paints the primitives of one tile in their order. To be included inside an unnamed namespace after lanes.inl.

// ---- values across a primitive ----

// Each value as at + x dx + y dy, with x and y counted from the origin pixel. Where 1/w differs between the
// corners, all but depth and 1/w stand for themselves times 1/w.
struct Planes {
    float at[kMostValues], dx[kMostValues], dy[kMostValues];
    int originX = 0, originY = 0;
    bool divided = false;
    bool flat[2] = {};  // a raster colour that is the same everywhere is here
    uint32_t color[2] = {};

    Floats At(int value, Floats x, Floats y) const { return at[value] + dy[value] * y + dx[value] * x; }
};

uint32_t PackColor(const float* color) {
    uint32_t packed = 0;
    for (int i = 0; i < 4; i++)
        packed |= static_cast<uint32_t>(std::min(std::max(0.0f, color[i]), 255.0f) + 0.5f) << (8 * i);
    return packed;
}

template <size_t kCorners>
void FindFlatColors(const Layout& layout, const std::array<const float*, kCorners>& corners, Planes* planes) {
    for (int i = 0; i < 2; i++) {
        if (layout.raster[i] < 0) continue;
        const float* color = corners[0] + 2 + layout.raster[i];
        planes->flat[i] = true;
        for (const float* corner : corners)
            planes->flat[i] &= std::equal(color, color + 4, corner + 2 + layout.raster[i]);
        if (planes->flat[i]) planes->color[i] = PackColor(color);
    }
}

// Steps from corner 0 to the others, in pixels, are turned into steps of one pixel right and down by the four
// factors.
struct Slopes {
    float firstX = 0, secondX = 0, firstY = 0, secondY = 0;
};

template <size_t kCorners>
void SetPlanes(const Layout& layout, const std::array<const float*, kCorners>& corners, const Slopes& slopes,
               Planes* planes) {
    const float *a = corners[0], *b = corners[kCorners > 1 ? 1 : 0], *c = corners[kCorners > 2 ? 2 : 0];
    planes->originX = static_cast<int>(a[0]) / kSubpixels;
    planes->originY = static_cast<int>(a[1]) / kSubpixels;
    float offsetX = static_cast<float>(planes->originX) + 0.5f - a[0] / kSubpixels;
    float offsetY = static_cast<float>(planes->originY) + 0.5f - a[1] / kSubpixels;
    planes->divided = a[3] != b[3] || a[3] != c[3];
    FindFlatColors(layout, corners, planes);
    constexpr int kTogether = std::min(kLanes, kValuesTogether);
    using Floats = float __attribute__((vector_size(4 * kTogether)));
    for (int i = 0; i < layout.values; i += kTogether) {
        auto load = [&](const float* corner) {
            Floats values = Load<Floats>(corner + 2 + i);
            if (!planes->divided) return values;
            Floats factor = Floats{} + corner[3];
            if (i == 0) factor[0] = factor[1] = 1;
            return values * factor;
        };
        Floats start = load(a), first = load(b) - start, second = load(c) - start;
        Floats dx = first * slopes.firstX + second * slopes.secondX;
        Floats dy = first * slopes.firstY + second * slopes.secondY;
        Store(planes->at + i, start + dx * offsetX + dy * offsetY);
        Store(planes->dx + i, dx);
        Store(planes->dy + i, dy);
    }
}

// ---- textures ----

// In 1/256 texel.
LANES_INLINE Ints TexelPosition(Floats coordinate, int size, bool repeat, bool linear) {
    float texels = static_cast<float>(size) * 256;
    Floats position = (repeat ? coordinate - Floor(coordinate) : coordinate) * texels;
    if (linear) position -= 127.5f;
    if (linear && repeat) position = position < 0.0f ? position + texels : position;
    return ToInts(Clamp(position, 0, texels - (linear && !repeat ? 256 : 1)));
}

LANES_INLINE Colors SampleLevel(const TextureLevel& level, const Sampler& sampler, Floats s, Floats t,
                                bool linear) {
    Ints x = TexelPosition(s, level.width, sampler.repeatS, linear);
    Ints y = TexelPosition(t, level.height, sampler.repeatT, linear);
    Ints index = (y >> 8) * level.stride + (x >> 8);
    const uint32_t* row = level.texels + index[0];
    bool inRow = Bits(index == index[0] + LaneNumbers()) == kAllBits;
    auto texels = [&](int offset) {
        return Split(inRow ? Load<Words>(row + offset) : Gather(level.texels + offset, index));
    };
    if (!linear) return texels(0);
    Halves right = BothHalves(As<Words>(x & 255)), down = BothHalves(As<Words>(y & 255));
    return Mix(Mix(texels(0), texels(1), right), Mix(texels(level.stride), texels(level.stride + 1), right), down);
}

// Lanes mostly want the same level.
LANES_INLINE Colors SampleLevels(const Sampler& sampler, Ints levels, Floats s, Floats t, bool linear,
                                 Ints wanted) {
    Colors result{};
    for (unsigned left = Bits(wanted); left;) {
        int level = levels[std::countr_zero(left)];
        Ints same = levels == level;
        Colors sampled = SampleLevel(sampler.image->levels[level], sampler, s, t, linear);
        result = Each([&](Halves old, Halves now) { return As<Halves>(same ? As<Ints>(now) : As<Ints>(old)); },
                      result, sampled);
        left &= ~Bits(same);
    }
    return result;
}

struct Coordinates {
    Floats s, t, divisor;
};

// The base 2 logarithm of how many texels a pixel steps over, with a straight line between the powers of 2.
LANES_INLINE Floats LevelOfDetail(const Sampler& sampler, const Planes& planes, const Coordinates& at) {
    const TextureLevel& level = sampler.image->levels[0];
    int s = sampler.coordinate, w = sampler.projected ? s + 2 : 1;
    bool divided = sampler.projected || planes.divided;
    auto square = [&](const float* steps) {
        float divisorStep = divided ? steps[w] : 0;
        Floats across = (steps[s] - at.s * divisorStep) * at.divisor * static_cast<float>(level.width);
        Floats down = (steps[s + 1] - at.t * divisorStep) * at.divisor * static_cast<float>(level.height);
        return across * across + down * down;
    };
    Floats byX = square(planes.dx), byY = square(planes.dy);
    Floats most = byX > byY ? byX : byY;
    Floats logarithm = ToFloats(As<Ints>(most) - 0x3F800000) * (0.5f / (1 << 23));
    return Clamp(logarithm + sampler.bias, sampler.minLod, sampler.maxLod);
}

LANES_INLINE Colors Sample(const Sampler& sampler, const Planes& planes, const Coordinates& at, Ints wanted) {
    if (!sampler.mipmapped) return SampleLevel(sampler.image->levels[0], sampler, at.s, at.t, sampler.linear);
    Floats lod = LevelOfDetail(sampler, planes, at);
    if (!sampler.blendLevels) return SampleLevels(sampler, ToInts(lod + 0.5f), at.s, at.t, sampler.linear, wanted);
    Ints level = ToInts(lod), last = Ints{} + (sampler.image->levelCount - 1);
    Ints next = level < last ? level + 1 : last;
    Halves part = BothHalves(As<Words>(ToInts((lod - ToFloats(level)) * 256.0f)));
    return Mix(SampleLevels(sampler, level, at.s, at.t, sampler.linear, wanted),
               SampleLevels(sampler, next, at.s, at.t, sampler.linear, wanted), part);
}

// ---- combiner ----

LANES_INLINE Halves Limit(Shorts value) {
    Shorts most = Shorts{} + 255;
    value = value > 0 ? value : Shorts{};
    return As<Halves>(value < most ? value : most);
}

LANES_INLINE Halves Add(const StageOp& op, Halves a, Halves b, Halves c, Halves d) {
    // 128 weighs exactly one half: doubled, it leaves a texture's own colours.
    Halves weight = c - As<Halves>(As<Shorts>(c) > 128);
    int doublings = op.scale == GX_CS_SCALE_2 ? 1 : op.scale == GX_CS_SCALE_4 ? 2 : 0;
    const uint16_t half = 128 >> doublings;
    Halves mixed = (a * (256 - weight) + b * weight + half) >> (8 - doublings);
    Halves base = d;
    if (op.bias == GX_TB_ADDHALF) base += 128;
    if (op.bias == GX_TB_SUBHALF) base -= 128;
    base <<= doublings;
    Shorts sum = As<Shorts>(op.op == GX_TEV_SUB ? base - mixed : base + mixed);
    return Limit(op.scale == GX_CS_DIVIDE_2 ? sum >> 1 : sum);
}

struct Operands {
    Colors a, b, c, d;
};

LANES_INLINE Colors Apply(const StageOp& op, Operands in) {
    if (op.op == GX_TEV_ADD || op.op == GX_TEV_SUB)
        return Each([&](Halves a, Halves b, Halves c, Halves d) { return Add(op, a, b, c, d); }, in.a, in.b, in.c,
                    in.d);
    bool equal = op.op == GX_TEV_COMP_R8_EQ || op.op == GX_TEV_COMP_RGB8_EQ;
    if (op.op == GX_TEV_COMP_R8_GT || op.op == GX_TEV_COMP_R8_EQ)
        for (Colors* side : {&in.a, &in.b})
            side->redBlue = side->greenAlpha = BothHalves(As<Words>(side->redBlue) & 0xFFFF);
    auto compare = [&](Halves a, Halves b, Halves c, Halves d) {
        Shorts holds = equal ? As<Shorts>(a) == As<Shorts>(b) : As<Shorts>(a) > As<Shorts>(b);
        return Limit(As<Shorts>(d + (c & As<Halves>(holds))));
    };
    return Each(compare, in.a, in.b, in.c, in.d);
}

LANES_INLINE Colors Operand(const Colors* inputs, uint8_t color, uint8_t alpha) {
    Colors from = inputs[color & ~kAlphaOf];
    if (color & kAlphaOf) from = AlphaOf(from);
    return color == alpha ? from : WithAlpha(from, inputs[alpha]);
}

LANES_INLINE void Combine(const StageSetup& stage, Colors* inputs) {
    const StageOp &color = stage.color, &alpha = stage.alpha;
    Operands in = {Operand(inputs, color.in[0], alpha.in[0]), Operand(inputs, color.in[1], alpha.in[1]),
                   Operand(inputs, color.in[2], alpha.in[2]), Operand(inputs, color.in[3], alpha.in[3])};
    Colors result = Apply(color, in);
    if (color.op != alpha.op || color.bias != alpha.bias || color.scale != alpha.scale)
        result = WithAlpha(result, Apply(alpha, in));
    if (color.out == alpha.out) {
        inputs[color.out] = result;
    } else {
        inputs[color.out] = WithAlpha(result, inputs[color.out]);
        inputs[alpha.out] = WithAlpha(inputs[alpha.out], result);
    }
}

// ---- tests and blending ----

// A comparison's number says for which of less, equal and greater it holds.
LANES_INLINE Ints Compare(GXCompare function, Ints a, Ints b) {
    Ints less = a<b, equal = a == b, greater = a> b;
    return (less & -(function & 1)) | (equal & -(function >> 1 & 1)) | (greater & -(function >> 2 & 1));
}

LANES_INLINE Ints TestAlpha(const AlphaTest& test, Words alpha) {
    if (test.least >= 0) return As<Ints>(alpha) >= test.least;
    Words passes = Gather(test.passes, As<Ints>(alpha >> 5)) >> (alpha & 31);
    return (passes & 1) != 0;
}

LANES_INLINE Colors ApplyFog(const PixelState& state, Ints depth, Colors colors) {
    Floats amount = state.fog[0] / (state.fog[1] - ToFloats(depth) * state.fog[2]) - state.fog[3];
    Halves weight = BothHalves(As<Words>(ToInts(Clamp(amount, 0, 1) * 256.0f + 0.5f)));
    return WithAlpha(Mix(colors, Splat(state.fogColor), weight), colors);
}

LANES_INLINE Colors Inverse(Colors c) { return {255 - c.redBlue, 255 - c.greenAlpha}; }

LANES_INLINE Colors Factor(GXBlendFactor factor, Colors other, Colors source, Colors destination) {
    switch (factor) {
        case GX_BL_ZERO: return Splat(0);
        case GX_BL_ONE: return Splat(~0u);
        case GX_BL_SRCCLR: return other;
        case GX_BL_INVSRCCLR: return Inverse(other);
        case GX_BL_SRCALPHA: return AlphaOf(source);
        case GX_BL_INVSRCALPHA: return Inverse(AlphaOf(source));
        case GX_BL_DSTALPHA: return AlphaOf(destination);
        default: return Inverse(AlphaOf(destination));
    }
}

LANES_INLINE Halves Weigh(Halves value, Halves factor) { return value * (factor + (factor >> 7)); }  // 255 is 256

LANES_INLINE Colors BlendBy(GXBlendFactor sourceFactor, GXBlendFactor destinationFactor, Colors source,
                            Colors destination) {
    auto sum = [&](Halves s, Halves byS, Halves d, Halves byD) {
        return AddSaturated(AddSaturated(Weigh(s, byS), Halves{} + 128), Weigh(d, byD)) >> 8;
    };
    return Each(sum, source, Factor(sourceFactor, destination, source, destination), destination,
                Factor(destinationFactor, source, source, destination));
}

LANES_INLINE Colors Blend(const PixelState& state, Colors source, Colors destination) {
    if (state.blend == GX_BM_SUBTRACT)
        return Each([&](Halves s, Halves d) { return Limit(As<Shorts>(d - s)); }, source, destination);
    if (state.sourceFactor == GX_BL_SRCALPHA && state.destinationFactor == GX_BL_INVSRCALPHA)
        return BlendBy(GX_BL_SRCALPHA, GX_BL_INVSRCALPHA, source, destination);
    return BlendBy(state.sourceFactor, state.destinationFactor, source, destination);
}

// ---- pixels ----

// Pixels that are painted together: side by side from a multiple of the lanes on, or anywhere.
struct InRow {
    int offset;  // into the buffer
    Words Read(const uint32_t* buffer) const { return *reinterpret_cast<const Words*>(buffer + offset); }
    void Write(uint32_t* buffer, Ints which, Words value) const {
        *reinterpret_cast<Words*>(buffer + offset) = which ? value : Read(buffer);
    }
};
struct Anywhere {
    Ints offsets;
    Words Read(const uint32_t* buffer) const { return Gather(buffer, offsets); }
    void Write(uint32_t* buffer, Ints which, Words value) const {
        for (unsigned left = Bits(which); left; left &= left - 1) {
            int lane = std::countr_zero(left);
            buffer[offsets[lane]] = value[lane];
        }
    }
};

// kFrequent is the number of a frequent combiner, or -1 for any.
template <int kFrequent>
class Shader {
  public:
    Shader(const PixelState& state, const Planes& planes) : m_state(state), m_planes(planes) {}

    // The pixels' places in the buffer, their x and y from the planes' origin, and which of them belong.
    template <class Place>
    LANES_INLINE void Paint(const Place& place, Floats x, Floats y, Ints inside) const {
        uint32_t* depths = g_buffer.depth[0];
        Ints depth{}, oldDepth{};
        if (m_state.depthUsed) {
            depth = ToInts(Clamp(m_planes.At(0, x, y) + 0.5f, 0, kFarDepth));
            oldDepth = As<Ints>(place.Read(depths));
            if (!m_state.depthTexture) inside &= Compare(m_state.depthCompare, depth, oldDepth);
            if (!Bits(inside)) return;
        }
        Colors texel;  // of the last stage
        Colors colors = Color(x, y, inside, &texel);
        if (m_state.depthTexture) {
            depth = As<Ints>(Join(texel) & kFarDepth) + (m_state.addDepthTexture ? depth : Ints{});
            depth = (depth + static_cast<int>(m_state.depthTextureBias)) & static_cast<int>(kFarDepth);
            inside &= Compare(m_state.depthCompare, depth, oldDepth);
        }
        if (m_state.depthWrite && m_state.depthFirst) place.Write(depths, inside, As<Words>(depth));
        if (m_state.alphaTest.least) {
            inside &= TestAlpha(m_state.alphaTest, Alpha(colors));
            if (!Bits(inside)) return;
        }
        if (m_state.depthWrite && !m_state.depthFirst) place.Write(depths, inside, As<Words>(depth));

        if (!m_state.writeMask) return;
        if (m_state.fogged) colors = ApplyFog(m_state, depth, colors);
        uint32_t* buffer = g_buffer.color[0];
        if (m_state.blend != GX_BM_NONE) colors = Blend(m_state, colors, Split(place.Read(buffer)));
        Words pixels = Join(colors);
        if (m_state.writeMask != ~0u)
            pixels = (pixels & m_state.writeMask) | (place.Read(buffer) & ~m_state.writeMask);
        place.Write(buffer, inside, pixels);
    }

  private:
    LANES_INLINE Colors Color(Floats x, Floats y, Ints inside, Colors* texel) const {
        Floats w = m_planes.divided ? 1.0f / m_planes.At(1, x, y) : Floats{} + 1;
        Colors inputs[kInputCount];
        for (int i = 0; i < GX_TEVREG_COUNT; i++) inputs[i] = Splat(m_state.registers[i]);
        inputs[kZero] = Splat(0), inputs[kOne] = Splat(~0u), inputs[kHalf] = Splat(0x80808080);
        auto apply = [&](const StageSetup& stage, int index) __attribute__((always_inline)) {
            inputs[kConstant] = Splat(m_state.constants[index]);
            inputs[kRaster] = stage.raster < 0 ? Splat(0) : Raster(stage.raster, x, y, w);
            inputs[kTexel] = stage.textured ? Texel(index, x, y, w, inside) : Splat(0);
            Combine(stage, inputs);
        };
        if constexpr (kFrequent < 0) {
            for (int i = 0; i < m_state.combiner.stageCount; i++) apply(m_state.combiner.stages[i], i);
        } else {
            constexpr Combiner kCombiner = kFrequentCombiners[kFrequent];
            [&]<int... kStage>(std::integer_sequence<int, kStage...>) __attribute__((always_inline)) {
                (apply(kCombiner.stages[kStage], kStage), ...);
            }
            (std::make_integer_sequence<int, kCombiner.stageCount>());
        }
        *texel = inputs[kTexel];
        return inputs[kPrevious];
    }

    LANES_INLINE Colors Raster(int channel, Floats x, Floats y, Floats w) const {
        if (m_planes.flat[channel]) return Splat(m_planes.color[channel]);
        auto component = [&](int i) {
            Floats value = m_planes.At(m_state.layout.raster[channel] + i, x, y) * w;
            return As<Words>(ToInts(Clamp(value, 0, 255) + 0.5f));
        };
        return {As<Halves>(component(0) | component(2) << 16), As<Halves>(component(1) | component(3) << 16)};
    }

    LANES_INLINE Colors Texel(int index, Floats x, Floats y, Floats w, Ints inside) const {
        const Sampler& sampler = m_state.samplers[index];
        int place = sampler.coordinate;
        if (sampler.projected) w = 1.0f / m_planes.At(place + 2, x, y);
        Coordinates at = {m_planes.At(place, x, y) * w, m_planes.At(place + 1, x, y) * w, w};
        return Sample(sampler, m_planes, at, inside);
    }

    const PixelState& m_state;
    const Planes& m_planes;
};

// Takes the pixels of one primitive and paints them in groups: whole groups of a row at once, and crumbs together
// when there are enough of them. A primitive has no pixel twice, so their order does not matter.
template <int kFrequent>
class Brush {
  public:
    Brush(const PixelState& state, const Planes& planes) : m_shader(state, planes), m_planes(planes) {}

    void Row(int y, int from, int to) {
        int whole = (from + kLanes - 1) & -kLanes, wholeEnd = to & -kLanes;
        if (whole >= wholeEnd) {
            for (; from < to; from += kLanes) Crumb(y, from, std::min(to - from, kLanes));
            return;
        }
        if (from < whole) Crumb(y, from, whole - from);
        for (int x = whole; x < wholeEnd; x += kLanes)
            m_shader.Paint(InRow{y * kBufferWidth + x}, Across(x), Down(y), ~Ints{});
        if (wholeEnd < to) Crumb(y, wholeEnd, to - wholeEnd);
    }

    void Finish() {
        if (m_count) PaintCrumbs(LaneNumbers() < m_count);
    }

  private:
    Floats Across(int x) const { return ToFloats(x - m_planes.originX + LaneNumbers()); }
    Floats Down(int y) const { return Floats{} + static_cast<float>(y - m_planes.originY); }

    void Crumb(int y, int x, int count) {
        Store(m_x + m_count, Across(x));
        Store(m_y + m_count, Down(y));
        Store(m_offsets + m_count, y * kBufferWidth + x + LaneNumbers());
        m_count += count;
        if (m_count < kLanes) return;
        PaintCrumbs(~Ints{});
        m_count -= kLanes;
        Store(m_x, Load<Floats>(m_x + kLanes));
        Store(m_y, Load<Floats>(m_y + kLanes));
        Store(m_offsets, Load<Ints>(m_offsets + kLanes));
    }

    void PaintCrumbs(Ints inside) {
        Ints offsets = Load<Ints>(m_offsets);
        offsets = inside ? offsets : Ints{} + offsets[0];
        m_shader.Paint(Anywhere{offsets}, Load<Floats>(m_x), Load<Floats>(m_y), inside);
    }

    Shader<kFrequent> m_shader;
    const Planes& m_planes;
    float m_x[2 * kLanes] = {}, m_y[2 * kLanes] = {};
    int m_offsets[2 * kLanes] = {};
    int m_count = 0;
};

// ---- primitives ----

// Where an edge crosses a row: a pixel lies to its right when its x is at least that.
struct Edge {
    double at = 0, step = 0;
    int Cross(int y, double least, double most) const {
        return static_cast<int>(std::min(std::max(at + step * y, least), most));
    }
};

// An edge goes down when the inside is to its left, and up when it is to its right. The numbers are exact but for
// the quotient, whose error is far smaller than half of its smallest step, which is added.
Edge MakeEdge(const float* a, const float* b) {
    constexpr double kHalf = kSubpixels / 2;
    double height = std::abs(b[1] - a[1]), step = (b[0] - a[0]) / static_cast<double>(b[1] - a[1]);
    double atRow0 = a[0] + (kHalf - a[1]) * step;
    return {(atRow0 - kHalf) / kSubpixels + 1 - 0.5 / (kSubpixels * height), step};
}

template <int kFrequent>
void PaintTriangle(const PixelState& state, const std::array<const float*, 3>& corners, const Rectangle& bounds) {
    const float *a = corners[0], *b = corners[1], *c = corners[2];
    auto [top, bottom] = std::minmax({a[1], b[1], c[1]});
    auto row = [](float y) { return static_cast<int>(std::ceil((y - kSubpixels / 2) / kSubpixels)); };
    int from = std::max(row(top), bounds.top), to = std::min(row(bottom), bounds.bottom);
    if (from >= to) return;

    Edge left[2], right[2];
    int lefts = 0, rights = 0;
    for (int i = 0; i < 3; i++) {
        const float *start = corners[i], *end = corners[(i + 1) % 3];
        if (start[1] < end[1]) right[rights++] = MakeEdge(start, end);
        if (start[1] > end[1]) left[lefts++] = MakeEdge(start, end);
    }
    if (lefts == 1) left[1] = left[0];
    if (rights == 1) right[1] = right[0];

    constexpr float kPixel = 1.0f / kSubpixels;
    float bx = (b[0] - a[0]) * kPixel, by = (b[1] - a[1]) * kPixel, cx = (c[0] - a[0]) * kPixel,
          cy = (c[1] - a[1]) * kPixel;
    auto inverse = static_cast<float>(1 / (static_cast<double>(bx) * cy - static_cast<double>(cx) * by));
    Planes planes;
    SetPlanes(state.layout, corners, {cy * inverse, -by * inverse, -cx * inverse, bx * inverse}, &planes);
    Brush<kFrequent> brush(state, planes);
    for (int y = from; y < to; y++) {
        double least = bounds.left, most = bounds.right;
        int start = std::max(left[0].Cross(y, least, most), left[1].Cross(y, least, most));
        int end = std::min(right[0].Cross(y, least, most), right[1].Cross(y, least, most));
        if (start < end) brush.Row(y, start, end);
    }
    brush.Finish();
}

// One pixel for each step along the longer way.
void PaintLine(const PixelState& state, const std::array<const float*, 2>& corners, const Rectangle& bounds) {
    const float *a = corners[0], *b = corners[1];
    float width = b[0] - a[0], height = b[1] - a[1];
    bool steep = std::abs(height) > std::abs(width);
    float length = steep ? height : width;
    Slopes slopes;
    if (length != 0) (steep ? slopes.firstY : slopes.firstX) = kSubpixels / length;
    Planes planes;
    SetPlanes(state.layout, corners, slopes, &planes);
    Brush<-1> brush(state, planes);
    int main = steep, cross = !steep;
    int from = PixelOf(std::min(a[main], b[main])), to = PixelOf(std::max(a[main], b[main]));
    from = std::max(from, steep ? bounds.top : bounds.left);
    to = std::min(to, (steep ? bounds.bottom : bounds.right) - 1);
    float slope = length != 0 ? (b[cross] - a[cross]) / length : 0;
    for (int i = from; i <= to; i++) {
        float centre = std::clamp((static_cast<float>(i) + 0.5f) * kSubpixels, std::min(a[main], b[main]),
                                  std::max(a[main], b[main]));
        int other = PixelOf(a[cross] + (centre - a[main]) * slope);
        int x = steep ? other : i, y = steep ? i : other;
        if (x >= bounds.left && x < bounds.right && y >= bounds.top && y < bounds.bottom) brush.Row(y, x, x + 1);
    }
    brush.Finish();
}

void PaintPoint(const PixelState& state, const float* corner, const Rectangle& bounds) {
    const Rectangle area = PointArea(corner, state.pointSize).And(bounds);
    if (area.Empty()) return;
    Planes planes;
    SetPlanes(state.layout, std::array{corner}, {}, &planes);
    Brush<-1> brush(state, planes);
    for (int y = area.top; y < area.bottom; y++) brush.Row(y, area.left, area.right);
    brush.Finish();
}

using TrianglePainter = void (*)(const PixelState&, const std::array<const float*, 3>&, const Rectangle&);
template <int... kFrequent>
constexpr auto TrianglePainters(std::integer_sequence<int, kFrequent...>) {
    return std::array<TrianglePainter, sizeof...(kFrequent)>{PaintTriangle<kFrequent - 1>...};
}
constexpr auto kTrianglePainters = TrianglePainters(std::make_integer_sequence<int, kOwnPainters + 1>());

void PaintOneTile(const Batch& batch, int tile) {
    int left = tile % kTilesAcross * kTileWidth, top = tile / kTilesAcross * kTileHeight;
    Rectangle area = {left, top, left + kTileWidth, top + kTileHeight};
    auto paint = [&](const Part& part, const Primitive& primitive) {
        const PixelState& state = batch.states[primitive.state];
        Rectangle bounds = area.And(state.bounds);
        auto corner = [&](int i) { return &part.corners[primitive.corners[i]]; };
        if (primitive.corners[1] == kNoCorner) {
            PaintPoint(state, corner(0), bounds);
        } else if (primitive.corners[2] == kNoCorner) {
            PaintLine(state, {corner(0), corner(1)}, bounds);
        } else {
            kTrianglePainters[state.frequent + 1](state, {corner(0), corner(1), corner(2)}, bounds);
        }
    };
    for (size_t i = 0; i < batch.partCount; i++)
        for (uint32_t index : batch.parts[i].tiles[tile]) paint(batch.parts[i], batch.parts[i].primitives[index]);
    FreeWideRegisters();
}

// The colours of vertices, which lights shine on. To be included inside an unnamed namespace after lanes.inl.
// Each lane is a vertex, and adds in the order that a vertex alone would.

struct Vectors {
    Floats x, y, z;
};

LANES_INLINE Floats Dot(const Vectors& a, const Vectors& b) { return a.x * b.x + a.y * b.y + a.z * b.z; }

LANES_INLINE Vectors Normalised(const Vectors& v, Floats length) {
    const Floats none{};
    return {length > 0 ? v.x / length : none, length > 0 ? v.y / length : none, length > 0 ? v.z / length : none};
}

LANES_INLINE Floats AtLeast(float least, Floats value) { return value < least ? Floats{} + least : value; }

// value(i) for each lane.
template <class Lanes, class Value>
LANES_INLINE Lanes Collect(Value value) {
    decltype(value(0)) values[kLanes];
    for (int i = 0; i < kLanes; i++) values[i] = value(i);
    return Load<Lanes>(values);
}

// ---- points in the viewer's space ----

struct LitPoints {
    Vectors position, normal;
};

template <class Matrices>
LANES_INLINE Vectors Multiply(const Matrices& matrices, const SentVertex* vertices, float (SentVertex::*sent)[3],
                              float last) {
    bool together = true;  // mostly one matrix serves them all
    for (int i = 1; i < kLanes; i++) together &= vertices[i].matrix == vertices[0].matrix;
    auto element = [&](int row, int column) {
        if (together) return Floats{} + matrices[vertices[0].matrix][row][column];
        return Collect<Floats>([&](int i) { return matrices[vertices[i].matrix][row][column]; });
    };
    Floats v[3];
    for (int axis = 0; axis < 3; axis++)
        v[axis] = Collect<Floats>([&](int i) { return (vertices[i].*sent)[axis]; });
    auto row = [&](int i) {
        return element(i, 0) * v[0] + element(i, 1) * v[1] + element(i, 2) * v[2] + element(i, 3) * last;
    };
    return {row(0), row(1), row(2)};
}

LANES_INLINE LitPoints PointsOf(const TransformState& state, const SentVertex* vertices) {
    const Vectors normal = Multiply(state.normalMatrices, vertices, &SentVertex::normal, 0);
    return {Multiply(state.positionMatrices, vertices, &SentVertex::position, 1),
            Normalised(normal, SquareRoot(Dot(normal, normal)))};
}

// ---- light ----

// Red, green, blue and alpha from 0 to 255.
struct Shades {
    Floats of[4];
};

LANES_INLINE Shades ToShades(GXColor color) {
    const float shades[] = {float(color.r), float(color.g), float(color.b), float(color.a)};
    return {Floats{} + shades[0], Floats{} + shades[1], Floats{} + shades[2], Floats{} + shades[3]};
}

LANES_INLINE Floats Diffuse(GXDiffuseFn function, Floats facing) {
    return function == GX_DF_NONE ? Floats{} + 1 : function == GX_DF_SIGN ? facing : AtLeast(0, facing);
}

LANES_INLINE Floats Attenuation(const GXLightObj& light, GXAttnFn function, const Vectors& normal,
                                const Vectors& toLight, Floats distance, Floats facing) {
    if (function == GX_AF_NONE) return Floats{} + 1;
    const float* d = light.direction;
    const Vectors direction = {Floats{} + d[0], Floats{} + d[1], Floats{} + d[2]};
    const Floats angle = AtLeast(0, Dot(direction, function == GX_AF_SPOT ? toLight : normal));
    if (function == GX_AF_SPEC) distance = angle;
    const Floats strength = light.angle[0] + angle * (light.angle[1] + angle * light.angle[2]);
    const Floats weakness = light.distance[0] + distance * (light.distance[1] + distance * light.distance[2]);
    const Floats result = strength > 0 ? strength / AtLeast(1e-9f, weakness) : Floats{};
    return function == GX_AF_SPEC ? (facing <= 0 ? Floats{} : result) : result;
}

LANES_INLINE void Shine(const GXLightObj& light, const LightControl& control, const LitPoints& points,
                        Shades* sum) {
    const Vectors way = {light.position[0] - points.position.x, light.position[1] - points.position.y,
                         light.position[2] - points.position.z};
    const Floats distance = SquareRoot(Dot(way, way));
    const Vectors toLight = Normalised(way, distance);
    const Floats facing = Dot(toLight, points.normal);
    const Floats amount = Diffuse(control.diffuse, facing) *
                          Attenuation(light, control.attenuation, points.normal, toLight, distance, facing);
    const Shades color = ToShades(light.color);
    for (int i = 0; i < 4; i++) sum->of[i] += color.of[i] * amount;
}

LANES_INLINE Shades Lit(const TransformState& state, const Channel& channel, const LightControl& control,
                        const Shades& sent, const LitPoints& points) {
    Shades material = control.materialSource == GX_SRC_VTX ? sent : ToShades(channel.material);
    if (!control.lit) return material;
    Shades light = control.ambientSource == GX_SRC_VTX ? sent : ToShades(channel.ambient);
    for (int i = 0; i < 8; i++)
        if (control.lights >> i & 1) Shine(state.lights[i], control, points, &light);
    for (int i = 0; i < 4; i++) material.of[i] = material.of[i] * Clamp(light.of[i], 0, 255) / 255;
    return material;
}

// ---- vertices ----

LANES_INLINE Shades SentColors(const SentVertex* vertices, int channel) {
    const Words packed = Collect<Words>([&](int i) { return Pack(vertices[i].colors[channel]); });
    Shades sent;
    for (int i = 0; i < 4; i++) sent.of[i] = ToFloats(As<Ints>(packed >> 8 * i & 255));
    return sent;
}

LANES_INLINE Shades ColorsOf(const TransformState& state, int index, const SentVertex* vertices,
                             const LitPoints& points) {
    const Channel& channel = state.channels[index];
    const Shades sent = SentColors(vertices, index);
    Shades colors = Lit(state, channel, channel.color, sent, points);
    if (!(channel.alpha == channel.color)) colors.of[3] = Lit(state, channel, channel.alpha, sent, points).of[3];
    return colors;
}

void LightVertices(const TransformState& state, const Layout& layout, const SentVertex* vertices, int count,
                   float* corners) {
    const int stride = 2 + layout.values;
    bool lit = false;
    for (int i = 0; i < 2; i++)
        lit |= layout.raster[i] >= 0 && (state.channels[i].color.lit || state.channels[i].alpha.lit);
    for (; count > 0; count -= kLanes, vertices += kLanes, corners += kLanes * stride) {
        LitPoints points{};
        if (lit) points = PointsOf(state, vertices);
        for (int channel = 0; channel < 2; channel++) {
            if (layout.raster[channel] < 0) continue;
            const Shades colors = ColorsOf(state, channel, vertices, points);
            float* to = corners + 2 + layout.raster[channel];
            for (int i = 0; i < std::min(kLanes, count); i++, to += stride)
                for (int shade = 0; shade < 4; shade++) to[shade] = colors.of[shade][i];
        }
    }
    FreeWideRegisters();
}

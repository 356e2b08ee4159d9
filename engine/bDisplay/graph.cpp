/*
 * Takes one sample for each enabled graph per bRenderGraphs call and draws it as a scrolling curve
 * over a shared grid. Enabling a graph allocates it from the display heap and sets the screen
 * origin that all graphs share; disabling it deletes it and leaves a null pointer, which marks the
 * graph as off. On rendering, the derived class supplies a value already scaled to pixels, and the
 * base class stores it in its ring and draws the whole ring.
 */
#include "bDisplay/graph.h"

#include <algorithm>
#include <new>
#include <utility>

#include "bDisplay/debugDraw.h"
#include "bDisplay/display.h"
#include "bKernel/heap.h"
#include "bKernel/log.h"
#include "bKernel/timer.h"

constexpr int kSamples = 320;
constexpr int kGridStep = 40;  // pixels
constexpr int kGridLines = 4;
constexpr int kMargin = 60;

// The last samples of one quantity, in pixels above the graph's origin.
class CBGraphBase {
  public:
    explicit CBGraphBase(GXColor colour) : m_colour(colour) {}
    virtual ~CBGraphBase() = default;
    void Render();
    // m_next is the slot that the next Render fills, so the marker appears with that sample. A
    // second call before then replaces the colour.
    void SetMarker(GXColor colour) { m_markers[m_next] = {true, colour}; }

  private:
    virtual float Measure() const = 0;
    void AddSample(float value);
    void Draw() const;

    struct Marker {
        bool set = false;
        GXColor colour;
    };

    GXColor m_colour;
    float m_samples[kSamples] = {};  // rings; the next sample's place is the oldest one's
    Marker m_markers[kSamples] = {};
    int m_next = 0;
};

class CBFrameTimeGraph : public CBGraphBase {
  public:
    // A frame that lasts one display period comes out about 40 pixels high, on the first grid
    // line; two periods reach the second at 80.
    CBFrameTimeGraph()
        : CBGraphBase({255, 0, 0, 255}), m_ticksPerPixel(bTimerFrequency / bGetDisplayFrequency() / kGridStep) {}

  private:
    float Measure() const override;

    uint64_t m_ticksPerPixel;
};

class CBMemoryGraph : public CBGraphBase {
  public:
    // One grid step stands for rangeKilobytes, and the zero line for baseKilobytes. With range
    // 1024 and base 2048, 3072 free kilobytes give (3072 - 2048) * 40 / 1024 = 40 pixels. The
    // minimum of 1 prevents a division by zero.
    CBMemoryGraph(EBMemoryGraphType type, int rangeKilobytes, int baseKilobytes, GXColor colour)
        : CBGraphBase(colour),
          m_type(type),
          m_pixelsPerKilobyte(float(kGridStep) / float(std::max(rangeKilobytes, 1))),
          m_base(baseKilobytes) {}

  private:
    float Measure() const override;

    EBMemoryGraphType m_type;
    float m_pixelsPerKilobyte;
    int m_base;
};

static CBGraphBase* timeGraph;
static CBGraphBase* memGraph[BMEMGRAPH_COUNT];
static int xGraphPos, yGraphPos;

// ---- Drawing

static _TBPrimVertex Vertex(float x, float y, GXColor colour) {
    return bPlainVertex(float(xGraphPos) + x, float(yGraphPos) + y, colour);
}

static void DrawAxes() {
    constexpr GXColor kBase = {255, 255, 0, 255}, kLeft = {128, 128, 128, 255}, kRight = {150, 150, 150, 255};
    bDrawPlainLine(Vertex(0, -1, kBase), Vertex(kSamples, -1, kBase));
    for (int line = 1; line <= kGridLines; ++line) {
        bDrawPlainLine(Vertex(-5, line * kGridStep, kLeft), Vertex(kSamples + 5, line * kGridStep, kRight));
    }
}

void CBGraphBase::Render() {
    AddSample(Measure());
    Draw();
}

void CBGraphBase::AddSample(float value) {
    m_samples[m_next] = value;
    m_next = (m_next + 1) % kSamples;
    // This slot still holds the oldest sample's marker, which would otherwise reappear with the
    // next sample. Clearing it before that sample is stored would be too late, as it would erase a
    // marker set between renders.
    m_markers[m_next].set = false;
}

void CBGraphBase::Draw() const {
    _TBPrimVertex curve[kSamples];
    for (int i = 0; i < kSamples; ++i) {
        // Runs from oldest to newest: with m_next at 5, x = 0 shows slot 5 and x = 319 shows slot
        // 4.
        const int sample = (m_next + i) % kSamples;
        const Marker& marker = m_markers[sample];
        curve[i] = Vertex(i, m_samples[sample], m_colour);
        if (marker.set)
            bDrawPlainLine(Vertex(i, 0, marker.colour), Vertex(i, kGridLines * kGridStep, marker.colour));
    }
    bdDrawPrimitive(BPRIMKIND_LINESTRIP, curve, kSamples);
}

float CBFrameTimeGraph::Measure() const { return float(bLastFrameDuration) / float(m_ticksPerPixel); }

float CBMemoryGraph::Measure() const {
    const int free = m_type == BMEMGRAPH_HEAP ? bkHeapFreeSpace() : bkGetSystemFreeMemory();
    // Free memory below the base stays at zero, but nothing limits the top, so a curve can rise
    // above the grid.
    return std::max(free / 1024.0f - float(m_base), 0.0f) * m_pixelsPerKilobyte;
}

// ---- The graphs that there are

template <class Graph, class... T>
static void Enable(CBGraphBase*& graph, int enable, const T&... arguments) {
    // Enabling a graph that already exists ignores the new arguments; to change its range or base,
    // disable it first.
    if (!enable) {
        bkHeapDelete(std::exchange(graph, nullptr), "graph");
    } else if (!graph) {
        // Coordinates count from the middle of the screen: a width of 640 gives 60 - 320 = -260.
        xGraphPos = kMargin - bDisplayInfo.width / 2;
        yGraphPos = kMargin - bDisplayInfo.height / 2;
        bkHeapGroupPush("FrameTimeGraph");
        void* memory = bkHeapAlloc(sizeof(Graph), BHEAP_DISPLAY);
        bkHeapGroupPop();
        if (memory) {
            graph = new (memory) Graph(arguments...);
        } else {
            bkPrintf("bdEnableFrameTimeGraph: OUT OF MEMORY, graph not enabled\n");
        }
    }
}

void bdEnableFrameTimeGraph(int enable) { Enable<CBFrameTimeGraph>(timeGraph, enable); }

void bdEnableMemoryGraph(int enable, EBMemoryGraphType type, int rangeKilobytes, int baseKilobytes) {
    constexpr GXColor kColours[BMEMGRAPH_COUNT] = {{0, 0, 255, 255}, {40, 180, 0, 255}};
    Enable<CBMemoryGraph>(memGraph[type], enable, type, rangeKilobytes, baseKilobytes, kColours[type]);
}

template <class Visit>
static void ForEachGraph(Visit visit) {
    for (CBGraphBase* graph : {timeGraph, memGraph[BMEMGRAPH_HEAP], memGraph[BMEMGRAPH_SYSTEM]}) {
        if (graph) visit(graph);
    }
}

void bdSetGraphMarker(int red, int green, int blue) {
    ForEachGraph([&](CBGraphBase* graph) { graph->SetMarker({uint8_t(red), uint8_t(green), uint8_t(blue), 255}); });
}

void bRenderGraphs() {
    if (!timeGraph && !memGraph[BMEMGRAPH_HEAP] && !memGraph[BMEMGRAPH_SYSTEM]) return;
    bBeginDebugPicture();
    DrawAxes();  // once: a steady frame's curve lies on the first line of the grid
    ForEachGraph([](CBGraphBase* graph) { graph->Render(); });
    bEndDebugPicture();
}

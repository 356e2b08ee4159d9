// Plays a stage with the game's own engine and films it:
//     makefilm DISC NAME SCORE FILM
//
// The stage lies in the disc's package "films\NAME". Its model NAME.obe is the scene, and each of its animations is
// a shot; they follow each other in their order. Robots and props are attached by events of the animations and must
// lie in the same package. They throw shadows on the ground, below which they may wait. What shines by itself, such
// as the sky, is the model shine.obe, which has the same shots. These nodes of the scene mean something:
//     camera    whose view is filmed
//     sun       the light comes from where it is, in the colour of its solid; when it shrinks, it grows dark
//     sky       the same for the light from all sides
#include <algorithm>
#include <array>
#include <cmath>
#include <cstdio>
#include <exception>
#include <fstream>
#include <span>
#include <string>
#include <vector>

#include "app/mainLoop.h"
#include "bDisplay/display.h"
#include "bDisplay/primitive.h"
#include "bDisplay/vertexBuffer.h"
#include "bDisplay/view.h"
#include "bKernel/kernel.h"
#include "bMaths/vector.h"
#include "console/host.h"
#include "console/vi.h"
#include "core/camera.h"
#include "core/displaySettings.h"
#include "effects/fxManager.h"
#include "effects/light.h"
#include "overlays/fade.h"
#include "overlays/loadingScreen.h"
#include "pictures/film.h"
#include "resources/actorResource.h"
#include "resources/packageManager.h"
#include "resources/resourceManager.h"
#include "sounds/loudness.h"
#include "sounds/score.h"
#include "states/gameStateStack.h"
#include "states/resourceGameState.h"

namespace {

constexpr int kWidth = 640, kHeight = 480;
constexpr float kFadeSeconds = 0.5f;
constexpr float kScoreLoudness = -18;  // LUFS
constexpr int kShadowSize = 256;
constexpr float kGroundHeight = 2;  // of shadows
constexpr float kNearest = 50;      // keeps shadows and ground apart in the distance

// ---- The stage

class Stage : public QGM_ResourceGameState {
  public:
    explicit Stage(const std::string& name) : QGM_ResourceGameState("Stage"), m_package("films\\" + name) {
        constexpr uint32_t kFlags = QGM_ACTOR_ANIMATED | QGM_ACTOR_DRAWN | QGM_ACTOR_UPDATED | QGM_ACTOR_EVENTS;
        m_shine = AddModel("shine.obe", kFlags);
        m_scene = AddModel(name + ".obe", kFlags | QGM_ACTOR_LIT);
        m_sun = m_lightManager->AddLightSource(new QGM_LightSource(0));
        m_sun->Enable();
    }

    int Activate() override {
        QGM_ResourceGameState::Activate();
        g_packageManager->SetPackagePriority(m_package, QGM_PRIORITY_NEEDED);
        return 1;
    }

    bool IsReady() const {
        return m_scene->m_loaded && g_packageManager->FinishedLoadingNeeded() && !g_loadingScreen->IsActive();
    }
    void Begin() {
        m_running = true;
        m_fade.FadeIn(kFadeSeconds);
    }
    bool IsOver() const { return m_shots > 0 && !m_scene->IsAnimPlaying(); }

    void Update() override {
        if (m_running) QueueShots();
        QGM_ResourceGameState::Update();
        if (!m_scene->m_loaded) return;
        for (QGM_Resource* actor : m_resourceLists[QGM_RESOURCE_ACTOR])
            AddShadow(static_cast<QGM_ActorResource*>(actor));
        FollowLights();
        m_scene->GetCameraNodeInfo(m_camera.m_position, m_camera.m_aim);
        m_camera.Activate();
        if (!m_leaving && IsLastShot() && m_scene->GetAnimTimeRemaining() <= kFadeSeconds) FadeOut();
        m_fade.Update();
    }

    void PreDraw() override { SetupShadowProjectorsForAllActors(); }

    void Draw() override {
        bdSetProjectionMode(BPROJECTION_PERSPECTIVE, 0);
        HideUnseen();
        RenderScene([this] { LayShadowsOnGround(kGroundHeight); });
    }

    void PostDraw() override { m_fade.Draw(); }

  private:
    QGM_ActorResource* AddModel(const std::string& file, uint32_t flags) {
        return g_resourceManager->AddResource(
            new QGM_ActorResource(PackageCRC(m_package), file.c_str(), nullptr, flags));
    }

    bool IsLastShot() const { return m_shots > 0 && m_scene->IsAnimPlaying(&m_scene->m_instance.segments.back()); }

    // One waits while another plays, so that no picture lies between them.
    void QueueShots() {
        while (m_shots < int(m_scene->m_instance.segments.size())) {
            const _TBActorAnimSegment* const shot = &m_scene->m_instance.segments[m_shots];
            if (!m_scene->PlayAnim(shot, 0, 0, 1)) break;
            m_shine->PlayAnim(shot->name, 0, 0, 1);
            ++m_shots;
        }
    }

    // Those that wait below the ground throw none.
    void AddShadow(QGM_ActorResource* actor) {
        if (actor == m_scene || actor == m_shine || !actor->m_loaded) return;
        if (!actor->m_shadowProjector) actor->SetupShadow(kShadowSize, kShadowSize);
        float root[4];
        actor->GetNodePosition(actor->m_rootNode, root);
        root[1] < 0 ? actor->m_flags &= ~QGM_ACTOR_SHADOW : actor->m_flags |= QGM_ACTOR_SHADOW;
    }

    struct Lamp {
        float position[4] = {1, 2, -1, 1};
        float colour[3] = {0.5f, 0.5f, 0.5f};
    };
    Lamp FindLamp(const char* name) {
        Lamp lamp;
        float matrix[4][4];
        _TBActorNodeInstance* const node = m_scene->FindNode(name);
        if (!m_scene->GetNodeMatrix(node, matrix) || !node->node->mesh) return lamp;
        baHideNode(node, 0);
        std::ranges::copy(matrix[3], lamp.position);
        std::ranges::fill(lamp.colour, 0);
        const _TBVertexBuffer* const vertices = node->node->mesh->vertices;
        for (int i = 0; i < vertices->count; ++i) {
            const auto& vertex = static_cast<const _TBPrimVertex*>(vertices->data)[i];
            const uint8_t colour[3] = {vertex.r, vertex.g, vertex.b};
            for (int c = 0; c < 3; ++c) lamp.colour[c] = std::max(lamp.colour[c], float(colour[c]) / 255);
        }
        const float size = std::min(bVectorLength<3>(matrix[0]), 1.f);
        for (float& colour : lamp.colour) colour *= size;
        return lamp;
    }

    void FollowLights() {
        const Lamp sun = FindLamp("sun"), sky = FindLamp("sky");
        m_sun->SetAsDirectional(sun.position);
        const auto light = [&](int i) { return int(sun.colour[i] * 127 + 0.5f); };
        m_sun->SetColour(light(0), light(1), light(2));
        std::ranges::copy(sky.colour, m_ambientColour);
        ResetAmbientLight();
        bmVectorNorm(m_shadowDirection, sun.position);
    }

    // A stage has many solids, and each picture shows few.
    void HideUnseen() {
        if (!m_scene->m_loaded || !m_shine->m_loaded) return;
        if (m_solids.empty())
            for (QGM_ActorResource* actor : {m_scene, m_shine}) FindSolids(actor);
        for (const NodeBox& box : m_solids) {
            float matrix[4][4];
            box.actor->GetNodeMatrix(box.node, matrix);
            const EBVisibility visibility = bdTestBBVisibility(matrix, box.low[0], box.high[0], box.low[1],
                                                               box.high[1], box.low[2], box.high[2]);
            visibility == BVISIBILITY_OUTSIDE ? baHideNode(box.node, 0) : baShowNode(box.node, 0);
        }
    }

    void FindSolids(QGM_ActorResource* actor) {
        const _TBActorInstance& instance = actor->m_instance;
        for (_TBActorNodeInstance& node : std::span(instance.rootNodeInstance, instance.actor->nodes.size())) {
            if (!node.node->mesh || node.flags & BNODE_HIDDEN) continue;
            const _TBVertexBuffer* const vertices = node.node->mesh->vertices;
            const std::span points(static_cast<const _TBPrimVertex*>(vertices->data), size_t(vertices->count));
            const auto [left, right] = std::ranges::minmax(points, {}, &_TBPrimVertex::x);
            const auto [low, high] = std::ranges::minmax(points, {}, &_TBPrimVertex::y);
            const auto [front, back] = std::ranges::minmax(points, {}, &_TBPrimVertex::z);
            m_solids.push_back({actor, &node, {left.x, low.y, front.z}, {right.x, high.y, back.z}});
        }
    }

    void FadeOut() {
        m_leaving = true;
        m_fade.FadeOut(kFadeSeconds);
    }

    struct NodeBox {
        QGM_ActorResource* actor;
        _TBActorNodeInstance* node;
        float low[3], high[3];
    };

    std::string m_package;
    QGM_ActorResource* m_scene;
    QGM_ActorResource* m_shine;
    QGM_LightSource* m_sun;
    QGM_Camera m_camera{QGM_AIM_ORIENTATION};
    QGM_FadeManager m_fade;
    std::vector<NodeBox> m_solids;  // of scene and shine, without the lamps
    int m_shots = 0;                // that were begun, with the one that waits
    bool m_running = false;
    bool m_leaving = false;
};

// ---- Pictures and sound

constexpr int kSmoothReach = 4;  // pixels to each side

float Between(const uint8_t* luma, float x, float y) {
    const int left = int(x), top = int(y);
    const float u = x - float(left), v = y - float(top);
    const uint8_t* const p = luma + top * kWidth + left;
    const float upper = float(p[0]) * (1 - u) + float(p[1]) * u;
    const float lower = float(p[kWidth]) * (1 - u) + float(p[kWidth + 1]) * u;
    return upper * (1 - v) + lower * v;
}

// The pixel with a share of its neighbours along the edge that it lies on.
uint8_t Smoothed(const uint8_t* luma, int column, int row) {
    constexpr int kLeastContrast = 16;
    const uint8_t* const p = luma + row * kWidth + column;
    const int nw = p[-kWidth - 1], ne = p[-kWidth + 1], sw = p[kWidth - 1], se = p[kWidth + 1];
    const auto [low, high] = std::minmax({nw, ne, sw, se, int(p[0])});
    if (high - low < kLeastContrast) return p[0];

    const float alongX = float(sw + se - nw - ne), alongY = float(nw + sw - ne - se);
    const float steep = std::max(std::min(std::abs(alongX), std::abs(alongY)), 4.f);
    const float dx = std::clamp<float>(alongX / steep, -kSmoothReach, kSmoothReach);
    const float dy = std::clamp<float>(alongY / steep, -kSmoothReach, kSmoothReach);
    const auto both = [&](float share) {  // to both sides
        const float x = float(column), y = float(row);
        return Between(luma, x - dx * share, y - dy * share) + Between(luma, x + dx * share, y + dy * share);
    };
    const float near = both(1.f / 6) / 2, far = near / 2 + both(0.5f) / 4;
    const bool otherEdge = far < float(low) || far > float(high);  // it reached beyond this one
    return uint8_t(std::lround(otherEdge ? near : far));
}

// Slanted edges have steps without it.
void SmoothEdges(std::vector<uint8_t>& planes) {
    const std::vector<uint8_t> luma(planes.begin(), planes.begin() + kWidth * kHeight);
    constexpr int kMargin = kSmoothReach + 1;
    for (int y = kMargin; y < kHeight - kMargin; ++y)
        for (int x = kMargin; x < kWidth - kMargin; ++x) planes[y * kWidth + x] = Smoothed(luma.data(), x, y);
}

// Of the frame buffer, whose rows are pairs of pixels: Y, U, Y, V. Two rows share their colours.
std::vector<uint8_t> TakePicture() {
    const uint8_t* const rows = bDisplayInfo.frameBuffer1;
    const size_t rowBytes = bFrameBufferRowBytes();
    std::vector<uint8_t> planes;
    planes.reserve(kWidth * kHeight * 3 / 2);
    for (int y = 0; y < kHeight; ++y)
        for (int x = 0; x < kWidth; ++x) planes.push_back(rows[y * rowBytes + x * 2]);
    for (int colour : {1, 3}) {
        for (int y = 0; y < kHeight; y += 2) {
            const uint8_t* const upper = rows + y * rowBytes + colour;
            for (int x = 0; x < kWidth * 2; x += 4)
                planes.push_back(uint8_t((upper[x] + upper[x + rowBytes] + 1) / 2));
        }
    }
    SmoothEdges(planes);
    return planes;
}

// Adds the score to what the game let hear, from that sample on.
std::array<std::vector<int16_t>, 2> MixSound(const std::vector<int16_t>& heard, size_t start, const char* score,
                                             float seconds) {
    Music music = PlayScore(score, kFilmSoundRate, {.seconds = seconds});
    Level(music.channels, kFilmSoundRate, kScoreLoudness);
    std::array<std::vector<int16_t>, 2> channels;
    const size_t length = size_t(seconds * kFilmSoundRate), fade = size_t(kFadeSeconds * kFilmSoundRate);
    for (size_t channel = 0; channel < 2; ++channel) {
        const std::vector<float>& played = music.channels[channel];
        for (size_t i = 0; i < length; ++i) {
            const size_t at = (start + i) * 2 + channel;
            const float volume = std::min(1.f, float(length - i) / float(fade));
            const float effects = at < heard.size() ? heard[at] * volume : 0;
            const float sum = effects + (i < played.size() ? played[i] * 32767 : 0);
            channels[channel].push_back(int16_t(std::lround(std::clamp(sum, -32768.f, 32767.f))));
        }
    }
    return channels;
}

// ---- Filming

void Film(const std::string& name, const char* score, const char* file, const std::vector<int16_t>& heard) {
    g_displaySettings.CloseDisplay();
    g_displaySettings.m_nearClip = kNearest;
    g_displaySettings.SetupDisplay(kWidth, kHeight);
    auto* const stage = g_gameStateStack->PushState<Stage>(name);
    for (int frame = 0; !stage->IsReady(); ++frame) {
        if (frame == 3000) throw std::runtime_error("the stage 'films\\" + name + "' isn't on the disc");
        mainFrame();
    }

    FilmWriter film(kWidth, kHeight);
    const size_t start = heard.size() / 2;
    int pictures = 0;
    stage->Begin();
    for (mainFrame(); !stage->IsOver(); mainFrame(), ++pictures) {
        film.AddPicture(TakePicture());
        VIWaitForRetrace();  // the second one of each picture
    }
    auto [left, right] = MixSound(heard, start, score, float(pictures) / kFilmPicturesPerSecond);
    const std::vector<uint8_t> bytes = film.Finish(std::move(left), std::move(right));
    const std::string part = std::string(file) + ".part";
    std::ofstream out(part, std::ios::binary);
    out.write(reinterpret_cast<const char*>(bytes.data()), std::streamsize(bytes.size()));
    out.close();
    if (!out || std::rename(part.c_str(), file) != 0) throw std::runtime_error("could not write " + part);
}

}  // namespace

int main(int argc, char** argv) {
    if (argc != 5) return std::fprintf(stderr, "usage: makefilm DISC NAME SCORE FILM\n"), 2;
    std::vector<int16_t> heard;
    HostStart({.disc = argv[1], .sound = &heard});
    bInitCommandLine(1, argv);
    if (!mainInitialise()) return 1;
    int result = 0;
    try {
        Film(argv[2], argv[3], argv[4], heard);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s: %s\n", argv[2], error.what());
        result = 1;
    }
    mainShutdown();
    HostStop();
    return result;
}

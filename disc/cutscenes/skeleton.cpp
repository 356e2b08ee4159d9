#include "cutscenes/skeleton.h"

#include <cstdio>

constexpr int kViewNode = 1;  // at the origin: the camera counts from there

void Skeleton::Tell(int node, const std::string& event, const char* kind) {
    m_nodes[node].events.push_back({++m_step, kind, event});
}

void Skeleton::SetKey(std::vector<ActorKey>& keys, const std::array<float, 4>& value) {
    const int step = m_step + 1;
    if (keys.back().frame == step || m_step == 0) keys.pop_back();
    keys.push_back({m_step == 0 ? 0 : step, value});
}

void Skeleton::Put(int node, const Vector& at) { SetKey(m_nodes[node].places, {at.x, at.y, at.z}); }
void Skeleton::Turn(int node, const Quaternion& turn) { SetKey(m_nodes[node].turns, turn); }

void Skeleton::Aim(const Vector& from, const Vector& to) {
    Put(kCamera, from);
    Turn(kCamera, TurnTowards(to - from));
}

static std::string Number(float value) {
    char text[16];
    std::snprintf(text, sizeof text, "%g", double(value));
    return text;
}

// Nobody sees the one who turns.
void Skeleton::Pause(float seconds) {
    Tell(kTimer, "facenode " + std::to_string(kViewNode) + ' ' + Number(seconds));
    Wait(kTimer);
}

// What comes next waits for the new picture.
void Skeleton::Cut() {
    constexpr float kOnePicture = 0.01f;
    Tell(kTimer, "cameracut " + std::to_string(kViewNode));
    Pause(kOnePicture);
}

void Skeleton::Pan(float seconds) {
    constexpr float kSmoothing = 0.08f;
    Tell(kTimer, "camerapan " + std::to_string(kViewNode) + ' ' + Number(seconds) + ' ' + Number(kSmoothing));
}

// The last step is empty, so that the scene ends only when the wait before it is over.
std::vector<uint8_t> Skeleton::Store() const {
    ActorSource source = {.nodes = {{.name = "root"}}, .segments = {{"scene", 0, m_step + 2}}};
    for (int number = 0; number <= kNodes; ++number) {
        char name[16];
        std::snprintf(name, sizeof name, number == kCamera ? "camera%02d" : "node%02d",
                      number == kCamera ? kViewNode : number);
        const Node& node = m_nodes[number];
        source.nodes.push_back(
            {.name = name, .parent = 0, .translation = node.places, .rotation = node.turns, .events = node.events});
    }
    return StoreActor(source);
}

// The choreography of a scene, as the game reads it: a step for each event, and where everything is from a step on.
// Nodes carry the actors; one lets time pass, and one shows the way for the camera.
#pragma once

#include "models/actorImage.h"
#include "models/placement.h"

class Skeleton {
  public:
    void Tell(int node, const std::string& event, const char* kind = "ANIMEVENT");
    // For the next event and those behind it.
    void Put(int node, const Vector& at);
    void Turn(int node, const Quaternion& turn);
    void Aim(const Vector& from, const Vector& to);  // the camera

    // Nothing else happens for so long, or until somebody has done what he was told.
    void Pause(float seconds);
    void Wait(int node) { Tell(0, "wait " + std::to_string(node)); }
    void Cut();
    void Pan(float seconds);

    std::vector<uint8_t> Store() const;

    static constexpr int kNodes = 32;

  private:
    struct Node {
        std::vector<ActorKey> places = {{0, {}}}, turns = {{0, {0, 0, 0, 1}}};
        std::vector<ActorEvent> events;
    };
    static constexpr int kTimer = 0, kCamera = kNodes;  // the camera's own node is none of them

    void SetKey(std::vector<ActorKey>& keys, const std::array<float, 4>& value);

    Node m_nodes[kNodes + 1];
    int m_step = 0;  // of the last event
};

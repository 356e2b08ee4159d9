// The chamber where Gorrak floats under glass. The bell needs steam, which leaks in four places: once a cube with
// the right side up lies on each of them, it rises.
#pragma once

#include <array>

#include "rooms/storyRoom.h"

class QGM_OmrahChamber : public QGM_StoryRoom {
  public:
    using QGM_StoryRoom::QGM_StoryRoom;

    int Init() override;
    void Update() override;

  private:
    static constexpr size_t kLeaks = 4;

    void Shut(int isIn);
    static bool Plugs(const QGM_CollisionBlock* cube, const QGM_CollisionBlock* leak);
    void Plug(QGM_CollisionBlock* cube, size_t leak);
    void FadeOldStage();
    void StopOldStage();
    void Release();
    static void Start(QGM_CollisionBlock* block);  // to its next waypoint, where it stays

    std::array<QGM_CollisionBlock*, kLeaks> m_cubes = {}, m_leaks = {};
    QGM_CollisionBlock *m_bell = nullptr, *m_gorrak = nullptr;  // he is NULL once he was won
    int m_plugged = 0;                                          // each plug has a greater effect below the bell,
    int m_fadingStage = 0;                                      // while the one before goes on for a moment
    float m_fadingTime = 0;                                     // seconds
};

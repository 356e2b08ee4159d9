// Four boxes must be stacked, two by two, in the corner from which the van takes them.
#pragma once

#include <array>

#include "rooms/storyRoom.h"

class QGM_SfxResource;

class QGM_HaldenLounge : public QGM_StoryRoom {
  public:
    explicit QGM_HaldenLounge(const char* name);
    int Init() override;
    void Update() override;

  private:
    int PrepareBoxes();
    void PrepareGoal();

    void EndScene();
    void PlayTelevision();
    void ShowGoal();
    void MoveVan();
    void LoadBoxes();
    void ShowExit(float radius);
    void RemindOfVan();

    void WatchBoxes();
    void CheckDoor();
    bool IsBadStack(int inCorner) const;
    void Solve();
    void Arm(QGM_HelpMarker* marker);  // where the player is
    void UseBell(int times);

    std::array<QGM_CollisionBlock*, 4> m_boxes = {};
    std::array<QGM_ActorResource*, 4> m_ghosts = {};  // how the boxes should stand
    QGM_CollisionBlock* m_bell = nullptr;             // calls the van once the boxes are ready
    QGM_CollisionBlock* m_van = nullptr;

    QGM_HelpMarker* m_goal = nullptr;  // shows the ghosts while it speaks
    QGM_HelpMarker *m_aside = nullptr, *m_badStack = nullptr, *m_door = nullptr, *m_late = nullptr;
    QGM_RestartOffer m_restart;
    QGM_SfxResource *m_television = nullptr, *m_engine = nullptr;

    bool m_broken = false;  // the puzzle can't be solved any more
    bool m_doorTried = false;
    bool m_televisionRuns = false, m_engineRuns = false, m_vanHasStopped = false;
    float m_finishedSeconds = 0, m_loadingSeconds = 0;
    float m_phase = 0;  // of the ghosts' glow, in radians
};

int BlockOnInvalidTile(const QGM_CollisionBlock* box);  // nobody gets it back from there

// Builds a room from its script. The player must be there already; the first section places him.
#pragma once

#include "scene/roomScript.h"

class QGM_ActorResource;
class QGM_CollisionBlock;
class QGM_Explore;
class QGM_SfxResource;

// What sections say of a block's mesh.
struct QGM_ScriptMesh {
    std::string mesh;
    float scale[3] = {1, 1, 1};
    int hasEnvironmentMap = 0, receivesLight = 0;
};

class QGM_ParserExplore : public QGM_RoomScript {
  public:
    explicit QGM_ParserExplore(QGM_Explore* explore) : m_explore(explore) {}

    // 0 when something doesn't fit: the log tells where, and the room can't be played.
    int Parse(std::string_view text, const std::string& fileName = "script.cbs");

    // Sections, from behind their name.
    int AddBlock(const std::string& name);
    int AddPlayer(const std::string& name);
    int AddActor(const std::string& name);
    int AddEffect(const std::string& name);
    int AddDoor(const std::string& name);
    int AddNPC(const std::string& name);
    int AddRobot(const std::string& name);
    int AddCollectible(const std::string& name);
    int AddCameraCase(const std::string& name);
    int AddRespawn(const std::string& name);
    int AddCamera(const std::string& name);
    int AddFence(const std::string& name);
    int AddHelpMarker(const std::string& name);
    int AddShadowProjector(const std::string& name);
    int AddFadeArea(const std::string& name);
    int AddFloorMaterial(const std::string& name);
    int AddSun(const std::string& name);

  private:
    NameCRC RoomPackage() const;
    int ReportTooMany() const;
    void PlacePlayer(const int (&tile)[3]);
    QGM_ActorResource* GiveMesh(QGM_CollisionBlock* block, const QGM_ScriptMesh& mesh, const char* defaultAnim);
    QGM_SfxResource* MakeSound(QGM_CollisionBlock* block, const _ExpSound& sound, float range = 40);
    int IsCollected(int number) const;  // of the room's things that are found or broken once, from 1

    QGM_Explore* m_explore;
    size_t m_cameraCases = 0;
};

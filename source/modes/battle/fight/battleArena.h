// Where a battle takes place: the ground with its sky, the lights, the fog and the music.
#pragma once

#include "resources/packageNames.h"

class QGM_ActorResource;
class QGM_LightSource;
class QGM_ResourceGameState;

class QGM_BattleArena {
  public:
    explicit QGM_BattleArena(QGM_ResourceGameState* state) : m_state(state) {}

    void SetArena(QGM_ELevel level, int variant);  // only Vossa's base has more than one
    void SetArenaPriority();                       // of its package over those of all other arenas
    void ResortArenaResource();                    // so that it is drawn first
    void SetVisible(int visible);
    const char* GetMusic() const;

    void AimLights(const float* direction);  // towards the camera
    void LightFace(int on);                  // for a close-up of a commentator

  private:
    void CreateLights();
    void SetKeyLight(const int* colour);

    QGM_ResourceGameState* m_state;
    QGM_ELevel m_level = QGM_LEVEL_RESIDENTIAL;
    int m_variant = 0;
    QGM_ActorResource* m_ground = nullptr;
    QGM_ActorResource* m_sky = nullptr;
    QGM_LightSource* m_keyLight = nullptr;
    QGM_LightSource* m_fillLight = nullptr;
};

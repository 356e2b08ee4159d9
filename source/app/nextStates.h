// Modes that the game still lacks. Each shows a board that says so and hands back: at a press or after five
// seconds.
#pragma once

#include "states/resourceGameState.h"
#include "states/screens.h"

class QGM_TextureResource;

class QGM_AbsentGameState : public QGM_ResourceGameState {
  public:
    // The mode is a key of the game's texts.
    explicit QGM_AbsentGameState(const char* name, int kind = QGM_STATE_PLAIN, const char* mode = "STR_STORYMODE");

    int Activate() override;
    void Update() override;
    void Draw() override;

  private:
    QGM_TextureResource* m_ground;
};

class QGM_CutScene : public QGM_AbsentGameState {
  public:
    QGM_CutScene(int, int, int, const char* name) : QGM_AbsentGameState(name, QGM_STATE_PLAIN, "STR_CUTSCENES") {}
};

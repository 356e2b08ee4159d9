// Shows all textures that the engine holds, on top of the state that uses them.
#pragma once

#include "states/resourceGameState.h"

struct _TBTexture;
struct _QGM_GuiItem;

class QGM_TextureBrowser : public QGM_ResourceGameState {
  public:
    using QGM_ResourceGameState::QGM_ResourceGameState;

    void Draw() override;
    void Update() override;
    void CreateGUI() override;

    float m_scroll = 0;  // pixels; down the list
    float m_scale = 1;

  private:
    void DrawTexture(_TBTexture* texture, float& x, float& y, float& rowHeight);
    static int GuiCallback_TextureBrowser(_QGM_GuiItem item, void* context);

    float m_scrollSpeed = 0;  // pixels a frame
    bool m_showNames = false;
    bool m_showInfo = false;
};

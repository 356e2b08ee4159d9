// A new story begins: the chosen one's picture grows while the menu goes dark.
#pragma once

#include <memory>

#include "overlays/overlaySet.h"

class QGM_FrontEnd;
class QGM_TextureResource;

class QGM_StoryStart : public QGM_Object {
  public:
    QGM_StoryStart(QGM_FrontEnd* frontEnd, bool halden);  // resets the story that is played
    QGM_StoryStart(const QGM_StoryStart&) = delete;
    ~QGM_StoryStart();

    int Update();  // 0 when the story can open

  private:
    QGM_TextureResource* m_texture;
    std::unique_ptr<QGM_OverlaySet> m_set;
    float m_timer;  // seconds left
};

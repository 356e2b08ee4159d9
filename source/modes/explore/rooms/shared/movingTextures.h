// Pictures that move on what a room is made of: screens, cables, belts, water.
#pragma once

#include <vector>

class QGM_StoryRoom;
class QGM_TextureResource;

struct QGM_MovingTextureRow {
    const char* file;                                    // of the room's package
    bool (*moves)(const QGM_StoryRoom& room) = nullptr;  // NULL: always
    float speed = 1;                                     // of its frames
    float u = 0, v = 0;                                  // or it flows: its own sizes a second
};

class QGM_MovingTextures {
  public:
    QGM_MovingTextures(QGM_StoryRoom* room, const std::vector<QGM_MovingTextureRow>& rows);
    void Update();

  private:
    QGM_StoryRoom* m_room;
    const std::vector<QGM_MovingTextureRow>& m_rows;
    std::vector<QGM_TextureResource*> m_textures;
};

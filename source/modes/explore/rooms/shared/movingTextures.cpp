/*
 * Loads one texture for each row and scrolls it or picks its frame by the room's timer; m_textures
 * and m_rows share their index, so the rows must not change afterwards.
 */
#include "rooms/shared/movingTextures.h"

#include "resources/fileResources.h"
#include "resources/resourceManager.h"
#include "rooms/storyRoom.h"

QGM_MovingTextures::QGM_MovingTextures(QGM_StoryRoom* room, const std::vector<QGM_MovingTextureRow>& rows)
    : m_room(room), m_rows(rows) {
    for (const QGM_MovingTextureRow& row : rows)
        m_textures.push_back(
            g_resourceManager->AddResource(new QGM_TextureResource(room->PackageOfRoom(), row.file)));
}

void QGM_MovingTextures::Update() {
    const float age = m_room->m_timer;
    for (size_t i = 0; i < m_rows.size(); ++i) {
        const QGM_MovingTextureRow& row = m_rows[i];
        if (row.moves && !row.moves(*m_room)) continue;
        // fmod keeps the offset below one whole picture: u 0.25 at age 6 gives 1.5, so 0.5.
        if (row.u != 0 || row.v != 0)
            m_textures[i]->ScrollTexture(std::fmod(row.u * age, 1.0f), std::fmod(row.v * age, 1.0f));
        else
            m_textures[i]->SetFrameByTime(row.speed * age);
    }
}

// Reads a room's script section by section, and what isn't a block as plain records: films play in rooms too. A
// section that doesn't fit is logged with file and line and gives 0; the script is then given up.
#pragma once

#include "core/scriptSection.h"
#include "scene/roomCamera.h"
#include "scene/roomWords.h"

constexpr int kFarthestTile = 64;  // from a room's corner: beyond it nothing has its place

class QGM_RoomScript : public QGM_Parser {
  public:
    // The text must outlive the script; the log calls it by its file's name.
    void Open(std::string_view text, std::string fileName) {
        m_fileName = std::move(fileName);
        Init(g_exploreKeywords, g_exploreEnumerations, text, m_fileName.c_str());
    }

    bool AtEnd() { return GetLookAheadToken() == QGM_TOKEN_EOF; }
    int ReadHeading(int& keyword, std::string& name);

    // The fields of a section whose heading was read. Without a "{" it has none.
    template <class Record, class Fields>
    int ReadBody(const Fields& fields, Record& record) {
        const int hasBody = GetNextToken(QGM_KEYWORD_OPEN);
        if (!hasBody && GetLastToken().empty()) return ReportUnexpected("'{'");
        return !hasBody || ReadSection(*this, fields, record);
    }

  private:
    std::string m_fileName;
};

int ReadTile(QGM_Parser& parser, int (&tile)[3]);

// Takes the values of a field that counts for nothing.
template <int kNumbers>
int SkipNumbers(QGM_Parser& parser) {
    float numbers[kNumbers];
    return ReadScriptValue(parser, numbers);
}
template <int kNumbers, class Record>
int SkipField(QGM_Parser& parser, Record&) {
    return SkipNumbers<kNumbers>(parser);
}

// WAYPOINTS of whatever stands still: the last point is its tile. WAYPOINTS2 has a number more.
int ReadLastTile(QGM_Parser& parser, int (&tile)[3]);
template <class Record>
int ReadPlace(QGM_Parser& parser, Record& record) {
    return ReadLastTile(parser, record.tile);
}
template <class Record>
int ReadPlace2(QGM_Parser& parser, Record& record) {
    return ReadPlace(parser, record) && SkipNumbers<1>(parser);
}

// ---- Records

struct QGM_SceneActor {  // ACTOR
    std::string mesh;
    int tile[3] = {};        // its place is this tile's corner
    float rotation[3] = {};  // radians, about x, then y, then z
    std::string anim;
    int isPlaying = 0;  // the animation; otherwise the mesh stands still
    float animSpeed = 1;
    int animCount = -1;  // 1: once
    int animQueued = 0;
    int receivesLight = 0, hasEnvironmentMap = 0;
    int isShadowMesh = 0;  // shows only the shadows that fall on it
    int exitMarker = 0;    // 0, or how visible it is where the player can't leave yet
};

struct _ExpSound {
    float frequency = 1;
    int pan = 0, volume = 255, loop = 0;
    int tracked = 0;  // comes from where its owner is
    std::string package, sample;
};
int ReadSound(QGM_Parser& parser, _ExpSound& sound);  // what follows package and sample

struct QGM_SceneEffect {  // EFFECT
    std::string effect;
    float position[3] = {}, orientation[4] = {0, 0, 0, 1};
    float onTime = 100000, offTime = 0, startDelay = 0;  // seconds
    float lifetime = 100000;
    int isNeverEnding = 0;
    float size[3] = {-1, -1, -1};  // tiles in which it is a hazard; negative: nowhere
    _ExpSound sound;               // without a sample there is none
};

struct QGM_SceneLight {  // SUN and SHADOWPROJECTOR
    static constexpr float kNotSaid = -1;

    float ambient[3] = {kNotSaid}, sun[3] = {kNotSaid};  // 1 is full light
    float direction[4] = {};                             // towards the light; 0, 0, 0: not said
};

struct QGM_SceneView {  // EXPLORECAMERA
    QGM_CameraSettings camera;
    std::string environmentMap;
    int isFoggy = 0;
    float fog[5] = {};  // near, far, red, green, blue
};

int ReadSceneActor(QGM_RoomScript& script, QGM_SceneActor& actor);
int ReadSceneEffect(QGM_RoomScript& script, QGM_SceneEffect& effect);
int ReadSceneLight(QGM_RoomScript& script, QGM_SceneLight& light);
int ReadSceneView(QGM_RoomScript& script, QGM_SceneView& view);  // what isn't said stays as it is

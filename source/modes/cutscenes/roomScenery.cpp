#include "roomScenery.h"

#include <algorithm>
#include <iterator>

namespace {

struct Block {
    std::string mesh, anim;
    float size[3] = {1, 1, 1};  // tiles
    int tile[3] = {};
    float rotation[3] = {};
    int kind = 0, moveType = 0, exitMarker = 0;
    int isAnimated = 0, hasEnvironmentMap = 0, receivesLight = 0, isShadowMesh = 0;
};

// ---- BLOCK: what it does doesn't count here, only how it stands there.

template <auto kMember>
int Set(QGM_Parser& parser, Block& block) {
    return ReadScriptValue(parser, block.*kMember);
}

int ReadStart(QGM_Parser& parser, Block& block) {  // of its way
    int points;
    return ReadScriptValue(parser, points) && (points < 1 || ReadTile(parser, block.tile));
}

int ReadAnimated(QGM_Parser& parser, Block& block) {
    return ReadScriptValue(parser, block.isAnimated) && ReadScriptValue(parser, block.anim);
}

int ReadAnimQueue(QGM_Parser& parser, Block& block) {
    block.isAnimated = 1;
    return ReadScriptValue(parser, block.anim);
}

constexpr struct {
    int keyword;
    int (*read)(QGM_Parser& parser, Block& block);
} kBlockFields[] = {
    {RoomWord("MESH"), Set<&Block::mesh>},
    {RoomWord("BLOCKSIZE"), Set<&Block::size>},
    {RoomWord("BLOCKTYPE"), Set<&Block::kind>},
    {RoomWord("MOVETYPE"), Set<&Block::moveType>},
    {RoomWord("WAYPOINTS"), ReadStart},
    {RoomWord("WAYPOINTS2"), ReadStart},
    {RoomWord("ANIMATED"), ReadAnimated},
    {RoomWord("ANIMQUEUE"), ReadAnimQueue},
    {RoomWord("ANIMQUEUE2"), ReadAnimQueue},
    {RoomWord("ROTATION"), Set<&Block::rotation>},
    {RoomWord("ENVMAP"), Set<&Block::hasEnvironmentMap>},
    {RoomWord("RECIEVELIGHT"), Set<&Block::receivesLight>},
    {RoomWord("SHADOWMESH"), Set<&Block::isShadowMesh>},
    {RoomWord("EXITMARKER"), Set<&Block::exitMarker>},
};

int ReadBlock(QGM_RoomScript& script, Block& block) {
    if (!OpenSection(script)) return 0;
    while (script.ReadAheadUntilTokenTypeReached(QGM_TOKEN_KEYWORD)) {
        int keyword = 0;
        script.GetNextToken(QGM_TOKEN_KEYWORD, keyword);
        if (keyword == QGM_KEYWORD_CLOSE) return 1;
        for (const auto& field : kBlockFields)
            if (field.keyword == keyword && !field.read(script, block)) return 0;
    }
    return 0;
}

// ---- Sections

_TBVector3 CornerOf(const int (&tile)[3]) {
    return _TBVector3{float(tile[0]), float(tile[1]), float(tile[2])} * kWorldTile;
}

class Reader {
  public:
    Reader(std::string_view text, const std::string& fileName, const std::string& roomMesh,
           bool withoutMovingBlocks)
        : m_roomMesh(roomMesh), m_withoutMovingBlocks(withoutMovingBlocks) {
        m_script.Open(text, fileName);
    }

    QGM_RoomScenery Read() {
        int keyword;
        std::string name;
        while (!m_script.AtEnd() && m_script.ReadHeading(keyword, name))
            if (!ReadSectionOf(keyword)) SkipSection(m_script);
        return std::move(m_scenery);
    }

  private:
    // 0 when something is left of it.
    int ReadSectionOf(int keyword) {
        switch (keyword) {
            case RoomWord("BLOCK"): return AddBlock();
            case RoomWord("ACTOR"): return AddActor();
            case RoomWord("EFFECT"): return ReadSceneEffect(m_script, m_scenery.effects.emplace_back());
            case RoomWord("EXPLORECAMERA"): return AddView();
            case RoomWord("SHADOWPROJECTOR"): return AddShadowLight();
            case RoomWord("SUN"): return AddSun();
            default: return 0;
        }
    }

    // It stands in the middle of its tiles, a hair above the floor.
    int AddBlock() {
        Block block;
        if (!ReadBlock(m_script, block)) return 0;
        const bool isLeftOut = block.kind || block.exitMarker || (m_withoutMovingBlocks && block.moveType);
        if (isLeftOut || TakeRoom(block.mesh, block.tile)) return 1;
        QGM_SceneryPiece piece = {.mesh = block.mesh,
                                  .anim = block.isAnimated ? block.anim : "",
                                  .hasEnvironmentMap = block.hasEnvironmentMap,
                                  .receivesLight = block.receivesLight,
                                  .isShadowMesh = block.isShadowMesh};
        piece.position =
            CornerOf(block.tile) + _TBVector3{block.size[0] / 2, 0.001f, block.size[2] / 2} * kWorldTile;
        std::ranges::copy(block.rotation, piece.rotation);
        return Add(piece);
    }

    int AddActor() {
        QGM_SceneActor actor;
        if (!ReadSceneActor(m_script, actor)) return 0;
        if (actor.exitMarker || TakeRoom(actor.mesh, actor.tile)) return 1;
        QGM_SceneryPiece piece = {.mesh = actor.mesh,
                                  .anim = actor.isPlaying ? actor.anim : "",
                                  .hasEnvironmentMap = actor.hasEnvironmentMap,
                                  .receivesLight = actor.receivesLight,
                                  .isShadowMesh = actor.isShadowMesh};
        piece.position = CornerOf(actor.tile);
        std::ranges::copy(actor.rotation, piece.rotation);
        return Add(piece);
    }

    int Add(const QGM_SceneryPiece& piece) {
        if (!piece.mesh.empty()) m_scenery.pieces.push_back(piece);
        return 1;
    }

    bool TakeRoom(const std::string& mesh, const int (&tile)[3]) {
        if (mesh != m_roomMesh) return false;
        m_scenery.placesRoom = true;
        m_scenery.roomAt = CornerOf(tile);
        return true;
    }

    int AddView() {
        QGM_SceneView view;
        if (!ReadSceneView(m_script, view)) return 0;
        if (!view.environmentMap.empty()) m_scenery.environmentMap = view.environmentMap;
        return 1;
    }

    int AddShadowLight() {
        QGM_SceneLight light;
        if (!ReadSceneLight(m_script, light)) return 0;
        const _TBVector3 direction(light.direction);
        if (bLength(direction) > 0) direction.Store(m_scenery.lighting.shadowDirection);
        return 1;
    }

    int AddSun() {
        QGM_SceneLight light;
        if (!ReadSceneLight(m_script, light)) return 0;
        if (light.ambient[0] != QGM_SceneLight::kNotSaid)
            std::ranges::copy(light.ambient, m_scenery.lighting.ambient);
        if (light.sun[0] != QGM_SceneLight::kNotSaid) std::ranges::copy(light.sun, m_scenery.lighting.sun);
        const _TBVector3 towardsSun(light.direction);
        if (bLength(towardsSun) > 0) towardsSun.Store(m_scenery.lighting.sunDirection);
        return 1;
    }

    QGM_RoomScript m_script;
    const std::string& m_roomMesh;
    const bool m_withoutMovingBlocks;
    QGM_RoomScenery m_scenery;
};

}  // namespace

QGM_RoomScenery ReadRoomScenery(std::string_view text, const std::string& fileName, const std::string& roomMesh,
                                bool withoutMovingBlocks) {
    return Reader(text, fileName, roomMesh, withoutMovingBlocks).Read();
}

/*
 * Reads a room's script and keeps what is needed to show the room in a scene: pieces, effects,
 * light and environment map. Reader goes from heading to heading and hands each known section to a
 * function that adds to one QGM_RoomScenery; what is unknown or can't be read is skipped. Blocks
 * and actors are first read into a Piece, because only a complete section tells whether it is
 * kept. Light and environment map are single values, so a later section overrides an earlier one.
 */
#include "roomScenery.h"

#include <algorithm>
#include <iterator>

namespace {

// The values as they are written. kind, moveType and exitMarker serve only to decide in AddPiece
// whether the piece is left out.
struct Piece {  // BLOCK or ACTOR
    std::string mesh, anim;
    float size[3] = {1, 1, 1};  // tiles
    int tile[3] = {};
    float rotation[3] = {};
    int kind = 0, moveType = 0, exitMarker = 0;
    int isAnimated = 0, hasEnvironmentMap = 0, receivesLight = 0, isShadowMesh = 0;
};

// ---- What it does doesn't count here, only how it stands there.

template <auto kMember>
int Set(QGM_Parser& parser, Piece& piece) {
    return ReadScriptValue(parser, piece.*kMember);
}

// Only the first point is taken, as the place where the piece stands; ReadPiece passes over the
// rest on its way to the next keyword. With no points the tile stays as it was.
int ReadStart(QGM_Parser& parser, Piece& piece) {  // of its way
    int points;
    return ReadScriptValue(parser, points) && (points < 1 || ReadTile(parser, piece.tile));
}

// The name follows the flag even when that is 0, so both are read; AddPiece drops the name then.
int ReadAnimated(QGM_Parser& parser, Piece& piece) {
    return ReadScriptValue(parser, piece.isAnimated) && ReadScriptValue(parser, piece.anim);
}

// A queue has no flag before it, so naming one counts as animated. Only its first animation is
// used.
int ReadAnimQueue(QGM_Parser& parser, Piece& piece) {
    piece.isAnimated = 1;
    return ReadScriptValue(parser, piece.anim);
}

constexpr struct {
    int keyword;
    int (*read)(QGM_Parser& parser, Piece& piece);
} kPieceFields[] = {
    {RoomWord("MESH"), Set<&Piece::mesh>},
    {RoomWord("BLOCKSIZE"), Set<&Piece::size>},
    {RoomWord("BLOCKTYPE"), Set<&Piece::kind>},
    {RoomWord("MOVETYPE"), Set<&Piece::moveType>},
    {RoomWord("WAYPOINTS"), ReadStart},
    {RoomWord("WAYPOINTS2"), ReadStart},
    {RoomWord("ANIMATED"), ReadAnimated},
    {RoomWord("ANIMQUEUE"), ReadAnimQueue},
    {RoomWord("ANIMQUEUE2"), ReadAnimQueue},
    {RoomWord("ROTATION"), Set<&Piece::rotation>},
    {RoomWord("ENVMAP"), Set<&Piece::hasEnvironmentMap>},
    {RoomWord("RECIEVELIGHT"), Set<&Piece::receivesLight>},
    {RoomWord("SHADOWMESH"), Set<&Piece::isShadowMesh>},
    {RoomWord("EXITMARKER"), Set<&Piece::exitMarker>},
};

// Jumping ahead to the next keyword also skips the values of keywords that have no row. Text that
// ends before the closing keyword gives 0, and AddPiece then adds nothing.
int ReadPiece(QGM_RoomScript& script, Piece& piece) {
    if (!OpenSection(script)) return 0;
    while (script.ReadAheadUntilTokenTypeReached(QGM_TOKEN_KEYWORD)) {
        int keyword = 0;
        script.GetNextToken(QGM_TOKEN_KEYWORD, keyword);
        if (keyword == QGM_KEYWORD_CLOSE) return 1;
        for (const auto& field : kPieceFields)
            if (field.keyword == keyword && !field.read(script, piece)) return 0;
    }
    return 0;
}

// ---- Sections

_TBVector3 CornerOf(const int (&tile)[3]) {
    return _TBVector3{float(tile[0]), float(tile[1]), float(tile[2])} * kWorldTile;
}

// Good for one Read, which moves the result out. The mesh name is held by reference, so the
// caller's string must outlive the reader.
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
        // A section that returns 0 may have been left halfway, so the rest of it is skipped before
        // the next heading is read.
        while (!m_script.AtEnd() && m_script.ReadHeading(keyword, name))
            if (!ReadSectionOf(keyword)) SkipSection(m_script);
        return std::move(m_scenery);
    }

  private:
    // 0 when something is left of it.
    int ReadSectionOf(int keyword) {
        switch (keyword) {
            case RoomWord("BLOCK"): return AddPiece(true);
            case RoomWord("ACTOR"): return AddPiece(false);
            case RoomWord("EFFECT"): return ReadSceneEffect(m_script, m_scenery.effects.emplace_back());
            case RoomWord("EXPLORECAMERA"): return AddView();
            case RoomWord("SHADOWPROJECTOR"): return AddShadowLight();
            case RoomWord("SUN"): return AddSun();
            default: return 0;
        }
    }

    // A block stands in the middle of its tiles, a hair above the floor, an actor on its tile's corner.
    int AddPiece(bool isBlock) {
        Piece piece;
        if (!ReadPiece(m_script, piece)) return 0;
        const bool isLeftOut = piece.kind || piece.exitMarker || (m_withoutMovingBlocks && piece.moveType);
        // Returns 1 although nothing is added: the section has been read to its end, and skipping
        // would start in the wrong place.
        if (isLeftOut || piece.mesh.empty()) return 1;
        // The room isn't added as a piece. Only its corner is noted, without the shift to the
        // middle that a block gets.
        if (piece.mesh == m_roomMesh) {
            m_scenery.placesRoom = true;
            m_scenery.roomAt = CornerOf(piece.tile);
            return 1;
        }
        // A block of 2 by 1 by 4 tiles on tile (3, 0, 5) ends up at (4, 0.001, 7), counted in
        // tiles.
        const _TBVector3 middle =
            isBlock ? _TBVector3{piece.size[0] / 2, 0.001f, piece.size[2] / 2} * kWorldTile : _TBVector3();
        QGM_SceneryPiece& added = m_scenery.pieces.emplace_back();
        added = {.mesh = piece.mesh,
                 .anim = piece.isAnimated ? piece.anim : "",
                 .position = CornerOf(piece.tile) + middle,
                 .hasEnvironmentMap = piece.hasEnvironmentMap,
                 .receivesLight = piece.receivesLight,
                 .isShadowMesh = piece.isShadowMesh};
        // An array can't be initialised from another array, so the rotation is copied afterwards.
        std::ranges::copy(piece.rotation, added.rotation);
        return 1;
    }

    int AddView() {
        QGM_SceneView view;
        if (!ReadSceneView(m_script, view)) return 0;
        // A view without a map of its own doesn't wipe out the one from an earlier view.
        if (!view.environmentMap.empty()) m_scenery.environmentMap = view.environmentMap;
        return 1;
    }

    int AddShadowLight() {
        QGM_SceneLight light;
        if (!ReadSceneLight(m_script, light)) return 0;
        const _TBVector3 direction(light.direction);
        // A direction without length points nowhere, so the earlier one is kept.
        if (bLength(direction) > 0) direction.Store(m_scenery.lighting.shadowDirection);
        return 1;
    }

    int AddSun() {
        QGM_SceneLight light;
        if (!ReadSceneLight(m_script, light)) return 0;
        // The first component stands for all three: if it was not said, the colour is left as it
        // is.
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

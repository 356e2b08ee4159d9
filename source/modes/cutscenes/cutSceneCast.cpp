// Who and what plays in a scene, from its script and from those of the rooms in it.
#include <algorithm>

#include "bMaths/matrix.h"
#include "bMaths/quaternion.h"
#include "cutScene.h"
#include "cutSceneActor.h"
#include "effects/fxManager.h"
#include "resources/fileResources.h"
#include "resources/resourceManager.h"
#include "spiderActor.h"

constexpr int kShadowSize = 128;
constexpr char kMascot[] = "wimbo.obe", kMascotFace[] = "marit_anim01.gif";

void QGM_CutScene::RemoveCast() {
    // The skeleton and m_waitedActor hold pointers to the actors, so they let go before the actors
    // are removed.
    m_skeleton->ForgetActors();
    m_waitedActor = nullptr;
    for (QGM_CutSceneActor* actor : m_actors) g_resourceManager->RemoveResource(actor);
    for (const ExtraScript& extra : m_extraScripts) g_resourceManager->RemoveResource(extra.script);
    if (m_face) g_resourceManager->RemoveResource(m_face);
    m_actors.clear();
    m_extraScripts.clear();
    m_roomEffects.clear();
    m_fxManager->StopAllEffects();
    // Null again, or AddFace would take the removed texture for that of the new cast.
    m_face = nullptr;
}

void QGM_CutScene::ParseScript() {
    // So the script can be parsed again without doubling the cast.
    RemoveCast();
    for (const QGM_CutSceneSection& section : ReadCutSceneScript(m_script->m_text, m_script->m_name.c_str())) {
        switch (section.keyword) {
            case CutsceneWord("CHARACTER"):
            case CutsceneWord("ROBOT"): AddPlayer(section); break;
            // Not replaceable, unlike the lighting that ParseExtraScripts adds from the rooms.
            case CutsceneWord("LIGHTING"): AddLighting({section.lighting, section.group}); break;
            default: AddScenery(section);
        }
    }
}

NameCRC QGM_CutScene::PackageOf(const QGM_CutSceneSection& section) {
    // No package means the scene's own one, which isn't added to m_castPackages. A package named
    // by two sections is listed twice.
    if (section.package.empty()) return PackageCRC(m_package);
    m_castPackages.push_back(section.package);
    return PackageCRC(section.package);
}

// ---- People and robots

void QGM_CutScene::AddPlayer(const QGM_CutSceneSection& section) {
    const NameCRC package = PackageOf(section);
    auto* actor = g_resourceManager->AddResource(
        new QGM_CutSceneActor(package, section.mesh.c_str(), section.defaultAnim.c_str(),
                              section.initialAnim.c_str(), m_skeleton, section.node, QGM_CUTSCENE_ACTOR));
    actor->m_headNode = bkStringCRC(section.headNode.c_str());
    actor->m_focusNode = bkStringCRC(section.focusNode.c_str());
    actor->m_group = section.group;
    actor->m_shadowKind = section.shadowKind;
    actor->m_shadowWidth = section.shadowWidth;
    actor->m_shadowLength = section.shadowLength;
    actor->m_shadowLightDistance = section.shadowOffset;
    actor->m_shadowViewAngle = section.shadowFov;
    if (section.shadowKind == QGM_SHADOW_COMPLEX) actor->SetupShadow(kShadowSize, kShadowSize);
    if (!section.visible) HideActor(actor);
    m_actors.push_back(actor);
    PutOnNode(actor);

    const bool isMascot = section.packageId == QGM_CHAR_WIMBO || section.packageId == QGM_CHAR_WIMBONIGHT;
    if (section.keyword == CutsceneWord("ROBOT") || isMascot) actor->m_flags |= QGM_ACTOR_ENVIRONMENT;
    // The face hangs on the mesh's name, the flag above on the package's id or the keyword:
    // another mesh from the mascot's package gets no face.
    if (section.mesh == kMascot) {
        actor->m_flags |= QGM_ACTOR_EVENTS;
        AddFace(package);
    }
}

void QGM_CutScene::PutOnNode(QGM_CutSceneActor* actor) {
    // A node without a place leaves the actor where he is and unregistered with the skeleton, so
    // that looks at this node aren't led to him.
    if (!m_skeleton->GetSpiderNodeInfo(actor->m_node, actor->m_position, actor->m_orientation)) return;
    std::ranges::copy(actor->m_position, actor->m_nextPosition);
    m_skeleton->SetActorToNode(actor->m_node, actor);
}

void QGM_CutScene::AddFace(NameCRC package) {
    // One face serves the scene: a second mascot shares the texture of the first, even if its
    // package differs.
    if (m_face) return;
    m_face = g_resourceManager->AddResource(new QGM_TextureResource(package, kMascotFace));
    m_face->SetFrame(0);
}

// ---- Scenery

void QGM_CutScene::AddScenery(const QGM_CutSceneSection& section) {
    const NameCRC package = PackageOf(section);
    auto* actor = g_resourceManager->AddResource(new QGM_CutSceneActor(
        package, section.mesh.c_str(), section.defaultAnim.c_str(), nullptr, m_skeleton, -1, QGM_CUTSCENE_SCENERY));
    actor->m_group = section.group;
    if (!section.visible) HideActor(actor);
    m_actors.push_back(actor);

    const int script = section.scriptType;
    if (section.keyword != CutsceneWord("ROOM") || script == QGM_SCENERY_NONE) return;
    // Relies on the order of the enum: the kinds for a completed room come last, from
    // QGM_SCENERY_COMPLETE on.
    const bool isComplete = script >= QGM_SCENERY_COMPLETE;
    m_extraScripts.push_back(
        {.script = g_resourceManager->AddResource(
             new QGM_ScriptResource(package, isComplete ? "completed.cbs" : "script.cbs")),
         .room = actor,
         .package = section.package,
         .withoutMovingBlocks = script == QGM_SCENERY_NORMAL_NOBLOCKS || script == QGM_SCENERY_COMPLETE_NOBLOCKS});
}

// Needs the extra scripts loaded, and passes over those that aren't. The pieces are collected
// first and shifted at the end, because the place of the room may be told by a later script. If
// several tell it, the last one counts, for the pieces of the others too. With the room at (100,
// 0, 50) a piece at (130, 0, 70) comes to (30, 0, 20).
void QGM_CutScene::ParseExtraScripts() {
    std::vector<QGM_CutSceneActor*> pieces;
    _TBVector3 roomAt;
    for (const ExtraScript& extra : m_extraScripts) {
        if (!extra.script->m_loaded) continue;
        const int group = extra.room->m_group;
        const QGM_RoomScenery scenery = ReadRoomScenery(extra.script->m_text, extra.script->m_name,
                                                        extra.room->m_name, extra.withoutMovingBlocks);
        for (const QGM_SceneryPiece& piece : scenery.pieces) pieces.push_back(AddPiece(piece, extra.room));
        for (const QGM_SceneEffect& effect : scenery.effects) m_roomEffects.push_back({group, effect});
        // Comes after the room's effects are in the list. Those of a hidden room aren't started
        // yet.
        if (extra.room->m_flags & QGM_ACTOR_DRAWN) StartRoomEffects(group);
        AddLighting({scenery.lighting, group, true});
        if (scenery.placesRoom) roomAt = scenery.roomAt;
        // A room from the scene's own package has no package name here and sets no map.
        if (!scenery.environmentMap.empty() && !extra.package.empty())
            SetEnvironmentMap(extra.package.c_str(), ("textures\\" + scenery.environmentMap).c_str());
    }
    // The rooms themselves stand at the origin.
    for (QGM_CutSceneActor* piece : pieces) {
        (_TBVector3(piece->m_position) - roomAt).Store(piece->m_position);
        std::ranges::copy(piece->m_position, piece->m_nextPosition);
    }
}

QGM_CutSceneActor* QGM_CutScene::AddPiece(const QGM_SceneryPiece& piece, const QGM_CutSceneActor* room) {
    auto* actor = g_resourceManager->AddResource(new QGM_CutSceneActor(
        room->m_packageCRC, piece.mesh.c_str(), piece.anim.c_str(), nullptr, m_skeleton, -1, QGM_CUTSCENE_ACTOR));
    // Replaces the flags the constructor gave, so a piece has no root motion, and is lit only if
    // its script wants it.
    actor->m_flags = QGM_ACTOR_ANIMATED | QGM_ACTOR_UPDATED | QGM_ACTOR_FOGGED;
    // A shadow mesh isn't drawn itself; LayShadows looks for its flag to decide where shadows
    // fall.
    actor->m_flags |= piece.isShadowMesh ? QGM_ACTOR_RECEIVESHADOW : QGM_ACTOR_DRAWN;
    if (piece.hasEnvironmentMap) actor->m_flags |= QGM_ACTOR_ENVIRONMENT;
    if (piece.receivesLight) actor->m_flags |= QGM_ACTOR_LIT;
    actor->m_isShadowMesh = piece.isShadowMesh;
    actor->m_group = room->m_group;
    // m_nextPosition isn't set here, since ParseExtraScripts still shifts the piece and copies the
    // position then.
    piece.position.Store(actor->m_position);
    float rotation[4][4];
    bmMatXYZRotation(rotation, piece.rotation[0], piece.rotation[1], piece.rotation[2]);
    bmMatrixToQuat(actor->m_orientation, rotation);
    // A piece shares its room's group and has to start hidden like it.
    if (!(room->m_flags & QGM_ACTOR_DRAWN)) HideActor(actor);
    m_actors.push_back(actor);
    return actor;
}

/*
 * Brings a model into the game, moves it, draws it and answers where its nodes are. Load makes the
 * instance, and AfterLoaded finds its nodes and picks up the animation that Unload has saved. In
 * between, Update advances the pose, Prepare or PlaceNodes turns it into matrices, and Draw and
 * then DrawAlpha put it on the screen. m_nodesPlaced and m_prepareTime spare work that has been
 * done for the pose already. Node pointers live only as long as the instance, while position,
 * flags and names last across reloads.
 */
#include "resources/actorResource.h"

#include <algorithm>
#include <cmath>

#include "bActor/animUpdate.h"
#include "bDisplay/renderState.h"
#include "bMaths/quaternion.h"
#include "core/colour.h"
#include "core/displaySettings.h"
#include "core/frameInfo.h"
#include "core/renderStates.h"
#include "effects/fxManager.h"
#include "resources/fileResources.h"
#include "sound/speechManager.h"
#include "states/resourceGameState.h"

constexpr int kAnimQueueLength = 2;
constexpr int kCollisionDepth = 5;  // levels of nodes below the root
constexpr int kOpaque = 256;        // global alpha
constexpr int kDrawIfVisible = BPREP_IFVISIBLE | BPREP_TESTNOW;
constexpr float kWobbleSize = 0.05f;
constexpr int kShadowColourBits = 16;

QGM_ActorResource::QGM_ActorResource(NameCRC package, const char* file, const char* defaultAnim, uint32_t flags,
                                     const char* animSource)
    : QGM_Resource(package, file, QGM_RESOURCE_ACTOR),
      m_flags(flags),
      m_animSource(bkStringCRC(animSource ? animSource : "")),
      m_defaultAnim(bkStringCRC(defaultAnim ? defaultAnim : "")) {
    // "robot.obe" gives "robotface01.bmp". A name without a dot sets no face texture.
    const size_t dot = m_name.find('.');
    if (dot != m_name.npos) m_faceTexture = bkStringCRC((m_name.substr(0, dot) + "face01.bmp").c_str());
}

QGM_ActorResource::~QGM_ActorResource() {
    QGM_FxManager::ForgetActor(this);
    // It has to happen here, as the base destructor could no longer reach this class's Unload.
    if (m_loaded) QGM_ActorResource::Unload();
    // Unload does this too, but it is skipped for an actor that isn't loaded. Children that are
    // left after this belong to the game, so they are only let go.
    RemoveAttachments(QGM_ACTOR_TEMPORARY | QGM_ACTOR_PERMANENT);
    while (!m_attached.empty()) m_attached.back()->DetachMe();
    DetachMe();
    // Other actors' looks hold plain pointers to this one, which would dangle.
    StopLooksAtMe();
    if (g_speechManager) g_speechManager->ForgetActor(this);
}

// ---- Coming and going

int QGM_ActorResource::Load(_TBPackageIndex* package) {
    auto* actor = Find<_TBActor>(BRES_ACTOR, m_nameCRC, package);
    // One animation plays and one can wait behind it. An actor without the animated flag gets no
    // queue.
    const int queueLength = m_flags & QGM_ACTOR_ANIMATED ? kAnimQueueLength : 0;
    if (!actor || !bInitActorInstance(&m_instance, actor, queueLength)) return 0;
    m_animPackage = package->packageId;
    ++m_loads;
    if (m_animSource != NameCRC{}) {
        // Of any package: the engine gives the instance its own animations back when the source goes.
        _TBResourceInfo* source =
            bkFindResourceByCRC(BRES_ACTOR, m_animSource, package->packageId, kDefaultResourceGroup, 0);
        // A source that isn't found is no failure: the model then keeps its own animations.
        if (source) {
            baRetargetActorAnimation(static_cast<_TBActor*>(source), &m_instance);
            m_animPackage = source->packageId;
        }
    }
    return 1;
}

void QGM_ActorResource::AfterLoaded() {
    PlaceInstance();
    // m_loaded has to be set by now, since FindNode gives nothing without it. The root node is
    // needed before the animations, which are queued on it.
    m_rootNode = FindNode("root");
    if (!m_rootNode) m_rootNode = m_instance.rootNodeInstance;
    ResetCameraNode();
    if (_TBActorNodeInstance* carried = FindNode("carried")) carried->flags |= BNODE_APART;
    if (!ResumeAnim()) PlayDefaultAnim(0, 0);
    Update();
}

// m_updates is above 0 only while Update runs baUpdateNodes. A null package asks about any;
// otherwise both the model's package and that of borrowed animations count. Outside an update the
// answer comes before the instance is touched, which may be gone.
bool QGM_ActorResource::IsPlaying(const _TBPackageIndex* package) const {
    if (!m_updates || !package) return m_updates;
    return bIsSamePackage(package->packageId, m_animPackage) ||
           bIsSamePackage(package->packageId, m_instance.actor->packageId);
}

void QGM_ActorResource::Unload() {
    const _TBAnimQueueEntry* playing = PlayingEntry();
    // If another name is playing, the saved animation still waits behind it, and -1 lets it start
    // as PlayAnim would. With nothing playing, the root node's time keeps the last pose. All this
    // is read before the instance is freed.
    const bool waits = playing && playing->segment1->name != m_savedAnim.name;
    m_savedAnim.frame = waits ? -1 : playing ? playing->time1 : m_rootNode->time;
    m_savedAnim.resumes = playing != nullptr;
    RemoveAttachments(QGM_ACTOR_TEMPORARY | QGM_ACTOR_PERMANENT);
    // The nodes go with the instance. The children keep the node's name, so that Draw can have it
    // looked up again.
    for (QGM_ActorResource* child : m_attached) child->m_parentNode = nullptr;
    baFreeActorInstance(&m_instance);
    m_rootNode = m_cameraNode = nullptr;
    m_collisionNodes.clear();
    ResetAnimMarkers();
    QGM_Resource::Unload();
}

// ---- Every frame

void QGM_ActorResource::PlaceInstance() {
    std::ranges::copy(m_position, m_instance.position);
    std::ranges::copy(m_scale, m_instance.scale);
    std::ranges::copy(m_orientation, m_instance.orientation);
}

int QGM_ActorResource::Update() {
    // What root motion added in the last update takes effect now, so m_position stays put until
    // the next one.
    std::ranges::copy(m_nextPosition, m_position);
    std::copy_n(bIdentityVector, 4, m_motion);
    if (!m_loaded) return 1;
    // The pose is about to change, so matrices built for the old one no longer hold.
    m_nodesPlaced = false;
    if (m_flags & QGM_ACTOR_ANIMATED && m_flags & QGM_ACTOR_UPDATED) {
        ++m_updates;
        // The step counts in sixtieths of a second: a frame time of 1/30 at speed 1 gives 2.
        baUpdateNodes(&m_instance, m_instance.rootNodeInstance, g_frame.m_gameFrameTime * 60 * m_animSpeed,
                      m_motion);
        --m_updates;
        if (m_flags & QGM_ACTOR_ROOTMOTION)
            for (int i = 0; i < 3; ++i) m_nextPosition[i] = m_position[i] + m_motion[i];
        // Nodes turn only if Prepare has run since the last update, which spares the work for
        // actors that nobody shows. Without an owner the time is 0, and they don't turn.
        if (m_prepareTime > 0) UpdateAllLookingNodes();
    }
    // -1 lies before any timer from 0 up, so the next Prepare goes through even when the owner's
    // timer stands still.
    m_prepareTime = -1;
    if (m_flags & QGM_ACTOR_COLLISIONNODES) UpdateCollisionNodes();
    return 1;
}

void QGM_ActorResource::UpdateCollisionNodes() {
    m_collisionNodes.clear();
    PlaceNodes();
    // A lambda can't name itself, so it is handed in as self. Depth 5 takes in the root's own
    // level and five levels below it.
    const auto add = [this](const auto& self, _TBActorNodeInstance* first, int depth) -> void {
        bForEachSibling(first, [&](const _TBActorNodeInstance* node) {
            baGetNodesWorldPosition(&m_instance, node, m_collisionNodes.emplace_back().data(), nullptr);
            if (depth > 0) self(self, node->firstChild, depth - 1);
        });
    };
    add(add, m_rootNode, kCollisionDepth);
}

int QGM_ActorResource::Prepare() {
    if (!m_loaded) return 0;
    const float now = m_owner ? m_owner->m_timer : 0;
    // Once for each time on the owner's timer. Without an owner each call prepares afresh.
    if (m_owner && now <= m_prepareTime) return 0;
    m_prepareTime = now;
    baPrepActorInstance(&m_instance, BPREP_NODES);
    m_nodesPlaced = true;
    // The shaking is added to matrices that have just been built; on used ones it would pile up.
    if (m_wobble) Wobble();
    return 1;
}

// For those who ask where they are before it is drawn.
void QGM_ActorResource::PlaceNodes() {
    if (m_nodesPlaced) return;
    m_nodesPlaced = true;
    PlaceInstance();
    baPrepActorInstance(&m_instance, BPREP_NODES);
    if (!IsAttachmentSetUp()) return;
    // The parent goes first, however long the chain, because the child's place is worked out from
    // the parent's matrices.
    m_parent->PlaceNodes();
    PlaceOnParent();
}

void QGM_ActorResource::Wobble() {
    constexpr float kPaces[9] = {0.7f, 0.6f, 0.4f, 0.7f, 1.1f, 0.7f, 1.2f, 1.3f, 1.7f};
    const auto shake = [&](float& element, int pace, int phase) {
        element += kWobbleSize * std::sin(g_frame.m_totalTime * phase * kPaces[pace]);
    };
    // The palette has rows and columns the other way round. The bone's number multiplies the time,
    // so bone 0 keeps still, as sin(0) is 0, and higher ones shake faster.
    if (m_instance.actor->flags & BACTOR_SOFTSKIN) {
        for (int bone = 0; bone < m_instance.actor->paletteEntries; ++bone)
            for (int i = 0; i < 9; ++i) shake(m_instance.matrixPalette[bone][i % 3][i / 3], i, bone);
    } else {
        for (_TBActorNodeInstance& node : bNodesOf(&m_instance))
            for (int i = 0; i < 9; ++i) shake(node.world[i / 3][i % 3], i, 1);
    }
}

// ---- Drawing

static void DrawSolid(_TBActorInstance* instance) {
    bdSetRenderState(BRENDERSTATE_CULL, BCULL_BACK);
    baDrawActorInstance(instance, 1, kDrawIfVisible);
    // Culling stays off afterwards, also for what is drawn next.
    bdSetRenderState(BRENDERSTATE_CULL, BCULL_NONE);
    baDrawActorInstance(instance, 2, kDrawIfVisible);
}

static void DrawTranslucent(_TBActorInstance* instance) { baDrawActorInstance(instance, 4, kDrawIfVisible); }

int QGM_ActorResource::Draw() {
    if (!m_loaded) return 0;
    // Comes before the placing, so that the callback can still move the actor for this drawing.
    if (m_preDraw) m_preDraw(m_preDrawContext, this);
    if (m_flags & QGM_ACTOR_ATTACHED) {
        // The parent draws it. Only the node is looked up here, in case the parent's model wasn't
        // there when the two were joined.
        if (!IsAttachmentSetUp()) SetupAttachment();
        return 0;
    }
    PlaceInstance();
    // A shadow needs the matrices even when the actor itself isn't drawn.
    if (m_flags & (QGM_ACTOR_DRAWN | QGM_ACTOR_SHADOW | QGM_ACTOR_RECEIVESHADOW)) Prepare();
    if (!(m_flags & QGM_ACTOR_DRAWN)) return 1;
    // DrawAlpha draws a faded actor whole, its solid parts included.
    if (m_faded) return 1;
    EnableRenderModes(1);
    DrawSolid(&m_instance);
    EnableRenderModes(0);
    DrawAttached();
    return 1;
}

int QGM_ActorResource::DrawAlpha() {
    if (!m_loaded || m_flags & QGM_ACTOR_ATTACHED) return 0;
    if (!(m_flags & QGM_ACTOR_DRAWN)) return 1;
    const QGM_RenderStates states = {{BRENDERSTATE_CULL, BCULL_NONE},
                                     {BRENDERSTATE_BLENDING, 1},
                                     {BRENDERSTATE_DEPTHWRITE, 0},
                                     {BRENDERSTATE_BLENDMODE, BBLEND_ALPHA}};
    if (!m_faded)
        ForEachDrawn(DrawTranslucent);
    else if (m_alpha > 0)
        DrawFaded();
    return 1;
}

template <class Action>
void QGM_ActorResource::ForEachDrawn(Action action) {
    action(&m_instance);
    for (QGM_ActorResource* child : m_attached)
        if (child->IsDrawnByParent()) action(&child->m_instance);
}

// Depth first: only the nearest surfaces are to show through.
void QGM_ActorResource::DrawFaded() {
    // For a faded actor Draw has returned before it came to placing the attachments.
    PlaceAttached();
    baSetGlobalAlpha(m_alpha);
    {
        const QGM_RenderStates states = {{BRENDERSTATE_DEPTHWRITE, 1}, {BRENDERSTATE_WRITEMASK, BWRITE_NONE}};
        ForEachDrawn(DrawSolid);
    }
    // The first pass has left the depths of these same surfaces behind, so equal ones have to
    // pass.
    const QGM_RenderStates states = {{BRENDERSTATE_DEPTHCOMPARE, BDEPTH_LEQUAL}};
    ForEachDrawn(DrawSolid);
    ForEachDrawn(DrawTranslucent);
    // The alpha holds for all drawing, so whatever came next would be faded too.
    baSetGlobalAlpha(kOpaque);
}

// Each call starts from the plain modes, so 0 takes off what 1 has put on. An outline rules out
// the environment map, because both use slot 1.
void QGM_ActorResource::EnableRenderModes(int on) {
    baSetActorRenderMode(&m_instance, 0, BRENDERMODE_PLAIN, nullptr);
    baSetActorRenderMode(&m_instance, 1, BRENDERMODE_NONE, nullptr);
    if (!on) return;
    if (m_flags & QGM_ACTOR_OUTLINED) {
        baSetActorRenderMode(&m_instance, 1, BRENDERMODE_OUTLINE, &m_outline);
        return;
    }
    const _TBActor& actor = *m_instance.actor;
    const QGM_TextureResource* map = m_owner ? m_owner->m_environmentMap : nullptr;
    if (!(m_flags & QGM_ACTOR_ENVIRONMENT) || !map || !map->m_texture) return;
    if (actor.flags & BACTOR_SOFTSKIN && !(actor.skin.flags & BSKIN_ENVIRONMENT)) return;
    // Afresh for each drawing: merging it into the first pass changes it.
    m_environment = {
        .texture = map->m_texture, .blend = BBLEND_ADD, .amount = 64, .flags = BENVIRONMENT_TEXTUREALPHA};
    baSetActorRenderMode(&m_instance, 1, BRENDERMODE_ENVIRONMENT, &m_environment);
    baOptimiseActorRenderModes(&m_instance);
}

void QGM_ActorResource::SetupShadow(int width, int height) {
    m_flags |= QGM_ACTOR_SHADOW;
    m_shadowProjector = std::make_unique<CBShadowProjector>(BPROJECTOR_LOOKAT, width, height, 0, kShadowColourBits);
}

void QGM_ActorResource::DeleteShadow() {
    m_flags &= ~QGM_ACTOR_SHADOW;
    m_shadowProjector.reset();
}

// Sets only how the outline looks. It shows once the actor has QGM_ACTOR_OUTLINED.
void QGM_ActorResource::SetupOutlineRender(float width, float red, float green, float blue, float alpha) {
    const auto [r, g, b, a] = MakeColour(red, green, blue, alpha);
    m_outline = {width, r, g, b, a};
}

void QGM_ActorResource::RegisterPreDrawCallback(int (*callback)(void* context, void* actor), void* context) {
    m_preDraw = callback;
    m_preDrawContext = context;
}

// ---- Nodes

_TBActorNodeInstance* QGM_ActorResource::FindNode(const char* name) { return FindNode(bkStringCRC(name)); }
_TBActorNodeInstance* QGM_ActorResource::FindNode(NameCRC name) {
    return m_loaded ? baFindNodeByCRC(m_instance.rootNodeInstance, name) : nullptr;
}

int QGM_ActorResource::GetNodePosition(const _TBActorNodeInstance* node, float* out, const float* local) {
    if (!m_loaded || !node) return 0;
    PlaceNodes();
    baGetNodesWorldPosition(&m_instance, node, out, local);
    return 1;
}

int QGM_ActorResource::GetNodeMatrix(const _TBActorNodeInstance* node, float (*out)[4]) {
    if (!m_loaded || !node) return 0;
    PlaceNodes();
    bmMatMultiply(out, m_instance.world, node->world);
    return 1;
}

int QGM_ActorResource::GetCameraNodeInfo(float* position, float* quaternion) {
    if (!m_loaded || !m_cameraNode) return 0;
    PlaceInstance();
    Prepare();
    float matrix[4][4], view[4][4];
    bmMatMultiply(matrix, m_instance.world, m_cameraNode->world);
    std::ranges::copy(matrix[3], position);
    for (float* row : {matrix[0], matrix[1], matrix[2]}) bmVectorNorm(row, row);  // the scale is the field of view
    // The transpose of a pure rotation is its inverse, which turns the camera's pose into a view.
    // This works only because the scale has been taken out above.
    bmMatTranspose(view, matrix);
    bmMatrixToQuat(quaternion, view);
    // Asking for the camera also changes the display's field of view. A scale of 0.5 gives half of
    // kGameFovX.
    g_displaySettings.SetFov(m_cameraNode->scale[0] * kGameFovX);
    return 1;
}

int QGM_ActorResource::ResetCameraNode() {
    m_cameraNode = FindNode("camera");
    if (!m_cameraNode) return 0;
    m_cameraNode->flags |= BNODE_APART;
    return 1;
}

void QGM_ActorResource::YRotateToFace(const float* point) {
    bmQuatYRotation(m_orientation, std::atan2(point[0] - m_nextPosition[0], m_nextPosition[2] - point[2]));
}

void QGM_ActorResource::YRotateToFace(const QGM_ActorResource* other) {
    const float* const to = other->m_nextPosition;
    bmQuatYRotation(m_orientation, std::atan2(to[0] - m_nextPosition[0], to[2] - m_nextPosition[2]));
}

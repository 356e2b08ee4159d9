/*
 * Checks placed actors by their matrices, by the pixels they leave and by what survives when
 * others are deleted. A test places an actor, changes its nodes or instance and then prepares or
 * draws it, since matrices and picture follow only then. Further tests cover hiding, translucency,
 * textures, borrowed animation and failed allocation. The instance, actor and package are released
 * by the fixtures.
 */
#include "actorTest.h"
#include "bDisplay/texture.h"
#include "near.h"
#include "pictures/textures.h"

using ActorInstances = InstanceTest;

constexpr Rgb kRed = {200, 0, 0}, kGreen = {0, 200, 0}, kBlack = {};

TEST_F(ActorInstances, ScaleMovesChildrenButShapesOnlyItsNode) {
    ASSERT_TRUE(Place(
        {.nodes = {
             {.name = "root"},
             {.name = "motion", .parent = 0},
             {.name = "hip", .parent = 1},
             {.name = "hand", .parent = 0, .palette = 0, .bind = {{{1}, {0, 1}, {0, 0, 1}, {-2, 0, -6, 1}}}}}}));
    _TBActorNodeInstance *root = Node("root"), *motion = Node("motion"), *hip = Node("hip"), *hand = Node("hand");
    EXPECT_EQ(m_instance->motionNode, motion);
    // Root's scale doubles the offsets of its children but not their own size: the hand's 1 and 3
    // become 2 and 6, and the rest of its matrix stays the identity.
    for (float& scale : root->scale) scale = 2;
    hand->translation[0] = 1;
    hand->additional[3][2] = 3;
    motion->translation[0] = 50;
    hip->translation[1] = 4;
    m_instance->position[0] = 100;
    m_instance->scale[1] = 3;
    // The world matrices come from this call, so the changes have to be made before it.
    baPrepActorInstance(m_instance, BPREP_NODES);

    EXPECT_TRUE(Near(hand->world[0], {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 2, 0, 6, 1}));
    EXPECT_TRUE(Near(hip->world[3], {0, 4, 0, 1})) << "children of the motion node stay with the instance";

    // The bone stands where it was bound, so its skin stays as it is.
    EXPECT_TRUE(Near(m_instance->matrixPalette[0][0], {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0}));

    float point[4];
    baGetNodesWorldPosition(m_instance, hip, point, nullptr);
    // The instance triples the hip's height of 4 and adds 100 in x.
    EXPECT_TRUE(Near(point, {100, 12, 0, 1}));
    baGetPositionInNodeSpace(m_instance, hand, point);
    // Seen from the hand at {2, 0, 6}, with the instance's place and scale undone, the hip at {0,
    // 4, 0} is at {-2, 4, -6}.
    EXPECT_TRUE(Near(point, {-2, 4, -6, 1}));
}

TEST_F(ActorInstances, HiddenNodesHideOnlyThemselves) {
    // The core lies inside the body and shows only once the body is gone.
    ASSERT_TRUE(Place({.nodes = {{.name = "body", .batches = {ActorBox(2, 2, 1, kRed)}},
                                 {.name = "core", .parent = 0, .batches = {ActorBox(1, 1, 0.5f, kGreen)}}}}));
    Draw();
    EXPECT_GT(Pixel(kMiddleX, kMiddleY).r, 80);
    baHideNode(Node("body"), 0);
    Draw();
    EXPECT_GT(Pixel(kMiddleX, kMiddleY).g, 80);
    // With 1 the children are hidden too, with 0 only the node itself.
    baHideNode(Node("body"), 1);
    Draw();
    EXPECT_TRUE(Near(Pixel(kMiddleX, kMiddleY), kBlack));
    // No node means the whole actor: the hidden flag is cleared from body and core alike.
    baSetActorNodeFlags(m_instance, nullptr, 0, BNODE_HIDDEN, 1);
    bDeleteMesh(&m_instance->actor->nodes[0]);
    Draw();
    EXPECT_GT(Pixel(kMiddleX, kMiddleY).g, 80) << "a mesh without vertices draws nothing";

    m_instance->position[2] = -200;
    EXPECT_FALSE(Draw()) << "behind the viewer";
    m_instance->position[2] = 0;
    EXPECT_TRUE(Draw());
}

TEST_F(ActorInstances, TranslucentBatchesAreDrawnLastAndLeaveNoTrace) {
    ActorBatch glass = ActorBox(2, 2, 1.5f, kGreen);
    for (_TBPrimVertex& vertex : glass.prims[0].vertices) vertex.a = 64;
    glass.pass = 4;
    // The glass is listed first but has to be blended over the solid box, so the order of drawing
    // must come from the passes.
    ASSERT_TRUE(Place({.nodes = {{.name = "body", .batches = {glass, ActorBox(1, 1, 1, kRed)}}}}));
    bdSetRenderState(BRENDERSTATE_CULL, BCULL_BACK);
    // Only the first pass, which leaves out the glass and gives the colour to compare with.
    Draw(1);
    const Rgb alone = Pixel(kMiddleX, kMiddleY);
    Draw();
    const Rgb behindGlass = Pixel(kMiddleX, kMiddleY);
    // Alpha 64 of 128 covers half, so half of the red remains.
    EXPECT_NEAR(behindGlass.r, alone.r / 2, 3) << "an alpha of 128 is solid";
    EXPECT_GT(behindGlass.g, 10);
    // Whichever way depth writing was set, drawing must hand it back like that.
    for (const uint32_t depthWrite : {0, 1}) {
        bdSetRenderState(BRENDERSTATE_DEPTHWRITE, depthWrite);
        Draw();
        EXPECT_EQ(bdGetRenderState(BRENDERSTATE_DEPTHWRITE), depthWrite);
    }

    // Here 256 is solid, unlike the 128 of vertices, so 128 halves the colour. It goes back to 256
    // below.
    baSetGlobalAlpha(128);
    Draw(1);
    EXPECT_NEAR(Pixel(kMiddleX, kMiddleY).r, alone.r / 2, 3);
    baSetGlobalAlpha(256);
    Draw(1);
    EXPECT_TRUE(Near(Pixel(kMiddleX, kMiddleY), alone));
}

// A square that faces the viewer and shows its texture twice across, once for each way of wrapping.
static ActorBatch Poster(int flags, float y) {
    ActorPrim square = {BPRIMKIND_QUADS, flags};
    for (int i = 0; i < 4; ++i) {
        const float right = float(i >> 1), down = float(i & 1);
        // The texture runs from 0 to 2 across and from 0 to 1 down. A vertex colour of 128 leaves
        // the texture's colour as it is.
        square.vertices.push_back({right * 4 - 2, y - down * 2, 0, 0, 0, -1, 128, 128, 128, 128, right * 2, down});
    }
    return {.texture = "poster", .prims = {square}};
}

static std::vector<uint8_t> HalfPicture(const std::string& colour, const std::string& blend = "blend=255") {
    // The box fills the left half only; the right half stays without colour.
    return MakeTexture(
               {{}, {"rgba8", "32x32", blend, "box:" + colour + ":flat:corner=0:size=1:w=0.5:h=1:x=-0.5:y=0"}})
        .bytes;
}

TEST_F(ActorInstances, ABlendModeIsThatOfItsTextureAlone) {
    ActorBatch shade = Poster(0, 2), glass = Poster(0, 0);
    // Both squares share a node and a pass, so a mode left over from the upper one would show in
    // the lower one.
    shade.texture = "shade";
    shade.pass = glass.pass = 4;
    ASSERT_TRUE(
        Place({.nodes = {{.name = "window", .batches = {shade, glass}}}},
              {{"shade", "TEXR", HalfPicture("ff0000", "blend=3")}, {"poster", "TEXR", HalfPicture("ff0000")}}));
    Draw();
    EXPECT_TRUE(Near(Pixel(kMiddleX - 60, kMiddleY - 20), kBlack)) << "takes its colour away";
    EXPECT_TRUE(Near(Pixel(kMiddleX - 60, kMiddleY + 20), {255, 0, 0}));
}

TEST_F(ActorInstances, TexturesComeFromTheirOwnPackageAndMayGoFirst) {
    // The same name with another colour: green on the wall would betray the wrong package.
    Put("other.gcp", WritePackage(4, {{"poster", "TEXR", HalfPicture("00ff00")}}));
    ASSERT_TRUE(Place({.nodes = {{.name = "wall", .batches = {Poster(0, 2), Poster(1, 0)}}}},
                      {{"poster", "TEXR", HalfPicture("ff0000")}}));
    Draw();
    // Just right of the middle the second copy begins. Repeating shows its coloured left half,
    // clamping the empty right edge of the first.
    const int right = kMiddleX + 12, above = kMiddleY - 20, below = kMiddleY + 20;
    EXPECT_TRUE(Near(Pixel(kMiddleX - 60, above), {255, 0, 0}));
    EXPECT_TRUE(Near(Pixel(right, above), kBlack)) << "clamped";
    EXPECT_TRUE(Near(Pixel(right, below), {255, 0, 0})) << "repeated";

    // Only textures are deleted, so the actor stays and has to be drawn without them.
    bDeletePackageResources(m_package->packageId, 1u << BRES_TEXTURE);
    Draw();
    EXPECT_TRUE(Near(Pixel(right, above), {128, 128, 128})) << "only the vertices' colour is left";
}

TEST_F(ActorInstances, AnotherActorsAnimationMayHaveFewerNodesAndGoFirst) {
    // The dancer has neither hand nor tail, and its root moves where the other actor's root does
    // not.
    ActorSource dancer;
    dancer.nodes = {{.name = "root", .translation = {{0, {}}, {9, {1}}}}, {.name = "arm", .parent = 0}};
    dancer.segments = {{"dance", 0, 9}};
    ASSERT_TRUE(Place({.nodes = {{.name = "root"},
                                 {.name = "arm", .parent = 0},
                                 {.name = "hand", .parent = 1, .rotation = {{0, {0, 0, 0, 1}}}},
                                 {.name = "tail", .events = {{1, "ANIMEVENT", ""}}}},
                       .segments = {{"walk", 0, 4}}},
                      {{"dancer", "ACTR", StoreActor(dancer)}}));
    auto* other = static_cast<_TBActor*>(bLoadResource(m_package, "dancer", BRES_ACTOR, kDefaultResourceGroup));
    ASSERT_TRUE(other);
    baRetargetActorAnimation(other, m_instance);
    EXPECT_TRUE(baFindAnimSegment(m_instance, "dance"));
    EXPECT_EQ(Node("root")->flags, BNODE_TRANSLATES);
    EXPECT_EQ(Node("arm")->trackNode, &other->nodes[1]);
    // The hand has a rotation of its own, but while the dancer's animation is used nothing moves
    // it.
    EXPECT_EQ(Node("hand")->flags, 0) << "holds its pose";
    EXPECT_TRUE(Node("tail")->trackNode->events.empty());

    // Deleting the borrowed animation must send the nodes back to their own tracks, or they would
    // point into freed memory.
    bDeleteResource(other);
    EXPECT_TRUE(baFindAnimSegment(m_instance, "walk"));
    for (const _TBActorNodeInstance& node : bNodesOf(m_instance)) EXPECT_EQ(node.trackNode, node.node);
    EXPECT_EQ(Node("hand")->flags, BNODE_ROTATES);
}

TEST_F(ActorInstances, ShortMemoryGivesNoneAndLeavesNothing) {
    ActorSource crowd;
    crowd.nodes.resize(100);
    _TBActor* actor = Load(crowd);
    ASSERT_TRUE(actor);
    _TBActorInstance own;
    int largest;
    bkHeapFreeSpace(&largest);
    // Takes the largest free block but for 0x100000 bytes, too little for an instance of a hundred
    // nodes made with 255.
    void* const filling = bkHeapAlloc(largest - 0x100000, BHEAP_DATA);
    const int before = bkHeapFreeSpace();
    LogOf([&] {
        EXPECT_FALSE(bInitActorInstance(nullptr, actor, 255));
        // Also tried with an instance that the caller supplies, where only what belongs to it has
        // to be allocated.
        EXPECT_FALSE(bInitActorInstance(&own, actor, 255));
    });
    // Whatever was allocated before the failure must have been given back.
    EXPECT_EQ(bkHeapFreeSpace(), before);
    bkHeapFree(filling);
}

// An engine with a display and one actor on its disc, which the test describes.
#pragma once

#include "bActor/instance.h"
#include "displayTest.h"
#include "models/actorImage.h"

// LoadImage does the whole start: it writes the package, starts the display, then opens the
// package and loads from it. It keeps one package, so a test should call it once. What it loads
// lives until the destructor, which also copes with a test that never loaded anything.
class ActorTest : public DisplayTest {
  protected:
    // Loads "actor" from a package that also holds the other files.
    _TBActor* LoadImage(std::vector<uint8_t> image, std::vector<DiscFile> others = {}) {
        others.push_back({"actor", "ACTR", std::move(image)});
        Put("models.gcp", WritePackage(2, std::move(others)));
        StartDisplay();
        m_package = bkOpenPackage("models");
        // Textures come first, so that they are there when the actor whose batches name them is
        // loaded.
        bLoadPackageResources(m_package, 1u << BRES_TEXTURE, kDefaultResourceGroup, 0);
        return static_cast<_TBActor*>(bLoadResource(m_package, "actor", BRES_ACTOR, kDefaultResourceGroup));
    }
    _TBActor* Load(const ActorSource& source, std::vector<DiscFile> others = {}) {
        return LoadImage(StoreActor(source), std::move(others));
    }

    ~ActorTest() override {
        if (!m_package) return;
        // The id is read from the open package, so the resources have to go before it is closed.
        bDeletePackageResources(m_package->packageId, kAllResourceTypes);
        bkClosePackage(m_package);
    }

    _TBPackageIndex* m_package = nullptr;
};

// One instance of that actor, in the middle of the picture.
class InstanceTest : public ActorTest {
  protected:
    // LookAtIt aims at the origin, so an instance that has not been moved appears here.
    static constexpr int kMiddleX = kWidth / 2, kMiddleY = kHeight / 2;

    // Runs before the destructor of ActorTest, so the instance is freed while its actor still
    // exists.
    ~InstanceTest() override {
        if (m_instance) baFreeActorInstance(m_instance);
    }

    _TBActorInstance* Place(const ActorSource& source, std::vector<DiscFile> others = {}) {
        _TBActor* actor = Load(source, std::move(others));
        // If the actor does not load, the result is null and m_instance stays as it was.
        return actor ? m_instance = bInitActorInstance(nullptr, actor, 0) : nullptr;
    }

    // Needs an instance in m_instance.
    _TBActorNodeInstance* Node(const char* name) { return baFindNode(m_instance->rootNodeInstance, name); }

    // From 10 units in front.
    static void LookAtIt() {
        const float eye[] = {0, 0, -10, 1}, target[] = {0, 0, 0, 1};
        bdSetViewLookAt(eye, target, 0);
        // From z = -10 these planes show z from -9 to 90.
        bdSetViewClipPlanes(1, 100);
        bdSetupView();
        bdSetProjectionMode(BPROJECTION_PERSPECTIVE, 0);
    }

    // Passes are bits, and 7 takes the first three. Nodes are prepared anew each time, so changes
    // made to them since the last call show. The result is 0 if nothing was in view.
    int Draw(int passes = 7) {
        LookAtIt();
        baPrepActorInstance(m_instance, BPREP_NODES);
        const int drawn = baDrawActorInstance(m_instance, passes, BPREP_IFVISIBLE | BPREP_TESTNOW);
        Show();
        return drawn;
    }

    _TBActorInstance* m_instance = nullptr;
};

// The six faces of a box around the node's origin, in one colour.
inline ActorBatch ActorBox(float halfX, float halfY, float halfZ, Rgb colour) {
    ActorPrim faces = {BPRIMKIND_QUADS};
    const float half[3] = {halfX, halfY, halfZ};
    for (int face = 0; face < 6; ++face) {
        // The other two axes follow in a cycle: for z, across is x and up is y.
        const int axis = face / 2, across = (axis + 1) % 3, up = (axis + 2) % 3;
        const float side = face % 2 ? 1 : -1;
        // The face towards -z gets 0.4 + 0.5 + 0.1 = 1, so a red of 200 stays 200 there, while the
        // one towards +x gets only 0.4.
        const float light =
            0.4f + 0.25f * axis + (side < 0 ? 0.1f : 0);  // brightest towards -z, where viewers stand
        for (int corner = 0; corner < 4; ++corner) {
            float position[3], normal[3] = {};
            position[axis] = half[axis] * side;
            // Flipping this direction with the side keeps the corners in the same turning order,
            // seen from outside, on opposite faces.
            position[across] = half[across] * (corner & 1 ? side : -side);
            position[up] = half[up] * (corner & 2 ? 1 : -1);
            normal[axis] = side;
            // Corners are not shared between faces, as each face has its own normal and shade: 24
            // vertices for a box.
            faces.vertices.push_back({position[0], position[1], position[2], normal[0], normal[1], normal[2],
                                      uint8_t(colour.r * light), uint8_t(colour.g * light),
                                      uint8_t(colour.b * light), 255, float(corner & 1), float(corner >> 1)});
        }
    }
    return {.prims = {faces}};
}

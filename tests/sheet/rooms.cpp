// Shows rooms as they are built, before anything has moved: from the game's camera at the start, from straight
// above it, and the whole map.
//     room_sheet FILE DISTRICT\ROOM...
// "at=X,Z" before a room looks at another tile than the start.
#include <cmath>
#include <cstdio>
#include <map>
#include <sstream>
#include <string>
#include <vector>

#include "bActor/animUpdate.h"
#include "bActor/instance.h"
#include "bActor/light.h"
#include "bDisplay/display.h"
#include "bDisplay/renderState.h"
#include "bDisplay/view.h"
#include "bKernel/file.h"
#include "bKernel/heap.h"
#include "bKernel/kernel.h"
#include "bKernel/package.h"
#include "bKernel/resource.h"
#include "sheet/sheet.h"

namespace {

// Draws rooms straight from their packages, with the engine's libraries but without the game's
// loop. Room loads the textures and the script of a package, Script takes from the text which mesh
// stands where, and each of these actors becomes an instance that is placed once and never
// updated. Show then has Room::Look draw the room from three places, one row of the sheet. main
// opens the display before the first room, and each room is freed before the next is loaded.
constexpr float kTile = 250, kMiddle = 4000;                     // of the room
constexpr float kFieldOfViewX = 1.309f, kFieldOfViewY = 0.982f;  // the game's

struct Point {
    float x = 0, y = 0, z = 0;
};

struct Actor {
    std::string mesh, look;
    Point at;
};

// Of the script only what stands where. The writer puts each section on a line of its own.
struct Script {
    std::vector<Actor> actors;
    Point start;

    explicit Script(const std::string& text) {
        std::istringstream lines(text);
        for (std::string line; std::getline(lines, line);) Add(line);
    }

    // Reads one section, from its '{' on, which the line must have. Words it doesn't know are
    // passed over, so the order of the entries doesn't matter.
    void Add(const std::string& line) {
        const bool scenery = line.starts_with("ACTOR");
        Actor actor;
        bool seen = true;
        std::istringstream words(line.substr(line.find('{')));
        for (std::string word; words >> word;) {
            if (word == "MESH") {
                words >> actor.mesh;
                // Cuts off the quotes: a word of five characters with them leaves the three
                // between.
                actor.mesh = actor.mesh.substr(1, actor.mesh.size() - 2);
            } else if (word.starts_with("WAYPOINTS")) {
                int count = 0;
                // Only the first waypoint is read, the place where the actor starts; the count is
                // read just to get past it.
                words >> count >> actor.at.x >> actor.at.y >> actor.at.z;
                // Scenery is placed by the corner of its tile, everything else by the middle: tile
                // 3 is at 750 for scenery and at 875 for others. Heights have no such half.
                const float half = scenery ? 0 : 0.5f;
                actor.at = {(actor.at.x + half) * kTile, actor.at.y * kTile, (actor.at.z + half) * kTile};
            } else if (word == "SHADOWMESH") {
                // The whole actor is left out, not only its shadow. The player's start is still
                // taken from such a line.
                seen = false;
            }
        }
        if (line.starts_with("PLAYER")) start = actor.at;
        if (seen && !actor.mesh.empty()) actors.push_back(actor);
    }
};

class Room {
  public:
    explicit Room(const std::string& name)
        : m_package(bkLoadPackage(nullptr, ("levels\\" + name).c_str(), nullptr)) {
        // Show tells this from m_package. Script and instances stay empty.
        if (!m_package) return;
        bLoadPackageResources(m_package, 1u << BRES_TEXTURE, kDefaultResourceGroup, 0);
        int size = 0;
        // A package without a script gives an empty one, and so a room with nothing in it.
        const char* const text = reinterpret_cast<const char*>(bkLoadFile(m_package, "script.cbs", nullptr, &size));
        m_script = Script(text ? std::string(text, size_t(size)) : "");
        // Made at full size at once, as the calls below get pointers to the entries, which mustn't
        // move afterwards. Entry i belongs to actor i of the script.
        m_instances.resize(m_script.actors.size());
        for (size_t i = 0; i < m_instances.size(); ++i) {
            const Actor& actor = m_script.actors[i];
            auto* const made = static_cast<_TBActor*>(
                bLoadResource(m_package, actor.mesh.c_str(), BRES_ACTOR, kDefaultResourceGroup));
            if (!made) {
                std::printf("%s lacks '%s'\n", name.c_str(), actor.mesh.c_str());
                // The entry stays without an actor; drawing and freeing both check for that.
                continue;
            }
            bInitActorInstance(&m_instances[i], made, 1);
            const float at[4] = {actor.at.x, actor.at.y, actor.at.z, 1};
            std::copy_n(at, 4, m_instances[i].position);
            // After the position is set, since the nodes are worked out from it. Nothing moves, so
            // once is enough for all views.
            baPrepActorInstance(&m_instances[i], BPREP_NODES);
        }
    }
    // The instances go before the package from which their actors were loaded.
    ~Room() {
        for (_TBActorInstance& instance : m_instances)
            if (instance.actor) baFreeActorInstance(&instance);
        bkClosePackage(m_package);
    }

    HostPicture Look(const Point& from, const Point& to) {
        const float eye[4] = {from.x, from.y, from.z, 1}, target[4] = {to.x, to.y, to.z, 1};
        bdBeginScene();
        bdSetViewLookAt(eye, target, 0);
        bdSetFOV(kFieldOfViewX, kFieldOfViewY);
        bdSetViewClipPlanes(20, 40000);
        bdSetupView();
        bdClear(60, 60, 70, 128, 1, 0, BCLEAR_COLOUR | BCLEAR_DEPTH);
        bdSetProjectionMode(BPROJECTION_PERSPECTIVE, 0);
        // All instances go through the first round before any goes through the second.
        for (const int passes : {3, 4})
            for (_TBActorInstance& instance : m_instances)
                if (instance.actor) baDrawActorInstance(&instance, passes, 0);
        bdEndScene();
        // The picture is read only after the flip, when it is the one being shown.
        bdFlip(0, 0, 0, 128, 0);
        return HostShownPicture();
    }

    Script m_script{""};
    _TBPackageIndex* m_package;

  private:
    std::vector<_TBActorInstance> m_instances;
};

void Show(const std::string& name, const Point* at, Sheet& sheet) {
    Room room(name);
    if (!room.m_package) return std::printf("%s isn't on the disc\n", name.c_str()), void();
    Point target = at ? *at : room.m_script.start;
    // A tile given with "at=" has no height of its own, so both cases look one tile above the
    // player's start.
    target.y = room.m_script.start.y + kTile;
    // An eighth of a half turn is 22.5 degrees, ahead is 1200 and height 900. The eye is thus
    // about 459 lower in x, 1109 lower in z and 900 above the target.
    const float yaw = std::acos(-1.f) / 8, ahead = 4 * kTile * 1.2f, height = 3 * kTile * 1.2f;
    sheet.Add(
        room.Look({target.x - ahead * std::sin(yaw), target.y + height, target.z - ahead * std::cos(yaw)}, target));
    // Six tiles up, 1500. The 100 in z keeps the view from being exactly vertical, where a look-at
    // has no single direction for up.
    sheet.Add(room.Look({target.x, target.y + 6 * kTile, target.z - 100}, target));
    sheet.Add(room.Look({kMiddle, 7000, -1000}, {kMiddle, 0, kMiddle - 600}));
}

}  // namespace

int main(int argc, char** argv) {
    if (argc < 3) return std::fprintf(stderr, "room_sheet FILE [at=X,Z] DISTRICT\\ROOM...\n"), 2;
    HostStart({.disc = SAMPLE_DISC});
    if (!bkInit(0, 0, BINIT_WHOLE_ARENA)) return 1;
    if (!bdOpenDisplay(640, 448, 24, 24, BDISPLAY_NTSC)) return 1;
    bdSetRenderState(BRENDERSTATE_CULL, BCULL_NONE);
    bdSetRenderState(BRENDERSTATE_FILTER, BFILTER_LINEAR);
    bdSetIdentityObjectMatrix();
    Sheet sheet(3);
    Point at;
    bool isElsewhere = false;
    for (int i = 2; i < argc; ++i) {
        float x = 0, z = 0;
        // Holds for all rooms after it, until the next one. "at=4,6" gives x = 1125 and z = 1625,
        // the middle of the tile. Unless both numbers can be read, the word is taken as a room's
        // name.
        if (std::sscanf(argv[i], "at=%f,%f", &x, &z) == 2)
            at = {(x + 0.5f) * kTile, 0, (z + 0.5f) * kTile}, isElsewhere = true;
        else
            Show(argv[i], isElsewhere ? &at : nullptr, sheet);
    }
    sheet.Save(argv[1]);
    bkShutdown();
    HostStop();
}

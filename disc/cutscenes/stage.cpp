/*
 * Keeps the places and directions of a play's actors, and throws when a place is taken or a
 * camera's view of a face is blocked. The constructor reads the rooms first, then measures the
 * actors, then puts them down, because putting them down tests the map of the shown room. Places
 * come in as text through PlaceOf, while Put and Walk share CheckPlace. A failed check leaves as
 * an exception whose text names the obstacle.
 */
#include "cutscenes/stage.h"

#include <algorithm>
#include <cfloat>
#include <stdexcept>

#include "rooms/roomModel.h"

// ---- Actors

// Around what belongs to the head. A model without one is all face.
static void FindFace(const Model& model, StageActor& actor) {
    // The box starts inside out, so the first point sets all six bounds.
    Vector low = {FLT_MAX, FLT_MAX, FLT_MAX}, high = -low;
    const auto add = [&](size_t node) {
        const Placement place = InModel(model, int(node));
        for (const ModelPiece& piece : model.nodes[node].pieces) {
            for (const SolidPoint& point : piece.solid.points) {
                const Vector p = place.Put(point.position);
                low = {std::min(low.x, p.x), std::min(low.y, p.y), std::min(low.z, p.z)};
                high = {std::max(high.x, p.x), std::max(high.y, p.y), std::max(high.z, p.z)};
            }
        }
    };
    const auto head = std::ranges::find(model.nodes, "head", &ModelNode::name);
    for (size_t node = 0; node < model.nodes.size(); ++node)
        if (head == model.nodes.end() || head == model.nodes.begin() + std::ptrdiff_t(node)) add(node);
    // Of the box's middle only the height is kept, so the face stays straight above the actor's
    // place whichever way he turns.
    actor.face = (low + high) / 2;
    actor.face.x = actor.face.z = 0;
    actor.faceSize = high.y - low.y;
}

static StageActor Cast(const PlayActor& actor) {
    const Model model = ReadModel(actor.modelFile);
    // The pointer leads into the play's cast, so the play must outlive the stage.
    StageActor cast = {.actor = &actor};
    const std::string* const seen = actor.line.Find("seen");
    cast.seen = !seen || *seen != "no";
    if (const std::string* idle = actor.line.Find("idle")) cast.idle = *idle;
    FindFace(model, cast);
    for (const TextLine& animation : model.animations) cast.moves.insert(animation.words.at(1));
    return cast;
}

Stage::Stage(const Play& play, const std::filesystem::path& rooms) {
    for (const PlayRoom& room : play.rooms) {
        ReadingPlace(room.line.place, [&] {
            // An arena gets an empty entry too, which keeps the numbers for ShowRoom in step with
            // play.rooms.
            Place& place = *m_rooms.emplace_back(std::make_unique<Place>());
            if (room.isArena) return;  // there is nothing in the way
            ReadRoom(rooms / (room.name + ".txt"), place);
            place.scenery = MakeBlockers(MakeScenery(place));
        });
    }
    for (const PlayActor& actor : play.cast)
        ReadingPlace(actor.line.place, [&] { m_actors.push_back(Cast(actor)); });
    // An "at" can name another actor, but those later in the cast still stand at the origin now,
    // so the order of the cast matters here.
    for (StageActor& actor : m_actors)
        ReadingPlace(actor.actor->line.place, [&] { Put(actor, PlaceOf(*actor.actor->line.Find("at"))); });
    // This waits until everybody has a place, so "to" can name actors from anywhere in the cast.
    for (StageActor& actor : m_actors) {
        const std::string* const to = actor.actor->line.Find("to");
        if (to) ReadingPlace(actor.actor->line.place, [&] { actor.ahead = bUnit(PlaceOf(*to) - actor.at); });
    }
}

StageActor* Stage::Find(const std::string& name) {
    const auto found =
        std::ranges::find_if(m_actors, [&](const StageActor& actor) { return actor.actor->name == name; });
    return found == m_actors.end() ? nullptr : &*found;
}

StageActor& Stage::Get(const std::string& name) {
    if (StageActor* actor = Find(name)) return *actor;
    throw std::runtime_error("there is no '" + name + "' in this scene");
}

// ---- Places

static Vector ToVector(const std::string& text) {
    const std::vector<float> numbers = ReadNumbers(text);
    if (numbers.size() != 3) throw std::runtime_error("'" + text + "' needs three numbers");
    return {numbers[0], numbers[1], numbers[2]};
}

Vector Stage::PlaceOf(const std::string& text) {
    if (text[0] != '@' && !std::isalpha(text[0])) return ToVector(text);
    const size_t step = text.find_first_of("+-", 1);
    const std::string name = text.substr(0, step);
    // A plus is skipped, but a minus stays as the sign of the first number: "@a-50,0,0" moves by
    // -50 along x.
    const Vector way = step == text.npos ? Vector() : ToVector(text.substr(step + (text[step] == '+')));
    if (name[0] != '@') return Get(name).at + way;
    if (m_rooms.empty()) throw std::runtime_error("'" + text + "' needs a room");
    const Tile tile = m_rooms[m_shown]->tiles.Place(name.at(1)).at(0);
    // Half a tile is added across but not upwards, which gives the middle of the tile's floor:
    // tile 2,0,3 becomes 2.5,0,3.5 times the tile size.
    return Vector{float(tile.x) + 0.5f, float(tile.y), float(tile.z) + 0.5f} * kTileSize + way;
}

Vector Stage::FaceOf(const std::string& text) {
    const StageActor* const actor = Find(text);
    // A bare name gives the face. With a shift behind it Find knows no such actor, and PlaceOf
    // counts from where he stands instead.
    return actor ? actor->Face() : PlaceOf(text);
}

void Stage::CheckPlace(const Vector& place) const {
    if (m_rooms.empty()) return;
    const Vector at = place / kTileSize;
    // The tenth of a tile keeps a height that rounding left just under a floor, such as 0.9999,
    // from counting as the tile below.
    const Tile tile = {int(std::floor(at.x)), int(std::floor(at.y + 0.1f)), int(std::floor(at.z))};
    if (const TileKind* wall = m_rooms[m_shown]->tiles.At(tile))
        throw std::runtime_error("'" + wall->name + "' stands there, at x=" + std::to_string(tile.x) +
                                 " z=" + std::to_string(tile.z));
}

// Things may stand wherever they like.
void Stage::Put(StageActor& actor, const Vector& place) const {
    if (actor.IsAlive()) CheckPlace(place);
    actor.at = place;
}

void Stage::Walk(StageActor& actor, const Vector& goal) {
    constexpr float kStep = 60;
    const Vector way = goal - actor.at;
    // A way of 150 makes int(2.5) + 1 = 3 steps of 50. The last step is the goal itself, and the
    // start isn't tested.
    const int steps = int(bLength(way) / kStep) + 1;
    // The tests all come before the actor changes, so a blocked walk leaves him where he was.
    for (int i = 1; i <= steps; ++i) CheckPlace(actor.at + way * (float(i) / float(steps)));
    // Height is left out so that walkers stay upright, and a way of 1 or less keeps the old
    // direction.
    if (bLength(way) > 1) actor.ahead = bUnit(Vector{way.x, 0, way.z});
    actor.at = goal;
}

// ---- Views

void Stage::CheckView(const Vector& camera, const StageActor& seen, const StageActor* shoulder) const {
    const Vector face = seen.Face(), way = bUnit(face - camera);
    // The line of sight ends half a face before the middle of the face, so that nothing at or
    // behind the face counts as hiding it.
    const float distance = bLength(face - camera) - seen.faceSize / 2;
    const std::string whom = "hides " + seen.actor->name;
    if (!m_rooms.empty()) {
        const Place& room = *m_rooms[m_shown];
        if (const auto tile = room.tiles.FindObstacle(camera, camera + way * distance))
            throw std::runtime_error("'" + room.tiles.At(*tile)->name + "' at x=" + std::to_string(tile->x) +
                                     " z=" + std::to_string(tile->z) + ' ' + whom);
        for (const Blocker& blocker : room.scenery) {
            bool inside = false;  // backs aren't drawn
            if (Hit(blocker, camera, way, distance, inside) < distance && !inside)
                throw std::runtime_error("the scenery " + whom);
        }
    }
    for (const StageActor& other : m_actors) {
        if (&other == &seen || &other == shoulder || !other.seen) continue;
        // Splits the way to the other face into a part along the line of sight and the distance
        // from that line. A face of size 30 hides the seen one when it is less than 15 off the
        // line and between the two ends.
        const float along = bDot(other.Face() - camera, way);
        const float aside = bLength(other.Face() - camera - way * along);
        if (along > 0 && along < distance && aside < other.faceSize / 2)
            throw std::runtime_error(other.actor->name + ' ' + whom);
    }
}

/*
 * Turns the animations written for a model into the keys, segments, events and box of an actor.
 * AddMoves reads each animation, works out the pose of each node in each frame, lifts it out of
 * the floor and appends it to one long run of frames that all animations share. AddKeys then thins
 * the run of each node to the few keys that give it back within a tolerance. Nodes of the model
 * and the actor are matched by index for keys and by name for events, so both lists need the same
 * order. The box takes a piece's pulls where it has them.
 */
#include "models/moves.h"

#include <algorithm>
#include <stdexcept>

#include "packing/sources.h"
#include "resources/animEvents.h"

namespace {

// ---- Curves

struct CurveKey {
    float frame = 0, value = 0;
    // The curve meets this key at the slope of the straight line to its neighbour instead of
    // easing. Written as ! behind the value.
    bool keepsSpeed = false;
};

class Curve {
  public:
    Curve(std::vector<CurveKey> keys, float length, bool loops) : m_keys(std::move(keys)) {
        if (!loops) return;
        m_round = length;
        const CurveKey first = m_keys.front(), last = m_keys.back();
        // A last key one whole length after the first is the first key of the next round. It gives
        // the rise and then goes, as two keys at one frame would divide by zero in Secant. Keys
        // 0:0 and 20:360 with a length of 20 give a rise of 360, so frame 30 is 540.
        if (m_keys.size() > 1 && last.frame - first.frame == length) {
            m_rise = last.value - first.value;
            m_keys.pop_back();
        }
        std::vector<CurveKey> rounds;
        // With keys from 0 to the length, a round before and two behind give each frame of the
        // loop a key on both sides, and give those keys the neighbours that Slope needs, even when
        // there is a single key.
        for (const int round : {-1, 0, 1, 2}) {
            for (const CurveKey& key : m_keys) {
                rounds.push_back(
                    {key.frame + float(round) * m_round, key.value + float(round) * m_rise, key.keepsSpeed});
            }
        }
        m_keys = std::move(rounds);
    }

    float At(float frame) const {
        // Rounding down also brings frames below 0 into the loop, which a mirror asks for: -5 in a
        // loop of 20 is round -1, frame 15.
        const float rounds = m_round > 0 ? std::floor(frame / m_round) : 0;
        frame -= rounds * m_round;
        const auto after = std::ranges::upper_bound(m_keys, frame, {}, &CurveKey::frame);
        const size_t next = after - m_keys.begin();
        // Before the first key and from the last one on, the value stands still.
        if (next == 0) return m_keys.front().value;
        if (next == m_keys.size()) return m_keys.back().value;
        const CurveKey &a = m_keys[next - 1], &b = m_keys[next];
        const float span = b.frame - a.frame, t = (frame - a.frame) / span, s = 1 - t;
        // A cubic Hermite curve: the first two terms blend the values, the third brings in the
        // slopes at both ends without moving the ends. With equal slopes, t = 0.5 lies halfway
        // between the values.
        return a.value * s * s * (1 + 2 * t) + b.value * t * t * (1 + 2 * s) +
               span * t * s * (s * Slope(next - 1, false) - t * Slope(next, true)) + rounds * m_rise;
    }

  private:
    float Secant(size_t key) const {
        return (m_keys[key + 1].value - m_keys[key].value) / (m_keys[key + 1].frame - m_keys[key].frame);
    }

    // At a key, as the piece before it or behind it ends there. Never so steep that the curve overshoots.
    float Slope(size_t key, bool before) const {
        if (m_keys[key].keepsSpeed) return Secant(before ? key - 1 : key);
        // An outer key has a neighbour on one side alone, and the curve comes to rest there.
        if (key == 0 || key + 1 == m_keys.size()) return 0;
        const float a = Secant(key - 1), b = Secant(key);
        // The harmonic mean stays below twice the smaller slope: 1 and 3 give 1.5. At a peak, a
        // dip or a level piece the product isn't above 0 and the curve lies flat, which also rules
        // out a sum of 0 below the line.
        return a * b <= 0 ? 0 : 2 * a * b / (a + b);
    }

    std::vector<CurveKey> m_keys;
    float m_round = 0, m_rise = 0;  // length of a loop, and how much each round adds
};

// ---- Animations

enum Channel { MOVE_X, MOVE_Y, MOVE_Z, TURN_X, TURN_Y, TURN_Z, SIZE_X, SIZE_Y, SIZE_Z, CHANNELS };
// A row sets all channels from first to last, so SIZE_X, SIZE_Y and SIZE_Z must stay side by side
// in the enum.
constexpr struct {
    const char* name;
    Channel first, last;
} kChannels[] = {{"x", MOVE_X, MOVE_X},     {"y", MOVE_Y, MOVE_Y},     {"z", MOVE_Z, MOVE_Z},
                 {"turnx", TURN_X, TURN_X}, {"turny", TURN_Y, TURN_Y}, {"turnz", TURN_Z, TURN_Z},
                 {"sizex", SIZE_X, SIZE_X}, {"sizey", SIZE_Y, SIZE_Y}, {"sizez", SIZE_Z, SIZE_Z},
                 {"size", SIZE_X, SIZE_Z}};
// The first is what ReadEvent takes when a line names none, and the one whose text goes through
// CheckEvent.
constexpr const char* kEventNames[] = {"ANIMEVENT", "ANIMEFFECT", "NMEEFFECT"};  // that the game listens to

using Values = std::array<float, CHANNELS>;

struct Animation {
    std::string name;
    int length = 0;
    bool loops = false;
    // How many frames a "right" node lags behind its "left" one; -1 for no mirror.
    int mirror = -1;
    std::map<std::string, std::map<int, Curve>> curves;  // by node and channel
    std::vector<std::pair<std::string, ActorEvent>> events;

    Values Evaluate(const std::string& node, float frame) const {
        // What leaves the rest pose as it is: no move, no turn, size 1.
        Values values = {0, 0, 0, 0, 0, 0, 1, 1, 1};
        const auto found = curves.find(node);
        // A node with any curve of its own isn't mirrored, not even in the channels it leaves out.
        if (found != curves.end()) {
            for (const auto& [channel, curve] : found->second) values[channel] = curve.At(frame);
        } else if (const size_t right = node.find("right"); mirror >= 0 && right != std::string::npos) {
            // With mirror=10 in a loop of 20, the right node at frame 3 asks for the left one at
            // -7, which the loop makes 13. Without a loop, frames before the first key give that
            // key's value.
            values = Evaluate(std::string(node).replace(right, 5, "left"), frame - float(mirror));
            // A mirror across x = 0 turns round the way along x and the turns about y and z. The
            // turn about x, the other moves and the sizes stay.
            for (const int channel : {MOVE_X, TURN_Y, TURN_Z}) values[channel] = -values[channel];
        }
        return values;
    }
};

std::vector<CurveKey> ReadKeys(const TextLine& line) {
    std::vector<CurveKey> keys;
    // The node and the channel come first.
    for (size_t i = 2; i < line.words.size(); ++i) {
        std::string word = line.words[i];
        const bool keepsSpeed = word.back() == '!';
        if (keepsSpeed) word.pop_back();
        const size_t colon = word.find(':');
        if (colon == std::string::npos) throw std::runtime_error("'" + word + "' is no FRAME:VALUE");
        const CurveKey key = {ReadNumbers(word.substr(0, colon)).at(0), ReadNumbers(word.substr(colon + 1)).at(0),
                              keepsSpeed};
        // Strictly rising frames are what the search in Curve::At needs, and they keep its span
        // from being 0.
        if (!keys.empty() && keys.back().frame >= key.frame) throw std::runtime_error("the frames must go up");
        keys.push_back(key);
    }
    if (keys.empty()) throw std::runtime_error("a channel needs a key");
    return keys;
}

// What models share may name nodes that one of them lacks.
bool HasNode(const Model& model, const TextLine& line, const std::string& node) {
    const bool found = std::ranges::find(model.nodes, node, &ModelNode::name) != model.nodes.end();
    if (!found && !line.shared) throw std::runtime_error("there is no node '" + node + "'");
    return found;
}

void ReadEvent(const TextLine& line, const Model& model, Animation& animation) {
    // The frame counts from the start of this animation. AddMoves shifts it into the common run.
    ActorEvent event = {int(ReadNumbers(line.words.at(1)).at(0)), kEventNames[0], ""};
    size_t word = 2;
    // The name may be left out: in "event 12 NMEEFFECT A" the text begins at the fourth word, in
    // "event 12 A" at the third.
    if (std::ranges::find(kEventNames, line.words.at(2)) != std::end(kEventNames)) event.name = line.words[word++];
    if (event.name == kEventNames[0])
        CheckEvent(line.words.at(word));
    else
        NoteName({line.words.at(word), line.place});  // an effect
    for (; word < line.words.size(); ++word) event.text += (event.text.empty() ? "" : " ") + line.words[word];
    const std::string* named = line.Find("node");
    const std::string node = named ? *named : "root";
    if (HasNode(model, line, node)) animation.events.push_back({node, event});
}

void ReadChannel(const TextLine& line, const Model& model, Animation& animation) {
    const std::string& node = line.words[0];
    if (!HasNode(model, line, node)) return;
    const auto* channel = std::ranges::find(kChannels, line.words.at(1), [](auto& row) { return row.name; });
    if (channel == std::end(kChannels)) throw std::runtime_error("there is no channel '" + line.words[1] + "'");
    const Curve curve(ReadKeys(line), float(animation.length), animation.loops);
    // A later line wins over an earlier one, so "size" followed by "sizey" changes y alone.
    for (int i = channel->first; i <= channel->last; ++i) animation.curves[node].insert_or_assign(i, curve);
}

Animation ReadAnimation(const TextLine& line, const Model& model) {
    Animation animation;
    animation.name = line.words.at(1);
    animation.length = int(ReadNumbers(line.words.at(2)).at(0));
    animation.loops = line.Has("loop");
    // With "loop" a fourth word is allowed. Options such as mirror aren't among the words.
    if (line.words.size() > (animation.loops ? 4 : 3))
        throw std::runtime_error("'" + line.words.back() + "' means nothing to an animation");
    if (animation.length < 1) throw std::runtime_error("an animation needs a length");
    if (const std::string* mirror = line.Find("mirror")) animation.mirror = int(ReadNumbers(*mirror)[0]);
    for (const TextLine& inner : line.inner) {
        // The first word decides, so a node named "event" couldn't have channels. The length and
        // loop must be read by now, as each Curve is built with them.
        ReadingLine(inner, [&] { (inner.words[0] == "event" ? ReadEvent : ReadChannel)(inner, model, animation); });
    }
    return animation;
}

// ---- Poses

struct Pose {
    Vector at;
    Quaternion turn;
    Vector size;
};

Pose PoseOf(const ModelNode& node, const Values& v) {
    // Moves add to the rest place and sizes multiply the zoom, so a channel without a curve
    // changes nothing.
    return {node.rest.at + Vector{v[MOVE_X], v[MOVE_Y], v[MOVE_Z]},
            TurnBoth(TurnBy({v[TURN_X], v[TURN_Y], v[TURN_Z]}), node.rest.turn),
            Vector{v[SIZE_X], v[SIZE_Y], v[SIZE_Z]} * node.zoom};
}

Vector Stretch(const Vector& v, const Vector& size) { return {v.x * size.x, v.y * size.y, v.z * size.z}; }

using Box = std::array<float, 6>;  // from and to on each axis

void Add(const Vector& p, Box& box) {
    const float parts[] = {p.x, p.y, p.z};
    for (int i = 0; i < 3; ++i) {
        box[2 * i] = std::min(box[2 * i], parts[i]);
        box[2 * i + 1] = std::max(box[2 * i + 1], parts[i]);
    }
}

// Around the model and its origin. A node's size stretches itself and moves its children.
Box Around(const Model& model, const std::vector<Pose>& poses) {
    Box box = {};
    std::vector<Placement> stands, places;  // of each node, and what its children stand in
    for (size_t i = 0; i < poses.size(); ++i) {
        const ModelNode& node = model.nodes[i];
        const Pose& pose = poses[i];
        Placement place = {pose.at, pose.turn};
        // Parents must come before their children, as places[node.parent] is read here. The
        // parent's size moves the child's place but not its shape: under a size of 2, a child 10
        // up stands at 20 with its own points unchanged. Sizes further up don't pile up.
        if (node.parent >= 0)
            place = places[node.parent].Put(Placement{Stretch(pose.at, poses[node.parent].size), pose.turn});
        stands.push_back(place);
        places.push_back(node.name == "motion" ? Placement{} : place);  // its way moves the whole actor
    }
    const auto addPoint = [&](int node, const Vector& point) {
        Add(stands[node].Put(Stretch(point, poses[node].size)), box);
    };
    for (int i = 0; i < int(poses.size()); ++i) {
        for (const ModelPiece& piece : model.nodes[i].pieces) {
            for (const std::vector<ModelPull>& pulls : piece.pulls) {
                // Each pull adds the point as that node alone would place it. Any mix of these
                // places with weights that sum to 1 lies between them, so it is inside the box
                // too.
                for (const ModelPull& pull : pulls) addPoint(pull.node, pull.position);
            }
            if (!piece.pulls.empty()) continue;
            for (const SolidPoint& point : piece.solid.points) addPoint(i, point.position);
        }
    }
    return box;
}

// Lifts the node "whole" out of the floor. Gives the box around the model.
Box StandOnFloor(const Model& model, std::vector<Pose>& poses) {
    const Box box = Around(model, poses);
    const auto whole = std::ranges::find(model.nodes, "whole", &ModelNode::name);
    // box[2] is the lowest y. It is at most 0, since the box holds the origin; at 0 nothing lies
    // below the floor.
    if (whole == model.nodes.end() || box[2] >= 0) return box;
    // A lowest y of -3 raises the node by 3. The other nodes may hang on it, so the box is
    // measured afresh.
    poses[whole - model.nodes.begin()].at.y -= box[2];
    return Around(model, poses);
}

// ---- Keys

using Value = std::array<float, 4>;

Value Straight(const Value& a, const Value& b, float t) {
    Value value;
    for (int i = 0; i < 4; ++i) value[i] = std::lerp(a[i], b[i], t);
    return value;
}

Value Round(const Value& a, const Value& b, float t) {
    float dot = 0;
    for (int i = 0; i < 4; ++i) dot += a[i] * b[i];
    // Rounding can push the product of two nearly equal turns just above 1, where acos gives no
    // number.
    const float angle = std::acos(std::min(dot, 1.f)), sine = std::sin(angle);
    // So small a sine would spoil the division below, and between turns this close a straight line
    // does as well.
    if (sine < 1e-4f) return Straight(a, b, t);
    Value value;
    for (int i = 0; i < 4; ++i) value[i] = (a[i] * std::sin(angle * (1 - t)) + b[i] * std::sin(angle * t)) / sine;
    return value;
}

// Of a value for each frame keeps those from which the others follow within the tolerance.
class KeyPicker {
  public:
    using Between = Value (*)(const Value& a, const Value& b, float t);
    KeyPicker(std::vector<Value> values, Between between, float tolerance)
        : m_values(std::move(values)), m_between(between), m_tolerance(tolerance) {}

    std::vector<ActorKey> Pick() {
        // Reads the first value, so there must be at least one frame.
        Add(0);
        if (m_values.size() > 1) Fill(0, int(m_values.size()) - 1);
        // Two equal keys mean that the value stands still throughout, and one says the same.
        if (m_keys.size() == 2 && m_keys[0].value == m_keys[1].value) m_keys.pop_back();
        return m_keys;
    }

  private:
    void Add(int frame) { m_keys.push_back({frame, m_values[frame]}); }

    // Adds the keys after the first frame, up to the last one.
    void Fill(int first, int last) {
        // Starting from the tolerance leaves split at 0 when every frame is near enough. 0 can't
        // be a real split, since the search begins behind `first`. For 0, 0, 0, 9 the line gives 3
        // and 6 in the middle, so frame 2 is worst and the keys become 0, 2 and 3.
        float worst = m_tolerance;
        int split = 0;
        for (int i = first + 1; i < last; ++i) {
            const Value value = m_between(m_values[first], m_values[last], float(i - first) / float(last - first));
            for (int j = 0; j < 4; ++j) {
                const float error = std::abs(value[j] - m_values[i][j]);
                if (error > worst) worst = error, split = i;
            }
        }
        if (split == 0) return Add(last);
        // The first half ends by adding the key at split, so the keys come in rising order and
        // none comes twice.
        Fill(first, split);
        Fill(split, last);
    }

    std::vector<Value> m_values;
    Between m_between;
    float m_tolerance;
    std::vector<ActorKey> m_keys;
};

void AddKeys(const std::vector<Pose>& poses, ActorNode& node) {
    std::vector<Value> at, turn, size;
    for (const Pose& pose : poses) {
        at.push_back({pose.at.x, pose.at.y, pose.at.z, 0});
        size.push_back({pose.size.x, pose.size.y, pose.size.z, 0});
        turn.push_back(pose.turn);
        float dot = 0;
        // A quaternion and its negative are the same turn. Each one takes the sign nearer to the
        // frame before, as already stored, or the blend between them would go the long way round.
        // The first frame has no neighbour and keeps its sign.
        for (int i = 0; turn.size() > 1 && i < 4; ++i) dot += turn[turn.size() - 2][i] * pose.turn[i];
        for (float& part : turn.back()) part = dot < 0 ? -part : part;
    }
    // Each tolerance holds for every part of the value by itself; for a turn these are the four
    // parts of the quaternion.
    constexpr float kMoveTolerance = 0.15f, kTurnTolerance = 0.0015f, kSizeTolerance = 0.004f;
    node.translation = KeyPicker(at, Straight, kMoveTolerance).Pick();
    node.rotation = KeyPicker(turn, Round, kTurnTolerance).Pick();
    node.scale = KeyPicker(size, Straight, kSizeTolerance).Pick();
    // A size of 1 throughout needs no key.
    if (node.scale.size() == 1 && node.scale[0].value == Value{1, 1, 1, 0}) node.scale.clear();
}

}  // namespace

void CheckEvent(std::string word) {
    // The converter wants the address of a writable pointer. It gets that of `text`, on a copy of
    // the word, so the caller's string stays as it was.
    char* text = word.data();
    if (animEventConvertStringToEnum(&text) == QGM_ANIMEVENT_NONE)
        throw std::runtime_error("there is no event '" + word + "'");
}

void AddMoves(const Model& model, ActorSource& actor) {
    // The model needs at least one node, since poses[0] tells the number of frames so far.
    std::vector<std::vector<Pose>> poses(model.nodes.size());  // of each node in each frame
    actor.box = {};
    const auto addFrame = [&](const Animation& animation, int frame) {
        std::vector<Pose> pose;
        for (const ModelNode& node : model.nodes)
            pose.push_back(PoseOf(node, animation.Evaluate(node.name, float(frame))));
        const Box box = StandOnFloor(model, pose);
        // Two opposite corners are enough to widen the box by a whole one.
        Add({box[0], box[2], box[4]}, actor.box);
        Add({box[1], box[3], box[5]}, actor.box);
        for (size_t i = 0; i < pose.size(); ++i) poses[i].push_back(pose[i]);
    };
    for (const TextLine& line : model.animations) {
        Animation animation;
        ReadingLine(line, [&] { animation = ReadAnimation(line, model); });
        const int start = int(poses[0].size());
        // Both ends count: a length of 20 makes 21 frames, so the first animation takes 0 to 20
        // and the next starts at 21.
        for (int frame = 0; frame <= animation.length; ++frame) addFrame(animation, frame);
        actor.segments.push_back({animation.name, start, start + animation.length, 1024});
        // A copy, so that the shift by `start` stays out of the animation.
        for (auto [name, event] : animation.events) {
            // The result is used unchecked: HasNode looked for the name among the model's nodes,
            // and the actor's must have the same names.
            const auto node = std::ranges::find(actor.nodes, name, &ActorNode::name);
            event.frame += start;
            node->events.push_back(event);
        }
    }
    // Without animations the rest pose makes one frame, which gives KeyPicker its value and the
    // actor its box, but no segment.
    if (poses[0].empty()) addFrame({}, 0);
    for (size_t i = 0; i < poses.size(); ++i) AddKeys(poses[i], actor.nodes[i]);
}

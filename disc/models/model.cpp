/*
 * Builds a model from lines of text: nodes in a tree, each with pieces made from solids.
 * ModelReader walks the lines in order, carrying along the node, the placement and the mirroring
 * that apply to them, and remembers colours, places and parts by name for the lines after them. A
 * solid is made in its own space, gets its picture and morph targets there, and is placed in its
 * node only then. At the end, a name from the model's own file that nothing used is an error.
 */
#include "models/model.h"

#include <algorithm>
#include <stdexcept>

#include "models/triangulate.h"
#include "packing/sources.h"

namespace {

// Six digits are a colour.
bool IsNumbers(const std::string& word) {
    // So 12345 is a number and 123456 isn't, while 1,2,30 is one because of its commas.
    return word.find_first_not_of("0123456789.,-") == std::string::npos &&
           (word.size() < 6 || word.find_first_of(".,-") != std::string::npos);
}

Vector ReadVector(const std::string& text) {
    const std::vector<float> numbers = ReadNumbers(text);
    if (numbers.size() != 3) throw std::runtime_error("'" + text + "' needs three numbers");
    return {numbers[0], numbers[1], numbers[2]};
}

// ---- Solids

// The words of a solid that are numbers, in order.
class Sizes {
  public:
    explicit Sizes(const TextLine& line) {
        for (size_t i = 1; i < line.words.size(); ++i) {
            // Skips colours, flags and symbols, so these can stand anywhere among the sizes.
            if (IsNumbers(line.words[i])) m_words.push_back(ReadNumbers(line.words[i]));
        }
        if (m_words.empty()) throw std::runtime_error("'" + line.words[0] + "' needs a size");
    }

    float Get(size_t number, size_t word = 0) const {
        const std::vector<float>& numbers = m_words.at(word);
        // A short word repeats its last number: 4 gives 4,4,4 and 4,2 gives 4,2,2. A word that
        // isn't there throws.
        return numbers[std::min(number, numbers.size() - 1)];  // one number stands for all
    }
    Vector GetVector(size_t word = 0) const { return {Get(0, word), Get(1, word), Get(2, word)}; }
    size_t Count() const { return m_words.size(); }

    std::vector<Point> Points(size_t first) const {
        std::vector<Point> points;
        for (size_t i = first; i < m_words.size(); ++i) points.push_back({Get(0, i), Get(1, i)});
        return points;
    }

  private:
    std::vector<std::vector<float>> m_words;
};

float Round(const TextLine& line, float usual) {
    const std::string* round = line.Find("round");
    return round ? ReadNumbers(*round)[0] : usual;
}

Solid ReadBox(const TextLine& line, const Sizes& sizes) {
    const Vector size = sizes.GetVector();
    // Unless told otherwise, edges are rounded by a fifth of the shortest side: 0.8 for a box of
    // 10,4,6.
    return MakeBox(size, Round(line, 0.2f * std::min({size.x, size.y, size.z})));
}

Solid ReadBall(const TextLine&, const Sizes& sizes) { return MakeBall(sizes.GetVector()); }

Solid ReadCan(const TextLine& line, const Sizes& sizes) {
    // The sizes are the width and the height. A can of 4,10 has a radius of 2, reaches from -5 to
    // 5 and is rounded by 0.6.
    const float radius = sizes.Get(0) / 2, half = sizes.Get(1) / 2;
    return MakeLathe({{radius, -half}, {radius, half}}, Round(line, 0.3f * std::min(radius, half)));
}

Solid ReadLathe(const TextLine& line, const Sizes& sizes) {
    if (sizes.Count() < 2) throw std::runtime_error("a lathe needs two points");
    return MakeLathe(sizes.Points(0), Round(line, 0));
}

// Letters return to where they begin, which a solid must not do: it has no side there.
Outline LetterOutline(const std::string& text) {
    Outline outline = TextOutline(text);
    for (std::vector<Point>& contour : outline) {
        const auto same = [](Point a, Point b) { return std::hypot(a.x - b.x, a.y - b.y) < 1e-3f; };
        // Drops points that repeat the one before them. After that at most the last can still
        // equal the first, so one more check is enough.
        contour.erase(std::unique(contour.begin(), contour.end(), same), contour.end());
        if (same(contour.front(), contour.back())) contour.pop_back();
    }
    return outline;
}

// The outline of a symbol or of text, or nothing.
Outline FindOutline(const TextLine& line) {
    // Text goes before a symbol when a line has both.
    if (const std::string* text = line.Find("text")) return LetterOutline(*text);
    for (const std::string& word : line.words) {
        if (const Outline* symbol = FindSymbol(word)) return *symbol;
    }
    return {};
}

// The first word is the thickness. With a symbol or text the second is its size; without, all
// further words are the corners.
Solid ReadSlab(const TextLine& line, const Sizes& sizes) {
    Outline outline = sizes.Count() > 1 ? FindOutline(line) : Outline{};
    for (std::vector<Point>& contour : outline) {
        // Halves the size, as a symbol reaches from its middle to both sides, and turns y over: at
        // a size of 6,4 the point 1,1 lands on 3,-2.
        for (Point& p : contour) p = {p.x * sizes.Get(0, 1) / 2, -p.y * sizes.Get(1, 1) / 2};
    }
    if (outline.empty()) outline = {sizes.Points(1)};
    if (outline[0].size() < 3) throw std::runtime_error("a slab needs a symbol and its size, or three points");
    float area = 0;  // of all contours: a letter may begin with its hole
    for (const std::vector<Point>& contour : outline) area += Area(contour);
    // All contours turn round together, so that a hole still runs against the outline around it.
    if (area < 0) {
        for (std::vector<Point>& contour : outline) std::reverse(contour.begin(), contour.end());
    }
    return MakeSlab(outline, sizes.Get(0), Round(line, 0.2f * sizes.Get(0)));
}

Solid ReadHose(const TextLine&, const Sizes& sizes) {
    std::vector<Vector> points;
    for (size_t i = 1; i < sizes.Count(); ++i) points.push_back(sizes.GetVector(i));
    if (points.size() < 2) throw std::runtime_error("a hose needs two points");
    // The first word holds two widths, and a single number serves for both. The other words are
    // the points it runs through.
    return MakeHose(points, sizes.Get(0) / 2, sizes.Get(1) / 2);
}

constexpr struct {
    const char* name;
    Solid (*read)(const TextLine& line, const Sizes& sizes);
} kSolids[] = {{"box", ReadBox},     {"ball", ReadBall}, {"can", ReadCan},
               {"lathe", ReadLathe}, {"slab", ReadSlab}, {"hose", ReadHose}};

// FindPieceColour passes over these words. A flag that is missing here would be taken for a
// colour.
constexpr const char* kFlags[] = {"mirror", "flat", "thin", "around", "sides", "soft"};

// Gives each triangle three points of its own, since a shared point can have only one normal. The
// result has plain triangles and no strips.
void MakeFlat(Solid& solid) {
    Solid flat;
    for (const auto& [a, b, c] : AllTriangles(solid)) {
        const Vector corner = solid.points[a].position;
        const Vector normal = bUnit(bCross(solid.points[b].position - corner, solid.points[c].position - corner));
        const int first = int(flat.points.size());
        for (const int i : {a, b, c}) {
            flat.points.push_back(solid.points[i]);
            flat.points.back().normal = normal;
        }
        flat.triangles.push_back({first, first + 1, first + 2});
    }
    solid = std::move(flat);
}

// Lays a picture on the front, or tiles of a size along the two axes that a point's surface faces least.
void Lay(Solid& solid, float tile) {
    Vector low = solid.points[0].position, high = low;
    for (const SolidPoint& point : solid.points) {
        const Vector p = point.position;
        low = {std::min(low.x, p.x), std::min(low.y, p.y), std::min(low.z, p.z)};
        high = {std::max(high.x, p.x), std::max(high.y, p.y), std::max(high.z, p.z)};
    }
    for (SolidPoint& point : solid.points) {
        const Vector p = point.position, n = point.normal;
        // Without a tile size the picture is stretched once over the bounds in x and y, with its
        // top at the highest point. The least extent of 0.001 keeps a solid without width from
        // dividing by 0.
        if (tile == 0) {
            point.u = (p.x - low.x) / std::max(high.x - low.x, 1e-3f);
            point.v = (high.y - p.y) / std::max(high.y - low.y, 1e-3f);
        } else {
            // A surface that faces up or down takes x and z, one that faces sideways z and y, any
            // other x and y. With tiles of 2, the point 3,0,5 on a level surface gets 1.5 and 2.5.
            const bool level = std::abs(n.y) > 0.7f, side = std::abs(n.x) > std::abs(n.z);
            point.u = (!level && side ? p.z : p.x) / tile;
            point.v = (level ? p.z : -p.y) / tile;
        }
    }
}

// Lays the whole picture on each side.
void LayOnSides(Solid& solid) {
    Vector half;
    for (const SolidPoint& point : solid.points) {
        const Vector p = point.position;
        // Measured from the origin, not between bounds, so the picture fits a solid that lies
        // evenly around it.
        half = {std::max(half.x, std::abs(p.x)), std::max(half.y, std::abs(p.y)), std::max(half.z, std::abs(p.z))};
    }
    for (SolidPoint& point : solid.points) {
        const Vector n = point.normal, p = point.position;
        const Vector part = {p.x / half.x, p.y / half.y, p.z / half.z};
        const bool level = std::abs(n.y) > 0.7f, side = std::abs(n.x) > std::abs(n.z);
        // Opposite sides run in opposite directions, so the picture isn't reversed on one of them.
        const float across = level  ? part.x
                             : side ? part.z * (n.x > 0 ? 1.f : -1.f)
                                    : part.x * (n.z < 0 ? 1.f : -1.f);
        // From -1 to 1 becomes 0 to 1: the middle is at 0.5, and the top of an upright side at 0.
        point.u = (1 + across) / 2;
        point.v = (1 - (level ? part.z : part.y)) / 2;
    }
}

// ---- Nodes

class ModelReader {
  public:
    explicit ModelReader(bool alternative) : m_alternative(alternative) {}

    Model Read(const std::vector<TextLine>& lines) {
        ReadAll(lines, {});
        if (m_model.nodes.empty()) throw std::runtime_error("a model needs a node");
        for (const auto& [name, place] : m_named) {
            if (!m_used.contains(name)) throw SourceError(place + ": nothing uses '" + name + "'");
        }
        // Moves the model out, so a reader serves for one model.
        return std::move(m_model);
    }

  private:
    // The space that lines are in, within the space of the node that they belong to.
    struct Space {
        // -1 is outside any node, where solids aren't allowed.
        int node = -1;
        Placement place = {};
        bool mirrored = false;
    };

    // Lines take effect in order: a colour, place or part has to stand before the lines that use
    // it.
    void ReadAll(const std::vector<TextLine>& lines, const Space& space) {
        for (const TextLine& line : lines) {
            if (line.words[0] == "anim") {
                ReadingPlace(line.place, [&] { AddAnimation(line); });
                continue;
            }
            ReadingLine(line, [&] {
                Read(line, space);
                // Reads the line a second time, mirrored. Within something already mirrored the
                // second reading turns back, so a mirrored solid in a mirrored group appears four
                // times.
                if (line.Has("mirror")) Read(line, {space.node, space.place, !space.mirrored});
            });
        }
    }

    void Read(const TextLine& line, const Space& outer) {
        const std::string& kind = line.words[0];
        const bool names = kind == "colour" || kind == "place" || kind == "part";
        // Names from a used file aren't noted, so such a file may offer more than the model takes.
        if (names && !line.shared) m_named.emplace(line.words.at(1), line.place);
        if (kind == "colour") {
            CheckWords(line, 4);
            // The third word is the colour, and an optional fourth replaces it when the
            // alternative is asked for.
            m_colours[line.words.at(1)] = ReadColour(line.words.at(m_alternative && line.words.size() > 3 ? 3 : 2));
            return;
        }
        if (kind == "place") {
            CheckWords(line, 3);
            m_places[line.words.at(1)] = ReadVector(line.words.at(2));
            return;
        }
        if (kind == "part") {
            CheckWords(line, 2);
            // Nothing is built yet. The lines below the part are read anew for each copy, in that
            // copy's space.
            m_parts[line.words.at(1)] = &line;
            return;
        }

        // The line's own placement lies within that of the lines around it.
        const Space space = {outer.node, outer.place.Put(ReadPlacement(line, outer.mirrored)), outer.mirrored};
        const bool node = kind == "node" || kind == "camera";
        if (node || kind == "group" || kind == "copy") CheckWords(line, kind == "group" ? 1 : 2);
        if (node) return AddNode(line, space);
        if (kind == "group") return ReadAll(line.inner, space);
        // Only the lines inside the part count; options on the part's own line have no effect.
        if (kind == "copy") return ReadAll(FindPart(line.words.at(1)).inner, space);
        AddSolid(line, space);
    }

    // Behind its own words, a line may only have the word mirror.
    static void CheckWords(const TextLine& line, size_t count) {
        for (size_t i = count; i < line.words.size(); ++i) {
            if (line.words[i] != "mirror") throw std::runtime_error("'" + line.words[i] + "' means nothing here");
        }
    }

    // A model's own animation goes before one of the same name from a used file.
    void AddAnimation(const TextLine& line) {
        const auto known = std::ranges::find_if(
            m_model.animations, [&](const TextLine& other) { return other.words[1] == line.words.at(1); });
        if (known == m_model.animations.end())
            m_model.animations.push_back(line);
        else if (!line.shared)
            *known = line;
    }

    const TextLine& FindPart(const std::string& name) {
        m_used.insert(name);
        const auto part = m_parts.find(name);
        if (part == m_parts.end()) throw std::runtime_error("there is no part '" + name + "'");
        return *part->second;
    }

    Placement ReadPlacement(const TextLine& line, bool mirrored) {
        Placement place;
        if (const std::string* at = line.Find("at")) {
            const auto known = m_places.find(*at);
            m_used.insert(*at);
            // A known place goes first; anything else must be three numbers.
            place.at = known == m_places.end() ? ReadVector(*at) : known->second;
        }
        if (const std::string* turn = line.Find("turn")) place.turn = TurnBy(ReadVector(*turn));
        // The option names a point to face, not a direction, so the position has to be known by
        // now. It replaces a turn on the same line.
        if (const std::string* look = line.Find("look")) place.turn = TurnTowards(ReadVector(*look) - place.at);
        if (const std::string* size = line.Find("size")) place.size = ReadNumbers(*size)[0];
        // The options are written as for the side that isn't mirrored, and the finished placement
        // is mirrored as a whole.
        return mirrored ? Placement{Mirrored(place.at), Mirrored(place.turn), place.size} : place;
    }

    void AddNode(const TextLine& line, const Space& space) {
        // The node keeps only position and turn. Its size is handed to the lines inside it below,
        // where it scales solids and the places of inner nodes.
        ModelNode node = {line.words.at(1), space.node, {space.place.at, space.place.turn}};
        if (const std::string* zoom = line.Find("zoom")) node.zoom = ReadNumbers(*zoom)[0];
        if (space.mirrored) node.name = MirroredName(node.name);
        // Kept as a number because the inner lines add nodes, which can move the list in memory. A
        // node goes in before its inner ones, so parents always stand before their children.
        const int number = int(m_model.nodes.size());
        m_model.nodes.push_back(node);
        ReadAll(line.inner, {number, {{}, {0, 0, 0, 1}, space.place.size}, space.mirrored});
    }

    void AddSolid(const TextLine& line, const Space& space) {
        const auto* kind = std::ranges::find(kSolids, line.words[0], [](auto& row) { return row.name; });
        if (kind == std::end(kSolids)) throw std::runtime_error("there is no '" + line.words[0] + "'");
        if (space.node < 0) throw std::runtime_error("a solid outside a node");
        ModelPiece piece = {kind->read(line, Sizes(line)), FindPieceColour(line)};
        // Has to come before the targets, which copy the solid's points and must match them one
        // for one.
        if (line.Has("flat")) MakeFlat(piece.solid);
        piece.thin = line.Has("thin");
        piece.soft = line.Has("soft");
        if (const std::string* picture = line.Find("picture")) {
            const std::string* tile = line.Find("tile");
            piece.picture = *picture;
            NoteName({*picture, line.place});
            piece.repeats = tile;
            // With around, the coordinates that the solid was made with stay as they are.
            if (line.Has("sides"))
                LayOnSides(piece.solid);
            else if (!line.Has("around"))
                Lay(piece.solid, tile ? ReadNumbers(*tile)[0] : 0);
        }
        // The targets copy points that already have their picture but aren't placed yet, so they
        // too are in the solid's own space.
        for (const TextLine& inner : line.inner) ReadingLine(inner, [&] { AddTarget(inner, piece); });
        Place(piece.solid.points, space);
        for (std::vector<SolidPoint>& target : piece.targets) Place(target, space);
        if (space.mirrored) {
            // Mirroring turns triangles inside out, and swapping two corners turns them back.
            for (auto& [a, b, c] : piece.solid.triangles) std::swap(b, c);
            // In a strip every other triangle runs the other way, so doubling the first point
            // shifts them all by one: 0,1,2,3 becomes 0,0,1,2,3, whose first triangle has no area.
            for (std::vector<int>& strip : piece.solid.strips) strip.insert(strip.begin(), strip.front());
        }
        m_model.nodes[space.node].pieces.push_back(std::move(piece));
    }

    static void Place(std::vector<SolidPoint>& points, const Space& space) {
        for (SolidPoint& point : points) {
            // Mirrors first, because the placement of a mirrored space is mirrored itself. Normals
            // are turned but neither moved nor scaled.
            if (space.mirrored) point.position = Mirrored(point.position), point.normal = Mirrored(point.normal);
            point.position = space.place.Put(point.position);
            point.normal = Turn(space.place.turn, point.normal);
        }
    }

    void AddTarget(const TextLine& line, ModelPiece& piece) {
        const int number = int(ReadNumbers(line.words.at(1)).at(0));
        if (line.words[0] != "target" || number < 1 || number > UINT8_MAX) {
            throw std::runtime_error("below a solid stands 'target' and a number from 1 to 255");
        }
        Vector size = {1, 1, 1};
        if (const std::string* text = line.Find("size")) size = ReadVector(*text);
        Placement place = ReadPlacement(line, false);
        // Here size has a number for each axis and is applied below. ReadPlacement took its first
        // number as the size of the whole, which would scale twice.
        place.size = 1;
        // Targets count from 1. When 3 comes first, 1 and 2 are left without points.
        piece.targets.resize(std::max(piece.targets.size(), size_t(number)));
        // Each target starts from the solid itself, not from another target, and holds whole
        // points rather than differences.
        std::vector<SolidPoint>& points = piece.targets[number - 1] = piece.solid.points;
        for (SolidPoint& point : points) {
            const Vector p = point.position, n = point.normal;
            point.position = place.Put({p.x * size.x, p.y * size.y, p.z * size.z});
            // Dividing by the size keeps a normal upright on a stretched surface, where
            // multiplying would tilt it.
            point.normal = Turn(place.turn, bUnit(Vector{n.x / size.x, n.y / size.y, n.z / size.z}));
        }
    }

    // The word that is no number, symbol or flag.
    Colour FindPieceColour(const TextLine& line) {
        std::vector<Colour> colours;
        for (size_t i = 1; i < line.words.size(); ++i) {
            const std::string& word = line.words[i];
            const bool flag = std::ranges::find(kFlags, word) != std::end(kFlags);
            // A symbol is passed over only on a slab; on any other solid its name is read as a
            // colour.
            if (flag || IsNumbers(word) || (line.words[0] == "slab" && FindSymbol(word))) continue;
            colours.push_back(ReadColour(word));
        }
        if (colours.size() > 1) throw std::runtime_error("a solid has one colour");
        // A solid without a colour is white and opaque.
        return colours.empty() ? Colour{1, 1, 1, 1} : colours[0];
    }

    Colour ReadColour(const std::string& name) {
        m_used.insert(name);
        const auto found = m_colours.find(name);
        // The model's own colours go before the known ones. A colour can thus be defined by an
        // earlier one, whose value it takes at that moment.
        return found == m_colours.end() ? FindColour(name) : found->second;
    }

    static std::string MirroredName(std::string name) {
        // Swaps the first left, or else the first right, wherever it stands: leftHand becomes
        // rightHand. Failing both, a leading l or r is swapped, so lHand becomes rHand.
        const size_t left = name.find("left"), right = name.find("right");
        if (left != std::string::npos) return name.replace(left, 4, "right");
        if (right != std::string::npos) return name.replace(right, 5, "left");
        if (name[0] == 'l' || name[0] == 'r') return (name[0] == 'l' ? 'r' : 'l') + name.substr(1);
        throw std::runtime_error("the twin of '" + name + "' needs a name: call one left and the other right");
    }

    const bool m_alternative;
    Model m_model;
    // These point into the lines given to Read, which have to outlive the reading.
    std::map<std::string, const TextLine*> m_parts;
    std::map<std::string, Colour> m_colours;
    std::map<std::string, Vector> m_places;
    std::map<std::string, std::string> m_named;  // in the model's own file, and where
    // Also collects numbers and common colours that were looked up, which does no harm, as only
    // the names above are checked against it.
    std::set<std::string> m_used;
};

}  // namespace

Model ReadModel(const std::filesystem::path& file, bool alternative) {
    // The lines last until this call returns, long enough for the parts that point to them.
    return ReadModel(ReadModelText(file), alternative);
}

Model ReadModel(const std::vector<TextLine>& lines, bool alternative) {
    return ModelReader(alternative).Read(lines);
}

Placement InModel(const Model& model, int node) {
    const ModelNode& n = model.nodes[node];
    // Goes up to the root, so the node's own placement is applied first and the root's last.
    return n.parent < 0 ? n.rest : InModel(model, n.parent).Put(n.rest);
}

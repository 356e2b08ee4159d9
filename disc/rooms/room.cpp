/*
 * Reads a room from its kits and its own file, then finishes and checks it. RoomReader::Read sorts
 * the sections of one file after the other into the room, but keeps those of the script raw, since
 * the kinds and tiles they need may come later. Finish reads them, changes the tiles for what is
 * dug and closed, and runs the checks. Mistakes gather in one list that is thrown between the
 * stages, so a stage begins only if none were found before it.
 */
#include "rooms/room.h"

#include <algorithm>
#include <stdexcept>

#include "resources/packageNames.h"
#include "rooms/roomChecks.h"
#include "rooms/roomSections.h"
#include "rooms/viewCheck.h"

std::string RoomPackage(const std::filesystem::path& file) {
    constexpr int kRooms = 40;
    for (int key = 0; key < kRooms; ++key) {
        const std::string package = RoomPackageNameDirect(key);
        // With the backslash the whole last part must match: hall.txt finds a package that ends in
        // \hall but not one that ends in \bighall.
        if (package.ends_with('\\' + file.stem().string())) return package;
    }
    throw SourceError(file.filename().string() + ":1: the game has no room of that name");
}

namespace {

void MarkShared(std::vector<TextLine>& lines) {
    for (TextLine& line : lines) {
        line.shared = true;
        MarkShared(line.inner);
    }
}

// Places in scenery: "@a+1,0,0" is the middle of a tile's floor. A line with a place of several tiles stands for
// one at each of them.
std::vector<TextLine> PutPlaces(const std::vector<TextLine>& lines, const TileMap& tiles) {
    std::vector<TextLine> placed;
    for (const TextLine& line : lines) {
        TextLine copy = line;
        // The lines within are placed first, so each copy of this line carries all of them.
        copy.inner = PutPlaces(line.inner, tiles);
        const auto at = copy.options.find("at");
        if (at == copy.options.end() || at->second[0] != '@') {
            placed.push_back(copy);
            continue;
        }
        ReadingPlace(line.place, [&] {
            const PlaceName name(at->second);
            const auto& [x, y, z] = name.step;
            for (const Tile& tile : tiles.Place(name.letter)) {
                // For tile {4, 1, 6} and a step of 1,0,0 this is 5.5, 1 and 6.5 tiles: x and z get
                // half a tile to reach the middle, y stays on the floor.
                at->second = std::to_string((float(tile.x) + x + 0.5f) * kTileSize) + ',' +
                             std::to_string((float(tile.y) + y) * kTileSize) + ',' +
                             std::to_string((float(tile.z) + z + 0.5f) * kTileSize);
                placed.push_back(copy);
            }
        });
    }
    return placed;
}

class RoomReader {
  public:
    explicit RoomReader(Room& room) : m_room(room) {}

    void Read(const std::filesystem::path& file, bool kit) {
        // A mistake ends only its own section, and the next ones are still read.
        for (const RoomSection& section : ReadRoomText(file))
            m_mistakes.Try(section.head.place, [&] { Add(section, file.parent_path(), kit); });
    }

    // Throws what was found if there is no sense in going on.
    void Finish() {
        m_mistakes.Throw();
        m_mistakes.Try("", [&] { m_room.scenery = PutPlaces(m_room.scenery, m_room.tiles); });
        std::vector<ScriptSection> script = ReadAll(m_script), finished = ReadAll(m_finished);
        m_mistakes.Throw();
        // Both scripts share one tile map, so what only the finished room digs is open from the
        // start.
        for (const std::vector<ScriptSection>* sections : {&script, &finished})
            for (const ScriptSection& section : *sections)
                if (section.dug) Dig(section);
        // After the digging, because the closed air ends at the first tile that is still there.
        for (const ScriptSection& section : script)
            if (section.closed) CloseAbove(section);
        AddOwnSections(m_room.tiles, script);
        // Must be set before the checks: they look up names here even when they check the
        // completed script.
        m_room.script = InOrder(script);
        m_room.completed = InOrder(Replace(script, finished));
        CheckRoom(m_room, m_room.script, m_mistakes);
        if (!finished.empty()) CheckRoom(m_room, m_room.completed, m_mistakes);
        m_mistakes.Throw();
        CheckView(m_room, m_mistakes);
        m_mistakes.Throw();
    }

  private:
    void Add(const RoomSection& section, const std::filesystem::path& folder, bool kit) {
        const std::string& kind = section.head.words.at(0);
        if (kind == "use") {
            // Looked for beside the file that names it, and read as a kit even if the room itself
            // asks for it.
            Read(folder / section.head.words.at(1), true);
        } else if (kind == "tiles") {
            for (const RoomLine& line : section.lines) {
                const TextLine words = ReadTextLine(line.text, line.place);
                if (!words.words.empty())
                    m_mistakes.Try(line.place, [&] { ReadingLine(words, [&] { m_room.tiles.AddKind(words); }); });
            }
        } else if (kind == "map") {
            m_room.tiles.AddMap(section, m_mistakes);
        } else if (kind == "kinds") {
            ReadKinds(section.lines, m_room.kinds);
        } else if (kind == "light") {
            // The last one read counts, so the room's own light replaces that of its kits.
            m_room.light = FindColour(section.head.words.at(1));
        } else if (kind == "pictures") {
            AddPictures(section.lines);
        } else if (kind == "scenery") {
            AddScenery(section.lines, folder, kit);
        } else if (kind == "script" || kind == "finished") {
            std::vector<RawSection>& all = kind == "script" ? m_script : m_finished;
            for (const RawSection& read : ReadSections(section.lines)) all.push_back(read);
        } else {
            throw std::runtime_error("there is no section '" + kind + "'");
        }
    }

    // A line that is indented further goes on with the one before.
    void AddPictures(const std::vector<RoomLine>& lines) {
        std::string name;
        for (const RoomLine& line : lines) {
            std::vector<std::string> words = Split(line.text, ' ');
            std::erase(words, "");
            if (words[0][0] == '#') continue;
            if (line.text[0] != ' ') {
                name = words[0];
                // Begins anew, so a picture of the room replaces a kit's picture of the same name
                // instead of adding to its words.
                m_room.pictures[name] = {{}, line.place};
                words.erase(words.begin());
            }
            // "floor texture cmpr 64x64" leaves the words texture, cmpr and 64x64 under floor, and
            // indented lines add theirs behind them.
            std::vector<std::string>& all = m_room.pictures[name].words;
            all.insert(all.end(), words.begin(), words.end());
        }
    }

    void AddScenery(const std::vector<RoomLine>& lines, const std::filesystem::path& folder, bool kit) {
        TextLines text(folder);
        for (const RoomLine& line : lines) text.Add(line.text, line.place);
        std::vector<TextLine> read = text.Take();
        if (kit) MarkShared(read);
        // Only the room's own scenery goes through PutPlaces later; the parts of kits stay as they
        // were read.
        std::vector<TextLine>& all = kit ? m_room.parts : m_room.scenery;
        all.insert(all.end(), read.begin(), read.end());
    }

    std::vector<ScriptSection> ReadAll(const std::vector<RawSection>& raw) {
        std::vector<ScriptSection> sections;
        for (const RawSection& section : raw) {
            m_mistakes.Try(section.keyword.place, [&] {
                for (const ScriptSection& read : ReadSection(section, m_room.kinds, m_room.tiles))
                    sections.push_back(read);
            });
        }
        return sections;
    }

    void Dig(const ScriptSection& block) {
        for (const Tile& tile : TilesOnWay(block)) {
            const TileKind* const kind = m_room.tiles.At(tile);
            // Noted and cleared all the same, so that the rest of the way is looked at too.
            // Mistakes with the same text are listed once.
            if (kind && kind->closed)
                m_mistakes.Add(block.place, "the way of \"" + block.name + "\" leads through '" + kind->name + "'");
            m_room.tiles.Clear(tile);
        }
    }

    // Where it is highest, the air above it is as solid as over a wall, up to what hangs there. There is room
    // enough to walk through below.
    void CloseAbove(const ScriptSection& gate) {
        constexpr int kHeadroom = 2;
        const std::vector<Tile> way = gate.Way();
        // There would be no highest place to take below.
        if (way.empty()) return;
        const Tile top = *std::ranges::max_element(way, {}, &Tile::y), size = gate.Size();
        // With the highest place at y = 3, heights 3 and 4 stay as they are and closing starts at
        // 5, over each tile that the gate covers.
        for (int x = top.x; x < top.x + size.x; ++x)
            for (int z = top.z; z < top.z + size.z; ++z)
                for (int y = top.y + kHeadroom; y < kRoomTiles && !m_room.tiles.At({x, y, z}); ++y)
                    m_room.tiles.Close({x, y, z});
    }

    Room& m_room;
    Mistakes m_mistakes;
    std::vector<RawSection> m_script, m_finished;
};

}  // namespace

void ReadRoom(const std::filesystem::path& file, Room& room) {
    const std::filesystem::path kits = file.parent_path() / "kits";
    // The second part of the name. A file that the game has no room for is refused here, before
    // anything is read.
    const std::string district = Split(RoomPackage(file), '\\')[1];
    RoomReader reader(room);
    // From the general to the particular, since later files replace the light and pictures of
    // earlier ones.
    reader.Read(kits / "shared.txt", true);
    reader.Read(kits / (district + ".txt"), true);
    reader.Read(file, false);
    reader.Finish();
}

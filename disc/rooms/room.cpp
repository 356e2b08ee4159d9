#include "rooms/room.h"

#include <algorithm>
#include <stdexcept>

#include "packing/bytes.h"
#include "resources/packageNames.h"
#include "rooms/ground.h"

constexpr int kRooms = 40;

std::string RoomPackage(const std::filesystem::path& file) {
    for (int key = 0; key < kRooms; ++key) {
        const std::string package = RoomPackageNameDirect(key);
        if (package.ends_with('\\' + file.stem().string())) return package;
    }
    throw std::runtime_error(file.filename().string() + ": the game has no room of that name");
}

namespace {

// Places in scenery: "@a+1,0,0" is the middle of the tile's floor.
void PutPlaces(std::vector<TextLine>& lines, const TileMap& tiles) {
    for (TextLine& line : lines) {
        for (const char* option : {"at", "look"}) {
            const auto value = line.options.find(option);
            if (value == line.options.end() || value->second[0] != '@') continue;
            ReadingPlace(line.place, [&] {
                const std::string& text = value->second;
                const auto place = tiles.Places().find(text.size() > 1 ? text[1] : '@');
                if (place == tiles.Places().end()) throw std::runtime_error("the map has no place '" + text + "'");
                std::vector<float> step = {0, 0, 0};
                if (text.size() > 2) step = ReadNumbers(text.substr(text[2] == '+' ? 3 : 2));
                const Tile tile = place->second[0];
                const float at[] = {float(tile.x) + step.at(0) + 0.5f, float(tile.y) + step.at(1),
                                    float(tile.z) + step.at(2) + 0.5f};
                value->second.clear();
                for (const float part : at) value->second += std::to_string(part * kTileSize) + ',';
                value->second.pop_back();
            });
        }
        PutPlaces(line.inner, tiles);
    }
}

void MarkShared(std::vector<TextLine>& lines) {
    for (TextLine& line : lines) {
        line.shared = true;
        MarkShared(line.inner);
    }
}

class RoomReader {
  public:
    explicit RoomReader(Room& room) : m_room(room) {}

    void Read(const std::filesystem::path& file, bool kit) {
        for (const RoomSection& section : ReadRoomText(file))
            ReadingPlace(section.head.place, [&] { Add(section, file.parent_path(), kit); });
    }

    void Finish() {
        PutPlaces(m_room.scenery, m_room.tiles);
        m_room.script = Resolve(m_script, m_room.kinds, m_room.tiles);
        m_room.finished = Resolve(m_finished, m_room.kinds, m_room.tiles);
    }

  private:
    void Add(const RoomSection& section, const std::filesystem::path& folder, bool kit) {
        const std::string& kind = section.head.words.at(0);
        if (kind == "use") {
            Read(folder / section.head.words.at(1), true);
        } else if (kind == "tiles") {
            for (const RoomLine& line : section.lines) {
                const TextLine words = ReadTextLine(line.text, line.place);
                if (!words.words.empty()) ReadingLine(words, [&] { m_room.tiles.AddKind(words); });
            }
        } else if (kind == "map") {
            m_room.tiles.AddMap(section);
        } else if (kind == "kinds") {
            AddKinds(section.lines, m_room.kinds);
        } else if (kind == "pictures") {
            for (const RoomLine& line : section.lines) AddPicture(line);
        } else if (kind == "scenery") {
            TextLines lines(folder);
            for (const RoomLine& line : section.lines) lines.Add(line.text, line.place);
            std::vector<TextLine> read = lines.Take();
            if (kit) MarkShared(read);
            std::vector<TextLine>& all = kit ? m_room.parts : m_room.scenery;
            all.insert(all.end(), read.begin(), read.end());
        } else if (kind == "script" || kind == "finished") {
            std::vector<ScriptSection>& all = kind == "script" ? m_script : m_finished;
            for (const ScriptSection& read : ReadScript(section.lines)) all.push_back(read);
        } else {
            throw std::runtime_error("there is no section '" + kind + "'");
        }
    }

    void AddPicture(const RoomLine& line) {
        std::vector<std::string> words = Split(line.text, ' ');
        std::erase(words, "");
        if (words[0][0] != '#') m_room.pictures[words[0]] = {{words.begin() + 1, words.end()}, line.place};
    }

    Room& m_room;
    std::vector<ScriptSection> m_script, m_finished;
};

}  // namespace

void ReadRoom(const std::filesystem::path& file, Room& room) {
    const std::filesystem::path kits = file.parent_path() / "kits";
    const std::string district = Split(RoomPackage(file), '\\')[1];
    RoomReader reader(room);
    reader.Read(kits / "shared.txt", true);
    reader.Read(kits / (district + ".txt"), true);
    reader.Read(file, false);
    reader.Finish();
}

Model MakeRoomModel(const Room& room) {
    std::vector<TextLine> lines = room.parts;
    TextLine node = ReadTextLine("node room", "");
    node.inner = room.scenery;
    lines.push_back(node);
    Model model = ReadModel(lines);
    for (ModelPiece& piece : MakeGround(room.tiles)) model.nodes[0].pieces.push_back(std::move(piece));
    return model;
}

std::vector<uint8_t> MakeTileData(const TileMap& tiles) {
    Bytes out;
    for (int z = 0; z < kRoomTiles; ++z) {
        for (int x = 0; x < kRoomTiles; ++x) {
            uint32_t column = 0;
            for (int y = 0; y < kRoomTiles; ++y) column |= uint32_t(tiles.IsSolid({x, y, z})) << y;
            out.U32(column);
        }
    }
    return out.Take();
}

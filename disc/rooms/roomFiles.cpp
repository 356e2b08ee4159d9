/*
 * Turns the room texts in a folder into lines that each describe one file of a package, has those
 * files made, and writes the packages. MakeRooms reads the lists of the other packages first,
 * because a room may borrow their models and pictures. RoomLines then reads the rooms in parallel
 * and gives each a RoomPackager, which collects lines and mistakes for that room alone. Doors are
 * checked once all rooms are read, as they concern two at a time.
 */
#include "rooms/roomFiles.h"

#include <algorithm>
#include <fstream>
#include <memory>
#include <mutex>
#include <stdexcept>

#include "packing/bytes.h"
#include "packing/disc.h"
#include "packing/threads.h"
#include "pictures/palette.h"
#include "rooms/roomChecks.h"
#include "rooms/roomModel.h"

// ---- A room's own files

static std::vector<uint8_t> MakeTileData(const Room& room) {
    // One 32-bit word for each column of tiles, with bit y set where the tile at height y is
    // solid: solid tiles at heights 0 and 2 give 5. x runs fastest and z slowest. The shift needs
    // kRoomTiles to be at most 32.
    Bytes out;
    for (int z = 0; z < kRoomTiles; ++z) {
        for (int x = 0; x < kRoomTiles; ++x) {
            uint32_t column = 0;
            for (int y = 0; y < kRoomTiles; ++y) column |= uint32_t(room.tiles.IsSolid({x, y, z})) << y;
            out.U32(column);
        }
    }
    return out.Take();
}

static std::vector<uint8_t> MakeScript(const Room& room) {
    const std::string text = WriteScript(room.script);
    return {text.begin(), text.end()};
}
static std::vector<uint8_t> MakeCompleted(const Room& room) {
    const std::string text = WriteScript(room.completed);
    return {text.begin(), text.end()};
}

// The maker is a template argument, so each use is a plain function of its own that fits into a
// DiscKind. It reads the room from its file again, since the source is all that it is given.
template <std::vector<uint8_t> (*make)(const Room& room)>
static DiscData Make(const DiscSource& source) {
    Room room;
    ReadRoom(source.File(), room);
    return {make(room)};
}

// Add keeps the address of a kind, so this table has to outlive the lines, and loops must take its
// entries by reference.
static const struct {
    const char* file;
    DiscKind kind;
} kOwnFiles[] = {{kGroundFile, {"roommesh", "ACTR", 1, Make<MakeRoomMesh>}},
                 {kShadowFile, {"roomshadow", "ACTR", 1, Make<MakeShadowFloor>}},
                 {"tiledata.qvx", {"roomtiles", "", 1, Make<MakeTileData>}},
                 {"script.cbs", {"roomscript", "", 1, Make<MakeScript>}},
                 {"completed.cbs", {"roomcompleted", "", 1, Make<MakeCompleted>}}};

// ---- Models and pictures that it needs

// Reading a model takes long, and rooms share them.
std::vector<std::string> PicturesOf(const std::filesystem::path& file) {
    // Rooms are packed in parallel and share this map. The lock is not held while a model is read,
    // so two threads may read the same one, and the later just stores its list again.
    static std::mutex guard;
    static std::map<std::filesystem::path, std::vector<std::string>> known;
    {
        const std::lock_guard lock(guard);
        if (const auto found = known.find(file); found != known.end()) return found->second;
    }
    std::vector<std::string> pictures;
    for (const ModelNode& node : ReadModel(file).nodes)
        for (const ModelPiece& piece : node.pieces) pictures.push_back(piece.picture);
    const std::lock_guard lock(guard);
    return known[file] = pictures;
}

namespace {

// Packs one room, once: Pack moves the lines out. It keeps references to the folder and the other
// lines, so both must outlive it.
class RoomPackager {
  public:
    RoomPackager(const std::filesystem::path& folder, const std::filesystem::path& file,
                 const std::vector<FileLine>& others)
        : m_folder(folder),
          m_others(others),
          m_package(RoomPackage(file)),
          m_place(PlaceOf(file, 1)),
          m_source(file.lexically_relative(folder).string()) {}

    std::vector<FileLine> Pack(const Room& room) {
        // These come first so that Has finds them when a MESH names the ground or the shadow
        // floor; AddModel would look for a source of them otherwise.
        for (const auto& [file, kind] : kOwnFiles) Add(file, kind, {m_source}, m_place);
        AddPictures(room, RoomPictures(room), m_place);
        for (const auto* script : {&room.script, &room.completed}) {
            for (const ScriptSection& section : *script) {
                const ScriptField* const mesh = section.Find("MESH");
                if (mesh) m_mistakes.Try(mesh->place, [&] { AddModel(room, *mesh); });
                const ScriptField* const robot = section.Find("ROBOTNAME");
                if (robot) CheckRobot(*robot);
            }
        }
        m_mistakes.Throw();
        return std::move(m_lines);
    }

  private:
    // Where the room names it; its first line when only a kit does.
    std::string FindLineWith(const std::string& word) const {
        std::ifstream file(m_folder / m_source);
        int number = 1;
        for (std::string line; std::getline(file, line); ++number)
            if (line.find(word) != line.npos) return PlaceOf(m_source, number);
        return m_place;
    }

    void Add(const std::string& name, const DiscKind& kind, const std::vector<std::string>& words,
             const std::string& place) {
        m_lines.push_back({m_package, true, name, &kind, {m_folder, words}, place});
    }

    bool Has(const std::string& name) const {
        return std::ranges::find(m_lines, name, &FileLine::name) != m_lines.end();
    }

    void CheckRobot(const ScriptField& robot) {
        std::string package = "robots\\" + Unquoted(robot.values[0]);
        // "Guard" is looked for as robots\guard. Only its package must exist; nothing is added to
        // the room.
        std::ranges::transform(package, package.begin(), [](char letter) { return char(std::tolower(letter)); });
        if (std::ranges::find(m_others, package, &FileLine::package) == m_others.end())
            m_mistakes.Add(robot.place, "there is no robot " + robot.values[0]);
    }

    // Not those of films, which are whole stages.
    auto FindOther(const std::string& name) const {
        return std::ranges::find_if(m_others, [&](const FileLine& line) {
            return line.name == name && !line.package.starts_with("films");
        });
    }

    // Minigames have some robots, too, but smaller.
    auto FindModel(const std::string& name) const {
        const std::string package = "robots\\" + name.substr(0, name.find('.'));
        const auto robot = std::ranges::find_if(
            m_others, [&](const FileLine& line) { return line.name == name && line.package == package; });
        return robot != m_others.end() ? robot : FindOther(name);
    }

    // Models of rooms lie in rooms/models. Robots and people have theirs on the disc already.
    void AddModel(const Room& room, const ScriptField& mesh) {
        const std::string name = Unquoted(mesh.values[0]);
        if (Has(name)) return;
        std::vector<std::string> words = {"rooms/models/" + name.substr(0, name.find('.')) + ".txt"};
        if (!std::filesystem::exists(m_folder / words[0])) {
            const auto other = FindModel(name);
            if (other == m_others.end())
                throw std::runtime_error("there is no " + words[0] + " for '" + name + "'");
            // The other package's source is used again for this room's copy. Its first word must
            // be the model's file, as PicturesOf reads it below.
            words = other->source.words;
        }
        Add(name, FindKind("model"), words, mesh.place);
        AddPictures(room, PicturesOf(m_folder / words[0]), mesh.place);
    }

    // The room's own picture wins over one from another package, and names that are already in are
    // skipped, so the list may hold repeats. If place is m_place, the pictures are those of the
    // room itself, and its text is searched for the line to blame.
    void AddPictures(const Room& room, const std::vector<std::string>& pictures, const std::string& place) {
        for (const std::string& name : pictures) {
            if (name.empty() || Has(name)) continue;
            const auto own = room.pictures.find(name);
            const auto other = FindOther(name);
            if (own != room.pictures.end())
                Add(name, FindKind("texture"), own->second.words, own->second.place);
            else if (other != m_others.end())
                Add(name, *other->kind, other->source.words, place);
            else
                m_mistakes.Add(place == m_place ? FindLineWith(name) : place,
                               "neither the room nor its kits have a picture '" + name + "'");
        }
    }

    const std::filesystem::path& m_folder;
    const std::vector<FileLine>& m_others;
    const std::string m_package, m_place, m_source;
    std::vector<FileLine> m_lines;
    Mistakes m_mistakes;
};

}  // namespace

static std::vector<FileLine> RoomLines(const std::filesystem::path& folder, const std::vector<FileLine>& others) {
    std::vector<std::filesystem::path> files;
    for (const auto& entry : std::filesystem::directory_iterator(folder / "rooms"))
        if (entry.path().extension() == ".txt") files.push_back(entry.path());
    // A directory is listed in no fixed order; sorting keeps the rooms' order the same from run to
    // run.
    std::ranges::sort(files, {}, RoomPackage);

    // Each thread writes only to its own index here and in lines, so no lock is needed. byName
    // later points into this array, which must not move.
    const std::unique_ptr<Room[]> rooms(new Room[files.size()]);
    std::vector<std::vector<FileLine>> lines(files.size());
    OnAllCores(files.size(), [&](size_t i) {
        ReadRoom(files[i], rooms[i]);
        lines[i] = RoomPackager(folder, files[i], others).Pack(rooms[i]);
    });

    Mistakes mistakes;
    std::map<std::string, const Room*> byName;
    for (size_t i = 0; i < files.size(); ++i) byName[files[i].stem().string()] = &rooms[i];
    CheckDoors(byName, mistakes);
    mistakes.Throw();

    std::vector<FileLine> all;
    for (const std::vector<FileLine>& room : lines) all.insert(all.end(), room.begin(), room.end());
    return all;
}

void MakeRooms(const std::filesystem::path& sources, const std::filesystem::path& disc,
               const std::filesystem::path& results) {
    constexpr uint32_t kFirstId = 0x10000;  // behind those of all other packages
    ReadPalette(sources / "palette.txt");
    std::vector<FileLine> known = ReadPackageLists(sources);
    const std::vector<FileLine> lines = RoomLines(sources, known);
    std::vector<DiscResult> made = MakeFiles(lines, results);
    // Joined only now: MakeFiles and Pack take the rooms' lines alone, while names are checked
    // across both. The check needs made, which is moved away after it.
    known.insert(known.end(), lines.begin(), lines.end());
    CheckNames(known, made, sources);
    WriteLoosePackages(Pack(lines, std::move(made), kFirstId), disc, "levels");
}

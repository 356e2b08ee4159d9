#include "rooms/roomFiles.h"

#include <algorithm>
#include <mutex>
#include <stdexcept>

#include "models/modelActor.h"
#include "packing/disc.h"
#include "packing/threads.h"
#include "pictures/palette.h"
#include "rooms/ground.h"
#include "rooms/room.h"

namespace {

constexpr char kGroundFile[] = "meshes\\room.obe", kShadowFile[] = "meshes\\shadow.obe";

// ---- What the writer adds to a script

std::vector<ScriptSection> OwnSections() {
    const auto actor = [](const char* name, const std::vector<std::string>& fields) {
        ScriptSection section = {"ACTOR", name, "", {}};
        for (const std::string& field : fields) section.fields.push_back({field, ""});
        return section;
    };
    return {actor("\"room\"", {"MESH", std::string("\"") + kGroundFile + '"', "WAYPOINTS", "1", "0", "0", "0"}),
            actor("\"shadow floor\"", {"MESH", std::string("\"") + kShadowFile + '"', "WAYPOINTS", "1", "0", "0",
                                       "0", "SHADOWMESH", "1"})};
}

// PLAYER first, since doors move him, and RESPAWN last, since it does so once more.
std::string WholeScript(const Room& room, bool finished) {
    std::vector<ScriptSection> sections = OwnSections();
    const std::vector<ScriptSection>& changes = room.finished;
    const auto replaced = [&](const ScriptSection& section) {
        return finished && std::ranges::find(changes, section.name, &ScriptSection::name) != changes.end();
    };
    std::ranges::remove_copy_if(room.script, std::back_inserter(sections), replaced);
    if (finished) sections.insert(sections.end(), changes.begin(), changes.end());
    std::ranges::stable_sort(sections, {}, [](const ScriptSection& section) {
        return section.keyword == "PLAYER" ? 0 : section.keyword == "RESPAWN" ? 2 : 1;
    });
    return WriteScript(sections);
}

}  // namespace

// ---- Contents

static std::vector<uint8_t> StoreStill(Model model) {
    LightModel(model);
    return StoreModel(model);
}

static DiscData MakeRoomTiles(const DiscSource& source) {
    Room room;
    ReadRoom(source.File(), room);
    return {MakeTileData(room.tiles)};
}

static DiscData MakeRoomGround(const DiscSource& source) {
    Room room;
    ReadRoom(source.File(), room);
    return {StoreStill(MakeRoomModel(room))};
}

static DiscData MakeRoomShadowFloor(const DiscSource& source) {
    Room room;
    ReadRoom(source.File(), room);
    Model model;
    model.nodes.push_back({"floor", -1, {}, 1, MakeShadowFloor(room.tiles)});
    return {StoreStill(std::move(model))};
}

static DiscData MakeRoomScript(const DiscSource& source) {
    Room room;
    ReadRoom(source.File(), room);
    const std::string script = WholeScript(room, source.item == "completed");
    return {{script.begin(), script.end()}};
}

static const DiscKind kTiles = {"roomtiles", "", 1, MakeRoomTiles},
                      kGround = {"roomground", "ACTR", 1, MakeRoomGround},
                      kShadowFloor = {"roomshadow", "ACTR", 1, MakeRoomShadowFloor},
                      kScript = {"roomscript", "", 1, MakeRoomScript};

namespace {

// ---- What a script names

// The pictures that a model needs; reading it takes long, and rooms share models.
std::set<std::string> PicturesOf(const std::filesystem::path& file) {
    static std::mutex guard;
    static std::map<std::filesystem::path, std::set<std::string>> known;
    {
        const std::lock_guard lock(guard);
        if (const auto found = known.find(file); found != known.end()) return found->second;
    }
    std::set<std::string> pictures;
    for (const ModelNode& node : ReadModel(file).nodes)
        for (const ModelPiece& piece : node.pieces) pictures.insert(piece.picture);
    const std::lock_guard lock(guard);
    return known[file] = pictures;
}

class Package {
  public:
    Package(const std::filesystem::path& folder, const std::filesystem::path& file,
            const std::vector<FileLine>& others)
        : m_folder(folder), m_file(file), m_others(others), m_package(RoomPackage(file)) {}

    std::vector<FileLine> Make() {
        Room room;
        ReadRoom(m_file, room);
        const std::string path = m_file.lexically_relative(m_folder).string();
        for (const auto& [name, kind] : {std::pair("tiledata.qvx", &kTiles),
                                         {kGroundFile, &kGround},
                                         {kShadowFile, &kShadowFloor},
                                         {"script.cbs", &kScript},
                                         {"completed.cbs", &kScript}})
            Add(name, *kind, {path}, m_file.filename().string());
        for (const auto* script : {&room.script, &room.finished})
            for (const ScriptSection& section : *script) AddModels(section);
        for (const ModelNode& node : MakeRoomModel(room).nodes)
            for (const ModelPiece& piece : node.pieces)
                m_pictures.insert({piece.picture, m_file.filename().string()});
        AddPictures(room);
        return std::move(m_lines);
    }

  private:
    void Add(const std::string& name, const DiscKind& kind, const std::vector<std::string>& words,
             const std::string& place) {
        FileLine line = {m_package, true, name, &kind, {m_folder, words}, place};
        line.source.item = name.substr(0, name.find('.'));
        m_lines.push_back(line);
    }

    bool Has(const std::string& name) const {
        return std::ranges::find(m_lines, name, &FileLine::name) != m_lines.end();
    }

    void AddModels(const ScriptSection& section) {
        for (size_t i = 1; i < section.fields.size(); ++i) {
            if (section.fields[i - 1].text != "MESH") continue;
            const ScriptWord& word = section.fields[i];
            const std::string name = word.text.substr(1, word.text.size() - 2);
            if (!Has(name)) ReadingPlace(word.place, [&] { AddModel(name, word.place); });
        }
    }

    // A room's own models lie in rooms/models; robots and people have theirs on the disc already.
    void AddModel(const std::string& name, const std::string& place) {
        std::string path = "rooms/models/" + name.substr(0, name.find('.')) + ".txt";
        std::vector<std::string> words = {path};
        if (!std::filesystem::exists(m_folder / path)) {
            const auto other = std::ranges::find(m_others, name, &FileLine::name);
            if (other == m_others.end())
                throw std::runtime_error("there is no model for '" + name + "' in rooms/models");
            words = other->source.words;
        }
        Add(name, FindKind("model"), words, place);
        for (const std::string& picture : PicturesOf(m_folder / words[0])) m_pictures.insert({picture, place});
    }

    void AddPictures(const Room& room) {
        for (const auto& [name, place] : m_pictures) {
            if (name.empty() || Has(name)) continue;
            const auto own = room.pictures.find(name);
            const auto other = std::ranges::find(m_others, name, &FileLine::name);
            if (own != room.pictures.end())
                Add(name, FindKind("texture"), own->second.words, own->second.place);
            else if (other != m_others.end())
                Add(name, FindKind("texture"), other->source.words, place);
            else
                throw SourceError(place + ": neither the room nor its kits have a picture '" + name + "'");
        }
    }

    const std::filesystem::path &m_folder, &m_file;
    const std::vector<FileLine>& m_others;
    const std::string m_package;
    std::vector<FileLine> m_lines;
    std::map<std::string, std::string> m_pictures;  // and who needs them
};

}  // namespace

// `lines` are those of the package lists: robots and people come from there.
static std::vector<FileLine> RoomFiles(const std::filesystem::path& folder, const std::vector<FileLine>& lines) {
    std::vector<std::filesystem::path> files;
    std::error_code error;
    for (const auto& entry : std::filesystem::directory_iterator(folder / "rooms", error))
        if (entry.path().extension() == ".txt") files.push_back(entry.path());
    std::vector<std::vector<FileLine>> made(files.size());
    OnAllCores(files.size(), [&](size_t i) { made[i] = Package(folder, files[i], lines).Make(); });
    std::vector<FileLine> all;
    for (const std::vector<FileLine>& room : made) all.insert(all.end(), room.begin(), room.end());
    return all;
}

void MakeRooms(const std::filesystem::path& sources, const std::filesystem::path& disc,
               const std::filesystem::path& results) {
    constexpr uint32_t kFirstId = 0x10000;  // behind those of all others
    ReadPalette(sources / "palette.txt");
    std::vector<FileLine> others = ReadPackageLists(sources);
    const std::vector<FileLine> lines = RoomFiles(sources, others);
    std::vector<DiscResult> made = MakeFiles(lines, results);
    others.insert(others.end(), lines.begin(), lines.end());
    CheckNames(others, made, sources);
    WriteLoosePackages(Pack(lines, std::move(made), kFirstId), disc, true);
}

/*
 * Reads a play's text into rooms, cast and actions, and writes the script that sets up the scene
 * from them. ReadPlay runs a PlayReader, whose constructor sorts the lines one by one and finds
 * the model of each actor; actions are kept as written, for the director. Rooms and actors get
 * their group and node numbers in the order of reading. Script and choreography refer to the same
 * things by these numbers, so a change in how they are given out affects both.
 */
#include "cutscenes/play.h"

#include <algorithm>
#include <stdexcept>

#include "packing/sources.h"
#include "scene/cutsceneWords.h"

// ---- Who plays

static std::string Upper(std::string word) {
    std::ranges::transform(word, word.begin(), [](char letter) { return char(std::toupper(letter)); });
    return word;
}

static bool IsScriptWord(const std::string& word) {
    return std::ranges::any_of(g_cutsceneEnumerations, [&](const _QGM_EnumDef& row) { return row.name == word; });
}

namespace {

class PlayReader {
  public:
    // The cast's file is read before the play, because FindModel searches m_people for each actor.
    explicit PlayReader(const std::filesystem::path& file)
        : m_folder(file.parent_path()), m_people(ReadModelText(m_folder / kCastFile)) {
        m_play.name = file.stem().string();
        for (const TextLine& line : ReadModelText(file)) ReadingPlace(line.place, [&] { Add(line); });
    }

    // Moves the play out, so the reader is of no use afterwards.
    Play Take() { return std::move(m_play); }

  private:
    void Add(const TextLine& line) {
        const std::string& word = line.words[0];
        if (word == "room" || word == "arena")
            AddRoom(line, word == "arena");
        else if (line.words.size() == 1 && line.options.contains("at") && !IsSpoken(line))
            AddActor(line);
        else
            m_play.actions.push_back(line);
    }

    void AddRoom(const TextLine& line, bool isArena) {
        // The values aren't used yet. Asking for them lets ReadingLine know these options;
        // RoomSections reads them later.
        ReadingLine(line, [&] {
            for (const char* option : {"ambient", "sun"}) line.Find(option);
        });
        m_play.rooms.push_back({line.words.at(1), isArena, int(m_play.rooms.size()) + 1, line});
    }

    void AddActor(const TextLine& line) {
        ReadingLine(line, [&] {
            for (const char* option : {"at", "to", "idle", "seen", "model"}) line.Find(option);
            const std::string* const shadow = line.Find("shadow");
            if (shadow && *shadow != "simple" && *shadow != "none")
                throw std::runtime_error("a shadow is simple or none, if it isn't as usual");
        });
        // Counts from 0: the first actor gets node 2 and group 10, the twentieth node 21 and group
        // 29. One more is refused, as his node would be the first mark's.
        const int number = int(m_play.cast.size());
        if (number == kMostActors) throw std::runtime_error("the stage is full");
        PlayActor actor = {
            .name = line.words[0], .node = kFirstNode + number, .group = kFirstGroup + number, .line = line};
        // Names must differ because lines find actors by them. Models may be shared, by giving
        // "model" to actors with different names.
        if (m_play.Find(actor.name)) throw std::runtime_error("there are two '" + actor.name + "'");
        const std::string* const model = line.Find("model");
        actor.model = model ? *model : actor.name;
        FindModel(actor);
        m_play.cast.push_back(actor);
    }

    // People stand in the cast's file. Robots have words of their own, and whatever else there is comes along.
    void FindModel(PlayActor& actor) const {
        const auto person =
            std::ranges::find_if(m_people, [&](const TextLine& row) { return row.words[0] == actor.model; });
        const std::string file = actor.model + ".txt";
        actor.keyword = "CHARACTER";
        if (person != m_people.end()) {
            // A person without a package leaves it empty, which tells PlayPackager to put the
            // model into the scene.
            const std::string *const package = person->Find("package"), *const lips = person->Find("lips");
            actor.package = package ? *package : "";
            actor.lips = lips ? *lips : "";
        } else if (std::filesystem::exists(m_folder / "../models/robots" / file)) {
            actor.keyword = "ROBOT";
            // The package of a robot is its model's name in capitals, provided the script knows
            // that word. Otherwise it stays empty, as for props.
            actor.package = IsScriptWord(Upper(actor.model)) ? Upper(actor.model) : "";
        }
        // The first folder with the file wins, so a prop goes before a person of the same name.
        // The file must exist even if the actor has a package.
        for (const char* folder :
             {"props", "../models/people", "../models/robots", "../models", "../rooms/models"}) {
            actor.modelFile = (m_folder / folder / file).lexically_normal();
            if (std::filesystem::exists(actor.modelFile)) return;
        }
        throw std::runtime_error("there is no model '" + actor.model + "'");
    }

    std::filesystem::path m_folder;
    std::vector<TextLine> m_people;
    Play m_play;
};

}  // namespace

const PlayActor* Play::Find(const std::string& actor) const {
    // The result points into the cast, so adding an actor may make it invalid.
    const auto found = std::ranges::find(cast, actor, &PlayActor::name);
    return found == cast.end() ? nullptr : &*found;
}

Play ReadPlay(const std::filesystem::path& file) { return PlayReader(file).Take(); }

// ---- The script

static std::string Option(const TextLine& line, const std::string& option, const std::string& usual) {
    const std::string* const value = line.Find(option);
    return value ? *value : usual;
}

static std::string Numbers(const TextLine& line, const std::string& option) {
    // "0.5,0.4,0.3" becomes "0.5 0.4 0.3", and a missing option "1 1 1".
    std::string numbers = Option(line, option, "1,1,1");
    std::ranges::replace(numbers, ',', ' ');
    return numbers;
}

static std::string RoomSections(const PlayRoom& room) {
    const TextLine& line = room.line;
    // The first room is visible from the start; the others stay hidden until the director shows
    // their group.
    const std::string start = " { PACKAGE " + Upper(room.name) + " GROUP " + std::to_string(room.group) +
                              (room.group > 1 ? " VISIBLE 0" : "");
    std::string text;
    if (room.isArena) {
        // Both meshes get the same group, so they appear and vanish together.
        for (const char* mesh : {"arena", "arenasky"})
            text += "ARENA" + start + " MESH \"meshes\\" + mesh + ".obe\" }\n";
    } else {
        text = "ROOM" + start + " MESH \"meshes\\room.obe\" SCRIPTTYPE " +
               (line.Has("finished") ? "COMPLETE" : "NORMAL") + (line.Has("empty") ? "_NOBLOCKS" : "") + " }\n";
    }
    // If one of the two is given, the other is written as "1 1 1". With neither there is no
    // section at all.
    if (line.Find("ambient") || line.Find("sun"))
        text += "LIGHTING { GROUP " + std::to_string(room.group) + " AMBIENTCOL " + Numbers(line, "ambient") +
                " SUNCOL " + Numbers(line, "sun") + " SUNDIR -1 3 -2 SHADOWDIR -1 5 -1 }\n";
    return text;
}

static std::string ActorSection(const PlayActor& actor) {
    // "complex" is what an actor gets without the option; a play can't write it, since AddActor
    // accepts just the other two.
    const std::string shadow = Upper(Option(actor.line, "shadow", "complex"));
    // The mesh must have the name that PlayPackager gives the model's file, "MODEL.obe" without a
    // folder.
    return actor.keyword + " { " + (actor.package.empty() ? "" : "PACKAGE " + actor.package + ' ') + "MESH \"" +
           actor.model + ".obe\" NODE " + std::to_string(actor.node) + " DEFAULTANIM \"" +
           Option(actor.line, "idle", "breathe") + "\" GROUP " + std::to_string(actor.group) + " SHADOW " + shadow +
           (shadow == "SIMPLE" ? " SHADOWWIDTH 0.9 SHADOWLENGTH 0.9" : "") +
           (Option(actor.line, "seen", "yes") == "no" ? " VISIBLE 0" : "") + " }\n";
}

std::string WriteScript(const Play& play) {
    std::string text;
    for (const PlayRoom& room : play.rooms) text += RoomSections(room);
    for (const PlayActor& actor : play.cast) text += ActorSection(actor);
    // The skeleton tells its waits and the changes of groups to node 0, so that node needs a
    // section too.
    return text + "CHARACTER { NODE 0 }\n";  // whoever lets time pass
}

/*
 * Turns each play in the cutscenes folder into lines for the disc's packer and has the packages
 * written. MakeCutscenes gathers the package lists, CutsceneLines adds what a PlayPackager derives
 * from each play, and the joined lines go through MakeFiles, CheckNames and Pack in turn. The
 * choreography and the script of a play are separate files made from the same text, by DirectPlay
 * and WriteScript. Pictures and sounds are looked up in the lists, so these must be complete
 * before the first play is packed.
 */
#include "cutscenes/cutsceneFiles.h"

#include <algorithm>
#include <stdexcept>

#include "cutscenes/director.h"
#include "cutscenes/play.h"
#include "packing/disc.h"
#include "pictures/palette.h"
#include "rooms/mistakes.h"
#include "rooms/roomFiles.h"

static DiscData MakeSkeleton(const DiscSource& source) {
    return {DirectPlay(source.File(), source.folder / "rooms")};
}

static DiscData MakeScript(const DiscSource& source) {
    const std::string text = WriteScript(ReadPlay(source.File()));
    return {{text.begin(), text.end()}};
}

static const DiscKind kSkeleton = {"choreography", "ACTR", 1, MakeSkeleton};
static const DiscKind kScript = {"cutscenescript", "", 1, MakeScript};

// "residential2" lies in "cutscenes\residential\scene2".
static std::string PackageOf(const Play& play) {
    // Splits at the first digit: in "residential2" that is index 11, so the district keeps its 11
    // letters and "2" goes behind "scene". A name without a digit, or with one at its start, can't
    // be split and is refused.
    const size_t number = play.name.find_first_of("0123456789");
    if (number == play.name.npos || number == 0)
        throw SourceError(play.name + ".txt:1: a play is called DISTRICT and its number");
    return "cutscenes\\" + play.name.substr(0, number) + "\\scene" + play.name.substr(number);
}

namespace {

// Keeps references to the folder and the lists, so both must outlive it. The constructor reads the
// play and so throws on a faulty one.
class PlayPackager {
  public:
    PlayPackager(const std::filesystem::path& folder, const std::filesystem::path& file,
                 const std::vector<FileLine>& others)
        : m_folder(folder), m_others(others), m_place(PlaceOf(file, 1)), m_play(ReadPlay(file)) {
        m_package = ::PackageOf(m_play);
        const std::string source = file.lexically_relative(folder).string();
        Add("spider.obe", kSkeleton, {source}, m_place);
        Add("script.cut", kScript, {source}, m_place);
    }

    std::vector<FileLine> Pack() {
        // An actor with a package has it named in the script; the others need their model in the
        // scene's own package.
        for (const PlayActor& actor : m_play.cast)
            if (actor.package.empty()) ReadingPlace(actor.line.place, [&] { AddModel(actor); });
        const std::string sounds = m_package + "sfx";
        if (std::ranges::find(m_others, sounds, &FileLine::package) == m_others.end())
            throw SourceError(m_place + ": cutscenes/packages has no '" + sounds + "' with its sounds");
        // Empties m_lines, so Pack works once for each packager.
        return std::move(m_lines);
    }

  private:
    void Add(const std::string& name, const DiscKind& kind, const std::vector<std::string>& words,
             const std::string& place) {
        m_lines.push_back({m_package, true, name, &kind, {m_folder, words}, place});
    }

    // With the pictures on it.
    void AddModel(const PlayActor& actor) {
        const std::string name = actor.model + ".obe";
        // Actors may share a model, and models a picture; the package gets one line for each name.
        if (Has(name)) return;
        Add(name, FindKind("model"), {actor.modelFile.lexically_relative(m_folder).string()}, actor.line.place);
        for (const std::string& picture : PicturesOf(actor.modelFile)) {
            if (picture.empty() || Has(picture)) continue;
            // Kind and source words are copied from the first listed line of that name, so the
            // picture is made the same way here; package and place are new.
            const auto other = std::ranges::find(m_others, picture, &FileLine::name);
            if (other == m_others.end()) throw std::runtime_error("the disc has no picture '" + picture + "'");
            Add(picture, *other->kind, other->source.words, actor.line.place);
        }
    }

    bool Has(const std::string& name) const {
        return std::ranges::find(m_lines, name, &FileLine::name) != m_lines.end();
    }

    const std::filesystem::path& m_folder;
    const std::vector<FileLine>& m_others;
    const std::string m_place;
    const Play m_play;
    std::string m_package;
    std::vector<FileLine> m_lines;
};

}  // namespace

// Sounds have package lists of their own.
static std::vector<FileLine> CutsceneLines(const std::filesystem::path& folder, std::vector<FileLine> others) {
    std::vector<FileLine> all = ReadPackageLists(folder / "cutscenes");
    others.insert(others.end(), all.begin(), all.end());
    Mistakes mistakes;
    for (const auto& entry : std::filesystem::directory_iterator(folder / "cutscenes")) {
        const std::filesystem::path& file = entry.path();
        if (file.extension() != ".txt" || file.filename() == kCastFile) continue;
        mistakes.Try(PlaceOf(file, 1), [&] {
            const std::vector<FileLine> lines = PlayPackager(folder, file, others).Pack();
            all.insert(all.end(), lines.begin(), lines.end());
        });
    }
    mistakes.Throw();
    // The directory comes in no fixed order. Sorting brings the lines of a package together, and a
    // stable sort keeps their order within it.
    std::ranges::stable_sort(all, {}, &FileLine::package);
    return all;
}

// What rooms name is in their own packages.
static bool IsFromPlay(const DiscName& name, const std::filesystem::path& sources) {
    // Cuts the place at its first colon: "residential2.txt:7" asks for "residential2.txt". Without
    // a colon the whole place is taken.
    return std::filesystem::exists(sources / "cutscenes" / name.place.substr(0, name.place.find(':')));
}

void MakeCutscenes(const std::filesystem::path& sources, const std::filesystem::path& disc,
                   const std::filesystem::path& results) {
    constexpr uint32_t kFirstId = 0x20000;  // behind those of rooms
    ReadPalette(sources / "palette.txt");
    std::vector<FileLine> known = ReadPackageLists(sources);
    const std::vector<FileLine> lines = CutsceneLines(sources, known);
    std::vector<DiscResult> made = MakeFiles(lines, results);
    for (DiscResult& result : made)
        std::erase_if(result.names, [&](const DiscName& name) { return !IsFromPlay(name, sources); });
    // CheckNames gets the lists and the plays' lines together. It must run before Pack, which
    // takes over the results by move.
    known.insert(known.end(), lines.begin(), lines.end());
    CheckNames(known, made, sources);
    WriteLoosePackages(Pack(lines, std::move(made), kFirstId), disc, "cutscenes");
}

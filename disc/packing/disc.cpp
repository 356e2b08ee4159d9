/*
 * Makes the disc's files on several threads, checks the names they mention, and writes them as
 * packages. Data goes from the lines to results with the same index, then into packages whose
 * frames fix every position before a byte is written. That lets threads write their parts of one
 * output independently. The order of the steps matters: names are checked before packing takes the
 * results over, and packages are framed before their sizes are asked for.
 */
#include "packing/disc.h"

#include <algorithm>
#include <fstream>
#include <numeric>
#include <stdexcept>

#include "packing/texts.h"
#include "packing/threads.h"
#include "packing/words.h"
#include "pictures/palette.h"

// ---- Files

std::vector<DiscResult> MakeFiles(const std::vector<FileLine>& lines, const std::filesystem::path& folder) {
    Results results(folder, lines);
    std::vector<DiscResult> made(lines.size());
    std::vector<size_t> order(lines.size());
    std::iota(order.begin(), order.end(), 0);
    // Kinds are pointers into one table, so this sorts by its rows, and files of the first rows
    // are begun first. For a texture, a music file and another texture, order becomes 1, 0, 2.
    std::ranges::stable_sort(order, {}, [&](size_t i) { return lines[i].kind; });
    OnAllCores(lines.size(), [&](size_t number) {
        const size_t i = order[number];
        const FileLine& line = lines[i];
        ReadingPlace(line.place, [&] {
            // Each call writes only the element of its own line, so the results keep the order of
            // the lines whatever the order of work.
            made[i] = results.Get(line);
            if (made[i].data.bytes.empty()) throw std::runtime_error("'" + line.name + "' is empty");
        });
    });
    results.RemoveOld();
    return made;
}

// Each begins with its name in quotes.
static std::set<std::string> EffectNames(const std::filesystem::path& folder) {
    std::set<std::string> names;
    for (const auto& entry : std::filesystem::directory_iterator(folder)) {
        ReadLines(entry.path(), [&](const std::string& line, const std::string&) {
            if (line.starts_with('"')) names.insert(Split(line, '"')[1]);
        });
    }
    return names;
}

void CheckNames(const std::vector<FileLine>& lines, const std::vector<DiscResult>& made,
                const std::filesystem::path& sources) {
    std::set<std::string> known;
    for (const FileLine& line : lines) known.insert(line.name);
    if (std::filesystem::exists(sources / "texts")) known.merge(TextKeys(sources / "texts"));
    if (std::filesystem::exists(sources / "effects")) known.merge(EffectNames(sources / "effects"));
    std::set<std::string> mistakes;
    for (const DiscResult& result : made) {
        for (const DiscName& name : result.names) {
            if (!known.contains(name.name)) mistakes.insert(name.place + ": the disc has no '" + name.name + "'\n");
        }
    }
    std::string text;
    for (const std::string& mistake : mistakes) text += mistake;
    if (!text.empty()) throw std::runtime_error(text.substr(0, text.size() - 1));
}

// ---- Packages

std::vector<DiscPackage> Pack(const std::vector<FileLine>& lines, std::vector<DiscResult> made, uint32_t id) {
    std::vector<DiscPackage> packages;
    for (size_t i = 0; i < lines.size(); ++i) {
        const FileLine& line = lines[i];
        DiscData& data = made[i].data;
        // Looks at the last package only, so the lines must be sorted by package, or one package
        // would be split into two of the same name.
        if (packages.empty() || packages.back().name != line.package)
            packages.push_back({line.package, line.loose});
        packages.back().files.push_back(
            {line.name, line.kind->tag, std::move(data.bytes), std::move(data.tail), data.tailWord});
    }
    // The loose ones come first, so that those in allpaks don't change them.
    std::vector<DiscPackage*> order;
    // Pointers are taken only now, as push_back could have moved the packages. Only the pointers
    // are reordered: with b loose among a, b and c, the ids after 0 are b 2, a 4 and c 6, while
    // the result stays in the order of the lines.
    for (DiscPackage& package : packages) order.push_back(&package);
    std::ranges::stable_partition(order, std::identity{}, &DiscPackage::loose);
    for (DiscPackage* package : order) package->frame = FramePackage(id += 2, package->files);
    return packages;
}

namespace {

// A file gets its name when it is whole.
class Output {
  public:
    // Gives the file its full size at once, so that parts can be put in any order; what nobody
    // writes reads as zeros. A leftover .part file is emptied first.
    Output(const std::filesystem::path& file, size_t size) : m_file(file), m_part(file.string() + ".part") {
        std::ofstream(m_part, std::ios::binary);
        std::filesystem::resize_file(m_part, size);
    }

    // From any thread.
    void Put(size_t place, const DiscPackage& package) const {
        // A stream for each call keeps threads from sharing a write position. Opened for reading
        // as well, the file keeps what others have written.
        std::fstream out(m_part, std::ios::binary | std::ios::in | std::ios::out);
        PutPackage(package.frame, package.files, [&](size_t part, const std::vector<uint8_t>& bytes) {
            out.seekp(std::streamoff(place + part));
            out.write(reinterpret_cast<const char*>(bytes.data()), std::streamsize(bytes.size()));
        });
        out.close();
        if (!out) throw std::runtime_error("could not write " + m_part.string());
    }

    void Finish() const { std::filesystem::rename(m_part, m_file); }

    // What is made from the file needn't be made again when nothing changed in it.
    void FinishIfChanged() const {
        if (std::filesystem::exists(m_file) && ReadText(m_file) == ReadText(m_part))
            std::filesystem::remove(m_part);
        else
            Finish();
    }

  private:
    std::filesystem::path m_file, m_part;
};

std::filesystem::path LooseFile(const std::filesystem::path& disc, std::string package) {
    std::ranges::replace(package, '\\', '/');
    return disc / (package + ".gcp");
}

}  // namespace

static void WriteLoosePackage(const DiscPackage& package, const std::filesystem::path& disc) {
    const std::filesystem::path file = LooseFile(disc, package.name);
    std::filesystem::create_directories(file.parent_path());
    const Output output(file, package.frame.places.back());
    output.Put(0, package);
    output.FinishIfChanged();
}

void WriteLoosePackages(const std::vector<DiscPackage>& packages, const std::filesystem::path& disc,
                        std::string_view folder) {
    OnAllCores(packages.size(), [&](size_t i) {
        if (packages[i].loose) WriteLoosePackage(packages[i], disc);
    });
    for (const auto& entry : std::filesystem::recursive_directory_iterator(disc)) {
        const std::filesystem::path& file = entry.path();
        const auto isFile = [&](const DiscPackage& package) {
            return package.loose && LooseFile(disc, package.name) == file;
        };
        // The first part of the path below the disc's folder: levels for levels/hall.gcp, and the
        // file's own name for one that lies at the top.
        const std::string top = file.lexically_relative(disc).begin()->string();
        const bool isOurs =
            folder.empty() ? std::ranges::find(kOwnFolders, top) == std::end(kOwnFolders) : top == folder;
        if (file.extension() == ".gcp" && file.stem() != "allpaks" && isOurs &&
            std::ranges::none_of(packages, isFile))
            std::filesystem::remove(file);
    }
}

static void WriteAllPackages(const std::vector<DiscPackage>& packages, const std::filesystem::path& disc) {
    std::vector<DiscFile> inner;
    for (const DiscPackage& package : packages) {
        if (package.loose) continue;
        inner.push_back({package.name + ".gcp", "", {}});
        // Only the size is needed to lay out allpaks. The contents are put straight into their
        // place afterwards, so allpaks is never held whole in memory.
        inner.back().room = package.frame.places.back();
    }
    DiscPackage allpaks = {"allpaks"};
    // Pack, starting from 0, gave out ids up to twice the number of packages, so this is the next
    // one: 8 for three packages.
    allpaks.frame = FramePackage(uint32_t(packages.size() + 1) * 2, inner);
    const Output output(disc / "allpaks.gcp", allpaks.frame.places.back());
    output.Put(0, allpaks);
    OnAllCores(packages.size(), [&](size_t i) {
        // Framing has sorted inner, so places are looked up by name. Loose packages aren't found
        // and are skipped.
        const auto place = std::ranges::find(inner, packages[i].name + ".gcp", &DiscFile::name);
        if (place != inner.end()) output.Put(allpaks.frame.places[place - inner.begin()], packages[i]);
    });
    output.Finish();
}

void MakeDisc(const std::filesystem::path& sources, const std::filesystem::path& disc,
              const std::filesystem::path& results) {
    ReadPalette(sources / "palette.txt");
    const std::vector<FileLine> lines = ReadPackageLists(sources);
    std::vector<DiscResult> made = MakeFiles(lines, results);
    CheckNames(lines, made, sources);
    std::filesystem::create_directories(disc);
    const std::vector<DiscPackage> packages = Pack(lines, std::move(made), 0);
    WriteAllPackages(packages, disc);
    WriteLoosePackages(packages, disc);
}

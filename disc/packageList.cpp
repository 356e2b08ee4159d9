/*
 * Turns the lists in the folder packages into the disc's files. Each line is split into words; a
 * package line picks or creates an entry in a map, and the lines after it add files to that entry
 * until the next package line. The map is shared by all lists and must be complete before packing
 * starts, since packing gives out the ids and empties the entries. Loose packages become images of
 * their own, while the others are wrapped as files into allpaks.gcp, packed last.
 */
#include "packageList.h"

#include <map>
#include <sstream>
#include <stdexcept>

#include "kinds.h"

struct Package {
    bool loose = false;
    std::vector<DiscFile> files;
};

static std::vector<std::string> Words(const std::string& line) {
    std::istringstream in(line.substr(0, line.find('#')));
    std::vector<std::string> words;
    for (std::string word; in >> word;) words.push_back(word);
    return words;
}

static DiscFile MakeFile(const std::string& name, const DiscKind& kind, const DiscSource& source) {
    DiscData data = kind.make(source);
    return {name, kind.tag, std::move(data.bytes), std::move(data.tail), data.tailWord};
}

// A * in the name stands for each item of the source.
static void AddFiles(std::vector<DiscFile>& files, const std::filesystem::path& folder,
                     const std::vector<std::string>& words) {
    if (words.size() < 2) throw std::runtime_error("a file needs a name and a kind");
    const std::string& name = words[0];
    const DiscKind& kind = FindKind(words[1]);
    DiscSource source{folder, {words.begin() + 2, words.end()}};
    const size_t star = name.find('*');
    if (star == std::string::npos) {
        // Without a backslash rfind gives npos, and adding 1 wraps it to 0, the start of the name.
        // For gui\start.bmp the item is start; without a dot it runs to the end.
        const size_t begin = name.rfind('\\') + 1;
        source.item = name.substr(begin, name.find('.', begin) - begin);
        files.push_back(MakeFile(name, kind, source));
        return;
    }
    if (!kind.items) throw std::runtime_error("a " + words[1] + " makes one file, not '" + name + "'");
    for (const std::string& item : kind.items(source)) {
        source.item = item;
        // Works on a copy of the name, so that the * is still at the same place for the next item.
        files.push_back(MakeFile(std::string(name).replace(star, 1, item), kind, source));
    }
}

using Packages = std::map<std::string, Package>;

static Package& FindPackage(Packages& packages, const std::vector<std::string>& words) {
    const bool loose = words.size() == 3 && words[2] == "loose";
    if (words.size() != (loose ? 3 : 2)) throw std::runtime_error("a package has a name, and may be loose");
    Package& package = packages.try_emplace(words[1], Package{loose, {}}).first->second;
    if (package.loose != loose) throw std::runtime_error("'" + words[1] + "' is loose in one list only");
    return package;
}

static void ReadList(Packages& packages, const std::filesystem::path& folder, const std::filesystem::path& list) {
    std::istringstream in(ReadText(list));
    // Points into the map, whose entries stay where they are when others are added. It starts as
    // null for each list, so a list can't go on with the package of the one before.
    Package* package = nullptr;
    int number = 0;
    for (std::string line; std::getline(in, line);) {
        ++number;
        try {
            const std::vector<std::string> words = Words(line);
            if (words.empty()) continue;
            if (words[0] == "package")
                package = &FindPackage(packages, words);
            else if (package)
                AddFiles(package->files, folder, words);
            else
                throw std::runtime_error("a file outside a package");
        } catch (const std::exception& error) {
            throw std::runtime_error(list.filename().string() + ":" + std::to_string(number) + ": " + error.what());
        }
    }
}

std::vector<DiscImage> MakeDisc(const std::filesystem::path& folder) {
    Packages packages;
    for (const std::filesystem::path& list : TextFiles(folder / "packages")) ReadList(packages, folder, list);
    std::vector<DiscImage> disc;
    std::vector<DiscFile> all;
    uint32_t id = 0;
    for (auto& [packageName, package] : packages) {
        // The map is sorted by name, so ids follow the names: three packages get 2, 4 and 6, and
        // allpaks gets 8.
        std::vector<uint8_t> bytes = WritePackage(id += 2, std::move(package.files));
        const std::string name = packageName + ".gcp";
        if (package.loose)
            disc.push_back({name, std::move(bytes)});
        else
            all.push_back({name, "", std::move(bytes)});
    }
    disc.push_back({"allpaks.gcp", WritePackage(id + 2, std::move(all))});
    return disc;
}

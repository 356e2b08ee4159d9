#include "packageList.h"

#include <sstream>
#include <stdexcept>

#include "kinds.h"

struct Package {
    std::string name;
    bool loose = false;
    std::vector<DiscFile> files;
};

static std::vector<std::string> Words(const std::string& line) {
    std::istringstream in(line.substr(0, line.find('#')));
    std::vector<std::string> words;
    for (std::string word; in >> word;) words.push_back(word);
    return words;
}

static DiscFile MakeFile(const std::filesystem::path& folder, const std::vector<std::string>& words) {
    if (words.size() < 2) throw std::runtime_error("a file needs a name and a kind");
    const DiscKind& kind = FindKind(words[1]);
    DiscData data = kind.make({folder, {words.begin() + 2, words.end()}});
    return {words[0], kind.tag, std::move(data.bytes), std::move(data.tail), data.tailWord};
}

static Package NewPackage(const std::vector<std::string>& words) {
    const bool loose = words.size() == 3 && words[2] == "loose";
    if (words.size() != (loose ? 3 : 2)) throw std::runtime_error("a package has a name, and may be loose");
    return {words[1], loose, {}};
}

static void ReadLine(std::vector<Package>& packages, const std::filesystem::path& folder, const std::string& line) {
    const std::vector<std::string> words = Words(line);
    if (words.empty()) return;
    if (words[0] == "package")
        packages.push_back(NewPackage(words));
    else if (packages.empty())
        throw std::runtime_error("a file outside a package");
    else
        packages.back().files.push_back(MakeFile(folder, words));
}

static std::vector<Package> ReadList(const std::filesystem::path& folder) {
    std::istringstream in(ReadText(folder / "packages.txt"));
    std::vector<Package> packages;
    int number = 0;
    for (std::string line; std::getline(in, line);) {
        ++number;
        try {
            ReadLine(packages, folder, line);
        } catch (const std::exception& error) {
            throw std::runtime_error("packages.txt:" + std::to_string(number) + ": " + error.what());
        }
    }
    return packages;
}

std::vector<DiscImage> MakeDisc(const std::filesystem::path& folder) {
    std::vector<DiscImage> disc;
    std::vector<DiscFile> all;
    uint32_t id = 0;
    for (Package& package : ReadList(folder)) {
        std::vector<uint8_t> bytes = WritePackage(id += 2, std::move(package.files));
        const std::string name = package.name + ".gcp";
        if (package.loose)
            disc.push_back({name, std::move(bytes)});
        else
            all.push_back({name, "", std::move(bytes)});
    }
    disc.push_back({"allpaks.gcp", WritePackage(id + 2, std::move(all))});
    return disc;
}

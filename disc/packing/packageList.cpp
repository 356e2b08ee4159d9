/*
 * Turns the package lists into one line for each file of the disc, sorted by package. One reader
 * goes through all lists: package lines set the package that the following files belong to, draw
 * lines store drawings, and other lines are expanded, completed and checked file by file. The
 * current package and the drawings are forgotten at each new list, but known packages and files
 * are kept, so that clashes between lists are found.
 */
#include "packing/packageList.h"

#include <algorithm>
#include <map>
#include <stdexcept>

#include "packing/words.h"
#include "pictures/patterns.h"

namespace {

// Corners take up a whole piece. The edge is a tenth of it.
constexpr char kFrameEdge[] = ":flat:size=1:corner=0.6667", kFrameFill[] = ":flat:size=0.9333:corner=0.6429";
constexpr size_t kFramePieces = 9;

// ---- Drawings

class Drawings {
  public:
    void Clear() { m_drawings.clear(); }

    void Add(const WordList& words) {
        if (words.size() < 4) throw std::runtime_error("a drawing needs a name, a size and a layer");
        // Layers are resolved when the drawing is added, so it can build on drawings above it but
        // not on later ones. A second drawing of the same name replaces the first.
        m_drawings[words[1]] = {words[2], Put({words.begin() + 3, words.end()})};
    }

    // Puts the layers of drawings in the place of their names.
    WordList Put(const WordList& words) const {
        constexpr std::string_view kCut = "cut=";
        WordList layers;
        for (const std::string& word : words) {
            const bool isPiece = word.starts_with(kCut);
            const size_t comma = std::min(word.find(','), word.size());
            const auto found = m_drawings.find(isPiece ? word.substr(kCut.size(), comma - kCut.size()) : word);
            if (found != m_drawings.end()) {
                const auto& [size, drawn] = found->second;
                // For a drawing door of size 64x64, cut=door,0,32 becomes of=64x64,0,32, followed
                // by the door's layers.
                if (isPiece) layers.push_back("of=" + size + word.substr(comma));
                layers.insert(layers.end(), drawn.begin(), drawn.end());
            } else if (isPiece) {
                throw std::runtime_error("there is no drawing for '" + word + "'");
            } else {
                layers.push_back(word);
            }
        }
        return layers;
    }

  private:
    std::map<std::string, std::pair<std::string, WordList>> m_drawings;  // size and layers
};

// The words of a texture for one of the nine pieces of a box, from FORMAT WIDTHxHEIGHT FILL EDGE [LAYER...].
WordList FramePiece(const WordList& words, int number) {
    if (words.size() < 4) throw std::runtime_error("a frame needs a format, a size and two colours");
    const std::vector<std::string> size = Split(words[1], 'x');
    const int width = ToWholeNumber(size[0]), height = ToWholeNumber(size.at(1));
    const std::string whole = std::to_string(width * 3) + "x" + std::to_string(height * 3);
    // Pieces are counted row by row from 0. For 16x8, number 5 is column 2 of row 1: its place is
    // 32,8 in a whole of 48x24.
    const std::string place = std::to_string(width * (number % 3)) + "," + std::to_string(height * (number / 3));
    // The fill leaves a tenth of a piece free at each side. That is a thirtieth of the box, twice,
    // so 1 - 2/30 = 0.9333 of its size remains.
    WordList piece = {words[0], words[1], "of=" + whole + "," + place, "box:" + words[3] + kFrameEdge,
                      "box:" + words[2] + kFrameFill};
    piece.insert(piece.end(), words.begin() + 4, words.end());
    return piece;
}

// ---- Lists

class ListReader {
  public:
    explicit ListReader(const std::filesystem::path& folder) : m_folder(folder) {}

    void Read(const std::filesystem::path& list) {
        m_package.clear();
        m_drawings.Clear();
        ReadWords(list, [&](const WordList& words, const std::string& place) {
            if (words[0] == "package")
                BeginPackage(words, place);
            else if (words[0] == "draw")
                for (const WordList& drawing : Expand(words, words.size(), m_folder)) m_drawings.Add(drawing);
            else if (m_package.empty())
                throw std::runtime_error("a file outside a package");
            else
                AddFiles(words, place);
        });
        // The next package line would notice an empty package, but the last one of a list has none
        // after it. The error names the package's own line.
        if (m_isEmpty) throw SourceError(m_packagePlace + ": a package needs a file");
    }

    std::vector<FileLine> Take() {
        // Pack needs the files of a package side by side, even if several lists add to it. Within
        // a package they keep the order in which they were read.
        std::ranges::stable_sort(m_files, {}, &FileLine::package);
        return std::move(m_files);
    }

  private:
    void BeginPackage(const WordList& words, const std::string& place) {
        if (m_isEmpty) throw SourceError(m_packagePlace + ": a package needs a file");
        m_loose = words.size() == 3 && words[2] == "loose";
        if (words.size() != (m_loose ? 3 : 2)) throw std::runtime_error("a package has a name, and may be loose");
        m_package = words[1];
        m_packagePlace = place;
        m_isEmpty = true;
    }

    void AddFiles(const WordList& words, const std::string& place) {
        if (words.size() < 2) throw std::runtime_error("a file needs a name and a kind");
        // The package goes in front, which shifts the rest by one: 0 is the package, 1 the name, 2
        // the kind, and the source begins at 3.
        WordList pattern = {m_package};
        pattern.insert(pattern.end(), words.begin(), words.end());
        const std::vector<WordList> lines = Expand(pattern, 3, m_folder);
        const bool isFrame = words[1] == "frame";
        if (isFrame && lines.size() != kFramePieces) throw std::runtime_error("a frame has nine names");
        for (size_t i = 0; i < lines.size(); ++i) {
            WordList source(lines[i].begin() + 3, lines[i].end());
            // The position among the expanded names decides which piece it is, so the nine names
            // must come row by row. A frame's own layers aren't looked up among the drawings.
            source = isFrame ? FramePiece(source, int(i)) : m_drawings.Put(source);
            AddItems({lines[i][0],
                      m_loose,
                      lines[i][1],
                      &FindKind(isFrame ? "texture" : lines[i][2]),
                      {m_folder, source},
                      place});
        }
    }

    // A * that is left in a name stands for each item of the source.
    void AddItems(FileLine file) {
        // Counts the words after drawings were replaced by their layers, not those on the line.
        if (file.source.words.size() > file.kind->words)
            throw std::runtime_error("'" + file.source.words.back() + "' means nothing to a " + file.kind->name);
        const size_t star = file.name.find('*');
        if (star == std::string::npos) {
            const size_t begin = file.name.rfind('\\') + 1;
            file.source.item = file.name.substr(begin, file.name.find('.', begin) - begin);
            return Add(file);
        }
        if (!file.kind->items)
            throw std::runtime_error("a " + std::string(file.kind->name) + " makes one file, not '" + file.name +
                                     "'");
        const std::string name = file.name;
        for (const std::string& item : file.kind->items(file.source)) {
            file.source.item = item;
            file.name = std::string(name).replace(star, 1, item);
            Add(file);
        }
    }

    void Add(const FileLine& file) {
        CheckFileName(file.name);
        // emplace keeps an entry that is there already, so the first file of a package decides
        // whether it is loose, and the later ones must agree.
        const auto [loose, isNewPackage] = m_packages.emplace(file.package, file.loose);
        if (loose->second != file.loose)
            throw std::runtime_error("'" + file.package + "' is loose in one list only");
        const auto [known, isNew] = m_places.emplace(std::pair(file.package, file.name), file.place);
        if (!isNew) throw std::runtime_error("there are two '" + file.name + "', the other at " + known->second);
        m_files.push_back(file);
        m_isEmpty = false;
    }

    std::filesystem::path m_folder;
    std::string m_package, m_packagePlace;
    // m_isEmpty means that a package has begun and has no file yet. It is false at first, so that
    // the first package line isn't taken for the end of an empty package.
    bool m_loose = false, m_isEmpty = false;
    Drawings m_drawings;  // of this list

    std::vector<FileLine> m_files;
    std::map<std::string, bool> m_packages;                               // whether they are loose
    std::map<std::pair<std::string, std::string>, std::string> m_places;  // of packages' files
};

}  // namespace

std::vector<FileLine> ReadPackageLists(const std::filesystem::path& folder) {
    ListReader reader(folder);
    for (const std::filesystem::path& list : TextFiles(folder / "packages")) reader.Read(list);
    return reader.Take();
}

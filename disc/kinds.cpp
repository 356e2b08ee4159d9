/*
 * Ties the name of each kind of disc data to the function that makes it, and holds the file
 * reading that makers share. FindKind searches the table by name and throws on an unknown one, so
 * a new kind needs only a row here.
 */
#include "kinds.h"

#include <algorithm>
#include <fstream>
#include <sstream>
#include <stdexcept>

#include "collisionMesh.h"
#include "fonts.h"
#include "modelActor.h"
#include "modelCollision.h"
#include "modelSet.h"
#include "sounds.h"
#include "texts.h"
#include "textures.h"

static DiscData MakeData(const DiscSource& source) {
    const std::string text = ReadText(source.File());
    return {{text.begin(), text.end()}};
}

// The columns are the name in the sources, a tag of four letters or none, the maker and, for some
// kinds, a function for their items.
static const DiscKind g_kinds[] = {
    {"data", "", MakeData},                                // FILE, as it is
    {"strings", "STAB", MakeStringTable},                  // FOLDER of texts
    {"keys", "", MakeKeyHeader},                           // the same FOLDER
    {"collision", "CMES", MakeCollisionMesh},              // FILE of triangles and boxes
    {"movingcollision", "ACOL", MakeMovingCollisionMesh},  // FILE: see modelCollision.h
    {"model", "ACTR", MakeActor},                          // FILE: see model.h
    {"set", "SET ", MakeSet},                              // FILE SIZE: see modelSet.h
    {"texture", "TEXR", MakeTexture},                      // see textures.h
    {"splash", "SPLA", MakeTexture},                       // the same
    {"font", "FONT", MakeFont},                            // see fonts.h
    {"sample", "SAMP", MakeSample, SampleItems},           // see sounds.h for these
    {"music", "ASTR", MakeMusic},
    {"speech", "ASTR", MakeSpeech, SpokenItems},
    {"lipsync", "LIPS", MakeLipSync, SpokenItems},
    {"noise", "SAMP", MakeNoise, NoiseItems},
};

const DiscKind& FindKind(const std::string& name) {
    for (const DiscKind& kind : g_kinds)
        if (kind.name == name) return kind;
    throw std::runtime_error("there is no kind '" + name + "'");
}

std::string ReadText(const std::filesystem::path& file) {
    // Binary mode keeps each byte as it is, which "data" relies on.
    std::ifstream in(file, std::ios::binary);
    if (!in) throw std::runtime_error("there is no file '" + file.filename().string() + "'");
    std::ostringstream text;
    // An empty file sets the fail bit of text here, yet str() still gives the empty string.
    text << in.rdbuf();
    return text.str();
}

std::vector<std::filesystem::path> TextFiles(const std::filesystem::path& folder) {
    // A path that is no folder comes back alone and untested, so a missing file shows up only when
    // it is read.
    if (!std::filesystem::is_directory(folder)) return {folder};
    std::vector<std::filesystem::path> files;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder))
        if (entry.path().extension() == ".txt") files.push_back(entry.path());
    // Folders are listed in no fixed order, and sorting makes the result the same everywhere.
    std::ranges::sort(files);
    return files;
}

#include "packing/kinds.h"

#include <algorithm>
#include <array>
#include <sstream>
#include <stdexcept>

#include "models/collisionMesh.h"
#include "models/modelActor.h"
#include "models/modelCollision.h"
#include "models/modelSet.h"
#include "packing/texts.h"
#include "packing/words.h"
#include "pictures/fonts.h"
#include "pictures/textures.h"
#include "sounds/sounds.h"

// Notes a word of a script that names a text or a file.
static void NoteWord(const std::string& word, const std::string& place) {
    const auto endsWord = [&](const char* ending) { return word.ends_with(ending); };
    if (word.starts_with("STR_") || std::ranges::any_of(std::array{".bmp", ".tga", ".wav", ".obe"}, endsWord))
        NoteName({word, place});
}

static void NoteWords(const std::string& line, const std::string& place) {
    const std::vector<std::string> parts = Split(line, '"');
    for (size_t i = 0; i < parts.size(); ++i) {
        if (i % 2) NoteWord(parts[i], place);  // it stood in quotes, and may have blanks
        std::istringstream in(i % 2 ? "" : parts[i]);
        for (std::string word; in >> word;) NoteWord(word.substr(0, word.find_first_of(",;(){}")), place);
    }
}

static DiscData MakeData(const DiscSource& source) {
    ReadLines(source.File(), NoteWords);
    const std::string text = ReadText(source.File());
    return {{text.begin(), text.end()}};
}

constexpr size_t kMany = 10000;

static const DiscKind g_kinds[] = {
    {"music", "ASTR", 1, MakeMusic},                          // SCORE: see sounds.h
    {"model", "ACTR", 3, MakeActor},                          // FILE [alt] [only=ANIMATION]: see model.h
    {"set", "SET ", 2, MakeSet},                              // FILE SIZE: see modelSet.h
    {"data", "", 1, MakeData},                                // FILE, as it is
    {"strings", "STAB", 1, MakeStringTable},                  // FOLDER of texts
    {"keys", "", 1, MakeKeyHeader},                           // the same FOLDER
    {"collision", "CMES", 1, MakeCollisionMesh},              // FILE of triangles and boxes
    {"movingcollision", "ACOL", 1, MakeMovingCollisionMesh},  // FILE: see modelCollision.h
    {"texture", "TEXR", kMany, MakeTexture},                  // see textures.h
    {"splash", "SPLA", kMany, MakeTexture},                   // the same
    {"font", "FONT", 3, MakeFont},                            // see fonts.h
    {"sample", "SAMP", kMany, MakeSample, SampleItems},       // see sounds.h for these
    {"tune", "SAMP", 2, MakeTune},
    {"noise", "SAMP", kMany, MakeNoise, NoiseItems},
    {"cry", "SAMP", 2, MakeCry},
    {"speech", "ASTR", 1, MakeSpeech, SpokenItems},
    {"lipsync", "LIPS", 1, MakeLipSync, SpokenItems},
};

const DiscKind& FindKind(const std::string& name) {
    for (const DiscKind& kind : g_kinds)
        if (kind.name == name) return kind;
    throw std::runtime_error("there is no kind '" + name + "'");
}

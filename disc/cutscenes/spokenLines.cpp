/*
 * Picks the spoken lines out of a play's text and splits each into voice name, speaker, sentence
 * and place.
 */
#include "cutscenes/spokenLines.h"

// The number of the word that names the speaker.
static size_t SpeakerWord(const TextLine& line) { return line.words[0] == "meanwhile" && line.words.size() > 1; }

bool IsSpoken(const TextLine& line) { return line.words[SpeakerWord(line)].ends_with(':'); }

std::vector<PlayLine> SpokenLinesOf(const std::filesystem::path& play) {
    std::vector<PlayLine> spoken;
    for (const TextLine& line : ReadModelText(play)) {
        if (!IsSpoken(line)) continue;
        const size_t who = SpeakerWord(line);
        // The number counts spoken lines alone, from 1, so a line put in between changes the names
        // of those after it.
        const std::string name = play.stem().string() + '_' + std::to_string(spoken.size() + 1);
        std::string sentence;
        for (size_t i = who + 1; i < line.words.size(); ++i) sentence += line.words[i] + ' ';
        spoken.push_back({name, line.words[who].substr(0, line.words[who].size() - 1), sentence, line.place});
    }
    return spoken;
}

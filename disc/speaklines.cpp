// Writes down what is said, to listen to it and to measure how well it is understood:
//     speaklines FOLDER [FILE]
// makes a NAME.wav of each line, and list.tsv with their names, speakers and sentences. They are the lines of all
// cutscenes, or those of a file such as speech/halden.txt.
#include <cstdio>
#include <fstream>

#include "packing/threads.h"
#include "sounds/loudness.h"
#include "sounds/speech.h"
#include "sounds/synth.h"

constexpr int kRate = 16000;  // as speech recognisers want it
constexpr float kLoudness = -20;

struct WavHeader {
    char riff[4] = {'R', 'I', 'F', 'F'};
    uint32_t bytesBehind;
    char format[8] = {'W', 'A', 'V', 'E', 'f', 'm', 't', ' '};
    uint32_t formatBytes = 16;
    uint16_t isPcm = 1, channels = 1;
    uint32_t rate = kRate, bytesPerSecond = kRate * 2;
    uint16_t bytesPerSample = 2, bits = 16;
    char data[4] = {'d', 'a', 't', 'a'};
    uint32_t dataBytes;
};

static void WriteWav(const std::filesystem::path& file, std::vector<float> sound) {
    Level({&sound, 1}, kRate, kLoudness);
    const std::vector<int16_t> samples = ToSamples(sound);
    const uint32_t bytes = uint32_t(samples.size() * sizeof samples[0]);
    const WavHeader header = {.bytesBehind = uint32_t(sizeof(WavHeader) - 8 + bytes), .dataBytes = bytes};
    std::ofstream out(file, std::ios::binary);
    out.write(reinterpret_cast<const char*>(&header), sizeof header);
    out.write(reinterpret_cast<const char*>(samples.data()), bytes);
}

int main(int argc, char** argv) {
    if (argc != 2 && argc != 3) return std::fprintf(stderr, "usage: speaklines FOLDER [FILE]\n"), 2;
    const std::filesystem::path folder = argv[1];
    const std::filesystem::path source = std::filesystem::path(SOURCES) / (argc == 3 ? argv[2] : "cutscenes");
    try {
        std::filesystem::create_directories(folder);
        const std::vector<PlayLine> lines = LinesIn(source);
        OnAllCores(lines.size(), [&](size_t i) {
            WriteWav(folder / (lines[i].name + ".wav"), SayLine(source, lines[i].name, kRate).sound);
        });
        std::ofstream list(folder / "list.tsv");
        for (const PlayLine& line : lines) list << line.name << '\t' << line.who << '\t' << line.sentence << '\n';
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}

/*
 * Makes the data of sound files from the words of their package line. The Make functions get a
 * wave of floats from layers, a score or a spoken line, bring it to a set loudness, turn it into
 * 16-bit samples and hand it to StoreSample or, by way of StoreSound, to StoreStream. Lip sync
 * takes its bytes straight from the spoken line. A stream is cut into parts of SamplesInTwoBlocks
 * samples, and playing a score, bending, encoding and storing must agree on that number.
 */
#include "sounds/sounds.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <stdexcept>

#include "packing/bytes.h"
#include "packing/words.h"
#include "sounds/adpcm.h"
#include "sounds/loudness.h"
#include "sounds/score.h"
#include "sounds/speech.h"
#include "sounds/synth.h"

constexpr float kEffectLoudness = -16, kMusicLoudness = -13, kSpeechLoudness = -16;  // LUFS
constexpr int kMusicRate = 48000, kSpeechRate = 24000, kNoiseRate = 24000, kTuneRate = 32000;

// ---- ADPCM headers

struct AdpcmHeader {
    // Each frame has 16 half bytes, the first two being its header. So sample 0 is at 2, and
    // sample 14, the first of the next frame, at 18.
    uint32_t start = 0, end = 0, loop = 0;  // half bytes from the start of the data
    uint8_t firstFrameByte = 0;
    std::array<int32_t, 2> before = {};  // the samples before the first, the last one first
};

static void AddHeader(Bytes& out, const AdpcmEncoder& encoder, const AdpcmHeader& header) {
    out.Zeros(16);
    out.U32(header.start);
    out.U32(header.end);
    out.U32(header.loop);
    for (const auto& predictor : encoder.Predictors())
        for (int16_t coefficient : predictor) out.U16(uint16_t(coefficient));
    out.U16(0);                    // gain
    for (int i = 0; i < 2; ++i) {  // at the start, and each time it begins again
        // The same values serve for both, because a loop goes back to the very first sample.
        out.U16(header.firstFrameByte);
        for (int32_t sample : header.before) out.U16(uint16_t(sample));
    }
    out.Zeros(22);
}

// ---- Samples

std::vector<uint8_t> StoreSample(std::span<const int16_t> samples, uint32_t hertz, bool adpcm, uint32_t playFlags,
                                 bool loops) {
    constexpr size_t kAlignment = 32;
    Bytes out;
    out.U32(uint32_t(samples.size()));
    out.U32(hertz);
    out.U16(16);
    out.U16(1);
    out.U32(playFlags);
    out.U32(0);
    out.U32(adpcm);
    out.Zeros(8);
    if (adpcm) {
        AdpcmEncoder encoder(samples);
        std::array<int32_t, 2> before = {};
        // The start of a loop is predicted from its last two samples, since the decoder comes to
        // it from there. This needs at least two samples; without a loop, one is enough.
        if (loops) before = {samples[samples.size() - 1], samples[samples.size() - 2]};
        encoder.Restart(before);
        std::vector<uint8_t> data;
        for (size_t i = 0; i < samples.size(); i += kAdpcmFrameSamples) encoder.Encode(samples.subspan(i), &data);
        // The end is the address of the last sample, not of the one behind it. With 20 samples
        // last is 19, which is place 5 in frame 1: 16 + 2 + 5 = 23.
        const size_t last = samples.size() - 1;
        const size_t end = last / kAdpcmFrameSamples * 16 + 2 + last % kAdpcmFrameSamples;
        // data[0] is the first byte of the first frame, so the header can't be written before the
        // sound is encoded.
        AddHeader(out, encoder, {2, uint32_t(end), 2, data[0], before});
        out.Data(data);
    } else {
        for (int16_t sample : samples) out.U16(uint16_t(sample));
    }
    out.PadTo(kAlignment);
    return out.Take();
}

struct SampleOptions {
    bool loops = false;
    float level = 0;
    std::vector<std::string> variants;
};

// They stand between the rate and the layers, which are left in the words.
static SampleOptions TakeOptions(const DiscSource& source, std::vector<std::string>* words) {
    if (source.words.size() < 3) throw std::runtime_error("a sample needs a format, a rate and a layer");
    words->assign(source.words.begin() + 2, source.words.end());
    SampleOptions options;
    // Stops at the first word that is no option, so an option behind a layer is left among the
    // layers. So is one that lacks its value, such as level alone.
    for (; !words->empty(); words->erase(words->begin())) {
        const std::vector<std::string> parts = Split(words->front(), '=');
        if (parts[0] == "loop")
            options.loops = true;
        else if (parts[0] == "level" && parts.size() == 2)
            options.level = ToNumber(parts[1]);
        else if (parts[0] == "variants" && parts.size() == 2)
            options.variants = Split(parts[1], ',');
        else
            break;
    }
    return options;
}

DiscData MakeSample(const DiscSource& source) {
    // 224 samples, a multiple both of the 14 in an adpcm frame and of the 16 that a pcm loop
    // needs.
    constexpr size_t kWholeFrames = 16 * kAdpcmFrameSamples;  // of both formats
    std::vector<std::string> words;
    const SampleOptions options = TakeOptions(source, &words);
    const std::string& format = source.words[0];
    if (format != "pcm" && format != "adpcm")
        throw std::runtime_error("there is no sample format '" + format + "'");
    const int hertz = ToWholeNumber(source.words[1]);
    std::vector<SoundLayer> layers = ReadSoundLayers(words);
    const auto variant = std::find(options.variants.begin(), options.variants.end(), source.item);
    // Counts from 1 in the order of the list: of variants=a,b the second gets 2. Another order
    // gives them other numbers. An item that isn't in the list leaves the layers as they are.
    if (variant != options.variants.end()) Vary(layers, uint32_t(variant - options.variants.begin()) + 1);
    std::vector<float> sound = MakeSound(layers, hertz);
    if (options.loops) MakeLoop(sound, kWholeFrames);
    // With level=-4 the sound is brought to -20 LUFS. This comes after MakeLoop, so that the wave
    // that is stored is the one measured.
    Level({&sound, 1}, hertz, kEffectLoudness + options.level);
    return {StoreSample(ToSamples(sound), uint32_t(hertz), format == "adpcm", 0, options.loops)};
}

std::vector<std::string> SampleItems(const DiscSource& source) {
    std::vector<std::string> words;
    return TakeOptions(source, &words).variants;
}

DiscData MakeNoise(const DiscSource& source) {
    std::vector<float> sound =
        UtterNoise(source.File(), source.item, source.words.at(1), ToNumber(source.words.at(2)), kNoiseRate);
    Level({&sound, 1}, kNoiseRate, kEffectLoudness);
    return {StoreSample(ToSamples(sound), kNoiseRate, true)};
}

// ---- Streams

constexpr size_t kSkippedFrames = 4;

// With two channels, each has 2 * 131072 / 2 / 8 = 16384 frames; a single one has 32768.
static size_t FramesInTwoBlocks(size_t channels) { return 2 * kStreamBlockBytes / channels / kAdpcmFrameBytes; }

// In stereo this is (16384 - 4) * 14 - 1 = 229319, about 4.8 seconds at 48000 hertz; in mono it is
// 458695.
size_t SamplesInTwoBlocks(size_t channels) {
    return (FramesInTwoBlocks(channels) - kSkippedFrames) * kAdpcmFrameSamples - 1;
}

// A full part takes up exactly two blocks: the four empty frames, then the samples, whose last
// frame is one short. A shorter part at the end stops where its samples do, and StoreStream fills
// up the block.
static std::vector<uint8_t> EncodeChannel(AdpcmEncoder& encoder, std::span<const int16_t> samples,
                                          size_t channels) {
    const size_t part = SamplesInTwoBlocks(channels);
    std::vector<uint8_t> data;
    for (size_t begin = 0; begin < samples.size(); begin += part) {
        const std::span<const int16_t> heard = samples.subspan(begin, std::min(part, samples.size() - begin));
        data.resize(data.size() + kSkippedFrames * kAdpcmFrameBytes);
        // Forgets the part before, as the decoder does here. Otherwise the first frame would be
        // predicted from samples that the decoder no longer has.
        encoder.Restart();
        for (size_t i = 0; i < heard.size(); i += kAdpcmFrameSamples) encoder.Encode(heard.subspan(i), &data);
    }
    return data;
}

DiscData StoreStream(std::span<const std::vector<int16_t>> channels, uint32_t hertz, bool loops) {
    enum { LOOP = 1, STEREO = 2 };
    constexpr uint32_t kUnitBytes = 36;
    const size_t blockBytes = kStreamBlockBytes / channels.size();
    const size_t length = channels[0].size();
    // In stereo a loop of 2 * 229319 samples passes, and one with a single sample more doesn't.
    // Other streams may have any length but 0.
    if (length == 0 || (loops && length % SamplesInTwoBlocks(channels.size())))
        throw std::runtime_error("a loop must fill its blocks");

    Bytes headers;
    std::vector<std::vector<uint8_t>> data;
    for (const std::vector<int16_t>& samples : channels) {
        AdpcmEncoder encoder(samples);
        data.push_back(EncodeChannel(encoder, samples, channels.size()));
        AddHeader(headers, encoder, {});
    }
    const size_t blocks = (data[0].size() + blockBytes - 1) / blockBytes;

    Bytes out;
    out.Zeros(32);
    out.U32(uint32_t(length));
    out.U32(hertz);
    out.U32(0);
    out.U32((loops ? LOOP : 0) | (channels.size() == 2 ? STEREO : 0));
    out.Zeros(8);
    // This is 56, a place within the zeros, and it is given back along with the two parts.
    const size_t position = out.Size();
    out.Zeros(0x50 - out.Size());
    out.U32(1);  // sub-stream
    out.U32(0);
    out.U32(uint32_t(blocks));
    out.Zeros(0xB8 - out.Size());
    out.U32(uint32_t(blocks * (blockBytes / kUnitBytes)));
    out.U32(0);
    out.Data(headers.Take());
    out.PadTo(0xC0 + 192);

    Bytes tail;
    for (size_t block = 0; block < blocks; ++block)
        for (std::vector<uint8_t>& channel : data) {
            // Zeros fill the last block, so that each channel has whole blocks. These alternate:
            // block 0 of the first channel, block 0 of the second, block 1 of the first.
            channel.resize(blocks * blockBytes);
            tail.Data(std::span(channel).subspan(block * blockBytes, blockBytes));
        }
    return {out.Take(), tail.Take(), uint32_t(position)};
}

// Where the decoder starts anew it would be wrong for a moment if the wave didn't pass through zero there.
static void BendToZeroAtJoints(std::vector<float>& sound, size_t channels, int rate) {
    constexpr float kPulseSeconds = 0.1f;
    const int reach = int(kPulseSeconds / 2 * float(rate));
    const int length = int(sound.size());
    // The joints are where EncodeChannel begins its parts, sample 0 among them. An empty sound has
    // none, so nothing is divided by a length of 0.
    for (size_t joint = 0; joint < sound.size(); joint += SamplesInTwoBlocks(channels)) {
        // Kept aside, as the loop below changes this very sample when i is 0.
        const float height = sound[joint];
        for (int i = -reach; i <= reach; ++i) {
            // Goes round the ends: at joint 0, i = -1 is the last sample, so a loop stays smooth
            // where it begins again. The length is added because % leaves a negative number
            // negative.
            const int place = ((int(joint) + i) % length + length) % length;
            // Takes away a hump as high as the wave at the joint: the full height there, half of
            // it at half the reach and nothing at its ends, so that no step arises.
            sound[size_t(place)] -=
                height * (1 + std::cos(float(i) / float(reach) * std::numbers::pi_v<float>)) / 2;
        }
    }
}

static DiscData StoreSound(Channels channels, int rate, bool loops) {
    std::vector<std::vector<int16_t>> samples;
    for (std::vector<float>& channel : channels) {
        BendToZeroAtJoints(channel, channels.size(), rate);
        samples.push_back(ToSamples(channel));
    }
    return StoreStream(samples, uint32_t(rate), loops);
}

DiscData MakeMusic(const DiscSource& source) {
    // The unit lets the length of a loop pass the check in StoreStream.
    Music music = PlayScore(source.File(), kMusicRate, {.unit = SamplesInTwoBlocks(2)});
    Level(music.channels, kMusicRate, kMusicLoudness);
    return StoreSound(music.channels, kMusicRate, music.loops);
}

// ---- Speech

static std::vector<float> Say(const std::filesystem::path& file, const std::string& name) {
    // This is a copy, because Level changes it in place and SayLine gives a reference.
    std::vector<float> sound = SayLine(file, name, kSpeechRate).sound;
    Level({&sound, 1}, kSpeechRate, kSpeechLoudness);
    return sound;
}

DiscData MakeSpeech(const DiscSource& source) {
    std::vector<float> sound = Say(source.File(), source.item);
    return StoreSound({&sound, 1}, kSpeechRate, false);
}

DiscData MakeCry(const DiscSource& source) {
    return {StoreSample(ToSamples(Say(source.File(), source.words.at(1))), kSpeechRate, true)};
}

DiscData MakeTune(const DiscSource& source) {
    Music music = PlayScore(source.File(), kTuneRate, {.seconds = ToNumber(source.words.at(1))});
    std::vector<float>& sound = music.channels[0];
    // The mean keeps two full channels within the range. Level comes after it, since mixing
    // changes the loudness.
    for (size_t i = 0; i < sound.size(); ++i) sound[i] = (sound[i] + music.channels[1][i]) / 2;
    Level({&sound, 1}, kTuneRate, kMusicLoudness);
    return {StoreSample(ToSamples(sound), kTuneRate, true)};
}

std::vector<uint8_t> StoreLipSync(std::span<const uint8_t> mouth) {
    Bytes out;
    out.Zeros(32);
    out.U32(uint32_t(mouth.size()));
    out.Zeros(0x30 - out.Size());
    out.Data(mouth);
    return out.Take();
}

// Uses the same rate as MakeSpeech, so that the mouth is asked for with the same values as the
// sound.
DiscData MakeLipSync(const DiscSource& source) {
    return {StoreLipSync(SayLine(source.File(), source.item, kSpeechRate).mouth)};
}

std::vector<std::string> SpokenItems(const DiscSource& source) {
    std::vector<std::string> names;
    for (const PlayLine& line : LinesIn(source.File())) names.push_back(line.name);
    return names;
}
std::vector<std::string> NoiseItems(const DiscSource& source) { return NamesOfNoises(source.File()); }

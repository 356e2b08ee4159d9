/*
 * Makes the sound data of the disc: single samples, streams for music and speech, and the mouth's
 * movements. The Make functions read a source, create the sound as floats, bring it to one
 * loudness and turn it into 16 bits; the Store functions lay out the bytes. Streams are cut into
 * parts that fill two blocks, and MakeMusic asks the score for a length of whole parts, because
 * StoreStream refuses any other loop.
 */
#include "sounds.h"

#include <algorithm>
#include <stdexcept>

#include "adpcm.h"
#include "bytes.h"
#include "score.h"
#include "synth.h"
#include "voice.h"

constexpr float kLoudness = 0.7f;  // of the loudest sample: several sounds play at once
constexpr int kMusicRate = 48000, kSpeechRate = 32000;

// ---- ADPCM headers

struct AdpcmHeader {
    uint32_t start = 0, end = 0, loop = 0;  // half bytes from the start of the data
    uint8_t firstFrameByte = 0;
};

// With 16 coefficients this is 96 bytes, so two of them fill the 192 that StoreStream sets aside.
static void AddHeader(Bytes& out, const AdpcmEncoder& encoder, const AdpcmHeader& header) {
    out.Zeros(16);
    out.U32(header.start);
    out.U32(header.end);
    out.U32(header.loop);
    for (const auto& predictor : encoder.Predictors())
        for (int16_t coefficient : predictor) out.U16(uint16_t(coefficient));
    out.U16(0);  // gain
    out.U16(header.firstFrameByte);
    out.Zeros(4);  // the samples before it
    out.U16(header.firstFrameByte);
    out.Zeros(4);
    out.Zeros(22);
}

// ---- Samples

std::vector<uint8_t> StoreSample(std::span<const int16_t> samples, uint32_t hertz, bool adpcm, uint32_t playFlags) {
    // 32 bytes come before the samples, or before the ADPCM header. For ADPCM there has to be at
    // least one sample, as the last one and the first byte of data are needed below.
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
        std::vector<uint8_t> data;
        // Encode gets all that is left, and the loop moves on by one frame.
        for (size_t i = 0; i < samples.size(); i += kAdpcmFrameSamples) encoder.Encode(samples.subspan(i), &data);
        const size_t last = samples.size() - 1;
        // A frame is 16 half bytes, of which two come before its samples; hence the start at 2.
        // With 14 samples to a frame, the last of 30 samples is number 29, two frames and one
        // further: 2 * 16 + 2 + 1 = 35.
        const size_t end = last / kAdpcmFrameSamples * 16 + 2 + last % kAdpcmFrameSamples;
        AddHeader(out, encoder, {2, uint32_t(end), 2, data[0]});
        out.Data(data);
    } else {
        for (int16_t sample : samples) out.U16(uint16_t(sample));
    }
    out.PadTo(kAlignment);
    return out.Take();
}

DiscData MakeSample(const DiscSource& source) {
    const std::string& format = source.words.at(0);
    // Checked here because further down anything but "adpcm" would be stored as PCM.
    if (format != "pcm" && format != "adpcm")
        throw std::runtime_error("there is no sample format '" + format + "'");
    const int hertz = std::stoi(source.words.at(1));
    const std::vector<std::string> words(source.words.begin() + 2, source.words.end());
    std::vector<float> sound = MakeSound(ReadSoundLayers(words), hertz);
    Normalise({&sound, 1}, kLoudness);
    return {StoreSample(ToSamples(sound), uint32_t(hertz), format == "adpcm")};
}

// ---- Streams

constexpr size_t kSkippedFrames = 4;

// The channels share a block, so each of two gets half of its frames.
static size_t FramesInTwoBlocks(size_t channels) { return 2 * kStreamBlockBytes / channels / kAdpcmFrameBytes; }

// One sample short of whole frames still takes the last frame. With 1000 frames of 14 samples, 996
// * 14 - 1 = 13943 samples need 996 frames, and the four skipped ones fill up the two blocks.
size_t SamplesInTwoBlocks(size_t channels) {
    return (FramesInTwoBlocks(channels) - kSkippedFrames) * kAdpcmFrameSamples - 1;
}

static std::vector<uint8_t> EncodeChannel(AdpcmEncoder& encoder, std::span<const int16_t> samples,
                                          size_t channels) {
    const size_t part = SamplesInTwoBlocks(channels);
    std::vector<uint8_t> data;
    for (size_t begin = 0; begin < samples.size(); begin += part) {
        const std::span<const int16_t> heard = samples.subspan(begin, std::min(part, samples.size() - begin));
        // The skipped frames are zeros at the beginning of each part. After them the encoder
        // begins anew and doesn't go on from the end of the part before.
        data.resize(data.size() + kSkippedFrames * kAdpcmFrameBytes);
        encoder.Restart();
        for (size_t i = 0; i < heard.size(); i += kAdpcmFrameSamples) encoder.Encode(heard.subspan(i), &data);
    }
    return data;
}

// Expects one or two channels of equal length: the first one's length and number of blocks are
// used for both. Without a loop the last block may stay partly empty.
DiscData StoreStream(std::span<const std::vector<int16_t>> channels, uint32_t hertz, bool loops) {
    enum { LOOP = 1, STEREO = 2 };
    constexpr uint32_t kUnitBytes = 36;
    const size_t blockBytes = kStreamBlockBytes / channels.size();
    const size_t length = channels[0].size();
    if (length == 0 || (loops && length % SamplesInTwoBlocks(channels.size())))
        throw std::runtime_error("a loop must fill its blocks");

    Bytes headers;
    std::vector<std::vector<uint8_t>> data;
    for (const std::vector<int16_t>& samples : channels) {
        AdpcmEncoder encoder(samples);
        data.push_back(EncodeChannel(encoder, samples, channels.size()));
        // Zeros fit here, as the first frame of a stream is a skipped one.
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
    // This is 56, an offset within the header that is returned beside the data.
    const size_t position = out.Size();
    out.Zeros(0x50 - out.Size());
    out.U32(1);  // sub-stream
    out.U32(0);
    out.U32(uint32_t(blocks));
    out.Zeros(0xB8 - out.Size());
    // Units are rounded down within a block, so bytes left over at the ends of blocks don't add up
    // to more.
    out.U32(uint32_t(blocks * (blockBytes / kUnitBytes)));
    out.U32(0);
    out.Data(headers.Take());
    // One channel takes as much room as two, so the header's size doesn't depend on it.
    out.PadTo(0xC0 + 192);

    Bytes tail;
    // The blocks of the channels take turns: first, second, first, second. Resizing fills the last
    // block with zeros and changes nothing after the first round.
    for (size_t block = 0; block < blocks; ++block)
        for (std::vector<uint8_t>& channel : data) {
            channel.resize(blocks * blockBytes);
            tail.Data(std::span(channel).subspan(block * blockBytes, blockBytes));
        }
    return {out.Take(), tail.Take(), uint32_t(position)};
}

DiscData MakeMusic(const DiscSource& source) {
    // The length of two stereo blocks is the unit, so the loop fills its blocks and the tempo
    // gives way.
    Music music = PlayScore(ReadText(source.File()), kMusicRate, SamplesInTwoBlocks(2));
    Normalise(music.channels, kLoudness);
    const std::vector<int16_t> channels[] = {ToSamples(music.channels[0]), ToSamples(music.channels[1])};
    return StoreStream(channels, kMusicRate, true);
}

// ---- Speech

DiscData MakeSpeech(const DiscSource& source) {
    std::vector<float> sound = Speak(source.words.at(1), std::stof(source.words[0]), kSpeechRate);
    Normalise({&sound, 1}, kLoudness);
    const std::vector<int16_t> samples = ToSamples(sound);
    return StoreStream({&samples, 1}, kSpeechRate, false);
}

// The number of bytes stands at 32, and the bytes themselves begin at 48.
std::vector<uint8_t> StoreLipSync(std::span<const uint8_t> mouth) {
    Bytes out;
    out.Zeros(32);
    out.U32(uint32_t(mouth.size()));
    out.Zeros(0x30 - out.Size());
    out.Data(mouth);
    return out.Take();
}

// Takes the second word of its source, as MakeSpeech does; the two have to agree for the mouth to
// fit the voice.
DiscData MakeLipSync(const DiscSource& source) { return {StoreLipSync(MouthOf(source.words.at(1)))}; }

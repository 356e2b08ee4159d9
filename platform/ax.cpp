/*
 * Mixes voices of PCM or ADPCM data into frames of stereo samples. MixVoices runs the frame
 * callback, lays down the residue of stopped voices, then lets each taken and running voice add
 * itself to the sum. The AX functions only change a voice's settings, and the next mixing picks
 * them up. A caller's AXVoice pointer leads into g_voices, where the same object carries the
 * private state. AXSetVoiceAddr marks a voice as new, so it has to come before the AXSetVoiceState
 * that starts a new sound.
 */
#include "console/ax.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

#include "audio.h"
#include "console/mix.h"
#include "service.h"

static constexpr uint32_t kOne = 0x10000;            // 16.16
// At most eight source samples are read for one output sample.
static constexpr uint32_t kHighestRatio = 8 * kOne;  // keeps the work of a frame bounded
static constexpr float kResidueDecay = 0.98f;        // a cut-off voice fades out within a frame

// A voice with what its owner doesn't see.
struct Voice : AXVoice {
    bool taken = false;
    uint32_t priority = 0;
    AXVoiceCallback dropCallback = nullptr;

    AXVoiceAdpcm adpcm;
    AXVoiceAdpcmLoop loop;
    uint32_t ratio = kOne;

    bool atStart = true;     // nothing of its data has been played
    bool exhausted = false;  // its last sample has been read
    // The last sample still glides down to a zero: the first step after the end makes it the
    // previous one, the second step ends the voice.
    int stepsAfterEnd = 0;
    uint32_t phase = 0;  // between the two samples
    int16_t previous = 0, next = 0;

    // The level glides to the target within a frame; the output is what the voice last added, kept
    // for Stop.
    StereoLevel target, level, output;
    bool levelIsSet = false;

    int16_t ReadSample();
    int16_t ReadAdpcm(uint32_t* position);
    void PassEnd();
    bool Advance();
    void Start();
    void Stop();
    void Mix(std::span<StereoLevel, AX_FRAME_SAMPLES> sum);
};

static std::array<Voice, AX_MAX_VOICES> g_voices;
static AXFrameCallback g_frameCallback;
static StereoLevel g_residue;  // of stopped voices

static Voice* Own(AXVoice* voice) { return static_cast<Voice*>(voice); }

// Positions count half bytes. Of each 16, the first two are a header with the predictor and scale,
// and are skipped: position 16 loads byte 8 as the header and reads its sample from position 18,
// the high half of byte 9. The caller's position moves along.
int16_t Voice::ReadAdpcm(uint32_t* position) {
    uint32_t inFrame = *position % 16;
    if (inFrame < 2) {
        adpcm.predictorScale = AuxiliaryByte(*position / 2);
        *position += 2 - inFrame;
    }
    const uint8_t byte = AuxiliaryByte(*position / 2);
    return DecodeAdpcm(&adpcm, *position % 2 ? byte & 15 : byte >> 4);
}

int16_t Voice::ReadSample() {
    uint32_t position = addr.currentAddress;
    int16_t sample = 0;
    switch (addr.format) {
        case AX_FORMAT_ADPCM: sample = ReadAdpcm(&position); break;
        case AX_FORMAT_PCM16:
            sample = static_cast<int16_t>(AuxiliaryByte(position * 2) << 8 | AuxiliaryByte(position * 2 + 1));
            break;
        case AX_FORMAT_PCM8: sample = static_cast<int16_t>(AuxiliaryByte(position) << 8); break;
        default: break;
    }
    // This must come before PassEnd, which sets the address back to the loop. The end address
    // itself is still played.
    addr.currentAddress = position + 1;
    if (position >= addr.endAddress) PassEnd();
    return sample;
}

// A loop may begin in the middle of an ADPCM frame, where no header is read, so the decoder's
// state comes from the loop record. Without a loop, exhausted keeps Advance from reading on; only
// a start after AXSetVoiceAddr clears it.
void Voice::PassEnd() {
    addr.currentAddress = addr.loopAddress;
    exhausted = !addr.loopFlag;
    adpcm.predictorScale = loop.predictorScale;
    std::copy(std::begin(loop.history), std::end(loop.history), adpcm.history);
}

// Moves on by one source sample. False once the last one has been played.
bool Voice::Advance() {
    if (exhausted && ++stepsAfterEnd > 1) return false;
    previous = next;
    next = exhausted ? int16_t{0} : ReadSample();
    return true;
}

void Voice::Start() {
    if (atStart) {
        exhausted = false;
        stepsAfterEnd = 0;
        phase = 2 * kOne;  // the first two samples are read before the first output
        levelIsSet = false;
        atStart = false;
    } else {
        level = {};  // glides in, since it goes on in the middle of a wave
    }
    state = AX_STATE_RUN;
}

// Fades out what a stopped voice leaves behind, so that no cut clicks.
static void FadeResidue(std::span<StereoLevel> sum) {
    for (StereoLevel& out : sum) {
        out.left += g_residue.left;
        out.right += g_residue.right;
        g_residue = {g_residue.left * kResidueDecay, g_residue.right * kResidueDecay};
    }
}

// Only a running voice leaves a residue, so stopping twice adds nothing.
void Voice::Stop() {
    if (state == AX_STATE_RUN) {
        g_residue.left += output.left;
        g_residue.right += output.right;
    }
    output = {};
    state = AX_STATE_STOP;
}

void Voice::Mix(std::span<StereoLevel, AX_FRAME_SAMPLES> sum) {
    if (!levelIsSet) level = target;
    levelIsSet = true;
    StereoLevel step{(target.left - level.left) / AX_FRAME_SAMPLES,
                     (target.right - level.right) / AX_FRAME_SAMPLES};
    for (size_t i = 0; i < sum.size(); i++) {
        StereoLevel& out = sum[i];
        // With a ratio of 1.5 the phase goes 0, 1.5, 2.0 before this loop, which then reads no,
        // one and two samples and leaves 0, 0.5 and 0.
        for (; phase >= kOne; phase -= kOne)
            if (!Advance()) {
                Stop();
                FadeResidue(sum.subspan(i));
                return;
            }
        // Between 100 and 200 at phase 0x4000, a quarter of the way, this gives 125.
        float sample = previous + (next - previous) * (phase / float{kOne});
        output = {sample * level.left, sample * level.right};
        out.left += output.left;
        out.right += output.right;
        level.left += step.left;
        level.right += step.right;
        phase += ratio;
    }
    // Drops the rounding error of the added steps.
    level = target;
}

void SetVoiceLevel(AXVoice* voice, StereoLevel level) { Own(voice)->target = level; }

static int16_t ToSample(float value) {
    return static_cast<int16_t>(std::lround(std::clamp(value, float{INT16_MIN}, float{INT16_MAX})));
}

void MixVoices(std::span<StereoSample, AX_FRAME_SAMPLES> frame) {
    if (g_frameCallback) g_frameCallback();
    std::array<StereoLevel, AX_FRAME_SAMPLES> sum{};
    // Comes before the voices: one that ends in this frame fades its residue into the rest of the
    // frame itself.
    FadeResidue(sum);
    for (Voice& voice : g_voices)
        if (voice.taken && voice.state == AX_STATE_RUN) voice.Mix(sum);
    for (int i = 0; i < AX_FRAME_SAMPLES; i++) frame[i] = {ToSample(sum[i].left), ToSample(sum[i].right)};
}

static const Device g_sound{{.start =
                                 [] {
                                     AXInit();
                                     StartSoundOut();
                                 },
                             .stop = StopSoundOut}};

void AXInit() { AXQuit(); }

void AXQuit() {
    g_voices = {};
    for (int i = 0; i < AX_MAX_VOICES; i++) g_voices[i].index = i;
    g_frameCallback = nullptr;
    g_residue = {};
}

AXFrameCallback AXRegisterCallback(AXFrameCallback callback) { return std::exchange(g_frameCallback, callback); }

void AXSetMode(uint32_t) {}  // stereo either way: there is no surround decoder behind us

AXVoice* AXAcquireVoice(uint32_t priority, AXVoiceCallback dropCallback, uintptr_t userContext) {
    // A free voice ranks below priority 0; 64 bits hold both -1 and the highest priority.
    auto rank = [](const Voice& voice) { return voice.taken ? int64_t{voice.priority} : -1; };
    Voice& voice = *std::ranges::min_element(g_voices, {}, rank);
    // Only a lower priority gives way: a request of 5 takes a voice of 4, but not one of 5.
    if (rank(voice) >= int64_t{priority}) return nullptr;
    if (voice.taken) {
        // The owner is told after the stop and before the wipe, so its userContext can still be
        // read.
        voice.Stop();
        if (voice.dropCallback) voice.dropCallback(&voice);
    }
    int index = voice.index;
    voice = {};
    voice.index = index;
    voice.userContext = userContext;
    voice.taken = true;
    voice.priority = priority;
    voice.dropCallback = dropCallback;
    return &voice;
}

void AXFreeVoice(AXVoice* voice) {
    Own(voice)->Stop();
    Own(voice)->taken = false;
}

void AXSetVoiceAddr(AXVoice* voice, const AXVoiceAddr* addr) {
    voice->addr = *addr;
    Own(voice)->atStart = true;
}

void AXSetVoiceSrcType(AXVoice*, uint32_t) {}  // every voice is interpolated

void AXSetVoiceSrc(AXVoice* voice, const AXVoiceSrc* src) {
    Own(voice)->ratio = std::min(src->ratio, kHighestRatio);
}

void AXSetVoiceSrcRatio(AXVoice* voice, float ratio) {
    // Limits the value before the cast, and ignores negative numbers and NaN.
    if (ratio >= 0) Own(voice)->ratio = static_cast<uint32_t>(std::min(ratio * kOne, float{kHighestRatio}));
}

void AXSetVoiceAdpcm(AXVoice* voice, const AXVoiceAdpcm* adpcm) { Own(voice)->adpcm = *adpcm; }
void AXSetVoiceAdpcmLoop(AXVoice* voice, const AXVoiceAdpcmLoop* loop) { Own(voice)->loop = *loop; }

void AXSetVoiceState(AXVoice* voice, uint16_t state) {
    // Starting a running voice again changes nothing, even after a new address.
    if (state == voice->state) return;
    if (state == AX_STATE_RUN)
        Own(voice)->Start();
    else
        Own(voice)->Stop();
}

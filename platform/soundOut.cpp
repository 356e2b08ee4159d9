/*
 * Produces the console's sound one frame at a time and gives it to the speakers, a WAV file and a
 * buffer of the host, whichever of them are wanted. StartSoundOut opens the outputs and sets the
 * first callback; from then on PassFrame sets the next one itself, so the pace is that of console
 * time. Speakers run by their own clock, and PlayFrame evens out the difference. StopSoundOut
 * closes the outputs, and the WAV header gets its true sizes then.
 */
#include <SDL.h>

#include <algorithm>
#include <array>
#include <cstdio>
#include <utility>

#include "audio.h"
#include "run.h"
#include "service.h"

static constexpr OSTime kFrameTime = kTicksPerSecond * AX_FRAME_SAMPLES / AX_SAMPLE_RATE;

// Frames come in a burst at each picture, so the queue must hold more than one picture's sound to never run dry.
static constexpr int kQueueWanted = AX_SAMPLE_RATE * 35 / 1000;
// A frame that finds more than this in the queue is dropped, which bounds the delay of the sound
// to about 70 milliseconds.
static constexpr int kQueueLongest = AX_SAMPLE_RATE * 70 / 1000;

using Frame = std::array<StereoSample, AX_FRAME_SAMPLES>;

static SDL_AudioDeviceID g_speakers;
static std::FILE* g_wav;
// Bytes of samples written, without the header.
static uint32_t g_wavBytes;

static void WriteWavHeader() {
    // The RIFF size leaves out its own first 8 bytes: the header has 44, so 36 are added. 1000
    // bytes of samples give 1036.
    uint32_t riffBytes = g_wavBytes + 36, formatBytes = 16, rate = AX_SAMPLE_RATE, bytesASecond = rate * 4;
    uint16_t pcm = 1, channels = 2, bytesASample = 4, bits = 16;
    auto write = [](const auto& value) { std::fwrite(&value, sizeof value, 1, g_wav); };
    std::fputs("RIFF", g_wav), write(riffBytes);
    std::fputs("WAVEfmt ", g_wav), write(formatBytes);
    write(pcm), write(channels), write(rate), write(bytesASecond), write(bytesASample), write(bits);
    std::fputs("data", g_wav), write(g_wavBytes);
}

static void OpenWav() {
    const std::string& name = Options().wav;
    g_wavBytes = 0;
    if (name.empty()) return;
    g_wav = std::fopen(name.c_str(), "wb");
    if (!g_wav) EndForOption("--wav: cannot write %s", name.c_str());
    // The sizes are still 0 here; this header holds the place of 44 bytes before the samples, and
    // CloseWav writes over it.
    WriteWavHeader();
}

static void CloseWav() {
    if (!g_wav) return;
    std::rewind(g_wav);
    WriteWavHeader();
    const bool failed = std::ferror(g_wav);
    // fclose stands first in the condition so that the file is closed even if an error was already
    // found.
    if (std::fclose(std::exchange(g_wav, nullptr)) != 0 || failed)
        ReportFailure("The sound could not be written to %s", Options().wav.c_str());
}

static void OpenSpeakers() {
    // The audio part of SDL is started with the window; if that failed, the game goes on without
    // speakers.
    if (Options().headless || !SDL_WasInit(SDL_INIT_AUDIO)) return;
    // The callback stays null, which makes SDL take its samples from SDL_QueueAudio.
    SDL_AudioSpec wanted{};
    wanted.freq = AX_SAMPLE_RATE;
    wanted.format = AUDIO_S16SYS;
    wanted.channels = 2;
    wanted.samples = 512;
    g_speakers = SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0);
    if (!g_speakers) {
        OSReport("Sound: %s; the game plays in silence\n", SDL_GetError());
        return;
    }
    // SDL opens a device paused.
    SDL_PauseAudioDevice(g_speakers, 0);
}

static void CloseSpeakers() {
    if (g_speakers) SDL_CloseAudioDevice(g_speakers);
    g_speakers = 0;
}

// The sound card's clock is not the console's: a frame is made one sample longer or shorter to keep the queue
// steady.
static void PlayFrame(const Frame& frame) {
    int queued = static_cast<int>(SDL_GetQueuedAudioSize(g_speakers) / sizeof(StereoSample));
    if (queued > kQueueLongest) return;
    // At the start, or after the queue ran dry, half the wanted length of silence goes first, so
    // that the next frame has time to arrive.
    if (queued == 0) {
        static const std::array<StereoSample, kQueueWanted / 2> silence{};
        SDL_QueueAudio(g_speakers, silence.data(), sizeof silence);
    }
    // One sample more below half the wanted length, one fewer above the whole of it, otherwise
    // unchanged.
    int length = AX_FRAME_SAMPLES + (queued < kQueueWanted / 2) - (queued > kQueueWanted);
    std::array<StereoSample, AX_FRAME_SAMPLES + 1> stretched;
    for (int i = 0; i < length; i++) {
        // Spreads the new samples evenly from the first old one to the last, which both stay as
        // they are.
        float place = i * (AX_FRAME_SAMPLES - 1.0f) / static_cast<float>(length - 1);
        // For the last sample, place is AX_FRAME_SAMPLES - 1. The limit makes before one less and
        // part 1, so that before + 1 stays inside the frame.
        int before = std::min(static_cast<int>(place), AX_FRAME_SAMPLES - 2);
        float part = place - static_cast<float>(before);
        auto between = [part](int16_t a, int16_t b) { return static_cast<int16_t>(a + (b - a) * part); };
        stretched[i] = {between(frame[before].left, frame[before + 1].left),
                        between(frame[before].right, frame[before + 1].right)};
    }
    SDL_QueueAudio(g_speakers, stretched.data(), length * sizeof(StereoSample));
}

static void GiveOut(const Frame& frame) {
    if (g_speakers) PlayFrame(frame);
    // With an element size of 1, fwrite returns bytes, so the header counts what was really taken.
    if (g_wav) g_wavBytes += std::fwrite(frame.data(), 1, sizeof frame, g_wav);
    if (auto* sound = Options().sound)
        for (StereoSample sample : frame) sound->insert(sound->end(), {sample.left, sample.right});
}

static void PassFrame(OSTime time) {
    Frame frame{};
    if (!PlayDMA(frame)) MixVoices(frame);
    GiveOut(frame);
    // Counted from the time this frame was due, not from now, so lateness doesn't add up; frames
    // that are behind follow at once.
    CallAt(time + kFrameTime, [time] { PassFrame(time + kFrameTime); });
}

void StartSoundOut() {
    OpenWav();
    OpenSpeakers();
    OSTime first = ConsoleTime() + kFrameTime;
    CallAt(first, [first] { PassFrame(first); });
}

void StopSoundOut() {
    CloseSpeakers();
    CloseWav();
}

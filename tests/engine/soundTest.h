// An engine whose sound a test can listen to.
#pragma once

#include <algorithm>
#include <cmath>
#include <numbers>
#include <vector>

#include "bKernel/resource.h"
#include "bSound/sound.h"
#include "console/vi.h"
#include "discTest.h"
#include "sounds/sounds.h"

// Samples per second of each side.
constexpr int kRate = 48000;
// The peak of the test tones, which Listen reports as loudness 1; it leaves room below the 16-bit
// limit of 32767.
constexpr int kLoud = 10000;

// A tone whose pitch rises, so that any two stretches of it differ.
inline std::vector<int16_t> Sweep(size_t count, double from = 200, double to = 2000) {
    std::vector<int16_t> samples(count);
    for (size_t i = 0; i < count; ++i) {
        const double t = double(i) / kRate, length = double(count) / kRate;
        // The pitch rises evenly, so the turns are its integral over time: one second from 200 to
        // 2000 Hz makes 200 + 900 = 1100 turns. With equal ends the second term vanishes, which
        // gives Tone its steady pitch.
        const double turns = from * t + (to - from) * t * t / (2 * length);
        samples[i] = int16_t(std::lround(kLoud * std::sin(2 * std::numbers::pi * turns)));
    }
    return samples;
}
inline std::vector<int16_t> Tone(size_t count, double hertz) { return Sweep(count, hertz, hertz); }

// What a listener hears of a stretch.
struct Loudness {
    double left = 0, right = 0;  // loudness, 1 being a tone of kLoud
    double hertz = 0;
};

class SoundTest : public DiscTest {
  protected:
    ~SoundTest() override {
        if (!m_package) return;
        bDeletePackageResources(m_package->packageId, kAllResourceTypes);
        bkClosePackage(m_package);
    }

    void StartSound(const std::vector<DiscFile>& files) {
        Put("sounds.gcp", WritePackage(2, files));
        // The engine's output collects in m_sound, left and right samples in turn.
        Start("", &m_sound);
        bSoundInfo.use3D = 0;
        m_package = bkOpenPackage("sounds");
    }

    template <class Resource>
    Resource* Load(const char* name, EBResourceType type) {
        return static_cast<Resource*>(bLoadResource(m_package, name, type, kDefaultResourceGroup));
    }

    static void RunFrames(int frames) {
        for (int i = 0; i < frames; ++i) {
            bkUpdate(BUPDATE_ALL);
            VIWaitForRetrace();
        }
    }

    Loudness Listen(int frames = 6) {
        const size_t begin = m_sound.size();
        RunFrames(frames);
        double sums[2] = {}, rises[2] = {};
        for (size_t i = begin; i < m_sound.size(); ++i) {
            sums[i % 2] += double(m_sound[i]) * m_sound[i];
            // A wave is counted where a side goes from below zero to zero or above. The first pair
            // has no predecessor within the stretch.
            if (i >= begin + 2) rises[i % 2] += m_sound[i - 2] < 0 && m_sound[i] >= 0;
        }
        const double count = double(m_sound.size() - begin) / 2;
        // A sine's mean square is half its peak squared, hence the 2: 50,000,000 doubled has the
        // root 10000, which is loudness 1.
        const auto loudness = [&](double sum) { return std::sqrt(sum / count * 2) / kLoud; };
        // The side with more rises decides, so a silent one doesn't matter. Over 4800 samples, 20
        // rises mean 200 Hz.
        return {loudness(sums[0]), loudness(sums[1]), std::max(rises[0], rises[1]) * kRate / count};
    }

    // One side, from the first sound on.
    std::vector<int16_t> Side(int side) const {
        std::vector<int16_t> samples;
        for (size_t i = size_t(side); i < m_sound.size(); i += 2) samples.push_back(m_sound[i]);
        // Only exact zeros count as silence, so a sound that itself begins with a zero loses that
        // sample too.
        const auto first = std::find_if(samples.begin(), samples.end(), [](int16_t value) { return value != 0; });
        samples.erase(samples.begin(), first);
        return samples;
    }

    std::vector<int16_t> m_sound;
    _TBPackageIndex* m_package = nullptr;
};

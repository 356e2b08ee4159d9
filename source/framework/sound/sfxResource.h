// A sound that its owner starts and stops. A looping one that played when its package left goes on when that
// returns. Volume is a factor of the player's setting, and above 1 the setting itself; pitch is a factor of the
// sample's rate, 0 for its own rate; pan runs from -1, left, to 1, right.
#pragma once

#include "resources/resource.h"

struct _TBSample;

class QGM_SfxResource : public QGM_Resource {
  public:
    QGM_SfxResource(NameCRC package, const char* sample) : QGM_Resource(package, sample, QGM_RESOURCE_SAMPLE) {
        m_nameCRC = bkStringLwrCRC(sample);
    }
    QGM_SfxResource(NameCRC package, NameCRC sample) : QGM_Resource(package, sample, QGM_RESOURCE_SAMPLE) {}
    // The position is the caller's and is followed while the sound plays. The range counts in 250 units of the
    // world.
    template <class Name>
    QGM_SfxResource(NameCRC package, Name sample, float volume, float pitch, float pan, int loop,
                    const float* position, float range)
        : QGM_SfxResource(package, sample) {
        Set(volume, pitch, pan, loop, position, range);
    }
    ~QGM_SfxResource() override { StopSample(); }

    int Load(_TBPackageIndex* package) override;
    void Unload() override;
    void AfterLoaded() override;

    // Each returns the channel, or -1 when nothing plays.
    int PlaySfx(float volume, float pitch, float pan, int loop, const float* position, float range) {
        Set(volume, pitch, pan, loop, position, range);
        return PlayLoadedSfx();
    }
    int PlaySpeech(float volume, float pitch, float pan, int loop, const float* position, float range) {
        Set(volume, pitch, pan, loop, position, range);
        return PlayLoadedSpeech();
    }
    int PlayLoadedSfx() { return m_speech = false, PlaySampleDirect(); }
    int PlayLoadedSpeech() { return m_speech = true, PlaySampleDirect(); }
    int PlaySampleDirect();
    void StopSample();

    void SetPaused(int paused);
    void SetChannelVolume(float volume);
    void SetChannelPan(float pan);
    void SetChannelFrequency(float pitch);
    void SetLooping(int loop);

    int IsSampleValid() const;  // whether its channel still is its own
    int IsPlaying() const;

  private:
    void Set(float volume, float pitch, float pan, int loop, const float* position, float range);
    int Volume() const;
    int Frequency(float pitch) const;

    const float* m_position = nullptr;
    int m_channel = -1;
    uint32_t m_play = 0;  // the channel's, while it still is its own
    float m_volume = 1;
    float m_pitch = 0;
    int m_loop = 0;
    int m_pan = 0;  // -255 to 255
    float m_range = 0;
    bool m_speech = false;
    bool m_playOnLoad = false;
    _TBSample* m_sample = nullptr;
};

// The background music: one track at a time, from the package "music". A new request fades the old track out, waits
// a moment and fades the new one in. Asking for the track that was asked for last does nothing, also when it has
// played to its end. While the game is paused the music falls silent.
#pragma once

#include "bSound/stream.h"
#include "core/gameObject.h"
#include "core/timeSpan.h"

class QGM_MusicManager : public QGM_Object {
  public:
    QGM_MusicManager();
    QGM_MusicManager(const QGM_MusicManager&) = delete;
    ~QGM_MusicManager();

    void Update();  // once a frame

    // Volume from 0 to 255; track 0 is silence.
    void SetCurrentTrack(const char* track, float fadeOutSeconds, float fadeInSeconds, int volume) {
        SetCurrentTrack(bkStringLwrCRC(track), fadeOutSeconds, fadeInSeconds, volume);
    }
    void SetCurrentTrack(NameCRC track, float fadeOutSeconds, float fadeInSeconds, int volume);
    void SetCurrentTrackVolume(float scale) { m_scale = scale; }  // until another track begins
    void RestartCurrentTrack();
    int IsSilent() const { return !m_stream && m_fadeOut.IsOver() && m_gap.IsOver() && m_fadeIn.IsOver(); }

  private:
    float TargetVolume() const;
    void FadeOut(float target);
    void BeginTrack();
    bool StartStream();
    void SetStreamVolume(float volume);
    static void MusicStreamCallback(_TBAudioStream* stream, EBSoundStreamCallbackReason reason);

    _TBPackageIndex* m_package;  // NULL when the disc has no music
    _TBAudioStream* m_stream = nullptr;
    NameCRC m_track{};  // the last one asked for
    int m_trackVolume = 0;
    int m_requestedVolume = 0;
    float m_smoothed = 0;  // follows the player's volume, 0 to 1
    float m_scale = 1;
    QGM_TimeSpan m_fadeOut, m_gap, m_fadeIn;  // one after the other
};

inline QGM_MusicManager* g_musicManager = nullptr;
inline int g_safeToPlayMusic = 1;  // no music stream plays

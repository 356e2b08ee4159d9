// Spoken lines, one at a time, from the package "speech"; the data of the same name in "lipsync" moves the
// speaker's mouth. A line is heard some frames after the call. Ask HasSpeechFinished with what Play gave you: a
// line that can't be played counts as finished.
#pragma once

#include "bSound/stream.h"
#include "core/gameObject.h"
#include "sound/lipSyncData.h"

class QGM_ActorResource;

class QGM_SpeechManager : public QGM_Object {
  public:
    QGM_SpeechManager();
    QGM_SpeechManager(const QGM_SpeechManager&) = delete;
    ~QGM_SpeechManager();

    void Update();  // once a frame

    // NULL when nothing will play. While another line begins, the new one waits for it.
    _TBAudioStream* PlaySpeech(NameCRC line) { return PlaySpeechAndLipSync(line, nullptr, {}); }
    _TBAudioStream* PlaySpeechAndLipSync(NameCRC line, QGM_ActorResource* actor, NameCRC parameters);
    _TBAudioStream* Speak(NameCRC line, QGM_ActorResource* actor, QGM_LipSyncData lips);
    int HasSpeechFinished(const _TBAudioStream* stream) const;
    void StopSpeech();
    void PauseSpeech();
    void ResumeSpeech();
    void RestartCurrentStream();
    void ForgetActor(const QGM_ActorResource* actor);  // its line is spoken to the end without it

    int IsSeeking() const { return m_state == STARTING; }
    const _TBLipSync* GetLipSync() const { return m_lipSync; }

  private:
    enum State {
        IDLE,
        WAITING,   // for the stream before it to end
        STARTING,  // fills its buffers
        PLAYING
    };
    struct Line {
        NameCRC name{};
        QGM_ActorResource* actor = nullptr;
        QGM_LipSyncData lips;
    };

    int CheckEnoughFreeMem() const;
    void PrePlayStopSpeech();
    bool StartStream();
    void BeginToSpeak();
    void GiveUp(const char* reason);
    static void SpeechStreamCallback(_TBAudioStream* stream, EBSoundStreamCallbackReason reason);

    _TBPackageIndex* m_speech;  // NULL when the disc has no speech
    _TBPackageIndex* m_lipSyncs;
    _TBAudioStream* m_stream = nullptr;
    const _TBLipSync* m_lipSync = nullptr;
    State m_state = IDLE;
    bool m_paused = false;
    bool m_stopRequested = false;  // as soon as it could begin
    float m_duration = 0, m_elapsed = 0;
    Line m_line, m_pending;
};

inline QGM_SpeechManager* g_speechManager = nullptr;
inline int g_safeToPlaySpeech = 1;  // no speech stream plays

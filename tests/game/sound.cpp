/*
 * Plays music, speech and effects in the running game and judges them by the samples that gather
 * in m_sound. The fixture hands this buffer to Start and waits for the needed packages; Listen
 * then turns the samples of the next frames into a loudness. The tests combine such measurements
 * with the managers' own answers, such as whether a line has finished or which channel a sound
 * got, while they step through fades, pauses, stops and unloaded packages.
 */
#include <cmath>

#include "bSound/sample.h"
#include "console/vi.h"
#include "gameTest.h"
#include "progress/gameData.h"
#include "resources/actorResource.h"
#include "resources/packageManager.h"
#include "resources/resourceManager.h"
#include "resources/stringTable.h"
#include "sound/musicManager.h"
#include "sound/sfxManager.h"
#include "sound/sfxResource.h"
#include "sound/speechManager.h"

class GameSound : public GameTest {
  protected:
    GameSound() {
        Start({.disc = SAMPLE_DISC, .sound = &m_sound});
        g_gameStateStack->PushState<QGM_ResourceGameState>("Quiet");
        // An ASSERT can't be used here, because it returns from the function in a way that a
        // constructor doesn't allow.
        EXPECT_TRUE(RunUntil([] { return g_packageManager->FinishedLoadingNeeded(); }));
    }

    // How loud the next frames are.
    double Listen(int frames) {
        const size_t begin = m_sound.size();
        Frames(frames);
        return LoudnessSince(begin);
    }
    // The root mean square of all samples from begin on: 300 and -400 give the root of (90000 +
    // 160000) / 2, about 354. At least one sample has to follow begin, as the sum is divided by
    // their number.
    double LoudnessSince(size_t begin) const {
        double sum = 0;
        for (size_t i = begin; i < m_sound.size(); ++i) sum += double(m_sound[i]) * m_sound[i];
        return std::sqrt(sum / double(m_sound.size() - begin));
    }

    std::vector<int16_t> m_sound;
};

TEST_F(GameSound, MusicFadesInFallsSilentInThePauseAndChanges) {
    g_musicManager->SetCurrentTrack("FrontendMusic.wav", 0, 1, 255);
    EXPECT_EQ(Listen(40), 0);  // the gap
    Frames(30);
    const double begin = Listen(20);
    Frames(60);
    const double full = Listen(60);
    EXPECT_GT(full, 200);
    // A track that came in at full level at once would fail here: the early 20 frames must stay
    // below 80 % of the later loudness.
    EXPECT_LT(begin, full * 0.8);

    g_gameStateStack->m_head->m_paused = true;
    Frames(60);
    EXPECT_LT(Listen(20), 1);
    g_gameStateStack->m_head->m_paused = false;
    Frames(60);
    EXPECT_GT(Listen(60), full / 3);

    bStopAllAudioStreams();  // as a disc error does
    Frames(1);
    EXPECT_TRUE(RunUntil([] { return !g_safeToPlayMusic; }, 120));
    g_musicManager->SetCurrentTrack("nosuchtrack.wav", 0.2f, 1, 255);
    Frames(150);
    EXPECT_EQ(Listen(20), 0);
    // The same track as at the start but spelled in lower case, so the case of a name must not
    // matter.
    g_musicManager->SetCurrentTrack("frontendmusic.wav", 0, 0, 255);
    Frames(150);
    EXPECT_GT(Listen(60), full / 3);
    const std::string log = End();
    const size_t missing = log.find("there is no track");
    ASSERT_NE(missing, std::string::npos);
    // The search goes on one character behind the first hit and so finds any second report. The
    // missing track may be logged just once, although 150 frames passed while it was the current
    // one.
    EXPECT_EQ(log.find("there is no track", missing + 1), std::string::npos);
}

TEST_F(GameSound, LinesAreSpokenOneAfterTheOther) {
    const NameCRC hello = bkStringCRC("hello.wav"), welcome = bkStringCRC("welcome.wav");
    EXPECT_EQ(g_speechManager->PlaySpeech(bkStringCRC("nosuchline.wav")), nullptr);

    const _TBAudioStream* first = g_speechManager->PlaySpeech(hello);
    ASSERT_TRUE(first);
    // The length in frames at 60 a second: 44100 samples at 22050 Hz would give 120.
    const int length = int(60.0 * first->samples / first->frequency);
    const _TBAudioStream* second = g_speechManager->PlaySpeech(welcome);  // waits for the first to begin
    EXPECT_FALSE(g_speechManager->HasSpeechFinished(second));
    // When the first line ends, the second may still be seeking and silent, so both conditions
    // have to hold before its loudness is measured.
    EXPECT_TRUE(
        RunUntil([&] { return g_speechManager->HasSpeechFinished(first) && !g_speechManager->IsSeeking(); }));
    EXPECT_GT(Listen(30), 100);
    EXPECT_TRUE(RunUntil([&] { return g_speechManager->HasSpeechFinished(second); }));

    first = g_speechManager->PlaySpeech(hello);
    g_speechManager->PauseSpeech();  // while it begins
    Frames(60);
    EXPECT_FALSE(g_speechManager->HasSpeechFinished(first));
    g_speechManager->ResumeSpeech();
    // The 60 paused frames must not count. After the resume the line is still unfinished 10 frames
    // before its full length, and finished 50 frames after it.
    Frames(length - 10);
    EXPECT_FALSE(g_speechManager->HasSpeechFinished(first));
    Frames(60);
    EXPECT_TRUE(g_speechManager->HasSpeechFinished(first));
}

TEST_F(GameSound, ALineThatIsStoppedWhileItBeginsIsNeverHeard) {
    g_speechManager->PlaySpeech(bkStringCRC("hello.wav"));
    Frames(1);
    // One frame after the call the line is still seeking, which makes this the moment to stop it.
    // Afterwards the output has to be exactly 0, not merely quiet.
    EXPECT_TRUE(g_speechManager->IsSeeking());
    g_speechManager->StopSpeech();
    EXPECT_EQ(Listen(60), 0);
    EXPECT_FALSE(g_speechManager->IsSeeking());
}

TEST_F(GameSound, ALineThatIsStoppedInThePauseDoesNotHoldUpTheNext) {
    g_speechManager->PlaySpeech(bkStringCRC("hello.wav"));
    g_speechManager->PauseSpeech();
    g_speechManager->StopSpeech();
    // ResumeSpeech isn't called anywhere in this test. The next line has to reach its end by
    // itself, so the pause must not outlast the line that was stopped in it.
    const _TBAudioStream* next = g_speechManager->PlaySpeech(bkStringCRC("welcome.wav"));
    EXPECT_FALSE(g_speechManager->HasSpeechFinished(next));
    EXPECT_TRUE(RunUntil([&] { return g_speechManager->HasSpeechFinished(next); }));
}

TEST_F(GameSound, ALineOutlivesItsSpeaker) {
    auto* speaker = g_resourceManager->AddResource(
        new QGM_ActorResource(PackageCRC("robots\\garno"), "garno.obe", nullptr, QGM_ACTOR_ANIMATED));
    const _TBAudioStream* line = g_speechManager->PlaySpeechAndLipSync(bkStringCRC("hello.wav"), speaker, {});
    EXPECT_TRUE(g_speechManager->GetLipSync());
    // Removing the speaker ends the lip sync at once, but the sound plays on and the line can
    // still be asked whether it has finished.
    g_resourceManager->RemoveResource(speaker);
    EXPECT_FALSE(g_speechManager->GetLipSync());
    Frames(30);
    EXPECT_GT(Listen(30), 100);
    EXPECT_TRUE(RunUntil([&] { return g_speechManager->HasSpeechFinished(line); }));
}

TEST_F(GameSound, TheJawFollowsTheLine) {
    constexpr uint32_t kFlags = QGM_ACTOR_ANIMATED | QGM_ACTOR_DRAWN | QGM_ACTOR_UPDATED;
    auto* speaker = g_resourceManager->AddResource(
        new QGM_ActorResource(PackageCRC("robots\\garno"), "garno.obe", nullptr, kFlags));
    g_packageManager->SetPackagePriority("robots\\garno", QGM_PRIORITY_NEEDED);
    // The jaw is looked up just once below and the pointer is kept, so the actor has to be loaded
    // first.
    ASSERT_TRUE(RunUntil([&] { return speaker->m_loaded; }));
    const _TBActorNodeInstance* const jaw = speaker->FindNode("jaw");
    // The sign is turned so that an open jaw gives a positive number: -0.3 in the node reads as
    // 0.3, which is above the 0.1 that counts as open.
    const auto turn = [&] { return -jaw->additional[1][2]; };
    const auto isOpen = [&] { return turn() > 0.1f; };

    const _TBAudioStream* line =
        g_speechManager->PlaySpeechAndLipSync(bkStringCRC("hello.wav"), speaker, bkStringCRC("defaultlips"));
    // These waits follow each other, so the jaw has to open, close and open again in this order. A
    // jaw that simply stayed open would fail the second.
    EXPECT_TRUE(RunUntil(isOpen, 30));
    EXPECT_TRUE(RunUntil([&] { return !isOpen(); }, 60)) << "between two words";
    EXPECT_TRUE(RunUntil(isOpen, 60));
    g_speechManager->PauseSpeech();
    const float paused = turn();
    Frames(120);
    // An exact comparison: in the pause the jaw freezes where it is and doesn't drift shut.
    EXPECT_EQ(turn(), paused);
    g_speechManager->ResumeSpeech();
    Frames(10);
    EXPECT_NE(turn(), paused);
    EXPECT_TRUE(RunUntil([&] { return g_speechManager->HasSpeechFinished(line); }));
    EXPECT_EQ(turn(), 0);
}

TEST_F(GameSound, ALineGoesOnAfterADiscError) {
    const _TBAudioStream* line = g_speechManager->PlaySpeech(bkStringCRC("hello.wav"));
    Frames(20);
    bStopAllAudioStreams();
    // The restart keeps the same line, so the pointer from PlaySpeech can still be used to wait
    // for its end.
    g_speechManager->RestartCurrentStream();
    EXPECT_FALSE(g_speechManager->HasSpeechFinished(line));
    Frames(15);
    EXPECT_GT(Listen(30), 100);
    EXPECT_TRUE(RunUntil([&] { return g_speechManager->HasSpeechFinished(line); }));
}

TEST_F(GameSound, EffectsPlayAtThePlayersVolume) {
    QGM_SFXManager& sfx = *g_currSfxManager;
    const int channel = sfx.PlaySfx("Select02.WAV", 1, 1, 0, 0);
    ASSERT_GE(channel, 0);
    EXPECT_GT(Listen(5), 100);
    sfx.StopSample("select02.wav");
    EXPECT_GE(sfx.PlaySfx(QGM_EPresetSfx(4)), 0);
    // One past the last preset is refused with -1, just as an unknown file name is.
    EXPECT_EQ(sfx.PlaySfx(QGM_EPresetSfx(QGM_SFX_COUNT)), -1);
    EXPECT_EQ(sfx.PlaySfx("nosuchsound.wav", 1, 1, 0, 0), -1);
    // From here on effects are refused with -1, while PlayMusic still gets a channel from the same
    // manager.
    sfx.PlaySounds(0);
    EXPECT_EQ(sfx.PlaySfx(QGM_SFX_SELECT), -1);
    EXPECT_GE(sfx.PlayMusic("select02.wav", 1, 1, 0, 0), 0);
}

TEST_F(GameSound, AHumGoesOnWhenItsPackageReturns) {
    auto* hum = g_resourceManager->AddResource(new QGM_SfxResource(PackageCRC("general\\sfx"), "PressStart.wav"));
    EXPECT_GE(hum->PlaySfx(0.5f, 1, 0, 1, nullptr, 0), 0);
    Frames(120);
    EXPECT_TRUE(hum->IsPlaying());
    // Dropping the package silences the hum and makes PlayLoadedSfx fail, but the hum isn't
    // forgotten: it sounds again after the package has returned, without another call to PlaySfx.
    g_packageManager->SetMiscPackagePriority(QGM_MISC_SFX, QGM_PRIORITY_NOTNEEDED, 1);
    EXPECT_FALSE(hum->IsPlaying());
    EXPECT_EQ(hum->PlayLoadedSfx(), -1);
    g_packageManager->SetMiscPackagePriority(QGM_MISC_SFX, QGM_PRIORITY_NEEDED);
    EXPECT_TRUE(RunUntil([&] { return hum->IsPlaying(); }, 300));

    g_packageManager->SetMiscPackagePriority(QGM_MISC_SFX, QGM_PRIORITY_NOTNEEDED, 1);
    // Stopped while its package is away, the hum must not come back. The test waits for m_loaded
    // first, since silence before that would prove nothing.
    hum->StopSample();
    g_packageManager->SetMiscPackagePriority(QGM_MISC_SFX, QGM_PRIORITY_NEEDED);
    EXPECT_TRUE(RunUntil([&] { return hum->m_loaded; }, 300));
    EXPECT_FALSE(hum->IsPlaying());
}

TEST_F(GameSound, AReplayedSoundLeavesTheChannelToItsNextOwner) {
    const auto add = [] {
        return g_resourceManager->AddResource(new QGM_SfxResource(PackageCRC("general\\sfx"), "select02.wav"));
    };
    QGM_SfxResource *first = add(), *next = add();
    const int channel = first->PlaySfx(1, 1, 0, 0, nullptr, 0);
    EXPECT_TRUE(RunUntil([&] { return !first->IsPlaying(); }, 300));
    // The second resource gets the very channel that the first one has finished with. When the
    // first is then replayed, it has to take another and not cut off the new owner.
    EXPECT_EQ(next->PlaySfx(1, 1, 0, 1, nullptr, 0), channel);
    EXPECT_NE(first->PlayLoadedSfx(), channel);
    EXPECT_TRUE(next->IsPlaying());
}

TEST_F(GameSound, ASoundThatStartsInThePauseWaitsForItsEnd) {
    auto* hum = g_resourceManager->AddResource(new QGM_SfxResource(PackageCRC("general\\sfx"), "PressStart.wav"));
    g_currSfxManager->DeActivate();
    // The call succeeds with a channel although nothing is heard yet; the sound is held back until
    // Activate.
    EXPECT_GE(hum->PlaySfx(1, 1, 0, 1, nullptr, 0), 0);
    EXPECT_EQ(Listen(20), 0);
    g_currSfxManager->PlaySfx(QGM_SFX_SELECT);  // the menu's own
    EXPECT_GT(Listen(5), 100);
    // The menu's sound is ended before Activate, so that what is heard afterwards can come only
    // from the hum.
    g_currSfxManager->StopSample("select02.wav");
    Frames(5);
    g_currSfxManager->Activate();
    EXPECT_GT(Listen(20), 100);
}

TEST_F(GameSound, LoopsFollowTheSettingAfterAPause) {
    static constexpr float kFarAway[] = {0, 0, 900, 1};
    auto* hum = g_resourceManager->AddResource(new QGM_SfxResource(PackageCRC("general\\sfx"), "PressStart.wav"));
    auto* far = g_resourceManager->AddResource(new QGM_SfxResource(PackageCRC("general\\sfx"), "winbattle.wav"));
    // The setting is changed while the manager is inactive, so loops that already have a channel
    // must pick up the new volume in Activate.
    const auto setTo = [](int volume) {
        g_currSfxManager->DeActivate();
        g_gameSave.m_options.m_sfxVolume = volume;
        g_currSfxManager->Activate();
    };
    // Even at volume 0 the loop gets a channel. It has to exist silently, as the next step makes
    // it audible without playing it again.
    setTo(0);
    EXPECT_GE(hum->PlaySfx(1, 1, 0, 1, nullptr, 0), 0);
    EXPECT_LT(Listen(20), 10);
    setTo(180);
    EXPECT_GT(Listen(20), 100);
    hum->StopSample();

    EXPECT_GE(far->PlaySfx(1, 1, 0, 1, kFarAway, 4), 0);
    const double softly = Listen(60);
    // Taken before the manager is switched off and on, so that the first samples after its return
    // are included. If softly is 50, they must stay below 150; a distant loop that came back at
    // full volume for a moment would exceed that.
    const size_t begin = m_sound.size();
    setTo(180);
    VIWaitForRetrace();  // a state that returns is heard before its first update
    EXPECT_LT(LoudnessSince(begin), 3 * softly);
    setTo(0);
    EXPECT_LT(Listen(20), 10);
}

/*
 * Plays films written on the spot through the video player and checks what a viewer would see and
 * hear. The player calls back into the fixture, which counts retraces, notes when another picture
 * appears and records flashes by the length of the sound heard so far. Pictures and sound are thus
 * measured on one clock and can be compared. Other tests disturb the disc, press buttons, damage
 * the data or change the picture's size. Open has to come before Play.
 */
#include "bDisplay/video.h"

#include <functional>

#include "bKernel/event.h"
#include "console/dvd.h"
#include "displayTest.h"
#include "packing/bytes.h"
#include "pictures/film.h"

namespace {

constexpr int kFilmWidth = 160, kFilmHeight = 112;

// A white picture and a click each second. Noise below the first rows fills the disc.
std::vector<uint8_t> Film(int seconds, bool noise = false, int width = kFilmWidth, int height = kFilmHeight) {
    FilmWriter film(width, height);
    // One full plane of brightness is followed by two colour planes of a quarter of its size,
    // hence 3 / 2. Their 128 means no colour.
    std::vector<uint8_t> planes(size_t(width) * height * 3 / 2, 128);
    std::vector<int16_t> sound(size_t(seconds) * kFilmSoundRate);
    uint32_t random = 1;
    for (int picture = 0; picture < seconds * kFilmPicturesPerSecond; ++picture) {
        const bool beat = picture % kFilmPicturesPerSecond == 0;
        std::fill_n(planes.begin(), width * height, beat ? 235 : 16);
        // The first 16 rows stay plain because LookAtScreen judges a picture by its top left
        // pixel. The fixed seed gives the same film on every run.
        for (int i = width * 16; noise && i < width * height; ++i)
            planes[i] = uint8_t((random = random * 1664525 + 1013904223) >> 24);
        film.AddPicture(planes);
        // The click is a square wave of 240 samples that changes sign every 24, so it crosses the
        // loudness limit of Clicks several times.
        for (int i = 0; beat && i < 240; ++i)
            sound[size_t(picture) * kFilmSamplesPerPicture + i] = i / 24 % 2 ? 20000 : -20000;
    }
    return film.Finish(sound, sound);
}

struct HeardSound {
    std::vector<int16_t> m_sound;  // outlives the engine, whose end is still heard
};

// HeardSound stands before DisplayTest because bases are destroyed in reverse order. As a member
// of this class the sound would be gone before DisplayTest's destructor runs.
class Video : protected HeardSound, public DisplayTest {
  protected:
    void Open(const char* pads = "", int width = kFilmWidth, int height = kFilmHeight) {
        Start(pads, &m_sound);
        // The assertion leaves just the lambda when it fails, so a test goes on after a display
        // that didn't open.
        LogOf([&] { ASSERT_TRUE(bdOpenDisplay(width, height, 24, 24, BDISPLAY_NTSC)); });
    }

    EBVideoResult Play(const char* file = "film.h4m", uint32_t flags = 0) {
        EBVideoResult result{};
        // Reasons and log start afresh with each film, but retraces, pictures, flashes and sound
        // go on counting across several calls.
        m_reasons.clear();
        m_log = LogOf([&] { result = bdVideoPlayStream(file, flags, Callback, this); });
        return result;
    }

    static int Callback(EBVideoReasonCode reason, int, void*, void* context) {
        auto* test = static_cast<Video*>(context);
        if (test->m_reasons.empty() || test->m_reasons.back() != reason) test->m_reasons.push_back(reason);
        // The screen is looked at before m_answer is asked, so m_answer sees the count that
        // includes this retrace. A zero answer ends the film.
        if (reason == BVIDEO_PICTURE) test->LookAtScreen();
        return test->m_answer ? test->m_answer(reason) : 1;
    }

    void LookAtScreen() {
        ++m_retraces;
        if (m_pictures == HostPicturesShown()) return;
        m_pictures = HostPicturesShown();
        m_changes.push_back(m_retraces);
        const bool white = HostShownPicture().rgb[0] > 200;
        // Only the change from black to white is a flash. The sound holds two channels in turn, so
        // half its size is the time in samples.
        if (white && !m_white) m_flashes.push_back(int(m_sound.size() / 2));
        m_white = white;
    }

    std::vector<int> Clicks() const {
        std::vector<int> clicks;
        for (int i = 0; i < int(m_sound.size() / 2); ++i) {
            const bool loud = std::abs(m_sound[size_t(i) * 2]) > 10000;
            // Peaks within a quarter of a second of a click's start belong to it, which makes one
            // click of the whole square wave.
            if (loud && (clicks.empty() || i - clicks.back() > kFilmSoundRate / 4)) clicks.push_back(i);
        }
        return clicks;
    }

    // Within a picture's time of each other.
    void ExpectFlashesWithClicks(int seconds) {
        const std::vector<int> clicks = Clicks();
        ASSERT_EQ(int(clicks.size()), seconds);
        ASSERT_EQ(int(m_flashes.size()), seconds);
        for (int i = 0; i < seconds; ++i) EXPECT_NEAR(m_flashes[i], clicks[i], kFilmSamplesPerPicture) << i;
    }

    std::vector<EBVideoReasonCode> m_reasons;               // without repetitions
    std::function<int(EBVideoReasonCode reason)> m_answer;  // 1, if there is none
    std::string m_log;
    int m_retraces = 0, m_pictures = 0;
    std::vector<int> m_changes;  // retraces at which another picture was shown
    std::vector<int> m_flashes;  // in samples of the sound
    bool m_white = false;
};

}  // namespace

TEST_F(Video, ShowsEachPictureForTwoRetracesWithItsSound) {
    constexpr int kSeconds = 5;
    Put("film.h4m", Film(kSeconds));
    Open();
    EXPECT_EQ(Play(), BVIDEO_PLAYED);
    ExpectFlashesWithClicks(kSeconds);
    ASSERT_EQ(m_changes.size(), 1 + kSeconds * kFilmPicturesPerSecond);  // the open display's picture comes first
    // The first intervals are left out: entry 0 is the open display's picture, and the film's
    // first one may stand for a different time.
    for (size_t i = 3; i < m_changes.size(); ++i) EXPECT_EQ(m_changes[i] - m_changes[i - 1], 2) << i;
}

TEST_F(Video, WaitsForALateDiscTogetherWithItsSound) {
    constexpr int kSeconds = 4;
    Put("film.h4m", Film(kSeconds, true, 320, 240));
    Put("other", BytesOf("other"));
    Open("", 320, 240);
    DVDFileInfo other;
    ASSERT_TRUE(DVDOpen("other", &other));
    char buffer[32];
    m_answer = [&](EBVideoReasonCode) {
        // From here the disc is busy with another file while the film still needs data. The noise
        // keeps the film from being packed so small that it could be read far ahead.
        if (m_retraces == 60) DVDReadAsyncPrio(&other, buffer, 200'000'000, 0, nullptr, 0);  // takes 1.5 s
        return 1;
    };
    EXPECT_EQ(Play(), BVIDEO_PLAYED);
    // Four seconds are about 240 retraces, so more than 270 show that the film stood still for
    // about half a second or longer.
    EXPECT_GT(m_retraces, kSeconds * 60 + 30) << "the disc wasn't late";
    ExpectFlashesWithClicks(kSeconds);
}

TEST_F(Video, StandsStillDuringADiscError) {
    constexpr int kSeconds = 4;
    Put("film.h4m", Film(kSeconds));
    Open();
    int errors = 0;
    _TBEventClient* const client = bkTrapEventCallback(
        "_DiskError",
        [](const char*, const char*, const _TBEventData*, void* context) {
            // The error handler is called again and again while the error lasts. Each call waits
            // for one retrace, and the 50th brings the disc back, so exactly 50 calls also show
            // that none follow.
            if (++*static_cast<int*>(context) == 50) DVDForceState(DVD_STATE_IDLE);
            VIWaitForRetrace();
        },
        &errors);
    m_answer = [&](EBVideoReasonCode) {
        if (m_retraces == 100) DVDForceState(DVD_STATE_COVER_OPEN);
        return 1;
    };
    EXPECT_EQ(Play(), BVIDEO_PLAYED);
    // The client holds the address of the local counter and has to go before it.
    bkDeleteEventClient(client);
    EXPECT_EQ(errors, 50);
    ExpectFlashesWithClicks(kSeconds);
}

TEST_F(Video, EndsAtAButtonOrTheCallbacksWord) {
    Put("film.h4m", Film(1));
    // The first button is already down when the film begins and must not skip it. The later press,
    // on the other pad, does.
    Open("1-10 1 a\n15-20 2 start\n");
    EXPECT_EQ(Play(), BVIDEO_SKIPPED);
    EXPECT_GT(m_pictures, 12) << "a button that had been held before ended it";
    EXPECT_EQ(m_reasons, (std::vector{BVIDEO_START, BVIDEO_PICTURE, BVIDEO_END}));
    EXPECT_EQ(Play("film.h4m", BVIDEOPLAY_NOSKIP), BVIDEO_PLAYED);

    // Zero for a picture stops a film that is running. Zero for the start, below, refuses it
    // before any picture, yet the end is still reported.
    m_answer = [](EBVideoReasonCode reason) { return reason != BVIDEO_PICTURE; };
    EXPECT_EQ(Play(), BVIDEO_STOPPED);
    m_answer = [](EBVideoReasonCode) { return 0; };
    EXPECT_EQ(Play(), BVIDEO_REFUSED);
    EXPECT_EQ(m_reasons, (std::vector{BVIDEO_START, BVIDEO_END}));
}

TEST_F(Video, FadesOutWhenItIsSkipped) {
    FilmWriter film(kFilmWidth, kFilmHeight);
    for (int i = 0; i < 2 * kFilmPicturesPerSecond; ++i)
        film.AddPicture(std::vector<uint8_t>(kFilmWidth * kFilmHeight * 3 / 2, 128));
    // The level is constant, so a drop in what is heard comes from the player. A hard cut would
    // leave a loud last sample instead of one below 100.
    const std::vector<int16_t> sound(2 * kFilmSoundRate, 20000);
    Put("film.h4m", film.Finish(sound, sound));
    Open("40-45 1 start\n");
    EXPECT_EQ(Play(), BVIDEO_SKIPPED);
    EXPECT_GT(std::ranges::max(m_sound), 5000);
    const auto last = std::find_if(m_sound.rbegin(), m_sound.rend(), [](int16_t sample) { return sample != 0; });
    EXPECT_LT(*last, 100);
}

TEST_F(Video, RefusesOrEndsDamagedFilmsWithALineOnTheLog) {
    const std::vector<uint8_t> film = Film(1);
    // Each case overwrites one 32-bit word of a good film. Faults up to offset 64 refuse the film,
    // while those from 76 on are met during playback and end it with BVIDEO_PLAYED.
    struct {
        const char* fault;
        size_t at;
        uint32_t word;
        EBVideoResult result;
    } const cases[] = {
        {"no film", 0, 0, BVIDEO_FAILED},
        {"pictures without a duration", 36, 0, BVIDEO_FAILED},
        {"huge records", 40, 1'000'001, BVIDEO_FAILED},
        {"records without room for a number", 48, 3, BVIDEO_FAILED},
        {"an odd size", 52, 150 << 16 | kFilmHeight, BVIDEO_FAILED},
        {"no shared colours", 56, 0x01010000, BVIDEO_FAILED},
        {"one channel", 60, 0x01000000, BVIDEO_FAILED},
        {"another rate", 64, 44100, BVIDEO_FAILED},
        {"more pictures in a block than in the film", 76, 1000, BVIDEO_PLAYED},
        {"an unknown record", 88, 0x00070000, BVIDEO_PLAYED},
        {"a record larger than the largest", 92, 100'000, BVIDEO_PLAYED},
        {"more sound than there is data", 96, 100'000, BVIDEO_PLAYED},
    };
    for (const auto& c : cases) {
        Bytes damaged;
        damaged.Data(film);
        damaged.SetU32(c.at, c.word);
        Put(c.fault, damaged.Take());
    }
    Put("cut short", {film.begin(), film.end() - film.size() / 3});
    Put("empty", {});
    Open();
    const auto expect = [&](const char* file, EBVideoResult result) {
        EXPECT_EQ(Play(file), result) << file;
        // One line per fault, not one for each retrace or record, and it has to name the file.
        EXPECT_EQ(std::ranges::count(m_log, '\n'), 1) << file << ": " << m_log;
        EXPECT_TRUE(Contains(m_log, file)) << m_log;
    };
    for (const auto& c : cases) expect(c.fault, c.result);
    expect("empty", BVIDEO_FAILED);
    expect("missing", BVIDEO_FAILED);
    // Earlier films flashed too. The short one keeps its first two thirds, and with them the flash
    // at its start.
    m_flashes.clear();
    expect("cut short", BVIDEO_PLAYED);
    EXPECT_EQ(m_flashes.size(), 1) << "what was there wasn't shown";
}

// Blue at the left and red at the right.
static std::vector<uint8_t> TwoColours(int width, int height) {
    FilmWriter film(width, height);
    std::vector<uint8_t> planes;
    // Brightness has full size, and the two colour planes are halved in both directions. Blue is
    // 41, 240, 110 and red is 82, 90, 240 across the three planes.
    const auto addPlane = [&](int shrink, uint8_t left, uint8_t right) {
        for (int i = 0; i < width * height / shrink / shrink; ++i)
            planes.push_back(i % (width / shrink) < width / shrink / 2 ? left : right);
    };
    addPlane(1, 41, 82);
    addPlane(2, 240, 90);
    addPlane(2, 110, 240);
    film.AddPicture(planes);
    return film.Finish({}, {});
}

TEST_F(Video, ShowsTheMiddleOfThePicture) {
    Put("small", TwoColours(64, 48));
    Put("large", TwoColours(192, 144));
    // On 128 x 96 the small film covers x 32 to 95 and y 24 to 71 with black around it, while the
    // large one loses 32 columns and 24 rows at each side. Row 22 and column 100 therefore tell
    // them apart.
    Open("", 128, 96);
    for (uint32_t flags : {0u, uint32_t{BVIDEOPLAY_TOTEXTURE}}) {
        for (const char* film : {"small", "large"}) {
            EXPECT_EQ(Play(film, flags), BVIDEO_PLAYED);
            const HostPicture shown = HostShownPicture();
            const auto pixel = [&](int x, int y) {
                const uint8_t* const at = &shown.rgb[(size_t(y) * shown.width + x) * 3];
                return Rgb{at[0], at[1], at[2]};
            };
            const bool isSmall = film[0] == 's';
            const Rgb black = {}, blue = {0, 0, 255}, red = {255, 0, 0};
            EXPECT_TRUE(Near(pixel(60, 26), blue, 6)) << film << flags;
            EXPECT_TRUE(Near(pixel(67, 70), red, 6)) << film << flags;
            EXPECT_TRUE(Near(pixel(60, 22), isSmall ? black : blue, 6)) << film << flags;
            EXPECT_TRUE(Near(pixel(100, 70), isSmall ? black : red, 6)) << film << flags;
        }
    }
}

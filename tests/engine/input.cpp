/*
 * Plays scripted pad input, frame by frame, and checks what channels make of it: bindings, single
 * presses, repeats, gradual movement, ports, limits and maps that are switched off. A script line
 * names a range of frames, a pad counted from 1 and what is held on it. Channels belong to a map,
 * and biReadDevices brings their values up to date once per frame. The Pads tests work one level
 * lower, on the physical devices and the reset combination.
 */
#include "bInput/input.h"

#include <initializer_list>
#include <vector>

#include "logOf.h"
#include "playerPads.h"

class InputChannels : public PlayerPads {
  protected:
    // Holds at most eight channels, so tests that loop over cases reset it between them.
    _TBIChannelMap* m_map = biCreateMap(8);

    // Returns null once the map is full, which one test uses to find the limit.
    _TBIInputChannel* Channel(int type, uint32_t flags = 0, int attack = 0, int decay = 0) {
        return biCreateChannel(m_map, "channel", type, flags, 0, attack, decay);
    }
    // What a channel reads in each of the next frames.
    static std::vector<int> Read(const _TBIInputChannel* channel, int frames) {
        std::vector<int> values;
        for (int i = 0; i < frames; i++) {
            // Updates the other channels too, not just the one asked for. A test may read a second
            // channel's value straight after this call.
            biReadDevices();
            values.push_back(channel->value);
            NextFrame();
        }
        return values;
    }
    // Maps outlive a test unless they are deleted, so they are removed here.
    ~InputChannels() { biDeleteAllMaps(); }
};

constexpr int kFull = kPadFull;

TEST_F(InputChannels, ReadTheirBindings) {
    struct Case {
        const char* pads;
        int type;
        std::initializer_list<uint32_t> ids;
        int value;
    };
    // A digital channel needs all its ids held. An analog one gives the size of the first input
    // without its sign, or its negative with BINPUT_NEGATE, and needs the second held. An axis
    // takes a positive input, a negative one and then one that must be held: left alone gives
    // -kFull, left with right 0. Ports count from 0, so pad 3 is BINPUT_PORT(2).
    const Case cases[] = {
        {"1-9 1 a", BCHANNEL_DIGITAL, {BPAD_A}, kFull},
        {"1-9 1 a", BCHANNEL_DIGITAL, {BPAD_A, BPAD_B}, 0},
        {"1-9 1 a b", BCHANNEL_DIGITAL, {BPAD_A, BPAD_B}, kFull},
        {"1-9 1 a", BCHANNEL_DIGITAL, {BPAD_A_PRESSURE}, kFull},
        {"1-9 3 start", BCHANNEL_DIGITAL, {BPAD_START | BINPUT_PORT(2)}, kFull},
        {"1-9 1 a", BCHANNEL_DIGITAL, {BPAD_A | BINPUT_PORT(5)}, 0},
        {"1-9 1 a", BCHANNEL_DIGITAL, {BPAD_A | BINPUT_PORT(kNoPort)}, 0},
        {"1-9 1 a", BCHANNEL_DIGITAL, {5}, 0},
        {"1-9 1 stick=0.2,0", BCHANNEL_DIGITAL, {BPAD_STICK_X}, 0},
        {"1-9 1 stick=-0.5,0", BCHANNEL_DIGITAL, {BPAD_STICK_X | BINPUT_NEGATE}, kFull},
        {"1-9 1 stick=-0.5,0", BCHANNEL_ANALOG, {BPAD_STICK_X}, kFull / 2},
        {"1-9 1 stick=-0.5,0", BCHANNEL_ANALOG, {BPAD_STICK_X, BPAD_Z}, 0},
        {"1-9 1 stick=-0.5,0 z", BCHANNEL_ANALOG, {BPAD_STICK_X | BINPUT_NEGATE, BPAD_Z}, -kFull / 2},
        {"1-9 1 stick=0,1", BCHANNEL_AXIS, {BPAD_STICK_Y}, -kFull},
        {"1-9 1 cstick=0,-1", BCHANNEL_AXIS, {BPAD_C_STICK_Y | BINPUT_NEGATE}, -kFull},
        {"1-9 1 stick=1,0", BCHANNEL_AXIS, {BPAD_STICK_X | BINPUT_SCALE(10)}, 3276},
        {"1-9 1 left", BCHANNEL_AXIS, {BPAD_RIGHT, BPAD_LEFT}, -kFull},
        {"1-9 1 left right", BCHANNEL_AXIS, {BPAD_RIGHT, BPAD_LEFT}, 0},
        {"1-9 1 left", BCHANNEL_AXIS, {BPAD_RIGHT, BPAD_LEFT, BPAD_L}, 0},
    };
    for (const Case& c : cases) {
        Play(c.pads);
        _TBIInputChannel* channel = Channel(c.type);
        biBindMulti(channel, c.ids);
        // The index of the case goes into the message, because several cases share the same
        // script.
        EXPECT_EQ(Read(channel, 1)[0], c.value) << &c - cases << ": " << c.pads;
        // Without this the map would be full long before the last case.
        biResetMap(m_map);
        HostStop();
    }
    Play("");
}

TEST_F(InputChannels, ShowAPressOnce) {
    Play("2-4 1 a\n6-20 1 a");
    _TBIInputChannel* channel = Channel(BCHANNEL_DIGITAL, BCHANNEL_DEBOUNCE);
    biBindInput(channel, BPAD_A, 0);
    // The press shows in the first frame only, and again in frame 6 after the release in frame 5.
    EXPECT_EQ(Read(channel, 7), (std::vector{0, kFull, 0, 0, 0, kFull, 0}));
    biResetChannel(channel);
    biBindInput(channel, BPAD_A, 0);
    // The button is still held from frame 6. Forcing the debounce makes the new channel treat that
    // as an old press, so nothing shows until it is let go.
    biForceDebounce(channel);
    EXPECT_EQ(Read(channel, 3), (std::vector{0, 0, 0}));
}

TEST_F(InputChannels, Repeat) {
    struct {
        int delay, perSecond;
        std::vector<int> frames;  // at 60 a second
    } cases[] = {
        {90, 24, {0, 6, 9, 12, 15, 18}},
        {90, 0, {0}},
    };
    for (const auto& c : cases) {
        Play("1-99 1 a");
        _TBIInputChannel* channel = Channel(BCHANNEL_DIGITAL, BCHANNEL_REPEAT);
        biSetAutoRepeat(channel, c.delay, c.perSecond);
        biBindInput(channel, BPAD_A, 0);
        std::vector<int> shown;
        std::vector<int> values = Read(channel, 20);
        for (int i = 0; i < 20; i++) {
            if (values[i]) shown.push_back(i);
        }
        EXPECT_EQ(shown, c.frames);
        biResetMap(m_map);
        HostStop();
    }
    Play("");
}

TEST_F(InputChannels, ApproachTheirTarget) {
    Play("1-3 1 right\n4-5 1 left");
    // The value moves by at most 20000 a frame towards a held input and by 30000 back to rest.
    _TBIInputChannel* smooth = Channel(BCHANNEL_AXIS, 0, 20000, 30000);
    _TBIInputChannel* snapping = Channel(BCHANNEL_AXIS, BCHANNEL_SNAP, 20000, 30000);
    biBindInput(smooth, BPAD_RIGHT, BPAD_LEFT);
    biBindInput(snapping, BPAD_RIGHT, BPAD_LEFT);
    smooth->value = snapping->value = 0;
    std::vector<int> snapped;
    std::vector<int> values;
    for (int i = 0; i < 7; i++) {
        // Reading one channel advances both, so the two lists describe the same frames.
        values.push_back(Read(smooth, 1)[0]);
        snapped.push_back(snapping->value);
    }
    // kFull is 32760. In frame 4 the direction turns round: the smooth channel steps from 32760 to
    // 12760 and then -7240, and 30000 is more than enough to bring it back to 0.
    EXPECT_EQ(values, (std::vector{20000, kFull, kFull, 12760, -7240, 0, 0}));
    // The snapping channel drops to 0 at the turn before it moves, hence -20000 at once. From
    // -32760 the release gives -2760 and then 0.
    EXPECT_EQ(snapped, (std::vector{20000, kFull, kFull, -20000, -kFull, -2760, 0}));
}

TEST_F(InputChannels, MoveBetweenPorts) {
    Play("1-9 2 stick=-1,0\n1-9 3 stick=1,0");
    _TBIInputChannel* channel = Channel(BCHANNEL_AXIS);
    biBindInput(channel, BPAD_STICK_X, 0);
    // The binding names no port, so it follows the port of its map: port 1 is the second pad,
    // whose stick is held left.
    biSetMapPhysicalPort(m_map, 1);
    EXPECT_EQ(Read(channel, 1)[0], -kFull);
    // Swapping ports 1 and 2 moves the map to the third pad, held right, without touching the
    // binding.
    biSwapMapPhysicalPort(m_map, 1, 2);
    EXPECT_EQ(Read(channel, 1)[0], kFull);

    biResetChannel(channel);
    biBindInput(channel, BPAD_STICK_X | BINPUT_PORT(kBothPorts), 0);
    // One id with kBothPorts is stored as two bindings and so uses up two places in the channel.
    EXPECT_EQ(channel->bindingCount, 2);
    EXPECT_EQ(Read(channel, 1)[0], -kFull);
}

TEST_F(InputChannels, MapsHaveLimitsAndSwitches) {
    Play("1-9 1 a");
    _TBIInputChannel* channel = Channel(BCHANNEL_DIGITAL);
    for (int i = 0; i < kMaxBindings; i++) EXPECT_TRUE(biBindInput(channel, BPAD_A, 0));
    std::string log = LogOf([&] {
        EXPECT_FALSE(biBindInput(channel, BPAD_A, 0));
        biResetChannel(channel);
        EXPECT_FALSE(biBindMulti(channel, {1, 2, 3, 4, 5, 6, 7}));
        while (Channel(BCHANNEL_DIGITAL)) {
        }
    });
    // Comparing the whole log shows that each refusal is reported once and that the successful
    // calls are silent.
    EXPECT_EQ(log,
              "biBindInput: ERROR - Channel 'channel' is full\n"
              "biBindMultiInput: ERROR - Too many inputs\n"
              "biCreateChannel: ERROR - Map is full\n");

    biBindInput(channel, BPAD_A, 0);
    _TBIChannelMap* other = biCreateMap(1);
    EXPECT_EQ(Read(channel, 1)[0], kFull);
    // A disabled map reads 0 even though the button is held, and its bindings survive until it is
    // enabled again.
    biEnableMap(m_map, 0);
    EXPECT_EQ(Read(channel, 1)[0], 0);
    biEnableMap(m_map, 1);
    EXPECT_EQ(Read(channel, 1)[0], kFull);
    // While another map is exclusive, this one reads 0.
    bExclusiveMap = other;
    EXPECT_EQ(Read(channel, 1)[0], 0);
    // Deleting the exclusive map must also end its exclusivity, or the remaining maps would stay
    // silent.
    biDeleteMap(other);
    EXPECT_EQ(Read(channel, 1)[0], kFull);
}

using Pads = PlayerPads;

TEST_F(Pads, ComeAndGo) {
    Play("1-2 3 a\n3-4 3 off\n5-9 3 a");
    std::vector<int> changes, status;
    for (int frame = 1; frame <= 5; frame++) {
        changes.push_back(bReadPhysicalInputDevices());
        status.push_back(biGetPortStatus(2));
        // The inputs are stored from BPAD_LEFT onwards. They must go back to 0 when the pad is
        // pulled out, or the button would seem stuck.
        EXPECT_EQ(padInfo[2].inputs[BPAD_A - BPAD_LEFT], status.back() == 1 ? kFull : 0);
        NextFrame();
    }
    // The result is 1 only in the frame where a pad goes or comes back, not for as long as it is
    // away.
    EXPECT_EQ(changes, (std::vector{0, 0, 1, 0, 1}));
    EXPECT_EQ(status, (std::vector{1, 1, 2, 2, 1}));
    // biFindPad counts connected pads from 1 and returns a port from 0: the first is in port 2,
    // and there is no second.
    EXPECT_EQ(biFindPad(1), 2);
    EXPECT_EQ(biFindPad(2), -1);
    EXPECT_EQ(biQueryDevice(0, nullptr), 9);
    EXPECT_EQ(biGetPortStatus(4), 0);
}

TEST_F(Pads, NoticeAHeldResetCombination) {
    // Frame 41 is the only one in which the combination is released.
    Play("1-40 1 x b start\n42-99 1 x b start");
    auto framesUntilPressed = [] {
        int frames = 0;
        // Stops after 50 frames, so a combination that is never noticed fails the test rather than
        // hanging it.
        for (; !bResetPressed() && frames < 50; frames++) {
            NextFrame();
            bReadPhysicalInputDevices();
        }
        return frames;
    };
    EXPECT_NEAR(framesUntilPressed(), 30, 1);
    bResetDebounce();
    // The first hold counts at about frame 30. After the debounce it must be let go, so counting
    // starts afresh at frame 42 and ends near 72, about 41 frames later.
    EXPECT_NEAR(framesUntilPressed(), 41, 2);  // only after it was released
}

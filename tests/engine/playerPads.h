// A console whose pads follow a text, as --pads does, and its frames.
#pragma once

#include "bDisplay/display.h"
#include "bInput/input.h"
#include "bInput/pad.h"
#include "bKernel/timer.h"
#include "console/host.h"
#include "console/vi.h"

class PlayerPads : public testing::Test {
  protected:
    ~PlayerPads() { HostStop(); }

    void Play(const char* pads) {
        HostOptions options;
        options.pads = pads;
        HostStart(options);
        bInitTimer();
        bInitInputHAL(0);
    }

    // Shows a picture; the pads go on to the next one.
    static void NextFrame() {
        static uint8_t frameBuffer[640 * 576 * 2];
        VISetNextFrameBuffer(frameBuffer);
        VIFlush();
        VIWaitForRetrace();
        bFlipCount++;
    }
};

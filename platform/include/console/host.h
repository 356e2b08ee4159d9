// The machine around the console: its options, its window, its orderly end.
//
// Every console call works without any of this, on a console without window, disc or cards.
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

using HostProgram = int (*)(int argc, char** argv);

// What the program's own arguments may hold: pairs of a name and one of these words, where capitals at the
// beginning stand for anything: NUMBER, or FILE.txt.
struct HostSetting {
    std::string name;
    std::vector<std::string> words;
    std::string help;
    bool exact = false;  // capitals are letters, too
};

// Takes the host's options out of the arguments, runs the program as the console's main thread and returns the exit
// code. To be called once, on the process's own main thread. Without settings the program's arguments are free.
int HostMain(int argc, char** argv, HostProgram program, const std::vector<HostSetting>& settings = {});

// Whether closing is wanted, because the window was closed or --frames reached. From then on every wait returns,
// and the program must end within 5 seconds.
bool HostClosing();

bool HostHasWindow();  // and so perhaps a player

constexpr int HOST_EXIT_OPTION = 2;     // a wrong option
constexpr int HOST_EXIT_RESET = 3;      // a reset without a window
constexpr int HOST_EXIT_MENU = 4;       // the same, to the console's menu
constexpr int HOST_EXIT_NO_SCREEN = 5;  // no window could be opened

struct HostShot {
    int picture = 0;  // counted from 1
    std::string file = "";
};

struct HostOptions {
    std::string disc = "";  // folder, which the drive waits for when it isn't there; empty: no disc, and no waiting
    std::string cards = "";  // folder; empty: no cards
    std::string host = "";   // folder for what tools save; empty: they can't
    bool headless = true;
    int frames = 0;         // 0: no end
    std::string pads = "";  // what a pad file holds
    std::vector<HostShot> shots = {};
    std::string wav = "";  // file for the mixed sound; empty: none
    bool blind = false;    // draws nothing, for long tests

    // For tests: called at each picture shown, and the mixed sound, 48 kHz in stereo, appended to what is there.
    std::function<void(int picture)> onPicture = nullptr;
    std::vector<int16_t>* sound = nullptr;
};

// Starts a console afresh with the calling thread as its main thread, without a window. The clock is then virtual:
// it starts at a fixed date and the same run gives the same result. HostStop ends it; threads that still wait are
// left standing.
void HostStart(const HostOptions& options);
void HostStop();

// From now on the pad also holds these inputs, in the words of a pads file: "stick=0,1 a"; "" lets go. A port that
// was named once has a pad.
void HostHoldPad(int port, const std::string& inputs);

// What the last picture shown looked like: rows from the top, 3 bytes a pixel.
struct HostPicture {
    int width = 0;
    int height = 0;
    std::vector<uint8_t> rgb;
};
HostPicture HostShownPicture();
int HostPicturesShown();

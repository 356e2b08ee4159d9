// The course of a run, from its options to its end, for those who drive it.
#pragma once

#include "console/host.h"

// Takes the options out of the arguments. A wrong argument ends the process, and so does --help.
HostOptions TakeOptions(std::vector<char*>& arguments, const std::vector<HostSetting>& settings);

void StartVideo();
void PictureShown(int number);

void WantClosing();    // from any host thread
void NoticeClosing();  // tells the devices, once

// Reports what could not be done as the run wanted it; the program then ends with a failure.
[[gnu::format(printf, 1, 2)]] void ReportFailure(const char* format, ...);

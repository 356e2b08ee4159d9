// Reads a film ahead of its use: up to 1.5 MB of it lie in memory, and the drive fills up what has been taken.
// One film at a time. Only opening waits for the disc.
#pragma once

#include <cstdint>

constexpr int kFilmChunkBytes = 0x80000;
constexpr int kFilmLargestRead = 1'000'000;  // fits the three chunks wherever it begins

constexpr int kFilmNotYet = 0;
constexpr int kFilmNoMore = -1;  // the file ends before, or the drive has failed

int HVQM4Init();  // 0 when memory is short
void HVQM4Shutdown();

int HVQM4StartRead(const char* path);  // 0 when there is no such file
void HVQM4StopRead();                  // goes back to the beginning
void HVQM4CloseRead();

// The next bytes of the file: the length once all of them have arrived, else none are taken and the result is one
// of those above. A destination of NULL skips them.
int HVQM4Read2Buf(void* destination, int length);

int HVQM4ErrStatus();  // -1 after a failed read, else the DVDState of the file

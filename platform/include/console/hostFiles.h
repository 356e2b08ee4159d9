// Files on the developer's machine, where tools save their work: the folder of --host.
//
// Paths are those of that machine, such as "c:\garno\BattleScript.txt". "c:\garno\" is the folder, the rest is in
// small letters, and missing folders in it are made. No path leads out of it.
#pragma once

enum HostFileMode { HOST_FILE_READ, HOST_FILE_CREATE };
enum HostFileSeek { HOST_SEEK_START, HOST_SEEK_CURRENT, HOST_SEEK_END };

// All return -1 when it can't be done.
int HostFileOpen(const char* path, HostFileMode mode);
int HostFileRead(int file, void* buffer, int bytes);
int HostFileWrite(int file, const void* buffer, int bytes);
int HostFileSeekTo(int file, int offset, HostFileSeek from);  // the new position
void HostFileClose(int file);

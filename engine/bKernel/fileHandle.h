// The insides of file handles, for modules that read the disc by themselves.
#pragma once

#include "console/dvd.h"

struct _TBFileHandleType {
    DVDFileInfo dvd;
    int32_t position = 0;
};

struct _TBFindFileInfo {
    DVDDir directory;
};

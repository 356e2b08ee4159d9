// Plays a film from the disc, full screen, and returns when it is over. Not to be called within a scene.
#pragma once

#include <cstdint>

#include "bDisplay/texture.h"

enum EBVideoPlayFlag : uint32_t {
    BVIDEOPLAY_NOSKIP = 0x01,
    BVIDEOPLAY_PRINTSIZE = 0x02,
    BVIDEOPLAY_NONEXCLUSIVE = 0x04,  // other input maps are read as well
    BVIDEOPLAY_TOTEXTURE = 0x10,     // draws the pictures, so that the callback can draw with them
};

enum EBVideoReasonCode {
    BVIDEO_START,    // 0 refuses the film
    BVIDEO_END,      // after everything was released
    BVIDEO_TEXTURE,  // the picture is about to be drawn; 0 leaves that out
    BVIDEO_PICTURE,  // at each retrace; 0 stops the film
};

enum EBVideoResult {
    BVIDEO_PLAYED = 0,   // to its end, or to where the data is damaged
    BVIDEO_SKIPPED = 3,  // with a button on pad 1 or 2
    BVIDEO_STOPPED = 4,  // by the callback, or because the program is to end
    BVIDEO_REFUSED = 5,
    BVIDEO_FAILED = 6,  // there is no such film, or no memory for it
};

// What the callback gets as info: the second one for BVIDEO_TEXTURE.
struct _TBVideoSize {
    int32_t width = 0, height = 0;
    int32_t depth = -1;
};
struct _TBVideoTexture {
    _TBTexture* texture = nullptr;
    _TBVideoSize size;
};

using _TBVideoCallback = int (*)(EBVideoReasonCode reason, int, void* info, void* context);

EBVideoResult bdVideoPlayStream(const char* path, uint32_t flags, _TBVideoCallback callback, void* context);

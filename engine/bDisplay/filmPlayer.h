// Plays one film at a time: decodes pictures and sound ahead and shows the pictures in time with the sound that is
// heard.
//
// The caller's loop makes a drawing pass at each retrace, which never waits for the disc, and the sound's DMA
// callback takes a block of kFilmSoundBlock bytes each time; nothing else runs meanwhile. filmReader.h must have
// been started.
//
// A film is a header and then blocks: records of sound and pictures, in the order in which they are needed.
#pragma once

#include <cstdint>

#include "console/hvqm4.h"

enum EBFilmMode : uint8_t {
    BFILM_DRAW = 1,   // pictures go into the frame buffer
    BFILM_SOUND = 2,  // the sound is taken, and is the clock; films without any are timed by the console's
    BFILM_LOOP = 4,
};

enum EBFilmStatus : uint32_t {
    BFILM_OPENED = 0,
    BFILM_PLAYING = 1,
    BFILM_PAUSED = 2,
    BFILM_STOPPED = 4,  // or played to its end
    BFILM_PREBUFFERING = 8,

    // Only as a result:
    BFILM_DRIVE = 0x80000000,       // with the drive's state
    BFILM_READ_ERROR = 0xA0000000,  // stopped where the data could not be read or is damaged
    BFILM_NONE = 0xC0000000,
};

constexpr int kFilmSlots = 6;
constexpr int kFilmChannels = 2;
constexpr int kFilmSoundBlock = 4096;

struct HVQM4Header {
    uint32_t blocks = 0, pictures = 0;
    uint32_t pictureMicroseconds = 0;
    uint32_t largestPicture = 0, largestSound = 0;  // bytes of a record
    uint32_t rate = 0;                              // 0: no sound
};

struct HVQM4Record {
    uint16_t type = 0, format = 0;
    uint32_t size = 0;  // 0: no record has been begun
    bool inBuffer = false;
};

enum EBFilmSlot : uint8_t { BFILMSLOT_FREE, BFILMSLOT_DECODED, BFILMSLOT_SHOWN };

struct HVQM4Slot {
    uint8_t* picture = nullptr;
    uint32_t number = 0;
    EBFilmSlot state = BFILMSLOT_FREE;
};

struct HVQM4PlayerObj {
    HVQM4Header header;
    HVQM4SeqObj sequence;
    uint32_t status = BFILM_OPENED;
    uint32_t mode = 0;

    // What comes next in the file.
    int headerToSkip = 0;
    uint32_t blocksLeft = 0;
    uint32_t picturesLeft = 0, soundsLeft = 0;  // records of the block
    uint32_t nextBlock = 0;                     // the number of its first picture
    uint32_t firstOfBlock = 0;
    HVQM4Record record;
    uint8_t* pictureRecord = nullptr;
    uint8_t* soundRecord = nullptr;
    bool allDecoded = false;
    bool damaged = false;

    HVQM4Slot slots[kFilmSlots];
    HVQM4Slot* order[kFilmSlots] = {};  // the past reference, the current one, and four for further pictures
    uint32_t end = 0;                   // the number after the last picture's

    HVQM4AudioState audio[kFilmChannels];
    int16_t* nextSound = nullptr;  // in the ring
    int32_t soundBytes = 0;        // that lie in the ring from there on
    bool soundIsOver = false;      // nothing will come that could fill up a block

    uint64_t start = 0;       // of playback; with sound, of the block before the last one that was taken
    uint64_t blockStart = 0;  // of the block that the DMA plays; 0 before the first
    uint64_t pauseStart = 0;
    uint64_t bytesPlayed = 0;

    int drawX = 0, drawY = 0, drawWidth = 0, drawHeight = 0;

    void (*donePictureDecode)(const uint8_t* picture, uint32_t number) = nullptr;
    void (*doneAudioDecode)(const int16_t* samples, int bytes) = nullptr;
    void (*dispPicture)(uint32_t number) = nullptr;
};

// The list of one or two frame buffers stays the caller's.
void HVQM4PlayerCreate(void** frameBuffers, int count);
void HVQM4PlayerRelease();

// These return 0, or 1 when it can't be done.
int HVQM4PlayerOpen(const char* path, HVQM4PlayerObj* player);
int HVQM4PlayerClose(HVQM4PlayerObj* player);
int HVQM4PlayerSetBuffer(HVQM4PlayerObj* player, void* buffer);  // filled with zeros
int HVQM4PlayerPlay(HVQM4PlayerObj* player, uint32_t mode);      // also goes on after a pause
int HVQM4PlayerPause(HVQM4PlayerObj* player);
int HVQM4PlayerStop(HVQM4PlayerObj* player);

uint32_t HVQM4PlayerGetBufferSize(const HVQM4PlayerObj* player);
int HVQM4PlayerGetWidth(const HVQM4PlayerObj* player);
int HVQM4PlayerGetHeight(const HVQM4PlayerObj* player);
uint32_t HVQM4PlayerStatus(const HVQM4PlayerObj* player);

void HVQM4PlayerSetDonePictureDecode(HVQM4PlayerObj* player, void (*hook)(const uint8_t* picture, uint32_t number));
void HVQM4PlayerSetDoneAudioDecode(HVQM4PlayerObj* player, void (*hook)(const int16_t* samples, int bytes));
void HVQM4PlayerSetDispPicture(HVQM4PlayerObj* player, void (*hook)(uint32_t number));
void HVQM4PlayerSetDrawScreen(HVQM4PlayerObj* player, int x, int y, int width, int height);

// Around the drawing: the first may exchange the frame buffer, or clear it when nothing is to be written there.
void HVQM4PlayerSetBeforeDraw(void (*hook)(void** frameBuffer));
void HVQM4PlayerSetDoneDraw(void (*hook)(void* frameBuffer, bool drawn));

void HVQM4PlayerDrawPicture();  // a drawing pass; then decodes ahead

// At interrupt level: mixes the next block into the samples. Volume from 0 to 127.
void HVQM4PlayerAudioNextFrame(HVQM4PlayerObj* player, int16_t* samples, int bytes, int volume);

// From a decoded picture to texels of the format RGBA8.
void Yuv4112TplRGBA8(const uint8_t* picture, int width, int height, uint8_t* texels);

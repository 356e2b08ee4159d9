/*
 * Plays a film with sound. HVQM4PlayerOpen checks the header, HVQM4PlayerSetBuffer cuts up one
 * buffer from the caller, and HVQM4PlayerPlay makes the player the current one. After that each
 * HVQM4PlayerDrawPicture shows the picture that is due and decodes ahead, while
 * HVQM4PlayerAudioNextFrame mixes the decoded sound and moves the clock that pictures follow. A
 * read may answer that its data is not there yet, so the place in the film is kept in the player
 * and decoding resumes there on the next call. The current player, the frame buffers and the
 * drawing hooks are shared, so one film is drawn at a time.
 */
#include "bDisplay/filmPlayer.h"

#include <algorithm>
#include <cstring>

#include "bDisplay/display.h"
#include "bDisplay/filmReader.h"
#include "bDisplay/view.h"
#include "bKernel/file.h"
#include "bKernel/reader.h"
#include "bKernel/reset.h"
#include "bKernel/timer.h"
#include "console/ai.h"
#include "console/os.h"

static HVQM4PlayerObj* PlayerObjPtr;  // the one that plays
static void** pFrameBufPtr;
static int iFrameBufCnt, iCurrentFrameBuf;
static void (*BeforeDraw)(void** frameBuffer);
static void (*DrawDone)(void* frameBuffer, bool drawn);

constexpr int kHeaderBytes = 68, kBlockHeaderBytes = 20, kRecordHeaderBytes = 8;
constexpr int kNumberBytes = 4;  // that a record's data begins with
constexpr int kBytesPerSample = 4;
// Spreads the work of decoding over the frames; with two a pass it can still catch up after a
// delay.
constexpr int kPicturesPerPass = 2;
constexpr int kRetraceMicroseconds = 16'667;
constexpr uint32_t kLongestPicture = 1'000'000;  // microseconds

// Keeps the caller's array itself, so it must outlive the playing. The count must be above zero by
// then, as DrawPass divides by it.
void HVQM4PlayerCreate(void** frameBuffers, int count) {
    pFrameBufPtr = frameBuffers;
    iFrameBufCnt = count;
    iCurrentFrameBuf = 0;
    PlayerObjPtr = nullptr;
}

// With no current player HVQM4PlayerDrawPicture returns early, so the empty list is not used.
void HVQM4PlayerRelease() {
    HVQM4PlayerCreate(nullptr, 0);
    BeforeDraw = nullptr;
    DrawDone = nullptr;
}

// ---- Opening

static bool ReadHeader(uint8_t (&bytes)[kHeaderBytes]) {
    int read;
    while ((read = HVQM4Read2Buf(bytes, kHeaderBytes)) == kFilmNotYet) {
        bHandleDVDErrors();
        bResetCheck(BRESET_CHECK);
        bkSleep(0, 1);
    }
    return read == kHeaderBytes;
}

// Samples are mixed one for one without conversion, so the film's rate has to match the output's.
// A rate of 0 is a film without sound.
static bool SuitsSoundOutput(uint32_t rate) {
    return rate == 0 || (rate == 48042 && AIGetDSPSampleRate() == AI_SAMPLERATE_48KHZ) ||
           (rate == 32028 && AIGetDSPSampleRate() == AI_SAMPLERATE_32KHZ);
}

// A record holds at least its number and must fit into one read.
static bool IsRecordSize(uint32_t bytes) { return bytes >= kNumberBytes && bytes <= kFilmLargestRead; }

// Refuses what later steps could not handle: the duration of a picture is a divisor in PictureDue,
// and the largest records set the size of the buffers they are read into. Channels and sound size
// are not checked in a film without sound.
static bool TakeHeader(HVQM4PlayerObj* player, const uint8_t* bytes) {
    constexpr char kMagic[] = "HVQM4 1.3";
    if (std::memcmp(bytes, kMagic, sizeof kMagic - 1) != 0) return false;
    Reader in(bytes, kHeaderBytes);
    HVQM4Header& header = player->header;
    in.Seek(24);
    header.blocks = in.U32();
    header.pictures = in.U32();
    in.Seek(36);
    header.pictureMicroseconds = in.U32();
    header.largestPicture = in.U32();
    in.Seek(48);
    header.largestSound = in.U32();
    HVQM4InitSeqObj(&player->sequence, bytes + 52);
    in.Seek(60);
    const int channels = in.U8();
    in.Seek(64);
    header.rate = in.U32();

    const bool soundIsFine = header.rate == 0 || (channels == kFilmChannels && IsRecordSize(header.largestSound));
    return soundIsFine && SuitsSoundOutput(header.rate) && IsRecordSize(header.largestPicture) &&
           header.pictureMicroseconds > 0 && header.pictureMicroseconds <= kLongestPicture &&
           HVQM4BuffSize(&player->sequence) > 0;
}

// Returns 0 on success and 1 on failure. Reading stops right behind the header, where the first
// block begins, so a first run has nothing to skip.
int HVQM4PlayerOpen(const char* path, HVQM4PlayerObj* player) {
    *player = {};
    uint8_t bytes[kHeaderBytes];
    if (!HVQM4StartRead(path) || !ReadHeader(bytes) || !TakeHeader(player, bytes)) return 1;
    const int width = player->sequence.width, height = player->sequence.height;
    // Centred at its own size: 320 x 240 in a view of 640 x 480 goes to (160, 120).
    HVQM4PlayerSetDrawScreen(player, (bViewInfo.width - width) / 2, (bViewInfo.height - height) / 2, width, height);
    return 0;
}

// Reading is closed even without a player, though the result is then 1.
int HVQM4PlayerClose(HVQM4PlayerObj* player) {
    HVQM4CloseRead();
    if (!player) return 1;
    if (PlayerObjPtr == player) PlayerObjPtr = nullptr;
    *player = {};
    return 0;
}

// ---- Buffer

static uint32_t Rounded(uint32_t bytes) { return (bytes + 31) & ~31u; }
// Grows by steps with the largest sound record: 4096 bytes give a ring of 114,688 bytes, 4097 give
// 229,376.
static uint32_t RingBytes(const HVQM4Header& header) { return (header.largestSound + 4095) / 4096 * 114688; }
// A full plane of luma and two quarter planes of chroma: 320 x 240 takes 76,800 * 3 / 2 = 115,200
// bytes.
static uint32_t PictureBytes(const HVQM4SeqObj& sequence) { return sequence.width * sequence.height * 3 / 2; }

// Must add up the very parts that HVQM4PlayerSetBuffer takes, with the same rounding, or the last
// pictures would lie beyond the buffer.
uint32_t HVQM4PlayerGetBufferSize(const HVQM4PlayerObj* player) {
    if (!player) return 1;
    const HVQM4Header& header = player->header;
    return Rounded(HVQM4BuffSize(&player->sequence)) + Rounded(header.largestPicture) +
           Rounded(header.largestSound) + RingBytes(header) + kFilmSlots * Rounded(PictureBytes(player->sequence));
}

// Cuts the buffer into parts in turn. Sizes are rounded up to 32 bytes, so the parts keep a
// 32-byte alignment if the buffer has it. The memory stays the caller's and must last as long as
// the film plays.
int HVQM4PlayerSetBuffer(HVQM4PlayerObj* player, void* buffer) {
    if (!player) return 1;
    auto* next = static_cast<uint8_t*>(buffer);
    const auto take = [&](uint32_t bytes) {
        uint8_t* const part = next;
        next += Rounded(bytes);
        return part;
    };
    HVQM4SetBuffer(&player->sequence, take(HVQM4BuffSize(&player->sequence)));
    player->pictureRecord = take(player->header.largestPicture);
    player->soundRecord = take(player->header.largestSound);
    auto* const ring = reinterpret_cast<int16_t*>(take(RingBytes(player->header)));
    // The audio states share one ring, which the sound callback reads as a single run of samples.
    for (HVQM4AudioState& audio : player->audio)
        audio = {.ring = ring, .ringEnd = ring + RingBytes(player->header) / sizeof(int16_t)};
    for (HVQM4Slot& slot : player->slots) slot.picture = take(PictureBytes(player->sequence));
    return 0;
}

// ---- Course

static void GoToStart(HVQM4PlayerObj* player) {
    player->blocksLeft = player->header.blocks;
    player->picturesLeft = player->soundsLeft = player->nextBlock = player->end = 0;
    player->record = {};
    player->allDecoded = player->damaged = false;
    for (int i = 0; i < kFilmSlots; i++) {
        player->slots[i].state = BFILMSLOT_FREE;
        player->order[i] = &player->slots[i];
    }
    for (HVQM4AudioState& audio : player->audio) {
        audio.position = audio.ring;
        std::ranges::fill(audio.history, 0);
    }
    player->nextSound = player->audio[0].ring;
    player->soundBytes = 0;
    player->soundIsOver = false;
    player->bytesPlayed = 0;
    // With both bits set the sound callback, which asks for exactly BFILM_PLAYING, stays silent
    // until enough is decoded.
    player->status = BFILM_PLAYING | BFILM_PREBUFFERING;
}

static void ReadAgain(HVQM4PlayerObj* player) {
    HVQM4StopRead();
    // The next reads begin at the front of the file, so OneDecode has to pass over the header.
    player->headerToSkip = kHeaderBytes;
}

// Resumes a paused film or starts a stopped one; a film that plays is left alone.
int HVQM4PlayerPlay(HVQM4PlayerObj* player, uint32_t mode) {
    if (!player) return 1;
    if (player->status & BFILM_PAUSED) {
        // Without sound the clock runs from start, so it is moved on by the length of the pause,
        // or pictures would be skipped. With sound the next block sets it.
        if (!(player->mode & BFILM_SOUND)) player->start += bkTimerRead() - player->pauseStart;
        player->status ^= BFILM_PAUSED | BFILM_PLAYING;
    } else if (!(player->status & BFILM_PLAYING)) {
        // A silent film loses the sound bit; otherwise PictureDue would divide by its rate of 0.
        player->mode = player->header.rate ? mode : mode & ~BFILM_SOUND;
        player->blockStart = 0;
        GoToStart(player);
        PlayerObjPtr = player;
    }
    return 0;
}

int HVQM4PlayerPause(HVQM4PlayerObj* player) {
    if (!player || !(player->status & BFILM_PLAYING)) return 1;
    player->pauseStart = bkTimerRead();
    player->status ^= BFILM_PAUSED | BFILM_PLAYING;
    return 0;
}

// Leaves damaged as it is, so that HVQM4PlayerStatus can tell a read error from an ordinary end.
int HVQM4PlayerStop(HVQM4PlayerObj* player) {
    if (!player) return 1;
    if (PlayerObjPtr == player) PlayerObjPtr = nullptr;
    player->status = BFILM_STOPPED;
    ReadAgain(player);
    return 0;
}

// A stopped film is answered before the drive is asked. Prebuffering is not reported by itself;
// such a film counts as playing.
uint32_t HVQM4PlayerStatus(const HVQM4PlayerObj* player) {
    if (!player) return BFILM_NONE;
    if (player->status == BFILM_STOPPED) return player->damaged ? BFILM_READ_ERROR : BFILM_STOPPED;
    const int32_t drive = HVQM4ErrStatus();
    if (drive > 0 && drive != 9) return BFILM_DRIVE | uint32_t(drive);
    return player->status & (BFILM_PAUSED | BFILM_PLAYING);
}

// ---- Decoding

enum EDecode { DECODED, NOT_YET, NO_ROOM, DAMAGED };

enum ERecordType { RECORD_SOUND, RECORD_PICTURE };
enum EPictureFormat { PICTURE_INTRA = 16, PICTURE_PREDICTED = 32, PICTURE_BIDIRECTIONAL = 48 };

// DECODED is zero, so callers can pass on any other result with a plain if. A read that ends short
// counts as damage, while NOT_YET leaves the player unchanged and is tried again later.
static EDecode ReadNext(void* destination, int length) {
    const int read = HVQM4Read2Buf(destination, length);
    return read == length ? DECODED : read == kFilmNotYet ? NOT_YET : DAMAGED;
}

static EDecode ReadBlockHeader(HVQM4PlayerObj* player) {
    uint8_t bytes[kBlockHeaderBytes];
    if (const EDecode result = ReadNext(bytes, sizeof bytes)) return result;
    Reader in(bytes, sizeof bytes);
    in.Seek(8);
    player->picturesLeft = in.U32();
    player->soundsLeft = in.U32();
    player->blocksLeft--;
    player->firstOfBlock = player->nextBlock;
    // The pictures of all blocks together may not exceed the header's count. With 100 in the film
    // and 90 before this block, 15 more are refused. Subtracting instead of adding keeps a huge
    // count from overflowing.
    if (player->picturesLeft > player->header.pictures - player->nextBlock) return DAMAGED;
    player->nextBlock += player->picturesLeft;
    return DECODED;
}

static EDecode ReadRecordHeader(HVQM4PlayerObj* player) {
    uint8_t bytes[kRecordHeaderBytes];
    if (const EDecode result = ReadNext(bytes, sizeof bytes)) return result;
    Reader in(bytes, sizeof bytes);
    const uint16_t type = in.U16(), format = in.U16();
    player->record = {type, format, in.U32()};
    const bool isPicture = type == RECORD_PICTURE;
    const uint32_t left = isPicture ? player->picturesLeft : player->soundsLeft;
    const uint32_t largest = isPicture ? player->header.largestPicture : player->header.largestSound;
    const uint32_t size = player->record.size;
    // The size check keeps the record inside its buffer and leaves room for its number. As it is
    // never zero, a size of zero can mean that no record is pending.
    return type <= RECORD_PICTURE && left > 0 && size >= kNumberBytes && size <= largest ? DECODED : DAMAGED;
}

// Taken by pictures that others build on: what was the current reference is the past one from then on.
static HVQM4Slot* MakeReference(HVQM4PlayerObj* player, HVQM4Slot** slot) {
    // With A, B, C in order and C taken, the result is B, C, A. The old past reference moves to
    // the place of the taken slot and can be reused once it has been shown.
    HVQM4Slot** const order = player->order;
    HVQM4Slot* const taken = *slot;
    *slot = order[0];
    order[0] = order[1];
    return order[1] = taken;
}

// Decodes into a slot that is not waiting to be shown. NO_ROOM means all of them wait; the record
// then stays in its buffer for another try.
static EDecode DecodePicture(HVQM4PlayerObj* player, uint32_t inBlock, const uint8_t* data, uint32_t length) {
    HVQM4Slot** const order = player->order;
    HVQM4Slot** const slot =
        std::find_if(order + 2, order + kFilmSlots, [](HVQM4Slot* s) { return s->state != BFILMSLOT_DECODED; });
    if (slot == order + kFilmSlots) return NO_ROOM;
    if (inBlock >= player->nextBlock - player->firstOfBlock) return DAMAGED;

    const HVQM4SeqObj* const sequence = &player->sequence;
    HVQM4Slot* out = *slot;
    bool decoded = false;
    if (player->record.format == PICTURE_INTRA) {
        out = MakeReference(player, slot);
        decoded = HVQM4DecodeIpic(sequence, data, length, out->picture);
    } else if (player->record.format == PICTURE_PREDICTED && order[1]->state != BFILMSLOT_FREE) {
        out = MakeReference(player, slot);
        decoded = HVQM4DecodePpic(sequence, data, length, out->picture, order[0]->picture);
    } else if (player->record.format == PICTURE_BIDIRECTIONAL && order[0]->state != BFILMSLOT_FREE) {
        decoded = HVQM4DecodeBpic(sequence, data, length, out->picture, order[0]->picture, order[1]->picture);
    }
    if (!decoded) return DAMAGED;
    out->number = player->firstOfBlock + inBlock;
    out->state = BFILMSLOT_DECODED;
    // Pictures can be decoded in another order than they are shown, so the end follows the highest
    // number so far.
    player->end = std::max(player->end, out->number + 1);
    return DECODED;
}

static EDecode DecodeSound(HVQM4PlayerObj* player, uint32_t samples, const uint8_t* data, uint32_t length) {
    // Without sound the record counts as done, so the film moves on.
    if (!(player->mode & BFILM_SOUND)) return DECODED;
    // The sample count comes from the file, and in 32 bits the product could overflow and pass the
    // checks.
    const uint64_t bytes = uint64_t{samples} * kBytesPerSample;
    const uint32_t ringBytes = RingBytes(player->header);
    // More than the whole ring would never fit, so waiting is of no use; more than the free part
    // just has to wait.
    if (bytes > ringBytes) return DAMAGED;
    if (bytes > ringBytes - player->soundBytes) return NO_ROOM;
    // Taken before decoding, so that the hook gets the beginning of the new samples.
    int16_t* const position = player->audio[0].position;
    if (!HVQM4ADPCMDecode(data, length, position, kFilmChannels, player->record.format, samples, player->audio))
        return DAMAGED;
    if (player->doneAudioDecode) player->doneAudioDecode(position, int(bytes));
    player->soundBytes += int32_t(bytes);
    return DECODED;
}

static EDecode DecodeRecord(HVQM4PlayerObj* player) {
    HVQM4Record& record = player->record;
    const bool isPicture = record.type == RECORD_PICTURE;
    uint8_t* const data = isPicture ? player->pictureRecord : player->soundRecord;
    // Remembers that the data was read: after NO_ROOM the next try decodes it again without
    // reading further in the file.
    if (!record.inBuffer) {
        if (const EDecode result = ReadNext(data, int(record.size))) return result;
        record.inBuffer = true;
    }
    const uint32_t number = Reader(data, kNumberBytes).U32();
    const auto decode = isPicture ? DecodePicture : DecodeSound;
    const EDecode result = decode(player, number, data + kNumberBytes, record.size - kNumberBytes);
    if (result == DECODED) {
        (isPicture ? player->picturesLeft : player->soundsLeft)--;
        record = {};
    }
    return result;
}

// Does one step: skips the header, or reads a block header, a record header or a record's data and
// decodes it. The player's counts and pending record tell which is next.
static EDecode OneDecode(HVQM4PlayerObj* player) {
    if (player->headerToSkip > 0) {
        if (const EDecode result = ReadNext(nullptr, player->headerToSkip)) return result;
        player->headerToSkip = 0;
    }
    if (player->picturesLeft == 0 && player->soundsLeft == 0) return ReadBlockHeader(player);
    if (player->record.size == 0) return ReadRecordHeader(player);
    return DecodeRecord(player);
}

static bool AllBlocksDone(const HVQM4PlayerObj* player) {
    return player->blocksLeft == 0 && player->picturesLeft == 0 && player->soundsLeft == 0;
}

// True when all is decoded that there is room for. What stands before a damaged place is still played.
static bool DecodeAhead(HVQM4PlayerObj* player) {
    EDecode result = DECODED;
    const auto decodedPictures = [player] {
        return std::ranges::count(player->slots, BFILMSLOT_DECODED, &HVQM4Slot::state);
    };
    // Counts the pictures that wait to be shown: with 3 waiting at the start, the pass ends at 5.
    // Sound records do not count.
    const auto most = decodedPictures() + kPicturesPerPass;
    while (!player->allDecoded && result == DECODED && decodedPictures() < most) {
        result = OneDecode(player);
        player->damaged = result == DAMAGED;
        player->allDecoded = player->damaged || AllBlocksDone(player);
    }
    // A pass that ended for lack of data or at its limit is not ahead, so prebuffering goes on
    // with the next call.
    const bool isAhead = player->allDecoded || result == NO_ROOM;
    // Lets the callback play a last short block. It also matters when the picture slots are full:
    // the clock would wait for sound, and the sound for a free slot.
    player->soundIsOver = isAhead && player->soundBytes < kFilmSoundBlock;
    return isAhead;
}

// ---- Clock

static uint64_t SoundTicks(int bytes) {
    const uint64_t rate = AIGetDSPSampleRate() == AI_SAMPLERATE_48KHZ ? 48000 : 32000;
    return bytes / kBytesPerSample * bTimerFrequency / rate;
}

// Of the picture that is due when the next retrace shows it. With sound it follows what is heard: that lies two
// blocks behind what was taken, since one block plays while the next one waits. A block that could not be taken
// holds the clock.
static uint32_t PictureDue(const HVQM4PlayerObj* player) {
    const uint64_t now = bkTimerRead();
    int64_t ticks = int64_t(now - player->start), heard = 0;
    if (player->mode & BFILM_SOUND) {
        // At most one block is added to what was heard, so the clock stands still when the
        // callback has no sound to take.
        ticks = std::min(ticks, int64_t(SoundTicks(kFilmSoundBlock)));
        heard = (int64_t(player->bytesPlayed) - 2 * kFilmSoundBlock) * 1'000'000 / kBytesPerSample /
                player->header.rate;
    }
    // A silent film at 33,333 microseconds a picture, 50,000 after its start: adding the retrace
    // gives 66,667, so picture 2 is due.
    const int64_t microseconds = heard + ticks * 1'000'000 / int64_t(bTimerFrequency) + kRetraceMicroseconds;
    // With sound the time is negative during the first blocks, which are not heard yet; picture 0
    // is due then.
    return uint32_t(std::max<int64_t>(microseconds, 0) / player->header.pictureMicroseconds);
}

// The callback comes up to 5 ms before its block is heard, so a block's beginning is reckoned from the one before.
void HVQM4PlayerAudioNextFrame(HVQM4PlayerObj* player, int16_t* samples, int bytes, int volume) {
    // Counted on even when nothing is played, since each call stands for a block of output.
    // HVQM4PlayerPlay sets it to zero, which makes the next call read the timer.
    player->blockStart = player->blockStart ? player->blockStart + SoundTicks(bytes) : bkTimerRead();
    if ((player->status != BFILM_PLAYING) || !(player->mode & BFILM_SOUND)) return;
    // Too little sound with more to come: the block is left without it, and start stays as it was,
    // which holds the pictures back too.
    if (player->soundBytes < bytes && !player->soundIsOver) return;

    const int available = std::min(bytes, player->soundBytes);
    // Volume 127 gives 65,535, so a sample of 1000 becomes 999; volume 63 gives about half. The
    // largest factor times a 16-bit sample still fits in 32 bits.
    const int32_t factor = ((volume & 127) + 1) * 512 - 1;
    for (int i = 0; i < available / int(sizeof *samples); i++) {
        samples[i] = int16_t(samples[i] + (*player->nextSound++ * factor >> 16));
        if (player->nextSound == player->audio[0].ringEnd) player->nextSound = player->audio[0].ring;
    }
    player->soundBytes -= available;
    // Adds the whole block even if less sound was left, so the clock runs on to the last pictures
    // after the sound has ended.
    player->bytesPlayed += bytes;
    player->start = player->blockStart;
}

// ---- Drawing

// Rows of the frame buffer are pairs of pixels: Y, U, Y, V.
static void Yuv4112yuv(const HVQM4PlayerObj* player, const uint8_t* picture, uint8_t* frameBuffer) {
    const int width = player->sequence.width, height = player->sequence.height;
    // Brought to an even column, since two neighbouring pixels share their chroma.
    const int left = player->drawX / 2 * 2, top = player->drawY;
    // The picture is cut to the drawing area and the display, never stretched, and its width goes
    // down to a multiple of 8.
    const int right = std::min(left + (std::min(player->drawWidth, width) & ~7), bDisplayInfo.width);
    const int bottom = std::min(top + std::min(player->drawHeight, height), bDisplayInfo.height);
    const int rowBytes = bFrameBufferRowBytes();
    const uint8_t* const planeU = picture + width * height;
    const uint8_t* const planeV = planeU + width * height / 4;
    for (int y = std::max(top, 0); y < bottom; y++) {
        // The left edge is taken off here, so that screen columns can index the picture directly.
        const uint8_t* const lumas = picture + (y - top) * width - left;
        // One U and one V serve 2 x 2 pixels. In a film 320 wide drawn at column 0, row 5 and
        // column 10 use chroma 2 * 160 + 5 = 325.
        const int chromas = (y - top) / 2 * (width / 2) - left / 2;
        uint8_t* out = frameBuffer + y * rowBytes + std::max(left, 0) * 2;
        for (int x = std::max(left, 0); x < right; x += 2, out += 4) {
            out[0] = lumas[x];
            out[1] = planeU[chromas + x / 2];
            out[2] = lumas[x + 1];
            out[3] = planeV[chromas + x / 2];
        }
    }
    // The video output reads memory and not the data cache, so the rows must be written back.
    DCStoreRange(frameBuffer, rowBytes * bDisplayInfo.height);
}

// Shows the newest picture that is due and gives up older ones: with 5, 6 and 7 waiting and 7 due,
// 5 and 6 are dropped. Returns false if nothing new is due. Shown slots become free for decoding,
// except the two references, which order protects.
static bool ShowPicture(HVQM4PlayerObj* player, uint32_t due, void* frameBuffer) {
    HVQM4Slot* newest = nullptr;
    for (HVQM4Slot& slot : player->slots) {
        if (slot.state != BFILMSLOT_DECODED || slot.number > due) continue;
        if (!newest || slot.number > newest->number) newest = &slot;
        slot.state = BFILMSLOT_SHOWN;
    }
    if (!newest) return false;
    if ((player->mode & BFILM_DRAW) && frameBuffer)
        Yuv4112yuv(player, newest->picture, static_cast<uint8_t*>(frameBuffer));
    if (player->donePictureDecode) player->donePictureDecode(newest->picture, newest->number);
    return true;
}

static void DrawPass(HVQM4PlayerObj* player, uint32_t due) {
    void* frameBuffer = pFrameBufPtr[iCurrentFrameBuf];
    // The hook may put another buffer in its place, or null to have nothing drawn.
    if (BeforeDraw) BeforeDraw(&frameBuffer);
    const bool drawn = ShowPicture(player, due, frameBuffer);
    if (player->dispPicture) player->dispPicture(due);
    if (DrawDone) DrawDone(frameBuffer, drawn);
    iCurrentFrameBuf = (iCurrentFrameBuf + 1) % iFrameBufCnt;
}

// A damaged film is not looped, as it would stop at the same place again. A loop keeps the player
// current but prebuffers anew.
static void EndFilm(HVQM4PlayerObj* player) {
    if ((player->mode & BFILM_LOOP) && !player->damaged) {
        ReadAgain(player);
        GoToStart(player);
    } else {
        HVQM4PlayerStop(player);
    }
}

// To be called once a frame. While prebuffering it only decodes, and the clock starts when that is
// done.
void HVQM4PlayerDrawPicture() {
    HVQM4PlayerObj* const player = PlayerObjPtr;
    if (!player || !(player->status & BFILM_PLAYING)) return;
    if (player->status & BFILM_PREBUFFERING) {
        if (!DecodeAhead(player)) return;
        player->status = BFILM_PLAYING;
        player->start = bkTimerRead();
    }
    const uint32_t due = PictureDue(player);
    DrawPass(player, due);
    // Decoding follows drawing because the pictures just shown have made room.
    DecodeAhead(player);
    // The last picture gets its full time: with 100 pictures, numbers 0 to 99, the film ends when
    // 100 is due. After damage the end is the last picture decoded.
    if (player->allDecoded && due >= player->end) EndFilm(player);
}

// Tiles of 4 x 4 texels: their alphas and reds, and then their greens and blues.
void Yuv4112TplRGBA8(const uint8_t* picture, int width, int height, uint8_t* texels) {
    // Values carry 6 bits of fraction, and the 32 in luma rounds them. Luma 16 without colour
    // gives 0, luma 235 gives 16,238 >> 6 = 253.
    const auto clip = [](int value) { return uint8_t(std::clamp(value >> 6, 0, 255)); };
    const uint8_t* const planeU = picture + width * height;
    const uint8_t* const planeV = planeU + width * height / 4;
    for (int y = 0; y < height; y++) {
        for (int x = 0; x < width; x++) {
            const int luma = 74 * (picture[y * width + x] - 16) + 32;
            const int chroma = y / 2 * (width / 2) + x / 2;
            const int u = planeU[chroma] - 128, v = planeV[chroma] - 128;
            // A tile takes 64 bytes, and the greens and blues lie 32 bytes behind. At a width of
            // 64, x 5 and y 6 are in tile 17 at texel 9: 17 * 64 + 18 = 1106. The width should be
            // a multiple of 4.
            uint8_t* const texel = texels + (y / 4 * (width / 4) + x / 4) * 64 + (y % 4 * 4 + x % 4) * 2;
            texel[0] = 255;
            texel[1] = clip(luma + 102 * v);
            texel[32] = clip(luma - 52 * v - 25 * u);
            texel[33] = clip(luma + 129 * u);
        }
    }
}

// ---- Settings

int HVQM4PlayerGetWidth(const HVQM4PlayerObj* player) { return player ? player->sequence.width : 1; }
int HVQM4PlayerGetHeight(const HVQM4PlayerObj* player) { return player ? player->sequence.height : 1; }

// The hook gets the slot's own memory, which a later picture will overwrite, so it must use or
// copy it at once.
void HVQM4PlayerSetDonePictureDecode(HVQM4PlayerObj* player,
                                     void (*hook)(const uint8_t* picture, uint32_t number)) {
    player->donePictureDecode = hook;
}
void HVQM4PlayerSetDoneAudioDecode(HVQM4PlayerObj* player, void (*hook)(const int16_t* samples, int bytes)) {
    player->doneAudioDecode = hook;
}
// Called on each drawing pass with the number that is due, even if no new picture was shown.
void HVQM4PlayerSetDispPicture(HVQM4PlayerObj* player, void (*hook)(uint32_t number)) {
    player->dispPicture = hook;
}

// To be called after HVQM4PlayerOpen, which resets the player and centres the picture.
void HVQM4PlayerSetDrawScreen(HVQM4PlayerObj* player, int x, int y, int width, int height) {
    player->drawX = x, player->drawY = y;
    player->drawWidth = width, player->drawHeight = height;
}

// The two drawing hooks belong to no single player; they stay set from film to film until
// HVQM4PlayerRelease.
void HVQM4PlayerSetBeforeDraw(void (*hook)(void** frameBuffer)) { BeforeDraw = hook; }
void HVQM4PlayerSetDoneDraw(void (*hook)(void* frameBuffer, bool drawn)) { DrawDone = hook; }

/*
 * Encodes pictures and sound into an HVQM4 film. AddPicture codes each picture at once and keeps
 * its bits, along with the samples of the last picture; in a predicted picture, blocks that didn't
 * change are counted instead of coded. Finish then encodes the sound and writes both in turn, a
 * sound record before each picture, in file blocks that run up to the next intra picture. Pictures
 * must be added in the order they are shown.
 */
#include "pictures/film.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <cstdlib>
#include <cstring>

#include "console/hvqm4Format.h"
#include "packing/bytes.h"
#include "sounds/adpcm.h"

namespace {

constexpr int kMostBetweenIntra = kFilmPicturesPerSecond / 2;
constexpr uint32_t kPlayerRate = 48042;  // what the format calls 48 kHz, and the player counts with
// A million times the samples passes 32 bits from 4295 samples on, so the product is made in 64
// bits. The division rounds down.
constexpr uint32_t kPictureMicroseconds = uint64_t{kFilmSamplesPerPicture} * 1'000'000 / kPlayerRate;

// ---- Pictures

class BitWriter {
  public:
    void Bits(uint32_t value, int count) {
        while (count-- > 0) {
            m_byte = m_byte << 1 | (value >> count & 1);
            if (++m_used == 8) Flush();
        }
    }
    // Writes value + 1 after one zero fewer than it has bits, so the zeros tell a reader its
    // length: 0 becomes 1, and 3 becomes 00100. The value must be below 2^32 - 1, or the sum wraps
    // to 0.
    void Number(uint32_t value) {
        const int length = std::bit_width(value + 1);
        Bits(0, length - 1);
        Bits(value + 1, length);
    }
    // Interleaves the signs so that small sizes stay short: 0, 1, -1, 2, -2 become 0, 1, 2, 3, 4.
    void Signed(int value) { Number(value > 0 ? uint32_t(value) * 2 - 1 : uint32_t(-value) * 2); }

    std::vector<uint8_t> Take() {
        if (m_used > 0) Bits(0, 8 - m_used);
        return std::move(m_bytes);
    }

  private:
    void Flush() {
        m_bytes.push_back(uint8_t(m_byte));
        m_byte = 0;
        m_used = 0;
    }

    std::vector<uint8_t> m_bytes;
    uint32_t m_byte = 0;
    int m_used = 0;
};

struct Plane {
    const uint8_t* samples;
    const uint8_t* last;  // the same plane of the picture before; NULL in an intra picture
    int width, height;

    bool BlockIsLast(int place) const {
        if (!last) return false;
        for (int y = 0; y < kHVQM4Block; ++y, place += width)
            if (std::memcmp(samples + place, last + place, kHVQM4Block) != 0) return false;
        return true;
    }
};

// The planes lie one behind the other, the second and third with half the width and height: at
// 640x480, 307200 samples and then twice 76800. Width and height must be multiples of twice
// kHVQM4Block, since blocks are read whole.
template <class Action>
void ForEachPlane(const uint8_t* picture, const uint8_t* last, int width, int height, Action action) {
    for (int shrink : {1, 2, 2}) {
        const Plane plane = {picture, last, width / shrink, height / shrink};
        action(plane);
        const size_t size = size_t(plane.width) * plane.height;
        picture += size;
        if (last) last += size;
    }
}

using Levels = std::array<int, kHVQM4Levels>;

class Quantiser {
  public:
    explicit Quantiser(int step) {
        const auto steps = HVQM4Steps(step);
        const auto square = [](const int8_t(&wave)[kHVQM4Block]) {
            int sum = 0;
            for (int value : wave) sum += value * value;
            return float(sum);
        };
        for (int i = 0; i < kHVQM4Levels; ++i) {
            // A block that is the wave itself has this length as its sum, so dividing by it gives
            // 1, scaled by 1 << kHVQM4OneBits before the step divides it. The index i counts
            // across first, then down.
            const float length = square(kHVQM4Waves[i % kHVQM4Block]) * square(kHVQM4Waves[i / kHVQM4Block]);
            m_levels[i] = float(1 << kHVQM4OneBits) / (length * float(steps[i]));
        }
    }

    // Sums along the rows first and then down the columns, which for a block of 8 would need 2 *
    // 512 products instead of 4096. Samples count from 128, so an even block of 128 gives only
    // zeros.
    Levels Apply(const uint8_t* block, int pitch) const {
        int rows[kHVQM4Block][kHVQM4Block] = {};
        for (int y = 0; y < kHVQM4Block; ++y)
            for (int x = 0; x < kHVQM4Block; ++x)
                for (int u = 0; u < kHVQM4Block; ++u)
                    rows[y][u] += (block[y * pitch + x] - 128) * kWavesAcross[x][u];
        Levels levels;
        for (int v = 0; v < kHVQM4Block; ++v) {
            int sums[kHVQM4Block] = {};
            for (int y = 0; y < kHVQM4Block; ++y)
                for (int u = 0; u < kHVQM4Block; ++u) sums[u] += rows[y][u] * kHVQM4Waves[v][y];
            for (int u = 0; u < kHVQM4Block; ++u) levels[v * kHVQM4Block + u] = Round(sums[u], v * kHVQM4Block + u);
        }
        return levels;
    }

  private:
    static constexpr auto kWavesAcross = [] {
        std::array<std::array<int, kHVQM4Block>, kHVQM4Block> waves{};
        for (int x = 0; x < kHVQM4Block; ++x)
            for (int u = 0; u < kHVQM4Block; ++u) waves[x][u] = kHVQM4Waves[u][x];
        return waves;
    }();

    // Small levels cost more than they show.
    int Round(int sum, int place) const {
        constexpr float kUp = 0.4f;
        // 1.55 becomes 2 at place 0 but 1 elsewhere, where only a fraction of about 0.6 goes up.
        // The sign is put back afterwards, so both signs round alike.
        const int size = int(std::abs(float(sum)) * m_levels[place] + (place == 0 ? 0.5f : kUp));
        return sum < 0 ? -size : size;
    }

    std::array<float, kHVQM4Levels> m_levels;
};

// The first level is written as the difference from the block coded before it in the row. Then
// comes how many others aren't zero, and for each of these the zeros before it, its size less one
// and its sign: 0, 0, -3 and then only zeros give 1, 2, 2 and a set bit. Zeros at the end aren't
// written, as the count tells when to stop. kHVQM4Order must begin with place 0, which the count
// and the loop both leave out.
void WriteBlock(BitWriter& bits, const Levels& levels, int* firstLevel) {
    bits.Signed(levels[0] - *firstLevel);
    *firstLevel = levels[0];
    bits.Number(uint32_t(kHVQM4Levels - 1 - std::count(levels.begin() + 1, levels.end(), 0)));
    int zeros = 0;
    for (int i = 1; i < kHVQM4Levels; ++i) {
        const int level = levels[kHVQM4Order[i]];
        if (level == 0) {
            ++zeros;
            continue;
        }
        bits.Number(uint32_t(zeros));
        bits.Number(uint32_t(std::abs(level) - 1));
        bits.Bits(level < 0, 1);
        zeros = 0;
    }
}

void WritePlane(BitWriter& bits, const Quantiser& quantiser, const Plane& plane) {
    uint32_t copied = 0;
    // A run is written before each coded block and at the end, even when it is 0, and may go on
    // over the end of a row. Three blocks kept, one changed and two kept give 3, the block, 2.
    // Intra pictures have no runs.
    const auto writeRun = [&] {
        if (plane.last) bits.Number(copied);
        copied = 0;
    };
    for (int y = 0; y < plane.height; y += kHVQM4Block) {
        int firstLevel = 0;
        for (int x = 0; x < plane.width; x += kHVQM4Block) {
            const int place = y * plane.width + x;
            if (plane.BlockIsLast(place)) {
                ++copied;
                continue;
            }
            writeRun();
            WriteBlock(bits, quantiser.Apply(plane.samples + place, plane.width), &firstLevel);
        }
    }
    writeRun();
}

// ---- Sound

using Channels = std::array<std::vector<int16_t>, 2>;

class SoundRecords {
  public:
    explicit SoundRecords(const Channels& channels)
        : m_channels(channels), m_encoders{AdpcmEncoder(channels[0]), AdpcmEncoder(channels[1])} {}

    std::vector<uint8_t> Next() {
        Bytes record;
        for (size_t channel = 0; channel < m_channels.size(); ++channel) {
            AdpcmEncoder& encoder = m_encoders[channel];
            for (const AdpcmEncoder::Predictor& pair : encoder.Predictors())
                for (int16_t value : pair) record.U16(uint16_t(value));
            const auto sound = std::span(m_channels[channel]).subspan(m_next, kFilmSamplesPerPicture);
            std::vector<uint8_t> blocks;
            for (size_t at = 0; at < sound.size(); at += kAdpcmFrameSamples)
                encoder.Encode(sound.subspan(at), &blocks);
            record.Data(blocks);
        }
        m_next += kFilmSamplesPerPicture;
        return record.Take();
    }

  private:
    const Channels& m_channels;
    std::array<AdpcmEncoder, 2> m_encoders;
    size_t m_next = 0;
};

// ---- File

enum RecordType { SOUND, PICTURE };
enum RecordFormat { ADPCM = 0, INTRA = 16, PREDICTED = 32 };

// The number is the picture's within its block, or that of the sound's samples.
void WriteRecord(Bytes& file, RecordType type, RecordFormat format, uint32_t number,
                 std::span<const uint8_t> data) {
    file.U16(type);
    file.U16(format);
    // The size counts the 4 bytes of the number too: 100 bytes of data give 104.
    file.U32(uint32_t(data.size() + 4));
    file.U32(number);
    file.Data(data);
}

}  // namespace

FilmWriter::FilmWriter(int width, int height, int step) : m_width(width), m_height(height), m_step(step) {}

void FilmWriter::AddPicture(std::span<const uint8_t> planes) {
    const uint8_t* const last = m_last.empty() ? nullptr : m_last.data();
    int blocks = 0, same = 0;
    ForEachPlane(planes.data(), last, m_width, m_height, [&](const Plane& plane) {
        for (int y = 0; y < plane.height; y += kHVQM4Block)
            for (int x = 0; x < plane.width; x += kHVQM4Block, ++blocks)
                same += plane.BlockIsLast(y * plane.width + x);
    });
    // With 7200 blocks, fewer than 450 unchanged ones make a cut.
    const bool isCut = same < blocks / 16;
    // The count starts again at each intra picture, so the next one comes at most
    // kMostBetweenIntra pictures later.
    const bool intra = isCut || ++m_sinceIntra == kMostBetweenIntra;
    if (intra) m_sinceIntra = 0;

    const Quantiser quantiser(m_step);
    BitWriter bits;
    bits.Bits(uint32_t(m_step), 8);
    ForEachPlane(planes.data(), intra ? nullptr : last, m_width, m_height,
                 [&](const Plane& plane) { WritePlane(bits, quantiser, plane); });
    m_pictures.push_back({intra, bits.Take()});
    // These are the given samples, not decoded ones: an unchanged block simply keeps what was
    // decoded before. This must come last, since the pointer named last looks into m_last.
    m_last.assign(planes.begin(), planes.end());
}

std::vector<uint8_t> FilmWriter::Finish(std::vector<int16_t> left, std::vector<int16_t> right) const {
    Channels channels = {std::move(left), std::move(right)};
    // Cuts longer sound and fills shorter sound with silence. Next takes its samples without a
    // check of the length, once for each picture, and relies on this.
    for (std::vector<int16_t>& channel : channels) channel.resize(m_pictures.size() * kFilmSamplesPerPicture);
    SoundRecords sound(channels);

    Bytes file;
    uint32_t blocks = 0, largestPicture = 0, largestSound = 0;
    constexpr size_t kHeaderBytes = 68;
    // Holds the place of the header, whose counts and largest sizes are known only after the last
    // record. The header built below must come to just these 68 bytes, or it would leave a gap or
    // overwrite the first block.
    file.Zeros(kHeaderBytes);
    for (size_t i = 0; i < m_pictures.size();) {
        size_t end = i + 1;
        while (end < m_pictures.size() && !m_pictures[end].intra) ++end;
        const uint32_t count = uint32_t(end - i);
        // One count serves twice, since each picture is written with one sound record.
        for (uint32_t word : {0u, 0u, count, count, 0u}) file.U32(word);
        for (uint32_t number = 0; i < end; ++i, ++number) {
            const std::vector<uint8_t> samples = sound.Next();
            const Picture& picture = m_pictures[i];
            WriteRecord(file, SOUND, ADPCM, kFilmSamplesPerPicture, samples);
            WriteRecord(file, PICTURE, picture.intra ? INTRA : PREDICTED, number, picture.data);
            largestSound = std::max(largestSound, uint32_t(samples.size() + 4));
            largestPicture = std::max(largestPicture, uint32_t(picture.data.size() + 4));
        }
        ++blocks;
    }

    Bytes header;
    header.Text("HVQM4 1.3");
    header.Zeros(24 - header.Size());
    for (uint32_t word :
         {blocks, uint32_t(m_pictures.size()), 0u, kPictureMicroseconds, largestPicture, 0u, largestSound})
        header.U32(word);
    header.U16(uint32_t(m_width)), header.U16(uint32_t(m_height));
    header.U8(2), header.U8(2);  // pixels that share a sample of U and V
    header.Zeros(2);
    header.U8(uint32_t(channels.size()));
    header.Zeros(3);
    header.U32(kPlayerRate);
    std::vector<uint8_t> film = file.Take();
    std::ranges::copy(header.Take(), film.begin());
    return film;
}

// Films as the console's player shows them: 30 pictures a second and sound in stereo (console/hvqm4Format.h).
#pragma once

#include <cstdint>
#include <span>
#include <vector>

constexpr int kFilmSoundRate = 48000;
constexpr int kFilmPicturesPerSecond = 30;
constexpr int kFilmSamplesPerPicture = kFilmSoundRate / kFilmPicturesPerSecond;

class FilmWriter {
  public:
    // Multiples of 16. The step is that of the levels, in eighths of a sample's unit.
    FilmWriter(int width, int height, int step = 64);

    // The planes Y, U and V, one after the other; U and V have half the width and height.
    void AddPicture(std::span<const uint8_t> planes);

    // With silence behind a sound that is shorter than the pictures.
    std::vector<uint8_t> Finish(std::vector<int16_t> left, std::vector<int16_t> right) const;

  private:
    struct Picture {
        bool intra;
        std::vector<uint8_t> data;
    };

    int m_width, m_height, m_step;
    std::vector<uint8_t> m_last;  // as it was given
    std::vector<Picture> m_pictures;
    int m_sinceIntra = 0;
};

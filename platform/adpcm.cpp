/*
 * Decodes one ADPCM nibble into a 16-bit sample, predicted from the two samples before it, and
 * updates that history for the next call.
 */
#include <algorithm>

#include "audio.h"

int16_t DecodeAdpcm(AXVoiceAdpcm* adpcm, int nibble) {
    if (nibble > 7) nibble -= 16;
    const int16_t* coefficient = adpcm->coefficients[adpcm->predictorScale >> 4 & 7];
    // The 1024 is half of the later division by 2048, so it rounds.
    const int64_t scaled = (int64_t{nibble} << (adpcm->predictorScale & 15)) * 2048 + 1024;
    const int64_t predicted =
        coefficient[0] * int64_t{adpcm->history[0]} + coefficient[1] * int64_t{adpcm->history[1]};
    const auto sample = int16_t(std::clamp<int64_t>((scaled + predicted) >> 11, INT16_MIN, INT16_MAX));
    adpcm->history[1] = adpcm->history[0];
    adpcm->history[0] = sample;
    return sample;
}

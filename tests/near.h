/*
 * Compares floats within an absolute tolerance and, at the first that is off, lists both rows in
 * full, so the array must hold at least as many values as are expected.
 */
#pragma once

#include <gtest/gtest.h>

#include <cmath>
#include <vector>

// Compares the first floats of an array with what is expected there.
inline testing::AssertionResult Near(const float* actual, std::vector<float> expected, float tolerance = 1e-5f) {
    for (size_t i = 0; i < expected.size(); i++) {
        // A NaN fails this comparison and so counts as a difference.
        if (std::abs(actual[i] - expected[i]) <= tolerance) continue;
        testing::AssertionResult failure = testing::AssertionFailure();
        failure << "expected";
        for (float value : expected) failure << ' ' << value;
        failure << ", got";
        for (size_t j = 0; j < expected.size(); j++) failure << ' ' << actual[j];
        return failure;
    }
    return testing::AssertionSuccess();
}

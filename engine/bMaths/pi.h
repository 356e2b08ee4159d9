/*
 * Supplies pi as a float, keeping angle formulas in single precision.
 */
#pragma once

#include <numbers>

constexpr float kPi = std::numbers::pi_v<float>;

// Everything that light.inl and paint.inl use, so that they can be included inside a namespace.
#pragma once

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <cstdint>
#include <utility>
#ifdef __x86_64__
#include <immintrin.h>
#endif

#include "gx/frequent.h"
#include "gx/paint.h"

// Messages of the townspeople.
#pragma once

#include <cstdint>

inline int32_t g_maritMessageViewed = 0;  // in this story game

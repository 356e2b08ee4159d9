#pragma once

#include <cstddef>
#include <functional>

// Does the work for every number below the count, on all cores. One of them begins with the last number and goes
// down: what lets a single thread in at a time belongs there. At the end it throws all that went wrong, each thing
// once and in order.
void OnAllCores(size_t count, const std::function<void(size_t number)>& work);

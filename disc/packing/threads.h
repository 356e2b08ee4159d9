#pragma once

#include <cstddef>
#include <functional>

// Does the work for every number below the count, on all cores. At the end it throws all that went wrong, each
// thing once and in order.
void OnAllCores(size_t count, const std::function<void(size_t number)>& work);

// Host threads for work that the console's own processors did beside the program.
#pragma once

#include <functional>

namespace gx {

int WorkerCount();  // threads that share the work, the caller included

// Calls job(0) to job(count - 1), in any order and at the same time, and returns when all have ended.
void RunParallel(int count, const std::function<void(int)>& job);

}  // namespace gx

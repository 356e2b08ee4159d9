// Host threads for work that the console's own processors did beside the program. Only the console thread that runs
// may call these functions, and a job may not.
#pragma once

#include <functional>

namespace gx {

int WorkerCount();  // threads that share the work, the caller included
void SetWorkerCount(int count);

// Calls job(0) to job(count - 1), in any order and at the same time, and returns when all have ended.
void RunParallel(int count, const std::function<void(int)>& job);

// Calls band(from, to) for bands of a picture's rows, each worth a thread. They begin at whole tiles of any
// texture.
void RunInBands(int rows, int width, const std::function<void(int, int)>& band);

// RunParallel in two steps. Starting finishes first what was started before. The caller takes part only in the
// second, so that alone it does all of the work there.
void StartParallel(int count, std::function<void(int)> job);
void FinishParallel();

}  // namespace gx

/*
 * Shares numbered work among threads and holds back their errors until all of it is done.
 */
#include "packing/threads.h"

#include <algorithm>
#include <atomic>
#include <stdexcept>
#include <string>
#include <thread>
#include <vector>

static std::string Join(const std::vector<std::string>& errors) {
    std::vector<std::string> lines;
    for (const std::string& error : errors) {
        if (!error.empty() && std::ranges::find(lines, error) == lines.end()) lines.push_back(error);
    }
    std::string text;
    for (const std::string& line : lines) text += (text.empty() ? "" : "\n") + line;
    return text;
}

void OnAllCores(size_t count, const std::function<void(size_t number)>& work) {
    std::vector<std::string> errors(count);
    // Only count claims on taken succeed, so the two ends never overlap: with 3 numbers, two
    // claims from the front get 0 and 1, and one from the end gets 2.
    std::atomic<size_t> taken = 0, next = 0, last = count;
    const auto run = [&](bool fromEnd) {
        while (taken++ < count) {
            const size_t number = fromEnd ? --last : next++;
            try {
                work(number);
            } catch (const std::exception& error) {
                // Each number has its own slot, so this needs no lock, and the other work goes on.
                errors[number] = error.what();
            }
        }
    };
    {
        // The threads are joined at the end of this block, before Join reads the errors.
        std::vector<std::jthread> others;
        for (unsigned core = 1; core < std::thread::hardware_concurrency(); ++core) others.emplace_back(run, false);
        run(true);
    }
    if (const std::string text = Join(errors); !text.empty()) throw std::runtime_error(text);
}

/*
 * Runs numbered jobs on threads that stay alive between calls. Start publishes a Work and returns;
 * the threads draw numbers from it, and Finish lets the caller draw too, then waits for the rest.
 * One Work is current at a time. Starting and finishing belong to one calling thread, and never to
 * a job, which would wait for itself.
 */
#include "gx/workers.h"

#include <algorithm>
#include <atomic>
#include <condition_variable>
#include <memory>
#include <mutex>
#include <thread>
#include <utility>
#include <vector>

namespace gx {
namespace {

struct Work {
    std::function<void(int)> job;
    int count = 0;
    std::atomic<int> next = 0, done = 0;

    bool HasMore() const { return next.load() < count; }

    void Share() {
        // Each number is handed out once. The count of done jobs rises only after the job returns,
        // so Wait cannot end early.
        for (int i; (i = next.fetch_add(1)) < count;) {
            job(i);
            if (done.fetch_add(1) + 1 == count) done.notify_all();
        }
    }
    void Wait() {
        for (int now; (now = done.load()) < count;) done.wait(now);
    }
};

class Pool {
  public:
    explicit Pool(int others) {
        for (int i = 0; i < others; i++) m_threads.emplace_back([this] { Run(); });
    }
    ~Pool() {
        {
            // Set under the lock, so that a thread about to sleep cannot miss it.
            std::lock_guard lock(m_mutex);
            m_ending = true;
        }
        m_changed.notify_all();
        for (std::thread& thread : m_threads) thread.join();
    }

    int Threads() const { return static_cast<int>(m_threads.size()) + 1; }

    void Start(int count, std::function<void(int)> job) {
        // Earlier work ends first. What the job refers to must live until Finish, as the threads
        // may still be using it.
        Finish();
        auto work = std::make_shared<Work>();
        work->job = std::move(job);
        work->count = count;
        {
            std::lock_guard lock(m_mutex);
            m_work = work;
            m_started++;
        }
        WakeOthers(*work);
    }

    void Finish() {
        if (!m_work) return;
        m_work->Share();
        m_work->Wait();
        std::lock_guard lock(m_mutex);
        m_work = nullptr;
    }

  private:
    // Waking a thread takes longer than many a job, so each that wakes wakes others, as long as there is work.
    void WakeOthers(const Work& work) {
        for (int i = 0; i < 2 && work.HasMore(); i++) m_changed.notify_one();
    }

    void Run() {
        uint64_t seen = 0;
        for (;;) {
            std::unique_lock lock(m_mutex);
            m_changed.wait(lock, [&] { return m_ending || m_started != seen; });
            if (m_ending) return;
            seen = m_started;
            // The shared pointer keeps the Work alive for a late thread, which then finds no
            // numbers left.
            std::shared_ptr<Work> work = m_work;  // gone again when this thread comes late
            lock.unlock();
            if (!work) continue;
            WakeOthers(*work);
            work->Share();
        }
    }

    std::vector<std::thread> m_threads;
    std::mutex m_mutex;
    std::condition_variable m_changed;
    std::shared_ptr<Work> m_work;
    uint64_t m_started = 0;
    bool m_ending = false;
};

// hardware_concurrency may be 0 when unknown, which becomes 1.
int DefaultThreads() { return std::clamp(static_cast<int>(std::thread::hardware_concurrency()), 1, 16); }

std::unique_ptr<Pool>& ThePool() {
    static auto pool = std::make_unique<Pool>(DefaultThreads() - 1);
    return pool;
}

}  // namespace

int WorkerCount() { return ThePool()->Threads(); }

void SetWorkerCount(int count) {
    ThePool()->Finish();
    // The caller counts as one worker, so a count of 1 or less leaves no other threads.
    ThePool() = std::make_unique<Pool>(std::max(count, 1) - 1);
}

void StartParallel(int count, std::function<void(int)> job) { ThePool()->Start(count, std::move(job)); }
void FinishParallel() { ThePool()->Finish(); }

void RunParallel(int count, const std::function<void(int)>& job) {
    if (count == 1) {
        // Keeps the order: work started earlier is done before this job runs.
        FinishParallel();
        return job(0);
    }
    StartParallel(count, job);
    FinishParallel();
}

void RunInBands(int rows, int width, const std::function<void(int, int)>& band) {
    constexpr int kBandPixels = 1 << 14, kWholeTile = 8;
    // A width of 640 gives 25 rows, rounded to 32; very wide rows still give 8. The width must not
    // be 0.
    const int height = (kBandPixels / width + kWholeTile) & -kWholeTile;
    RunParallel((rows + height - 1) / height, [&](int i) { band(i * height, std::min((i + 1) * height, rows)); });
}

}  // namespace gx

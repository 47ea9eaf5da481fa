#include "Platform/Windows/Kernel/Parallel.h"

#include <atomic>
#include <condition_variable>
#include <exception>
#include <mutex>
#include <system_error>
#include <thread>
#include <vector>

namespace {
thread_local bool isWorking = false;

// Threads that wait for work. They take part in a job only while it's open, so that nobody waits for a
// sleeper.
class Pool {
public:
    Pool() {
        const unsigned cores = std::thread::hardware_concurrency();
        threads.reserve(cores);
        try {
            while (threads.size() + 1 < cores) threads.emplace_back([this] { Serve(); });
        } catch (const std::system_error&) {
            // The system gives no more: those that there are do the work, if need be the caller alone.
        }
    }

    ~Pool() {
        ending = true;
        Wake();
        for (std::thread& thread : threads) thread.join();
    }

    void Run(int32_t jobCount, void (*jobWork)(void*, int32_t), void* jobData) {
        const std::lock_guard<std::mutex> oneJob(running);
        count = jobCount, work = jobWork, data = jobData;
        failure = nullptr;
        next = 0;
        isOpen = true;
        Wake();
        TakePart();
        isOpen = false;
        while (taking != 0) Watch(taking, taking.load());
        if (failure) std::rethrow_exception(failure);
    }

private:
    // Waits some microseconds for a number to change.
    template <class Number> static void Watch(const std::atomic<Number>& number, Number seen) {
        for (int i = 0; i < 1000 && number.load(std::memory_order_relaxed) == seen; ++i)
            __builtin_ia32_pause();
        if (number == seen) std::this_thread::yield();
    }

    void Wake() {
        ++jobs;
        if (sleepers != 0) {
            const std::lock_guard<std::mutex> guard(sleeping);
            wakeUp.notify_all();
        }
    }

    void TakePart() {
        isWorking = true;
        try {
            for (int32_t i = next++; i < count; i = next++) work(data, i);
        } catch (...) {
            const std::lock_guard<std::mutex> guard(sleeping);
            failure = std::current_exception();
            next = count;
        }
        isWorking = false;
    }

    void Serve() {
        uint32_t seen = 0;
        while (!ending) {
            // The steps of a filter follow each other closely, which spares most of the sleeping.
            Watch(jobs, seen);
            if (jobs == seen) {
                std::unique_lock<std::mutex> lock(sleeping);
                ++sleepers;
                wakeUp.wait(lock, [&] { return jobs != seen; });
                --sleepers;
            }
            seen = jobs;
            ++taking;
            if (isOpen) TakePart();
            --taking;
        }
    }

    std::vector<std::thread> threads;
    std::mutex running, sleeping;
    std::condition_variable wakeUp;
    std::atomic<uint32_t> jobs{0};
    std::atomic<int32_t> sleepers{0}, taking{0}, next{0};
    std::atomic<bool> isOpen{false}, ending{false};
    int32_t count = 0;
    void (*work)(void*, int32_t) = nullptr;
    void* data = nullptr;
    std::exception_ptr failure;
};
} // namespace

void RunParallel(int32_t count, void (*work)(void* data, int32_t i), void* data) {
    if (isWorking || count <= 1) {
        for (int32_t i = 0; i < count; ++i) work(data, i);
        return;
    }
    static Pool pool;
    pool.Run(count, work, data);
}

#include "engine/tasks/Background.h"

#include <unistd.h>

#include <condition_variable>
#include <deque>
#include <system_error>
#include <thread>

namespace Engine {

namespace {

class Worker {
public:
    ~Worker() {
        {
            std::scoped_lock lock(_mutex);
            _isEnding = true;
        }
        _changed.notify_one();
        _thread.join();
    }

    void Add(std::weak_ptr<BackgroundWork> work) {
        {
            std::scoped_lock lock(_mutex);
            _waiting.push_back(std::move(work));
        }
        _changed.notify_one();
    }

private:
    void Run() {
        std::unique_lock lock(_mutex);
        for (;;) {
            _changed.wait(lock, [this] { return _isEnding || !_waiting.empty(); });
            if (_isEnding) return;
            std::shared_ptr<BackgroundWork> next = _waiting.front().lock();
            _waiting.pop_front();
            lock.unlock();
            if (next) next->Finish();
            next = nullptr;
            lock.lock();
        }
    }

    std::mutex _mutex;
    std::condition_variable _changed;
    std::deque<std::weak_ptr<BackgroundWork>> _waiting;
    bool _isEnding = false;
    std::thread _thread{&Worker::Run, this};  // the last member, because the thread uses the others
};

}  // namespace

// Gives the work to the worker, which is created first if necessary. Returns false if the device can't start another thread.
static bool TryAddToWorker(const std::shared_ptr<BackgroundWork>& work) {
    static std::mutex mutex;
    static std::unique_ptr<Worker> worker;
    static pid_t ownerProcess = 0;
    std::scoped_lock lock(mutex);
    if (ownerProcess != getpid()) worker.release();  // a forked process doesn't have the threads of its parent, so it needs a new worker
    ownerProcess = getpid();
    try {
        if (!worker) worker = std::make_unique<Worker>();
    } catch (const std::system_error&) {
        return false;
    }
    worker->Add(work);
    return true;
}

void BackgroundWork::Begin(const std::shared_ptr<BackgroundWork>& work) {
    if (!TryAddToWorker(work)) work->Finish();
}

}  // namespace Engine

#pragma once

#include <atomic>
#include <functional>
#include <memory>
#include <mutex>

#include "engine/Log.h"

namespace Engine {

class BackgroundWork {
public:
    virtual ~BackgroundWork() = default;
    // Runs the work on another thread. If all other references to it were released before the thread begins it, the work is skipped. If the device
    // can't start another thread, runs the work before it returns.
    static void Begin(const std::shared_ptr<BackgroundWork>& work);
    // Waits until the work is done, or runs it on the calling thread if it hasn't begun.
    void Finish() {
        std::call_once(_once, [this] { Run(); });
        _isDone = true;
    }
    bool IsDone() const { return _isDone; }

protected:
    virtual void Run() = 0;

private:
    std::once_flag _once;
    std::atomic<bool> _isDone = false;
};

// A value that is calculated on another thread, such as a decoded image. `make` must not use objects of the game, so it has to own all its data.
template <class T>
class Background {
public:
    Background() = default;
    Background(std::string name, std::function<T()> make) : _work(std::make_shared<Work>(std::move(name), std::move(make))) {
        BackgroundWork::Begin(_work);
    }

    explicit operator bool() const { return _work != nullptr; }
    bool IsDone() const { return _work->IsDone(); }
    // Returns the value. Waits for it, or calculates it now if that hasn't begun. If `make` threw, the error was logged under the name, and the value
    // is an empty T.
    T Take() {
        _work->Finish();
        return std::move(std::exchange(_work, nullptr)->result);
    }

private:
    struct Work final : BackgroundWork {
        Work(std::string name, std::function<T()> make) : name(std::move(name)), make(std::move(make)) {}
        void Run() override {
            Guarded(name, [&] { result = make(); });
            make = nullptr;
        }

        std::string name;
        std::function<T()> make;
        T result{};
    };
    std::shared_ptr<Work> _work;
};

}  // namespace Engine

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
    // Has another thread do it, unless nobody keeps it until then.
    static void Begin(const std::shared_ptr<BackgroundWork>& work);
    // Returns when it is done.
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

// Something that another thread makes while the game goes on, such as a picture that it unpacks. The work brings along what it needs and
// touches nothing of the game.
template <class T>
class Background {
public:
    Background() = default;
    Background(std::string name, std::function<T()> make) : _work(std::make_shared<Work>(std::move(name), std::move(make))) {
        BackgroundWork::Begin(_work);
    }

    explicit operator bool() const { return _work != nullptr; }
    bool IsDone() const { return _work->IsDone(); }
    // Waits for it, or makes it now if its turn hasn't come yet. What went wrong is in the log under its name, and leaves an empty T.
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

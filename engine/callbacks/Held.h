#pragma once

#include <cstdint>
#include <utility>

namespace Engine {

// A value with shared ownership. A function that is called from the value may destroy the owner of the value. To keep the value alive meanwhile, the
// caller holds a copy of the Held. The reference count isn't thread-safe: only use it on the main thread.
template <class T>
class Held {
public:
    Held() = default;  // contains no value
    template <class... Args>
    static Held Make(Args&&... args) {
        Held held;
        held._box = new Box{T{std::forward<Args>(args)...}};
        return held;
    }
    Held(const Held& other) : _box(other._box) {
        if (_box) ++_box->holders;
    }
    Held(Held&& other) noexcept : _box(std::exchange(other._box, nullptr)) {}
    Held& operator=(Held other) noexcept {
        std::swap(_box, other._box);
        return *this;
    }
    ~Held() {
        if (_box && --_box->holders == 0) delete _box;
    }

    explicit operator bool() const { return _box; }
    T& operator*() const { return _box->value; }
    T* operator->() const { return &_box->value; }
    bool IsShared() const { return _box && _box->holders > 1; }

private:
    struct Box {
        T value;
        std::uint32_t holders = 1;
    };
    Box* _box = nullptr;
};

}  // namespace Engine

#pragma once

#include <utility>

namespace Engine {

// Sets a flag to true while this object exists, and then restores the old value, even if an exception is thrown.
class Busy {
public:
    explicit Busy(bool& flag) : _flag(flag), _before(std::exchange(flag, true)) {}
    ~Busy() { _flag = _before; }
    Busy(const Busy&) = delete;

private:
    bool& _flag;
    bool _before;
};

}  // namespace Engine

#pragma once

#include <utility>

namespace Engine {

// Sets a flag for as long as it lasts, whatever goes wrong meanwhile.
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

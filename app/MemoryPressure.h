#pragma once

#include <filesystem>

namespace App {

// Reads from the kernel whether programs have to wait for memory. If so, the game releases some.
class MemoryPressure {
public:
    explicit MemoryPressure(std::filesystem::path source = "/proc/pressure/memory") : _source(std::move(source)) {}

    // Must be called in every frame. Reads the kernel's file every two seconds.
    void Look(double now);

private:
    int FindLevel() const;  // returns a level of MemoryTrimHookProcessor, or 0 if there is enough memory

    std::filesystem::path _source;
    double _nextLook = 0;
    int _level = 0;
};

}  // namespace App

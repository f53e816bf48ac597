#pragma once

#include <filesystem>

namespace App {

// Reads from the kernel whether programs have to wait for free memory. If so, the game releases memory that it can do without.
class MemoryPressure {
public:
    explicit MemoryPressure(std::filesystem::path source = "/proc/pressure/memory") : _source(std::move(source)) {}

    // Must be called in every frame, but reads the kernel's file only every two seconds. now is the real time in seconds.
    void Check(double now);

private:
    int FindLevel() const;  // returns MemoryTrimHookProcessor::Background or Complete, or 0 if there is enough memory

    std::filesystem::path _source;
    double _nextCheck = 0;
    int _level = 0;
};

}  // namespace App

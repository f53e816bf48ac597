#pragma once

#include <filesystem>

namespace App {

// Hears from the kernel when programs have to wait for memory, and has the game give some back.
class MemoryPressure {
public:
    explicit MemoryPressure(std::filesystem::path source = "/proc/pressure/memory") : _source(std::move(source)) {}

    // To be called in every frame; it reads only every other second.
    void Look(double now);

private:
    int FindLevel() const;  // as the game knows them, 0 for none

    std::filesystem::path _source;
    double _nextLook = 0;
    int _level = 0;
};

}  // namespace App

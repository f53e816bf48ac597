#include "app/MemoryPressure.h"

#include <fstream>

#include "framework/core/platform/MemoryTrimHookProcessor.h"

namespace App {

namespace MemoryTrimHookProcessor = Orvo::Utils::MemoryTrimHookProcessor;

// The kernel's file contains two percentages of the last ten seconds, after "avg10=". In the line "some", it is the time in which at least one
// program had to wait for memory. In the line "full", it is the time in which all programs had to wait.
int MemoryPressure::FindLevel() const {
    constexpr float highShare = 10;  // if programs had to wait for at least this percentage of the time, the game releases memory
    std::ifstream file(_source);
    int level = 0;
    for (std::string lineName, share, rest; file >> lineName >> share && std::getline(file, rest);) {
        if (!share.starts_with("avg10=") || std::strtof(share.c_str() + 6, nullptr) < highShare) continue;
        level = std::max(level, lineName == "full" ? MemoryTrimHookProcessor::Complete : MemoryTrimHookProcessor::Background);
    }
    return level;
}

void MemoryPressure::Check(double now) {
    if (now < _nextCheck) return;
    _nextCheck = now + 2;
    int previousLevel = std::exchange(_level, FindLevel());
    if (_level > previousLevel) MemoryTrimHookProcessor::ProcessTrimMemoryLevel(_level);
}

}  // namespace App

#include "app/MemoryPressure.h"

#include <fstream>

#include "framework/core/platform/MemoryTrimHookProcessor.h"

namespace App {

using Orvo::Utils::MemoryTrimHookProcessor;

// The kernel's file has two lines, "some avg10=0.00 avg60=…" and "full avg10=…". After avg10=, they contain the percentage of the last ten seconds
// in which some programs had to wait for memory, and in which all had to.
int MemoryPressure::FindLevel() const {
    constexpr float much = 10;  // percent
    std::ifstream file(_source);
    int level = 0;
    for (std::string who, share, rest; file >> who >> share && std::getline(file, rest);) {
        if (!share.starts_with("avg10=") || std::strtof(share.c_str() + 6, nullptr) < much) continue;
        level = std::max(level, who == "full" ? MemoryTrimHookProcessor::Complete : MemoryTrimHookProcessor::Background);
    }
    return level;
}

void MemoryPressure::Look(double now) {
    if (now < _nextLook) return;
    _nextLook = now + 2;
    int before = std::exchange(_level, FindLevel());
    if (_level > before) MemoryTrimHookProcessor::ProcessTrimMemoryLevel(_level);
}

}  // namespace App

#pragma once

#include <filesystem>
#include <limits>
#include <span>
#include <string>

namespace App {

// What the player is started with.
struct Options {
    bool help = false;
    bool headless = false;
    static constexpr long Endless = std::numeric_limits<long>::max();
    long frames = Endless;
    std::filesystem::path content = "content";
    std::string scene;  // the game's own first one, if empty
    std::filesystem::path screenshot;
    int width = 540;
    int height = 960;

    bool HasEnd() const { return frames != Endless; }

    // Throws when there is something that it doesn't understand.
    static Options Parse(std::span<const char* const> arguments);
    static const char* const Usage;
};

}  // namespace App

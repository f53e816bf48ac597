#pragma once

#include <stdexcept>

#include "engine/draw/Surface.h"
#include "engine/tasks/Task.h"

namespace Engine {
class AudioClip;
}

namespace Orvo::Utils {

class WebRequestException : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

// Fetches what lies behind an address of the web. Addresses come from data that the game doesn't control, so only http and https
// are followed, no answer may be endless in time or size, and what comes is never run.
class WebRequest {
public:
    static constexpr std::size_t LargestAnswer = 16 << 20;

    static Engine::Task<std::string> GetText(std::string url);
    // PNG or JPEG.
    static Engine::Task<Engine::Surface> GetPicture(std::string url);
    // OGG, FLAC or WAV. Whoever asked destroys it.
    static Engine::Task<Engine::AudioClip*> GetAudioClip(std::string url);
};

}  // namespace Orvo::Utils

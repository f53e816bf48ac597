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

// Fetches what lies behind an address of the web. Whatever goes wrong is thrown.
class WebRequest {
public:
    static Engine::Task<std::string> GetText(std::string url);
    // A PNG of up to 2048 points a side, or a JPEG of twice that, which is shown at half its size.
    static Engine::Task<Engine::Surface> GetPicture(std::string url);
    // OGG, FLAC or WAV. Whoever asked destroys it.
    static Engine::Task<Engine::AudioClip*> GetAudioClip(std::string url);
};

}  // namespace Orvo::Utils

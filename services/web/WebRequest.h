#pragma once

#include <stdexcept>

#include "engine/Fwd.h"
#include "engine/draw/Surface.h"
#include "engine/tasks/Task.h"

namespace Orvo::Utils {

class WebRequestException : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

// Downloads files from the web. All errors are thrown.
namespace WebRequest {

Engine::Task<std::string> GetText(std::string url);
// Loads a PNG of up to 2048 pixels per side, or a JPEG of up to 4096, which is shown at half its size.
Engine::Task<Engine::Surface> GetPicture(std::string url);
// Loads OGG, FLAC or WAV. The caller has to destroy the clip.
Engine::Task<Engine::AudioClip*> GetAudioClip(std::string url);

}  // namespace WebRequest

}  // namespace Orvo::Utils

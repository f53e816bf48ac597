#pragma once

#include <sndfile.h>

#include <filesystem>
#include <vector>

namespace Engine {

// Reads the samples of a sound file from front to back.
class AudioFile {
public:
    explicit AudioFile(const std::filesystem::path& path);  // throws for what can't be played
    ~AudioFile() { sf_close(_file); }
    AudioFile(const AudioFile&) = delete;

    int Channels() const { return _info.channels; }
    int Rate() const { return _info.samplerate; }
    float Length() const { return static_cast<float>(_info.frames) / static_cast<float>(_info.samplerate); }

    // Up to so many seconds of what comes next; with loop it goes on at the beginning.
    const std::vector<short>& Read(float seconds, bool loop);
    void Seek(float seconds);

private:
    SF_INFO _info{};
    SNDFILE* _file;
    std::vector<short> _samples;
};

}  // namespace Engine

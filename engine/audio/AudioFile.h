#pragma once

#include <sndfile.h>

#include <filesystem>
#include <memory>
#include <vector>

namespace Engine {

struct AudioSamples {
    int channels = 1;
    int rate = 0;  // samples per second
    std::vector<short> values;
};

// Reads the samples of a sound file from front to back. Throws if the file can't be decoded.
class AudioFile {
public:
    explicit AudioFile(const std::filesystem::path& path) : AudioFile(path, nullptr) {}
    // Reads a file that is already in memory. The name is only used in error messages.
    AudioFile(const std::filesystem::path& name, std::shared_ptr<const std::string> data);
    ~AudioFile() { sf_close(_file); }
    AudioFile(const AudioFile&) = delete;

    int Channels() const { return _info.channels; }
    int Rate() const { return _info.samplerate; }
    // Returns the length in seconds. For an .ogg file, reads only its start and its end, because opening the file takes a hundred times as long.
    static float LengthOf(const std::filesystem::path& path, const std::shared_ptr<const std::string>& data);
    float Length() const { return static_cast<float>(_info.frames) / static_cast<float>(_info.samplerate); }

    // Returns up to `seconds` of the following samples. With loop, continues at the start of the file after its end.
    const std::vector<short>& Read(float seconds, bool loop);
    void Seek(float seconds);

private:
    SNDFILE* Open(const std::filesystem::path& path);

    std::shared_ptr<const std::string> _data;
    sf_count_t _place = 0;  // the position in _data, in bytes
    SF_INFO _info{};
    SNDFILE* _file;
    std::vector<short> _samples;
};

}  // namespace Engine

#pragma once

#include <filesystem>

#include "engine/objects/DataSheet.h"

namespace Engine {

// A sound or a piece of music, from an .ogg, .flac or .wav file under content/.
class AudioClip : public DataSheet {
public:
    static void Describe(TypeBuilder<AudioClip>&) {}
    ~AudioClip() override;

    static std::unique_ptr<DataSheet> Load(const std::filesystem::path& file);
    // One of silence.
    static AudioClip& Create(float length, std::string name = "");

    float Length() const { return _length; }  // in seconds
    // Long ones are decoded while they play, short ones once and for all.
    bool IsLong() const { return _length > LongestInMemory; }
    const std::filesystem::path& File() const { return _file; }

private:
    static constexpr float LongestInMemory = 5;

    std::filesystem::path _file;
    float _length = 0;
};

}  // namespace Engine

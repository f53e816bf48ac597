#pragma once

#include <filesystem>

#include "engine/objects/DataSheet.h"
#include "engine/tasks/Background.h"

namespace Engine {

struct AudioSamples;

// A sound or a piece of music, from an .ogg, .flac or .wav file under content/.
class AudioClip : public DataSheet {
public:
    static void Describe(TypeBuilder<AudioClip>&) {}
    ~AudioClip() override;

    static std::unique_ptr<DataSheet> Load(const std::filesystem::path& file);
    // Creates a clip from data, the content of a sound file. The clip shares the ownership of data. name is only used in error messages.
    static std::unique_ptr<DataSheet> Read(const std::filesystem::path& name, std::shared_ptr<const std::string> data);
    // Creates a silent clip.
    static AudioClip& Create(float length, std::string name = "");

    float Length() const { return _length; }  // in seconds
    // Returns true if the clip is decoded while it plays. Short clips are decoded once and stay in memory.
    bool IsLong() const { return _length > LongestInMemory; }
    bool IsSilence() const { return _file.empty(); }
    AudioFile Open() const;
    // Decodes the whole clip on another thread.
    Background<AudioSamples> Unpack() const;

private:
    static constexpr float LongestInMemory = 5;

    std::filesystem::path _file;
    std::shared_ptr<const std::string> _data;
    float _length = 0;
};

}  // namespace Engine

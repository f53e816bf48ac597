#include "engine/audio/AudioClip.h"

#include "engine/audio/AudioFile.h"
#include "engine/audio/Voice.h"
#include "engine/content/Assets.h"
#include "engine/content/ContentFiles.h"
#include "engine/types/Type.h"

namespace Engine {

static const Described<AudioClip> described;
static const bool readsSounds = [] {
    for (const char* extension : {".ogg", ".flac", ".wav"}) Assets::AddFormat(extension, &AudioClip::Load);
    return true;
}();

AudioClip::~AudioClip() { Voice::Forget(*this); }

AudioFile AudioClip::Open() const { return AudioFile(_file, _data); }

Background<AudioSamples> AudioClip::Unpack() const {
    return {_file.string(), [name = _file, data = _data] {
                AudioFile file(name, data);
                return AudioSamples{file.Channels(), file.Rate(), file.Read(file.Length(), false)};
            }};
}

std::unique_ptr<DataSheet> AudioClip::Load(const std::filesystem::path& file) { return Read(file, ContentFiles::ReadPacked(file)); }

std::unique_ptr<DataSheet> AudioClip::Read(const std::filesystem::path& name, std::shared_ptr<const std::string> data) {
    auto clip = std::make_unique<AudioClip>();
    clip->_file = name;
    clip->_length = AudioFile::LengthOf(name, data);
    clip->_data = std::move(data);
    Voice::Prepare(*clip);
    return clip;
}

AudioClip& AudioClip::Create(float length, std::string name) {
    auto& clip = DataSheet::Create<AudioClip>(std::move(name));
    clip._length = length;
    return clip;
}

}  // namespace Engine

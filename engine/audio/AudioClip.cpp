#include "engine/audio/AudioClip.h"

#include "engine/audio/AudioFile.h"
#include "engine/audio/Voice.h"
#include "engine/content/Assets.h"
#include "engine/types/Type.h"

namespace Engine {

static const Described<AudioClip> described;
static const bool readsSounds = [] {
    for (const char* extension : {".ogg", ".flac", ".wav"}) Assets::AddFormat(extension, &AudioClip::Load);
    return true;
}();

AudioClip::~AudioClip() { Voice::Forget(*this); }

std::unique_ptr<DataSheet> AudioClip::Load(const std::filesystem::path& file) {
    auto clip = std::make_unique<AudioClip>();
    clip->_length = AudioFile(file).Length();
    clip->_file = file;
    Voice::Prepare(*clip);
    return clip;
}

AudioClip& AudioClip::Create(float length, std::string name) {
    auto& clip = DataSheet::Create<AudioClip>(std::move(name));
    clip._length = length;
    return clip;
}

}  // namespace Engine

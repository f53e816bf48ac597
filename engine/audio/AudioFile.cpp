#include "engine/audio/AudioFile.h"

#include <fmt/format.h>

#include <stdexcept>

namespace Engine {

AudioFile::AudioFile(const std::filesystem::path& path) : _file(sf_open(path.c_str(), SFM_READ, &_info)) {
    if (!_file) throw std::runtime_error(fmt::format("{} is no sound: {}", path.string(), sf_strerror(nullptr)));
    if (_info.channels <= 2 && _info.frames > 0) {
        sf_command(_file, SFC_SET_CLIPPING, nullptr, SF_TRUE);
        return;
    }
    sf_close(_file);
    throw std::runtime_error(fmt::format("{} is empty or has more than two channels", path.string()));
}

const std::vector<short>& AudioFile::Read(float seconds, bool loop) {
    auto wanted = static_cast<sf_count_t>(seconds * static_cast<float>(_info.samplerate)) + 1;
    _samples.resize(static_cast<std::size_t>(wanted * _info.channels));
    sf_count_t done = 0;
    for (bool isAtStart = false; done < wanted;) {
        sf_count_t read = sf_readf_short(_file, _samples.data() + done * _info.channels, wanted - done);
        done += read;
        if (read > 0) isAtStart = false;
        else if (!loop || isAtStart) break;
        else isAtStart = sf_seek(_file, 0, SEEK_SET) == 0;
    }
    _samples.resize(static_cast<std::size_t>(done * _info.channels));
    return _samples;
}

void AudioFile::Seek(float seconds) { sf_seek(_file, static_cast<sf_count_t>(seconds * static_cast<float>(_info.samplerate)), SEEK_SET); }

}  // namespace Engine

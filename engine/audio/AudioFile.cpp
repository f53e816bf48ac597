#include "engine/audio/AudioFile.h"

#include <fmt/format.h>

#include <algorithm>
#include <cstring>
#include <stdexcept>

namespace Engine {

SNDFILE* AudioFile::Open(const std::filesystem::path& path) {
    if (!_data) return sf_open(path.c_str(), SFM_READ, &_info);
    static SF_VIRTUAL_IO memory{
        .get_filelen = [](void* self) { return std::ssize(*static_cast<AudioFile*>(self)->_data); },
        .seek = [](sf_count_t offset, int whence, void* self) {
            auto& file = *static_cast<AudioFile*>(self);
            sf_count_t from = whence == SEEK_SET ? 0 : whence == SEEK_CUR ? file._place : std::ssize(*file._data);
            return file._place = std::clamp<sf_count_t>(from + offset, 0, std::ssize(*file._data));
        },
        .read = [](void* target, sf_count_t count, void* self) {
            auto& file = *static_cast<AudioFile*>(self);
            count = std::clamp<sf_count_t>(count, 0, std::ssize(*file._data) - file._place);
            std::memcpy(target, file._data->data() + file._place, static_cast<std::size_t>(count));
            file._place += count;
            return count;
        },
        .write = nullptr,
        .tell = [](void* self) { return static_cast<AudioFile*>(self)->_place; }};
    return sf_open_virtual(&memory, SFM_READ, &_info, this);
}

AudioFile::AudioFile(const std::filesystem::path& path, std::shared_ptr<const std::string> data) : _data(std::move(data)), _file(Open(path)) {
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

#include "engine/audio/AudioFile.h"

#include <fmt/format.h>

#include <algorithm>
#include <cstring>
#include <fstream>
#include <optional>
#include <stdexcept>

namespace Engine {

namespace {

// Reads up to size bytes, starting at place.
std::string ReadPart(std::istream& file, std::streamoff place, std::size_t size) {
    std::string part(size, '\0');
    file.clear();
    file.seekg(place).read(part.data(), static_cast<std::streamsize>(size));
    part.resize(static_cast<std::size_t>(file.gcount()));
    return part;
}

template <class T>
T NumberAt(std::string_view bytes, std::size_t index) {
    T number;
    std::memcpy(&number, bytes.data() + index, sizeof number);
    return number;
}

// Returns the length of an .ogg file in seconds. The file consists of pages that begin with "OggS". The first page contains the sample rate, and each
// page the number of samples up to its end.
std::optional<float> OggLength(std::string_view start, std::string_view end) {
    constexpr std::size_t PageHead = 27, Samples = 6, Stream = 14, Sound = 28, Channels = 39, Rate = 40;
    if (start.size() < Rate + 4 || !start.starts_with("OggS") || start.substr(Sound, 7) != "\x01vorbis") return std::nullopt;
    std::size_t last = end.rfind("OggS");
    if (last == std::string_view::npos || last + PageHead > end.size()) return std::nullopt;
    auto samples = NumberAt<std::int64_t>(end, last + Samples);
    auto rate = NumberAt<std::int32_t>(start, Rate);
    bool isSame = NumberAt<std::uint32_t>(end, last + Stream) == NumberAt<std::uint32_t>(start, Stream);
    if (!isSame || samples <= 0 || rate <= 0 || start[Channels] < 1 || start[Channels] > 2) return std::nullopt;
    return static_cast<float>(samples) / static_cast<float>(rate);
}

}  // namespace

float AudioFile::LengthOf(const std::filesystem::path& path, const std::shared_ptr<const std::string>& data) {
    constexpr std::size_t FirstPage = 64, LongestPage = 65536;
    std::optional<float> length;
    if (data) {
        length = OggLength(*data, *data);
    } else if (std::ifstream file(path, std::ios::binary | std::ios::ate); file) {
        std::streamoff size = file.tellg();
        length = OggLength(ReadPart(file, 0, FirstPage), ReadPart(file, std::max<std::streamoff>(size - LongestPage, 0), LongestPage));
    }
    return length ? *length : AudioFile(path, data).Length();
}

SNDFILE* AudioFile::Open(const std::filesystem::path& path) {
    if (!_data) return sf_open(path.c_str(), SFM_READ, &_info);
    static SF_VIRTUAL_IO memory{.get_filelen = [](void* self) { return std::ssize(*static_cast<AudioFile*>(self)->_data); },
                                .seek =
                                    [](sf_count_t offset, int whence, void* self) {
                                        auto& file = *static_cast<AudioFile*>(self);
                                        sf_count_t from = whence == SEEK_SET ? 0 : whence == SEEK_CUR ? file._place : std::ssize(*file._data);
                                        return file._place = std::clamp<sf_count_t>(from + offset, 0, std::ssize(*file._data));
                                    },
                                .read =
                                    [](void* target, sf_count_t count, void* self) {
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
    auto neededFrames = static_cast<sf_count_t>(seconds * static_cast<float>(_info.samplerate)) + 1;
    _samples.resize(static_cast<std::size_t>(neededFrames * _info.channels));
    sf_count_t readFrames = 0;
    for (bool isAtStart = false; readFrames < neededFrames;) {
        sf_count_t read = sf_readf_short(_file, _samples.data() + readFrames * _info.channels, neededFrames - readFrames);
        readFrames += read;
        if (read > 0) isAtStart = false;
        else if (!loop || isAtStart) break;
        else isAtStart = sf_seek(_file, 0, SEEK_SET) == 0;
    }
    _samples.resize(static_cast<std::size_t>(readFrames * _info.channels));
    return _samples;
}

void AudioFile::Seek(float seconds) { sf_seek(_file, static_cast<sf_count_t>(seconds * static_cast<float>(_info.samplerate)), SEEK_SET); }

}  // namespace Engine

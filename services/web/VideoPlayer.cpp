/*
 * Plays videos from the web, stored as JPEG pictures in an AVI file, in an image of the UI. Play
 * drops the old video and starts Load, which downloads the file and has Video split it into
 * pictures. OnFrame then advances the time, and Video decodes the picture for it into a texture.
 * While _video is null, nothing is played.
 */
#include "services/web/VideoPlayer.h"

#include <turbojpeg.h>

#include <cstring>

#include "engine/Time.h"
#include "engine/draw/Texture.h"
#include "engine/types/Type.h"
#include "engine/ui/Image.h"
#include "framework/core/text/Debug.h"
#include "services/web/WebRequest.h"

namespace Orvo::Utils {

// Reads the frames of a video and their duration. The data comes from the web, so nothing in it is trusted.
class Video {
public:
    explicit Video(std::string data) : _data(std::move(data)) {
        constexpr int LargestSide = 1280;
        FindPictures();
        int sampling = 0, space = 0;
        // The first picture sets the size for the whole video. An empty list is refused here,
        // because Show divides by its length.
        bool isPicture =
            !_pictures.empty() && tjDecompressHeader3(_decoder.get(), Bytes(0), _pictures[0].size(), &_width, &_height, &sampling, &space) == 0;
        if (!isPicture || _width < 1 || _height < 1 || _width > LargestSide || _height > LargestSide)
            throw WebRequestException("The file isn't a supported video, or it is too large");
    }

    Engine::Surface BlankScreen() const { return {_width, _height}; }
    // Draws the frame for this time, if it has changed. Damaged frames are skipped.
    void Show(double time, Engine::Texture& screen) {
        // The video repeats: with 10 pictures of 0.04 seconds, 1.02 seconds give number 25 and
        // thus picture 5.
        std::size_t current = static_cast<std::size_t>(time / _secondsPerPicture) % _pictures.size();
        if (std::exchange(_shown, current) == current) return;
        int width = 0, height = 0, sampling = 0, space = 0;
        bool isPicture = tjDecompressHeader3(_decoder.get(), Bytes(current), _pictures[current].size(), &width, &height, &sampling, &space) == 0;
        // The texture has the size of the first picture, so a larger one would be written past its
        // end. When skipped, the previous picture stays visible.
        if (!isPicture || width != _width || height != _height) return;
        auto* pixels = reinterpret_cast<unsigned char*>(screen.EditSurface().Row(0));
        tjDecompress2(_decoder.get(), Bytes(current), _pictures[current].size(), pixels, width, 0, height, TJPF_BGRA, TJFLAG_FASTDCT);
    }

private:
    const unsigned char* Bytes(std::size_t picture) const { return reinterpret_cast<const unsigned char*>(_pictures[picture].data()); }
    std::uint32_t NumberAt(std::size_t index) const {
        std::uint32_t number = 0;
        // Copied bytewise because the position may be unaligned. Near the end of the data the
        // result is 0.
        if (index + sizeof(number) <= _data.size()) std::memcpy(&number, _data.data() + index, sizeof(number));
        return number;
    }

    // Collects the frames. Lists are entered; every other chunk is skipped by its size, which is padded to an even number.
    void FindPictures() {
        constexpr std::size_t Head = 8;
        for (std::size_t index = 0; index + Head < _data.size();) {
            std::string_view name(_data.data() + index, 4);
            // A size beyond the end is cut to the remaining bytes. The loop condition keeps this
            // subtraction from going below zero.
            std::size_t size = std::min<std::size_t>(NumberAt(index + 4), _data.size() - index - Head);
            bool isList = name == "RIFF" || name == "LIST";
            // The header starts with the microseconds per picture: 40000 give 0.04 seconds. The
            // lower limit also prevents a division by zero in Show.
            if (name == "avih") _secondsPerPicture = std::clamp(NumberAt(index + Head) / 1e6, 1 / 60.0, 10.0);
            if (name.ends_with("dc") && size > 0) _pictures.emplace_back(_data.data() + index + Head, size);
            // For a list only its head and type are skipped, 12 bytes. A chunk of 5 bytes advances
            // by 8 + 5 + 1 = 14.
            index += isList ? Head + 4 : Head + size + size % 2;
        }
    }

    std::string _data;
    // Views into _data, which therefore must not change after FindPictures.
    std::vector<std::string_view> _pictures;
    double _secondsPerPicture = 1 / 25.0;
    std::unique_ptr<void, int (*)(void*)> _decoder{tjInitDecompress(), &tjDestroy};
    int _width = 0, _height = 0;
    // Starts with a number that no picture has, so the first call draws.
    std::size_t _shown = std::string::npos;
};

VideoPlayer::VideoPlayer() = default;
// Defined here because destroying _video needs the complete type Video.
VideoPlayer::~VideoPlayer() = default;

void VideoPlayer::Play(const std::string& url) {
    // Also means that a failed address isn't tried again until another one was played.
    if (_url == url) return;
    // Canceled first, so that an earlier download can't replace the new video. The image lets go
    // of the texture before that is destroyed.
    _loading.Cancel();
    _video = nullptr;
    if (_image) _image->SetOverrideSprite(nullptr);
    if (_screen) Engine::Destroy(_screen.Get());
    _url = url;
    if (!url.empty()) _loading = Load(url);
}

Engine::Task<> VideoPlayer::Load(std::string url) {
    try {
        // Errors of the download and of Video both end in the warning, and _video stays null.
        _video = std::make_unique<Video>(co_await WebRequest::GetText(url));
    } catch (const std::exception& error) {
        Debug::LogWarning(fmt::format("The video {} can't be shown: {}", url, error.what()), this);
        co_return;
    }
    // There's no wait between setting _video and _screen, so OnFrame finds both or neither.
    _screen = &Engine::Texture::Create(_video->BlankScreen(), url);
    _time = 0;
    // Drawn before the image gets the texture, so no blank screen appears first.
    _video->Show(_time, *_screen);
    if (_image) _image->SetOverrideSprite(_screen.Get());
    Started.Dispatch();
}

void VideoPlayer::OnFrame() {
    if (!_video) return;
    // Unscaled, so the video keeps its speed when the game's time is slowed or paused.
    _time += Engine::Time::UnscaledDelta();
    _video->Show(_time, *_screen);
}

void VideoPlayer::Describe(Engine::TypeBuilder<VideoPlayer>& type) { type.Field<&VideoPlayer::_image>().Needed(); }

}  // namespace Orvo::Utils

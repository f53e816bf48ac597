#include "services/web/WebRequest.h"

#include <turbojpeg.h>

#include "engine/audio/AudioClip.h"
#include "engine/content/Files.h"
#include "engine/content/Paths.h"
#include "engine/draw/Png.h"
#include "services/web/Http.h"

namespace Orvo::Utils {

namespace {

Engine::Surface ReadJpeg(const std::string& data) {
    constexpr int largestSide = 8192;
    std::unique_ptr<void, int (*)(void*)> decoder(tjInitDecompress(), &tjDestroy);
    auto* bytes = reinterpret_cast<const unsigned char*>(data.data());
    int width = 0, height = 0, sampling = 0, space = 0;
    bool isPicture = tjDecompressHeader3(decoder.get(), bytes, data.size(), &width, &height, &sampling, &space) == 0;
    if (!isPicture || width < 1 || height < 1 || width > largestSide || height > largestSide)
        throw WebRequestException("The answer is no picture");
    Engine::Surface surface(width, height);
    auto* pixels = reinterpret_cast<unsigned char*>(surface.Row(0));
    if (tjDecompress2(decoder.get(), bytes, data.size(), pixels, width, 0, height, TJPF_BGRA, 0) != 0 &&
        tjGetErrorCode(decoder.get()) == TJERR_FATAL) {
        throw WebRequestException("The picture is damaged");
    }
    return surface;
}

}  // namespace

Engine::Task<std::string> WebRequest::GetText(std::string url) {
    HttpAnswer answer = co_await SendHttp({.Url = std::move(url)});
    if (!answer.IsSuccess()) throw WebRequestException(answer.Error);
    co_return std::move(answer.Text);
}

Engine::Task<Engine::Surface> WebRequest::GetPicture(std::string url) {
    std::string data = co_await GetText(std::move(url));
    co_return data.starts_with("\xff\xd8") ? ReadJpeg(data) : Engine::ReadPng(data);
}

// Sounds are played from files.
Engine::Task<Engine::AudioClip*> WebRequest::GetAudioClip(std::string url) {
    std::string data = co_await GetText(url);
    std::filesystem::path file = Engine::Paths::Temporary() / fmt::format("web-{:x}", std::hash<std::string>()(url));
    Engine::WriteFile(file, data);
    co_return Engine::As<Engine::AudioClip>(&Engine::DataSheet::Adopt(Engine::AudioClip::Load(file), url));
}

}  // namespace Orvo::Utils

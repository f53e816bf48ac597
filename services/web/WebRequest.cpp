#include "services/web/WebRequest.h"

#include <turbojpeg.h>

#include "engine/audio/AudioClip.h"
#include "engine/draw/Png.h"
#include "services/web/Http.h"
#include "services/web/InBackground.h"

namespace Orvo::Utils {

namespace {

constexpr int LargestSide = 2048;

// JPEGs of up to twice the maximum size are decoded at half their size.
Engine::Surface ReadJpeg(const std::string& data) {
    constexpr int largestSide = LargestSide * 2;
    std::unique_ptr<void, int (*)(void*)> decoder(tjInitDecompress(), &tjDestroy);
    auto* bytes = reinterpret_cast<const unsigned char*>(data.data());
    int width = 0, height = 0, sampling = 0, space = 0;
    bool isPicture = tjDecompressHeader3(decoder.get(), bytes, data.size(), &width, &height, &sampling, &space) == 0;
    if (!isPicture || width < 1 || height < 1 || width > largestSide || height > largestSide)
        throw WebRequestException("The answer isn't a supported image, or it is too large");
    if (std::max(width, height) > LargestSide) {
        width = TJSCALED(width, (tjscalingfactor{1, 2}));
        height = TJSCALED(height, (tjscalingfactor{1, 2}));
    }
    Engine::Surface surface(width, height);
    auto* pixels = reinterpret_cast<unsigned char*>(surface.Row(0));
    if (tjDecompress2(decoder.get(), bytes, data.size(), pixels, width, 0, height, TJPF_BGRA, 0) != 0 &&
        tjGetErrorCode(decoder.get()) == TJERR_FATAL) {
        throw WebRequestException("The image is damaged");
    }
    return surface;
}

Engine::Surface ReadPicture(const std::string& data) { return data.starts_with("\xff\xd8") ? ReadJpeg(data) : Engine::ReadPng(data, LargestSide); }

}  // namespace

Engine::Task<std::string> WebRequest::GetText(std::string url) {
    HttpAnswer answer = co_await SendHttp({.Url = std::move(url)});
    if (!answer.IsSuccess()) throw WebRequestException(answer.Error);
    co_return std::move(answer.Text);
}

Engine::Task<Engine::Surface> WebRequest::GetPicture(std::string url) {
    co_return co_await InBackground<Engine::Surface>([data = co_await GetText(std::move(url))] { return ReadPicture(data); });
}

Engine::Task<Engine::AudioClip*> WebRequest::GetAudioClip(std::string url) {
    auto data = std::make_shared<const std::string>(co_await GetText(url));
    co_return Engine::As<Engine::AudioClip>(&Engine::DataSheet::Adopt(Engine::AudioClip::Read(url, std::move(data)), url));
}

}  // namespace Orvo::Utils

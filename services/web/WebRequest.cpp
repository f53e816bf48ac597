#include "services/web/WebRequest.h"

#include <curl/curl.h>
#include <turbojpeg.h>

#include "engine/audio/AudioClip.h"
#include "engine/content/Files.h"
#include "engine/content/Paths.h"
#include "engine/draw/Png.h"
#include "engine/tasks/FrameWaits.h"

namespace Orvo::Utils {

namespace {

// One request, moved on by the frames of the game.
class Transfer {
public:
    explicit Transfer(const std::string& url) {
        static const CURLcode isReady = curl_global_init(CURL_GLOBAL_DEFAULT);
        _request = isReady == CURLE_OK ? curl_easy_init() : nullptr;
        _transfers = curl_multi_init();
        if (!_request || !_transfers) throw WebRequestException("There is no way to the web");
        Set(CURLOPT_URL, url.c_str());
        Set(CURLOPT_PROTOCOLS_STR, "http,https");
        Set(CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
        Set(CURLOPT_FOLLOWLOCATION, 1L);
        Set(CURLOPT_MAXREDIRS, 5L);
        Set(CURLOPT_CONNECTTIMEOUT, 10L);
        Set(CURLOPT_TIMEOUT, 30L);
        Set(CURLOPT_ACCEPT_ENCODING, "");
        Set(CURLOPT_NOSIGNAL, 1L);
        Set(CURLOPT_QUICK_EXIT, 1L);
        Set(CURLOPT_WRITEDATA, &_answer);
        Set(CURLOPT_WRITEFUNCTION, &Transfer::Receive);
        curl_multi_add_handle(_transfers, _request);
    }
    ~Transfer() {
        if (_request && _transfers) curl_multi_remove_handle(_transfers, _request);
        curl_easy_cleanup(_request);
        curl_multi_cleanup(_transfers);
    }
    Transfer(const Transfer&) = delete;

    // True when it is over.
    bool Step() {
        int running = 0;
        curl_multi_perform(_transfers, &running);
        return running == 0;
    }
    std::string TakeAnswer() {
        int left = 0;
        const CURLMsg* message = curl_multi_info_read(_transfers, &left);
        CURLcode result = message ? message->data.result : CURLE_FAILED_INIT;
        if (_answer.size() > WebRequest::LargestAnswer) throw WebRequestException("The answer is too large");
        if (result != CURLE_OK) throw WebRequestException(curl_easy_strerror(result));
        long code = 0;
        curl_easy_getinfo(_request, CURLINFO_RESPONSE_CODE, &code);
        if (code >= 400) throw WebRequestException(fmt::format("HTTP {}", code));
        return std::move(_answer);
    }

private:
    template <class Value>
    void Set(CURLoption option, Value value) {
        curl_easy_setopt(_request, option, value);
    }
    // Taking less than what came ends the transfer.
    static std::size_t Receive(const char* data, std::size_t, std::size_t size, std::string* answer) {
        answer->append(data, size);
        return answer->size() > WebRequest::LargestAnswer ? 0 : size;
    }

    CURL* _request = nullptr;
    CURLM* _transfers = nullptr;
    std::string _answer;
};

bool IsWebAddress(std::string url) {
    std::ranges::transform(url, url.begin(), [](unsigned char letter) { return std::tolower(letter); });
    return url.starts_with("http://") || url.starts_with("https://");
}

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
    if (!IsWebAddress(url)) throw WebRequestException("Only addresses that begin with http or https are fetched");
    Transfer transfer(url);
    while (!transfer.Step()) co_await Engine::NextFrame();
    co_return transfer.TakeAnswer();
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

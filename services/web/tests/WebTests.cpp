#include <turbojpeg.h>

#include "engine/audio/AudioClip.h"
#include "engine/draw/Png.h"
#include "engine/tests/Patience.h"
#include "engine/ui/Image.h"
#include "framework/core/game/DefaultGame.h"
#include "framework/ui/tests/TemplateTest.h"
#include "services/web/DynamicSpriteVisuals.h"
#include "services/web/InBackground.h"
#include "services/web/VideoPlayer.h"
#include "services/web/WebAssetManager.h"
#include "services/web/WebRequest.h"
#include "services/web/tests/LocalServer.h"

namespace Orvo::Utils {
namespace {

using DynamicSprites::DynamicSpriteState;

std::string Jpeg(int width = 8, int height = 4, unsigned char brightness = 200) {
    std::vector<unsigned char> pixels(std::size_t(width) * height * 4, brightness);
    unsigned char* packed = nullptr;
    unsigned long size = 0;
    tjhandle encoder = tjInitCompress();
    tjCompress2(encoder, pixels.data(), width, 0, height, TJPF_BGRA, &packed, &size, TJSAMP_444, 90, 0);
    std::string text(reinterpret_cast<char*>(packed), size);
    tjFree(packed);
    tjDestroy(encoder);
    return text;
}

// Returns 0.1 seconds of silence.
std::string Wav() {
    constexpr std::uint32_t size = 1600;
    auto number = [](std::uint32_t value, std::size_t bytes) { return std::string(reinterpret_cast<const char*>(&value), bytes); };
    return "RIFF" + number(36 + size, 4) + "WAVEfmt " + number(16, 4) + number(1, 2) + number(1, 2) + number(8000, 4) + number(16000, 4) +
           number(2, 2) + number(16, 2) + "data" + number(size, 4) + std::string(size, 0);
}

// Returns a video with three frames of one second each. The last frame is damaged.
std::string Avi() {
    auto chunk = [](std::string name, const std::string& data) {
        std::uint32_t size = static_cast<std::uint32_t>(data.size());
        return name + std::string(reinterpret_cast<const char*>(&size), 4) + data + std::string(size % 2, 0);
    };
    std::uint32_t second = 1'000'000;
    std::string head(reinterpret_cast<const char*>(&second), 4);
    return chunk("RIFF", "AVI " + chunk("LIST", "hdrl" + chunk("avih", head)) +
                             chunk("LIST", "movi" + chunk("00dc", Jpeg(8, 4, 200)) + chunk("00dc", Jpeg(8, 4, 0)) + chunk("00dc", "nothing")));
}

class Web : public TemplateTest {
protected:
    static std::string Answer(const LocalServer::Request& request) {
        const std::string& path = request.Path;
        auto Ok = &LocalServer::Ok;
        if (path == "echo") return Ok(request.Verb + "\n" + request.Text);
        if (path == "text") return Ok("hello");
        if (path == "png") return Ok(Engine::WritePng(Engine::Surface(3, 2)));
        if (path == "late" && isBack) return Ok(Jpeg());
        if (path == "jpeg") return Ok(Jpeg());
        if (path == "photograph") return Ok(Jpeg(4096, 9));
        if (path == "endless.png") return Ok(Engine::WritePng(Engine::Surface(2049, 1)));
        if (path == "endless.jpeg") return Ok(Jpeg(4097, 1));
        if (path == "wav") return Ok(Wav());
        if (path == "film") return Ok(Avi());
        if (path == "cut") return Ok(Jpeg().substr(0, 40));
        if (path == "moved") return "HTTP/1.0 302 Found\r\nLocation: text\r\n\r\n";
        if (path == "trap") return "HTTP/1.0 302 Found\r\nLocation: file:///etc/passwd\r\n\r\n";
        if (path == "flood") return "HTTP/1.0 200 OK\r\n\r\n" + std::string(LargestHttpAnswer + 1000, 'x');
        return "HTTP/1.0 404 Not Found\r\n\r\nnothing";
    }
    template <class Test>
    void RunUntil(Test test) {
        EXPECT_TRUE(Engine::PlayUntil(test, [&] { application.Frame(0.02); }));
    }
    static inline std::atomic<bool> isBack = false;
    LocalServer server{&Web::Answer};
};

TEST(InBackground, PassesOnResultsAndErrors) {
    using Saving::SavingManager;
    Engine::Application application;
    for (bool isAllowed : {true, false}) {
        SavingManager::WritesInBackground = isAllowed;
        auto here = std::this_thread::get_id();
        auto isElsewhere = InBackground<bool>([here] { return std::this_thread::get_id() != here; });
        auto broken = InBackground<int>([]() -> int { throw std::runtime_error("On purpose"); });
        EXPECT_TRUE(Engine::PlayUntil([&] { return isElsewhere.IsDone() && broken.IsDone(); }, [&] { application.Frame(0.02); }));
        EXPECT_EQ(isElsewhere.Result(), isAllowed);
        EXPECT_THROW(std::rethrow_exception(broken.Error()), std::runtime_error);
    }
}

TEST_F(Web, RefusesUnsafeAddressesAndTooLargeAnswers) {
    struct {
        std::string url, answer;
    } cases[] = {{server.url + "text", "hello"},
                 {server.url + "moved", "hello"},
                 {server.url + "trap", ""},
                 {server.url + "flood", "The answer is too large"},
                 {server.url + "missing", "HTTP 404"},
                 {"file:///etc/passwd", "Only addresses that begin with http or https are supported"},
                 {"", "Only addresses that begin with http or https are supported"}};
    for (const auto& testCase : cases) {
        Engine::Task<std::string> text = WebRequest::GetText(testCase.url);
        RunUntil([&] { return text.IsDone(); });
        std::string answer = text.Error() ? Engine::Log::Describe(text.Error()) : text.Result();
        if (testCase.answer.empty()) EXPECT_TRUE(text.Error()) << testCase.url;
        else EXPECT_THAT(answer, testing::EndsWith(testCase.answer)) << testCase.url;
    }
}

TEST_F(Web, SendsRequestsAndReportsTheirOutcome) {
    auto ask = [&](HttpRequest request) {
        Engine::Task<HttpAnswer> answer = SendHttp(std::move(request));
        RunUntil([&] { return answer.IsDone(); });
        return answer.Result();
    };
    HttpAnswer put = ask({.Url = server.url + "echo", .Verb = "PUT", .Headers = {"X-Session: s1"}, .Body = R"({"a":1})"});
    EXPECT_EQ(put.Outcome, WebRequestOutcome::Success);
    EXPECT_THAT(put.Text, testing::AllOf(testing::StartsWith("PUT\n"), testing::HasSubstr("X-Session: s1"), testing::EndsWith(R"({"a":1})")));
    HttpAnswer form = ask(
        {.Url = server.url + "echo", .Verb = "POST", .Parts = {{"payload", "application/json", "{}"}, {"log", "text/plain", "all well", "log.txt"}}});
    EXPECT_THAT(form.Text, testing::AllOf(testing::StartsWith("POST\n"), testing::HasSubstr("name=\"payload\""),
                                          testing::HasSubstr("filename=\"log.txt\""), testing::HasSubstr("all well")));
    EXPECT_EQ(ask({.Url = server.url + "missing"}).Outcome, WebRequestOutcome::ProtocolError);
    EXPECT_EQ(ask({.Url = server.url + "flood"}).Outcome, WebRequestOutcome::DataProcessingError);
    EXPECT_EQ(ask({.Url = "http://127.0.0.1:1/"}).Outcome, WebRequestOutcome::ConnectionError);
    EXPECT_EQ(ask({.Url = server.url + "moved", .Headers = {"X-Session: s1"}}).Status, 302);  // no redirect, because headers may contain secrets
}

TEST_F(Web, LoadsASpriteOncePerAddress) {
    Engine::StageObject::Create("Game").AddComponent<Core::DefaultGame>();
    auto& manager = Engine::StageObject::Create("Web").AddComponent<WebAssetManager>();
    content.Write("data/place.json", R"({"$type": "DynamicSpriteVisualID", "uniqueID": "place"})");
    auto& view = Make(R"({"components": ["RectTransform", "Image", "ParentViewBehaviourEnable",
        {"$type": "DynamicSpriteDisplay", "image": "#made"},
        {"$type": "VisualPresetDisplay", "switchers": [{"$type": "DynamicSpriteVisualSwitcher", "elements": [{"target": "#made:DynamicSpriteDisplay", "id": "data/place"}]}]}]})");
    auto& place = *Engine::Assets::Load<VisualPresets::DynamicSpriteVisualID>("data/place");
    auto& display = Get<VisualPresets::VisualPresetDisplay>(view);
    VisualPresets::VisualPresetBundle look;
    look.AddPreset<VisualPresets::DynamicSpriteVisualPreset>().Set(&place, server.url + "png");
    auto sprite = manager.GetWebSprite(server.url + "png", false);
    EXPECT_EQ(sprite->State(), DynamicSpriteState::InitializedNotLoading);
    display.ApplyPresets(&look);
    EXPECT_EQ(sprite->State(), DynamicSpriteState::Loading);
    RunUntil([&] { return sprite->State() == DynamicSpriteState::LoadedSuccesfully; });
    auto& image = Get<Engine::Image>(view);
    ASSERT_NE(image.GetSprite(), nullptr);
    EXPECT_EQ(image.GetSprite()->Size(), Engine::Vector2(3, 2));
    EXPECT_EQ(manager.GetWebSprite(server.url + "png", true), sprite);
    EXPECT_EQ(server.requests, 1);

    sprite->Dispose();
    EXPECT_EQ(sprite->State(), DynamicSpriteState::InitializedNotLoading);
    EXPECT_EQ(sprite->CurrentSprite(), nullptr);  // this call starts to download the picture again, because the sprite was disposed of
    RunUntil([&] { return sprite->CurrentSprite() != nullptr; });

    for (const char* broken : {"cut", "text", "missing", "endless.png", "endless.jpeg"}) {
        auto lost = manager.GetWebSprite(server.url + broken, true);
        int updates = 0;
        lost->OnSpriteUpdated().AddListener([&] { ++updates; });
        RunUntil([&] { return lost->State() == DynamicSpriteState::FailedToLoad; });
        EXPECT_EQ(updates, 1);
        EXPECT_EQ(lost->CurrentSprite(), nullptr);
    }
    for (auto [path, size] : {std::pair("jpeg", Engine::Vector2(8, 4)), std::pair("photograph", Engine::Vector2(2048, 5))}) {
        WebSpriteAssetController jpeg(server.url + path, true);
        RunUntil([&] { return jpeg.CurrentSprite() != nullptr; });
        EXPECT_EQ(jpeg.CurrentSprite()->Size(), size);
    }
}

TEST_F(Web, LoadsASpriteWhenTheServerIsBack) {
    Engine::StageObject::Create("Game").AddComponent<Core::DefaultGame>();
    auto& manager = Engine::StageObject::Create("Web").AddComponent<WebAssetManager>();
    for (bool answers : {false, true}) {
        isBack = answers;
        auto sprite = manager.GetWebSprite(server.url + "late", true);
        RunUntil([&] { return sprite->State() != DynamicSpriteState::Loading; });
        EXPECT_EQ(sprite->CurrentSprite() != nullptr, answers);
    }
}

TEST_F(Web, PlaysVideos) {
    auto& view = Make(R"({"components": ["RectTransform", "Image", {"$type": "VideoPlayer", "image": "#made"}]})");
    auto& player = Get<VideoPlayer>(view);
    auto brightness = [&] { return Get<Engine::Image>(view).ShownSprite()->GetTexture()->GetSurface().Row(0)[0] & 0xff; };
    int started = 0;
    player.Started.AddListener([&] { ++started; });
    player.Play(server.url + "film");
    RunUntil([&] { return player.IsPlaying(); });
    EXPECT_EQ(started, 1);
    for (auto [seconds, shown] : {std::pair(0.1, 200), {1.0, 0}, {1.0, 0}, {1.0, 200}}) {
        application.Frame(seconds);
        EXPECT_NEAR(brightness(), shown, 3);
    }
    player.Play(server.url + "film");
    EXPECT_TRUE(player.IsPlaying());
    view.SetActive(false);
    EXPECT_FALSE(player.IsPlaying());
    EXPECT_EQ(Get<Engine::Image>(view).ShownSprite(), nullptr);
    view.SetActive(true);
    for (const char* broken : {"text", "jpeg", "missing", "wav"}) {
        player.Play(server.url + broken);
        int before = server.requests;
        RunUntil([&] { return server.requests > before; });
        application.Frame(0.1);
        EXPECT_FALSE(player.IsPlaying()) << broken;
    }
}

TEST_F(Web, DownloadsAudioClips) {
    for (const char* path : {"wav", "text"}) {
        Engine::Task<Engine::AudioClip*> clip = WebRequest::GetAudioClip(server.url + path);
        RunUntil([&] { return clip.IsDone(); });
        if (std::string(path) == "text") EXPECT_TRUE(clip.Error());
        else EXPECT_NEAR(clip.Result()->Length(), 0.1f, 1e-3f);
    }
}

}  // namespace
}  // namespace Orvo::Utils

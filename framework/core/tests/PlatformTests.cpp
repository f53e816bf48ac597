/*
 * Checks the platform services twice: against a fake device that records its calls, and against
 * the desktop implementation with small shell scripts in place of the system's programs. The fake
 * makes itself the current platform for as long as it lives, so code under test reaches it without
 * being handed it. Application::Platform and PATH are shared by the whole process, so the tests
 * that change them put the old value back. Opening a link takes frames, which is why the helpers
 * run some before they return.
 */
#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>
#include <thread>

#include "engine/Application.h"
#include "engine/content/Preferences.h"
#include "engine/json/JsonSerializer.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/platform/DesktopPlatform.h"
#include "framework/core/platform/ExternalLinkButton.h"
#include "framework/core/platform/FrameRateSetter.h"
#include "framework/core/platform/NativeShare.h"
#include "framework/core/platform/PlatformNames.h"
#include "framework/core/platform/PlatformObjectDisabler.h"
#include "framework/core/platform/PlatformUtils.h"
#include "framework/core/platform/SimpleExternalLink.h"

namespace Orvo::Utils {
namespace {

using Engine::Application;
using Engine::StageObject;
using testing::ElementsAre;

// Records what it is asked to do. The flags choose whether it reports success.
class Device : public IPlatform {
public:
    Device() { SetCurrent(this); }
    ~Device() override { SetCurrent(nullptr); }

    // The address is taken by value because it is read again after the wait, when the caller's
    // text may be gone.
    Engine::Task<bool> OpenUrl(std::string url) override {
        calls.push_back("open " + url);
        co_await Engine::NextFrame();
        // Web addresses succeed in any case, other schemes just when hasApps is set.
        co_return url.starts_with("http") || hasApps;
    }
    bool ShowMessage(std::string_view message, bool longDuration) override {
        // Lets a test check how callers handle a platform that throws.
        if (message.empty()) throw std::runtime_error("No text");
        calls.push_back(fmt::format("show {} {}", message, longDuration));
        return isVisible;
    }
    Engine::Task<ShareOutcome> ShareText(std::string text, std::string subject, std::string type) override {
        calls.push_back(fmt::format("share {} {} {}", text, subject, type));
        co_return ShareOutcome::Shared;
    }
    bool HasSystemFeature(std::string_view) const override { return false; }
    void StartAgainAfterExit() override { calls.push_back("start again"); }

    std::vector<std::string> calls;
    bool isVisible = true;
    bool hasApps = true;
};

class Saver : public Engine::Component {
public:
    // Static, so that it can be read without the component, which may be gone after quitting.
    static inline bool saved = false;

protected:
    void OnQuit() override { saved = true; }
};

TEST(Platform, RestartSavesFirst) {
    Application application;
    Device device;
    StageObject& object = StageObject::Create("object");
    object.AddComponent<Saver>();
    auto& button = object.AddComponent<Engine::Button>();
    object.AddComponent<QuitAndRestartButton>();
    button.Click();
    application.Frame(0.1);
    EXPECT_THAT(device.calls, ElementsAre("start again"));
    EXPECT_TRUE(application.HasQuit());
    EXPECT_TRUE(Saver::saved);
}

TEST(Platform, ShowMessageReturnsWhetherItWasShown) {
    Device device;
    EXPECT_TRUE(AndroidToast::ShowMessage("Saved", true));
    device.isVisible = false;
    EXPECT_FALSE(AndroidToast::ShowMessage("Saved"));
    // The device throws before it records the call, so the list below has two messages and not
    // three.
    EXPECT_FALSE(AndroidToast::ShowMessage("")) << "An error is logged and ends there";
    NativeShare::ShareText("Play with me");
    // The call passed just the text; subject and type are the defaults of ShareText.
    EXPECT_THAT(device.calls, ElementsAre("show Saved true", "show Saved false", "share Play with me TextShare text/plain"));
}

TEST(Platform, ObjectsAreDisabledOnExcludedPlatforms) {
    Application application;
    std::string platform = std::exchange(Application::Platform, PlatformNames::Android);
    StageObject& object = StageObject::Create("object");
    // Inactive while it is set up, because the disabler decides when the object becomes active and
    // needs its settings by then.
    object.SetActive(false);
    auto& disabler = object.AddComponent<PlatformObjectDisabler>();
    disabler.DisableInIos = true;
    object.SetActive(true);
    // Just iOS is excluded so far, and the platform is Android.
    EXPECT_TRUE(object.IsActive());
    object.SetActive(false);
    disabler.DisableInAndroid = true;
    object.SetActive(true);
    EXPECT_FALSE(object.IsActive());
    Application::Platform = platform;
}

class ShopPage : public AAppExternalLink {
public:
    std::string AppLink() const override { return "market://game"; }
    std::string WebAddress() const override { return "https://game"; }
};

class Links : public testing::Test {
protected:
    ~Links() override { Application::Platform = _platform; }
    std::vector<std::string> OpenedBy(AExternalLink& link) {
        // Forgets earlier calls, so the result belongs to this link alone.
        device.calls.clear();
        link.Open();
        // One attempt takes a frame on the device. Four leave room for an app link that fails and
        // the web page after it.
        for (int i = 0; i < 4; ++i) application.Frame(0.1);
        return device.calls;
    }

    Application application;
    Device device;

private:
    std::string _platform = Application::Platform;
};

TEST_F(Links, OpenTheWebPageOnlyIfTheAppIsMissing) {
    auto& shop = Engine::DataSheet::Create<ShopPage>();
    EXPECT_THAT(OpenedBy(shop), ElementsAre("open market://game"));
    device.hasApps = false;
    // The app's address is tried first, and its failure leads to the web page.
    EXPECT_THAT(OpenedBy(shop), ElementsAre("open market://game", "open https://game"));
}

TEST_F(Links, CanDifferByPlatform) {
    auto& link = Engine::DataSheet::Create<SimpleExternalLink>();
    Engine::JsonSerializer().Populate(R"({"DefaultLink":"https://all","PlatformOverrides":[
        {"TryLink":true,"Link":"https://android","TryAppLink":true,"AppLink":"app:android","Platforms":["AndroidPlayer"]},
        {"Link":"https://never","Platforms":["IosPlayer"]}]})",
                                      link);
    // The platform the test runs on has no override, so the default applies.
    EXPECT_THAT(OpenedBy(link), ElementsAre("open https://all"));
    Application::Platform = PlatformNames::Ios;
    // The iOS override lacks TryLink, so its address is ignored and the default is used.
    EXPECT_THAT(OpenedBy(link), ElementsAre("open https://all"));
    Application::Platform = PlatformNames::Android;
    EXPECT_THAT(OpenedBy(link), ElementsAre("open app:android"));
    device.hasApps = false;
    EXPECT_THAT(OpenedBy(link), ElementsAre("open app:android", "open https://android"));

    std::vector<SimpleExternalLink::PlatformLink> overrides(2);
    // Two overrides without platforms don't conflict.
    EXPECT_EQ(SimpleExternalLink::ValidateOverrides(overrides), "");
    overrides[0].Platforms = overrides[1].Platforms = {"AndroidPlayer"};
    EXPECT_EQ(SimpleExternalLink::ValidateOverrides(overrides), "There are multiple links for the same platform: [AndroidPlayer]");
}

TEST_F(Links, ButtonOpensTheAddressOfItsPlatform) {
    StageObject& object = StageObject::Create("object");
    auto& website = object.AddComponent<OpenWebsiteButton>();
    website.StandaloneURL = "https://desktop";
    // The button was not added by hand; it comes with OpenWebsiteButton.
    object.GetComponent<Engine::Button>()->Click();
    Application::Platform = PlatformNames::Android;
    object.GetComponent<Engine::Button>()->Click();
    // The second click opens nothing, as no address was set for Android. No frame is needed, since
    // the device records a call before it waits.
    EXPECT_THAT(device.calls, ElementsAre("open https://desktop"));
}

// Opens links with a script of the test instead of the system's programs.
class Desktop : public testing::Test {
protected:
    Desktop() {
        std::filesystem::create_directories(folder);
        // The folder comes first, so its scripts are found before installed programs of the same
        // name. The old path stays for what the scripts need.
        setenv("PATH", (folder.string() + ":" + path).c_str(), 1);
    }
    ~Desktop() override {
        setenv("PATH", path.c_str(), 1);
        std::filesystem::remove_all(folder);
    }
    void OpenWith(std::string script, const char* name = "xdg-open") {
        std::filesystem::path program = folder / name;
        // The temporary stream is closed at the end of this statement. A script still open for
        // writing could not be started.
        std::ofstream(program) << "#!/bin/sh\n" << script;
        std::filesystem::permissions(program, std::filesystem::perms::all);
    }
    bool WaitFor(Engine::Task<bool> task) {
        while (!task.IsDone()) {
            // A separate process needs real time to finish, which simulated frames alone don't
            // provide.
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            application.Frame(0.001);
        }
        return task.Result();
    }
    bool Open(std::string url) { return WaitFor(platform.OpenUrl(std::move(url))); }

    Application application;
    DesktopPlatform platform;
    // Beside the test program, because the folder for temporary files may not allow programs, such as /dev/shm of a container.
    std::filesystem::path folder = std::filesystem::read_symlink("/proc/self/exe").parent_path() / fmt::format("desktop-test-{}", getpid());
    // Read before the constructor changes PATH, since members are initialized before its body
    // runs.
    std::string path = getenv("PATH");
};

TEST_F(Desktop, OpensLinksWithoutShellInjection) {
    OpenWith(R"(printf %s "$1" >"${0%/*}/opened")");
    // A shell would act on the quotes, $(), ; | and & in this address. It must arrive unchanged as
    // one argument.
    std::string url = "https://example.org/?a='$(touch x)';b|c&d=\"e\"";
    EXPECT_TRUE(Open(url));
    std::string opened;
    std::getline(std::ifstream(folder / "opened"), opened);
    EXPECT_EQ(opened, url);
    // The script from above would succeed for these, so the refusal comes from the platform: an
    // option, a local path, the file scheme in mixed case, no text and a scheme with a space.
    for (auto text : {"--version", "/etc/passwd", "File:///etc/passwd", "", "no scheme:x"}) EXPECT_FALSE(Open(text)) << text;

    // A program that starts but ends with an error counts as not opened.
    OpenWith("exit 3");
    EXPECT_FALSE(Open("market://details"));
}

TEST_F(Desktop, ReportsWhetherANotificationWasTapped) {
    // The title must follow "--", so that its own leading dashes are not read as an option.
    // Printing "default" reports the tap.
    OpenWith(R"(test "$5" = -- && test "$6" = "-- Title" && echo default)", "notify-send");
    EXPECT_TRUE(WaitFor(platform.ShowNotification("-- Title", "Text")));
    // Succeeds without printing anything, which means that the notification was not tapped.
    OpenWith("exit 0", "notify-send");
    EXPECT_FALSE(WaitFor(platform.ShowNotification("Title", "Text")));
}

TEST(FrameRateSetter, RestoresTheChosenFrameRateAndQuality) {
    Application application;
    int before = Application::TargetFrameRate;
    Engine::Preferences::DeleteAll();
    // INT_MIN means that no default has been set yet.
    EXPECT_EQ(FrameRateSetter::GetDefaultSavedFPSValue(), INT_MIN);
    FrameRateSetter::SetDefaultFrameRate(30);
    EXPECT_EQ(FrameRateSetter::GetTargetFps(), 30);
    // The default is used but not stored as if the player had chosen it.
    EXPECT_FALSE(Engine::Preferences::Has("TargetFPS"));

    int received = 0;
    Engine::Action<int> hear = [&](int framesPerSecond) { received = framesPerSecond; };
    FrameRateSetter::OnTargetFpsChanged().AddListener(hear);
    FrameRateSetter::SetTargetFps(45);
    FrameRateSetter::OnTargetFpsChanged().RemoveListener(hear);
    EXPECT_EQ(received, 45);

    // A different rate, so that the 45 expected below can come just from the stored choice.
    Application::TargetFrameRate = 60;
    Engine::Preferences::SetInt("GraphicsQuality", 0);
    // Stands in for the first scene being loaded, which is when the stored rate and quality are
    // applied.
    Application::AfterFirstScene().Dispatch();
    EXPECT_EQ(Application::TargetFrameRate, 45);
    EXPECT_EQ(GraphicsQualitySettingsController::CurrentQuality(), 0);
    GraphicsQualitySettingsController::SetQualityLevel(1);
    EXPECT_EQ(Engine::Preferences::GetInt("GraphicsQuality"), 1);
    Application::TargetFrameRate = before;
}

}  // namespace
}  // namespace Orvo::Utils

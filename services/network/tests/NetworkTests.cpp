/*
 * Tests the connection check against a local server that accepts only the path "up", and only
 * while isUp is true; otherwise it answers 503. Load creates a manager from JSON settings and
 * starts its loading without waiting for it. The tests then advance frames until a condition
 * holds, which lets them change the server, pause the game or press the button of the error window
 * in between.
 */
#include "engine/tests/Patience.h"
#include "engine/ui/Button.h"
#include "framework/core/platform/DesktopPlatform.h"
#include "framework/ui/tests/WindowTest.h"
#include "services/network/NetworkConnectivityManager.h"
#include "services/web/tests/LocalServer.h"

namespace Orvo::Networking {
namespace {

using Utils::LocalServer;

class NetworkTest : public View::WindowTest {
protected:
    NetworkTest() {
        // The window holds a button that closes it with the answer true, which stands for trying
        // again.
        AddWindow(
            "trouble", R"("WindowController")",
            R"({"name": "Again", "components": ["RectTransform", "Button", {"$type": "CloseWindowButton", "returnValue": "Bool", "returnBool": true}]})");
        Start();
    }
    void Load(const std::string& settings) {
        // A new name for each call, because one test loads two managers with different settings.
        std::string id = fmt::format("templates/network{}", ++boots);
        content.Write(id + ".json",
                      fmt::format(R"({{"components": [{{"$type": "NetworkConnectivityManager", "errorWindow": "data/trouble", {}}}]}})", settings));
        manager = Engine::Instantiate(Engine::Assets::GetTemplate(id)).GetComponent<NetworkConnectivityManager>();
        loading = manager->Load({});
    }
    template <class Test>
    void RunUntil(Test test) {
        EXPECT_TRUE(Engine::PlayUntil(test, [&] { application.Frame(0.02); }));
    }
    std::size_t Windows() { return windows->OpenedWindows().size(); }
    void TryAgain() {
        windows->GetTopWindow()->GetWindowController()->GetObject().FindChild("Again")->GetComponent<Engine::Button>()->Click();
        Run();
    }

    // Atomic, as the tests switch it while the server may be answering. It is declared before the
    // server, whose handler reads it, and so outlives it.
    std::atomic<bool> isUp = true;
    LocalServer server{[this](const LocalServer::Request& request) {
        return isUp && request.Path == "up" ? LocalServer::Ok("") : "HTTP/1.0 503 Service Unavailable\r\n\r\n";
    }};
    NetworkConnectivityManager* manager = nullptr;
    Engine::Task<> loading;
    int boots = 0;
};

TEST_F(NetworkTest, IsConnectedIfAnyAddressAnswers) {
    // The first address is refused and the second accepted in the same round, so one good address
    // is enough.
    Load(fmt::format(R"("requireConnection": true, "urlsToCheckConnectionTo": ["{0}down", "{0}up"])", server.url));
    RunUntil([&] { return loading.IsDone(); });
    EXPECT_TRUE(manager->IsConnected());
    EXPECT_EQ(Windows(), 0u);
}

TEST_F(NetworkTest, DelaysTheStartOnlyIfAConnectionIsRequired) {
    isUp = false;
    std::string urls = fmt::format(R"("urlsToCheckConnectionTo": ["{}up"])", server.url);
    Load(urls);
    RunUntil([&] { return loading.IsDone(); });
    EXPECT_FALSE(manager->IsConnected());
    EXPECT_EQ(Windows(), 0u);
    isUp = true;
    bool isTold = false;
    manager->ConnectionChangedSignal.AddListener([&](bool isConnected) { isTold = isConnected; });
    // One long frame passes the 30 seconds that the background watch waits before its next check.
    application.Frame(31);
    RunUntil([&] { return isTold && manager->IsConnected(); });
    isUp = false;
    // Removes the first manager, so that only the second one reacts to the pauses below.
    Engine::DestroyNow(&manager->GetObject());

    Load(R"("requireConnection": true, )" + urls);
    for (int i = 0; i < 2; ++i) {
        RunUntil([&] { return Windows() == 1; });
        application.Pause(true);
        application.Pause(false);  // the return to the game must not open a second window for the same problem
        Run();
        EXPECT_EQ(Windows(), 1u);
        EXPECT_FALSE(loading.IsDone());
        // In the first round the server stays down, so trying again must lead to another window.
        // In the second it is up, and the loading can end.
        isUp = i == 1;
        TryAgain();
    }
    RunUntil([&] { return loading.IsDone(); });
    EXPECT_TRUE(manager->IsConnected());
}

// A device whose network is available exactly when flight mode is off.
struct InFlight : Utils::DesktopPlatform {
    bool HasNetwork() const override { return !isOn; }
    bool isOn = true;
};

TEST_F(NetworkTest, UsesTheDeviceStatusIfNoAddressIsConfigured) {
    InFlight flight;
    Utils::IPlatform::SetCurrent(&flight);
    Load(R"("requireConnection": false)");
    EXPECT_FALSE(manager->IsConnected());
    // Goes online and then offline again, which shows that the watch continues after a success.
    // Frames of four seconds exceed its interval of three.
    for (bool isOn : {false, true}) {
        flight.isOn = isOn;
        application.Frame(4);
        Run();
        EXPECT_EQ(manager->IsConnected(), !isOn);
    }
    // The platform is a local object, so the pointer to it must be withdrawn before the test ends.
    Utils::IPlatform::SetCurrent(nullptr);
}

TEST_F(NetworkTest, WarnsThePlayerAfterAPauseWithoutAConnection) {
    Load(fmt::format(R"("requireConnection": true, "urlsToCheckConnectionTo": ["{}up"])", server.url));
    RunUntil([&] { return loading.IsDone(); });
    // The loading has already ended with a connection, so the return from the pause has to start a
    // new check and a new question.
    isUp = false;
    application.Pause(true);
    application.Pause(false);
    RunUntil([&] { return Windows() == 1; });
}

}  // namespace
}  // namespace Orvo::Networking

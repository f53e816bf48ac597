/*
 * Feeds text expressions to a manager read from test content and checks which links get opened and
 * which messages appear. TryGetExpressionAction gives an action or null, and InvokeAction then
 * reaches the fake platform, which logs links and messages in one list. The offer wall is a fake
 * too, registered as a service of the game.
 */
#include <gmock/gmock.h>

#include "engine/Application.h"
#include "engine/content/Assets.h"
#include "engine/tests/ContentFolder.h"
#include "framework/core/game/DefaultGame.h"
#include "framework/core/platform/IPlatform.h"
#include "framework/stats/control_expressions/ControlExpressionsManager.h"
#include "framework/stats/control_expressions/OpenOfferWall.h"

namespace Orvo::ControlExpressions {
namespace {

class Device : public Utils::IPlatform {
public:
    // Makes this the current platform until the destructor clears it, so that no pointer to a dead
    // device stays behind.
    Device() { SetCurrent(this); }
    ~Device() override { SetCurrent(nullptr); }
    Engine::Task<bool> OpenUrl(std::string url) override {
        calls.push_back(std::move(url));
        co_return true;
    }
    bool ShowMessage(std::string_view message, bool) override {
        // Links and messages share the list, so expecting exactly one link also rules out a stray
        // message.
        calls.emplace_back(message);
        return true;
    }
    Engine::Task<Utils::ShareOutcome> ShareText(std::string, std::string, std::string) override { co_return Utils::ShareOutcome::Unknown; }
    bool HasSystemFeature(std::string_view) const override { return false; }
    void StartAgainAfterExit() override {}

    std::vector<std::string> calls;
};

struct Ads : Engine::Tracked, IOfferWall {
    bool isReady = true, isOff = false;
    bool IsOfferWallReady() const override { return isReady; }
    bool IsOfferWallTurnedOff() const override { return isOff; }
    bool ShowOfferWallIfReady(std::string_view) override { return isReady && !isOff; }
};

class ControlExpressions : public testing::Test {
protected:
    // The files must exist before GetTemplate reads them, and the "handlers" entries name them
    // without ".json".
    ControlExpressions() {
        content.Write("data/web.json", R"({"$type": "OpenWebLinkControlExpressionsHandler", "furtherSchemes": ["market", "mailto"]})");
        content.Write("data/offers.json", R"({"$type": "OpenOfferWallControlExpressionsHandler"})");
        content.Write("templates/manager.json",
                      R"({"components": [{"$type": "ControlExpressionsManager", "handlers": ["data/web", "data/offers"]}]})");
        Engine::StageObject::Create("Game").AddComponent<Core::DefaultGame>();
        manager = Engine::Assets::GetTemplate("templates/manager").GetComponent<ControlExpressionsManager>();
    }
    // Members are destroyed in reverse order, so the device goes first, then the application and
    // last the content folder.
    Engine::ContentFolder content;
    Engine::Application application;
    Device device;
    ControlExpressionsManager* manager;
};

// Links can come from outside the game, so only web pages and explicitly allowed schemes may be opened.
TEST_F(ControlExpressions, OpenOnlyAllowedLinks) {
    struct Case {
        std::string_view link;
        bool opens;
    };
    // "market" and "mailto" pass because data/web.json lists them, and "HTTP" shows that the case
    // of a scheme is ignored. The link with three slashes has an empty host, and "%2" is a cut-off
    // escape.
    for (const Case& c :
         {Case{"https://example.com/a?b=%20c#d", true}, Case{"HTTP://example.com", true}, Case{"market://details?id=1", true},
          Case{"mailto:help@example.com", true}, Case{"mailto:", false}, Case{"tel:110", false}, Case{"https:example.com", false},
          Case{"file:///etc/passwd", false}, Case{"intent://x", false}, Case{"javascript:alert(1)", false}, Case{"example.com", false},
          Case{"https://", false}, Case{"https:///path", false}, Case{"https://a b", false}, Case{"https://a/%2", false}, Case{"", false}}) {
        device.calls.clear();
        // The tail after the second star must not become part of the link, which is compared in
        // full below.
        auto action = manager->TryGetExpressionAction(fmt::format("OpenWebLink*{}*more", c.link));
        ASSERT_EQ(action != nullptr, c.opens) << c.link;
        if (!action) continue;
        EXPECT_TRUE(action->InvokeAction());
        EXPECT_THAT(device.calls, testing::ElementsAre(c.link));
    }
    // Handler names are case-sensitive, and "OpenWebLink" needs an argument. "OpenOfferWall" works
    // in the next test, but not with a star behind it.
    for (std::string_view unknown : {"", "OpenWebLink", "openweblink*https://example.com", "OpenOfferWall*"}) {
        EXPECT_FALSE(manager->CanHandleExpression(unknown)) << unknown;
    }
}

TEST_F(ControlExpressions, ReportWhyTheOfferWallIsUnavailable) {
    struct Case {
        bool isReady, isOff;
        std::vector<std::string> messages;
    };
    Ads ads;
    Core::AGame::RegisterService<IOfferWall>(&ads);
    for (const Case& c : {Case{true, false, {}}, Case{false, false, {"Currently unavailable", "Currently unavailable"}},
                          Case{true, true, {"Disabled", "Unavailable"}}}) {
        device.calls.clear();
        ads.isReady = c.isReady;
        ads.isOff = c.isOff;
        // The result is false even when the wall was shown, so only the logged messages tell the
        // cases apart.
        EXPECT_FALSE(manager->TryGetExpressionAction("OpenOfferWall")->InvokeAction());
        EXPECT_EQ(device.calls, c.messages);
    }
}

}  // namespace
}  // namespace Orvo::ControlExpressions

/*
 * Starts the whole game on its real content, advances it frame by frame and checks that it reaches
 * a first screen, loads its services after what they need and survives an end or a restart at many
 * moments. The fixture starts the application in its constructor and listens to the log all the
 * while; its destructor fails the test if a message above the accepted level came. Tests that
 * restart the game then only need to play on and call ExpectFirstScreen().
 */
#include <fmt/format.h>

#include <functional>
#include <map>
#include <typeindex>

#include "app/tests/GameTest.h"
#include "engine/Application.h"
#include "engine/Log.h"
#include "engine/content/Assets.h"
#include "engine/content/Content.h"
#include "engine/content/Paths.h"
#include "engine/content/Preferences.h"
#include "engine/objects/Scene.h"
#include "framework/core/game/AGame.h"
#include "framework/core/game/GameRebootUtility.h"
#include "framework/core/loader/LoadItems.h"
#include "framework/core/loader/LoadSetupDefinition.h"
#include "framework/ui/screen/ScreenManager.h"
#include "workshop/Touchables.h"

namespace {

using namespace Engine;

// The complete game. Any warning fails the test.
class Boot : public testing::Test {
protected:
    Boot() {
        Paths::SetPersistentData(testing::TempDir() + "boot-test");
        Content::Open("content");
        for (const char* question : {"PP&ToSConsent", "LocalConsentAnswer"}) Preferences::SetInt(question, 1);
        Start();
    }
    // Ends the application while the listener is still registered, so messages from its shutdown
    // count too. Only then is the collected text compared.
    ~Boot() override {
        application.reset();
        Paths::SetPersistentData({});
        Log::RemoveListener(_listener);
        EXPECT_EQ(_trouble, "");
    }

    // May be called again: emplace() destroys the previous application before it creates the next,
    // which is like closing the program and opening it anew.
    void Start() {
        application.emplace();
        Scene::Load(Content::FirstScene(), true);
    }
    void Play(int frames) {
        for (; frames > 0; --frames) application->Frame(1.0 / 60);
    }
    void ExpectFirstScreen() {
        EXPECT_TRUE(Orvo::Core::AGame::IsLoaded());
        EXPECT_EQ(Scene::Find("Boot"), nullptr);
        EXPECT_EQ(Scene::Find("Reboot"), nullptr);
        EXPECT_TRUE(Scene::Find("Home") || Scene::Find("Intro") || Scene::Find("Level")) << "No first screen is open";
        EXPECT_EQ(Application::ExitStatus, 0);
    }

    std::optional<Application> application;
    // Messages above this level fail the test, so with Info a warning already counts. Two tests
    // raise it to Error for their restarts.
    LogLevel accepted = LogLevel::Info;

private:
    App::OnlinePlatform _platform;
    std::string _trouble;
    // Declared after _trouble and initialised before the constructor's body, so even the first
    // messages of Start() are collected.
    int _listener = Log::AddListener([this](const LogEntry& entry) {
        if (entry.text.find("called when uninitialized") != std::string::npos) ADD_FAILURE() << "The game was used during its restart";
        if (entry.level > accepted && entry.text.find("Application is quitting") == std::string::npos) _trouble += entry.text + "\n";
    });
};

TEST_F(Boot, OpensItsFirstScreen) {
    Play(120);
    ExpectFirstScreen();
}

// The load setup alone determines the order in which services are loaded. So it must repeat all dependencies that services define in code.
TEST_F(Boot, LoadsServicesAfterTheirDependencies) {
    using namespace Orvo::Loader;
    Play(120);
    ExpectFirstScreen();
    std::map<std::string, ALoadItemDefinition*> items;
    for (ALoadItemDefinition* item : Assets::Load<LoadSetupDefinition>("data/boot/setup")->GetValidLoadItems()) {
        auto* prefab = dynamic_cast<PrefabLoadItemDefinition*>(item);
        if (prefab) items[prefab->Prefab()->Name()] = item;
    }
    std::map<std::type_index, ALoadItemDefinition*> bringers;
    for (const auto& service : Orvo::Core::AGame::Services()) {
        auto* component = As<Component>(service.object);
        // Climbs from the service's object to the root without stopping at a match, so the
        // outermost object named like a prefab decides. Services that aren't components are
        // skipped.
        for (StageObject* object = component ? &component->GetObject() : nullptr; object; object = object->Parent()) {
            if (auto item = items.find(object->Name()); item != items.end()) bringers[*service.type->info] = item->second;
        }
    }
    // Follows the dependencies to any depth: if A needs B and B needs C, comesAfter(A, C) finds no
    // C among A's own, but then asks B. A cycle would never end.
    std::function<bool(const ALoadItemDefinition&, const ALoadItemDefinition&)> comesAfter = [&](const auto& item, const auto& other) {
        return std::ranges::any_of(item.GetSortingDependencies(), [&](const auto& each) { return each == &other || comesAfter(*each, other); });
    };
    for (const auto& [name, item] : items) {
        for (auto* service : GetLoadableComponents<IDependencyOwner>(static_cast<PrefabLoadItemDefinition*>(item)->Prefab())) {
            for (std::type_index needed : service->GetDependencies()) {
                auto bringer = bringers.find(needed);
                // Two services in the same item need no order between items, so that counts as
                // fulfilled.
                bool isThere = bringer != bringers.end() && (bringer->second == item || comesAfter(*item, *bringer->second));
                EXPECT_TRUE(isThere) << name << " needs " << needed.name() << (bringer == bringers.end() ? ", which no load item contains" : "");
            }
        }
    }
}

// Range(0, 40, 5) gives 0, 5 and so on up to 35, and each test covers five moments, such as 5 to 9
// for the parameter 5. Together they try 0 to 39.
class BootAt : public Boot, public testing::WithParamInterface<int> {};
INSTANTIATE_TEST_SUITE_P(Moments, BootAt, testing::Range(0, 40, 5));  // split into several tests, so that they can run in parallel

TEST_P(BootAt, CanEndOrRestartAtAnyFrame) {
    accepted = LogLevel::Error;  // code that runs during a restart may log errors, but no exceptions
    for (int moment = GetParam(); moment < GetParam() + 5; ++moment) {
        SCOPED_TRACE(fmt::format("after {} frames", moment));
        Start();
        while (!Orvo::Core::AGame::HasInstance()) Play(1);
        Play(moment);
        Orvo::Core::GameRebootUtility::Reboot();
        Play(moment);  // the second restart begins before the first one has ended
        Orvo::Core::GameRebootUtility::Reboot();
        Play(120);
        ExpectFirstScreen();
        // Covers the ending: the application is replaced in the next round, or destroyed after the
        // last, while it is only this many frames old.
        Start();
        Play(moment);
    }
}

TEST_F(Boot, CanRestartDuringAScreenChange) {
    accepted = LogLevel::Error;
    Play(120);
    for (int moment = 0; moment < 60; moment += 3) {
        SCOPED_TRACE(fmt::format("after {} frames", moment));
        auto* screens = Orvo::Core::AGame::Service<Orvo::View::ScreenManager>();
        screens->ChangeScreen(*Assets::Load<Orvo::View::ScreenDefinition>("data/screens/towers"));
        Play(moment);
        Orvo::Core::GameRebootUtility::Reboot();
        Play(120);
        ExpectFirstScreen();
        // The change that was under way must not carry over into the restarted game.
        EXPECT_NE(Orvo::Core::AGame::Service<Orvo::View::ScreenManager>()->CurrentScreenID(), "Towers");
    }
}

TEST_F(Boot, IgnoresTouchesDuringARestart) {
    Play(120);
    // Without this check, the empty result below could also mean that there was never anything to
    // touch.
    EXPECT_FALSE(App::FindTouchables().empty());
    Orvo::Core::GameRebootUtility::Reboot();
    Play(2);
    EXPECT_TRUE(App::FindTouchables().empty());
    Play(120);
    ExpectFirstScreen();
}

// Services are loaded in the order that the dependencies of their load items define. The player must be asked for consent before analytics start.
TEST_F(Boot, AsksForConsentBeforeAnalyticsStart) {
    using Item = Orvo::Loader::ALoadItemDefinition;
    auto get = [](const std::string& name) { return Assets::Load<Item>("data/boot/" + name); };
    // The assets are compared by address. If analytics waits for consent and consent for network,
    // waitsFor also holds for analytics and network, so a pair needn't be a direct dependency.
    std::function<bool(const Item&, const Item&)> waitsFor = [&](const Item& item, const Item& other) {
        return std::ranges::any_of(item.Dependencies(), [&](const auto& before) { return before.Get() == &other || waitsFor(*before, other); });
    };
    for (auto [item, other] : {std::pair("network", "windows"),
                               {"consent", "network"},
                               {"analytics", "consent"},
                               {"attribution", "consent"},
                               {"attribution", "account"},
                               {"retention", "analytics"},
                               {"retention", "cloud"}}) {
        EXPECT_TRUE(waitsFor(*get(item), *get(other))) << item << " waits for " << other;
    }
}

}  // namespace

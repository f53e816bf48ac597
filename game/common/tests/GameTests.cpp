/*
 * Starts the game repeatedly from a small set of content files and checks what it reports about
 * first starts, new versions and completed loading. Boot writes a version, loads the scene and
 * runs some frames. Meanwhile, Witness and the event listeners append to one shared string, which
 * therefore shows the order in which things happened. Saved data stays in place between the calls
 * of Boot within a test, so each call acts as the next start of the same installation.
 */
#include "game/common/Game.h"

#include "engine/Application.h"
#include "engine/content/Assets.h"
#include "engine/content/Paths.h"
#include "engine/objects/Scene.h"
#include "engine/tests/ContentFolder.h"
#include "engine/types/Type.h"
#include "framework/core/events/EventAggregator.h"
#include "framework/core/loader/ALoadItemDefinition.h"
#include "framework/core/platform/FrameRateSetter.h"
#include "framework/core/versions/GameVersion.h"
#include "game/common/LoaderController.h"

namespace Entities::Global {
namespace {

// Words without an exclamation mark come from Witness during loading, those with one from events.
// Boot clears it before each start.
std::string received;

// Reads the number of past starts and the played versions while the game is loading.
class Witness : public Orvo::Loader::ILoadable {
public:
    static void Describe(Engine::TypeBuilder<Witness>&) {}
    Engine::Task<> Load(Orvo::Loader::ProgressCallback) override {
        Game& game = *Game::Instance();
        if (game.IsFirstOpen()) received += "first ";
        if (game.IsFirstOpenInCurrentVersion()) received += "new ";
        co_return;
    }
};
const Engine::Described<Witness> described;

class Boots : public testing::Test {
protected:
    Boots() {
        // Data from an earlier test or run would make the first start look like a later one.
        std::filesystem::remove_all(saves);
        Engine::Paths::SetPersistentData(saves);
        content.Write("data/progress.json", R"({"$type": "DataContainerDefinition", "uniqueFilePath": "progress"})");
        content.Write("data/opens.json", R"({"$type": "PersistentIntVariable", "saveID": "opens", "dataContainerDefinition": "data/progress"})");
        content.Write("data/versions.json",
                      R"({"$type": "PersistentVersionListVariable", "saveID": "versions", "dataContainerDefinition": "data/progress"})");
        content.Write("data/setup.json", R"({"$type": "LoadSetupDefinition", "uniqueID": "Boot", "groups": ["data/group"]})");
        content.Write("data/group.json", R"({"$type": "LoadGroupDefinition", "uniqueID": "All", "loadItems": ["data/global", "data/witness"]})");
        content.Write("data/global.json",
                      R"({"$type": "SerializedLoadItemDefinition", "uniqueID": "Global data", "target": {"$type": "GlobalDataRuntimeLoader"}})");
        // The dependency makes Witness load after the global data.
        content.Write("data/witness.json", R"({"$type": "SerializedLoadItemDefinition", "uniqueID": "Witness",
                                               "dependencies": ["data/global"], "target": {"$type": "Witness"}})");
        content.Write("GlobalData.json", R"({"$type": "GlobalData"})");
        content.Write("scenes/Boot.json", R"({"objects": [
            {"name": "Game", "components": [{"$type": "Game", "gameVersion": "data/version", "appOpenCountVariable": "data/opens",
                                             "playedVersionsVariable": "data/versions"}]},
            {"name": "Loader", "components": [{"$type": "LoaderController", "setup": "data/setup"}]}]})");
    }
    ~Boots() override { Engine::Paths::SetPersistentData({}); }

    std::string Boot(const std::string& version) {
        content.Write("data/version.json", fmt::format(R"({{"$type": "GameVersion", "version": {}}})", version));
        // Drops the assets of the previous start, so that the version file just written is read.
        Engine::Assets::Forget();
        Engine::Application application;
        Engine::Scene::Load("Boot", true);
        received.clear();
        // The listeners are added while the game boots, early enough to receive the events of the
        // loading that follows.
        Game::GameBootingStarted().AddOnce([&] {
            Game::GlobalEventAggregator().Register<EventFirstAppOpen>([&](const EventFirstAppOpen&) { Receive("!first "); });
            Game::GlobalEventAggregator().Register<EventLoadCompleted>([&](const EventLoadCompleted&) { Receive("!loaded "); });
        });
        for (int i = 0; i < 12; ++i) application.Frame(0.02);
        auto& game = *Game::Instance();
        // Both flags hold only during loading: Witness may have seen them as true, but they must
        // be false by now.
        EXPECT_FALSE(game.IsFirstOpen());
        EXPECT_FALSE(game.IsFirstOpenInCurrentVersion());
        // Saved in a field because the application ends with this method, before the test can
        // check it.
        isLoaded = Game::IsLoaded();
        return received + std::to_string(game.AppOpenCount());
    }
    void Receive(const char* event) {
        // Recorded before throwing, so that the result shows which events arrived even when their
        // listeners fail.
        received += event;
        if (fails) throw std::runtime_error("broken");
    }

    std::string saves = testing::TempDir() + "game-tests";
    Engine::ContentFolder content;
    bool fails = false, isLoaded = false;
};

TEST_F(Boots, DetectTheFirstStartAndNewVersions) {
    EXPECT_EQ(Boot(R"({"major": 1, "minor": 2})"), "first new !first !loaded 1");
    // The same version again: neither flag is set, and only the count rises.
    EXPECT_EQ(Boot(R"({"major": 1, "minor": 2})"), "!loaded 2");
    Orvo::Utils::FrameRateSetter::SetTargetFps(30);
    // Version 1.3 isn't among the played versions, so it is new, but this is the third start and
    // not the first. The frame rate chosen before it must survive the start.
    EXPECT_EQ(Boot(R"({"major": 1, "minor": 3})"), "new !loaded 3");
    EXPECT_EQ(Orvo::Utils::FrameRateSetter::GetTargetFps(), 30);
}

TEST_F(Boots, CompleteEvenIfAListenerThrows) {
    fails = true;
    // Both listeners throw, yet the second event must still arrive and the game must still count
    // as loaded.
    EXPECT_EQ(Boot("{}"), "first new !first !loaded 1");
    EXPECT_TRUE(isLoaded);
}

}  // namespace
}  // namespace Entities::Global

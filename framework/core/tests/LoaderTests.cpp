/*
 * Boots small games from JSON files in a temporary folder and checks in which order the loader
 * starts items, how it reports failures, and how retry, reboot and quitting behave. The fixture
 * writes items, groups and a setup, then Boot loads a scene with the game and the loader and runs
 * a few frames. Each HandMade item stays in its load until the test completes, fails or cancels
 * it, so a test can stop the boot at any point. What the items record is static and outlives an
 * application, so the fixture clears it before each test.
 */
#include "engine/Application.h"
#include "engine/Log.h"
#include "engine/Time.h"
#include "engine/content/Content.h"
#include "engine/content/Files.h"
#include "engine/content/Preferences.h"
#include "engine/objects/Scene.h"
#include "engine/types/Type.h"
#include "engine/ui/Text.h"
#include "framework/core/game/DefaultGame.h"
#include "framework/core/game/GameRebootUtility.h"
#include "framework/core/game/Reboot.h"
#include "framework/core/game/UniversalCrashAnalytics.h"
#include "framework/core/loader/BaseLoaderController.h"
#include "framework/core/loader/LoadItems.h"

namespace Orvo::Loader {
namespace {

// A loadable whose load is completed by the test, which finds it by its name.
class HandMade : public ILoadable {
public:
    static void Describe(Engine::TypeBuilder<HandMade>& type) { type.Field<&HandMade::name>(); }
    // Static, because the objects are created from the JSON files and the test has no pointer to
    // them. A second load under the same name replaces the entry.
    static inline std::map<std::string, Engine::Completion<>> running;
    static inline std::map<std::string, ProgressCallback> progress;
    // The names in the order in which their loads began. A repeated load adds its name again, so
    // "abb" means that b was started twice.
    static inline std::string started;

    Engine::Task<> Load(ProgressCallback callback) override {
        started += name;
        progress[name] = callback;
        // A new Completion for each load, since the one of a failed attempt is used up. It has to
        // be in the map before the wait, where Finish looks for it.
        running[name] = Engine::Completion<>();
        co_await running[name].GetTask();
    }
    std::string name;
};
const Engine::Described<HandMade> described;

class OpensNothing : public ILoadFinalizer {
public:
    static void Describe(Engine::TypeBuilder<OpensNothing>&) {}
    // The number of calls that are still to throw. With 1, the first call fails and brings it to
    // 0, and the second succeeds.
    static inline int calls = 0, failures = 0;
    Engine::Task<bool> TryFinalizeLoad() override {
        ++calls;
        if (failures > 0) throw std::runtime_error(fmt::format("{} to go", failures--));
        co_return true;
    }
};
const Engine::Described<OpensNothing> describedFinalizer;

class NeedsOther : public Engine::Component, public ILoadable, public IDependencyOwner {
public:
    // The test sets this before it boots, to choose what the component depends on. A type_index
    // can't be empty, so void fills the place until then.
    static inline std::type_index other = typeid(void);
    ServiceTypes GetDependencies() const override { return {other}; }
    Engine::Task<> Load(ProgressCallback) override { co_return; }
};
const Engine::Described<NeedsOther> describedNeed;

// Stands for the service that NeedsOther needs, and needs another one.
class StandsForOther : public ILoadable, public IDependencyOwner, public IDependencyRepresentative {
public:
    static void Describe(Engine::TypeBuilder<StandsForOther>&) {}
    static inline std::type_index needed = typeid(void);
    ServiceTypes GetDependencies() const override { return {needed}; }
    // Read at the time of the call, so this always stands for whatever type the test has chosen
    // for NeedsOther.
    ServiceTypes GetRepresentedTypes() const override { return {NeedsOther::other}; }
    Engine::Task<> Load(ProgressCallback) override { co_return; }
};
const Engine::Described<StandsForOther> describedRepresentative;

class CrashReporting : public ICrashReporting, public Engine::Tracked {
public:
    void SetCustomKey(const std::string& key, const std::string& value) override { keys[key] = value; }
    void SetReportEnabled(bool) override {}
    std::map<std::string, std::string> keys;
};

class LoaderTest : public testing::Test {
protected:
    LoaderTest() {
        // Files of an earlier test would otherwise still be there to be loaded.
        std::filesystem::remove_all(folder);
        Write("settings", R"({"firstScene": "Boot"})");
        Engine::Content::Open(folder);
        HandMade::started.clear();
        HandMade::running.clear();
        HandMade::progress.clear();
        OpensNothing::calls = 0;
        listener = Engine::Log::AddListener([this](const Engine::LogEntry& entry) { log += entry.text + "\n"; });
    }
    // The members, and with them the application, are destroyed after this body. What the
    // application logs while it closes therefore doesn't reach the fixture's log.
    ~LoaderTest() override {
        Engine::Log::RemoveListener(listener);
        Engine::Content::Open("content");
        HandMade::running.clear();
        HandMade::progress.clear();
    }

    void Write(std::string id, std::string json) { Engine::WriteFile(folder / (id + ".json"), json); }
    // Writes the load item "a", or for "b<a" the item b, which depends on a.
    void WriteItem(std::string text, std::string more = "") {
        // For "b<a" the name is "b" and the dependency "data/a"; for "a" the list of dependencies
        // stays empty. Further members in the second argument are pasted in before the closing
        // brace, so they have to begin with a comma.
        std::string name = text.substr(0, 1), needs = text.size() > 2 ? "\"data/" + text.substr(2) + "\"" : "";
        Write("data/" + name, R"({"$type": "SerializedLoadItemDefinition", "uniqueID": ")" + name +
                                  R"(", "target": {"$type": "HandMade", "name": ")" + name + R"("}, "dependencies": [)" + needs + "]" + more + "}");
    }
    // Items and dependencies are pasted in as JSON, so names need their quotes, and null is
    // possible as well.
    void WriteGroup(std::string id, std::string items, std::string dependencies = "", std::string more = "") {
        Write("data/" + id, R"({"$type": "LoadGroupDefinition", "uniqueID": ")" + id + R"(", "loadItems": [)" + items + R"(], "dependencies": [)" +
                                dependencies + "]" + more + "}");
    }
    // Runs the boot up to the point where it waits for the test or has failed, and returns the
    // loader in both cases. The reference is good only as long as the Boot scene exists, so a test
    // that looks at the loader after a complete load needs a Ref.
    BaseLoaderController& Boot(std::string groups) {
        Write("data/setup", R"({"$type": "LoadSetupDefinition", "finalizer": {"$type": "OpensNothing"}, "groups": [)" + groups + "]}");
        Write("scenes/Boot", R"({"objects": [{"name": "Game", "components": ["DefaultGame"]},
                                             {"name": "Loader", "components": [{"$type": "BaseLoaderController", "setup": "data/setup"}]}]})");
        Engine::Scene::Load("Boot", true);
        // A few frames give the tasks time to get through several steps that follow each other.
        for (int i = 0; i < 5; ++i) application->Frame(0.02);
        BaseLoaderController* controller = nullptr;
        if (Engine::Scene* scene = Engine::Scene::Find("Boot")) controller = scene->FindComponent<BaseLoaderController>();
        if (!controller) throw std::runtime_error("The boot scene didn't load: " + log);
        return *controller;
    }
    void Finish(std::string names) {
        // Each letter is the name of one item. All of them are completed before the first frame
        // runs, and at() throws if an item was never started.
        for (char name : names) HandMade::running.at(std::string(1, name)).Set();
        for (int i = 0; i < 5; ++i) application->Frame(0.02);
    }

    std::filesystem::path folder = testing::TempDir() + "loader-tests";
    std::string log;
    int listener;
    // Optional, so that a test can start a new game with emplace(), which destroys the old one
    // first, or quit with reset().
    std::optional<Engine::Application> application = std::optional<Engine::Application>(std::in_place);
};

TEST_F(LoaderTest, LaunchSceneIsReplacedByTheFirstSceneOrLogsTheError) {
    Write("scenes/First", R"({"objects": [{"name": "First"}]})");
    Write("scenes/Broken", R"({})");
    // Writes the Launch scene anew for each target and returns the name of the scene that is
    // active after 20 frames. If the target can't be opened, Launch is still the active one.
    auto launch = [&](std::string scene) {
        Write("scenes/Launch",
              R"({"objects": [{"name": "Launch", "components": [{"$type": "AwakeAsyncSceneLoader", "sceneToLoad": ")" + scene + R"("}]}]})");
        Engine::Scene::Load("Launch", true);
        for (int i = 0; i < 20; ++i) application->Frame(0.02);
        return Engine::Scene::Active().Name();
    };
    EXPECT_EQ(launch("scenes/First"), "First");
    EXPECT_EQ(Engine::Scene::Find("Launch"), nullptr);
    EXPECT_EQ(log, "");

    EXPECT_EQ(launch("scenes/Lost"), "Launch");
    EXPECT_THAT(log, testing::HasSubstr("runtime key is invalid (GUID='scenes/Lost')"));
    // Unlike Lost, this scene has a file, but one without objects, so the error comes from reading
    // it.
    EXPECT_EQ(launch("scenes/Broken"), "Launch");
    EXPECT_THAT(log, testing::HasSubstr("Exception: scenes/Broken.json lists no objects"));

    // Each look at the clock is 61 seconds after the last one, so any two are further apart than
    // the limit of 60 seconds, and the test needn't wait.
    Engine::Time::SetRealClock([now = 0.0]() mutable { return now += 61; });
    launch("scenes/First");
    // The clock isn't part of the fixture and would keep jumping in later tests.
    Engine::Time::UseSystemClocks();
    EXPECT_THAT(log, testing::HasSubstr("timed out after 60s"));
}

TEST_F(LoaderTest, ItemsLoadAfterTheirDependencies) {
    WriteItem("a<b");
    WriteItem("b", R"(, "loadWeight": 3)");
    WriteItem("c");
    WriteGroup("first", R"("data/a", "data/b")");
    WriteGroup("second", R"("data/c")", R"("data/first")");
    // A Ref becomes empty when its object is destroyed, which is what the test expects of the
    // loader at the end.
    Engine::Ref<BaseLoaderController> loader = &Boot(R"("data/first", "data/second")");
    CrashReporting reporting;
    Core::AGame::RegisterService<ICrashReporting>(&reporting);
    // The group lists a first, but a depends on b. The item c has to wait too, as its group
    // depends on the first one.
    EXPECT_EQ(HandMade::started, "b");
    EXPECT_EQ(Core::AGame::Service<IGameLoader>(), loader.Get());
    HandMade::progress["b"](0.5f);
    // b weighs 3. With 1 each for a and c, half of b is 1.5 of 5, or 0.3.
    EXPECT_FLOAT_EQ(loader->GetLoadingProgress(), 0.3f);
    application->Frame(0.02);
    EXPECT_EQ(reporting.keys["LoadingProgress"], "0.3");
    Finish("b");
    EXPECT_EQ(HandMade::started, "ba");
    // All items of the first group are under way or done, but c hasn't been loaded, so it is too
    // early for the finalizer.
    EXPECT_EQ(OpensNothing::calls, 0);
    Finish("a");
    Finish("c");
    EXPECT_EQ(HandMade::started, "bac");
    EXPECT_EQ(OpensNothing::calls, 1);
    EXPECT_TRUE(Core::AGame::IsLoaded());
    EXPECT_FALSE(loader);
    EXPECT_EQ(reporting.keys["LoadingProgress"], "100");
    EXPECT_EQ(Core::AGame::Service<IGameLoader>(), nullptr);
    // The game has moved out of the Boot scene, so it lives on when that scene and its loader are
    // gone.
    EXPECT_EQ(Core::AGame::Instance()->GetObject().GetScene()->Name(), "Managers");
}

TEST_F(LoaderTest, LoadsItemsInSequenceIfParallelLoadIsDisabled) {
    // This setting is shared by all games in the process, so it is set before the boot and taken
    // back at the end of the test.
    LoaderUtils::SetDisableParallelLoad(true);
    WriteItem("a");
    WriteItem("b");
    WriteGroup("all", R"("data/a", "data/b")");
    Boot(R"("data/all")");
    // Neither item depends on the other, so both would have started by now in a parallel load.
    EXPECT_EQ(HandMade::started, "a");
    Finish("a");
    EXPECT_EQ(HandMade::started, "ab");
    Finish("b");
    EXPECT_TRUE(Core::AGame::IsLoaded());
    LoaderUtils::SetDisableParallelLoad(false);
}

TEST_F(LoaderTest, ItemInTwoGroupsLoadsOnce) {
    WriteItem("a");
    WriteGroup("one", R"("data/a")");
    // The second group waits for the first, by which time a is loaded. It has to count as done
    // there and not start again.
    WriteGroup("two", R"("data/a")", R"("data/one")");
    Boot(R"("data/one", "data/two")");
    EXPECT_EQ(HandMade::started, "a");
    Finish("a");
    EXPECT_TRUE(Core::AGame::IsLoaded());
}

TEST_F(LoaderTest, ImpossibleDependenciesFailImmediatelyWithAReason) {
    struct Case {
        std::string a, b, dependencyOfSecond, more, reason;
    };
    // The cases are two items that wait for each other, a group that depends on a disabled group,
    // and an item whose dependency is only in a disabled group. None of these can ever end, so the
    // boot has to fail before any item starts.
    for (const Case& c : {Case{"a<b", "b<a", "", "", "'a' waits for 'b' waits for 'a'"},
                          Case{"a", "b", R"("data/first")", R"(, "disabled": true)", "group 'second' waits for group 'first', which isn't available"},
                          Case{"a", "b<a", "", R"(, "disabled": true)", "'b' waits for 'a', which no available group loads"}}) {
        log.clear();
        WriteItem(c.a);
        WriteItem(c.b);
        WriteGroup("first", R"("data/a")", "", c.more);
        WriteGroup("second", R"("data/b")", c.dependencyOfSecond);
        application.emplace();
        Boot(R"("data/first", "data/second")");
        EXPECT_NE(log.find(c.reason), std::string::npos) << log;
        EXPECT_EQ(HandMade::started, "");
    }
    EXPECT_EQ(Engine::Application::ExitStatus, 1);
}

// Otherwise the game would wait forever for a service that isn't loaded.
TEST_F(LoaderTest, FailsIfAPartOfTheBootCannotBeRead) {
    WriteItem("a");
    WriteItem("b<a");
    WriteGroup("first", R"("data/a")");
    WriteGroup("second", R"("data/b")", R"("data/first")");
    for (const char* broken : {"data/a", "data/first"}) {
        std::string text = Engine::ReadFile(folder / fmt::format("{}.json", broken)).value(), wrong = text;
        // Makes the type name unknown: "SerializedLoadItemDefinition" becomes
        // "SerializedMyLoadItemDefinition". The group file has no "LoadItem", as its "loadItems"
        // begins with a small letter, so there the search falls back to "LoadGroup".
        Write(broken, wrong.insert(wrong.find("LoadItem") == std::string::npos ? wrong.find("LoadGroup") : wrong.find("LoadItem"), "My"));
        application.emplace();
        // The status is static, so the 1 of the previous round would otherwise satisfy the check
        // below.
        Engine::Application::ExitStatus = 0;
        Boot(R"("data/first", "data/second")");
        EXPECT_EQ(Engine::Application::ExitStatus, 1) << broken;
        EXPECT_NE(log.find("The game could not be loaded"), std::string::npos);
        EXPECT_EQ(HandMade::started, "");
        // Restores the file, so that the next round has a single broken one.
        Write(broken, text);
    }
}

TEST_F(LoaderTest, FailsIfThePrefabOrTheTargetOfAnItemCannotBeRead) {
    Write("templates/broken", "{\n\"name\": \"Broken\" \"components\": []}");
    WriteItem("a");
    WriteGroup("all", R"("data/a", "data/b")");
    for (auto [item, place] : {std::pair(R"("PrefabLoadItemDefinition", "prefab": "templates/broken")", "templates/broken.json, line 2"),
                               {R"("SerializedLoadItemDefinition", "target": {"$type": "HandMad"})", "HandMad.*Path 'target"}}) {
        // Doubled braces are literal ones for fmt. The inserted text begins with the value of
        // "$type" and brings the other members along.
        Write("data/b", fmt::format(R"({{"$type": {}}})", item));
        application.emplace();
        log.clear();
        Boot(R"("data/all")");
        EXPECT_THAT(log, testing::ContainsRegex(std::string("could not be loaded: .*data/b.json: .*") + place));
        // Although a could be loaded, nothing starts if another item can't be read.
        EXPECT_EQ(HandMade::started, "");
    }
}

TEST_F(LoaderTest, LeavesOutItemsThatAreNull) {
    WriteItem("a");
    WriteGroup("all", R"(null, "data/a")");
    // There is a null among the groups as well as among the items, and neither may stop the boot.
    Boot(R"(null, "data/all")");
    EXPECT_THAT(log, testing::HasSubstr("This entry is null. Remove it, or fill it in. Path 'loadItems[0]'"));
    Finish("a");
    EXPECT_TRUE(Core::AGame::IsLoaded());
}

// Data sheets are loaded before all services, so a service can name them among its dependencies.
TEST_F(LoaderTest, ServicesNeedOtherServicesButNoDataSheets) {
    Write("templates/service", R"({"components": ["NeedsOther"]})");
    Write("data/service", R"({"$type": "PrefabLoadItemDefinition", "prefab": "templates/service"})");
    WriteItem("a");
    WriteGroup("all", R"("data/service", "data/a")");
    // The Boot scene does contain such a loader, but no load item provides it, so the dependency
    // can't be met.
    NeedsOther::other = typeid(BaseLoaderController);
    Boot(R"("data/all")");
    EXPECT_THAT(log, testing::HasSubstr("NeedsOther needs BaseLoaderController, which isn't loaded"));
    application.emplace();
    NeedsOther::other = typeid(LoadSetupDefinition);
    Boot(R"("data/all")");
    Finish("a");
    EXPECT_TRUE(Core::AGame::IsLoaded());
}

TEST_F(LoaderTest, ItemsWaitForTheObjectThatStandsForAService) {
    struct Case {
        std::type_index needed;
        std::string dependency, error;
    };
    Write("templates/service", R"({"components": ["NeedsOther"]})");
    Write("data/service", R"({"$type": "PrefabLoadItemDefinition", "prefab": "templates/service"})");
    WriteItem("a");
    WriteGroup("all", R"("data/service", "data/other", "data/a")");
    // No item loads this type itself. StandsForOther represents it, so the service has to wait for
    // data/other.
    NeedsOther::other = typeid(BaseLoaderController);
    // In the first case all dependencies can be met. In the second the representative needs
    // something that isn't loaded. In the third it depends on the service that waits for it, which
    // closes a circle through one dependency by type and one by file.
    for (const Case& c :
         {Case{typeid(LoadSetupDefinition), "a", ""}, Case{typeid(HandMade), "a", "StandsForOther needs HandMade, which isn't loaded"},
          Case{typeid(LoadSetupDefinition), "service", "'service' waits for 'other' waits for 'service'"}}) {
        Write("data/other",
              fmt::format(R"({{"$type": "SerializedLoadItemDefinition", "target": {{"$type": "StandsForOther"}}, "dependencies": ["data/{}"]}})",
                          c.dependency));
        StandsForOther::needed = c.needed;
        // Both ways of loading have to come to the same result and the same message.
        for (bool inSequence : {false, true}) {
            LoaderUtils::SetDisableParallelLoad(inSequence);
            application.emplace();
            log.clear();
            Boot(R"("data/all")");
            if (c.dependency == "a") Finish("a");
            EXPECT_EQ(Core::AGame::IsLoaded(), c.error.empty()) << log;
            // Each text contains the empty string, so for the case without an error the line above
            // is the real check.
            EXPECT_THAT(log, testing::HasSubstr(c.error));
        }
    }
    LoaderUtils::SetDisableParallelLoad(false);
}

// Otherwise Home would open, and buttons that need the service would do nothing.
TEST_F(LoaderTest, FailsIfAServiceHasAWrongName) {
    Write("templates/service", R"({"components": ["NeedsOther", "NeedsOthr"]})");
    Write("data/service", R"({"$type": "PrefabLoadItemDefinition", "prefab": "templates/service"})");
    WriteGroup("all", R"("data/service")");
    // This dependency can be met, so the misspelt component is the only reason left for the boot
    // to fail.
    NeedsOther::other = typeid(LoadSetupDefinition);
    Boot(R"("data/all")");
    EXPECT_THAT(log, testing::ContainsRegex("could not be loaded: .*templates/service.json, .*There is no component 'NeedsOthr'"));
    EXPECT_EQ(Engine::Application::ExitStatus, 1);
}

TEST_F(LoaderTest, LogsAMissingSetup) {
    // Written by hand, since Boot() always names a setup. The display is there because it has to
    // cope with a loader that has nothing to load.
    Write("scenes/Boot", R"({"objects": [{"name": "Game", "components": ["DefaultGame"]}, {"name": "Bar", "components": ["Slider"]},
        {"name": "Loader", "components": ["BaseLoaderController", {"$type": "LoaderDisplay", "loaderController": "#Loader", "progressSlider": "#Bar"}]}]})");
    Engine::Scene::Load("Boot", true);
    for (int i = 0; i < 5; ++i) application->Frame(0.02);
    EXPECT_NE(log.find("has no load setup"), std::string::npos) << log;
}

TEST_F(LoaderTest, RetryLoadsOnlyTheItemsThatAreMissing) {
    WriteItem("a");
    WriteItem("b");
    WriteItem("c<b");
    WriteGroup("all", R"("data/a", "data/b", "data/c")");
    BaseLoaderController& loader = Boot(R"("data/all")");
    std::string reason;
    // With a listener for failures the game stays open for a retry. Without one it quits, as the
    // test of the cancelled item shows.
    loader.LoadFailedSignal().AddListener([&](const LoadFailure& failure) { reason = failure.Reason; });
    Finish("a");
    HandMade::running["b"].Fail(std::make_exception_ptr(std::runtime_error("no network")));
    application->Frame(0.02);
    EXPECT_NE(reason.find("'b' failed. std::runtime_error: no network"), std::string::npos) << reason;
    EXPECT_FALSE(application->HasQuit());
    loader.Retry();
    application->Frame(0.02);
    // a was complete and isn't loaded again, b gets its second attempt, and c still waits for b.
    EXPECT_EQ(HandMade::started, "abb");
    Finish("b");
    Finish("c");
    EXPECT_TRUE(Core::AGame::IsLoaded());
}

TEST_F(LoaderTest, ShowsErrorDetailsOnlyInTheReport) {
    WriteItem("a");
    WriteGroup("all", R"("data/a")");
    Write("data/setup", R"({"$type": "LoadSetupDefinition", "finalizer": {"$type": "OpensNothing"}, "groups": ["data/all"]})");
    Write("scenes/Boot", R"({"objects": [{"name": "Game", "components": ["DefaultGame"]}, {"name": "Bar", "components": ["Slider"]},
        {"name": "Player", "components": ["Text"]}, {"name": "Report", "components": ["Text"]}, {"name": "Retry", "components": ["Button"]},
        {"name": "Loader", "components": [{"$type": "BaseLoaderController", "setup": "data/setup"}, {"$type": "LoaderDisplay", "loaderController": "#Loader",
            "progressSlider": "#Bar", "failureText": "#Player", "retryButton": "#Retry", "loadReportTextArea": "#Report", "deviceFull": "Full/Full"}]}]})");
    Engine::Scene::Load("Boot", true);
    for (int i = 0; i < 5; ++i) application->Frame(0.02);
    // The type of the exception decides what the player reads: for this one it is the text under
    // deviceFull, while the message of the exception goes to the report alone.
    HandMade::running["a"].Fail(std::make_exception_ptr(Engine::CantBeWritten("no room")));
    application->Frame(0.5);
    auto text = [](std::string_view name) {
        // Looks among the root objects of the scene and expects to find the name, as the result is
        // used without a check.
        auto found = std::ranges::find(Engine::Scene::Find("Boot")->Roots(), name, [](const auto& root) { return root->Name(); });
        return (*found)->template GetComponent<Engine::Text>()->GetText();
    };
    EXPECT_THAT(text("Player"), testing::HasSubstr("Full"));
    EXPECT_THAT(text("Player"), testing::Not(testing::HasSubstr("no room")));
    EXPECT_THAT(text("Report"), testing::HasSubstr("no room"));
}

TEST_F(LoaderTest, RetryKeepsItemsThatAreStillLoading) {
    WriteItem("a");
    WriteItem("b");
    WriteItem("c<a");
    WriteItem("d");
    WriteGroup("first", R"("data/a", "data/b", "data/c")");
    WriteGroup("second", R"("data/d")", R"("data/first")");
    BaseLoaderController& loader = Boot(R"("data/first", "data/second")");
    // Retries from within the signal, so the loader has to allow a new attempt while it is still
    // reporting the failure.
    loader.LoadFailedSignal().AddListener([&](const LoadFailure&) { loader.Retry(); });
    for (int i = 0; i < 2; ++i) {
        HandMade::running["b"].Fail(std::make_exception_ptr(std::runtime_error("no network")));
        application->Frame(0.02);
    }
    EXPECT_EQ(HandMade::started, "abbb");
    // This completes the first load of a, which went on through both retries, and the third load
    // of b. Had a retry started a again, its name would be in the list twice.
    Finish("ab");
    EXPECT_EQ(HandMade::started, "abbbc");
    Finish("c");
    Finish("d");
    EXPECT_TRUE(Core::AGame::IsLoaded());
}

TEST_F(LoaderTest, RetryLoadsNothingIfOnlyTheFirstViewFailed) {
    WriteItem("a");
    WriteGroup("all", R"("data/a")");
    BaseLoaderController& loader = Boot(R"("data/all")");
    int failures = 0, completions = 0;
    loader.LoadFailedSignal().AddListener([&](const LoadFailure&) { ++failures; });
    loader.LoadCompletedSignal().AddListener([&] { ++completions; });
    // Set after the boot and before the last item ends, so that the item loads and only the
    // finalizer throws.
    OpensNothing::failures = 1;
    Finish("a");
    EXPECT_EQ(failures, 1);
    loader.Retry();
    // The first retry has already completed the load, so this one must not call the finalizer or
    // send the signal again.
    loader.Retry();
    EXPECT_TRUE(Core::AGame::IsLoaded());
    EXPECT_EQ(HandMade::started, "a");
    EXPECT_EQ(completions, 1);
    EXPECT_EQ(OpensNothing::calls, 2);
}

TEST_F(LoaderTest, FakeProgressFinishesOnTimeDespiteReportedProgress) {
    WriteItem("a", R"(, "fakeLoadingTime": true, "fakeLoadingTimeDuration": 2)");
    WriteGroup("all", R"("data/a")");
    BaseLoaderController& loader = Boot(R"("data/all")");
    // 19 frames of 0.1 seconds are 1.9 seconds, just short of the 2 seconds of fake loading. The
    // two frames after the loop go past them.
    for (int i = 0; i < 19; ++i) {
        application->Frame(0.1);
        // The real progress is far behind the fake one and must not pull it back.
        HandMade::progress["a"](0.01f);
    }
    EXPECT_LT(loader.GetLoadingProgress(), 0.9f);
    application->Frame(0.1);
    application->Frame(0.1);
    // The item itself hasn't ended, so the fake progress stops at 0.9.
    EXPECT_FLOAT_EQ(loader.GetLoadingProgress(), 0.9f);
}

TEST_F(LoaderTest, CancelledItemFailsTheLoadWithItsName) {
    WriteItem("a");
    WriteGroup("all", R"("data/a")");
    Boot(R"("data/all")");
    HandMade::running["a"].Cancel();
    application->Frame(0.02);
    EXPECT_NE(log.find("The load of 'a' was cancelled"), std::string::npos) << log;
    // Nobody listens for failures here, so the game quits.
    EXPECT_TRUE(application->HasQuit());
}

// Waits for a task that never ends, because its Completion is destroyed.
Engine::Task<> WaitInVain() {
    Engine::Task<> lost = Engine::Completion<>().GetTask();
    co_await lost;
}
// Registered for every reboot in these tests, so each of them also shows that a task without an
// end can't hold up the restart.
const Core::ExecuteOnReboot waitInVain(Core::RebootPhase::SaveDataClear, WaitInVain);

int saves = 0;
class Saver : public Engine::Tracked, public Core::IApplicationPauseHandler {
public:
    // Adds 1 for a pause and 0 for the return from one.
    void OnApplicationPause(bool paused) override { saves += paused; }
};

TEST_F(LoaderTest, RebootSavesBeforeItRestartsTheGame) {
    WriteItem("a");
    WriteGroup("all", R"("data/a")");
    Boot(R"("data/all")");
    Finish("a");
    saves = 0;
    // The second round shows that a reboot leaves nothing behind that would stop the next one.
    for (int round = 1; round <= 2; ++round) {
        Engine::Ref<Core::AGame> before = Core::AGame::Instance();
        Engine::Ref<ALoadItemDefinition> item = Engine::Assets::Load<ALoadItemDefinition>("data/a");
        Saver saver;
        // Handlers belong to the running game, so each round adds its own to the game that is
        // about to end.
        Core::AGame::AddApplicationPauseHandler(saver);
        Engine::Task<> reboot = Core::GameRebootUtility::Reboot();
        // A call during a reboot must not begin another one, or the saver would count two pauses
        // in this round.
        Core::GameRebootUtility::Reboot();
        for (int i = 0; i < 20; ++i) application->Frame(0.02);
        EXPECT_TRUE(reboot.IsDone());
        EXPECT_EQ(saves, round);
        EXPECT_FALSE(before);
        EXPECT_FALSE(item) << "The new game loads its data again";
        ASSERT_TRUE(Core::AGame::HasInstance());
        // The new game is already booting but waits for its own load of a.
        EXPECT_FALSE(Core::AGame::IsLoaded());
        Finish("a");
        EXPECT_TRUE(Core::AGame::IsLoaded());
        EXPECT_EQ(Engine::Scene::Find("Reboot"), nullptr);
    }
}

TEST_F(LoaderTest, RebootWaitsForPendingErrands) {
    WriteItem("a");
    WriteGroup("all", R"("data/a")");
    Boot(R"("data/all")");
    Finish("a");
    Engine::Ref<Core::AGame> before = Core::AGame::Instance();
    // As long as this object exists, the old game has to stay. It is optional so that the test can
    // end the errand at a chosen moment.
    std::optional<Engine::WorkBeforeExit> errand(std::in_place);
    Core::GameRebootUtility::Reboot();
    for (int i = 0; i < 20; ++i) application->Frame(0.02);
    EXPECT_TRUE(before);
    errand.reset();
    for (int i = 0; i < 20; ++i) application->Frame(0.02);
    EXPECT_FALSE(before);
    Finish("a");
}

TEST_F(LoaderTest, RebootCancelsABootThatHangs) {
    WriteItem("a");
    WriteItem("b<a");
    WriteGroup("all", R"("data/a", "data/b")");
    Boot(R"("data/all")");
    // The new game's load of a replaces the map entry. Moving the Completion out keeps the old
    // load open, so that it can still end after the reboot.
    Engine::Completion<> oldLoad = std::move(HandMade::running["a"]);
    Engine::Task<> reboot = Core::GameRebootUtility::Reboot();
    for (int i = 0; i < 20; ++i) application->Frame(0.02);
    EXPECT_TRUE(reboot.IsDone());
    EXPECT_EQ(HandMade::started, "aa");
    // In the old game b waits for a, so a loader that was still active would now start b and add
    // it to the list.
    oldLoad.Set();
    application->Frame(0.02);
    EXPECT_EQ(HandMade::started, "aa");
    EXPECT_FALSE(application->HasQuit());
    Finish("a");
    Finish("b");
    EXPECT_TRUE(Core::AGame::IsLoaded());
}

TEST_F(LoaderTest, QuittingDuringTheBootIsNoFailure) {
    WriteItem("a");
    WriteItem("b<a");
    WriteGroup("all", R"("data/a", "data/b")");
    Boot(R"("data/all")");
    // Leaves only the messages of the shutdown, where the unfinished loads of a and b must not
    // show up as errors.
    log.clear();
    application.reset();
    EXPECT_EQ(log, "[DefaultGame]  Application is quitting!\n");
    EXPECT_EQ(Engine::Application::ExitStatus, 0);
}

}  // namespace
}  // namespace Orvo::Loader

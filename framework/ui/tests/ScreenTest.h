/*
 * Provides a screen that writes down each hook call, and a fixture that builds screens from JSON
 * and runs a ScreenManager with them. A test first describes its screens with AddScreen or Name,
 * then calls StartScreens, which writes the collected definitions and creates the manager, and
 * after that changes screens with Go and compares the result of TakeEvents. The record and the
 * chosen fault are static and shared by all test screens, so the fixture clears them for every
 * test.
 */
#pragma once

#include "engine/Log.h"
#include "engine/objects/Scene.h"
#include "framework/ui/screen/ScreenManager.h"
#include "framework/ui/tests/WindowTest.h"

namespace Orvo::View {

// Records the calls of its hooks, and throws in the hook that a test chooses.
class TestScreen : public BaseScreenController {
public:
    static void Describe(Engine::TypeBuilder<TestScreen>& type) { type.Base<BaseScreenController>(); }

    static inline std::string Events;
    static inline std::string FailsAt;  // the screen and the hook that throws, such as "b.Prepare"

    void HandleBackKeyPress() override { Note("Back"); }

protected:
    Engine::Task<> InitializeScreen() override {
        Note("Initialize");
        co_return;
    }
    void PrepareScreen(const Core::Params&) override { Note("Prepare"); }
    void OnScreenOpened() override { Note("Opened"); }
    void OnScreenReady() override { Note("Ready"); }
    void OnScreenClosing() override { Note("Closing"); }
    void OnScreenWillDestroy() override { Note("WillDestroy"); }
    void OnScreenFocusChange(bool hasFocus) override { Note(hasFocus ? "Focus" : "NoFocus"); }

private:
    // The event is recorded before the exception is thrown, so a failing hook still appears in
    // Events. An empty FailsAt matches nothing, because the text always contains a dot.
    void Note(std::string_view event) const {
        std::string text = fmt::format("{}.{}", Name(), event);
        Events += text + " ";
        if (text == FailsAt) throw std::runtime_error("broken");
    }
};

// Runs a screen manager with screens that the test defines.
class ScreenTest : public WindowTest {
protected:
    // The listener writes to log, which is declared before _listener and therefore already exists
    // when messages can arrive.
    ScreenTest() : _listener(Engine::Log::AddListener([this](const Engine::LogEntry& entry) { log += entry.text + "\n"; })) {
        TestScreen::Events.clear();
        TestScreen::FailsAt.clear();
    }
    // The listener holds a pointer to this fixture, so it has to go before log is destroyed and
    // before the base class cleans up.
    ~ScreenTest() override { Engine::Log::RemoveListener(_listener); }

    // Uses the ID for the scene, its root object and the definition, which is why events such as
    // "a.Opened" start with it. The fragments are pasted into the JSON as they are: components and
    // objects must begin with a comma, settings must end with one.
    void AddScreen(const std::string& id, const std::string& settings = "", const std::string& components = "", const std::string& objects = "") {
        content.Write(
            "scenes/" + id + ".json",
            fmt::format(R"({{"objects": [{{"name": "{}", "components": ["RectTransform", "Canvas", "TestScreen", "ViewCanvasBehaviour"{}]}}{}]}})",
                        id, components, objects));
        Name(id, settings);
    }
    // Writes only the definition. Without a scene of the same name, as with "lost" in the tests,
    // the result is a screen that is known but can't be loaded.
    void Name(const std::string& id, const std::string& settings = "") {
        content.Write("data/" + id + ".json",
                      fmt::format(R"({{"$type": "FetchableScreenDefinition", "ID": "{0}", {1} "sceneAsset": "scenes/{0}"}})", id, settings));
        // Builds the contents of a JSON array: after a and b it is "data/a", "data/b".
        _definitions += fmt::format(R"({}"data/{}")", _definitions.empty() ? "" : ", ", id);
    }
    // The list of definitions is fixed here, so screens have to be added before this call. The
    // global data also has to be in place before Start(). The settings are added after the type
    // and must begin with a comma.
    void StartScreens(const std::string& settings = "") {
        otherGlobalData = R"(, {"type": "Orvo.View.ScreenDefinitionsTranslator", "asset": "data/screens"})";
        content.Write("data/screens.json", fmt::format(R"({{"$type": "ScreenDefinitionsTranslator", "definitions": [{}]}})", _definitions));
        Start();
        content.Write("templates/screens.json", fmt::format(R"({{"name": "Screens", "components": [{{"$type": "ScreenManager"{}}}]}})", settings));
        screens = Engine::Instantiate(Engine::Assets::GetTemplate("templates/screens")).GetComponent<ScreenManager>();
        screens->Load({});
    }
    ScreenDefinition& Screen(const std::string& id) { return *Engine::Assets::Load<ScreenDefinition>("data/" + id); }
    // Runs the game until the change has ended.
    bool Go(const std::string& id, Core::Params params = {}) {
        // Gives the change up to 200 frames of 0.02 s, which is 4 s of game time. A change that
        // ends with an error counts as false, so the error is looked at before the result.
        Engine::Task<bool> change = screens->ChangeScreenAsync(Screen(id), std::move(params));
        for (int i = 0; i < 200 && !change.IsDone(); ++i) application.Frame(0.02);
        Run();
        EXPECT_TRUE(change.IsDone()) << id;
        return !change.Error() && change.Result();
    }
    // Empties the record as well, so the next comparison sees only what happened since this call.
    std::string TakeEvents() { return std::exchange(TestScreen::Events, ""); }
    static bool IsOpen(std::string_view scene) { return Engine::Scene::Find(scene); }

    ScreenManager* screens = nullptr;
    std::string log;

private:
    int _listener;
    std::string _definitions;
};

}  // namespace Orvo::View

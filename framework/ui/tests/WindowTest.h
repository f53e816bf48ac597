/*
 * Gives tests a running application and a window manager whose windows are described in JSON.
 * AddWindow writes the template and the definition of one window and remembers its name; Start
 * then writes the list of all definitions, creates the game and calls StartManager. After that,
 * Definition finds a window by its ID and Run advances the frames that loading and opening need. A
 * window added after Start is missing from the list that was written.
 */
#pragma once

#include <gtest/gtest.h>

#include "engine/Application.h"
#include "engine/content/Assets.h"
#include "engine/objects/Instantiate.h"
#include "engine/tests/ContentFolder.h"
#include "engine/types/Type.h"
#include "framework/core/game/DefaultGame.h"
#include "framework/ui/window/BaseWindowController.h"
#include "framework/ui/window/WindowManager.h"

namespace Orvo::View {

// Runs a window manager with windows that the test defines.
class WindowTest : public testing::Test {
protected:
    // The texts are pasted into JSON as they are. The list of components follows a comma and must
    // not be empty, and settings stands before another key, so it has to end with a comma.
    void AddWindow(const std::string& id, const std::string& components, const std::string& children = "", const std::string& settings = "") {
        content.Write("templates/" + id + ".json",
                      fmt::format(R"({{"name": "{}", "components": ["RectTransform", {}], "children": [{}]}})", id, components, children));
        content.Write("data/" + id + ".json", fmt::format(R"({{"$type": "WindowDefinition", "ID": "{0}", {1}
            "templateObjectReference": "templates/{0}"}})",
                                                          id, settings));
        _definitions += fmt::format(R"({}"data/{}")", _definitions.empty() ? "" : ", ", id);
    }
    void Start() {
        content.Write("GlobalData.json", fmt::format(R"({{"$type": "GlobalData", "registeredDataSheets": [
            {{"type": "Orvo.View.WindowDefinitionsProvider", "asset": "data/windows"}}{}]}})",
                                                     otherGlobalData));
        content.Write("data/windows.json", fmt::format(R"({{"$type": "WindowDefinitionsProvider", "definitions": [{}]}})", _definitions));
        content.Write("templates/windows.json", R"({"name": "Windows", "components": [{"$type": "WindowManager",
            "topUI": "#Windows/Top", "mainUI": "#Windows/Main", "bottomUI": "#Windows/Bottom"}],
            "children": [{"name": "Bottom", "components": ["RectTransform", "Canvas"]},
                         {"name": "Main", "components": ["RectTransform", {"$type": "Canvas", "sortingOrder": 1}]},
                         {"name": "Top", "components": ["RectTransform", {"$type": "Canvas", "sortingOrder": 2}]}]})");
        // Tests reuse paths such as data/windows, so whatever was loaded from them earlier must be
        // dropped before the game reads the new files.
        Engine::Assets::Forget();
        Engine::StageObject::Create("Game").AddComponent<Core::DefaultGame>();
        StartManager();
    }
    // Separate from Start, so that a test can create the manager again after a reboot without
    // writing the content anew.
    void StartManager() {
        windows = Engine::Instantiate(Engine::Assets::GetTemplate("templates/windows")).GetComponent<WindowManager>();
        windows->Load({});
        Run();
    }
    WindowDefinition& Definition(const std::string& id) { return *WindowManager::GetWindowDefinitionFromID(id); }
    void Run() {
        // This makes 0.08 seconds in all. Longer waits, such as for the blocking of early taps,
        // need their own call of Frame.
        for (int i = 0; i < 4; ++i) application.Frame(0.02);
    }

    // Declared before application and therefore destroyed after it, so the folder outlives
    // everything that reads from it.
    Engine::ContentFolder content;
    Engine::Application application;
    WindowManager* windows = nullptr;
    // Inserted behind the first data sheet, so it must be empty or begin with a comma, and it has
    // to be set before Start.
    std::string otherGlobalData;

private:
    std::string _definitions;
};

}  // namespace Orvo::View

#include <fmt/format.h>

#include <filesystem>
#include <nlohmann/json.hpp>
#include <set>

#include "app/Touchables.h"
#include "engine/Application.h"
#include "engine/Log.h"
#include "engine/content/Assets.h"
#include "engine/content/Content.h"
#include "engine/content/Paths.h"
#include "engine/input/Input.h"
#include "engine/objects/Scene.h"
#include "engine/ui/Button.h"
#include "engine/ui/ScreenDrawing.h"
#include "framework/economy/rewards/ARewardGenerator.h"
#include "framework/ui/widgets/buttons/ButtonWithToggleBehaviour.h"
#include "framework/ui/widgets/multiviews/MultiView.h"

namespace {

using namespace Engine;

// The IDs of all that a folder of the content holds.
std::vector<std::string> FilesIn(const std::string& folder) {
    std::vector<std::string> ids;
    for (const auto& file : std::filesystem::recursive_directory_iterator("content/" + folder)) {
        if (file.path().extension() != ".json") continue;
        ids.push_back(std::filesystem::relative(file.path(), "content").replace_extension().generic_string());
    }
    return ids;
}

// What designers wrote is understood to the last field, also what no other test meets.
TEST(Content, AllOfItLoads) {
    Paths::SetPersistentData(testing::TempDir() + "content-test");
    Content::SetRoot("content");
    std::string trouble;
    int listener = Log::AddListener([&](const LogEntry& entry) {
        if (entry.level >= LogLevel::Error) trouble += entry.text + "\n";
    });
    {
        Application application;
        Scene::Load(Content::FirstScene(), true);
        for (int frame = 0; frame < 120; ++frame) application.Frame(1.0 / 60);
        for (const char* folder : {"animations", "data", "templates"}) {
            for (const std::string& id : FilesIn(folder)) {
                Guarded(id, [&] { Assets::Get(id); });
                const auto* generator = AssetAs<Orvo::Rewards::ARewardGenerator>(Assets::FindLoaded(id));
                for (const std::string& mistake : generator ? generator->FindMistakes() : std::vector<std::string>()) trouble += id + ": " + mistake + "\n";
            }
        }
    }
    Paths::SetPersistentData({});
    Log::RemoveListener(listener);
    EXPECT_EQ(trouble, "");
}

// It works without the game around it.
TEST(Content, HasAShowroomForDesigners) {
    Content::SetRoot("content");
    std::string trouble;
    int listener = Log::AddListener([&](const LogEntry& entry) {
        if (entry.level > LogLevel::Info && entry.text.find("Application is quitting") == std::string::npos) trouble += entry.text + "\n";
    });
    {
        Application application;
        Scene::Load("Showroom", true);
        auto play = [&] {
            for (int frame = 0; frame < 30; ++frame) application.Frame(1.0 / 60);
            TakeScreenshot();
        };
        play();
        StageObject& pages = *Scene::Find("Showroom")->FindComponent<Orvo::CustomUI::ChangeMultiViewStateButton>()->GetObject().Parent();
        for (const auto& button : pages.Children()) {
            button->GetComponent<Button>()->Clicked.Dispatch();
            play();
            for (const auto& [object, place] : App::WhatCanBeTouched()) {
                if (object->GetComponent<Orvo::CustomUI::ButtonWithToggleBehaviour>()) Input::Tap(place);
                application.Frame(1.0 / 60);
            }
            play();
        }
    }
    Log::RemoveListener(listener);
    EXPECT_EQ(trouble, "");
}

// Whatever has a name may stand in a window.
TEST(Content, KnowsHowToWriteWhatItShows) {
    Content::SetRoot("content");
    Json attributes = Content::Read("data/level/attributes/all");
    for (const Json& attribute : attributes["definitions"]) {
        Json data = Content::Read(attribute.get<std::string>());
        EXPECT_EQ(data.contains("visual") && !data.contains("defaultFormatter"), false) << attribute;
    }
}

// What a device loses with its file of progress comes back from the cloud, all of it.
TEST(Content, KeepsAllProgressInTheCloudToo) {
    Content::SetRoot("content");
    Json cloud = Content::Read("data/cloud/config");
    // These are the device's: they outlive the save that a newer one replaces.
    std::set<std::string> kept = {cloud["metadataVariable"], "data/cloud/newGrants", "data/ads/earned"};
    for (const Json& variable : cloud["variablesToSyncWithServer"]) kept.insert(variable.get<std::string>());
    for (const std::string& id : FilesIn("data")) {
        Json data = Content::Read(id);
        if (!data.is_object() || data.value("dataContainerDefinition", Json()) != "data/saves/progress") continue;
        EXPECT_TRUE(kept.contains(id)) << id << " isn't in data/cloud/config";
    }
}

// A definition that its list lacks works until somebody looks for its ID: a save, a link, the panel of cheats.
TEST(Content, ListsAllDefinitions) {
    Content::SetRoot("content");
    std::map<std::string, std::string> listOfType, listOfDefinition;
    Json global = Content::Read("GlobalData");
    for (const Json& sheet : global["registeredDataSheets"]) {
        std::string list = sheet["asset"];
        if (list == "data/rewards/all") continue;  // most recipes are looked for by nobody
        Json data = Content::Read(list);
        for (const Json& id : data.value("definitions", Json::array())) {
            listOfDefinition[id] = list;
            listOfType[Content::Read(id.get<std::string>())["$type"]] = list;
        }
    }
    for (const std::string& id : FilesIn("data")) {
        Json data = Content::Read(id);
        auto list = listOfType.find(data.is_object() ? data.value("$type", "") : "");
        EXPECT_TRUE(list == listOfType.end() || listOfDefinition.contains(id)) << id << " is missing in " << list->second;
    }
}

}  // namespace

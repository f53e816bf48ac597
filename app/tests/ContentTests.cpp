#include <fmt/format.h>

#include <filesystem>

#include "engine/Application.h"
#include "engine/Log.h"
#include "engine/content/Assets.h"
#include "engine/content/Content.h"
#include "engine/content/Paths.h"
#include "engine/objects/Scene.h"

namespace {

using namespace Engine;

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
            for (const auto& file : std::filesystem::recursive_directory_iterator(std::filesystem::path("content") / folder)) {
                if (file.path().extension() != ".json") continue;
                std::string id = std::filesystem::relative(file.path(), "content").replace_extension().generic_string();
                Guarded(id, [&] { Assets::Get(id); });
            }
        }
    }
    Paths::SetPersistentData({});
    Log::RemoveListener(listener);
    EXPECT_EQ(trouble, "");
}

}  // namespace

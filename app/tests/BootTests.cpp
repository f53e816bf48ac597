#include "engine/Application.h"
#include "engine/Content.h"
#include "engine/Log.h"
#include "engine/Paths.h"
#include "engine/Scene.h"
#include "framework/core/AGame.h"

namespace {

using namespace Engine;

// The game as players get it, for two seconds.
TEST(Boot, OpensItsFirstScreenWithoutAWordOfTrouble) {
    std::string trouble;
    int listener = Log::AddListener([&](const LogEntry& entry) {
        if (entry.level > LogLevel::Info && entry.text.find("Application is quitting") == std::string::npos) trouble += entry.text + "\n";
    });
    Paths::SetPersistentData(testing::TempDir() + "boot-test");
    Content::SetRoot("content");
    {
        Application application;
        Scene::Load(Content::FirstScene(), true);
        for (int i = 0; i < 120; ++i) application.Frame(1.0 / 60);
        EXPECT_TRUE(Orvo::Core::AGame::IsLoaded());
        EXPECT_EQ(Scene::Find("Boot"), nullptr);
        EXPECT_NE(Scene::Find("Home"), nullptr);
        EXPECT_EQ(Application::ExitStatus, 0);
    }
    Paths::SetPersistentData({});
    Log::RemoveListener(listener);
    EXPECT_EQ(trouble, "");
}

}  // namespace

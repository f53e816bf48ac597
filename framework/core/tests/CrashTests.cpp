/*
 * Tests that a crash leaves a report with the version, the custom keys and a stack trace. Each
 * crash happens in the child process of a death test, so the report file is what carries the
 * result back to the test.
 */
#include <gmock/gmock.h>

#include <csignal>

#include "engine/Application.h"
#include "engine/content/DataReader.h"
#include "engine/content/Files.h"
#include "engine/content/Paths.h"
#include "engine/objects/StageObject.h"
#include "engine/tests/ContentFolder.h"
#include "framework/core/game/CrashReporting.h"
#include "framework/core/game/DefaultGame.h"

namespace Orvo {
namespace {

TEST(Crash, WritesAReport) {
    Engine::Paths::SetPersistentData(testing::TempDir() + "crash-tests");
    std::filesystem::remove(CrashReporting::FilePath());
    Engine::ContentFolder content;
    content.Write("version.json", R"({"$type": "GameVersion", "version": {"major": 2, "minor": 5}})");
    auto crash = [](int signal) {
        Engine::Application application;
        Engine::StageObject& game = Engine::StageObject::Create("Game");
        Engine::DataReader("game").Read({{"gameVersion", "version"}}, game.AddComponent<Core::DefaultGame>());
        game.AddComponent<CrashReporting>();
        // Sets the same key twice, as only the last value, season, may appear in the report.
        for (const char* window : {"shop", "season"}) UniversalCrashAnalytics::SetCustomKey("Window", window);
        // The short value that follows must replace all 10000 characters, with nothing of them
        // left behind it.
        UniversalCrashAnalytics::SetCustomKey("Long", std::string(10000, 'x'));
        UniversalCrashAnalytics::SetCustomKey("Long", "no more");
        raise(signal);
    };
    for (int signal : {SIGSEGV, SIGABRT}) {
        EXPECT_DEATH(crash(signal), "");
        std::optional<std::string> report = Engine::ReadFile(CrashReporting::FilePath());
        ASSERT_TRUE(report);
        EXPECT_THAT(*report, testing::ContainsRegex("^Version: 2.5.0\nBuild: [0-9a-f]{16,}\n"));
        EXPECT_THAT(*report, testing::HasSubstr("Long: no more\nStarted: "));
        EXPECT_THAT(*report, testing::HasSubstr("Window: season\n"));
        // Version, Build, Long, Started and Window account for five lines, so more than five line
        // breaks mean that something follows them.
        EXPECT_GT(std::ranges::count(*report, '\n'), 5) << "The report must contain a stack trace";
        // Without this, the report of the first signal could make the test of the second one pass.
        std::filesystem::remove(CrashReporting::FilePath());
    }
    Engine::Paths::SetPersistentData({});
}

}  // namespace
}  // namespace Orvo

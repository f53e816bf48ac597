/*
 * Sends memory trim messages to the handler as strings and checks which ones free pooled windows,
 * disable preloading or are reported. A fake clock makes the limit on reports testable without
 * waiting. The steps build on each other, because the handler remembers its last report and the
 * number suppressed since.
 */
#include <gmock/gmock.h>

#include "engine/Application.h"
#include "engine/Time.h"
#include "engine/objects/StageObject.h"
#include "framework/core/game/DefaultGame.h"
#include "framework/core/platform/DefaultMemoryTrimHandler.h"
#include "framework/core/platform/MemoryTrimHookProcessor.h"

namespace Orvo::Utils {
namespace {

using testing::ElementsAre;

class Services : public Engine::Tracked, public Core::IService, public IPreloadedWindows, public IMemoryTrimReporter {
public:
    int ReleaseAllPooledWindows() override {
        ++released;
        // The exception must not escape OnTrimMemory, or the test would fail at level 80.
        throw std::runtime_error("The rest is released all the same");
    }
    void ReportMemoryTrim(int level, int suppressedCount) override { reports.emplace_back(level, suppressedCount); }

    int released = 0;
    std::vector<std::pair<int, int>> reports;
};

TEST(MemoryTrim, FreesMemoryByLevelAndLimitsReports) {
    Engine::Application application;
    double now = 100;
    // The clock refers to the local variable now, so the system clocks must be restored before the
    // test returns.
    Engine::Time::SetRealClock([&] { return now; });
    Services services;
    Engine::StageObject::Create("game").AddComponent<Core::DefaultGame>();
    Core::AGame::RegisterService(&services);
    Engine::StageObject::Create("handler").AddComponent<DefaultMemoryTrimHandler>();

    // Text that is not a number is ignored and not reported. Level 60 is reported but releases
    // nothing.
    MemoryTrimCallbackReceiver::OnTrimMemory("abc");
    MemoryTrimCallbackReceiver::OnTrimMemory("");
    MemoryTrimCallbackReceiver::OnTrimMemory("60");
    EXPECT_EQ(services.released, 0);
    EXPECT_FALSE(DefaultMemoryTrimHandler::IsPreloadDisabledForSession());
    now += 10;
    // Spaces around the number are accepted. Coming 10 seconds after the first report, this one is
    // only counted as suppressed.
    MemoryTrimCallbackReceiver::OnTrimMemory(" 80 ");
    EXPECT_EQ(services.released, 1);
    EXPECT_TRUE(DefaultMemoryTrimHandler::IsPreloadDisabledForSession());
    now += 35;
    MemoryTrimCallbackReceiver::OnTrimMemory("15");
    // At 145 seconds, 45 after the last report, level 15 is reported together with the one
    // suppressed message.
    EXPECT_THAT(services.reports, ElementsAre(std::pair(60, 0), std::pair(15, 1)));
    Engine::Time::UseSystemClocks();
}

}  // namespace
}  // namespace Orvo::Utils

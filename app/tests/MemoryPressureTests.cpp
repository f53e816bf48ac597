/*
 * Checks that the game asks for memory when the pressure the kernel reports in a file rises to a
 * higher level.
 */
#include "app/MemoryPressure.h"

#include <gmock/gmock.h>

#include "engine/content/Files.h"
#include "framework/core/platform/MemoryTrimHookProcessor.h"

namespace App {
namespace {

namespace Trim = Orvo::Utils::MemoryTrimHookProcessor;

TEST(MemoryPressure, AsksForMemoryWheneverTheLevelRises) {
    std::vector<int> received;
    Engine::Action<int> listener = [&](int level) { received.push_back(level); };
    Trim::OnTrimMemoryReceived().AddListener(listener);

    std::filesystem::path file = testing::TempDir() + "pressure";
    MemoryPressure pressure(file);
    double now = 0;
    pressure.Check(now);  // older kernels have no such file
    // Both limits are 10. Traced: 9.99 is below; 10 sends Background; full 9.99 changes nothing;
    // full 10 sends Complete; the two falls send nothing; 20 sends Background again.
    for (auto [some, full] : {std::pair(9.99, 0.), {10., 0.}, {50., 9.99}, {50., 10.}, {50., 0.}, {0., 0.}, {20., 0.}}) {
        Engine::WriteFile(
            file,
            fmt::format("some avg10={:.2f} avg60=90.00 avg300=90.00 total=9\nfull avg10={:.2f} avg60=90.00 avg300=90.00 total=9\n", some, full));
        pressure.Check(now + 1.9);  // too early to read the file again
        pressure.Check(now += 2);
    }
    Trim::OnTrimMemoryReceived().RemoveListener(listener);
    EXPECT_THAT(received, testing::ElementsAre(Trim::Background, Trim::Complete, Trim::Background));
}

}  // namespace
}  // namespace App

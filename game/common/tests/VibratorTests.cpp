/*
 * Checks which patterns and strengths reach the platform and how a pattern is parsed from text.
 * Phone is the current platform while it lives and keeps the last call as "pattern|strengths".
 */
#include "game/common/Vibrator.h"

#include <gmock/gmock.h>

#include "framework/core/platform/DesktopPlatform.h"

namespace Entities::Global {
namespace {

struct Phone : Orvo::Utils::DesktopPlatform {
    Phone() { SetCurrent(this); }
    ~Phone() override { SetCurrent(nullptr); }
    void Vibrate(std::span<const int> pattern, std::span<const int> strengths) override {
        felt = fmt::format("{}|{}", fmt::join(pattern, " "), fmt::join(strengths, " "));
    }
    std::string felt;
};

TEST(Vibrations, SendTheirPatternToTheDevice) {
    Phone phone;
    Vibrator::VibrateNope();
    EXPECT_EQ(phone.felt, "") << "Without a running game, nothing vibrates";
    Vibrator::Vibrate(VibrationLength::Short, VibrationIntensity::Default, true);
    EXPECT_EQ(phone.felt, "0 100|");
    Vibrator::Vibrate({10, 20}, {0, 300}, true);
    // Strengths are brought into the range from 1 to 255.
    EXPECT_EQ(phone.felt, "10 20|1 255");
    Vibrator::Vibrate({10, 20}, {80}, true);
    // One strength for two steps doesn't match, so the pattern goes out without strengths.
    EXPECT_EQ(phone.felt, "10 20|");
    // Negative or unreadable entries become 0 and keep their place, so later entries don't shift.
    EXPECT_THAT(Vibrator::ParsePattern(" 10, x,-5 ,7"), testing::ElementsAre(10, 0, 0, 7));
    EXPECT_THAT(Vibrator::ParsePattern(""), testing::IsEmpty());
}

}  // namespace
}  // namespace Entities::Global

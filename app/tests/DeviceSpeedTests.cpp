/*
 * Feeds invented frame durations to a new DeviceSpeed and checks the quality level that results,
 * so minutes of play pass without waiting for real time.
 */
#include "app/DeviceSpeed.h"

#include <gtest/gtest.h>

#include "engine/Application.h"
#include "engine/content/Preferences.h"
#include "framework/core/platform/FrameRateSetter.h"

namespace App {
namespace {

using Engine::Application;
namespace Preferences = Engine::Preferences;

// Returns the quality after the game has shown frames of this duration. Before, it was quick for `quick` seconds.
int QualityAfter(double seconds, double frame, double quick = 0) {
    Application::QualityLevel = 1;
    DeviceSpeed speed;
    for (double played = 0; played < quick; played += 1.0 / 60) speed.Measure(1.0 / 60);
    for (double played = 0; played < seconds; played += frame) speed.Measure(frame);
    // Returns the level reached and puts back 1, because the level is global and outlives this
    // call.
    return std::exchange(Application::QualityLevel, 1);
}

TEST(DeviceSpeed, LowersTheQualityOnASlowDeviceUnlessThePlayerChoseIt) {
    Preferences::DeleteAll();
    EXPECT_EQ(QualityAfter(20, 1.0 / 30), 1);
    EXPECT_EQ(QualityAfter(2, 0.2), 1) << "The game still loads";
    EXPECT_EQ(QualityAfter(20, 0.1), 0);
    EXPECT_EQ(QualityAfter(20, 0.1, 300), 0) << "Only battles are slow";
    // With a stored choice, the same slow frames that lowered the level to 0 above must leave it
    // at 1.
    Preferences::SetInt(Orvo::Utils::GraphicsQualitySettingsController::CURRENT_QUALITY_ID, 1);
    EXPECT_EQ(QualityAfter(20, 0.1), 1);
    Preferences::DeleteAll();
}

}  // namespace
}  // namespace App

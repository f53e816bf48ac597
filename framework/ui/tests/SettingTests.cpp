/*
 * Wires a frame rate button to a toggle display by hand and checks that clicks switch between 60
 * and 30 only after OnShowView has been called.
 */
#include <gtest/gtest.h>

#include "engine/Application.h"
#include "engine/ui/Button.h"
#include "framework/core/platform/FrameRateSetter.h"
#include "framework/ui/settings/SettingToggleButtons.h"

namespace Orvo::Utils {
namespace {

// Draws nothing, since the test reads only State().
class Display : public StateControls::AToggleableBehaviour {
    void UpdateState(bool) override {}
};

TEST(SettingToggleButtons, SwitchTheFrameRateWhileShown) {
    Engine::Application application;
    Engine::StageObject& object = Engine::StageObject::Create("object");
    auto& toggle = object.AddComponent<FrameRateToggleButton>();
    auto& display = object.AddComponent<Display>();
    auto& button = object.AddComponent<Engine::Button>();
    toggle.Button = &button;
    toggle.Toggle = &display;
    FrameRateSetter::SetTargetFps(60);
    button.Click();
    EXPECT_EQ(FrameRateSetter::GetTargetFps(), 60) << "Not shown yet";
    toggle.OnShowView(nullptr);
    EXPECT_TRUE(display.State());
    button.Click();
    EXPECT_EQ(FrameRateSetter::GetTargetFps(), 30);
    EXPECT_FALSE(display.State());
    // 45 is neither of the two rates. A click from there goes to 60, as it would from 30.
    FrameRateSetter::SetTargetFps(45);
    button.Click();
    EXPECT_EQ(FrameRateSetter::GetTargetFps(), 60);
}

}  // namespace
}  // namespace Orvo::Utils

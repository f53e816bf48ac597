/*
 * Checks small developer tools one by one: a frame rate counter, a colour scale, icon names and
 * messages to a build server. Each test calls its tool directly and compares exact results,
 * including those for odd input. Just the frame rate test needs an application, since its counter
 * is fed by frames.
 */
#include <gtest/gtest.h>

#include "devtools/FPSCounter.h"
#include "devtools/TeamCityServiceMessages.h"
#include "devtools/cheats/EditorIcons.h"
#include "engine/Application.h"
#include "engine/Time.h"
#include "engine/objects/StageObject.h"
#include "framework/core/presentation/PropviewColors.h"

namespace Orvo {
namespace {

using External::FPSCounter;
namespace PropviewColors = External::PropviewColors;

TEST(FrameRate, IsMeasuredOverTheLastFrames) {
    Engine::Application application;
    // The counter must measure real time: at half speed, the results below would otherwise differ.
    Engine::Time::SetScale(0.5);
    auto& counter = Engine::StageObject::Create("Counter").AddComponent<FPSCounter>();
    auto play = [&](int frames, double seconds) {
        for (; frames > 0; --frames) application.Frame(seconds);
        return std::tuple(counter.AverageFPS(), counter.HighestFPS(), counter.LowestFPS());
    };
    // The average covers 60 frames, and those not yet played count as 0: 30 frames at 30 give 900
    // / 60 = 15 and a lowest rate of 0. Rates are cut to whole numbers, so 30.01 keeps a rounding
    // error from turning 30 into 29.
    EXPECT_EQ(play(30, 1 / 30.01), std::tuple(15, 30, 0));
    EXPECT_EQ(play(30, 1 / 30.01), std::tuple(30, 30, 30));
    // The rate is limited to the largest int. The average is (59 * 30 + 2147483647) / 60 =
    // 35791423, whose sum no longer fits into 32 bits.
    EXPECT_EQ(play(1, 1e-300), std::tuple(35791423, 2147483647, 30)) << "An extremely short frame";
    // The scale is static, so it must be restored for other tests.
    Engine::Time::SetScale(1);
}

// The hue is index / count of the colour circle: 2 of 4 is cyan, opposite to red, and 1 of 3 is
// green. An index outside the range, or a count of 0, gives Red.
TEST(Colors, RainbowColorsAreEvenlySpaced) {
    auto near = [](const Engine::Color& a, const Engine::Color& b) {
        return std::abs(a.r - b.r) + std::abs(a.g - b.g) + std::abs(a.b - b.b) < 1e-5f && a.a == b.a;
    };
    EXPECT_TRUE(near(PropviewColors::GetRainbowColor(0, 4), {1, 0.05f, 0.05f}));
    EXPECT_TRUE(near(PropviewColors::GetRainbowColor(2, 4), {0.05f, 1, 1}));
    EXPECT_TRUE(near(PropviewColors::GetRainbowColor(1, 3), {0.05f, 1, 0.05f}));
    for (auto [index, count] : {std::pair(4, 4), {-1, 4}, {0, 0}}) EXPECT_EQ(PropviewColors::GetRainbowColor(index, count), PropviewColors::Red);
}

TEST(Icons, NamePrefixSelectsTheBundle) {
    using External::EditorIconsBundle;
    using External::ScriptIconAttribute;
    // Each case has the given name, the expected bundle and the name that remains. Without a known
    // prefix there is no bundle and the name stays whole.
    std::tuple<const char*, std::optional<EditorIconsBundle>, const char*> cases[] = {
        {"fa_Bell", EditorIconsBundle::FontAwesome, "Bell"}, {"cn_Tower", EditorIconsBundle::Custom, "Tower"}, {"Tower", std::nullopt, "Tower"}};
    for (auto [name, bundle, iconName] : cases) {
        ScriptIconAttribute icon(name);
        EXPECT_EQ(icon.Bundle, bundle) << name;
        EXPECT_EQ(icon.IconName, iconName) << name;
    }
    EXPECT_EQ(External::EditorIconsUtils::GetPrefix(EditorIconsBundle::Propview), "pv_");
}

// The character | escapes itself, brackets and quotes, and a line break becomes |n. Each message
// ends its line.
TEST(BuildServer, ReceivesEscapedServiceMessages) {
    namespace Messages = BuildHelper::TeamCityServiceMessages;
    testing::internal::CaptureStdout();
    Messages::MessageLog("a|b[c]'d\ne", Messages::ServiceMessageLogType::Failure);
    Messages::MessageException(std::runtime_error("broken"), "here");
    Messages::BeginMessageProgress("half");
    Messages::BeginMessageBlock("tests");
    // An empty description is written, while an omitted one leaves out the attribute.
    Messages::BeginMessageBlock("tests", "");
    Messages::MessageBuildStop("", true);
    // The type of the parameter shows up as the prefix "env." of its name.
    Messages::MessageSetParameter("build.counter", "7", Messages::ParameterType::EnvironmentVariable);
    EXPECT_EQ(testing::internal::GetCapturedStdout(), R"(##teamcity[message text='a||b|[c|]|'d|ne' status='FAILURE']
##teamcity[message text='broken' errorDetails='here' status='ERROR']
##teamcity[progressStart 'half']
##teamcity[blockOpened name='tests']
##teamcity[blockOpened name='tests' description='']
##teamcity[buildStop comment='' readdToQueue='true']
##teamcity[setParameter name='env.build.counter' value='7']
)");
}

}  // namespace
}  // namespace Orvo

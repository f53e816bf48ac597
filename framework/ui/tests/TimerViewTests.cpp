/*
 * Checks the text that timer views show while timers run, pause and expire, and a controller that
 * starts a timer from a preset. Views are created from JSON on top of the timer fixture. Time is
 * moved on by the fixture, after which some frames give the view a chance to refresh its text.
 */
#include "engine/objects/Instantiate.h"
#include "engine/ui/Text.h"
#include "framework/scheduling/tests/TimerFixture.h"
#include "framework/ui/widgets/timers/TimerViews.h"

namespace Orvo::Timer {
namespace {

using namespace std::chrono_literals;

class TimerViewTest : public TimerFixture {
protected:
    // Creates either kind of view from the same JSON, where only the type name differs. The text,
    // the controller and the view share one object, and the preset writes "Ready!" when the timer
    // has expired.
    template <class View>
    View& Make() {
        std::string name = std::is_same_v<View, TimerView> ? "TimerView" : "SimpleTimerView";
        Engine::WriteFile(folder / "content/view.json", fmt::format(R"({{"name": "View", "components": [
            "RectTransform", "Text", "BaseTimerController", {{"$type": "{}", "timeText": "#View", "updateFrequency": 0.5,
            "expiredStatePreset": {{"objectPresets": [{{"target": "#View:Text", "valuePresets": [{{"$type": "GlyphtextTextTextPreset", "value": "Ready!"}}]}}]}}}}]}})",
                                                                    name));
        // Without this, a view.json loaded earlier could be used in place of the one just written.
        Engine::Assets::Forget();
        auto& object = Engine::Instantiate(Engine::Assets::GetTemplate("view"));
        text = object.GetComponent<Engine::Text>();
        auto& view = *object.GetComponent<View>();
        // The view is not opened through a window here, so the test tells it that it is shown.
        view.OnShowView(nullptr);
        return view;
    }
    std::string ShownAfter(Engine::Time::WallTime::duration time) {
        Pass(time);
        Frames(6);
        return text->GetText();
    }
    Engine::Text* text = nullptr;
};

TEST_F(TimerViewTest, ShowsTheTimerWithItsID) {
    auto& view = Make<SimpleTimerView>();
    view.SetTimerID("t");
    EXPECT_EQ(text->GetText(), "0s");
    timers->CreateTimer("t", 2h);
    // No frame has passed since the timer was created, so the view must react to the new timer
    // itself.
    EXPECT_EQ(text->GetText(), "2h00m");
    EXPECT_EQ(ShownAfter(10min), "1h50m");
    view.GetObject().SetActive(false);
    // An inactive view keeps its old text while the timer runs on. After 20 of 120 minutes, 1h40m
    // appears as soon as the object is active again.
    EXPECT_EQ(ShownAfter(10min), "1h50m");
    view.GetObject().SetActive(true);
    EXPECT_EQ(text->GetText(), "1h40m");
    timers->PauseRunningTimer("t");
    // The timer is paused, so these ten minutes do not count.
    EXPECT_EQ(ShownAfter(10min), "1h40m");
    view.SetTimerID("");
    EXPECT_EQ(ShownAfter(10min), "1h40m");
    view.SetTimerID("t");
    timers->ExpireActiveTimer("t", true, true);
    EXPECT_EQ(text->GetText(), "Ready!");
}

TEST_F(TimerViewTest, PresetControllerStartsTheTimerOfItsPreset) {
    Engine::WriteFile(folder / "content/tea.json", R"({"$type": "TimerPreset", "timerID": "tea", "duration": 90})");
    Engine::WriteFile(folder / "content/pot.json", R"({"name": "Pot", "components": [{"$type": "PresetTimerController", "timerPreset": "tea"}]})");
    Engine::Assets::Forget();
    auto& controller = *Engine::Instantiate(Engine::Assets::GetTemplate("pot")).GetComponent<PresetTimerController>();
    EXPECT_TRUE(controller.StartTimerFromPreset());
    EXPECT_TRUE(controller.IsRunning());
    // No time has passed since the start, so the full 90 seconds of the preset remain.
    EXPECT_EQ(controller.GetRemainingTime(), 90);
}

TEST_F(TimerViewTest, ShowsTheTimerOfAController) {
    timers->CreateTimer("t", 2h);
    auto& view = Make<TimerView>();
    auto& controller = *view.GetComponent<BaseTimerController>();
    int updates = 0;
    view.TimeUpdateEvent.AddListener([&](BaseTimerController&) { ++updates; });
    // The controller has no timer yet when the view receives it, so the view must also follow an
    // ID that is set later.
    view.SetBaseTimerController(&controller);
    controller.SetTimerID("t");
    EXPECT_EQ(ShownAfter(10min), "1h50m");
    EXPECT_EQ(updates, 2);
    view.SetBaseTimerController(nullptr);
    // Without a controller the view falls back to zero, although the timer still has time left.
    EXPECT_EQ(ShownAfter(10min), "0s");
}

}  // namespace
}  // namespace Orvo::Timer

/*
 * Counts down the time for a choice in a task that advances once per frame, and calls back at the
 * end. Start replaces an earlier run, and the task holds references to the countdown and its
 * window so that it can end when either is gone. Time passes in real seconds, independent of the
 * time scale.
 */
#include "game/level/view/skills/ChoiceCountdown.h"

#include "engine/Time.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "engine/ui/Slider.h"
#include "framework/core/localization/TimeFormatter.h"
#include "framework/ui/window/BaseWindowController.h"
#include "services/ads/WatchVideo.h"

namespace Entities::Level {

void ChoiceCountdown::Reset(float seconds) { Show(seconds, 1); }

void ChoiceCountdown::Start(ChoiceDeadline deadline, float seconds, Orvo::View::BaseWindowController& window,
                            const Engine::Action<ChoiceDeadline>& onExpired) {
    // Ends the previous run first, so that two countdowns don't compete. With
    // ChoiceDeadline::None, this is all that Start does.
    Cancel();
    if (deadline != ChoiceDeadline::None) Run(this, deadline, seconds, &window, onExpired, _run.get_token());
}

Engine::Task<> ChoiceCountdown::Run(Engine::Ref<ChoiceCountdown> self, ChoiceDeadline deadline, float seconds,
                                    Engine::Ref<Orvo::View::BaseWindowController> window, Engine::Action<ChoiceDeadline> onExpired, std::stop_token) {
    // If seconds is 0 or less, the loop is skipped, so the division below never has a zero
    // divisor, and onExpired follows directly.
    for (float remaining = seconds; remaining > 0;) {
        if (!self->_isPaused && window->HasFocus() && !Orvo::Adverts::IsVideoRunning()) {
            remaining = std::max(0.f, remaining - static_cast<float>(Engine::Time::UnscaledDelta()));
            // Rounds up, so that 0 appears just when the time is over: with 7.3 of 10 seconds
            // left, the text shows 8 seconds and the bar stands at 0.73.
            if (deadline != ChoiceDeadline::Leave) self->Show(std::ceil(remaining), remaining / seconds);
        }
        co_await Engine::NextFrame();
        // Either object may have been destroyed during the wait. In that case, onExpired isn't
        // called.
        if (!self || !window) co_return;
    }
    onExpired(deadline);
}

void ChoiceCountdown::Show(float seconds, float fraction) {
    auto time = Orvo::ToTimeSpan(std::chrono::duration<double>(seconds));
    int wholeSeconds = static_cast<int>(seconds);
    std::string text = _timeFormatter ? _timeFormatter->Format(time)
                                      : fmt::format("{:02}:{:02}:{:02}", wholeSeconds / 3600, wholeSeconds / 60 % 60, wholeSeconds % 60);
    for (const TextRef& label : _texts) SetText(label, text);
    if (_slider) _slider->SetNormalizedValue(fraction);
}

void ChoiceCountdown::Describe(Engine::TypeBuilder<ChoiceCountdown>& type) {
    type.Fields<&ChoiceCountdown::_texts, &ChoiceCountdown::_timeFormatter, &ChoiceCountdown::_slider>();
}

}  // namespace Entities::Level

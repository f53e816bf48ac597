#pragma once

#include <stop_token>

#include "engine/tasks/Task.h"
#include "framework/ui/Fwd.h"
#include "game/level/view/ui/OptionalWidgets.h"

namespace Entities::Level {

// Defines what happens when the time for a choice has run out.
enum class ChoiceDeadline {
    None,
    Unlock,  // if the choice is still locked, it is removed
    Choose,  // the game chooses a card automatically
    Leave    // the window closes automatically, because no free card is left
};

// Shows the time left for a choice as a number and a bar. Pauses on SetPaused, during a video ad, and while another window has the focus.
class ChoiceCountdown : public Engine::Tracked {
public:
    static void Describe(Engine::TypeBuilder<ChoiceCountdown>& type);

    // Shows the full time without starting the countdown.
    void Reset(float seconds);
    // Calls onExpired when the time has run out. Cancel or another Start prevents the call. The countdown of ChoiceDeadline::Leave isn't shown.
    void Start(ChoiceDeadline deadline, float seconds, Orvo::View::BaseWindowController& window, const Engine::Action<ChoiceDeadline>& onExpired);
    void Cancel() { std::exchange(_run, {}).request_stop(); }
    void SetPaused(bool isPaused) { _isPaused = isPaused; }

private:
    static Engine::Task<> Run(Engine::Ref<ChoiceCountdown> self, ChoiceDeadline deadline, float seconds,
                              Engine::Ref<Orvo::View::BaseWindowController> window, Engine::Action<ChoiceDeadline> onExpired, std::stop_token token);
    void Show(float seconds, float fraction);

    std::vector<TextRef> _texts;
    Engine::Ref<Orvo::Localization::ATimeFormatter> _timeFormatter;
    Engine::Ref<Engine::Slider> _slider;
    std::stop_source _run;
    bool _isPaused = false;
};

}  // namespace Entities::Level

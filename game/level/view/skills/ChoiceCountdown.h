#pragma once

#include <stop_token>

#include "engine/tasks/Task.h"
#include "game/level/view/ui/OptionalWidgets.h"

namespace Engine {
class Slider;
}
namespace Orvo::Localization {
class ATimeFormatter;
}
namespace Orvo::View {
class BaseWindowController;
}

namespace Entities::Level {

// What happens when the time to choose is over.
enum class ChoiceDeadline {
    None,
    Unlock,  // a locked choice is gone
    Choose,  // the game chooses by itself
    Leave    // all is taken, and the game goes on by itself
};

// The time that is left to choose, as a number and a bar. It stands still while it is paused, under a film, and while another window covers its own.
class ChoiceCountdown : public Engine::Tracked {
public:
    static void Describe(Engine::TypeBuilder<ChoiceCountdown>& type);

    // Shows the whole time, and counts nothing yet.
    void Reset(float seconds);
    // Calls over(deadline) when it has run out, unless it was cancelled or started again before. Nobody sees how long it is until he leaves.
    void Start(ChoiceDeadline deadline, float seconds, Orvo::View::BaseWindowController& window, const Engine::Action<ChoiceDeadline>& over);
    void Cancel() { std::exchange(_run, {}).request_stop(); }
    void SetPaused(bool isPaused) { _isPaused = isPaused; }

private:
    static Engine::Task<> Run(Engine::Ref<ChoiceCountdown> self, ChoiceDeadline deadline, float seconds, Engine::Ref<Orvo::View::BaseWindowController> window,
                              Engine::Action<ChoiceDeadline> over, std::stop_token token);
    void Show(float seconds, float part);

    std::vector<TextRef> _texts;
    Engine::Ref<Orvo::Localization::ATimeFormatter> _timeFormatter;
    Engine::Ref<Engine::Slider> _slider;
    std::stop_source _run;
    bool _isPaused = false;
};

}  // namespace Entities::Level

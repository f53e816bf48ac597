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

// The time that is left to choose, as a number and a bar. It stands still while it is paused, and while another window covers its own.
class ChoiceCountdown : public Engine::Tracked {
public:
    static void Describe(Engine::TypeBuilder<ChoiceCountdown>& type);

    // Shows the whole time, and counts nothing yet.
    void Reset(float seconds);
    // Calls over() when it has run out, unless it was cancelled or started again before.
    void Start(float seconds, Orvo::View::BaseWindowController& window, const Engine::Action<>& over);
    // Calls over() after these seconds, whatever covers the window; nothing is shown.
    void StartQuietly(float seconds, const Engine::Action<>& over);
    void Cancel() { std::exchange(_run, {}).request_stop(); }
    void SetPaused(bool isPaused) { _isPaused = isPaused; }

private:
    static Engine::Task<> Run(Engine::Ref<ChoiceCountdown> self, float seconds, Engine::Ref<Orvo::View::BaseWindowController> window,
                              Engine::Action<> over, std::stop_token token);
    static Engine::Task<> Wait(float seconds, Engine::Action<> over, std::stop_token token);
    void Show(float seconds, float part);

    std::vector<TextRef> _texts;
    Engine::Ref<Orvo::Localization::ATimeFormatter> _timeFormatter;
    Engine::Ref<Engine::Slider> _slider;
    std::stop_source _run;
    bool _isPaused = false;
};

}  // namespace Entities::Level

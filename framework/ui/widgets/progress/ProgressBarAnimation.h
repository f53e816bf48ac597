#pragma once

#include <memory>

#include "engine/objects/Ref.h"
#include "engine/tween/Ease.h"
#include "framework/scheduling/Fwd.h"

namespace Engine {
template <class T>
class ValueTween;
}

namespace Orvo::CustomUI {

class AProgressController;

// Animates the displayed value of a progress bar to its stored value, after a delay. The animation is played by the global sequencer.
class ProgressBarAnimation {
public:
    static void Describe(Engine::TypeBuilder<ProgressBarAnimation>& type);
    explicit ProgressBarAnimation(float delay = 0) : Delay(delay) {}
    ProgressBarAnimation(const ProgressBarAnimation&) = delete;
    ~ProgressBarAnimation() { Stop(); }

    float Duration = 1;
    float Delay;
    Engine::Ease Ease = Engine::Ease::OutQuad;

    // Starts the animation from the currently displayed value of bar. Returns false if there is no sequencer; then the displayed value doesn't
    // change.
    bool Start(AProgressController& bar);
    void Stop();
    bool IsRunning() const { return static_cast<bool>(_tween); }
    void ChangeEnd(float progress);  // sets a new end value; only call it while the animation is running

private:
    std::shared_ptr<SequenceActions::FluentSequenceAction> _action;
    Engine::Ref<Engine::ValueTween<float>> _tween;
};

}  // namespace Orvo::CustomUI

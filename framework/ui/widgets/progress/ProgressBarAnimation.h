#pragma once

#include <memory>

#include "engine/objects/Ref.h"
#include "engine/tween/Ease.h"
#include "engine/types/TypeFwd.h"

namespace Engine {
template <class T>
class ValueTween;
}

namespace Orvo::SequenceActions {
class FluentSequenceAction;
}

namespace Orvo::CustomUI {

class AProgressController;

// How the value that a bar shows follows its progress: after a delay, in a tween that the game's own sequencer plays.
class ProgressBarAnimation {
public:
    static void Describe(Engine::TypeBuilder<ProgressBarAnimation>& type);
    explicit ProgressBarAnimation(float delay = 0) : Delay(delay) {}
    ProgressBarAnimation(const ProgressBarAnimation&) = delete;
    ~ProgressBarAnimation() { Stop(); }

    float Duration = 1;
    float Delay;
    Engine::Ease Ease = Engine::Ease::OutQuad;

    // Anew from where the value stands, whatever moved it before. False while there is no sequencer: then it stays there.
    bool Start(AProgressController& bar);
    void Stop();
    bool IsRunning() const { return static_cast<bool>(_tween); }
    void ChangeEnd(float progress);  // while it runs

private:
    std::shared_ptr<SequenceActions::FluentSequenceAction> _action;
    Engine::Ref<Engine::ValueTween<float>> _tween;
};

}  // namespace Orvo::CustomUI

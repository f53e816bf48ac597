#pragma once

#include "engine/callbacks/Signal.h"
#include "engine/math/Color.h"
#include "framework/core/presentation/tweens/ATweenAnimationPlayer.h"
#include "framework/scheduling/Fwd.h"

namespace Orvo::CustomUI::InGameNotifications {

class InGameNotificationView;

// A toast on the screen with its animation.
class AInGameNotificationController : public Engine::Component {
public:
    virtual InGameNotificationView& View() const = 0;
    // Plays the whole animation in the sequencer. Overrides must store the animation in SequenceAction.
    virtual void StartAnimation(SequenceActions::Sequencer& sequencer, const std::string& sound) = 0;
    Engine::Signal<AInGameNotificationController&> OnComplete;

protected:
    void OnDestroy() override;
    // Must be called when SequenceAction completes.
    void OnSequenceComplete(SequenceActions::ASequenceAction& action);

    std::shared_ptr<SequenceActions::FluentSequenceAction> SequenceAction;
};

// A toast with an animation that designers define.
class InGameNotificationController : public AInGameNotificationController {
public:
    static void Describe(Engine::TypeBuilder<InGameNotificationController>& type);
    InGameNotificationView& View() const override;
    void StartAnimation(SequenceActions::Sequencer& sequencer, const std::string& sound) override;

private:
    Engine::Ref<InGameNotificationView> _view;
    Tweening::TweenAnimationField _animation;
    Engine::Ref<Engine::Graphic> _flash;  // covers the toast for a moment when it appears
    std::optional<Engine::Color> _flashColor;
};

}  // namespace Orvo::CustomUI::InGameNotifications

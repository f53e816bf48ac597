/*
 * Plays the animation of one toast in a sequencer and reports when it has ended. StartAnimation
 * wraps the animation in a sequence action, and the completion of that action is passed on through
 * OnComplete, after which the same toast can be started again. The flash runs beside the action,
 * so the end of the toast doesn't wait for it.
 */
#include "framework/ui/widgets/toasts/AInGameNotificationController.h"

#include "engine/tween/Animate.h"
#include "engine/types/Type.h"
#include "engine/ui/Graphic.h"
#include "framework/core/sound/ISoundManager.h"
#include "framework/scheduling/sequencer/SequenceActions.h"
#include "framework/scheduling/sequencer/Sequencer.h"
#include "framework/ui/widgets/toasts/InGameNotificationView.h"

namespace Orvo::CustomUI::InGameNotifications {

using SequenceActions::ASequenceAction;
using SequenceActions::FluentSequenceAction;

void AInGameNotificationController::OnSequenceComplete(ASequenceAction& action) {
    // Has to happen before the dispatch: a listener may restart this toast at once, which replaces
    // SequenceAction and can release the action that is referenced here.
    action.OnComplete.Remove(ASequenceAction::Callback(this, &AInGameNotificationController::OnSequenceComplete));
    OnComplete.Dispatch(*this);
}

void AInGameNotificationController::OnDestroy() {
    // An action that is still running would otherwise go on with a callback into a destroyed
    // object.
    if (SequenceAction && SequenceAction->IsActive()) SequenceAction->Kill(false);
    OnComplete.RemoveAllListeners();
}

InGameNotificationView& InGameNotificationController::View() const { return *_view; }

void InGameNotificationController::StartAnimation(SequenceActions::Sequencer& sequencer, const std::string& sound) {
    Audio::ISoundManager::Play(sound);
    SequenceAction = std::make_shared<FluentSequenceAction>(&_animation.Play());
    SequenceAction->OnComplete.Add({this, &InGameNotificationController::OnSequenceComplete});
    sequencer.AddSingleImmediate(SequenceAction);
    if (!_flash) return;
    // Stored at the first start only, before the first fade. On a later start the graphic may
    // already have an alpha of 0.
    if (!_flashColor) _flashColor = _flash->GetColor();
    _flash->SetColor(*_flashColor);  // the toast may be reused after its flash has faded out
    _flash->SetEnabled(true);
    constexpr float FlashDuration = 0.6f;
    Engine::Animate(*_flash, &Engine::Graphic::Alpha, &Engine::Graphic::SetAlpha, 0, FlashDuration)
        .SetUnscaled()
        .OnComplete({_flash.Get(), [flash = _flash] { flash->SetEnabled(false); }});
}

void InGameNotificationController::Describe(Engine::TypeBuilder<InGameNotificationController>& type) {
    type.Field<&InGameNotificationController::_view>().Needed();
    type.Fields<&InGameNotificationController::_animation, &InGameNotificationController::_flash>();
}

}  // namespace Orvo::CustomUI::InGameNotifications

/*
 * Keeps the widgets around a video button in step with the placement that the button belongs to.
 * On each show it finds the button, looks up the definition by the button's location and listens
 * to its state for as long as the view is shown. Each change then runs one refresh that sets all
 * the widgets and also updates the button itself.
 */
#include "engine/types/Type.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "framework/ui/widgets/timers/TimerViews.h"
#include "services/ads/buttons/VideoButton.h"
#include "services/ads/placements/MonetizationManager.h"

namespace Entities::Monetization {
namespace {

using namespace Orvo::View;

// Shows the remaining uses of a video button's placement, and the time until they are reset.
class VideoAdPlacementController : public AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<VideoAdPlacementController>& type) {
        using Self = VideoAdPlacementController;
        type.Base<AViewBehaviour>();
        type.Fields<&Self::_videoButton, &Self::_isRequirementMetToggle, &Self::_isPlacementAvailableToggle, &Self::_hasPeriodRestrictionToggle,
                    &Self::_remainingUses, &Self::_usePeriodTimerView>();
    }

protected:
    void OnShow() override {
        AViewBehaviour::OnShow();
        // A button set in the data wins; otherwise the nearest one among the parents is taken and
        // kept for later shows.
        if (!_videoButton) _videoButton = GetObject().GetComponentInParent<Orvo::Adverts::VideoButton>(true);
        _placement = _videoButton ? MonetizationManager::Find(_videoButton->LocationID) : nullptr;
        if (_placement) ListenWhileShown(_placement->StateChangedSignal, {this, &VideoAdPlacementController::UpdateState});
        // The signal only reports later changes, so the first state has to be applied by hand.
        UpdateState();
    }

private:
    // A location without a definition counts as unrestricted: requirement met, available, no limit
    // and no text. With a limit of 5 and 2 uses left, the text is "2/5".
    void UpdateState() {
        bool isLimited = _placement && _placement->HasUseLimit();
        SetToggle(_isRequirementMetToggle, !_placement || _placement->IsRequirementMet(), true);
        SetToggle(_isPlacementAvailableToggle, !_placement || _placement->IsAvailable(), true);
        SetToggle(_hasPeriodRestrictionToggle, isLimited, true);
        SetText(_remainingUses, isLimited ? fmt::format("{}/{}", _placement->GetRemainingUses(), _placement->MaxUses()) : "");
        if (_placement && _usePeriodTimerView) _usePeriodTimerView->SetTimerID(_placement->GetUsagePeriodTimerID());
        if (_videoButton) _videoButton->UpdateState();
    }

    Engine::Ref<Orvo::Adverts::VideoButton> _videoButton;
    ToggleRef _isRequirementMetToggle, _isPlacementAvailableToggle, _hasPeriodRestrictionToggle;
    TextRef _remainingUses;
    Engine::Ref<Orvo::Timer::SimpleTimerView> _usePeriodTimerView;
    Engine::Ref<AdPlacementDefinition> _placement;
};

}  // namespace
}  // namespace Entities::Monetization

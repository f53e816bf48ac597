#pragma once

#include "engine/tasks/Task.h"
#include "engine/ui/Button.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "game/level/ui/OptionalWidgets.h"
#include "liveops/offers/OfferDisplay.h"
#include "liveops/vip/VipManager.h"

namespace Orvo::Rewards {
class RewardGeneratorDisplayController;
}
namespace Orvo::StateControls {
class AMultiStateBehaviour;
}
namespace Orvo::Timer {
class SimpleTimerView;
}

namespace Entities::Vip {

// One tier of the membership: what it brings, how long it lasts still, and the days that wait.
class VipMembershipDisplay : public Orvo::View::AViewBehaviour {
public:
    enum class MembershipState { NotPurchased = 0, Monthly = 1, Permanent = 2 };
    static void Describe(Engine::TypeBuilder<VipMembershipDisplay>& type);

protected:
    void OnCreate() override;
    void OnShow() override;
    void OnHide() override;

private:
    void Refresh();
    void ShowRewards(const VipTierPreset& preset);
    void OnClaimClicked();
    void OnMonthlyClaimClicked();

    Vip::VipType _vipType = VipType::Basic;
    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _state;
    Level::ToggleRef _dailyClaimAvailableToggle, _monthlyClaimAvailableToggle;
    Engine::Ref<Engine::Button> _claimButton, _monthlyClaimButton;
    Level::TextRef _daysUnclaimed;
    Engine::Ref<Orvo::Timer::SimpleTimerView> _timeLeft;
    Engine::Ref<Orvo::Rewards::RewardGeneratorDisplayController> _oneTimeRewardDisplay, _dailyRewardDisplay;
    Engine::Ref<Orvo::UniversalOffers::OfferController> _offerController, _permanentOfferController;
};

}  // namespace Entities::Vip

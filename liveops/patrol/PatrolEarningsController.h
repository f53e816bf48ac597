#pragma once

#include "engine/ui/Button.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "framework/ui/window/WindowBehaviours.h"
#include "liveops/patrol/PatrolEarningsManager.h"

namespace Orvo::CustomUI {
class AnimatedProgressBarController;
}
namespace Orvo::Rewards {
class RewardInstanceDisplayController;
}
namespace Orvo::Timer {
class SimpleTimerView;
class TimeSpanDisplay;
}
namespace Orvo::UniversalOffers {
class OfferController;
}

namespace Entities::Patrol {

// Shows the progress of the patrol, its reward, and a button that claims the reward and closes the window.
class PatrolEarningsController : public Orvo::View::AWindowBehaviour {
public:
    static void Describe(Engine::TypeBuilder<PatrolEarningsController>& type);

protected:
    void OnCreate() override;
    void OnShow() override;

private:
    void Refresh();
    void ShowOffer();
    void OnCurrencyChanged(Orvo::Currencies::CurrencyPocket&, const Orvo::Currencies::CurrencyChange&) { ShowOffer(); }
    void OnClaimClicked();

    Orvo::View::ToggleRef _unlockedToggle;
    Engine::Ref<Engine::Button> _claimButton;
    Orvo::View::TextRef _intervalsText;
    Engine::Ref<Orvo::CustomUI::AnimatedProgressBarController> _progressBar;
    Engine::Ref<Orvo::Rewards::RewardInstanceDisplayController> _rewardDisplay;
    // Shows the reward and the duration of one interval. Hidden while the reward above is already that of one interval.
    Orvo::View::ToggleRef _intervalToggle;
    Engine::Ref<Orvo::Timer::TimeSpanDisplay> _intervalDisplay;
    Engine::Ref<Orvo::Rewards::RewardInstanceDisplayController> _intervalRewardDisplay;
    Engine::Ref<Orvo::Timer::SimpleTimerView> _nextInterval;
    Engine::Ref<Orvo::UniversalOffers::OfferController> _offer;  // sells the reward of a patrol at once
};

}  // namespace Entities::Patrol

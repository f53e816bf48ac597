#pragma once

#include "framework/stats/unlockables/ARequirement.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "framework/ui/window/WindowController.h"
#include "liveops/offers/OfferPurchase.h"
#include "liveops/offers/PeriodicOfferSelector.h"

namespace Engine {
class Image;
class Sprite;
}  // namespace Engine
namespace Orvo::Rewards {
class ChestDefinition;
class RewardGeneratorDisplayController;
}  // namespace Orvo::Rewards
namespace Orvo::StateControls {
class AMultiStateBehaviour;
}
namespace Orvo::Timer {
class SimpleTimerView;
}
namespace Orvo::UniversalOffers {
class OfferManager;
}
namespace Orvo::VisualPresets {
class VisualPresetDisplay;
}

// Packs that get better from one to the next, each for a video.
namespace Entities::Shop {

enum class ProgressiveCardPacksCooldownMode { BetweenRefreshes = 0, BetweenClaims = 1 };
enum class ProgressiveCardPackTierState { Locked = 0, Claimable = 1, Claimed = 2 };

struct ProgressiveCardPackTier {
    static void Describe(Engine::TypeBuilder<ProgressiveCardPackTier>& type);
    Engine::Ref<Engine::Sprite> Icon;
    Engine::Ref<Orvo::Rewards::ChestDefinition> Pack;
};

// Reads an offer that comes again as a row of packs: each of its variants, which are sold once, is one. When all are taken, the row
// begins anew with the offer's next period.
class ProgressiveCardPacksDefinition : public Orvo::Core::EnhancedDataSheet {
public:
    using Selector = Orvo::UniversalOffers::PeriodicOfferSelectorDefinitionProvider;
    static void Describe(Engine::TypeBuilder<ProgressiveCardPacksDefinition>& type);

    Selector* Offer() const { return _offer.Get(); }
    int TierCount() const { return static_cast<int>(_tiers.size()); }
    int ClaimedCount() const;
    // All are taken.
    bool IsOnCooldown() const { return TierCount() > 0 && ClaimedCount() >= TierCount(); }
    int CurrentTierIndex() const { return IsOnCooldown() ? 0 : ClaimedCount(); }
    const ProgressiveCardPackTier* TryGetTier(int index) const { return index >= 0 && index < TierCount() ? &_tiers[index] : nullptr; }
    ProgressiveCardPackTierState GetTierState(int index) const;

    // Between two packs, where there is a pause.
    std::string ClaimCooldownTimerID() const { return _offer ? _offer->UniqueID() + "_ClaimCooldown" : ""; }
    bool IsClaimCooldownRunning() const;
    void StartClaimCooldown() const;
    bool ClearClaimCooldown() const;
    // Counts down to the next pack, whatever keeps it.
    std::string ActiveCooldownTimerID() const;

private:
    Engine::Ref<Selector> _offer;
    std::vector<ProgressiveCardPackTier> _tiers;
    ProgressiveCardPacksCooldownMode _cooldownMode = ProgressiveCardPacksCooldownMode::BetweenRefreshes;
    Orvo::DataStructures::UTimeSpan _claimCooldown = std::chrono::minutes(30);
};

// No pause is running. As the requirement of the packs' offer it also begins the pauses, since offers follow theirs all the time.
class ProgressiveClaimCooldownRequirement : public Orvo::Unlockables::ABoolRequirement {
public:
    static void Describe(Engine::TypeBuilder<ProgressiveClaimCooldownRequirement>& type);
    void RegisterListeners() override;

protected:
    bool GetValue() const override { return !_definition || !_definition->IsClaimCooldownRunning(); }

private:
    void OnOfferPurchased(const Orvo::UniversalOffers::PurchaseContext& purchase);
    void OnTimer(Orvo::Timer::TimerRefreshEvent event, Orvo::Timer::ITimerInfo* timer);

    Engine::Ref<ProgressiveCardPacksDefinition> _definition;
};

class ProgressiveCardPackTierDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ProgressiveCardPackTierDisplay>& type);
    void Display(const ProgressiveCardPackTier* tier, ProgressiveCardPackTierState state);

private:
    Engine::Ref<Engine::Image> _icon;
    Engine::Ref<Engine::StageObject> _glow;  // on the one that comes next
    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _state;
};

// The row, and what is in the pack that comes next.
class ProgressiveCardPacksWindowController : public Orvo::View::WindowController<> {
public:
    static void Describe(Engine::TypeBuilder<ProgressiveCardPacksWindowController>& type);

protected:
    void PrepareToOpenWindow() override;
    void OnWindowClosed(bool onPreload) override;

private:
    void Refresh();

    Engine::Ref<ProgressiveCardPacksDefinition> _definition;
    std::vector<Engine::Ref<ProgressiveCardPackTierDisplay>> _tierDisplays;
    Engine::Ref<ProgressiveCardPackTierDisplay> _currentTierDisplay;
    Engine::Ref<Orvo::VisualPresets::VisualPresetDisplay> _packVisual;
    Engine::Ref<Orvo::Rewards::RewardGeneratorDisplayController> _contentDisplay;
    Orvo::View::TextRef _stepText;
};

// The icon of the next pack, and the time until it can be had.
class ProgressiveCardPacksView : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ProgressiveCardPacksView>& type);

protected:
    void OnShow() override;

private:
    void Refresh();

    Engine::Ref<ProgressiveCardPacksDefinition> _definition;
    Engine::Ref<Engine::Image> _icon;
    Engine::Ref<Orvo::Timer::SimpleTimerView> _timerView;
    Orvo::View::ToggleRef _isWaitingToggle;
};

}  // namespace Entities::Shop

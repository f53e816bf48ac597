#pragma once

#include "framework/stats/unlockables/ARequirement.h"
#include "framework/ui/features/FeatureWindowController.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "liveops/Fwd.h"
#include "liveops/offers/OfferPurchase.h"
#include "liveops/offers/PeriodicOfferSelector.h"

// Packs that get better one after another. Each costs a video ad.
namespace Entities::Shop {

enum class ProgressiveCardPacksCooldownMode { BetweenRefreshes = 0, BetweenClaims = 1 };
enum class ProgressiveCardPackTierState { Locked = 0, Claimable = 1, Claimed = 2 };

struct ProgressiveCardPackTier {
    static void Describe(Engine::TypeBuilder<ProgressiveCardPackTier>& type);
    Engine::Ref<Engine::Sprite> Icon;
    Engine::Ref<Orvo::Rewards::ChestDefinition> Pack;
};

// Treats the variants of a periodic offer as a row of packs. Each variant can be bought once. The row starts again with each period
// of the offer.
class ProgressiveCardPacksDefinition : public Orvo::Core::EnhancedDataSheet {
public:
    using Selector = Orvo::UniversalOffers::PeriodicOfferSelectorDefinitionProvider;
    static void Describe(Engine::TypeBuilder<ProgressiveCardPacksDefinition>& type);

    Selector* Offer() const { return _offer.Get(); }
    int TierCount() const { return static_cast<int>(_tiers.size()); }
    int ClaimedCount() const;
    // Returns true if all packs are claimed.
    bool IsOnCooldown() const { return TierCount() > 0 && ClaimedCount() >= TierCount(); }
    int CurrentTierIndex() const { return IsOnCooldown() ? 0 : ClaimedCount(); }
    const ProgressiveCardPackTier* TryGetTier(int index) const { return index >= 0 && index < TierCount() ? &_tiers[index] : nullptr; }
    ProgressiveCardPackTierState GetTierState(int index) const;

    // ID of the timer that counts down the pause between two packs. Empty if no offer is set.
    std::string ClaimCooldownTimerID() const { return _offer ? _offer->UniqueID() + "_ClaimCooldown" : ""; }
    bool IsClaimCooldownRunning() const;
    void StartClaimCooldown() const;
    bool ClearClaimCooldown() const;
    // Returns the ID of the timer that counts down to the next pack: the timer of the pause, or the timer of the offer's period if no pause is
    // running.
    std::string ActiveCooldownTimerID() const;

private:
    Engine::Ref<Selector> _offer;                 // sells the packs, with one variant for each
    std::vector<ProgressiveCardPackTier> _tiers;  // the packs in their order
    // Whether there is a pause after each pack, or only when all are claimed.
    ProgressiveCardPacksCooldownMode _cooldownMode = ProgressiveCardPacksCooldownMode::BetweenRefreshes;
    Orvo::DataStructures::UTimeSpan _claimCooldown = std::chrono::minutes(30);  // the pause between two packs
};

// True if no pause is running. Designers must set this as the requirement of the packs' offer, because it also starts the pauses, and it can only do
// so while an offer listens to it.
class ProgressiveClaimCooldownRequirement : public Orvo::Unlockables::ABoolRequirement {
public:
    static void Describe(Engine::TypeBuilder<ProgressiveClaimCooldownRequirement>& type);
    void RegisterListeners() override;

protected:
    bool GetValue() const override { return !_definition || !_definition->IsClaimCooldownRunning(); }

private:
    void OnOfferPurchased(const Orvo::UniversalOffers::PurchaseContext& purchase);
    void OnTimer(Orvo::Timer::TimerRefreshEvent event, const Orvo::Timer::TimerInfoSO* timer);

    Engine::Ref<ProgressiveCardPacksDefinition> _definition;  // the packs
};

class ProgressiveCardPackTierDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ProgressiveCardPackTierDisplay>& type);
    void Display(const ProgressiveCardPackTier* tier, ProgressiveCardPackTierState state);

private:
    Engine::Ref<Engine::Image> _icon;
    Engine::Ref<Engine::StageObject> _glow;  // marks the next pack
    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _state;
};

// Shows the row of packs, and the contents of the next one.
class ProgressiveCardPacksWindowController : public Entities::Features::FeatureWindowController<> {
public:
    static void Describe(Engine::TypeBuilder<ProgressiveCardPacksWindowController>& type);

protected:
    void PrepareToOpenWindow() override;

private:
    void Refresh();

    Engine::Ref<ProgressiveCardPacksDefinition> _definition;
    std::vector<Engine::Ref<ProgressiveCardPackTierDisplay>> _tierDisplays;
    Engine::Ref<ProgressiveCardPackTierDisplay> _currentTierDisplay;
    Engine::Ref<Orvo::VisualPresets::VisualPresetDisplay> _packVisual;
    Engine::Ref<Orvo::Rewards::RewardGeneratorDisplayController> _contentDisplay;
    Orvo::View::TextRef _stepText;
    Orvo::Localization::EngineLocalizedString _step;  // the content of _stepText, with the parameters STEP and COUNT; by default "3/5"
};

// Shows the icon of the next pack, and the time until it is available.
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

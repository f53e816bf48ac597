#pragma once

#include "framework/ui/view/AViewBehaviour.h"
#include "game/level/fight/run/SkillChoice.h"
#include "game/level/view/skills/SkillDisplay.h"
#include "services/Fwd.h"

namespace Entities::Level {

class RunInstance;

enum class SkillChoicePurchaseState { Purchasable = 0, Free = 1, Sold = 2 };

// A card of a choice. The player takes it for free, for its price, for a video ad, or for a token that replaces the ad.
class SkillChoicePurchaseController : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<SkillChoicePurchaseController>& type);

    void SetSkill(std::shared_ptr<ASkillInstance> skill);
    const std::shared_ptr<ASkillInstance>& Skill() const { return _skill; }
    void SetRevealedState(bool revealed, bool instant);
    void SetClaimable(bool claimable);
    void SetInteractable(bool interactable);
    void SetVisible(bool visible);
    void SetAvailable(bool available);  // whether the card is part of this choice
    void RefreshRequireAd();
    void SetAdLocationId(const std::string& locationID);
    // Shows the card as taken. It can't be taken again.
    void ClaimSkill();
    Engine::Signal<SkillChoicePurchaseController&> SignalSkillPurchased;
    Engine::Signal<> SignalVideoOffered;  // sent if the player taps a card that costs a video ad

protected:
    void OnCreate() override;
    void OnShow() override;
    void OnHide() override { _taps.Cancel(); }

private:
    void OnMainButtonClicked();
    void OnSkipitPurchaseClicked();
    void OnPurchaseSuccessful();
    void OnVideoWatched();
    void HandleTapAnywhere(const Engine::Vector2& position);
    Engine::Task<> WatchTaps();
    Engine::Task<> ShowSold(float delay, std::shared_ptr<ASkillInstance> skill);
    void UpdateSkipItAvailability();
    void ShowAdOverlay(bool visible, bool instant);

    Engine::Ref<SkillDisplay> _skillDisplay;
    Engine::Ref<Engine::Button> _mainButton;
    Engine::Ref<Orvo::Currencies::PurchaseWithCurrencyButton> _purchaseButton;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _availabilityToggle;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _claimableToggle;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _adConfirmOverlayToggle;
    Engine::Ref<Orvo::Adverts::VideoButton> _videoButton;
    std::vector<Engine::Ref<Orvo::StateControls::AMultiStateBehaviour>> _skipitStates;
    Engine::Ref<Orvo::Currencies::CurrencyDisplay> _skipitPurchaseDisplay;
    Engine::Ref<Engine::Button> _purchaseWithSkipButton;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _skipitsEnabledToggle;
    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _purchaseState;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _requireAdToggle;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _revealedStateToggle;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _visibilityToggle;
    std::shared_ptr<ASkillInstance> _skill;
    bool _isSold = false;
    Engine::Task<> _taps;
};

// Lets the player replace the cards: some times for free, then for a rising price or a video ad.
class SkillChoiceRerollController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<SkillChoiceRerollController>& type);
    ~SkillChoiceRerollController() override;

    // Free rerolls and rerolls for a video ad are offered only if tutorial is null or completed.
    void Initialize(RunInstance* run, Orvo::Tutorials::TutorialFlag* tutorial, SkillChoiceType choiceType);
    void Teardown() {
        _subscriptions.End();
        _isActive = false;  // the next choice may belong to another run
    }
    void RefreshAvailability();
    void RefreshEnoughRerollToggle();
    // Returns the price of the next paid reroll.
    Orvo::Currencies::CurrencyAmount GetRerollCurrencyCost() const;
    // Disabled between two rounds and while the window closes, so that the player doesn't spend a reroll that deals no cards.
    void SetInteractable(bool interactable);

    Engine::Signal<> SignalRerolled;
    Engine::Signal<> SignalRerollFailed;
    Engine::Signal<> SignalVideoStarted;
    Engine::Signal<bool> SignalVideoClosed;

private:
    void OnFreeRerollClicked();
    void RefreshRerollButton();
    void OnRerollAdWatched();
    void NotifyReroll(SkillChoiceRerollType type, const Orvo::Currencies::CurrencyAmount& cost = {});
    bool IsUsualChoice() const { return _choiceType == SkillChoiceType::DefaultOnLevelUp || _choiceType == SkillChoiceType::BattleStart; }
    bool IsLimitReached() const;
    bool SellsRerolls() const;
    int FreeRerollsLeft() const;
    bool IsNextFree() const;  // returns whether the player still has a free reroll
    bool IsTutorialCompleted() const;

    std::shared_ptr<Orvo::Conditions::ICondition> _rerollActiveCondition;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _rerollActiveToggle;
    Engine::Ref<Engine::Button> _freeRerollButton;
    Engine::Ref<Engine::Text> _freeRerollsRemainingText;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _toggleFreeRerollAvailable;
    Engine::Ref<Orvo::Currencies::CurrencyDisplay> _rerollCurrencyDisplay;
    Engine::Ref<Orvo::Currencies::CurrencyDisplay> _priceBesideOffer;  // the same price, shown while the missing currency is offered
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _toggleCurrencyRerollLimited;
    Engine::Ref<Engine::Text> _currencyRerollsRemainingText;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _toggleCurrencyRerollAvailable;
    Engine::Ref<Orvo::Adverts::VideoButton> _adRerollButton;
    Engine::Ref<Engine::Text> _adRerollsRemainingText;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _toggleAdRerollAvailable;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _isLowOnRerollsToggle;
    std::shared_ptr<Orvo::Conditions::ICondition> _paidRerollCondition;  // if not met, rerolls aren't sold

    Engine::Ref<RunInstance> _run;
    Engine::Ref<Orvo::Tutorials::TutorialFlag> _tutorial;
    SkillChoiceType _choiceType = SkillChoiceType::DefaultOnLevelUp;
    bool _isActive = false;
    bool _isInteractable = true;
    std::unique_ptr<Engine::SelectableSleep> _filmSleep;
    Engine::Subscriptions _subscriptions;
};

}  // namespace Entities::Level

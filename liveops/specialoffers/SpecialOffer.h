#pragma once

#include "framework/core/time/UTimeSpan.h"
#include "framework/scheduling/timers/TimerHandler.h"
#include "liveops/offers/OfferWindow.h"

// Offers that appear automatically, are available for a limited time, and disappear.
namespace Entities::Economy {

using Orvo::DateTime;
using Orvo::TimeSpan;
using Orvo::UniversalOffers::ABaseOfferDefinitionProvider;
using Orvo::UniversalOffers::OfferViewReference;

// The offer that a special offer sells, and its views.
struct SpecialOfferFace {
    static void Describe(Engine::TypeBuilder<SpecialOfferFace>& type);
    bool IsAvailable() const;

    Engine::Ref<ABaseOfferDefinitionProvider> OfferDefinition;
    Engine::Ref<Orvo::VisualPresets::VisualPresetDefinition> VisualPreset;  // the look of the offer's button
    OfferViewReference SpecialOfferControllerRef;                           // the view in the offer's window
    OfferViewReference SpecialOfferShopDisplayRef;                          // the view in the shop; if empty, the shop shows its usual card
};

class SpecialOfferDefinition : public Orvo::Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<SpecialOfferDefinition>& type);

    // Returns the ID of the main offer, also while the fallback is sold.
    const std::string& OfferId() const;
    const SpecialOfferFace& Main() const { return _main; }
    const SpecialOfferFace& Fallback() const { return _fallback; }
    bool IsRequirementMet() const { return Orvo::Conditions::ConditionExtensions::TryEvaluate(_availabilityRequirement); }
    // Returns true if the fallback is sold instead, for example because the player already has the main offer.
    bool ShouldDisplayFallback() const { return IsRequirementMet() && _fallback.OfferDefinition && IsFallbackWanted(); }
    bool IsFallbackWanted() const { return _fallbackAvailabilityRequirement && _fallbackAvailabilityRequirement->Evaluate(); }

    TimeSpan OfferDuration() const { return _offerDuration; }
    bool StartsOnlyAfterPopup() const { return _startsOnlyAfterPopup; }
    bool MayBeDisplayedAgain(int displayCount) const { return _offerDisplayCount < 0 || displayCount < _offerDisplayCount; }
    TimeSpan OfferCooldown() const { return _offerCooldown; }

    // Calls follower when the offer may have to appear or disappear, until the subscriptions end.
    void AddFollower(const Engine::Action<>& follower, Orvo::Core::Subscriptions& subscriptions) const;

private:
    SpecialOfferFace _main;                                                             // the main offer
    SpecialOfferFace _fallback;                                                         // another offer that can replace the main offer
    std::shared_ptr<Orvo::Unlockables::IRequirement> _availabilityRequirement;          // the special offer is only available while this is met
    std::shared_ptr<Orvo::Unlockables::IRequirement> _fallbackAvailabilityRequirement;  // while this is met, the fallback replaces the main offer
    Orvo::DataStructures::UTimeSpan _offerDuration = std::chrono::days(2);              // the time until the offer disappears
    bool _startsOnlyAfterPopup = false;                                                 // if true, the time starts when the player has seen the offer
    int _offerDisplayCount = 1;                                                         // how often the offer can appear; -1 means no limit
    // The pause before the offer appears again; only used by a SimpleSpecialOffersBundleDefinition.
    Orvo::DataStructures::UTimeSpan _offerCooldown = std::chrono::days(2);
};

// An appearance of a special offer. A timer counts down to its end, also while the game is closed.
class SpecialOfferInstance : public Engine::Tracked, public Orvo::UniversalOffers::IOfferControllerData {
public:
    SpecialOfferInstance(const SpecialOfferDefinition& definition, bool isFallback);
    ~SpecialOfferInstance() override { _timer.Dispose(); }
    void Start();

    const SpecialOfferDefinition& Definition() const { return *_definition; }
    const std::string& OfferId() const { return Definition().OfferId(); }
    bool IsFallback() const { return _isFallback; }
    // Sells the fallback from now on. This can't be undone.
    void SwitchToFallback() { _isFallback = true; }
    const SpecialOfferFace& Face() const { return _isFallback ? Definition().Fallback() : Definition().Main(); }
    ABaseOfferDefinitionProvider* ActiveOfferProvider() const { return Face().OfferDefinition.Get(); }
    bool IsAvailable() const;

    const std::string& TimerId() const { return _timer.TimerID(); }
    bool IsPaused() const { return _timer.IsPaused(); }
    bool HasTime() const { return _timer.IsActive(); }
    void PauseTimer() { _timer.PauseTimer(); }
    void UnpauseTimer() { _timer.UnpauseTimer(); }
    void End();
    Engine::Signal<> OfferChangedSignal;  // sent when the offer has ended

    // Returns the context for the offer's window. A fallback without its own views uses the views of the main offer.
    Orvo::UniversalOffers::OfferWindowContext GetOfferWindowContext(bool openedByPlayer);
    const OfferViewReference& ShopView() const { return ViewOf(&SpecialOfferFace::SpecialOfferShopDisplayRef); }

private:
    const OfferViewReference& ViewOf(OfferViewReference SpecialOfferFace::* place) const;
    void OnTimerState(Orvo::Timer::TimerState state);

    Engine::Ref<const SpecialOfferDefinition> _definition;
    bool _isFallback;
    Orvo::Timer::TimerHandler _timer;
};

}  // namespace Entities::Economy

#pragma once

#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/ui/window/WindowPopupTasks.h"
#include "liveops/offers/OfferPurchase.h"
#include "liveops/specialoffers/SpecialOfferBundles.h"

namespace Entities::Economy {

// Manages all active special offers, and stores when the player last saw each of them.
class SpecialOfferManager
    : public Orvo::Loader::ALoadableServiceManager<SpecialOfferManager, Orvo::Timer::ITimerManager, Orvo::UniversalOffers::OfferManager> {
public:
    using Bundles = std::vector<Engine::Ref<ASpecialOffersBundleDefinition>>;
    using Offers = ASpecialOffersBundleDefinition::Offers;
    static void Describe(Engine::TypeBuilder<SpecialOfferManager>& type);

    Orvo::Utils::SafeSignal<> OffersChanged;
    Offers GetActiveOffers() const { return GetActiveOffers(_specialOffers); }
    // Returns the offers in the order of the bundles.
    static Offers GetActiveOffers(const Bundles& bundles);
    // Returns offers whose time only starts when they are seen, and then those that were seen longest ago.
    Offers GetOffersToPopup(const Bundles& bundles) const;
    bool IsOfferActive(const SpecialOfferDefinition& definition) const;

    // Call this when the offer has been shown to the player.
    void OfferPopupOpened(const SpecialOfferInstance& offer);
    std::optional<DateTime> TryGetLastPopupTimestamp(const std::string& offerID) const;

protected:
    Engine::Task<> LoadRoutine(Orvo::Loader::ProgressCallback) override;
    void OnDestroy() override;

private:
    void StartBundles();
    void StopBundles();
    void OnSaveReplaced();
    void OnOfferPurchased(const Orvo::UniversalOffers::PurchaseContext& purchase);

    Bundles _specialOffers;
    Engine::Ref<SpecialOffersVariable> _saveDataVariable;
};

// Opens special offers automatically, one after another.
class TryOpenSpecialOfferTask : public Orvo::TaskQueue::AWindowPopupTaskWithCooldown {
public:
    static void Describe(Engine::TypeBuilder<TryOpenSpecialOfferTask>& type);
    Engine::Task<> Execute(std::stop_token cancellation) override;

protected:
    // Opens the offer's window, and starts its time if it was paused.
    Engine::Task<> Open(std::shared_ptr<SpecialOfferInstance> offer, std::stop_token cancellation);
    // Returns true if any offer has just appeared automatically, or if the player has just opened this one. Returns
    // false if this offer is paused or was never shown.
    bool IsTooEarlyFor(const SpecialOfferInstance& offer) const;

    Engine::Ref<Orvo::View::WindowDefinition> _windowDefinition;
    SpecialOfferManager::Bundles _supportedBundles;

private:
    int _maxDisplayedOffers = 1;
    // The pause between two offers; doesn't apply to offers that the player has never seen.
    Orvo::DataStructures::UTimeSpan _cooldownBetweenPopups = std::chrono::minutes(20);
    std::optional<DateTime> _lastOfferShownTime;
};

// Shows an offer if the player has lost the current stage: after each new loss, after a change of stage, and once after each start of the game.
class TryOpenOnLossSpecialOfferTask : public TryOpenSpecialOfferTask {
public:
    Engine::Task<> Execute(std::stop_token cancellation) override;

private:
    int _lastSeenStage = -1;
    int _lastSeenLostCount = -1;
};

}  // namespace Entities::Economy

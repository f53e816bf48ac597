#pragma once

#include "framework/core/time/UDateTime.h"
#include "framework/saving/containers/ReplaceableVariable.h"
#include "framework/scheduling/timers/MomentTimer.h"
#include "liveops/specialoffers/SpecialOffer.h"

namespace Entities::Economy {

// Saved data of a bundle.
struct SpecialOfferBundleData {
    static void Describe(Engine::TypeBuilder<SpecialOfferBundleData>& type);

    std::map<std::string, int> DisplayCount;
    std::map<std::string, Orvo::DataStructures::UDateTime> LastShown;  // UTC
    std::vector<std::string> ActiveOfferIds;
    std::string LastDisplayedOfferId;
};

class SpecialOffersSO : public Orvo::Saving::APersistentVariableSaveObjectDirty {
public:
    static void Describe(Engine::TypeBuilder<SpecialOffersSO>& type);

    std::map<std::string, SpecialOfferBundleData> BundleData;                // by the IDs of the bundles
    std::map<std::string, Orvo::DataStructures::UDateTime> PopupTimestamps;  // local, by the IDs of the offers
};
class SpecialOffersVariable : public Orvo::Saving::AReplaceableVariable<SpecialOffersSO> {};

// A list of special offers, some of which are active. Updates them at most once per frame, at its end, so that changes during an update can't start
// another one. Subclasses decide which offer appears next.
class ASpecialOffersBundleDefinition : public Orvo::Saving::SavedDefinition {
public:
    using Offers = std::vector<std::shared_ptr<SpecialOfferInstance>>;
    static void Describe(Engine::TypeBuilder<ASpecialOffersBundleDefinition>& type);

    const Offers& GetActiveOffers() const { return _activeOffers; }
    Orvo::Utils::SafeSignal<> OffersChangedSignal;

    // The following functions are for SpecialOfferManager.
    void Initialize(SpecialOffersSO& data);
    void Terminate();
    void OnOfferPurchased(const std::string& offerID);

protected:
    using Definition = const SpecialOfferDefinition;
    // The following three functions are called when the bundle starts, when it stops, and when one of its offers has ended.
    virtual void Start() = 0;
    virtual void Stop() {}
    virtual void OnOfferEnded() {}
    // Returns true if the offer may have been active when the game ended.
    virtual bool WasActive(const std::string& offerID) const { return DisplayCount(offerID) > 0; }
    // Starts the offers that may appear now.
    virtual void SpawnOffers() = 0;

    bool TrySpawn(Definition& offer);
    bool MaySpawn(Definition& offer) const { return FaceToSpawn(offer).has_value(); }
    void RequestUpdate();

    // Returns false while the save is being replaced.
    bool HasData() const { return _save != nullptr; }
    SpecialOfferBundleData& Data() const { return _save->BundleData[UniqueID()]; }
    int DisplayCount(const std::string& offerID) const;
    const std::vector<Engine::Ref<SpecialOfferDefinition>>& Definitions() const { return _specialOfferDefinitions; }
    Definition* Find(const std::string& offerID) const;

private:
    std::optional<bool> FaceToSpawn(Definition& offer) const;  // true for the fallback; nullopt if the offer can't appear now
    void Add(Definition& offer, bool isFallback, bool isNew);
    void FindRunningOffers();
    void UpdateActiveOffers();

    std::vector<Engine::Ref<SpecialOfferDefinition>> _specialOfferDefinitions;
    Engine::Ref<SpecialOffersSO> _save;
    Offers _activeOffers;
    bool _hasChanged = false;
    Orvo::Core::Subscriptions _subscriptions;
};

// Shows its offers in turn, with a pause between them.
class LoopingSpecialOffersBundleDefinition : public ASpecialOffersBundleDefinition {
public:
    static void Describe(Engine::TypeBuilder<LoopingSpecialOffersBundleDefinition>& type);

protected:
    void Start() override;
    void Stop() override { _cooldown.Dispose(); }
    bool WasActive(const std::string& offerID) const override { return offerID == Data().LastDisplayedOfferId && !_cooldown.IsActive(); }
    void OnOfferEnded() override { _cooldown.StartTimer(_cooldownBetweenOffers); }
    void SpawnOffers() override;

private:
    Definition* Next() const;
    void OnCooldownState(Orvo::Timer::TimerState state);

    int _maxConcurrentOffers = 1;                            // the maximum number of offers at the same time
    Orvo::DataStructures::UTimeSpan _cooldownBetweenOffers;  // the pause between two offers
    Orvo::Timer::TimerHandler _cooldown;
};

// Shows each offer as soon as possible. New and returning offers have separate rules.
class SimpleSpecialOffersBundleDefinition : public ASpecialOffersBundleDefinition {
public:
    static void Describe(Engine::TypeBuilder<SimpleSpecialOffersBundleDefinition>& type);

protected:
    void Start() override;
    void Stop() override;
    void SpawnOffers() override;

private:
    // Limits how many offers appear, and how often. There is one rule for offers that the player sees for the first time, and one for offers that
    // appear again.
    struct Rule {
        static void Describe(Engine::TypeBuilder<Rule>& type);
        int MaxConcurrentOffers = -1;  // how many offers can be active at the same time; -1 means no limit
        Orvo::DataStructures::UTimeSpan SpawnCooldown;
        Orvo::Timer::TimerHandler Cooldown;
    };
    const Rule& RuleFor(bool firstTime) const { return firstTime ? _firstTime : _recurring; }
    void SpawnOffers(bool firstTime);
    bool IsOpen(bool firstTime) const;
    // Returns the earliest time at which the offer may appear again.
    std::optional<DateTime> EndOfPause(Definition& offer) const;
    std::optional<DateTime> NextReturn() const;
    void OnCooldownState(Orvo::Timer::TimerState state);

    Rule _firstTime, _recurring;
    // Pauses by offer ID; other code can start one, so that the offer doesn't appear.
    std::map<std::string, Orvo::Timer::TimerHandler> _offerCooldowns;
    std::shared_ptr<Orvo::Timer::MomentTimer> _nextReturn;
};

}  // namespace Entities::Economy

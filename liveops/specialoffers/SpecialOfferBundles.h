#pragma once

#include "framework/core/time/UDateTime.h"
#include "framework/saving/containers/ReplaceableVariable.h"
#include "framework/scheduling/timers/MomentTimer.h"
#include "liveops/specialoffers/SpecialOffer.h"

namespace Entities::Economy {

// What a bundle remembers of its offers.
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

    std::map<std::string, SpecialOfferBundleData> BundleData;                  // by the IDs of the bundles
    std::map<std::string, Orvo::DataStructures::UDateTime> PopupTimestamps;  // local, by the IDs of the offers
};
class SpecialOffersVariable : public Orvo::Saving::AReplaceableVariable<SpecialOffersSO> {};

// A list of special offers, of which some are there. It looks anew once at the end of a frame in which anything has changed, so that
// no look disturbs another. Each kind of bundle says which comes next.
class ASpecialOffersBundleDefinition : public Orvo::Saving::SavedDefinition {
public:
    using Offers = std::vector<std::shared_ptr<SpecialOfferInstance>>;
    static void Describe(Engine::TypeBuilder<ASpecialOffersBundleDefinition>& type);

    const Offers& GetActiveOffers() const { return _active; }
    Orvo::Utils::SafeSignal<> OffersChangedSignal;

    // These are the manager's.
    void Initialize(SpecialOffersSO& data);
    void Terminate();
    void OnOfferPurchased(const std::string& offerID);

protected:
    using Definition = const SpecialOfferDefinition;
    // Before and after the life of its offers.
    virtual void Start() = 0;
    virtual void Stop() {}
    virtual void OnLeft() {}
    // It may have been there when the game ended.
    virtual bool WasLeft(const std::string& offerID) const { return DisplayCount(offerID) > 0; }
    // Begins whatever may come now.
    virtual void SpawnOffers() = 0;

    bool TrySpawn(Definition& offer);
    bool MaySpawn(Definition& offer) const { return FaceToSpawn(offer).has_value(); }
    void RequestUpdate();

    // Not for a moment while another save takes the place of this one.
    bool HasData() const { return _save != nullptr; }
    SpecialOfferBundleData& Data() const { return _save->BundleData[UniqueID()]; }
    int DisplayCount(const std::string& offerID) const;
    const std::vector<Engine::Ref<SpecialOfferDefinition>>& Definitions() const { return _specialOfferDefinitions; }
    Definition* Find(const std::string& offerID) const;

private:
    std::optional<bool> FaceToSpawn(Definition& offer) const;  // whether the fallback; none while it can't come
    void Add(Definition& offer, bool isFallback, bool isNew);
    void TakeUpOffers();
    void UpdateActiveOffers();
    void FollowDefinitions(bool follow);

    std::vector<Engine::Ref<SpecialOfferDefinition>> _specialOfferDefinitions;
    Engine::Ref<SpecialOffersSO> _save;
    Offers _active;
    bool _hasChanged = false;
};

// One after the other and round again, with a pause in between.
class LoopingSpecialOffersBundleDefinition : public ASpecialOffersBundleDefinition {
public:
    static void Describe(Engine::TypeBuilder<LoopingSpecialOffersBundleDefinition>& type);

protected:
    void Start() override;
    void Stop() override { _cooldown.Dispose(); }
    bool WasLeft(const std::string& offerID) const override { return offerID == Data().LastDisplayedOfferId && !_cooldown.IsActive(); }
    void OnLeft() override { _cooldown.StartTimer(_cooldownBetweenOffers); }
    void SpawnOffers() override;

private:
    Definition* Next() const;
    void OnCooldownState(Orvo::Timer::TimerState state);

    int _maxConcurrentOffers = 1;
    Orvo::DataStructures::UTimeSpan _cooldownBetweenOffers;
    Orvo::Timer::TimerHandler _cooldown;
};

// Each as soon as it can. Those that the player hasn't met yet, and those that come again, have rules of their own.
class SimpleSpecialOffersBundleDefinition : public ASpecialOffersBundleDefinition {
public:
    static void Describe(Engine::TypeBuilder<SimpleSpecialOffersBundleDefinition>& type);

protected:
    void Start() override;
    void Stop() override;
    void SpawnOffers() override;

private:
    // For one of the two kinds.
    struct Rule {
        static void Describe(Engine::TypeBuilder<Rule>& type);
        int MaxConcurrentOffers = -1;  // without end
        Orvo::DataStructures::UTimeSpan SpawnCooldown;
        Orvo::Timer::TimerHandler Cooldown;
    };
    const Rule& RuleFor(bool firstTime) const { return firstTime ? _firstTime : _recurring; }
    void SpawnOffers(bool firstTime);
    bool IsOpen(bool firstTime) const;
    // Before that it doesn't come again.
    std::optional<DateTime> EndOfRest(Definition& offer) const;
    std::optional<DateTime> NextReturn() const;
    void OnCooldownState(Orvo::Timer::TimerState state);

    Rule _firstTime, _recurring;
    std::map<std::string, Orvo::Timer::TimerHandler> _offerCooldowns;  // by the IDs of the offers. Whoever starts one keeps its offer away
    std::shared_ptr<Orvo::Timer::MomentTimer> _nextReturn;
};

}  // namespace Entities::Economy

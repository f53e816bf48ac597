#pragma once

#include "framework/core/time/UDateTime.h"
#include "framework/core/time/UTimeSpan.h"
#include "framework/saving/containers/PersistentVariables.h"
#include "framework/scheduling/timers/MomentTimer.h"
#include "liveops/offers/IBaseOffer.h"

// One of the usual offers at a time, cheaper for some hours; then none for a while.
namespace Orvo::UniversalOffers {

class PassingOfferDefinitionProvider;

// What passing offers have come to.
class PassingOffersData : public Saving::APersistentVariableSaveObjectDirty {
public:
    static void Describe(Engine::TypeBuilder<PassingOffersData>& type);

    std::string ActiveOffer;              // none in between
    DataStructures::UDateTime ActiveUntil;  // UTC, like all here
    std::optional<DataStructures::UDateTime> LastShown;
    std::map<std::string, int> Bought;
    std::map<std::string, int> Expired;  // how often each wasn't bought in its time
};
class PassingOffersVariable : public Saving::APersistentVariableDirty<PassingOffersData> {};

class PassingOffer : public Engine::Tracked, public IBaseOffer {
public:
    static void Describe(Engine::TypeBuilder<PassingOffer>& type);

    // That of the provider, "_" and the usual offer's.
    const std::string& OfferID() const override { return _offerID; }
    const PricingData& Pricing() const override { return _pricing; }
    const PricingData* FullPricing() const override { return Usual() ? &Usual()->Pricing() : nullptr; }
    bool IsAvailable() const override;
    Rewards::Reward GenerateReward() const override { return Usual() ? Usual()->GenerateReward() : nullptr; }
    OfferVisualBundle VisualBundle() const override { return Usual() ? Usual()->VisualBundle() : OfferVisualBundle(); }
    Rewards::ClaimMetaData ClaimMetaData() const override { return Usual() ? Usual()->ClaimMetaData() : nullptr; }
    std::string DurationTimerID() const override;
    void CountPurchase(int by) override;

    // These are the provider's.
    void SetProvider(PassingOfferDefinitionProvider& provider);
    void UpdatePrices();
    TimeSpan Duration() const { return _duration; }
    bool CanStart() const { return Usual() && Usual()->IsAvailable(); }

private:
    IBaseOffer* Usual() const { return _offer ? _offer->TryGetOffer(_offer->UniqueID()) : nullptr; }

    Engine::Ref<ABaseOfferDefinitionProvider> _offer;
    DataStructures::UTimeSpan _duration = std::chrono::hours(1);
    int _percentDiscount = 75;
    PassingOfferDefinitionProvider* _provider = nullptr;  // which owns it
    std::string _offerID;
    PricingData _pricing;
};

// Chooses what comes next, from cheap to dear: a dearer one comes up when the one before it was bought, and what was let pass
// often comes more seldom.
class PassingOfferDefinitionProvider : public ABaseOfferDefinitionProvider {
public:
    static void Describe(Engine::TypeBuilder<PassingOfferDefinitionProvider>& type);
    IBaseOffer* GetCurrentBaseOffer() override;
    std::vector<IBaseOffer*> GetAllOffers() override;
    void Initialize() override;
    void Disable() override;
    void OnSaveReplaced() override;
    void OnFrontierMoved() override;

    std::string DurationTimerID() const { return UniqueID() + "_Duration"; }
    // By which the next one is drawn.
    std::vector<float> Weights() const;

private:
    friend class PassingOffer;
    void SetUpOffers();
    PassingOffersData& Data() const { return *_data->GetValue(); }
    void SetDirty() const { _data->SetDirty(Saving::DirtyFlag::OnEndOfFrame); }
    void CountPurchase(const PassingOffer& offer, int by);
    void Advance();
    void TryStart();
    std::optional<DateTime> NextMoment() const;
    void OnMoment();

    std::vector<std::shared_ptr<PassingOffer>> _offers;
    DataStructures::UTimeSpan _minDelay = std::chrono::minutes(5);  // from the beginning of one to that of the next
    Engine::Ref<PassingOffersVariable> _data;
    std::optional<PassingOffersData> _beforePurchase;
    std::shared_ptr<Timer::MomentTimer> _timer;
};

}  // namespace Orvo::UniversalOffers

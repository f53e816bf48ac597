#pragma once

#include "framework/core/time/UDateTime.h"
#include "framework/core/time/UTimeSpan.h"
#include "framework/saving/containers/PersistentVariables.h"
#include "framework/scheduling/timers/MomentTimer.h"
#include "liveops/offers/IBaseOffer.h"
#include "liveops/offers/PricingData.h"

// Sells one of the usual offers at a lower price for some hours, followed by a pause.
namespace Orvo::UniversalOffers {

class PassingOfferDefinitionProvider;

// The history of passing offers.
class PassingOffersData : public Saving::APersistentVariableSaveObjectDirty {
public:
    static void Describe(Engine::TypeBuilder<PassingOffersData>& type);

    std::string ActiveOffer;                // the ID of the current offer; empty during a pause
    DataStructures::UDateTime ActiveUntil;  // all times are in UTC
    std::optional<DataStructures::UDateTime> LastShown;
    std::map<std::string, int> Bought;
    std::map<std::string, int> EndedUnbought;  // how often each offer has ended without a purchase
};
class PassingOffersVariable : public Saving::APersistentVariableDirty<PassingOffersData> {};

class PassingOffer : public Engine::Tracked, public IBaseOffer {
public:
    static void Describe(Engine::TypeBuilder<PassingOffer>& type);

    // The ID of the provider, "_" and the ID of the original offer.
    const std::string& OfferID() const override { return _offerID; }
    const PricingData& Pricing() const override { return _pricing; }
    const PricingData* FullPricing() const override { return OriginalOffer() ? &OriginalOffer()->Pricing() : nullptr; }
    bool IsAvailable() const override;
    Rewards::Reward GenerateReward() const override { return OriginalOffer() ? OriginalOffer()->GenerateReward() : nullptr; }
    OfferVisualBundle VisualBundle() const override { return OriginalOffer() ? OriginalOffer()->VisualBundle() : OfferVisualBundle(); }
    Rewards::ClaimMetaData ClaimMetaData() const override { return OriginalOffer() ? OriginalOffer()->ClaimMetaData() : nullptr; }
    std::string DurationTimerID() const override;
    void CountPurchase(int count) override;

    // The following functions are for the provider.
    void SetProvider(PassingOfferDefinitionProvider& provider);
    void UpdatePrices();
    TimeSpan Duration() const { return _duration; }
    bool Resells(const ABaseOfferDefinitionProvider* provider) const { return _offer == provider; }
    bool CanStart() const { return OriginalOffer() && OriginalOffer()->IsAvailable(); }

private:
    IBaseOffer* OriginalOffer() const { return _offer ? _offer->TryGetOffer(_offer->UniqueID()) : nullptr; }

    Engine::Ref<ABaseOfferDefinitionProvider> _offer;
    DataStructures::UTimeSpan _duration = std::chrono::hours(1);
    int _percentDiscount = 75;
    PassingOfferDefinitionProvider* _provider = nullptr;  // the owner
    std::string _offerID;
    PricingData _pricing;
};

// Chooses the next offer of a list that is sorted by price. After a purchase, a more expensive offer is preferred. Offers that have often ended
// without a purchase appear less often.
class PassingOfferDefinitionProvider : public ABaseOfferDefinitionProvider {
public:
    static void Describe(Engine::TypeBuilder<PassingOfferDefinitionProvider>& type);
    IBaseOffer* GetCurrentBaseOffer() override;
    std::vector<IBaseOffer*> GetAllOffers() override;
    void Initialize() override;
    void Disable() override;
    void OnSaveReplaced() override;
    void OnFrontierMoved() override;

    // Returns whether the usual offer is for sale at the lower price now.
    bool IsDiscounted(const ABaseOfferDefinitionProvider* provider) const;
    std::string DurationTimerID() const { return UniqueID() + "_Duration"; }
    // Returns the weights with which the next offer is drawn.
    std::vector<float> Weights() const;

private:
    friend class PassingOffer;
    PassingOffer* Current() const;
    void SetUpOffers();
    PassingOffersData& Data() const { return *_data->GetValue(); }
    void SetDirty() const { _data->SetDirty(Saving::DirtyFlag::OnEndOfFrame); }
    void CountPurchase(const PassingOffer& offer, int count);
    void UpdateActiveOffer();
    void TryStart();
    std::optional<DateTime> NextChange() const;
    void OnTimer();

    std::vector<std::shared_ptr<PassingOffer>> _offers;             // the offers, sorted by price
    DataStructures::UTimeSpan _minDelay = std::chrono::minutes(5);  // the minimum time between the starts of two offers
    Engine::Ref<PassingOffersVariable> _data;                       // the variable that saves the current offer
    std::optional<PassingOffersData> _dataBeforePurchase;
    std::shared_ptr<Timer::MomentTimer> _timer;
};

}  // namespace Orvo::UniversalOffers

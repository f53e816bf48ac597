#pragma once

#include "framework/core/time/UDateTime.h"
#include "framework/core/time/UTimeSpan.h"
#include "framework/economy/rewards/ARewardGenerator.h"
#include "framework/scheduling/timers/MomentTimer.h"
#include "framework/scheduling/timers/Period.h"
#include "liveops/offers/ChangingPrices.h"
#include "liveops/offers/IBaseOffer.h"
#include "liveops/offers/PricingData.h"

namespace Orvo::UniversalOffers {

class PeriodicOfferSelectorDefinitionProvider;

// A variant of a periodic offer. It can be bought a limited number of times in each period.
class PeriodicOfferVariant : public Engine::Tracked, public IBaseOffer {
public:
    static void Describe(Engine::TypeBuilder<PeriodicOfferVariant>& type);
    int UsageCountLimit() const;
    int RemainingUses() const;
    // Returns the uses of this variant alone.
    OfferUses VariantUses() const;
    const std::shared_ptr<Rewards::ARewardPreset>& RewardPreset() const { return _reward; }

    const std::string& OfferID() const override { return _offerID; }
    const PricingData& Pricing() const override { return _extraPrices.empty() ? _pricing : _fullPricing; }
    bool IsAvailable() const override;
    Rewards::Reward GenerateReward() const override;
    bool IsDoubled() const override;
    OfferVisualBundle VisualBundle() const override;
    Rewards::ClaimMetaData ClaimMetaData() const override;
    std::string DurationTimerID() const override;
    // Returns the uses of all variants, because the player sees them as one offer.
    OfferUses Uses() const override;
    bool CountsPurchaseFrom(const DateTime& begun) const override;
    void CountPurchase(int count) override;

    // The following functions are for the provider.
    bool IsComplete() const;
    void SetProvider(PeriodicOfferSelectorDefinitionProvider& provider);
    void Enable();
    void Disable();
    void OnPeriodOver();
    void UpdatePrices();
    // Reports mistakes for ./play --check. path is the place of the variant in the data of the provider.
    void FindMistakes(const std::string& path, const Engine::AssetReview& review) const;

protected:
    void SetPrice(PricingData pricing, std::shared_ptr<AChangingPrice> extraPrice);

private:
    // Returns how often the player can still pay the price, and the maximum. Returns nullopt if the price sets no limit.
    std::optional<std::pair<int, int>> UsesLimitedByPrice() const;
    void OnPriceChanged();
    void OnVariableChanged(DataStructures::AVariable<int>&) { OnPriceChanged(); }

    std::string _variantID;
    PricingData _pricing;
    std::vector<std::shared_ptr<AChangingPrice>> _extraPrices;
    PricingData _fullPricing;  // the whole price, including _extraPrices
    std::shared_ptr<Rewards::ARewardPreset> _reward;
    OfferVisualBundle _visual;
    int _usageCountLimit = 1;  // the number of purchases in each period; not used if the price sets a limit, or if the variant is endless
    bool _doubleFirstPurchase = false;
    PeriodicOfferSelectorDefinitionProvider* _provider = nullptr;  // the owner
    std::string _offerID;
};

// Sells its variants one after another, each up to its limit, and restarts with each period: at midnight, or some time after the last purchase. If
// the clock is set back, purchases of the period still count.
class PeriodicOfferSelectorDefinitionProvider : public ABaseOfferDefinitionProvider {
public:
    static void Describe(Engine::TypeBuilder<PeriodicOfferSelectorDefinitionProvider>& type);
    // Returns the variant that is for sale now. If all variants are sold out, returns the first one, which can't be bought before the next period.
    IBaseOffer* GetCurrentBaseOffer() override;
    std::vector<IBaseOffer*> GetAllOffers() override;
    void Initialize() override;
    void Disable() override;
    void OnSaveReplaced() override;
    void OnFrontierMoved() override;

    std::string ExpirationTimerID() const { return UniqueID() + "_Expiration"; }
    PeriodicOfferVariant* TryGetCurrentVariant() const;
    int PurchaseCount(const PeriodicOfferVariant& variant) const;
    // Returns how often the player can still buy the offer in this period, and the maximum. Both are sums over all variants.
    OfferUses TotalUses() const;
    // Reports mistakes for ./play --check.
    void FindMistakes(const Engine::AssetReview& review) const;

private:
    friend class PeriodicOfferVariant;
    void SetUpVariants();
    void KeepVariants() { _usualVariants = _variants; }
    void SetUpRemoteVariants();
    void CountPurchase(const PeriodicOfferVariant& variant, int count);
    bool IsEndless(const PeriodicOfferVariant& variant) const { return _useInfiniteOffers && _variants.back().get() == &variant; }
    bool HasPeriods() const { return TimeSpan(_duration) > TimeSpan::zero(); }
    Timer::Period Period() const;
    std::optional<DateTime> LastPurchase() const;
    bool IsPeriodOver() const;
    std::optional<DateTime> NextPeriod() const;
    void StartPeriodIfDue();
    void OnPeriodPassed();

    DataStructures::UTimeSpan _duration = std::chrono::days(1);         // the length of a period
    bool _useCyclicalExpiration = true;                                 // if true, periods begin at fixed times; otherwise, with the last purchase
    DataStructures::UDateTime _cyclesStartDate;                         // the start of the first period; midnight if not set
    bool _useInfiniteOffers = false;                                    // if true, the last variant can be bought without a limit
    OfferVisualBundle _visual;                                          // the look of all variants
    Rewards::ClaimMetaData _claimMetaData;                              // how the reward is shown after the purchase
    std::vector<std::shared_ptr<PeriodicOfferVariant>> _variants;       // sold one after another, each up to its limit
    std::vector<std::shared_ptr<PeriodicOfferVariant>> _usualVariants;  // only used while remote data are read
    std::shared_ptr<Timer::MomentTimer> _timer;
};

}  // namespace Orvo::UniversalOffers

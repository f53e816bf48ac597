#pragma once

#include "liveops/offers/IBaseOffer.h"
#include "liveops/offers/PricingData.h"

namespace Orvo::UniversalOffers {

// An offer whose reward is already generated, so that it can be saved and gives exactly what it shows. Its price doesn't rise while the player
// advances. It can be bought once.
class OfferInstance : public Engine::Tracked, public IBaseOffer {
public:
    static void Describe(Engine::TypeBuilder<OfferInstance>& type);
    OfferInstance() = default;
    OfferInstance(ABaseOfferDefinitionProvider& provider, const IBaseOffer& offer);

    // Returns the original offer, or null if this version of the game doesn't know it.
    IBaseOffer* Definition() const;
    const Rewards::Reward& RewardInstance() const { return _reward; }
    bool IsSold() const { return _reward && _reward->IsClaimed(); }

    const std::string& OfferID() const override { return _offerID; }
    const PricingData& Pricing() const override;
    const PricingData* FullPricing() const override;
    bool IsAvailable() const override;
    // Returns a copy, so that changes to the result don't change the offer.
    Rewards::Reward GenerateReward() const override { return _reward ? _reward->GetCopy() : nullptr; }
    bool IsDoubled() const override { return Definition() && Definition()->IsDoubled(); }
    int Units() const override { return Definition() ? Definition()->Units() : 1; }
    OfferVisualBundle VisualBundle() const override { return Definition() ? Definition()->VisualBundle() : OfferVisualBundle(); }
    Rewards::ClaimMetaData ClaimMetaData() const override { return Definition() ? Definition()->ClaimMetaData() : nullptr; }
    // Counts the purchase for the original offer, too.
    void CountPurchase(int count) override;

private:
    const PricingData& Fix(const PricingData& pricing, std::optional<PricingData>& fixed) const;

    Engine::Ref<ABaseOfferDefinitionProvider> _provider;
    std::string _offerID;
    Rewards::Reward _reward;
    int _night = 1;                                             // the night for which the prices are calculated, see PayScale
    mutable std::optional<PricingData> _pricing, _fullPricing;  // calculated on the first use
};

}  // namespace Orvo::UniversalOffers

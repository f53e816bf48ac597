#pragma once

#include "liveops/offers/IBaseOffer.h"

namespace Orvo::UniversalOffers {

// An offer whose reward is rolled already, so that it can be saved and gives just what it shows. It is sold once.
class OfferInstance : public Engine::Tracked, public IBaseOffer {
public:
    static void Describe(Engine::TypeBuilder<OfferInstance>& type);
    OfferInstance() = default;
    OfferInstance(ABaseOfferDefinitionProvider& provider, const IBaseOffer& offer);

    // None when this version doesn't know the offer any more.
    IBaseOffer* Definition() const;
    const Rewards::Reward& RewardInstance() const { return _reward; }
    bool IsSold() const { return _reward && _reward->IsClaimed(); }

    const std::string& OfferID() const override { return _offerID; }
    const PricingData& Pricing() const override;
    const PricingData* FullPricing() const override { return Definition() ? Definition()->FullPricing() : nullptr; }
    bool IsAvailable() const override;
    // A copy, so that nothing that is done with it changes what stands here.
    Rewards::Reward GenerateReward() const override { return _reward ? _reward->GetCopy() : nullptr; }
    bool IsDoubled() const override { return Definition() && Definition()->IsDoubled(); }
    int Units() const override { return Definition() ? Definition()->Units() : 1; }
    OfferVisualBundle VisualBundle() const override {
        return Definition() ? Definition()->VisualBundle() : OfferVisualBundle();
    }
    Rewards::ClaimMetaData ClaimMetaData() const override {
        return Definition() ? Definition()->ClaimMetaData() : nullptr;
    }
    // For the offer that it was made of, too.
    void CountPurchase(int by) override;

private:
    Engine::Ref<ABaseOfferDefinitionProvider> _provider;
    std::string _offerID;
    Rewards::Reward _reward;
};

}  // namespace Orvo::UniversalOffers

#pragma once

#include "framework/economy/rewards/ARewardGenerator.h"
#include "liveops/offers/OfferSales.h"
#include "liveops/offers/PricingData.h"

namespace Orvo::UniversalOffers {

// Sells one reward at one price, either once or without a limit. While a sale is on, the sale is the current offer. If several sales are on, the
// first one is used.
class OfferDefinitionProvider : public ABaseOfferDefinitionProvider, public IBaseOffer {
public:
    static void Describe(Engine::TypeBuilder<OfferDefinitionProvider>& type);
    IBaseOffer* GetCurrentBaseOffer() override;
    std::vector<IBaseOffer*> GetAllOffers() override;
    void Initialize() override;
    void Disable() override;

    const std::string& OfferID() const override { return UniqueID(); }
    const PricingData& Pricing() const override { return _pricing; }
    bool IsAvailable() const override { return IsAvailableFor(_pricing); }
    bool IsStillForSale() const override;
    // Returns true if the reward can be bought at this price, such as the price of a sale.
    bool IsAvailableFor(const PricingData& pricing) const;
    Rewards::Reward GenerateReward() const override { return GenerateSingleReward(); }
    bool IsDoubled() const override;
    OfferVisualBundle VisualBundle() const override { return _visual; }
    Rewards::ClaimMetaData ClaimMetaData() const override { return _claimMetaData; }

    // Returns true if the offer was bought at any price since the last reset.
    bool IsPurchased() const;
    // Counts a purchase of a sale, which has its own ID. So an offer that can be bought once counts as bought, even when the sale has ended.
    void CountSale(int count);
    // Generates one unit of the reward.
    virtual Rewards::Reward GenerateSingleReward() const;
    // Reports mistakes for ./play --check.
    void FindMistakes(const Engine::AssetReview& review) const;

protected:
    virtual void OnVariableChanged(DataStructures::AVariable<int>&) { DispatchStateChanged(); }

private:
    void SetUpSales();
    void SetUpRemoteSales();

    PricingData _pricing;                             // the price
    std::shared_ptr<Rewards::ARewardPreset> _reward;  // what the player gets
    OfferVisualBundle _visual;                        // the title, picture and ribbon of the offer
    Rewards::ClaimMetaData _claimMetaData;            // how the reward is shown after the purchase
    bool _oneTimePurchase = false;                    // can only be bought once
    // The buyer gets more than the reward, such as a further reward each day. So the offer is also sold if the reward alone isn't worth the price.
    bool _bringsMore = false;
    bool _doubleFirstPurchase = false;                     // doubles the reward of the first purchase, but not in a sale
    std::vector<std::shared_ptr<ASaleVariant>> _variants;  // sales; the first active one replaces price and look
};

}  // namespace Orvo::UniversalOffers

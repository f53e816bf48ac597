#pragma once

#include "framework/economy/rewards/ARewardGenerator.h"
#include "liveops/offers/OfferSales.h"

namespace Orvo::UniversalOffers {

// One reward at one price, as often as the player can use it, or once. While one of its sales is on, that is sold
// instead; the first one of several.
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
    // A sale sells the same cheaper.
    bool IsAvailableFor(const PricingData& pricing) const;
    Rewards::Reward GenerateReward() const override { return GenerateSingleReward(); }
    bool IsDoubled() const override;
    OfferVisualBundle VisualBundle() const override { return _visual; }
    Rewards::ClaimMetaData ClaimMetaData() const override { return _claimMetaData; }

    // At whatever price, since it was last reset.
    bool IsPurchased() const;
    // It was sold under another ID, as a sale does. What is sold once is sold, though that sale may be gone tomorrow.
    void CountSale(int by);
    // One unit of what it sells.
    virtual Rewards::Reward GenerateSingleReward() const;

private:
    void SetUpSales();
    void OnVariableChanged(DataStructures::AVariable<int>&) { DispatchStateChanged(); }

    PricingData _pricing;
    std::shared_ptr<Rewards::ARewardPreset> _reward;
    OfferVisualBundle _visual;
    Rewards::ClaimMetaData _claimMetaData;
    bool _oneTimePurchase = false;
    bool _bringsMore = false;           // than its reward, such as something each day
    bool _doubleFirstPurchase = false;  // but not that of a sale
    std::vector<std::shared_ptr<ASaleVariant>> _variants;
};

}  // namespace Orvo::UniversalOffers

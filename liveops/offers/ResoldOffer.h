#pragma once

#include "liveops/offers/OfferDisplay.h"
#include "liveops/offers/PricingData.h"

namespace Orvo::UniversalOffers {

// Sells the offer of another provider under additional conditions: once for each stage, a limited number of times in a season, or in a certain order.
// Subclasses save their data about a purchase in RecordPurchase. These data are saved together with the price and the reward.
class AResoldOffer : public Engine::Tracked, public IBaseOffer {
public:
    explicit AResoldOffer(ABaseOfferDefinitionProvider* provider) : _provider(provider) {}
    ABaseOfferDefinitionProvider* Provider() const { return _provider.Get(); }

    const std::string& OfferID() const override;
    const PricingData& Pricing() const override;
    const PricingData* FullPricing() const override { return OriginalOffer() ? OriginalOffer()->FullPricing() : nullptr; }
    bool IsAvailable() const override { return IsOpen() && OriginalOffer() && OriginalOffer()->IsAvailable(); }
    bool IsStillForSale() const override { return IsOpen() && OriginalOffer() && OriginalOffer()->IsStillForSale(); }
    Rewards::Reward GenerateReward() const override { return OriginalOffer() ? OriginalOffer()->GenerateReward() : nullptr; }
    bool IsDoubled() const override { return OriginalOffer() && OriginalOffer()->IsDoubled(); }
    int Units() const override { return OriginalOffer() ? OriginalOffer()->Units() : 1; }
    OfferVisualBundle VisualBundle() const override { return OriginalOffer() ? OriginalOffer()->VisualBundle() : OfferVisualBundle(); }
    Rewards::ClaimMetaData ClaimMetaData() const override { return OriginalOffer() ? OriginalOffer()->ClaimMetaData() : nullptr; }
    std::string DurationTimerID() const override { return OriginalOffer() ? OriginalOffer()->DurationTimerID() : ""; }
    OfferUses Uses() const override { return OriginalOffer() ? OriginalOffer()->Uses() : OfferUses(); }
    void CountPurchase(int count) override;

protected:
    virtual bool IsOpen() const = 0;
    virtual void RecordPurchase(int count) {}

private:
    IBaseOffer* OriginalOffer() const { return _provider ? _provider->GetCurrentBaseOffer() : nullptr; }

    Engine::Ref<ABaseOfferDefinitionProvider> _provider;
    Engine::Ref<IBaseOffer> _lastSoldOffer;  // the last sold offer, which may no longer be the current one
};

// Shows a resold offer in a display, and updates it when the provider's offer changes.
class ResoldOfferController : public View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ResoldOfferController>& type);
    void SetOffer(AResoldOffer* offer);

protected:
    void OnShow() override;

private:
    void Refresh();

    Engine::Ref<OfferDisplay> _display;
    Engine::Ref<AResoldOffer> _offer;
};

}  // namespace Orvo::UniversalOffers

#pragma once

#include "liveops/offers/OfferDisplay.h"

namespace Orvo::UniversalOffers {

// Sells what another offer sells, on terms of its own: once for each stage, so many times in a season, in a certain order. What it has
// to remember of a purchase is in the same save as the price and the goods.
class AResoldOffer : public Engine::Tracked, public IBaseOffer {
public:
    explicit AResoldOffer(ABaseOfferDefinitionProvider* provider) : _provider(provider) {}
    ABaseOfferDefinitionProvider* Provider() const { return _provider.Get(); }

    const std::string& OfferID() const override;
    const PricingData& Pricing() const override;
    const PricingData* FullPricing() const override { return Original() ? Original()->FullPricing() : nullptr; }
    bool IsAvailable() const override { return IsOpen() && Original() && Original()->IsAvailable(); }
    bool StillStands() const override { return IsOpen() && Original() && Original()->StillStands(); }
    Rewards::Reward GenerateReward() const override { return Original() ? Original()->GenerateReward() : nullptr; }
    bool IsDoubled() const override { return Original() && Original()->IsDoubled(); }
    int Units() const override { return Original() ? Original()->Units() : 1; }
    OfferVisualBundle VisualBundle() const override { return Original() ? Original()->VisualBundle() : OfferVisualBundle(); }
    Rewards::ClaimMetaData ClaimMetaData() const override { return Original() ? Original()->ClaimMetaData() : nullptr; }
    std::string DurationTimerID() const override { return Original() ? Original()->DurationTimerID() : ""; }
    OfferUses Uses() const override { return Original() ? Original()->Uses() : OfferUses(); }
    void CountPurchase(int by) override;

protected:
    virtual bool IsOpen() const = 0;
    virtual void Remember(int by) {}

private:
    IBaseOffer* Original() const { return _provider ? _provider->GetCurrentBaseOffer() : nullptr; }

    Engine::Ref<ABaseOfferDefinitionProvider> _provider;
    Engine::Ref<IBaseOffer> _sold;  // the last one, which may not be the current one any more
};

// Has a display show one, and follow what its provider sells.
class ResoldOfferController : public View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ResoldOfferController>& type);
    void SetOffer(AResoldOffer* offer);

protected:
    void OnShow() override;
    void OnHide() override;

private:
    void Follow(bool follow);
    void Refresh();

    Engine::Ref<OfferDisplay> _display;
    Engine::Ref<AResoldOffer> _offer;
};

}  // namespace Orvo::UniversalOffers

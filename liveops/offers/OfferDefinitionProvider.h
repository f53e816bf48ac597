#pragma once

#include "framework/economy/rewards/ARewardGenerator.h"
#include "liveops/offers/IBaseOffer.h"

namespace Orvo::UniversalOffers {

// One reward at one price, as often as the player can use it.
class OfferDefinitionProvider : public ABaseOfferDefinitionProvider, public IBaseOffer {
public:
    static void Describe(Engine::TypeBuilder<OfferDefinitionProvider>& type);
    IBaseOffer* GetCurrentBaseOffer() override { return this; }

    const std::string& OfferID() const override { return UniqueID(); }
    const std::vector<Currencies::CurrencyAmount>& Prices() const override { return _prices; }
    bool IsAvailable() const override;
    Rewards::Reward GenerateReward() const override;

private:
    std::vector<Currencies::CurrencyAmount> _prices;
    std::shared_ptr<Rewards::ARewardPreset> _reward;
};

}  // namespace Orvo::UniversalOffers

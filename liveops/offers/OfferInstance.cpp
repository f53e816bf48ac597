#include "liveops/offers/OfferInstance.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/economy/rewards/RewardWorth.h"

namespace Orvo::UniversalOffers {

OfferInstance::OfferInstance(ABaseOfferDefinitionProvider& provider, const IBaseOffer& offer)
    : _provider(&provider), _offerID(offer.OfferID()), _reward(offer.GenerateReward()) {}

IBaseOffer* OfferInstance::Definition() const { return _provider ? _provider->TryGetOffer(_offerID) : nullptr; }

const PricingData& OfferInstance::Pricing() const {
    static const PricingData notForSale;
    IBaseOffer* definition = Definition();
    return definition ? definition->Pricing() : notForSale;
}

bool OfferInstance::IsAvailable() const {
    auto* claimer = Core::AGame::Service<Rewards::IGlobalRewardClaimer>();
    IBaseOffer* definition = Definition();
    return definition && definition->StillStands() && !IsSold() && Rewards::IsWorthBuying(_reward, Prices()) && claimer && claimer->CanBeFullyClaimed(_reward);
}

void OfferInstance::CountPurchase(int by) {
    if (_reward) _reward->SetClaimed(by > 0);
    if (IBaseOffer* definition = Definition()) definition->CountPurchase(by);
}

void OfferInstance::Describe(Engine::TypeBuilder<OfferInstance>& type) {
    type.Saved("Provider", &OfferInstance::_provider);
    type.Saved("Offer", &OfferInstance::_offerID);
    type.Saved("Def", &OfferInstance::_reward);
}

}  // namespace Orvo::UniversalOffers

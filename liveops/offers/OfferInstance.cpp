/*
 * Keeps a generated offer stable while the definition it came from may change or vanish. The
 * reward is stored in the instance, but the definition is looked up again through the provider and
 * the offer ID whenever it is needed. Prices come from the definition, calculated for the stored
 * night and then cached. Without a definition, the instance has an empty price and isn't
 * available.
 */
#include "liveops/offers/OfferInstance.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/economy/rewards/PayScale.h"
#include "framework/economy/rewards/RewardWorth.h"

namespace Orvo::UniversalOffers {

// Generates the reward once and remembers the current night, so later calls don't depend on the
// player's progress.
OfferInstance::OfferInstance(ABaseOfferDefinitionProvider& provider, const IBaseOffer& offer)
    : _provider(&provider), _offerID(offer.OfferID()), _reward(offer.GenerateReward()), _night(Rewards::PayScale::Night()) {}

IBaseOffer* OfferInstance::Definition() const { return _provider ? _provider->TryGetOffer(_offerID) : nullptr; }

// Calculates a copy of the prices while `then` sets the stored night. An instance made in night 5
// keeps the prices of night 5 when the player is in night 8. Later calls return the cached value,
// even if the definition's prices have changed.
const PricingData& OfferInstance::Fix(const PricingData& pricing, std::optional<PricingData>& fixed) const {
    if (!fixed) {
        Rewards::PayScale::AtNight then(_night);
        fixed = PricingData(pricing).Times(1);
    }
    return *fixed;
}

const PricingData& OfferInstance::Pricing() const {
    // Static, because the function returns a reference, which must outlive the call.
    static const PricingData notForSale;
    IBaseOffer* definition = Definition();
    return definition ? Fix(definition->Pricing(), _pricing) : notForSale;
}

const PricingData* OfferInstance::FullPricing() const {
    IBaseOffer* definition = Definition();
    const PricingData* pricing = definition ? definition->FullPricing() : nullptr;
    return pricing ? &Fix(*pricing, _fullPricing) : nullptr;
}

bool OfferInstance::IsAvailable() const {
    auto* claimer = Core::AGame::Service<Rewards::IGlobalRewardClaimer>();
    IBaseOffer* definition = Definition();
    return definition && definition->IsStillForSale() && !IsSold() && Rewards::IsWorthBuying(_reward, Prices()) && claimer &&
           claimer->CanBeFullyClaimed(_reward);
}

void OfferInstance::CountPurchase(int count) {
    // A count of 1 marks the offer as sold, and -1, used to take back a failed purchase, makes it
    // unsold again.
    if (_reward) _reward->SetClaimed(count > 0);
    if (IBaseOffer* definition = Definition()) definition->CountPurchase(count);
}

// The cached prices aren't saved. After loading, they are calculated again from the saved night.
void OfferInstance::Describe(Engine::TypeBuilder<OfferInstance>& type) {
    type.Saved("Provider", &OfferInstance::_provider);
    type.Saved("Offer", &OfferInstance::_offerID);
    type.Saved("Def", &OfferInstance::_reward);
    type.Saved("Night", &OfferInstance::_night).AtLeast(1);
}

}  // namespace Orvo::UniversalOffers

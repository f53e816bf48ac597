/*
 * Links skins to the offer system: the provider turns its skin into a reward, and the display asks
 * the skin's default offer for what is on sale now.
 */
#include "liveops/offers/SkinOffer.h"

#include "engine/types/Type.h"
#include "game/meta/skins/SkinRewards.h"
#include "liveops/offers/OfferDisplay.h"

namespace Entities::Skins {

Reward SkinOfferProvider::GenerateSingleReward() const { return std::make_shared<SkinRewardInstance>(_skinDefinition.Get()); }

void SkinOfferDisplay::DisplayTargetType(const SkinDisplayData& data) {
    // A skin that isn't live, or whose default offer is of another kind, leaves the offer null.
    auto* provider = data.IsLive ? Engine::As<Orvo::UniversalOffers::ABaseOfferDefinitionProvider>(data.Definition->DefaultOffer()) : nullptr;
    IBaseOffer* offer = provider ? provider->GetCurrentBaseOffer() : nullptr;
    // Null is passed on too, so that the display isn't left with the offer of a skin shown before.
    if (_offer) _offer->SetInstance(offer);
    Orvo::View::SetToggle(_hasOfferToggle, offer && offer->IsAvailable());
}

void SkinOfferProvider::Describe(Engine::TypeBuilder<SkinOfferProvider>& type) {
    type.Base<OfferDefinitionProvider>();
    type.Field("skin", &SkinOfferProvider::_skinDefinition).Needed("HeroSkinDefinition is not set. Set a skin, such as data/skins/heroes/scout.");
}
void SkinOfferDisplay::Describe(Engine::TypeBuilder<SkinOfferDisplay>& type) {
    type.Base<AViewBehaviour>();
    type.Fields<&SkinOfferDisplay::_offer, &SkinOfferDisplay::_hasOfferToggle>();
}

}  // namespace Entities::Skins

#include "liveops/offers/SkinOffer.h"

#include "engine/types/Type.h"
#include "framework/ui/window/WindowDefinition.h"
#include "game/meta/skins/SkinRewards.h"
#include "liveops/offers/OfferDisplay.h"

namespace Entities::Skins {

bool SkinOfferProvider::IsAvailable() const {
    return _skinDefinition && _skinDefinition->SkinData() && !_skinDefinition->IsUnlocked() && OfferDefinitionProvider::IsAvailable();
}

Reward SkinOfferProvider::GenerateSingleReward() const { return std::make_shared<SkinRewardInstance>(_skinDefinition.Get()); }

void SkinOfferDisplay::OnCreate() {
    SkinAtomicDisplay::OnCreate();
    if (_offer) _offer->PurchasedSignal.AddListener({this, &SkinOfferDisplay::OnPurchased});
}

void SkinOfferDisplay::DisplayTargetType(const SkinDisplayData& data) {
    auto* provider = data.IsLive ? Engine::As<Orvo::UniversalOffers::ABaseOfferDefinitionProvider>(data.Definition->DefaultOffer()) : nullptr;
    IBaseOffer* offer = provider ? provider->GetCurrentBaseOffer() : nullptr;
    if (_offer) _offer->SetInstance(offer);
    Level::SetToggle(_hasOfferToggle, offer && offer->IsAvailable());
}

void SkinOfferDisplay::OnPurchased(IBaseOffer& offer) {
    auto* offers = Orvo::UniversalOffers::OfferDefinitionsTranslator::Instance();  // a sale is an offer of its own
    auto* bought = Engine::As<SkinOfferProvider>(offers ? offers->TryGetOfferProvider(offer.OfferID()) : nullptr);
    if (bought && _unlockedWindow) _unlockedWindow->OpenWindow(Engine::Ref(bought->SkinDefinition()));
}

void SkinOfferProvider::Describe(Engine::TypeBuilder<SkinOfferProvider>& type) {
    type.Base<OfferDefinitionProvider>();
    type.Field("skin", &SkinOfferProvider::_skinDefinition);
}
void SkinOfferDisplay::Describe(Engine::TypeBuilder<SkinOfferDisplay>& type) {
    type.Base<AViewBehaviour>();
    type.Field("offer", &SkinOfferDisplay::_offer);
    type.Field("hasOfferToggle", &SkinOfferDisplay::_hasOfferToggle);
    type.Field("unlockedWindow", &SkinOfferDisplay::_unlockedWindow);
}
static const Engine::Described<SkinOfferProvider> offer;
static const Engine::Described<SkinOfferDisplay> display;

}  // namespace Entities::Skins

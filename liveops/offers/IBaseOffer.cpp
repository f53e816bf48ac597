#include "liveops/offers/IBaseOffer.h"

#include "engine/types/Type.h"
#include "framework/ui/widgets/notifications/NotificationHolders.h"

namespace Orvo::UniversalOffers {

IBaseOffer* ABaseOfferDefinitionProvider::TryGetOffer(std::string_view offerID) {
    for (IBaseOffer* offer : GetAllOffers()) {
        if (offer && offer->OfferID() == offerID) return offer;
    }
    return nullptr;
}

void ABaseOfferDefinitionProvider::DispatchStateChanged() {
    UpdateNotification();
    OnStateChangedSignal.Dispatch();
}

void ABaseOfferDefinitionProvider::Initialize() {
    if (_requirement) {
        _requirement->RegisterListeners();
        _requirement->StateChangedSignal().AddListener({this, &ABaseOfferDefinitionProvider::DispatchStateChanged});
    }
    UpdateNotification();
}

void ABaseOfferDefinitionProvider::Disable() {
    if (!_requirement) return;
    _requirement->StateChangedSignal().RemoveListener({this, &ABaseOfferDefinitionProvider::DispatchStateChanged});
    _requirement->UnregisterListeners();
}

void ABaseOfferDefinitionProvider::UpdateNotification() {
    if (!_notificationHolder) return;
    IBaseOffer* offer = GetCurrentBaseOffer();
    _notificationHolder->SetOwnNotificationEnabled(offer && offer->Pricing().Type() == PricingType::Free &&
                                                   offer->IsAvailable());
}

ABaseOfferDefinitionProvider* OfferDefinitionsTranslator::TryGetOfferProvider(std::string_view offerID) const {
    for (const auto& provider : GetDefinitions()) {
        if (provider && provider->TryGetOffer(offerID)) return provider.Get();
    }
    return nullptr;
}

void ABaseOfferDefinitionProvider::Describe(Engine::TypeBuilder<ABaseOfferDefinitionProvider>& type) {
    type.Base<SavedDefinition>();
    type.Field("requirement", &ABaseOfferDefinitionProvider::_requirement);
    type.Field("notificationHolder", &ABaseOfferDefinitionProvider::_notificationHolder);
}
static const Engine::Described<InvalidatedOfferDefinitionProvider> invalidated;
static const Engine::Described<OfferDefinitionsTranslator> translator;

}  // namespace Orvo::UniversalOffers

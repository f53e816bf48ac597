/*
 * Builds the reward that a purchase gives, passes on changes of an offer's requirement, and finds
 * offers by ID or store product. The lookups go through the providers in order, stop at the first
 * match and skip null entries. Initialize starts the listening and Disable ends it, so the two
 * calls belong in pairs.
 */
#include "liveops/offers/IBaseOffer.h"

#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"
#include "framework/economy/rewards/CurrencyRewardsExtensionMethods.h"
#include "framework/economy/rewards/DrawInAdvance.h"
#include "liveops/offers/PricingData.h"

namespace Orvo::UniversalOffers {

const std::vector<Currencies::CurrencyAmount>& IBaseOffer::Prices() const { return Pricing().Prices(); }

Rewards::Reward IBaseOffer::GenerateFullReward() const {
    // Goes through DrawInAdvance under the offer's ID, because calling GenerateReward directly
    // could give another random reward than the one shown.
    Rewards::Reward reward = Rewards::DrawInAdvance(OfferID(), [this] { return GenerateReward(); });
    if (!reward || !IsDoubled()) return reward;
    // Doubles a copy, so that the drawn reward keeps its amounts. If 100 were doubled in place, a
    // later call that got the same object would turn 200 into 400.
    reward = reward->GetCopy();
    Rewards::CurrencyRewardsExtensionMethods::MultiplyCurrencies(reward, 2, true);
    return reward;
}

IBaseOffer* ABaseOfferDefinitionProvider::TryGetOffer(std::string_view offerID) {
    for (IBaseOffer* offer : GetAllOffers()) {
        if (offer && offer->OfferID() == offerID) return offer;
    }
    return nullptr;
}

void ABaseOfferDefinitionProvider::DispatchStateChanged() {
    // The badge comes first, so listeners of the signal run after it was updated.
    _notification.Update();
    OnStateChangedSignal.Dispatch();
}

void ABaseOfferDefinitionProvider::LogRemovedVariants(std::size_t count) const {
    Debug::LogError(
        fmt::format("[RemoteData] Variants of the offer {} that have no ID or no valid price, and so aren't sold: {}", UniqueID(), count));
}

void ABaseOfferDefinitionProvider::Initialize() {
    if (_requirement) _requirement->AddFollower({this, &ABaseOfferDefinitionProvider::DispatchStateChanged}, _subscriptions);
    _notification.ListenTo(*this);
}

void ABaseOfferDefinitionProvider::Disable() {
    _notification.StopListening();
    _subscriptions.End();
}

std::vector<Engine::Ref<ABaseOfferDefinitionProvider>> OfferDefinitionsTranslator::AllProviders() {
    auto providers = HasInstance() ? Instance()->GetDefinitions() : Definitions();
    // The list is a copy, so this leaves the translator's own definitions alone. The lookups below
    // rely on it, as they use each provider without a null check.
    std::erase(providers, nullptr);
    return providers;
}

ABaseOfferDefinitionProvider* OfferDefinitionsTranslator::TryGetOfferProvider(std::string_view offerID) {
    for (const auto& provider : AllProviders()) {
        if (provider->TryGetOffer(offerID)) return provider.Get();
    }
    return nullptr;
}

IBaseOffer* OfferDefinitionsTranslator::TryGetOfferByProductID(std::string_view productID) {
    for (const auto& provider : AllProviders()) {
        for (IBaseOffer* offer : provider->GetAllOffers()) {
            // Needs a non-empty productID. An empty one would match the first offer that has no
            // store product.
            if (offer && offer->Pricing().ProductID() == productID) return offer;
        }
    }
    return nullptr;
}

void ABaseOfferDefinitionProvider::Describe(Engine::TypeBuilder<ABaseOfferDefinitionProvider>& type) {
    type.Base<SavedDefinition>();
    type.Fields<&ABaseOfferDefinitionProvider::_requirement, &ABaseOfferDefinitionProvider::_notification>();
    // Goes through functions because the pricing types are kept inside the notification, not in a
    // field of this class.
    type.Saved(
        "NotifyFilter", [](const ABaseOfferDefinitionProvider& provider) { return provider._notification.PricingTypes(); },
        [](ABaseOfferDefinitionProvider& provider, std::vector<PricingType> types) { provider._notification.SetPricingTypes(std::move(types)); });
}
static const Engine::Described<InvalidatedOfferDefinitionProvider, OfferDefinitionsTranslator> described;

}  // namespace Orvo::UniversalOffers

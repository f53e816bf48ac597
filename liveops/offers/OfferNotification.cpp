/*
 * Keeps a badge in step with whether the provider's current offer can be bought. ListenTo
 * subscribes to the requirement and to the currencies of relevant offers, and each of their
 * changes leads to Update, which sets the badge from IsDue.
 */
#include "liveops/offers/OfferNotification.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/ui/widgets/notifications/NotificationHolders.h"
#include "liveops/offers/IBaseOffer.h"
#include "liveops/offers/PricingData.h"

namespace Orvo::UniversalOffers {

using Core::AGame;
using Currencies::ICurrencyManager;

void OfferNotification::ListenTo(ABaseOfferDefinitionProvider& provider) {
    // Ends the earlier subscriptions first, so that changes for the former provider no longer
    // arrive. Without a holder, the provider stays null and Update does nothing.
    StopListening();
    if (!_holder) return;
    _provider = &provider;
    if (_requirement) _requirement->AddFollower({this, &OfferNotification::Update}, _subscriptions);
    ListenToPrices();
    Update();
}

void OfferNotification::ListenToPrices() {
    auto* currencies = AGame::Service<ICurrencyManager>();
    if (!currencies) return;
    // Covers all offers of the provider, because the current one can change without a new call of
    // ListenTo. The pricing types are read here, so set them before ListenTo.
    for (IBaseOffer* offer : _provider->GetAllOffers()) {
        if (!offer || !std::ranges::count(_pricingTypes, offer->Pricing().Type())) continue;
        for (const auto& price : offer->Prices()) {
            auto* pocket = currencies->GetCurrencyPocket(price.Definition());
            if (pocket) _subscriptions.Listen(pocket->SignalOnCurrencyChange, {this, &OfferNotification::OnCurrencyChanged});
        }
    }
}

void OfferNotification::StopListening() {
    _provider = nullptr;
    _subscriptions.End();
}

void OfferNotification::Update() {
    if (_provider && _holder) _holder->SetOwnNotificationEnabled(IsDue());
}

// Needs a provider, which Update checks.
bool OfferNotification::IsDue() const {
    IBaseOffer* offer = _provider->GetCurrentBaseOffer();
    if (!offer || !std::ranges::count(_pricingTypes, offer->Pricing().Type())) return false;
    auto* currencies = AGame::Service<ICurrencyManager>();
    // An empty price list is affordable even without a currency manager.
    bool isAffordable = offer->Prices().empty() || (currencies && currencies->HasEnoughCurrencyTotal(offer->Prices()));
    return isAffordable && offer->Pricing().HasEnoughOfVariable() && Conditions::ConditionExtensions::TryEvaluate(_requirement) &&
           offer->IsAvailable();
}

void OfferNotification::Describe(Engine::TypeBuilder<OfferNotification>& type) {
    type.Fields<&OfferNotification::_holder, &OfferNotification::_requirement, &OfferNotification::_pricingTypes>();
}

}  // namespace Orvo::UniversalOffers

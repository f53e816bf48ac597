#pragma once

#include "engine/objects/Ref.h"
#include "framework/core/game/Subscriptions.h"
#include "framework/economy/Fwd.h"
#include "liveops/offers/PricingData.h"

namespace Orvo::UniversalOffers {

class ABaseOfferDefinitionProvider;

// Turns a badge on while an offer can be bought. By default only for free offers. Listens to currencies only if the offer costs some.
class OfferNotification : public Engine::Tracked {
public:
    static void Describe(Engine::TypeBuilder<OfferNotification>& type);

    void ListenTo(ABaseOfferDefinitionProvider& provider);
    void StopListening();
    void Update();
    const std::vector<PricingType>& PricingTypes() const { return _pricingTypes; }
    void SetPricingTypes(std::vector<PricingType> types) { _pricingTypes = std::move(types); }

private:
    bool IsDue() const;
    void ListenToPrices();
    void OnCurrencyChanged(Currencies::CurrencyPocket&, const Currencies::CurrencyChange&) { Update(); }

    Engine::Ref<NotificationIcons::GlobalNotificationHolder> _holder;
    std::shared_ptr<Unlockables::IRequirement> _requirement;
    std::vector<PricingType> _pricingTypes{PricingType::Free};

    ABaseOfferDefinitionProvider* _provider = nullptr;  // the owner
    Core::Subscriptions _subscriptions;
};

}  // namespace Orvo::UniversalOffers

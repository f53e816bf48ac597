#pragma once

#include "framework/economy/currencies/CurrencyAmount.h"
#include "framework/ui/window/WindowController.h"
#include "liveops/Fwd.h"
#include "liveops/offers/IBaseOffer.h"

namespace Entities::Shop {

// The amount that the player lacks, and the offer that sells it.
struct MissingMoney {
    Orvo::Currencies::CurrencyAmount Amount;
    Engine::Ref<Orvo::UniversalOffers::ABaseOfferDefinitionProvider> Offer;
};

using MerchantsOffers = std::vector<Engine::Ref<Orvo::UniversalOffers::ABaseOfferDefinitionProvider>>;
// Returns the cheapest current offer that contains at least the missing amount. If there is none, returns the offer with the largest amount. Only
// considers offers that are paid with currencies. Returns null if none of them contains the currency.
Orvo::UniversalOffers::ABaseOfferDefinitionProvider* FindOfferFor(const Orvo::Currencies::CurrencyAmount& missing, const MerchantsOffers& offers);

// Sells the offer, and closes after the purchase.
class MissingMoneyWindow : public Orvo::View::WindowController<MissingMoney> {
public:
    static void Describe(Engine::TypeBuilder<MissingMoneyWindow>& type);

protected:
    void OnCreate() override;
    void PrepareToOpenWindow(const MissingMoney& missing) override;

private:
    void OnPurchased(Orvo::UniversalOffers::IBaseOffer&) { CloseWindow(); }
    void GoToShop();

    Engine::Ref<Orvo::Currencies::CurrencyDisplay> _missing;
    Engine::Ref<Orvo::UniversalOffers::OfferController> _offer;
    Engine::Ref<Orvo::UniversalOffers::OfferDisplay> _card;
    Engine::Ref<Engine::StageObject> _tooLittle;  // visible if the offer contains less than the missing amount
    Engine::Ref<Engine::Button> _shopButton;      // opens the shop, where the currency may also be earned
};

}  // namespace Entities::Shop

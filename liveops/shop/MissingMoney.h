#pragma once

#include "framework/economy/currencies/CurrencyAmount.h"
#include "framework/ui/window/WindowController.h"
#include "liveops/offers/IBaseOffer.h"

namespace Engine {
class Button;
}
namespace Orvo::Currencies {
class CurrencyDisplay;
}
namespace Orvo::UniversalOffers {
class OfferController;
class OfferDisplay;
}  // namespace Orvo::UniversalOffers

namespace Entities::Shop {

// What the player lacks, and what the merchant sells him for it.
struct MissingMoney {
    Orvo::Currencies::CurrencyAmount Amount;
    Engine::Ref<Orvo::UniversalOffers::ABaseOfferDefinitionProvider> Offer;
};

// The cheapest of the offers that bring enough, as they are sold at the moment; or the one that brings the most. None where none brings any.
using MerchantsOffers = std::vector<Engine::Ref<Orvo::UniversalOffers::ABaseOfferDefinitionProvider>>;
Orvo::UniversalOffers::ABaseOfferDefinitionProvider* FindOfferFor(const Orvo::Currencies::CurrencyAmount& missing, const MerchantsOffers& offers);

// Sells it, and closes when he has it.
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
    Engine::Ref<Engine::Button> _shopButton;  // where he may earn it, too
};

}  // namespace Entities::Shop

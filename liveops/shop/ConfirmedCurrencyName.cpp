#include "liveops/shop/ConfirmedCurrencyName.h"

#include "engine/types/Type.h"
#include "framework/core/localization/LocalizeStringEvent.h"
#include "liveops/shop/ShopManager.h"

namespace Entities::Shop {

void ConfirmedCurrencyName::OnEnable() {
    auto* shop = Orvo::Core::AGame::Service<ShopManager>();
    auto* text = GetComponent<Orvo::Localization::LocalizeStringEvent>();
    auto* currency = shop ? shop->ConfirmedCurrency() : nullptr;
    if (text && currency) text->SetParameterValue("CURRENCY", currency->CurrencyTitle().GetLocalizedString());
}

static const Engine::Described<ConfirmedCurrencyName> described;

}  // namespace Entities::Shop

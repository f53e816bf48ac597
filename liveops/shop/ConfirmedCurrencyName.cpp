#include "engine/objects/Component.h"
#include "engine/tasks/Task.h"
#include "engine/types/Type.h"
#include "framework/core/localization/Locale.h"
#include "framework/core/localization/LocalizeStringEvent.h"
#include "liveops/shop/ShopManager.h"

namespace Entities::Shop {

// Replaces {CURRENCY} and {AMOUNT} in the text component of the same object. The player must confirm purchases that cost at least this amount of the
// currency.
class ConfirmedCurrencyName : public Engine::Component {
protected:
    void OnEnable() override;

private:
    void Refresh() { ShowName(); }
    Engine::Task<> ShowName();
};

void ConfirmedCurrencyName::OnEnable() {
    Orvo::Localization::Locale::Changed().AddListener({this, &ConfirmedCurrencyName::Refresh});
    ShowName();
}

// Waits for the shop, because windows are created before it.
Engine::Task<> ConfirmedCurrencyName::ShowName() {
    auto& shop = co_await Orvo::Core::AGame::WaitForService<ShopManager>();
    auto* text = GetComponent<Orvo::Localization::LocalizeStringEvent>();
    auto* currency = shop.Confirmation().TargetCurrency.Get();
    if (!text || !currency) co_return;
    text->SetParameterValue("AMOUNT", std::to_string(std::max(shop.Confirmation().MinimumAmount, 1)));
    text->SetParameterValue("CURRENCY", currency->CurrencyTitle().GetLocalizedString());
}

static const Engine::Described<ConfirmedCurrencyName> described;

}  // namespace Entities::Shop

#include "engine/objects/Component.h"
#include "engine/tasks/Task.h"
#include "engine/types/Type.h"
#include "framework/core/localization/Locale.h"
#include "framework/core/localization/LocalizeStringEvent.h"
#include "liveops/shop/ShopManager.h"

namespace Entities::Shop {

// Replaces {CURRENCY} and {AMOUNT} in a text. The player must confirm purchases that cost at least this amount of the
// currency.
class ConfirmedCurrencyName : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ConfirmedCurrencyName>& type) {
        type.Field<&ConfirmedCurrencyName::_text>().Placeholders({"AMOUNT", "CURRENCY"}).Needed();
    }

protected:
    void OnEnable() override;

private:
    void Refresh() { ShowName(); }
    Engine::Task<> ShowName();

    Engine::Ref<Orvo::Localization::LocalizeStringEvent> _text;
};

void ConfirmedCurrencyName::OnEnable() {
    Orvo::Localization::Locale::Changed().AddListener({this, &ConfirmedCurrencyName::Refresh});
    ShowName();
}

// Waits for the shop, because windows are created before it.
Engine::Task<> ConfirmedCurrencyName::ShowName() {
    auto& shop = co_await Orvo::Core::AGame::WaitForService<ShopManager>();
    auto* currency = shop.Confirmation().TargetCurrency.Get();
    if (!_text || !currency) co_return;
    _text->SetParameterValue("AMOUNT", std::to_string(std::max(shop.Confirmation().MinimumAmount, 1)));
    _text->SetParameterValue("CURRENCY", currency->CurrencyTitle().GetLocalizedString());
}

}  // namespace Entities::Shop

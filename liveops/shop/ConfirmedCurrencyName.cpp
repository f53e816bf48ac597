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
    void OnEnable() override {
        Orvo::Localization::Locale::Changed().AddListener({this, &ConfirmedCurrencyName::Refresh});
        ShowName();
    }

private:
    void Refresh() { ShowName(); }
    // Waits for the shop, because windows are created before it.
    Engine::Task<> ShowName() {
        auto& shop = co_await Orvo::Core::AGame::WaitForService<ShopManager>();
        auto* currency = shop.Confirmation().TargetCurrency.Get();
        if (!_text || !currency) co_return;
        _text->SetParameterValue("AMOUNT", std::to_string(std::max(shop.Confirmation().MinimumAmount, 1)));
        _text->SetParameterValue("CURRENCY", currency->CurrencyTitle().GetLocalizedString());
    }

    Engine::Ref<Orvo::Localization::LocalizeStringEvent> _text;
};

}  // namespace Entities::Shop

#include "framework/economy/currencies/HasEnoughCurrencyRequirement.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"

namespace Entities::Utils {

using Orvo::Core::AGame;
using Orvo::Currencies::ICurrencyManager;

void HasEnoughCurrencyRequirement::RegisterListeners() {
    AGame::AddOnServiceCallback<ICurrencyManager>({this, &HasEnoughCurrencyRequirement::OnCurrencies});
}

void HasEnoughCurrencyRequirement::OnCurrencies(ICurrencyManager& currencies) {
    auto* pocket = currencies.GetCurrencyPocket(_currencyAmount.Definition());
    if (pocket) pocket->SignalOnCurrencyChange.AddListener({this, &HasEnoughCurrencyRequirement::OnChanged});
}

void HasEnoughCurrencyRequirement::UnregisterListeners() {
    AGame::RemoveOnServiceCallback<ICurrencyManager>({this, &HasEnoughCurrencyRequirement::OnCurrencies});
    auto* currencies = AGame::Service<ICurrencyManager>();
    auto* pocket = currencies ? currencies->GetCurrencyPocket(_currencyAmount.Definition()) : nullptr;
    if (pocket) pocket->SignalOnCurrencyChange.RemoveListener({this, &HasEnoughCurrencyRequirement::OnChanged});
}

bool HasEnoughCurrencyRequirement::GetValue() const {
    auto* currencies = AGame::Service<ICurrencyManager>();
    return currencies && currencies->HasEnoughCurrency(_currencyAmount);
}

void HasEnoughCurrencyRequirement::Describe(Engine::TypeBuilder<HasEnoughCurrencyRequirement>& type) {
    type.Base<ABoolRequirement>();
    type.Field<&HasEnoughCurrencyRequirement::_currencyAmount>();
    type.Saved("CurrencyAmount", &HasEnoughCurrencyRequirement::_currencyAmount);
}
static const Engine::Described<HasEnoughCurrencyRequirement> described;

}  // namespace Entities::Utils

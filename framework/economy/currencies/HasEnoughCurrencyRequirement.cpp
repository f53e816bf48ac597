/*
 * Ties a requirement to the player's real balance. GetValue asks the currency manager anew on each
 * call and stores no result, while the listener signals that the balance has changed.
 */
#include "framework/economy/currencies/HasEnoughCurrencyRequirement.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"

namespace Entities::Utils {

using Orvo::Core::AGame;
using Orvo::Currencies::ICurrencyManager;

void HasEnoughCurrencyRequirement::RegisterListeners() {
    WhenService<ICurrencyManager>([this](ICurrencyManager& currencies) {
        // Listens to the real value, not the displayed one, so a running animation doesn't matter.
        // Without a pocket, nothing is listened to.
        if (auto* pocket = currencies.GetCurrencyPocket(_currencyAmount.Definition())) ListenTo(pocket->SignalOnCurrencyChange);
    });
}

bool HasEnoughCurrencyRequirement::GetValue() const {
    auto* currencies = AGame::Service<ICurrencyManager>();
    // Without a currency manager the requirement isn't met, even for an amount of 0.
    return currencies && currencies->HasEnoughCurrency(_currencyAmount);
}

void HasEnoughCurrencyRequirement::Describe(Engine::TypeBuilder<HasEnoughCurrencyRequirement>& type) {
    type.Base<ABoolRequirement>();
    type.BothCapitalized<&HasEnoughCurrencyRequirement::_currencyAmount>().field.Needed("Set the currency and the amount that the player needs.");
    type.Check([](const HasEnoughCurrencyRequirement& requirement) {
        return requirement._currencyAmount.IsFree() ? "Each player has this. Set an amount of 1 or more." : "";
    });
}

}  // namespace Entities::Utils

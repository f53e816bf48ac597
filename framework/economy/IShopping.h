#pragma once

#include "engine/tasks/Task.h"
#include "framework/core/game/IService.h"
#include "framework/economy/currencies/CurrencyAmount.h"

namespace Orvo::Currencies {

// Skipped means that there was nothing to ask.
enum class PurchaseConfirmResult { Skipped = 0, Denied = 1, Confirmed = 2 };

// What features that sell something ask of the shop.
class IShopping : public Core::IService {
public:
    // Where the player gets more of a currency, or at its beginning. False when the shop doesn't open, as for a currency that
    // isn't sold.
    virtual bool OpenShop(ABaseCurrencyDefinition* currency = nullptr) = 0;
    // The same for who needs so much more of it: what would do comes up at once, if there is such a thing.
    virtual bool OfferMissing(const CurrencyAmount& missing) { return OpenShop(missing.Definition()); }
    // What he has asked for isn't to be had any more, or not at that price.
    virtual void SayNotSold() {}
    // Asks before much is spent. Check everything again afterwards: time has passed.
    virtual Engine::Task<PurchaseConfirmResult> ConfirmPrice(std::vector<CurrencyAmount> prices) = 0;

    // The same where there may be no shop; then no price needs confirming.
    static bool TryOpenShop(ABaseCurrencyDefinition* currency);
    // For the first of these prices that the player can't pay; true when there is one.
    static bool TryOpenShopForMissing(std::span<const CurrencyAmount> prices);
    static void TrySayNotSold();
    static Engine::Task<PurchaseConfirmResult> TryShowAndWaitConfirmAsync(std::vector<CurrencyAmount> prices);
};

}  // namespace Orvo::Currencies

#pragma once

#include "engine/tasks/Task.h"
#include "framework/core/game/IService.h"
#include "framework/economy/currencies/CurrencyAmount.h"
#include "framework/economy/rewards/IRewardInstance.h"

namespace Orvo::Currencies {

// Skipped means that the price didn't need a confirmation.
enum class PurchaseConfirmResult { Skipped = 0, Denied = 1, Confirmed = 2 };

// Describes what the player gets for a price. The question about the price shows it. Both members are optional.
struct Goods {
    std::string Name;
    Rewards::Reward Reward;
};

// Lets other features open the shop, and ask the player to confirm a price.
class IShopping : public Core::IService {
public:
    // Opens the shop at the offers for currency, or at its start if currency is null. Returns false if the shop doesn't open, for example because
    // the currency isn't sold.
    virtual bool OpenShop(ABaseCurrencyDefinition* currency = nullptr) = 0;
    // Opens the shop so that the player can buy the missing amount. If a single offer contains enough of the currency, may show only this offer.
    virtual bool OfferMissing(const CurrencyAmount& missing) { return OpenShop(missing.Definition()); }
    // Returns whether the player can buy the currency now.
    virtual bool Sells(const ABaseCurrencyDefinition* currency) const { return true; }
    // Tells the player that the chosen item is no longer available, or no longer at the shown price.
    virtual void ShowNotSold() {}
    // Asks the player to confirm a high price. Check all conditions again afterwards, because they may have changed in the meantime.
    virtual Engine::Task<PurchaseConfirmResult> ConfirmPrice(std::vector<CurrencyAmount> prices, Goods goods) = 0;

    // The static functions work even if there is no shop service. In that case no shop opens, and prices don't need a confirmation.
    static bool TryOpenShop(ABaseCurrencyDefinition* currency);
    // Opens the shop for a price that the player can't pay. Returns true if there is such a price. If one of the missing currencies isn't sold, tells
    // the player about this one, because the others alone don't help.
    static bool TryOpenShopForMissing(std::span<const CurrencyAmount> prices);
    static void TryShowNotSold();
    static Engine::Task<PurchaseConfirmResult> TryShowAndWaitConfirmAsync(std::vector<CurrencyAmount> prices, Goods goods = {});
};

}  // namespace Orvo::Currencies

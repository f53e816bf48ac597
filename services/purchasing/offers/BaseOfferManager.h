#pragma once

#include "framework/core/definitions/EnhancedDataSheet.h"
#include "framework/core/game/AServiceManager.h"
#include "framework/economy/Fwd.h"
#include "framework/economy/currencies/CurrencyAmount.h"
#include "framework/economy/rewards/IRewardInstance.h"

// Simple offers: a reward at a fixed price, for products of the store and for players who lack a currency. liveops/offers contains the
// merchant's limited offers.
namespace Orvo::Offers {

class AOfferDefinition {
public:
    static void Describe(Engine::TypeBuilder<AOfferDefinition>& type);
    virtual ~AOfferDefinition() = default;

    const std::string& OfferID() const { return _offerID; }
    const std::shared_ptr<Rewards::ARewardPreset>& RewardPreset() const { return _reward; }
    // Returns the same random reward until the offer is bought (see DrawInAdvance), or null if there is nothing to grant.
    // Each unit of one purchase has its own reward.
    Rewards::Reward CreateReward(int unit = 0) const;
    // Returns how much of a currency the offer grants.
    int AmountOf(const Currencies::ABaseCurrencyDefinition* currency) const;

private:
    std::string _offerID;
    std::shared_ptr<Rewards::ARewardPreset> _reward;
};

// An offer for real money. Its ID is that of the product.
class IAPOfferDefinition : public AOfferDefinition {};
class VirtualCurrencyOfferDefinition : public AOfferDefinition {
public:
    static void Describe(Engine::TypeBuilder<VirtualCurrencyOfferDefinition>& type);
    // Returns the price. If _nights is set, it depends on what the player currently earns by winning one night of the game (see PayScale).
    Currencies::CurrencyAmount GetPrice() const;
    // Returns true if the offer has a price and a reward that this version of the game knows.
    bool IsComplete() const;

private:
    void SetPrice(const Currencies::CurrencyAmount& price) {
        _price = price;
        _nights = 0;
    }

    Currencies::CurrencyAmount _price;
    double _nights = 0;  // if set, the price is what the player earns by winning this many nights
};

// A list of offers.
class BasicOfferGenerator : public Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<BasicOfferGenerator>& type);

    const IAPOfferDefinition* GetIAPOffer(std::string_view offerID) const;
    const VirtualCurrencyOfferDefinition* GetVirtualCurrencyOffer(std::string_view offerID) const;
    std::vector<std::string> ExchangeIDs() const;
    // Returns the smallest offer that grants enough, or otherwise the largest one. If two are equal, the one for virtual currency is
    // preferred.
    const AOfferDefinition* GetClosestOfferForCurrency(const Currencies::CurrencyAmount& need) const;
    static const AOfferDefinition* Closest(const Currencies::CurrencyAmount& need, const AOfferDefinition* first, const AOfferDefinition* second);

private:
    std::vector<IAPOfferDefinition> _realCurrencyOffers;
    std::vector<VirtualCurrencyOfferDefinition> _virtualCurrencyOffers;
};

// The context of the window for missing currencies. The offers belong to data sheets, so the pointers stay valid.
struct NeededOffers {
    std::vector<Currencies::CurrencyAmount> Missing;
    std::vector<const AOfferDefinition*> Offers;
};

class BaseOfferManager : public Core::AServiceManager<BaseOfferManager> {
public:
    static void Describe(Engine::TypeBuilder<BaseOfferManager>& type);

    const IAPOfferDefinition* GetRealCurrencyOffer(std::string_view offerID) const;
    const VirtualCurrencyOfferDefinition* GetVirtualCurrencyOffer(std::string_view offerID) const;
    const AOfferDefinition* TryGetCurrencyOffer(const Currencies::CurrencyAmount& forAmount) const;
    // Opens a window with the best offer for each currency. Returns false if there is none.
    bool DisplayOffer(std::vector<Currencies::CurrencyAmount> currenciesNeeded) const;

private:
    std::vector<Engine::Ref<BasicOfferGenerator>> _offerGenerators;
    std::vector<Engine::Ref<BasicOfferGenerator>> _currencyOfferGenerators;  // offers for players who lack a currency
    Engine::Ref<View::WindowDefinition> _singleOfferWindow;
};

}  // namespace Orvo::Offers

#pragma once

#include "framework/core/definitions/EnhancedDataSheet.h"
#include "framework/core/game/AServiceManager.h"
#include "framework/economy/currencies/CurrencyAmount.h"
#include "framework/economy/rewards/IRewardInstance.h"

namespace Orvo::Rewards {
class ARewardPreset;
}
namespace Orvo::View {
class WindowDefinition;
}

// Offers in their simplest form: something at one price. The store's products have theirs here, and so has whoever lacks a currency. The
// merchant's, which come and go, are those of liveops/offers.
namespace Orvo::Offers {

class AOfferDefinition {
public:
    static void Describe(Engine::TypeBuilder<AOfferDefinition>& type);
    virtual ~AOfferDefinition() = default;

    const std::string& OfferID() const { return _offerID; }
    // Returns the same random reward until the offer is bought (see ShownRoll), or null if there is nothing to give. Each unit of one purchase has its
    // own roll.
    Rewards::Reward CreateReward(int unit = 0) const;
    // How much it gives of a currency.
    int AmountOf(const Currencies::ABaseCurrencyDefinition* currency) const;

private:
    std::string _offerID;
    std::shared_ptr<Rewards::ARewardPreset> _reward;
};

// For real money: its ID is that of the product.
class IAPOfferDefinition : public AOfferDefinition {};
class VirtualCurrencyOfferDefinition : public AOfferDefinition {
public:
    static void Describe(Engine::TypeBuilder<VirtualCurrencyOfferDefinition>& type);
    // A price in nights is calculated from the player's frontier now.
    Currencies::CurrencyAmount GetPrice() const;

private:
    Currencies::CurrencyAmount _price;
    double _nights = 0;  // in place of the price: what so many won nights pay
};

// A list of them.
class BasicOfferGenerator : public Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<BasicOfferGenerator>& type);

    const IAPOfferDefinition* GetIAPOffer(std::string_view offerID) const;
    const VirtualCurrencyOfferDefinition* GetVirtualCurrencyOffer(std::string_view offerID) const;
    // The one that gives hardly more than is needed, or else the most. Of two alike it is the one that takes no real money.
    const AOfferDefinition* GetClosestOfferForCurrency(const Currencies::CurrencyAmount& need) const;
    static const AOfferDefinition* Closest(const Currencies::CurrencyAmount& need, const AOfferDefinition* first, const AOfferDefinition* second);

private:
    std::vector<IAPOfferDefinition> _realCurrencyOffers;
    std::vector<VirtualCurrencyOfferDefinition> _virtualCurrencyOffers;
};

// What the window for missing currencies is opened with. The offers stand in sheets, and stay.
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
    // Opens a window with an offer for each that helps. False when none does.
    bool DisplayOffer(std::vector<Currencies::CurrencyAmount> currenciesNeeded) const;

private:
    std::vector<Engine::Ref<BasicOfferGenerator>> _offerGenerators;
    std::vector<Engine::Ref<BasicOfferGenerator>> _currencyOfferGenerators;  // for those who lack something
    Engine::Ref<View::WindowDefinition> _singleOfferWindow;
};

}  // namespace Orvo::Offers

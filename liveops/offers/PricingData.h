#pragma once

#include "framework/economy/currencies/CurrencyAmount.h"
#include "framework/saving/variables/AVariable.h"
#include "services/purchasing/ProductID.h"

namespace Orvo::UniversalOffers {

// The kind of price of an offer. An offer with an undefined type can't be bought.
enum class PricingType { Undefined = 0, VirtualCurrency = 1, RealCurrency = 2, Advert = 3, Free = 4, Variable = 5, AdvertVirtualCurrency = 6 };

// Defines whether a player can use a token instead of watching ads: after the usual question, never, or without a question.
enum class AdSkipOverride { NoOverride = 0, Video = 1, Skip = 2 };

// The price of an offer: amounts of currencies, after a number of ads. Or real money, in which case the store defines the amount.
class PricingData {
public:
    static void Describe(Engine::TypeBuilder<PricingData>& type);
    PricingData() = default;
    explicit PricingData(Purchasing::ProductID product) : _type(PricingType::RealCurrency), _product(std::move(product)) {}
    explicit PricingData(std::vector<Currencies::CurrencyAmount> prices) : _type(PricingType::VirtualCurrency), _prices(std::move(prices)) {}
    // Returns a copy with these fixed prices, even if the price of this object depends on the player's progress.
    PricingData WithPrices(std::vector<Currencies::CurrencyAmount> prices) const;
    // Returns the price of this number of units.
    PricingData Times(int units) const;

    PricingType Type() const { return _type; }
    // If the price is defined in nights (see _nights), calculates it on each call, because it depends on the highest stage that the player has won.
    const std::vector<Currencies::CurrencyAmount>& Prices() const;
    int VideoCount() const;
    // Returns false if the type is undefined, or if an offer for currencies has no price.
    bool IsComplete() const;
    AdSkipOverride AdSkip() const { return _adSkip; }
    bool IsEmpty() const { return _type == PricingType::Undefined && _prices.empty() && _nights == 0 && !_variable; }
    // Returns the ID of the store's product, or an empty string if the offer isn't sold for real money.
    std::string ProductID() const { return _type == PricingType::RealCurrency ? _product.ID() : ""; }
    // Returns the variable from which the price is taken, such as the stamps on a card. Returns null for other types of prices.
    DataStructures::AVariable<int>* Variable() const { return _type == PricingType::Variable ? _variable.Get() : nullptr; }
    int VariablePrice() const { return _variablePrice; }
    bool HasEnoughOfVariable() const;
    void PayVariable(int times) const;  // takes the price of this number of purchases; -1 pays one purchase back

    // Reports mistakes for ./play --check. path is the place of the pricing in the data of the offer. If hasExtraPrices is true, the offer adds
    // other prices, so this one may be empty.
    void FindMistakes(const std::string& path, const Engine::AssetReview& review, bool hasExtraPrices = false) const;
    // Returns an amount of the usual pricing that this pricing of a sale doesn't reduce, or null. Ignores prices that are defined in nights.
    const Currencies::CurrencyAmount* FindUnreduced(const PricingData& fullPricing) const;

private:
    void RejectInvalidPrice();
    void BeginReading();
    void FinishReading();
    void AddPrice(const Currencies::CurrencyAmount& price) { AddPrices({price}); }
    void AddPrices(const std::vector<Currencies::CurrencyAmount>& prices);
    void SetVariable(const Engine::Ref<DataStructures::AVariable<int>>& variable) { _variable = variable; }
    void SetVariablePrice(int price);

    PricingType _type = PricingType::Undefined;
    Purchasing::ProductID _product;
    mutable std::vector<Currencies::CurrencyAmount> _prices;
    double _nights = 0;  // if set, replaces _prices: the price is the reward for winning this number of nights (stages)
    int _advertCount = 1;
    AdSkipOverride _adSkip = AdSkipOverride::NoOverride;
    Engine::Ref<DataStructures::AVariable<int>> _variable;
    int _variablePrice = 1;
    // Only used while remote data are read.
    std::shared_ptr<const PricingData> _usualPricing;
    bool _hasNewPrices = false;  // true after the first price has replaced the usual ones
    bool _hasInvalidPrice = false;
};

}  // namespace Orvo::UniversalOffers

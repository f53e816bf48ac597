#pragma once

#include "framework/economy/currencies/CurrencyPrices.h"
#include "framework/saving/GlobalData.h"

namespace Orvo::Rewards {

// Converts a number of nights (stages of the campaign) into money. A later night pays more than an earlier one. So designers write rewards and prices
// as a number of nights, and these keep their worth during the whole campaign: 0.5 is half of the pay for the first night that the player hasn't won
// yet.
class PayScale : public Data::AGlobalDataObject<PayScale> {
public:
    static void Describe(Engine::TypeBuilder<PayScale>& type);

    // Returns the pay for `nights` won nights, rounded up to a simple number, such as 150 instead of 147. The amount has no currency if the game has
    // no PayScale.
    static Currencies::CurrencyAmount RewardFor(double nights);
    // Returns the price for the pay of `nights` won nights, rounded down to a simple number, such as 145 instead of 147. Rewards are rounded up and
    // prices down, so that nothing that is sold is worth less than its price.
    static Currencies::CurrencyAmount PriceFor(double nights);
    // Returns the exact pay for one won night. The amount has no currency if the game has no PayScale.
    static Currencies::CurrencyAmount PayOfNight();

    // Returns the number of the night for which all amounts are calculated: the first one that the player hasn't won yet.
    static int Night();

    // While an instance exists, all amounts are calculated for `night` instead of the first night that the player hasn't won. Used to check the data
    // without a running game, and for prices that stay the same while the player advances.
    class AtNight {
    public:
        explicit AtNight(int night) : _before(std::exchange(_nightOverride, night)) {}
        ~AtNight() { _nightOverride = _before; }
        AtNight(const AtNight&) = delete;
        AtNight& operator=(const AtNight&) = delete;

    private:
        int _before;
    };

private:
    inline static int _nightOverride = 0;  // the night of the current AtNight instance; 0 if there is no instance

    // The pay for a won night is the sum of these prices. Their level is the index of the night, which starts at 0.
    std::vector<Engine::Ref<Currencies::ALevelPricingDefinition>> _wonNight;
};

}  // namespace Orvo::Rewards

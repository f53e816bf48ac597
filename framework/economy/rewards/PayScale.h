#pragma once

#include "framework/economy/currencies/CurrencyPrices.h"
#include "framework/saving/GlobalData.h"

namespace Orvo::Rewards {

// Converts a number of won nights into money. Designers write rewards and prices as such a number, so that they keep their worth
// while the player earns more from night to night: 0.5 is half of what a won night pays at the player's frontier.
class PayScale : public Data::AGlobalDataObject<PayScale> {
public:
    static void Describe(Engine::TypeBuilder<PayScale>& type);

    // Returns what `nights` won nights pay now, rounded up to a number that reads well. Without a scale, the amount has no currency.
    static Currencies::CurrencyAmount RewardFor(double nights);
    // The same, rounded down. Rewards and prices are rounded in the player's favour, so that nothing that is sold is worth less than its price.
    static Currencies::CurrencyAmount PriceFor(double nights);
    // Returns the exact amount for one night. Empty without a scale.
    static Currencies::CurrencyAmount PayOfNight();

    // Sets the frontier for as long as an instance exists, such as for a check of the data without a running game.
    class AtNight {
    public:
        explicit AtNight(int night) : _before(std::exchange(_supposedNight, night)) {}
        ~AtNight() { _supposedNight = _before; }
        AtNight(const AtNight&) = delete;
        AtNight& operator=(const AtNight&) = delete;

    private:
        int _before;
    };

private:
    inline static int _supposedNight = 0;  // 0 means the player's actual frontier

    // The parts of a night's pay, which are added up. Each defines a price for the index of the night.
    std::vector<Engine::Ref<Currencies::ALevelPricingDefinition>> _wonNight;
};

}  // namespace Orvo::Rewards

#pragma once

#include <optional>

#include "framework/economy/currencies/CurrencyAmount.h"
#include "framework/economy/rewards/IRewardInstance.h"
#include "framework/saving/GlobalData.h"

namespace Orvo::Rewards {

// A reward that the player may have already, such as a skin or a membership.
class IOwnableReward {
public:
    virtual ~IOwnableReward() = default;
    // Also when he can have it for nothing, or when a second one would change nothing.
    virtual bool IsOwned() const = 0;
};

// A reward that has a price of its own.
class IPricedReward {
public:
    virtual ~IPricedReward() = default;
    // In gems, and only for what the player can still use of it. None where nobody has set a price.
    virtual std::optional<double> Worth() const = 0;
};

// What the merchant takes for single things, in gems, so that he never sells them dearer together.
class PriceList : public Data::AGlobalDataObject<PriceList> {
public:
    static void Describe(Engine::TypeBuilder<PriceList>& type);
    static std::optional<double> WorthOf(const Engine::DataSheet* thing, double amount);
    std::optional<double> PriceOf(const Engine::DataSheet& thing, double amount) const;

private:
    struct Entry {
        static void Describe(Engine::TypeBuilder<Entry>& type);
        double PriceOfOne() const;
        std::vector<Engine::Ref<Engine::DataSheet>> Things;
        double Gems = 0;
        bool IsForNight = false;  // if true, Gems is the price of the amount that a won night pays, not of one piece
    };
    std::vector<Entry> _prices;
};

// What the player gets out of it. None where something in it has no price, such as a new hero: that is worth what he is asked for it.
std::optional<double> WorthOf(const Reward& reward);
std::optional<double> WorthOf(std::span<const Currencies::CurrencyAmount> prices);  // the same for what he pays

// Whether it holds anything that the player hasn't got, and as much of it as he would pay for. Nobody sells what doesn't, be it for money, gems
// or a video.
bool IsWorthBuying(const Reward& reward, std::span<const Currencies::CurrencyAmount> prices = {});
// That price, or less where the reward isn't worth it.
Currencies::CurrencyAmount FairPrice(const Currencies::CurrencyAmount& price, const Reward& reward);

}  // namespace Orvo::Rewards

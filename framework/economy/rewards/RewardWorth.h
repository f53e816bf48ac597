#pragma once

#include <optional>

#include "framework/economy/currencies/CurrencyAmount.h"
#include "framework/economy/rewards/IRewardInstance.h"
#include "framework/saving/GlobalData.h"

namespace Orvo::Rewards {

// A reward that the player may already own, such as a skin or a membership.
class IOwnableReward {
public:
    virtual ~IOwnableReward() = default;
    // Returns whether the player owns the reward. Also returns true if the player can get the reward for free, or if getting it again would have no
    // effect.
    virtual bool IsOwned() const = 0;
    // Takes the reward back because its purchase was refunded, or returns it if the purchase is valid again. Does nothing if that isn't possible.
    virtual void SetOwned(bool isOwned) const {}
};

// A reward that can be valued in gems.
class IPricedReward {
public:
    virtual ~IPricedReward() = default;
    // Returns the value in gems. Parts that the player can't use any more have no value. Returns nullopt if no price is defined.
    virtual std::optional<double> Worth() const = 0;
};

// The prices of single items in gems, as in the shop. They ensure that a bundle never costs more than its items.
class PriceList : public Data::AGlobalDataObject<PriceList> {
public:
    static void Describe(Engine::TypeBuilder<PriceList>& type);
    static std::optional<double> WorthOf(const Engine::DataSheet* sheet, double amount);
    std::optional<double> PriceOf(const Engine::DataSheet& sheet, double amount) const;

private:
    struct Entry {
        static void Describe(Engine::TypeBuilder<Entry>& type);
        double PriceOfOne() const;
        std::vector<Engine::Ref<Engine::DataSheet>> Things;
        double Gems = 0;
        bool IsForNight = false;  // if true, Gems is the price of as many pieces as a won night pays (see PayScale), not of one piece
    };
    std::vector<Entry> _prices;  // the value of single goods
};

// Returns the parts of the reward that the player doesn't own yet. Returns an empty reward if there are none.
Reward WithoutOwnedParts(const Reward& reward);

// Returns the value of a reward in gems. Parts that the player already owns have no value. Returns nullopt if another part has no price, such as a
// new hero.
std::optional<double> WorthOf(const Reward& reward);
std::optional<double> WorthOf(std::span<const Currencies::CurrencyAmount> prices);  // the value of a price in gems

// Returns whether the reward contains anything that the player doesn't own yet, and is worth its price. If either value is unknown, the reward counts
// as worth it. Don't offer a reward if this returns false, whether for currency, real money or a video ad.
bool IsWorthBuying(const Reward& reward, std::span<const Currencies::CurrencyAmount> prices = {});
// Returns the price, reduced to the value of the reward if that is lower.
Currencies::CurrencyAmount FairPrice(const Currencies::CurrencyAmount& price, const Reward& reward);

}  // namespace Orvo::Rewards

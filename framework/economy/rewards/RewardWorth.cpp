/*
 * Values rewards and prices in gems and decides whether an offer makes sense. A reward is
 * flattened into parts, those that are empty or already owned drop out, and the worth of the rest
 * is summed; a price is summed through the price list. One unknown value makes a whole sum
 * unknown, and an offer or price with an unknown value is then left as it is.
 */
#include "framework/economy/rewards/RewardWorth.h"

#include "engine/types/Type.h"
#include "framework/economy/currencies/CurrencyDefinitions.h"
#include "framework/economy/rewards/PayScale.h"
#include "framework/economy/rewards/RewardUtils.h"

namespace Orvo::Rewards {

std::optional<double> PriceList::WorthOf(const Engine::DataSheet* sheet, double amount) {
    return HasInstance() && sheet ? Instance()->PriceOf(*sheet, amount) : std::nullopt;
}

// If 100 gems are set for a night that pays 50 pieces, one piece costs 2 gems. The lower limit of
// 1 prevents a division by zero and keeps a tiny pay from raising the price.
double PriceList::Entry::PriceOfOne() const { return IsForNight ? Gems / std::max(PayScale::PayOfNight().ExactValue(), 1.0) : Gems; }

std::optional<double> PriceList::PriceOf(const Engine::DataSheet& sheet, double amount) const {
    // The first entry that holds the sheet decides, so the order matters if a sheet is listed
    // twice.
    for (const Entry& entry : _prices) {
        if (Engine::Holds(entry.Things, &sheet)) return entry.PriceOfOne() * amount;
    }
    return std::nullopt;
}

static bool AddsSomething(const Reward& part) {
    auto* ownable = Engine::As<IOwnableReward>(part.get());
    return !Engine::Is<IEmptyRewardInstance>(part.get()) && (!ownable || !ownable->IsOwned());
}

Reward WithoutOwnedParts(const Reward& reward) {
    RewardList parts = RewardUtils::FlattenRewardInstanceToList(reward);
    std::erase_if(parts, std::not_fn(AddsSomething));
    return RewardUtils::FromList(std::move(parts));
}

std::optional<double> WorthOf(const Reward& reward) {
    double sum = 0;
    for (const Reward& part : RewardUtils::FlattenRewardInstanceToList(reward)) {
        if (!AddsSomething(part)) continue;
        auto* priced = Engine::As<IPricedReward>(part.get());
        std::optional<double> worth = priced ? priced->Worth() : std::nullopt;
        // Skipping the part instead would make the reward look cheaper than it is.
        if (!worth) return std::nullopt;
        sum += *worth;
    }
    return sum;
}

std::optional<double> WorthOf(std::span<const Currencies::CurrencyAmount> prices) {
    double sum = 0;
    for (const auto& price : prices) {
        std::optional<double> worth = PriceList::WorthOf(price.Definition(), price.ExactValue());
        if (!worth) return std::nullopt;
        sum += *worth;
    }
    return sum;
}

bool IsWorthBuying(const Reward& reward, std::span<const Currencies::CurrencyAmount> prices) {
    if (!reward || std::ranges::none_of(RewardUtils::FlattenRewardInstanceToList(reward), AddsSomething)) return false;
    std::optional<double> worth = WorthOf(reward), price = WorthOf(prices);
    // The factor leaves room for rounding: for a price of 100 gems, a worth of 99.95 is enough,
    // but 99 isn't. Without prices the sum is 0, so the reward must be worth more than nothing.
    return !worth || !price || *worth > *price * 0.999;
}

Currencies::CurrencyAmount FairPrice(const Currencies::CurrencyAmount& price, const Reward& reward) {
    std::optional<double> worth = WorthOf(reward), unit = PriceList::WorthOf(price.Definition(), 1);
    // Rounds down to whole units: a reward worth 25 gems, paid in units of 2 gems, costs at most
    // 12. A price of 15 becomes 12, and a price of 10 stays. A unit worth 0 can't be divided by,
    // so it leaves the price unchanged.
    return worth && unit && *unit > 0 ? price.CopyWithValue(std::min(price.ExactValue(), std::floor(*worth / *unit))) : price;
}

void PriceList::Entry::Describe(Engine::TypeBuilder<Entry>& type) {
    type.Field<&Entry::Things>();
    type.Field<&Entry::Gems>().AtLeast(0);
    type.Field("forNight", &Entry::IsForNight);
}
void PriceList::Describe(Engine::TypeBuilder<PriceList>& type) { type.Field<&PriceList::_prices>(); }

}  // namespace Orvo::Rewards

/*
 * Searches, sums up and changes the currencies in a tree of rewards whose inner nodes are
 * MultiRewardInstance objects. The extracting functions walk the tree with ForEachCurrency, which
 * passes on the original parts, so a change to a visited part changes the caller's reward.
 * Instances of the same currency are merged by TrySumUp, which modifies its target. Functions that
 * must leave the original amounts alone copy the parts first, while RemoveCurrencyDefinitions,
 * MultiplyCurrencies and AddOrSumUpCurrencyReward work in place.
 */
#include "framework/economy/rewards/CurrencyRewardsExtensionMethods.h"

#include "framework/economy/currencies/CurrencyDefinitions.h"
#include "framework/economy/rewards/RewardUtils.h"

namespace Orvo::Rewards {

namespace Methods = CurrencyRewardsExtensionMethods;

namespace {

// Visits all currencies in a reward and its nested parts, in their order.
template <class Visit>
void ForEachCurrency(const Reward& reward, const Visit& visit) {
    // A combination is entered but not visited itself. Rewards that are neither a combination nor
    // a currency match no branch and are skipped.
    if (auto* multiReward = Engine::As<MultiRewardInstance>(reward.get())) {
        for (const Reward& part : multiReward->Rewards()) ForEachCurrency(part, visit);
    } else if (auto currency = std::dynamic_pointer_cast<ACurrencyRewardInstance>(reward)) {
        visit(currency);
    }
}

bool Contains(std::span<ABaseCurrencyDefinition* const> currencies, const ABaseCurrencyDefinition* currency) {
    return std::ranges::find(currencies, currency) != currencies.end();
}

}  // namespace

Methods::CurrencyReward Methods::CreateCurrencyRewardInstance(ABaseCurrencyDefinition* definition, std::int64_t amount) {
    // A double is exact for whole numbers up to 2^53. Larger amounts can be rounded by the cast.
    return definition ? ToRewardInstance({definition, static_cast<double>(amount)}) : nullptr;
}

Methods::CurrencyReward Methods::ToRewardInstance(const CurrencyAmount& amount) {
    if (amount.CountsInFractions()) return std::make_shared<CurrencyDoubleRewardInstance>(amount);
    return std::make_shared<CurrencyIntRewardInstance>(amount);
}

Methods::CurrencyReward Methods::TryExtractCurrencyRewardInstance(const Reward& reward, const ABaseCurrencyDefinition* definition) {
    CurrencyReward found;
    ForEachCurrency(reward, [&](const CurrencyReward& currency) {
        // The walk doesn't stop at a match, so !found keeps the first one. A null definition
        // matches nothing, not even a reward without a currency.
        if (!found && definition && currency->CurrencyDefinition() == definition) found = currency;
    });
    return found;
}

std::vector<ABaseCurrencyDefinition*> Methods::ExtractCurrencyDefinitions(const Reward& reward) {
    std::vector<ABaseCurrencyDefinition*> definitions;
    // A reward without a currency adds a null entry, whereas CollectCurrencyRewards leaves it out.
    ForEachCurrency(reward, [&](const CurrencyReward& currency) { definitions.push_back(currency->CurrencyDefinition()); });
    return definitions;
}

Methods::CurrencyRewardList Methods::ExtractSpecificCurrencyRewards(const Reward& reward, std::span<ABaseCurrencyDefinition* const> searchFor) {
    CurrencyRewardList matches;
    ForEachCurrency(reward, [&](const CurrencyReward& currency) {
        // Inserts the same pointer once per occurrence in searchFor, and nothing if the count is
        // 0. If searchFor has A twice and B once, a reward of A and B gives A, A, B.
        matches.insert(matches.end(), std::ranges::count(searchFor, currency->CurrencyDefinition()), currency);
    });
    return matches;
}

Methods::CurrencyRewardList Methods::ExtractAndSumUpCurrencyInstances(const Reward& reward, bool markAsClaimed) {
    CurrencyRewardList sums;
    ForEachCurrency(reward, [&](const CurrencyReward& currency) {
        // Must come before GetCopy, so that the copy is taken from a reward that is already
        // claimed.
        if (markAsClaimed) currency->SetClaimed(true);
        // This check has a side effect: at the first sum with the same currency, TrySumUp adds the
        // amount and none_of stops. Only a currency without a sum is appended, as a copy, so that
        // later additions don't change the original. 5 A, 2 B and 3 A become 8 A and 2 B.
        auto isSummedUp = [&](const CurrencyReward& sum) { return TrySumUp(*sum, *currency); };
        if (std::ranges::none_of(sums, isSummedUp)) sums.push_back(currency->GetCopy<ACurrencyRewardInstance>());
    });
    if (markAsClaimed) RewardUtils::MarkClaimedCombinations(reward);
    return sums;
}

std::vector<Methods::CurrencyAmount> Methods::CollectCurrencyRewards(const Reward& reward) {
    std::vector<CurrencyAmount> amounts;
    ForEachCurrency(reward, [&](const CurrencyReward& currency) {
        if (currency->CurrencyDefinition()) amounts.push_back(currency->CurrencyAmount());
    });
    return CurrencyAmount::SumUp(amounts);
}

Reward Methods::RemoveCurrencyDefinitions(const Reward& reward, std::span<ABaseCurrencyDefinition* const> toRemove, bool returnEmptyReward,
                                          CurrencyRewardList* removed) {
    auto makeEmptyReward = [&]() -> Reward { return returnEmptyReward ? std::make_shared<EmptyRewardInstance>() : nullptr; };
    if (auto* multiReward = Engine::As<MultiRewardInstance>(reward.get())) {
        // Each result replaces its part in the caller's reward. Removed parts become null first
        // and are erased after the loop, because erasing during the loop would break the
        // iteration.
        for (Reward& part : multiReward->Rewards()) part = RemoveCurrencyDefinitions(part, toRemove, returnEmptyReward, removed);
        std::erase(multiReward->Rewards(), nullptr);
        // Without returnEmptyReward, a combination that has lost all parts becomes null too, so
        // its parent erases it as well. Removing A from [[A], B] leaves [B]. With it, the empty
        // rewards stay in the list as placeholders.
        return multiReward->Rewards().empty() ? makeEmptyReward() : reward;
    }
    auto currency = std::dynamic_pointer_cast<ACurrencyRewardInstance>(reward);
    if (!currency || !Contains(toRemove, currency->CurrencyDefinition())) return reward;
    if (removed) removed->push_back(currency);
    return makeEmptyReward();
}

void Methods::MultiplyCurrencies(const Reward& reward, float multiplier, bool includeNestedCurrencies, const CurrencyFilter& filter) {
    auto multiply = [&](const CurrencyReward& currency) {
        // The empty filter is tested first, because calling an empty std::function throws an
        // exception.
        if (!filter || filter(currency->CurrencyDefinition())) currency->SetCurrencyAmount(currency->CurrencyAmount().Multiply(multiplier));
    };
    auto* multiReward = Engine::As<MultiRewardInstance>(reward.get());
    // A reward that isn't a combination has no nesting, so it is multiplied whatever
    // includeNestedCurrencies says.
    if (!multiReward || includeNestedCurrencies) return ForEachCurrency(reward, multiply);
    for (const Reward& part : multiReward->Rewards()) {
        // Skips inner combinations as a whole. With a multiplier of 2, [10 A, [5 A]] becomes [20
        // A, [5 A]].
        if (!Engine::Is<MultiRewardInstance>(part.get())) ForEachCurrency(part, multiply);
    }
}

bool Methods::TrySumUp(ACurrencyRewardInstance& target, const ACurrencyRewardInstance& other) {
    if (target.CurrencyDefinition() != other.CurrencyDefinition()) return false;
    target.SetCurrencyAmount(target.CurrencyAmount().Add(other.CurrencyAmount()));
    // Only shown is a reference, so assigning to it changes target, while added is a copy. Two
    // pending updates are joined in one entry, and a single one is kept or taken over, so none is
    // lost in the merge.
    Currencies::CurrencyUpdate &shown = target.UpdateCurrencyDisplayValue, added = other.UpdateCurrencyDisplayValue;
    if (shown && added) shown = std::make_shared<Currencies::CurrencyPocketChangeEntry>(shown, added);
    else if (added) shown = added;
    return true;
}

void Methods::SumUpCurrencyRewardInstances(RewardList& rewards) {
    // Points to the first reward of each currency, which stays in the list. The pointers remain
    // valid during erase_if, because it moves the shared pointers and not the rewards they own.
    std::map<ABaseCurrencyDefinition*, ACurrencyRewardInstance*> sums;
    std::erase_if(rewards, [&](const Reward& reward) {
        auto* currency = Engine::As<ACurrencyRewardInstance>(reward.get());
        if (!currency) return false;
        // For a known currency, emplace changes nothing and returns the existing entry. The later
        // reward is then added to the first one and erased.
        auto [sum, isFirst] = sums.emplace(currency->CurrencyDefinition(), currency);
        return !isFirst && TrySumUp(*sum->second, *currency);
    });
}

RewardList Methods::FlattenAndSimplifyCurrenciesToList(const Reward& reward) {
    RewardList parts = RewardUtils::FlattenRewardInstanceToList(reward);
    // The next step changes amounts in place. Without the copies, it could change the amounts in
    // the original reward.
    for (Reward& part : parts) part = part->GetCopy();
    SumUpCurrencyRewardInstances(parts);
    return parts;
}

Reward Methods::FlattenAndSimplifyCurrencies(const Reward& reward) { return RewardUtils::FromList(FlattenAndSimplifyCurrenciesToList(reward)); }

void Methods::AddOrSumUpCurrencyReward(MultiRewardInstance& multiReward, const CurrencyAmount& amount) {
    CurrencyReward added = ToRewardInstance(amount);
    for (const Reward& part : multiReward.Rewards()) {
        // The search includes nested parts, so the amount can end up in a currency deep inside a
        // part. If there is no match, the amount becomes a new part at the top level.
        if (CurrencyReward existing = TryExtractCurrencyRewardInstance(part, amount.Definition())) {
            TrySumUp(*existing, *added);
            return;
        }
    }
    multiReward.AddReward(added);
}

void Methods::SimplifyAndAdd(MultiRewardInstance& multiReward, const Reward& reward) {
    if (!reward || Engine::Is<IEmptyRewardInstance>(reward.get())) return;
    for (const Reward& part : RewardUtils::FlattenRewardInstanceToList(reward)) {
        auto* currency = Engine::As<ACurrencyRewardInstance>(part.get());
        if (!currency) multiReward.AddReward(part);
        else if (currency->CurrencyAmount().ExactValue() > 0) AddOrSumUpCurrencyReward(multiReward, currency->CurrencyAmount());
    }
}

void Methods::AnimateClaimedCurrencies(const Reward& reward, const Engine::Vector3& fromPosition) {
    // Summing up first joins the pending updates of a currency, so that Animate receives them
    // together.
    for (const Reward& part : FlattenAndSimplifyCurrenciesToList(reward)) {
        auto* currency = Engine::As<ACurrencyRewardInstance>(part.get());
        if (currency && currency->IsClaimed())
            Currencies::CurrencyPocketExtensionMethods::Animate(currency->UpdateCurrencyDisplayValue, fromPosition);
    }
}

}  // namespace Orvo::Rewards

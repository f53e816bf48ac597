/*
 * Rolls currency definitions into concrete rewards and describes the members and save names of
 * both. GetRewardInstance passes the result through
 * CurrencyRewardsExtensionMethods::ToRewardInstance, where the currency, not the definition class,
 * decides between a whole-number and a fractional reward. So an int definition with a fractional
 * currency yields a CurrencyDoubleRewardInstance. Instances can be given another amount later, but
 * only one of the kind that their subclass supports.
 */
#include "framework/economy/rewards/CurrencyRewards.h"

#include "engine/math/Truncate.h"
#include "engine/types/Type.h"
#include "framework/core/random/RandomHelper.h"
#include "framework/core/text/Debug.h"
#include "framework/economy/currencies/CurrencyDefinitions.h"
#include "framework/economy/rewards/CurrencyRewardsExtensionMethods.h"

namespace Orvo::Rewards {

using Currencies::CurrencyAmount;
using Utils::RandomHelper;

void ACurrencyRewardInstance::SetCurrencyAmount(const Currencies::CurrencyAmount& amount) {
    // The subclass fixes how the value is saved. A fractional amount in a
    // CurrencyIntRewardInstance would lose its fraction there, because that class saves Amount(),
    // an int.
    if (amount.CountsInFractions() != CountsInFractions()) {
        auto kind = [](bool inFractions) { return inFractions ? "double" : "int"; };
        return Debug::LogError(
            fmt::format("Cannot assign currency amount of type {}, required {}!", kind(!CountsInFractions()), kind(CountsInFractions())));
    }
    _currencyDefinition = amount.Definition();
    _value = amount.ExactValue();
}

bool ACurrencyRewardInstance::RewardEquals(const IRewardInstance& other) const {
    // A reward that isn't a currency gives null here and counts as unequal.
    auto* currency = Engine::As<const ACurrencyRewardInstance>(&other);
    return currency && CurrencyAmount().CompareTo(currency->CurrencyAmount()) == 0;
}

void ACurrencyRewardInstance::PopulateAnalyticsRewardData(std::vector<AnalyticsRewardData>& list) const {
    // A reward without a currency adds no entry. The amount is cut to an int, so 2.75 is reported
    // as 2.
    if (_currencyDefinition) list.push_back({_currencyDefinition->AnalyticsID(), Engine::Truncate<int>(_value)});
}

void ACurrencyRewardInstance::Describe(Engine::TypeBuilder<ACurrencyRewardInstance>& type) {
    type.Base<ARewardInstance>();
    type.Field("currency", &ACurrencyRewardInstance::_currencyDefinition).FormerName("currencyDefinition");
    type.Field("amount", &ACurrencyRewardInstance::_value).FormerName("value");
    // Only the currency is saved at this level. The value is left to the subclasses, because one
    // saves it as an int and the other as a double.
    type.Saved("UID", &ACurrencyRewardInstance::_currencyDefinition);
}

void CurrencyIntRewardInstance::Describe(Engine::TypeBuilder<CurrencyIntRewardInstance>& type) {
    type.SaveName("crcIRew").Base<ACurrencyRewardInstance>();
    // _value is a double, so the int is read through Amount() and written back by the lambda
    // instead of being bound directly.
    type.Saved("V", &CurrencyIntRewardInstance::Amount, [](CurrencyIntRewardInstance& reward, int value) { reward._value = value; });
}
void CurrencyDoubleRewardInstance::Describe(Engine::TypeBuilder<CurrencyDoubleRewardInstance>& type) {
    type.SaveName("crcDRew").Base<ACurrencyRewardInstance>();
    type.Saved("V", &CurrencyDoubleRewardInstance::_value);
}

void ACurrencyRewardDefinition::Describe(Engine::TypeBuilder<ACurrencyRewardDefinition>& type) {
    type.Base<ARandomRewardDefinition>();
    type.Field("currency", &ACurrencyRewardDefinition::_currencyDefinition).FormerName("currencyDefinition");
    type.Saved("UID", &ACurrencyRewardDefinition::_currencyDefinition);
}

template <class T>
Reward CurrencyRewardDefinition<T>::GetRewardInstance() {
    return CurrencyRewardsExtensionMethods::ToRewardInstance(CurrencyAmount());
}

template <>
Reward ARandomCurrencyRewardDefinition<int>::GetRewardInstance() {
    // The whole number is drawn first and multiplied afterwards, so only multiples of Factor can
    // result. With Min 1, Max 3 and Factor 10, the reward is 10, 20 or 30.
    double drawn = RandomHelper::GlobalRng().NextInt(Min, Max + 1);
    return CurrencyRewardsExtensionMethods::ToRewardInstance({CurrencyDefinition(), drawn * Factor});
}
template <>
Reward ARandomCurrencyRewardDefinition<double>::GetRewardInstance() {
    // The draw is the position between Min and Max. With Min 2, Max 4 and Factor 10, a draw of
    // 0.25 gives 10 * (2 + 2 * 0.25) = 25.
    double drawn = RandomHelper::GlobalRng().Next();
    return CurrencyRewardsExtensionMethods::ToRewardInstance({CurrencyDefinition(), Factor * (Min + (Max - Min) * drawn)});
}

Reward RandomMultiCurrencyRewardDefinition::GetRewardInstance() {
    int amount = GetAmount();
    // A negative amount ends the roll without a reward, before a currency is drawn. An amount of 0
    // goes on and gives a reward of 0.
    if (amount < 0) return nullptr;
    ABaseCurrencyDefinition* picked = RandomHelper::RandomWeightedItem(CurrencyDefinitions).CurrencyDefinition.Get();
    // An entry can be drawn although its currency isn't set, so the pick is checked before a
    // reward is built from it.
    if (!picked) throw std::out_of_range("pickedDefinition");
    return CurrencyRewardsExtensionMethods::ToRewardInstance({picked, static_cast<double>(amount)});
}

void RandomMultiCurrencyRewardDefinition::WeightedDefinitions::Describe(Engine::TypeBuilder<WeightedDefinitions>& type) {
    type.Field("currency", &WeightedDefinitions::CurrencyDefinition);
    type.Field<&WeightedDefinitions::_weight>();
    type.Saved("C", &WeightedDefinitions::CurrencyDefinition);
    type.Saved("W", &WeightedDefinitions::_weight);
}
void RandomMultiCurrencyRewardDefinition::Describe(Engine::TypeBuilder<RandomMultiCurrencyRewardDefinition>& type) {
    type.SaveName("RndMultiCrcRewDef").Base<ABaseRandomAmountRewardDefinition>();
    type.Field("currencies", &RandomMultiCurrencyRewardDefinition::CurrencyDefinitions)
        .FormerName("currencyDefinitions")
        .Needed("Nothing can be drawn. Set at least one currency.");
    type.Saved("CrcDef", &RandomMultiCurrencyRewardDefinition::CurrencyDefinitions);
}
static const Engine::Described<CurrencyIntRewardDefinition, CurrencyDoubleRewardDefinition, RandomCurrencyIntRewardDefinition,
                               RandomCurrencyDoubleRewardDefinition>
    described;

}  // namespace Orvo::Rewards

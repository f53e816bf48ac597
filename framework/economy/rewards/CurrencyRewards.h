/*
 * Models currency rewards in two stages: definitions say what to grant, and instances carry the
 * amount that was granted. A definition's protected GetRewardInstance creates the instance, which
 * can then be priced, copied, summed up with others or changed through SetCurrencyAmount.
 * Instances keep their value in the shared base, and CountsInFractions tells which currencies the
 * subclass accepts. The definitions for a single currency share template code for int and double,
 * and small concrete subclasses supply the save names.
 */
#pragma once

#include "framework/economy/currencies/CurrencyPocket.h"
#include "framework/economy/rewards/RewardDefinitions.h"
#include "framework/economy/rewards/RewardWorth.h"

namespace Orvo::Rewards {

using Currencies::ABaseCurrencyDefinition;

// An amount of a currency. If the reward was claimed silently, UpdateCurrencyDisplayValue is the pending update of the displayed balance.
class ACurrencyRewardInstance : public ARewardInstance, public IRewardComparable, public IHasAmount, public IPricedReward {
public:
    static void Describe(Engine::TypeBuilder<ACurrencyRewardInstance>& type);

    // Builds a new value on each call, so changing the result doesn't change the reward. Write it
    // back with SetCurrencyAmount, as MultiplyCurrencies does.
    Currencies::CurrencyAmount CurrencyAmount() const { return {_currencyDefinition.Get(), _value}; }
    // Sets the currency and the amount. Each subclass supports either whole numbers or fractions. If the new currency needs the other kind of number,
    // logs an error and changes nothing.
    void SetCurrencyAmount(const Currencies::CurrencyAmount& amount);
    // Can be null. PopulateAnalyticsRewardData and CollectCurrencyRewards therefore check it and
    // skip such rewards.
    ABaseCurrencyDefinition* CurrencyDefinition() const { return _currencyDefinition.Get(); }
    // The int view of the value. Code that must keep fractions reads CurrencyAmount().ExactValue()
    // instead.
    int Amount() const override { return CurrencyAmount().Value(); }
    // Uses the exact value and not Amount(), so fractions count toward the worth.
    std::optional<double> Worth() const override { return PriceList::WorthOf(CurrencyDefinition(), _value); }

    // GetCopy copies this together with the amount, and TrySumUp combines the updates of merged
    // rewards. Describe doesn't list it.
    Currencies::CurrencyUpdate UpdateCurrencyDisplayValue;

    // Returns true if both rewards have the same value, even if their currencies differ.
    bool RewardEquals(const IRewardInstance& other) const override;
    void PopulateAnalyticsRewardData(std::vector<AnalyticsRewardData>& list) const override;

protected:
    ACurrencyRewardInstance() = default;
    // Doesn't compare the kind of number as SetCurrencyAmount does. Code that creates a subclass
    // directly must choose the one that fits the currency; ToRewardInstance makes this choice from
    // the amount.
    ACurrencyRewardInstance(ABaseCurrencyDefinition* definition, double value) : _currencyDefinition(definition), _value(value) {}
    // SetCurrencyAmount rejects amounts whose kind differs from this answer, so it must agree with
    // the way the subclass saves _value.
    virtual bool CountsInFractions() const = 0;

    Engine::Ref<ABaseCurrencyDefinition> _currencyDefinition;
    // A double represents each 32-bit int exactly, so whole-number rewards can share this field
    // without loss.
    double _value = 0;
};

class CurrencyIntRewardInstance : public ACurrencyRewardInstance {
public:
    static void Describe(Engine::TypeBuilder<CurrencyIntRewardInstance>& type);
    CurrencyIntRewardInstance() = default;
    CurrencyIntRewardInstance(ABaseCurrencyDefinition* definition, int amount) : ACurrencyRewardInstance(definition, amount) {}
    // Takes Value() and not ExactValue(), so the amount is a whole number before it reaches the
    // base.
    explicit CurrencyIntRewardInstance(const Currencies::CurrencyAmount& amount) : ACurrencyRewardInstance(amount.Definition(), amount.Value()) {}
    // Copies the amount, the currency and the pending display update.
    // FlattenAndSimplifyCurrenciesToList sums up such copies to leave the original rewards alone.
    Reward GetCopy() const override { return std::make_shared<CurrencyIntRewardInstance>(*this); }

protected:
    bool CountsInFractions() const override { return false; }
};

class CurrencyDoubleRewardInstance : public ACurrencyRewardInstance {
public:
    static void Describe(Engine::TypeBuilder<CurrencyDoubleRewardInstance>& type);
    CurrencyDoubleRewardInstance() = default;
    CurrencyDoubleRewardInstance(ABaseCurrencyDefinition* definition, double amount) : ACurrencyRewardInstance(definition, amount) {}
    explicit CurrencyDoubleRewardInstance(const Currencies::CurrencyAmount& amount)
        : ACurrencyRewardInstance(amount.Definition(), amount.ExactValue()) {}
    Reward GetCopy() const override { return std::make_shared<CurrencyDoubleRewardInstance>(*this); }

protected:
    bool CountsInFractions() const override { return true; }
};

// The base of reward definitions for a single currency.
class ACurrencyRewardDefinition : public ARandomRewardDefinition {
public:
    static void Describe(Engine::TypeBuilder<ACurrencyRewardDefinition>& type);

    ABaseCurrencyDefinition* CurrencyDefinition() const { return _currencyDefinition.Get(); }
    // Returns the amount that is displayed for this definition before the reward is rolled.
    virtual Currencies::CurrencyAmount CompareCurrencyAmount() const = 0;

protected:
    ACurrencyRewardDefinition() = default;
    explicit ACurrencyRewardDefinition(ABaseCurrencyDefinition* definition) : _currencyDefinition(definition) {}

    Engine::Ref<ABaseCurrencyDefinition> _currencyDefinition;
};

// Grants the same amount each time. T sets how the amount is stored and saved, while the currency
// determines the kind of the reward.
template <class T>
class CurrencyRewardDefinition : public ACurrencyRewardDefinition {
public:
    // Kind is the concrete subclass. It has to be a template argument, because SaveName is
    // declared in the subclass and this base can't see it.
    template <class Kind>
    static void Describe(Engine::TypeBuilder<Kind>& type) {
        type.SaveName(Kind::SaveName).template Base<ACurrencyRewardDefinition>();
        type.Field("amount", &CurrencyRewardDefinition::_value).FormerName("value");
        type.Saved("V", &CurrencyRewardDefinition::_value);
    }
    CurrencyRewardDefinition() = default;
    CurrencyRewardDefinition(ABaseCurrencyDefinition* definition, T value) : ACurrencyRewardDefinition(definition), _value(value) {}

    T Value() const { return _value; }
    // The cast is needed for int: converting an int variable to double inside braces is a
    // narrowing conversion, which doesn't compile.
    Currencies::CurrencyAmount CurrencyAmount() const { return {CurrencyDefinition(), static_cast<double>(_value)}; }
    Currencies::CurrencyAmount CompareCurrencyAmount() const override { return CurrencyAmount(); }

protected:
    Reward GetRewardInstance() override;

private:
    T _value{};
};
class CurrencyIntRewardDefinition : public CurrencyRewardDefinition<int> {
public:
    static constexpr std::string_view SaveName = "crcIRewDef";
    using CurrencyRewardDefinition::CurrencyRewardDefinition;
};
class CurrencyDoubleRewardDefinition : public CurrencyRewardDefinition<double> {
public:
    static constexpr std::string_view SaveName = "crcDRewDef";
    using CurrencyRewardDefinition::CurrencyRewardDefinition;
};

// Grants a random amount between Min and Max, multiplied by Factor.
template <class T>
class ARandomCurrencyRewardDefinition : public ACurrencyRewardDefinition {
public:
    template <class Kind>
    static void Describe(Engine::TypeBuilder<Kind>& type) {
        type.SaveName(Kind::SaveName).template Base<ACurrencyRewardDefinition>();
        type.Both("Min", &ARandomCurrencyRewardDefinition::Min);
        type.Both("Max", &ARandomCurrencyRewardDefinition::Max);
        type.template Field<&ARandomCurrencyRewardDefinition::Factor>();
        type.Saved("F", &ARandomCurrencyRewardDefinition::Factor);
    }
    ARandomCurrencyRewardDefinition() = default;
    ARandomCurrencyRewardDefinition(ABaseCurrencyDefinition* definition, T min, T max, T factor = 1)
        : ACurrencyRewardDefinition(definition), Min(min), Max(max), Factor(factor) {}

    // The bounds before Factor is applied. With Min 2, Max 5 and Factor 10, GetMin() returns 20
    // and GetMax() returns 50.
    T Min = 1;
    T Max = 1;
    T Factor = 1;

    T GetMin() const { return Min * Factor; }
    T GetMax() const { return Max * Factor; }
    T GetFactor() const { return Factor; }
    Currencies::CurrencyAmount CompareCurrencyAmount() const override { return {CurrencyDefinition(), static_cast<double>(Min)}; }

protected:
    Reward GetRewardInstance() override;
};
class RandomCurrencyIntRewardDefinition : public ARandomCurrencyRewardDefinition<int> {
public:
    static constexpr std::string_view SaveName = "crcIRndRewDef";
    using ARandomCurrencyRewardDefinition::ARandomCurrencyRewardDefinition;
};
class RandomCurrencyDoubleRewardDefinition : public ARandomCurrencyRewardDefinition<double> {
public:
    static constexpr std::string_view SaveName = "crcDRndRewDef";
    using ARandomCurrencyRewardDefinition::ARandomCurrencyRewardDefinition;
};

// Grants an amount of one currency that is drawn by weight.
class RandomMultiCurrencyRewardDefinition : public ABaseRandomAmountRewardDefinition {
public:
    // One currency that can be drawn, with its share of the total weight. For two entries with the
    // weights 1 and 3, the chances are 25% and 75%. The weights don't need to add up to 1.
    struct WeightedDefinitions {
        static void Describe(Engine::TypeBuilder<WeightedDefinitions>& type);
        float Weight() const { return _weight; }

        Engine::Ref<ABaseCurrencyDefinition> CurrencyDefinition;
        float _weight = 1;
    };
    static void Describe(Engine::TypeBuilder<RandomMultiCurrencyRewardDefinition>& type);

    std::vector<WeightedDefinitions> CurrencyDefinitions;

protected:
    // Rolls the amount first and the currency second. The amount doesn't depend on the currency,
    // so the same range applies to all entries. Returns null if the amount is negative.
    Reward GetRewardInstance() override;
};

}  // namespace Orvo::Rewards

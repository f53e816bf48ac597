#pragma once

#include "engine/callbacks/Busy.h"
#include "framework/core/random/RandomDistribution.h"
#include "framework/economy/currencies/CurrencyAmount.h"
#include "framework/economy/currencies/CurrencyDefinitions.h"
#include "framework/economy/rewards/ARewardGenerator.h"

namespace Orvo::Rewards {

// Grants nothing.
class EmptyRewardPreset : public ARewardPreset {
public:
    static void Describe(Engine::TypeBuilder<EmptyRewardPreset>& type);
    Reward TryGenerateReward(bool, const IRewardGeneratorContext*) const override { return std::make_shared<EmptyRewardInstance>(); }
};

// An entry in the list of a generator. Its preset defines a reward.
class GeneratorRecord {
public:
    static void Describe(Engine::TypeBuilder<GeneratorRecord>& type);
    explicit GeneratorRecord(std::shared_ptr<ARewardPreset> preset = nullptr);

    const std::shared_ptr<ARewardPreset>& RewardPreset() const { return _preset; }
    bool IsAvailable(const IRewardGeneratorContext* context) const { return _preset && _preset->IsAvailable(context); }
    bool ContainsReference(const ARewardGenerator& reference) const { return _preset && _preset->ContainsReference(reference); }
    Reward TryGenerateReward(bool simplify, const IRewardGeneratorContext* context) const;

private:
    std::shared_ptr<ARewardPreset> _preset;
};

// Defines whether a display lists all possible rewards of a generator, or shows it as a single item.
enum class DisplayStrategyType { Expanded = 0, Compact = 1 };
struct GeneratorDisplayStrategy {
    static void Describe(Engine::TypeBuilder<GeneratorDisplayStrategy>& type);
    DisplayStrategyType DefaultDisplayStrategy = DisplayStrategyType::Expanded;
};

// Returns a message for each mistake in the records: missing presets, more than one empty record, or a record that leads back to `owner`.
std::vector<std::string> CheckRecords(const ARewardGenerator& owner, const std::vector<const GeneratorRecord*>& records);

template <class TRecord>
class ARecordRewardGenerator : public ARewardGenerator {
public:
    static void Describe(auto& type) {
        type.template Base<ARewardGenerator>();
        type.Field("displayStrategy", &ARecordRewardGenerator::_rewardDisplayStrategy);
        type.template Field<&ARecordRewardGenerator::_records>();
        type.Saved("dispStrat", &ARecordRewardGenerator::_rewardDisplayStrategy);
        type.Saved("Records", &ARecordRewardGenerator::_records).Replace();
    }
    const GeneratorDisplayStrategy& RewardDisplayStrategyPreset() const { return _rewardDisplayStrategy; }
    const std::vector<TRecord>& Records() const { return _records; }
    bool ContainsReference(const ARewardGenerator& reference) const override {
        if (_isEvaluating) return false;  // reached again through a cycle of generators
        Engine::Busy evaluating(_isEvaluating);
        return std::ranges::any_of(_records, [&](const TRecord& record) { return record.ContainsReference(reference); });
    }
    std::vector<std::string> FindMistakes() const override {
        std::vector<const GeneratorRecord*> records;
        for (const TRecord& record : _records) records.push_back(&record);
        return CheckRecords(*this, records);
    }

protected:
    std::vector<TRecord> _records;  // the possible rewards

private:
    GeneratorDisplayStrategy _rewardDisplayStrategy;
    mutable bool _isEvaluating = false;
};

// Grants the rewards of all its records.
class BundleDefinition : public ARecordRewardGenerator<GeneratorRecord> {
public:
    static void Describe(Engine::TypeBuilder<BundleDefinition>& type);
    Reward TryGenerateReward(bool simplify = false, const Context* context = nullptr) const override;
};

// Grants the rewards of all its records, as BundleDefinition does. Designers define it inside other data, not as a separate data asset.
class InlineBundleGenerator {
public:
    static void Describe(Engine::TypeBuilder<InlineBundleGenerator>& type);
    const std::vector<GeneratorRecord>& Records() const { return _records; }
    Reward TryGenerateReward(bool simplify = false, const IRewardGeneratorContext* context = nullptr) const;

private:
    std::vector<GeneratorRecord> _records;
};

class RollTableRecord : public GeneratorRecord {
public:
    static void Describe(Engine::TypeBuilder<RollTableRecord>& type);
    using GeneratorRecord::GeneratorRecord;

    float Frequency() const { return _frequency; }
    bool IsEmpty() const { return !RewardPreset(); }

private:
    float _frequency = 1;
};

// Grants the reward of one record, which is drawn by frequency. With adaptive weights and a skewness coefficient above 0, the results of several
// rolls in one call match the frequencies closely.
class RollTableDefinition : public ARecordRewardGenerator<RollTableRecord> {
public:
    static void Describe(Engine::TypeBuilder<RollTableDefinition>& type);
    Reward TryGenerateReward(bool simplify = false, const Context* context = nullptr) const override;
    RewardList TryGenerateRewards(int count, bool simplify = false, const Context* context = nullptr) const override;
    std::vector<std::string> FindMistakes() const override;
    // Returns the probability of each record, from 0 to 1.
    std::vector<float> CalculateProbabilities() const;

private:
    bool _useAdaptiveWeights = false;
    float _skewnessCoefficient = 0;
};

// A record for a range of indices. The range starts at Index and ends before the Index of the next record.
class RangeIndexBundleRecord : public GeneratorRecord {
public:
    static void Describe(Engine::TypeBuilder<RangeIndexBundleRecord>& type);
    explicit RangeIndexBundleRecord(int index = 1, std::shared_ptr<ARewardPreset> preset = nullptr)
        : GeneratorRecord(std::move(preset)), Index(index) {}

    int Index;
};

class ARangeIndexBundleDefinition : public ARecordRewardGenerator<RangeIndexBundleRecord> {
public:
    static void Describe(auto& type) { ARecordRewardGenerator::Describe(type); }
    // Returns the record whose range contains the index. Returns null if index is below the first range.
    const RangeIndexBundleRecord* TryGetRecord(int index) const;

protected:
    using ARecordRewardGenerator::TryGenerateReward;
    Reward TryGenerateReward(int index, bool simplify, const Context* context) const;
};

// Grants the reward of the one record whose range contains the tier of the context.
class TieredBundleDefinition : public ARangeIndexBundleDefinition {
public:
    static void Describe(Engine::TypeBuilder<TieredBundleDefinition>& type);
    Reward TryGenerateReward(bool simplify = false, const Context* context = nullptr) const override;
    bool IsContextUsable(const Context* context, std::string& targetContextName) const override;
};

class RewardGeneratorDefinitionsTranslator
    : public Saving::DefinitionsTranslator<ARewardGenerator, RewardGeneratorDefinitionsTranslator, RollTableDefinition> {};

// Grants the reward of another generator.
class ARewardGeneratorPreset : public AModifiedRewardPreset {
public:
    virtual const ARewardGenerator* BaseGenerator() const = 0;
    bool ContainsReference(const ARewardGenerator& reference) const override;
    Reward TryGenerateReward(bool simplify, const IRewardGeneratorContext* context) const override;

protected:
    virtual Reward Generate(const ARewardGenerator& generator, bool simplify, const IRewardGeneratorContext* context) const {
        return Finish(generator.TryGenerateReward(simplify, context), context);
    }
};

template <class TGenerator>
class RewardGeneratorPresetOf : public ARewardGeneratorPreset {
public:
    static void Describe(auto& type) {
        type.template Base<AModifiedRewardPreset>();
        type.template Field<&RewardGeneratorPresetOf::_generator>().Needed();
        type.Saved("Gen", &RewardGeneratorPresetOf::_generator);
    }
    const ARewardGenerator* BaseGenerator() const override { return _generator.Get(); }
    TGenerator* Generator() const { return _generator.Get(); }

private:
    Engine::Ref<TGenerator> _generator;  // creates the reward
};

class BundleRewardPreset : public RewardGeneratorPresetOf<BundleDefinition> {
public:
    static void Describe(Engine::TypeBuilder<BundleRewardPreset>& type);
};

// Rolls the table _amount times and grants all results.
class RollTableRewardPreset : public RewardGeneratorPresetOf<RollTableDefinition> {
public:
    static void Describe(Engine::TypeBuilder<RollTableRewardPreset>& type);

protected:
    Reward Generate(const ARewardGenerator& generator, bool simplify, const IRewardGeneratorContext* context) const override;

private:
    int _amount = 1;
};

// Grants an amount of a currency, or the pay for a number of won nights (see PayScale).
class CurrencyRewardPreset : public AModifiedRewardPreset {
public:
    static void Describe(Engine::TypeBuilder<CurrencyRewardPreset>& type);
    CurrencyRewardPreset() = default;
    CurrencyRewardPreset(Currencies::ABaseCurrencyDefinition* currency, double amount) : _currency(currency), _amount(amount) {}

    Currencies::ABaseCurrencyDefinition* Currency() const { return CurrencyAmount().Definition(); }
    double Amount() const { return CurrencyAmount().ExactValue(); }
    Reward TryGenerateReward(bool simplify, const IRewardGeneratorContext* context) const override;

private:
    Currencies::CurrencyAmount CurrencyAmount() const;

    Engine::Ref<Currencies::ABaseCurrencyDefinition> _currency;  // the currency to grant
    double _amount = 0;                                          // the amount to grant
    double _nights = 0;  // a number of won nights, see PayScale; if above 0, their pay is granted instead of currency and amount
};

class RangeCurrencyRewardPreset : public AModifiedRewardPreset {
public:
    static void Describe(Engine::TypeBuilder<RangeCurrencyRewardPreset>& type);
    RangeCurrencyRewardPreset() = default;
    RangeCurrencyRewardPreset(Currencies::ABaseCurrencyDefinition* currency, double minAmount, double maxAmount)
        : _currency(currency), _minAmount(minAmount), _maxAmount(maxAmount) {}

    Currencies::ABaseCurrencyDefinition* Currency() const { return _currency.Get(); }
    double MinAmount() const { return Currencies::CurrencyAmount(Currency(), _minAmount).ExactValue(); }
    double MaxAmount() const { return Currencies::CurrencyAmount(Currency(), _maxAmount).ExactValue(); }
    Utils::RandomDistribution Distribution() const { return _distribution; }
    Reward TryGenerateReward(bool simplify, const IRewardGeneratorContext* context) const override;

private:
    Engine::Ref<Currencies::ABaseCurrencyDefinition> _currency;
    double _minAmount = 0, _maxAmount = 0;
    Utils::RandomDistribution _distribution = Utils::RandomDistribution::Uniform;
};

class CurrencyRewardMultiplierModifier : public ARewardModifier {
public:
    static void Describe(Engine::TypeBuilder<CurrencyRewardMultiplierModifier>& type);
    std::string ToString() const override { return "Currency Multiplier"; }
    void ModifyReward(const Reward& reward, const IRewardGeneratorContext* context) const override;
    bool TryModifyDisplayValue(double& value, const IRewardGeneratorContext* context) const override;

private:
    double _multiplier = 1;  // multiplies all amounts of currencies
};

}  // namespace Orvo::Rewards

/*
 * Generates rewards from presets, bundles and tables. A generator holds records, each record holds
 * a preset, and a preset either creates a reward itself or asks another generator, so generation
 * runs recursively through this chain. The context is handed down unchanged, and null means that
 * no reward was generated. Simplification is left to the outer level where records are combined,
 * because only there all parts are known. As generators can refer to each other, content checks
 * look for cycles, and ARewardGeneratorPreset also limits the depth at run time.
 */
#include "framework/economy/rewards/RewardGenerators.h"

#include "engine/content/AssetReview.h"
#include "engine/content/FieldRules.h"
#include "engine/types/Type.h"
#include "framework/core/random/RandomHelper.h"
#include "framework/core/random/WeightedRandomBag.h"
#include "framework/core/text/Debug.h"
#include "framework/economy/rewards/CurrencyRewardsExtensionMethods.h"
#include "framework/economy/rewards/PayScale.h"
#include "framework/economy/rewards/RewardUtils.h"

namespace Orvo::Rewards {

namespace Simplifier = CurrencyRewardsExtensionMethods;

void EmptyRewardPreset::Describe(Engine::TypeBuilder<EmptyRewardPreset>& type) { type.SaveName("EmptyRewPres"); }

// A missing preset is replaced by an empty one, so a record built here always has a preset.
// Records filled in through Describe don't pass through this constructor, which is why
// TryGenerateReward still checks for null.
GeneratorRecord::GeneratorRecord(std::shared_ptr<ARewardPreset> preset)
    : _preset(preset ? std::move(preset) : std::make_shared<EmptyRewardPreset>()) {}

Reward GeneratorRecord::TryGenerateReward(bool simplify, const IRewardGeneratorContext* context) const {
    return _preset ? _preset->TryGenerateReward(simplify, context) : nullptr;
}

void GeneratorRecord::Describe(Engine::TypeBuilder<GeneratorRecord>& type) { type.BothCapitalized<&GeneratorRecord::_preset>(); }

void GeneratorDisplayStrategy::Describe(Engine::TypeBuilder<GeneratorDisplayStrategy>& type) {
    type.OnlyField(&GeneratorDisplayStrategy::DefaultDisplayStrategy);
    type.Saved("DefaultDisplayStrategy", &GeneratorDisplayStrategy::DefaultDisplayStrategy);
}

// Contains the checks that need only the records. CheckRecords adds those that need the owning
// generator, while InlineBundleGenerator uses this part alone and so may have no records at all.
static std::vector<std::string> FindMistakesInRecords(const std::vector<const GeneratorRecord*>& records) {
    std::vector<std::string> mistakes;
    auto isEmpty = [](const GeneratorRecord* record) { return Engine::Is<const EmptyRewardPreset>(record->RewardPreset().get()); };
    if (std::ranges::any_of(records, [](const GeneratorRecord* record) { return !record->RewardPreset(); }))
        mistakes.emplace_back("Contains null entries!");
    if (std::ranges::count_if(records, isEmpty) > 1) mistakes.emplace_back("Should not contain more than one empty record!");
    return mistakes;
}

std::vector<std::string> CheckRecords(const ARewardGenerator& owner, const std::vector<const GeneratorRecord*>& records) {
    std::vector<std::string> mistakes = FindMistakesInRecords(records);
    if (records.empty()) mistakes.emplace_back("The reward is empty. Add a record.");
    // Asks whether the owner can be reached from its own records, directly or through other
    // generators.
    if (owner.ContainsReference(owner)) mistakes.emplace_back("Contains cyclic reference!");
    return mistakes;
}

namespace {

// Generates the rewards of all records and combines them into one reward.
Reward GenerateAll(const std::vector<GeneratorRecord>& records, bool simplify, const IRewardGeneratorContext* context) {
    auto bundle = std::make_shared<MultiRewardInstance>();
    for (const GeneratorRecord& record : records) {
        // The records are generated without simplification. It is done once for the whole bundle
        // below, so that equal currencies from different records can be merged too. Records that
        // give null are left out.
        if (Reward reward = record.TryGenerateReward(false, context)) bundle->AddReward(std::move(reward));
    }
    if (simplify) return Simplifier::FlattenAndSimplifyCurrencies(bundle);
    // A single reward is returned without the bundle. If no record gave a reward, the result is an
    // empty bundle and not null.
    return bundle->Rewards().size() == 1 ? bundle->Rewards().front() : bundle;
}

}  // namespace

Reward BundleDefinition::TryGenerateReward(bool simplify, const Context* context) const { return GenerateAll(_records, simplify, context); }
void BundleDefinition::Describe(Engine::TypeBuilder<BundleDefinition>& type) {
    ARecordRewardGenerator::Describe(type);
    type.SaveName("BundleDefinition");
}

Reward InlineBundleGenerator::TryGenerateReward(bool simplify, const IRewardGeneratorContext* context) const {
    return GenerateAll(_records, simplify, context);
}
void InlineBundleGenerator::Describe(Engine::TypeBuilder<InlineBundleGenerator>& type) {
    type.BothCapitalized<&InlineBundleGenerator::_records>().saved.Replace();
    type.Check([](const InlineBundleGenerator& bundle) {
        std::vector<const GeneratorRecord*> records;
        for (const GeneratorRecord& record : bundle._records) records.push_back(&record);
        // The check returns one text, so the mistakes are joined. Without mistakes the text is
        // empty, which counts as passed.
        return fmt::format("{}", fmt::join(FindMistakesInRecords(records), " "));
    });
}

void RollTableRecord::Describe(Engine::TypeBuilder<RollTableRecord>& type) {
    type.Base<GeneratorRecord>();
    // The frequency is a weight relative to the other records, not a percentage. A negative value
    // would distort the total in CalculateProbabilities.
    type.Field<&RollTableRecord::_frequency>().AtLeast(0);
    type.Saved("Freq", &RollTableRecord::_frequency);
}

Reward RollTableDefinition::TryGenerateReward(bool simplify, const Context* context) const {
    // The bag holds pointers into _records, so it must not outlive this call.
    Utils::WeightedRandomBag<const RollTableRecord*> bag;
    for (const RollTableRecord& record : _records) {
        if (record.IsAvailable(nullptr)) bag.AddEntry(&record, record.Frequency());
    }
    const RollTableRecord* rolled = bag.GetRandom();
    // Null has two causes here: no record was rolled, or the rolled record gave nothing.
    Reward reward = rolled ? rolled->TryGenerateReward(false, context) : nullptr;
    return reward && simplify ? Simplifier::FlattenAndSimplifyCurrencies(reward) : reward;
}

RewardList RollTableDefinition::TryGenerateRewards(int count, bool simplify, const Context* context) const {
    // Without adaptive weights, the base class handles the request. The code below instead decides
    // for all rolls together how often each record occurs.
    if (!_useAdaptiveWeights) return ARewardGenerator::TryGenerateRewards(count, simplify, context);
    if (_records.empty()) {
        // Reports one error for each requested reward and leaves before the sampling, which would
        // have no record to choose from.
        for (int i = 0; i < count; ++i) Debug::LogError("Invalid index -1 generated for weighted random distribution");
        return {};
    }
    std::vector<float> frequencies;
    for (const RollTableRecord& record : _records) frequencies.push_back(record.Frequency());
    std::vector<int> counts = Utils::RandomHelper::RandomAdaptiveWeightedSampling(frequencies, count, _skewnessCoefficient);
    RewardList rewards;
    for (std::size_t i = 0; i < counts.size(); ++i) {
        // The rewards come out grouped by record and not in a random order: counts of 2, 0 and 1
        // give two rewards of the first record, then one of the third.
        while (counts[i]-- > 0) {
            // Records that give null are left out, so the list can be shorter than count.
            // RollTableRewardPreset compares the two numbers.
            if (Reward reward = _records[i].TryGenerateReward(false, context)) rewards.push_back(std::move(reward));
        }
    }
    return rewards;
}

std::vector<std::string> RollTableDefinition::FindMistakes() const {
    std::vector<std::string> mistakes = ARecordRewardGenerator::FindMistakes();
    if (_records.empty()) mistakes.emplace_back("Has no records to roll!");
    return mistakes;
}

std::vector<float> RollTableDefinition::CalculateProbabilities() const {
    float total = 0;
    for (const RollTableRecord& record : _records) total += record.Frequency();
    std::vector<float> probabilities;
    // The results have the same order as the records. Frequencies 1 and 3 give 0.25 and 0.75. If
    // all frequencies are 0, each probability is 0, which avoids a division by zero.
    for (const RollTableRecord& record : _records) probabilities.push_back(total > 0 ? record.Frequency() / total : 0);
    return probabilities;
}

void RollTableDefinition::Describe(Engine::TypeBuilder<RollTableDefinition>& type) {
    ARecordRewardGenerator::Describe(type);
    type.SaveName("RollTableDefinition");
    type.Fields<&RollTableDefinition::_useAdaptiveWeights, &RollTableDefinition::_skewnessCoefficient>();
}

void RangeIndexBundleRecord::Describe(Engine::TypeBuilder<RangeIndexBundleRecord>& type) {
    type.Base<GeneratorRecord>();
    type.Both("Index", &RangeIndexBundleRecord::Index);
}

const RangeIndexBundleRecord* ARangeIndexBundleDefinition::TryGetRecord(int index) const {
    // Searches from the back for the last record whose index is reached. With indexes 1, 5 and 10,
    // index 7 finds the record with 5, index 10 the one with 10, and index 0 none. If two records
    // share an index, the later one wins. The search relies on ascending order, which the review
    // of the tiers below checks.
    auto record = std::find_if(_records.rbegin(), _records.rend(), [&](const RangeIndexBundleRecord& record) { return record.Index <= index; });
    return record == _records.rend() ? nullptr : &*record;
}

Reward ARangeIndexBundleDefinition::TryGenerateReward(int index, bool simplify, const Context* context) const {
    const RangeIndexBundleRecord* record = TryGetRecord(index);
    // An index below that of all records gives null, which is not reported as an error.
    return record ? record->TryGenerateReward(simplify, context) : nullptr;
}

Reward TieredBundleDefinition::TryGenerateReward(bool simplify, const Context* context) const {
    // The tier comes only from the context, so this generator can't work without one of the right
    // type.
    auto* tiered = Engine::As<const TieredBundleGeneratorContext>(context);
    if (tiered) return ARangeIndexBundleDefinition::TryGenerateReward(tiered->Tier, simplify, context);
    Debug::LogError("Missing tiered bundle generator context");
    return nullptr;
}

// Lets a caller test the context before it generates anything. The name is written only on
// failure, so that the caller can say which context is expected.
bool TieredBundleDefinition::IsContextUsable(const Context* context, std::string& targetContextName) const {
    if (ValidateContext<TieredBundleGeneratorContext>(context)) return true;
    targetContextName = "TieredBundleGeneratorContext";
    return false;
}

void TieredBundleDefinition::Describe(Engine::TypeBuilder<TieredBundleDefinition>& type) {
    ARangeIndexBundleDefinition::Describe(type);
    type.SaveName("TieredBundleDefinition");
}

static const Engine::Reviewed<ARewardGenerator> reviewedGenerator([](const ARewardGenerator& generator, Engine::AssetReview& review) {
    // Determined once, so that the hint can be added to the mistakes without searching their texts
    // for the cycle.
    bool holdsItself = generator.ContainsReference(generator);
    for (const std::string& mistake : generator.FindMistakes())
        review.Report(mistake + (holdsItself ? " Remove the records that refer back to this generator." : ""), "records");
});
static const Engine::Reviewed<ARangeIndexBundleDefinition> reviewedTiers([](const ARangeIndexBundleDefinition& tiers, Engine::AssetReview& review) {
    // TryGetRecord takes the last match from the back. With the order 10, 1, a tier of 12 would
    // get the record with 1, and the one with 10 could never apply. Equal indexes pass this check.
    if (!std::ranges::is_sorted(tiers.Records(), {}, &RangeIndexBundleRecord::Index))
        review.Report("The last record whose index is reached applies. Sort the records by index.", "records");
});

bool ARewardGeneratorPreset::ContainsReference(const ARewardGenerator& reference) const {
    const ARewardGenerator* generator = BaseGenerator();
    // The generator is compared by address first and then asked about its own contents, which
    // continues the search through all levels.
    return generator && (generator == &reference || generator->ContainsReference(reference));
}

// Generates a reward with the generator of this preset. Returns null if generators refer to each other in a cycle.
Reward ARewardGeneratorPreset::TryGenerateReward(bool simplify, const IRewardGeneratorContext* context) const {
    // Shared by all presets, because a cycle can run through several of them. It counts the calls
    // that are currently nested, not the calls in total.
    static int depth = 0;
    const ARewardGenerator* generator = BaseGenerator();
    if (!generator) return nullptr;
    // The outermost call sees 0, so 31 nested calls are allowed and the next one is refused. Only
    // that innermost call returns null here; the outer ones carry on with what they have. Content
    // without a cycle must also stay within this depth.
    if (depth > 30) {
        Debug::LogError(fmt::format("{} contains itself", generator->ToString()));
        return nullptr;
    }
    // The destructor lowers the count on every way out, including exceptions; otherwise the count
    // would creep up until all presets were refused. The object is created after the early
    // returns, which must not change the count.
    struct Turn {
        Turn() { ++depth; }
        ~Turn() { --depth; }
    } turn;
    return Generate(*generator, simplify, context);
}

void BundleRewardPreset::Describe(Engine::TypeBuilder<BundleRewardPreset>& type) {
    RewardGeneratorPresetOf::Describe(type);
    type.SaveName("BundleRewPres");
}

Reward RollTableRewardPreset::Generate(const ARewardGenerator& generator, bool simplify, const IRewardGeneratorContext* context) const {
    RewardList rewards = generator.TryGenerateRewards(_amount, simplify, context);
    // Missing rewards are reported, but those that were generated are still granted.
    if (std::ssize(rewards) != _amount) {
        Debug::LogError(fmt::format("RollTableRewardPreset: Failed to generate all rewards ({}/{})", rewards.size(), _amount));
    }
    // Finish works on each reward separately, before they are combined. Simplification comes last,
    // so that it merges the finished amounts.
    for (Reward& reward : rewards) reward = Finish(reward, context);
    Reward bundle = rewards.size() == 1 ? rewards.front() : RewardUtils::ToMultiRewardInstance(std::move(rewards));
    return simplify ? Simplifier::FlattenAndSimplifyCurrencies(bundle) : bundle;
}

void RollTableRewardPreset::Describe(Engine::TypeBuilder<RollTableRewardPreset>& type) {
    RewardGeneratorPresetOf::Describe(type);
    type.SaveName("RollTableRewPres");
    // Limits the number of rolls that a single preset can request, and so the time of one call.
    constexpr int mostRolls = 10'000;
    type.Field<&RollTableRewardPreset::_amount>().Between(0, mostRolls);
    type.Saved("Amt", &RollTableRewardPreset::_amount);
}

Currencies::CurrencyAmount CurrencyRewardPreset::CurrencyAmount() const {
    // Nights take precedence: if they are set, the pay scale determines the reward, and _currency
    // and _amount are not read.
    return _nights > 0 ? PayScale::RewardFor(_nights) : Currencies::CurrencyAmount(_currency.Get(), _amount);
}

// The simplify flag is unnamed because a single currency has nothing to merge with.
Reward CurrencyRewardPreset::TryGenerateReward(bool, const IRewardGeneratorContext* context) const {
    Currencies::CurrencyAmount amount = CurrencyAmount();
    return amount.IsDefined() ? Finish(Simplifier::ToRewardInstance(amount), context) : nullptr;
}

void CurrencyRewardPreset::Describe(Engine::TypeBuilder<CurrencyRewardPreset>& type) {
    type.SaveName("CrcRewPres").Base<AModifiedRewardPreset>();
    type.Fields<&CurrencyRewardPreset::_currency, &CurrencyRewardPreset::_amount>();
    type.Saved("Crc", &CurrencyRewardPreset::_currency);
    type.Saved("Amt", &CurrencyRewardPreset::_amount);
    type.Both("Nights", &CurrencyRewardPreset::_nights).AtLeast(0);
    type.Check([](const CurrencyRewardPreset& preset) {
        // With nights set, a currency or amount would silently have no effect, so the combination
        // is reported. This comes before the check for a missing currency, because nights alone
        // are a complete setting.
        bool isContradictory = preset._nights > 0 && (preset._currency || preset._amount != 0);
        if (isContradictory) return "A reward with nights is always paid in coins. Remove currency and amount.";
        bool isPaid = preset._nights > 0 || preset._currency;
        return isPaid ? "" : "The reward has no currency. Set one, such as data/currencies/coins.";
    });
}
static const Engine::RulesOf<CurrencyRewardPreset> currencyRewardPresetRules({.positive = {"amount"}});

Reward RangeCurrencyRewardPreset::TryGenerateReward(bool, const IRewardGeneratorContext* context) const {
    // Without a currency there is nothing to draw an amount for. Describe marks the field as
    // needed, so this concerns presets that were created in another way or left incomplete.
    if (!_currency) return nullptr;
    // The drawn value is passed on as a float; it isn't rounded here, even though both limits are
    // converted to float first.
    float drawn = Utils::RandomDistributionExtensions::Evaluate(_distribution, static_cast<float>(_minAmount), static_cast<float>(_maxAmount));
    return Finish(Simplifier::ToRewardInstance({Currency(), drawn}), context);
}

void RangeCurrencyRewardPreset::Describe(Engine::TypeBuilder<RangeCurrencyRewardPreset>& type) {
    using Self = RangeCurrencyRewardPreset;
    type.SaveName("RngCrcRewPres").Base<AModifiedRewardPreset>();
    type.Field<&Self::_currency>().Needed();
    type.Fields<&Self::_minAmount, &Self::_maxAmount, &Self::_distribution>();
    type.Saved("Crc", &Self::_currency);
    type.Saved("Min", &Self::_minAmount);
    type.Saved("Max", &Self::_maxAmount);
    type.Saved("Distr", &Self::_distribution);
}

void CurrencyRewardMultiplierModifier::ModifyReward(const Reward& reward, const IRewardGeneratorContext*) const {
    for (const auto& currency : RewardUtils::ExtractRewardInstanceType<ACurrencyRewardInstance>(reward)) {
        // Changes the existing currency instances instead of creating new ones. Everyone who holds
        // the same instance sees the new amount, and a second call multiplies it again.
        currency->SetCurrencyAmount(currency->CurrencyAmount().Multiply(_multiplier));
    }
}

bool CurrencyRewardMultiplierModifier::TryModifyDisplayValue(double& value, const IRewardGeneratorContext*) const {
    // Cuts off the decimals toward zero instead of rounding: a multiplier of 1.5 turns 5 into 7,
    // not 8. The method always returns true, even if the multiplier is 1 and the value stays the
    // same.
    value = std::trunc(_multiplier * value);
    return true;
}

void CurrencyRewardMultiplierModifier::Describe(Engine::TypeBuilder<CurrencyRewardMultiplierModifier>& type) {
    type.Field<&CurrencyRewardMultiplierModifier::_multiplier>();
    type.Saved("Mult", &CurrencyRewardMultiplierModifier::_multiplier);
}
static const Engine::Described<RewardGeneratorDefinitionsTranslator> described;

}  // namespace Orvo::Rewards

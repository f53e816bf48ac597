/*
 * Rolls reward definitions into reward instances: first the chance decides, then the amount, then
 * the content. CreateReward and TryCreateReward ask ShouldPass and then call GetRewardInstance,
 * which ARandomAmountRewardDefinition implements by calling GetSingleRewardInstance once per unit
 * of the rolled amount. MultiRewardDefinition rolls its list in that step and calls back into the
 * definitions it contains, so lists can be nested. Null means that nothing was granted; it travels
 * up through these calls until CreateReward turns it into an EmptyRewardInstance.
 */
#include "framework/economy/rewards/RewardDefinitions.h"

#include "engine/objects/Names.h"
#include "engine/types/Type.h"
#include "framework/core/numbers/MathHelper.h"
#include "framework/core/random/RandomHelper.h"
#include "framework/core/text/Debug.h"

namespace Orvo::Rewards {

using Utils::RandomHelper;

Reward ARewardDefinition::CreateReward(bool noConditionalCheck) {
    // The condition groups as (noConditionalCheck || ShouldPass()), so the flag also saves the
    // random draw.
    Reward reward = noConditionalCheck || ShouldPass() ? GetRewardInstance() : nullptr;
    return reward ? reward : std::make_shared<EmptyRewardInstance>();
}

Reward ARewardDefinition::TryCreateReward() { return ShouldPass() ? GetRewardInstance() : nullptr; }

bool ARandomRewardDefinition::ShouldPass() const {
    auto isDrawn = [this](float maxProbability) {
        // A probability at or above the maximum passes without a draw. The strict comparison makes
        // a probability of 0 fail even if 0 is drawn.
        return Probability >= maxProbability || RandomHelper::GlobalRng().NextFloat(0, maxProbability) < Probability;
    };
    switch (RandomMode) {
        case RandomMode::WithoutRandom: return true;
        case RandomMode::PercentChance: return isDrawn(100);
        case RandomMode::ZeroToOneChance: return isDrawn(1);
        // A weight means nothing without its competitors. Failing here makes TryCreateReward
        // return null, so that MultiRewardDefinition collects the definition for its weighted draw
        // and later gets past this check with CreateReward(true).
        case RandomMode::WeightedChance: return false;
    }
    throw std::out_of_range(fmt::format("There is no RandomMode {}", static_cast<int>(RandomMode)));
}

void ARandomRewardDefinition::Describe(Engine::TypeBuilder<ARandomRewardDefinition>& type) {
    type.Fields<&ARandomRewardDefinition::RandomMode, &ARandomRewardDefinition::Probability>();
    type.Saved("RM", &ARandomRewardDefinition::RandomMode);
    type.Saved("Prob", &ARandomRewardDefinition::Probability);
}

namespace {

// Returns the distance from the middle of a normal distribution to its minimum and maximum, in standard deviations. The number in the name of the
// mode is the percentage of the curve between minimum and maximum, without the decimal point: 998 means 99.8 percent.
float DeviationsToBound(RandomAmountMode mode) {
    switch (mode) {
        case RandomAmountMode::Normal_60: return 0.8416212f;
        case RandomAmountMode::Normal_80: return 1.2815516f;
        case RandomAmountMode::Normal_90: return 1.6448536f;
        case RandomAmountMode::Normal_95: return 1.959964f;
        case RandomAmountMode::Normal_98: return 2.3263478f;
        case RandomAmountMode::Normal_99: return 2.5758293f;
        case RandomAmountMode::Normal_998: return 3.0902324f;
        case RandomAmountMode::Normal_999: return 3.2905267f;
        // One and Linear have no curve and end up here too, so GetAmount must handle them before
        // it asks for deviations.
        default: throw std::out_of_range(fmt::format("There is no RandomAmountMode {}", static_cast<int>(mode)));
    }
}

}  // namespace

int ABaseRandomAmountRewardDefinition::GetAmount() const {
    if (RandomAmountMode == RandomAmountMode::One) return 1;
    // A range with a single value needs no draw. This exit also keeps a normal mode from working
    // with a deviation of 0.
    if (Min == Max) return Min;
    // NextInt leaves out its upper bound, so Max + 1 makes Max a possible result.
    if (RandomAmountMode == RandomAmountMode::Linear) return RandomHelper::GlobalRng().NextInt(Min, Max + 1);
    auto [low, high] = std::minmax<float>(Min, Max);
    float middle = (low + high) / 2, deviation = (high - low) / 2 / DeviationsToBound(RandomAmountMode);
    float amount;
    do amount = RandomHelper::NextGaussian(middle, deviation);
    while (amount < low || amount > high);
    return Utils::MathHelper::RoundToInt(amount);
}

void ABaseRandomAmountRewardDefinition::Describe(Engine::TypeBuilder<ABaseRandomAmountRewardDefinition>& type) {
    type.Base<ARandomRewardDefinition>();
    type.Field<&ABaseRandomAmountRewardDefinition::RandomAmountMode>();
    type.Saved("RndAmMode", &ABaseRandomAmountRewardDefinition::RandomAmountMode);
    type.Both("Min", &ABaseRandomAmountRewardDefinition::Min);
    type.Both("Max", &ABaseRandomAmountRewardDefinition::Max);
    type.Check([](const ABaseRandomAmountRewardDefinition& reward) {
        // GetAmount returns 1 for One before it looks at Min and Max, so other values there would
        // have no effect. An empty text means that there is no mistake.
        bool isIgnored = reward.RandomAmountMode == RandomAmountMode::One && (reward.Min != 1 || reward.Max != 1);
        return isIgnored ? "Min and Max are ignored. Add \"randomAmountMode\": \"Linear\"." : "";
    });
}

Reward ARandomAmountRewardDefinition::GetRewardInstance() {
    constexpr int mostUnits = 10'000;  // highest number of rolls; limits the time of a claim
    int amount = std::min(GetAmount(), mostUnits);
    if (amount == 1) return GetSingleRewardInstance();
    auto units = std::make_shared<MultiRewardInstance>();
    // With an amount of 0 or less, the loop doesn't run and the method returns null. Units that
    // roll nothing are left out.
    while (amount-- > 0) {
        if (Reward unit = GetSingleRewardInstance()) units->AddReward(std::move(unit));
    }
    if (units->Rewards().empty()) return nullptr;
    // A single result is returned without the wrapper, as in the case of amount 1.
    return units->Rewards().size() == 1 ? units->Rewards().front() : units;
}

Reward MultiRewardDefinition::GetSingleRewardInstance() {
    auto unit = GetNewMultiRewardInstance();
    std::vector<ARandomRewardDefinition*> weighted;
    float total = 0;
    for (const RewardDefinition& definition : RewardDefinitions) {
        if (!definition) {
            Debug::LogError(fmt::format("[{}] null reward!", Engine::ShortName(typeid(*this))));
            continue;
        }
        auto* random = Engine::As<ARandomRewardDefinition>(definition.get());
        // Definitions without a weight are rolled independently, so several can succeed. Those
        // with a weight always return null here and only take part in the draw below; a weight of
        // 0 or less is left out of it.
        if (Reward reward = definition->TryCreateReward()) {
            unit->AddReward(std::move(reward));
        } else if (random && random->HasWeight()) {
            weighted.push_back(random);
            total += random->Probability;
        }
    }
    // A list with a single definition needs no draw: 0 always selects it.
    float drawn = weighted.empty() || RewardDefinitions.size() == 1 ? 0 : RandomHelper::GlobalRng().NextFloat(0, total);
    float sum = 0;
    for (ARandomRewardDefinition* candidate : weighted) {
        sum += candidate->Probability;
        // With weights 1 and 3, the total is 4. A drawn 2.5 is above the first sum of 1 and not
        // above the second sum of 4, so the second candidate wins. The sums add up in the same
        // order as the total, so the last one reaches it.
        if (drawn > sum) continue;
        unit->AddReward(candidate->CreateReward(true));
        break;
    }
    return unit->Rewards().empty() ? nullptr : unit;
}

void MultiRewardDefinition::Describe(Engine::TypeBuilder<MultiRewardDefinition>& type) {
    type.SaveName("MultiRewDef").Base<ABaseRandomAmountRewardDefinition>();
    type.Field<&MultiRewardDefinition::RewardDefinitions>();
    type.Saved("Rews", &MultiRewardDefinition::RewardDefinitions);
}

Reward MultiRewardDefinitionWithGuarantee::GetSingleRewardInstance() {
    // The normal roll also takes place while guarantees remain, because its other rewards are
    // kept.
    Reward rolled = MultiRewardDefinition::GetSingleRewardInstance();
    if (_grantedCount >= GuaranteedRewards.size()) return rolled;
    auto unit = std::make_shared<MultiRewardInstance>();
    // The count advances with each roll, not with each claim: an amount of 3 uses up three
    // guarantees. A null entry uses up its turn but adds nothing.
    if (const RewardDefinition& guaranteed = GuaranteedRewards[_grantedCount++]) unit->AddReward(guaranteed->CreateReward());
    if (auto* multiReward = Engine::As<MultiRewardInstance>(rolled.get())) {
        // The number to drop is fixed before the loop adds anything. If the roll gave A, B and C
        // and the guarantee is G, the result is G, B and C. After a null guarantee the number is
        // 0, and the whole roll is kept.
        for (const Reward& reward : multiReward->Rewards() | std::views::drop(unit->Rewards().size())) unit->AddReward(reward);
    }
    return unit;
}

void MultiRewardDefinitionWithGuarantee::Describe(Engine::TypeBuilder<MultiRewardDefinitionWithGuarantee>& type) {
    type.SaveName("MultiRewDefWithGuarantee").Base<MultiRewardDefinition>();
    type.Field<&MultiRewardDefinitionWithGuarantee::GuaranteedRewards>();
    type.Saved("Guarantees", &MultiRewardDefinitionWithGuarantee::GuaranteedRewards);
}

}  // namespace Orvo::Rewards

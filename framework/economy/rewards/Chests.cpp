/*
 * Rolls the content of chests and opens them. GetUnpackResult walks through a reward recursively,
 * rolls each chest it meets, and gathers what is left in one flat reward, next to a list of the
 * opened chests with their content. The presets can tell whether a generator is reached through a
 * chest, which helps to find chests that lead back to themselves.
 */
#include "framework/economy/rewards/Chests.h"

#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"

namespace Orvo::Rewards {

// Highest number of chests in one reward; limits the time of a claim, because the content of each chest is rolled separately.
constexpr int MaxAmount = 10'000;

Reward ChestDefinition::GenerateReward(const IRewardGeneratorContext* context) const {
    // With simplify, so amounts of the same currency in the content are added up. A chest without
    // a generator gives an empty reward, not null.
    return _rewardGenerator ? _rewardGenerator->GenerateReward(true, context) : std::make_shared<EmptyRewardInstance>();
}

std::shared_ptr<OpenWindowClaimMetaData> ChestDefinition::OpeningMetaData() const {
    auto* original = Engine::As<OpenWindowClaimMetaData>(_claimMetaData.get());
    // Works on a copy, because the visual preset is filled in below and the meta data of the
    // definition must stay unchanged. Meta data of another type is replaced by a default one.
    auto metaData = original ? std::make_shared<OpenWindowClaimMetaData>(*original) : std::make_shared<OpenWindowClaimMetaData>();
    if (!metaData->VisualPreset) metaData->VisualPreset = std::make_shared<VisualPresets::VisualPresetBundle>(_visualPreset);
    return metaData;
}

void ChestDefinition::Describe(Engine::TypeBuilder<ChestDefinition>& type) {
    type.Base<SavedDefinition>();
    type.Fields<&ChestDefinition::_visualPreset, &ChestDefinition::_claimMetaData>();
    type.Field<&ChestDefinition::_rewardGenerator>().Needed("The chest is empty. Set a rewardGenerator, such as data/world/chests/plainContent.");
}

void ChestRewardInstance::PopulateAnalyticsRewardData(std::vector<AnalyticsRewardData>& list) const {
    if (_chest) list.push_back({_chest->AnalyticsID(), _amount});
}

void ChestRewardInstance::Describe(Engine::TypeBuilder<ChestRewardInstance>& type) {
    type.SaveName("chestRew").Base<ARewardInstance>();
    type.Field<&ChestRewardInstance::_chest>();
    type.Field<&ChestRewardInstance::_amount>().Between(0, MaxAmount);
    type.Saved("UID", &ChestRewardInstance::_chest);
    type.Saved("Amt", &ChestRewardInstance::_amount);
}

bool ChestRewardPreset::ContainsReference(const ARewardGenerator& reference) const {
    const ARewardGenerator* content = _chest ? _chest->RewardGenerator() : nullptr;
    // The content itself is compared separately, because ContainsReference of a generator returns
    // false by default, even for the generator itself.
    return content && (content == &reference || content->ContainsReference(reference));
}

void ChestRewardPreset::Describe(Engine::TypeBuilder<ChestRewardPreset>& type) {
    type.SaveName("ChestRewPres");
    type.Both<&ChestRewardPreset::_chest>().field.Needed();
    type.Both<&ChestRewardPreset::_amount>().Between(0, MaxAmount);
}
static const Engine::Described<ChestDefinitionsTranslator> described;

ChestRewardUnpacker::UnpackResult ChestRewardUnpacker::GetUnpackResult(const Reward& reward) {
    UnpackResult result;
    auto opened = std::make_shared<MultiRewardInstance>();
    std::vector<const ChestDefinition*> outerChests;  // the chests whose content is being unpacked, to detect a chest that contains itself
    auto unpack = [&](auto& self, const Reward& packed) -> void {
        if (auto* multiReward = Engine::As<MultiRewardInstance>(packed.get())) {
            for (const Reward& part : multiReward->Rewards()) self(self, part);
        } else if (auto* holder = Engine::As<IRewardInstanceHolder>(packed.get())) {
            self(self, holder->RewardInstance());
        } else if (auto* chests = Engine::As<ChestRewardInstance>(packed.get()); chests && chests->Definition()) {
            if (std::ranges::count(outerChests, chests->Definition())) {
                return Debug::LogError(fmt::format("The chest {} contains itself. The inner chest is left empty", chests->Definition()->Name()));
            }
            outerChests.push_back(chests->Definition());
            for (int i = 0; i < chests->Amount(); ++i) {
                Reward content = chests->Definition()->GenerateReward();
                // One entry for each chest, so an amount of 3 gives three entries with their own
                // rolls. The outer chest is added before the chests inside it, and its content is
                // kept as rolled, still packed.
                result.Chests.push_back({chests->Definition(), content});
                self(self, content);
            }
            // Removed again, so that the list holds only the chests around the current reward.
            // Chest A may contain B twice side by side, but A inside B inside A is refused.
            outerChests.pop_back();
        } else if (packed) {
            // Whatever can't be opened ends up here, including a chest reward without a
            // definition.
            opened->AddReward(packed);
        }
    };
    unpack(unpack, reward);
    // A single reward is returned without a wrapper. If nothing was gathered, the result is a
    // multi reward without parts, not null.
    result.Reward = opened->Rewards().size() == 1 ? opened->Rewards().front() : opened;
    return result;
}

}  // namespace Orvo::Rewards

#pragma once

#include "framework/core/events/IEvent.h"
#include "framework/core/presentation/visuals/VisualPresetBundle.h"
#include "framework/economy/rewards/ARewardGenerator.h"
#include "framework/economy/rewards/IGlobalRewardClaimer.h"
#include "framework/economy/rewards/RewardStacks.h"
#include "framework/economy/rewards/RewardWorth.h"
#include "framework/saving/DefinitionsTranslator.h"

namespace Orvo::Rewards {

class ChestDefinition : public Saving::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<ChestDefinition>& type);

    const VisualPresets::VisualPresetBundle& VisualPreset() const { return _visualPreset; }
    const ARewardGenerator* RewardGenerator() const { return _rewardGenerator.Get(); }
    // Returns the settings of the claim window that shows the content of the opened chest. By default, the window has the look of the chest.
    std::shared_ptr<OpenWindowClaimMetaData> OpeningMetaData() const;
    // Generates the content of one chest. Never returns null.
    Reward GenerateReward(const IRewardGeneratorContext* context = nullptr) const;

private:
    VisualPresets::VisualPresetBundle _visualPreset;  // name and pictures
    Engine::Ref<ARewardGenerator> _rewardGenerator;   // the contents
    ClaimMetaData _claimMetaData;                     // defines a special claim window for this chest; if null, the default window is used
};

class ChestDefinitionsTranslator : public Saving::DefinitionsTranslator<ChestDefinition, ChestDefinitionsTranslator> {};

// Unopened chests of one type. Their content is generated when they are claimed.
class ChestRewardInstance : public ARewardInstance, public IStackableReward, public IPricedReward {
public:
    static void Describe(Engine::TypeBuilder<ChestRewardInstance>& type);

    ChestRewardInstance() = default;
    explicit ChestRewardInstance(ChestDefinition* chest, int amount = 1) : _chest(chest) { SetAmount(amount); }

    ChestDefinition* Definition() const { return _chest.Get(); }
    int Amount() const override { return _amount; }
    void SetAmount(int amount) override { _amount = std::max(1, amount); }
    Thing StackedThing() const override { return Definition() ? Thing{Definition()} : Thing(); }
    std::optional<double> Worth() const override { return PriceList::WorthOf(Definition(), Amount()); }
    Reward GetCopy() const override { return std::make_shared<ChestRewardInstance>(*this); }
    void PopulateAnalyticsRewardData(std::vector<AnalyticsRewardData>& list) const override;

private:
    Engine::Ref<ChestDefinition> _chest;
    int _amount = 1;
};

class ChestRewardPreset : public ARewardPreset {
public:
    static void Describe(Engine::TypeBuilder<ChestRewardPreset>& type);
    Reward TryGenerateReward(bool, const IRewardGeneratorContext*) const override {
        return std::make_shared<ChestRewardInstance>(_chest.Get(), _amount);
    }
    bool ContainsReference(const ARewardGenerator& reference) const override;

private:
    Engine::Ref<ChestDefinition> _chest;  // the kind of chest
    int _amount = 1;                      // the number of chests
};

// An opened chest and its content.
struct ChestClaimRecord {
    ChestDefinition* Chest = nullptr;
    Rewards::Reward Reward;
};

// Opens all chests in a reward, including chests that are inside other chests.
namespace ChestRewardUnpacker {

struct UnpackResult {
    Rewards::Reward Reward;  // all rewards from inside and outside the chests, without the chests themselves
    std::vector<ChestClaimRecord> Chests;
};
UnpackResult GetUnpackResult(const Reward& reward);

}  // namespace ChestRewardUnpacker

struct EventChestClaimed : Core::IEvent {
    Engine::Ref<Rewards::ChestDefinition> ChestDefinition;
    Rewards::Reward Reward;
    int OpenCount = 1;
};

}  // namespace Orvo::Rewards

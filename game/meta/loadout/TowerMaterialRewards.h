#pragma once

#include "framework/economy/rewards/ARewardGenerator.h"
#include "framework/economy/rewards/IGlobalRewardClaimer.h"
#include "framework/economy/rewards/RewardStacks.h"
#include "framework/economy/rewards/RewardWorth.h"
#include "game/level/fight/run/RunRewards.h"
#include "game/level/fight/towers/TowerCategories.h"

// Rewards with cards of towers. Tower upgrades cost cards and money.
namespace Entities::Loadout {

using Level::ATowerDefinition;
using Level::TowerCategoryDefinition;
using Orvo::Rewards::IRewardGeneratorContext;
using Orvo::Rewards::Reward;

// A number of cards of one tower. Can't be changed after its creation, because copies of a reward share it.
class TowerMaterialAmount {
public:
    static void Describe(Engine::TypeBuilder<TowerMaterialAmount>& type);
    TowerMaterialAmount() = default;
    TowerMaterialAmount(ATowerDefinition* tower, int value) : _tower(tower), _value(value) {}
    ATowerDefinition* Tower() const { return _tower.Get(); }
    int Value() const { return _value; }

private:
    Engine::Ref<ATowerDefinition> _tower;
    int _value = 0;
};

// The number of upgrades for which players get cards and blueprints in advance, if designers set no other number.
constexpr int UsualUpgradesAhead = 2;

class TowerMaterialRewardInstance : public Orvo::Rewards::ARewardInstance,
                                    public Orvo::Rewards::IStackableReward,
                                    public Orvo::Rewards::IRewardComparable,
                                    public Orvo::Rewards::IOwnableReward,
                                    public Orvo::Rewards::IPricedReward,
                                    public Level::IDoubledByVideo {
public:
    static void Describe(Engine::TypeBuilder<TowerMaterialRewardInstance>& type);
    TowerMaterialRewardInstance() = default;
    TowerMaterialRewardInstance(ATowerDefinition* tower, int value) : _amount(std::make_shared<TowerMaterialAmount>(tower, value)) {}

    ATowerDefinition* Tower() const { return _amount ? _amount->Tower() : nullptr; }
    int Amount() const override { return _amount ? _amount->Value() : 0; }
    void SetTower(ATowerDefinition& tower) { _amount = std::make_shared<TowerMaterialAmount>(&tower, Amount()); }
    void SetAmount(int value) override { _amount = std::make_shared<TowerMaterialAmount>(Tower(), value); }

    Thing StackedThing() const override { return Tower() ? Thing{Tower()} : Thing(); }
    // Returns the part of the amount that the tower's next upgrades still need.
    int UsefulAmount(int upgrades = std::numeric_limits<int>::max()) const;
    bool IsOwned() const override { return UsefulAmount() < 1; }
    std::optional<double> Worth() const override { return Orvo::Rewards::PriceList::WorthOf(Tower(), UsefulAmount()); }

    Reward GetCopy() const override { return std::make_shared<TowerMaterialRewardInstance>(*this); }
    Reward GetDoubled() const override { return std::make_shared<TowerMaterialRewardInstance>(Tower(), 2 * Amount()); }
    // Returns true only for copies of the same reward.
    bool RewardEquals(const Orvo::Rewards::IRewardInstance& other) const override;
    void PopulateAnalyticsRewardData(std::vector<Orvo::Rewards::AnalyticsRewardData>& list) const override;

private:
    std::shared_ptr<TowerMaterialAmount> _amount;
};

class TowerMaterialRewardClaimer : public Orvo::Rewards::ARewardClaimer<TowerMaterialRewardInstance> {
protected:
    bool CanClaim(const TowerMaterialRewardInstance& reward) const override { return reward.Tower() && reward.Tower()->SaveData(); }
    bool Claim(TowerMaterialRewardInstance& reward, Orvo::Rewards::ClaimResultContext& result) override;
};

namespace TowerMaterialRewardsExtensionMethods {

// Returns the sum of cards for each tower in the order of their first appearance, then all other rewards.
Orvo::Rewards::RewardList FlattenAndSimplifyTowerMaterialsToList(const Reward& reward);
Reward FlattenAndSimplifyTowerMaterials(const Reward& reward);

}  // namespace TowerMaterialRewardsExtensionMethods

// Provides displays with the number of cards in a preset.
class ITowerMaterialRewardPreset {
public:
    virtual ~ITowerMaterialRewardPreset() = default;
    virtual int GenerateAmount(const IRewardGeneratorContext* context) const = 0;
};

// Cards of one certain tower.
class TowerMaterialRewardPreset : public Orvo::Rewards::AModifiedRewardPreset, public ITowerMaterialRewardPreset {
public:
    static void Describe(Engine::TypeBuilder<TowerMaterialRewardPreset>& type);
    Reward TryGenerateReward(bool simplify, const IRewardGeneratorContext* context) const override;
    int GenerateAmount(const IRewardGeneratorContext*) const override { return _amount; }

private:
    Engine::Ref<ATowerDefinition> _tower;  // the tower to which the cards belong
    int _amount = 0;                       // the number of cards
};

// Distributes cards among random towers of the player. The hero's weapons are excluded.
class ATowerMaterialRandomRewardPreset : public Orvo::Rewards::AModifiedRewardPreset, public ITowerMaterialRewardPreset {
public:
    static void Describe(Engine::TypeBuilder<ATowerMaterialRandomRewardPreset>& type);

protected:
    explicit ATowerMaterialRandomRewardPreset(int maxTowers) : _maxTowers(maxTowers) {}
    Reward Generate(int total, const IRewardGeneratorContext* context) const;
    virtual bool IsEligible(const ATowerDefinition& tower) const;
    // Returns one of the numbers of cards that a tower can get by chance (see LuckyShares::Share). total is the number of all cards, and towers the
    // number of towers that can share them.
    virtual int PlainShare(int total, int towers) const = 0;

    int _maxTowers;  // maximum number of towers that share the cards; no limit if below 1

private:
    std::vector<Engine::Ref<TowerCategoryDefinition>> _allowedTowerCategories;  // empty: all are allowed
};

class TowerMaterialRandomRewardPreset : public ATowerMaterialRandomRewardPreset {
public:
    static void Describe(Engine::TypeBuilder<TowerMaterialRandomRewardPreset>& type);
    TowerMaterialRandomRewardPreset() : ATowerMaterialRandomRewardPreset(3) {}
    Reward TryGenerateReward(bool simplify, const IRewardGeneratorContext* context) const override;
    int GenerateAmount(const IRewardGeneratorContext*) const override { return _amount; }

protected:
    bool IsEligible(const ATowerDefinition& tower) const override;
    int PlainShare(int total, int towers) const override { return total / towers; }

private:
    int _amount = 0;                                                              // the number of cards, divided among the towers
    std::vector<Engine::Ref<Level::DamageTypeDefinition>> _allowedTowerElements;  // empty: all are allowed
};

}  // namespace Entities::Loadout

#pragma once

#include "framework/economy/rewards/ARewardGenerator.h"
#include "framework/economy/rewards/IGlobalRewardClaimer.h"
#include "framework/economy/rewards/RewardStacks.h"
#include "framework/economy/rewards/RewardWorth.h"
#include "framework/stats/unlockables/ARequirement.h"
#include "game/meta/skins/GachaSkins.h"

// What players are given of skins: shards, or a whole one.
namespace Entities::Skins {

using Orvo::Rewards::IRewardGeneratorContext;
using Orvo::Rewards::Reward;

class GachaCurrencyRewardInstance : public Orvo::Rewards::ARewardInstance,
                                    public Orvo::Rewards::IStackableReward,
                                    public Orvo::Rewards::IOwnableReward,
                                    public Orvo::Rewards::IPricedReward {
public:
    static void Describe(Engine::TypeBuilder<GachaCurrencyRewardInstance>& type);
    GachaCurrencyRewardInstance() = default;
    GachaCurrencyRewardInstance(AGachaSkinDefinition* skin, int amount) : _gachaSkin(skin), _amount(amount) {}
    AGachaSkinDefinition* GachaSkin() const { return _gachaSkin.Get(); }
    int Amount() const override { return std::max(_amount, 0); }
    void SetAmount(int amount) override { _amount = amount; }
    Thing StackedThing() const override { return GachaSkin() ? Thing{GachaSkin()} : Thing(); }
    // It may have got its last star since this was made.
    bool IsOwned() const override { return _gachaSkin && _gachaSkin->GetRemainingCurrencyCapacity() < 1; }
    std::optional<double> Worth() const override {
        return _gachaSkin ? Orvo::Rewards::PriceList::WorthOf(GachaSkin(), std::min(Amount(), _gachaSkin->GetRemainingCurrencyCapacity())) : std::nullopt;
    }
    Reward GetCopy() const override { return std::make_shared<GachaCurrencyRewardInstance>(*this); }
    void PopulateAnalyticsRewardData(std::vector<Orvo::Rewards::AnalyticsRewardData>& list) const override;

private:
    Engine::Ref<AGachaSkinDefinition> _gachaSkin;
    int _amount = 0;
};

class GachaCurrencyRewardClaimer : public Orvo::Rewards::ARewardClaimer<GachaCurrencyRewardInstance> {
protected:
    // One that no module knows would keep nothing.
    bool CanClaim(const GachaCurrencyRewardInstance& reward) const override { return reward.GachaSkin() && reward.GachaSkin()->SkinData(); }
    bool Claim(GachaCurrencyRewardInstance& reward, Orvo::Rewards::ClaimResultContext& result) override;
};

class IGachaCurrencyRewardPreset {
public:
    virtual ~IGachaCurrencyRewardPreset() = default;
    virtual int GenerateAmount(const IRewardGeneratorContext* context) const = 0;
};

// Shards of one skin. Those that it has no use for become what stands in for them.
class GachaCurrencyRewardPreset : public Orvo::Rewards::AModifiedRewardPreset, public IGachaCurrencyRewardPreset {
public:
    static void Describe(Engine::TypeBuilder<GachaCurrencyRewardPreset>& type);
    static Reward GenerateReward(AGachaSkinDefinition& skin, int amount);
    AGachaSkinDefinition* GachaSkin() const { return _gachaSkin.Get(); }
    int GenerateAmount(const IRewardGeneratorContext*) const override { return _amount; }
    Reward TryGenerateReward(bool simplify, const IRewardGeneratorContext* context) const override;

private:
    Engine::Ref<AGachaSkinDefinition> _gachaSkin;
    int _amount = 0;
};

// Shards that some skins of a module share, whichever luck draws.
class GachaCurrencyRandomRewardPreset : public Orvo::Rewards::AModifiedRewardPreset, public IGachaCurrencyRewardPreset {
public:
    static void Describe(Engine::TypeBuilder<GachaCurrencyRandomRewardPreset>& type);
    int GenerateAmount(const IRewardGeneratorContext*) const override { return _amount; }
    Reward TryGenerateReward(bool simplify, const IRewardGeneratorContext* context) const override;

private:
    bool IsValidSkin(const AGachaSkinDefinition& skin) const;

    int _amount = 0;
    int _maxNumberOfItemsInReward = 3;  // all of them below 1
    std::vector<Engine::Ref<Level::DamageTypeDefinition>> _allowedDamageTypes;  // any where it is empty, and so with the rarities
    std::vector<Engine::Ref<RarityDefinition>> _allowedRarities;
    Engine::Ref<ASkinModuleDefinition> _module;
};

// A whole skin

class SkinRewardInstance : public Orvo::Rewards::ARewardInstance, public Orvo::Rewards::IOwnableReward {
public:
    static void Describe(Engine::TypeBuilder<SkinRewardInstance>& type);
    explicit SkinRewardInstance(ABaseSkinDefinition* skin = nullptr) : _skin(skin) {}
    ABaseSkinDefinition* Skin() const { return _skin.Get(); }
    Reward GetCopy() const override { return std::make_shared<SkinRewardInstance>(Skin()); }
    bool IsOwned() const override;  // or he has all the shards for it

private:
    Engine::Ref<ABaseSkinDefinition> _skin;
};

class SkinRewardClaimer : public Orvo::Rewards::ARewardClaimer<SkinRewardInstance> {
protected:
    bool CanClaim(const SkinRewardInstance& reward) const override { return reward.Skin() && reward.Skin()->SkinData(); }
    bool Claim(SkinRewardInstance& reward, Orvo::Rewards::ClaimResultContext& result) override;
};

class SkinRewardPreset : public Orvo::Rewards::ARewardPreset {
public:
    static void Describe(Engine::TypeBuilder<SkinRewardPreset>& type);
    Reward TryGenerateReward(bool simplify, const IRewardGeneratorContext* context) const override;

private:
    Engine::Ref<ABaseSkinDefinition> _skin;
};

// The player has a skin.
class SkinOwnedRequirement : public Orvo::Unlockables::ABoolRequirement {
public:
    static void Describe(Engine::TypeBuilder<SkinOwnedRequirement>& type);
    void RegisterListeners() override;

protected:
    bool GetValue() const override;

private:
    Engine::Ref<ABaseSkinDefinition> _skinDefinition;
};

}  // namespace Entities::Skins

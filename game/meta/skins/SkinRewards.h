#pragma once

#include "framework/economy/rewards/ARewardGenerator.h"
#include "framework/economy/rewards/IGlobalRewardClaimer.h"
#include "framework/economy/rewards/RewardStacks.h"
#include "framework/economy/rewards/RewardWorth.h"
#include "game/meta/skins/GachaSkins.h"

// Rewards with shards of skins or with whole skins.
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
    // Returns true if the skin needs no more shards. It may have got its last star after this reward was created.
    bool IsOwned() const override { return _gachaSkin && _gachaSkin->GetRemainingCurrencyCapacity() < 1; }
    std::optional<double> Worth() const override {
        return _gachaSkin ? Orvo::Rewards::PriceList::WorthOf(GachaSkin(), std::min(Amount(), _gachaSkin->GetRemainingCurrencyCapacity()))
                          : std::nullopt;
    }
    Reward GetCopy() const override { return std::make_shared<GachaCurrencyRewardInstance>(*this); }
    void PopulateAnalyticsRewardData(std::vector<Orvo::Rewards::AnalyticsRewardData>& list) const override;

private:
    Engine::Ref<AGachaSkinDefinition> _gachaSkin;
    int _amount = 0;
};

class GachaCurrencyRewardClaimer : public Orvo::Rewards::ARewardClaimer<GachaCurrencyRewardInstance> {
protected:
    // Returns false for a skin that no module has loaded, because its shards couldn't be saved.
    bool CanClaim(const GachaCurrencyRewardInstance& reward) const override { return reward.GachaSkin() && reward.GachaSkin()->SkinData(); }
    bool Claim(GachaCurrencyRewardInstance& reward, Orvo::Rewards::ClaimResultContext& result) override;
};

class IGachaCurrencyRewardPreset {
public:
    virtual ~IGachaCurrencyRewardPreset() = default;
    virtual int GenerateAmount(const IRewardGeneratorContext* context) const = 0;
    virtual std::vector<AGachaSkinDefinition*> Skins() const = 0;  // the skins that may get the shards
};

// Shards of one skin. Shards that the skin no longer needs are replaced by universal currency.
class GachaCurrencyRewardPreset : public Orvo::Rewards::AModifiedRewardPreset, public IGachaCurrencyRewardPreset {
public:
    static void Describe(Engine::TypeBuilder<GachaCurrencyRewardPreset>& type);
    static Reward GenerateReward(AGachaSkinDefinition& skin, int amount);
    AGachaSkinDefinition* GachaSkin() const { return _gachaSkin.Get(); }
    int GenerateAmount(const IRewardGeneratorContext*) const override { return _amount; }
    std::vector<AGachaSkinDefinition*> Skins() const override;
    Reward TryGenerateReward(bool simplify, const IRewardGeneratorContext* context) const override;

private:
    Engine::Ref<AGachaSkinDefinition> _gachaSkin;  // the skin whose shards are granted
    int _amount = 0;                               // the number of shards
};

// Distributes shards among random skins of a module.
class GachaCurrencyRandomRewardPreset : public Orvo::Rewards::AModifiedRewardPreset, public IGachaCurrencyRewardPreset {
public:
    static void Describe(Engine::TypeBuilder<GachaCurrencyRandomRewardPreset>& type);
    int GenerateAmount(const IRewardGeneratorContext*) const override { return _amount; }
    std::vector<AGachaSkinDefinition*> Skins() const override;
    Reward TryGenerateReward(bool simplify, const IRewardGeneratorContext* context) const override;

private:
    bool IsValidSkin(const AGachaSkinDefinition& skin) const;

    int _amount = 0;                                                            // the number of shards, divided among the skins
    int _maxNumberOfItemsInReward = 3;                                          // maximum number of skins that share the shards; no limit if below 1
    std::vector<Engine::Ref<Level::DamageTypeDefinition>> _allowedDamageTypes;  // only skins with these damage types get shards; all if empty
    std::vector<Engine::Ref<RarityDefinition>> _allowedRarities;                // only skins with these rarities get shards; all if empty
    Engine::Ref<ASkinModuleDefinition> _module;                                 // the type of skins for which shards are granted
};

class SkinRewardInstance : public Orvo::Rewards::ARewardInstance, public Orvo::Rewards::IOwnableReward {
public:
    static void Describe(Engine::TypeBuilder<SkinRewardInstance>& type);
    explicit SkinRewardInstance(ABaseSkinDefinition* skin = nullptr) : _skin(skin) {}
    ABaseSkinDefinition* Skin() const { return _skin.Get(); }
    Reward GetCopy() const override { return std::make_shared<SkinRewardInstance>(Skin()); }
    bool IsOwned() const override;  // also true if the player has enough shards to unlock the skin

private:
    Engine::Ref<ABaseSkinDefinition> _skin;
};

class SkinRewardClaimer : public Orvo::Rewards::ARewardClaimer<SkinRewardInstance> {
protected:
    bool CanClaim(const SkinRewardInstance& reward) const override { return reward.Skin() && reward.Skin()->SkinData(); }
    bool Claim(SkinRewardInstance& reward, Orvo::Rewards::ClaimResultContext& result) override;
};

}  // namespace Entities::Skins

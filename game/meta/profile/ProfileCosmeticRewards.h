/*
 * Declares the reward types for cosmetics: the preset makes an instance, the claimer unlocks its
 * cosmetic, and the display draws it. All of them pass along a reference to the same definition,
 * so none copies the cosmetic or its state.
 */
#pragma once

#include "framework/economy/displays/RewardDisplays.h"
#include "framework/economy/rewards/ARewardGenerator.h"
#include "framework/economy/rewards/IGlobalRewardClaimer.h"
#include "framework/economy/rewards/RewardWorth.h"
#include "game/meta/profile/ProfileCosmeticViews.h"

// Profile cosmetics as rewards.
namespace Entities::Profile {

// Can be compared with other rewards and asked whether the player already owns it.
class ProfileCosmeticRewardInstance : public Orvo::Rewards::ARewardInstance, public Orvo::Rewards::IRewardComparable, public Orvo::Rewards::IOwnableReward {
public:
    static void Describe(Engine::TypeBuilder<ProfileCosmeticRewardInstance>& type);
    explicit ProfileCosmeticRewardInstance(AProfileCosmeticDefinition* cosmetic = nullptr) : _cosmeticDefinition(cosmetic) {}
    AProfileCosmeticDefinition* CosmeticDefinition() const { return _cosmeticDefinition.Get(); }
    // The copy points to the same definition, so it equals the original in RewardEquals.
    Orvo::Rewards::Reward GetCopy() const override { return std::make_shared<ProfileCosmeticRewardInstance>(*this); }
    void PopulateAnalyticsRewardData(std::vector<Orvo::Rewards::AnalyticsRewardData>& list) const override;
    bool RewardEquals(const Orvo::Rewards::IRewardInstance& other) const override;
    // False without a cosmetic. Otherwise it asks the definition each time and stores nothing.
    bool IsOwned() const override { return _cosmeticDefinition && _cosmeticDefinition->IsUnlocked(); }

private:
    Engine::Ref<AProfileCosmeticDefinition> _cosmeticDefinition;
};

class ProfileCosmeticRewardPreset : public Orvo::Rewards::ARewardPreset {
public:
    static void Describe(Engine::TypeBuilder<ProfileCosmeticRewardPreset>& type);
    // The result depends only on the configured cosmetic, not on the arguments.
    Orvo::Rewards::Reward TryGenerateReward(bool simplify, const Orvo::Rewards::IRewardGeneratorContext* context) const override;

private:
    Engine::Ref<AProfileCosmeticDefinition> _cosmeticDefinition;
};

class ProfileCosmeticRewardClaimer : public Orvo::Rewards::ARewardClaimer<ProfileCosmeticRewardInstance> {
protected:
    // Returns false if the cosmetic's module isn't loaded.
    bool CanClaim(const ProfileCosmeticRewardInstance& reward) const override;
    // Returns false and logs an error if CanClaim refuses the reward. Otherwise it unlocks the
    // cosmetic.
    bool Claim(ProfileCosmeticRewardInstance& reward, Orvo::Rewards::ClaimResultContext& result) override;
};

class ProfileCosmeticRewardInstanceDisplay : public Orvo::Rewards::ABaseRewardInstanceDisplay {
public:
    static void Describe(Engine::TypeBuilder<ProfileCosmeticRewardInstanceDisplay>& type);
    // Accepts exactly the rewards that DisplayRewardInstance can cast.
    bool CanDisplay(const Orvo::Rewards::IRewardInstance& reward) const override { return Engine::Is<const ProfileCosmeticRewardInstance>(&reward); }

protected:
    void DisplayRewardInstance(const Orvo::Rewards::Reward& reward) override;

private:
    Engine::Ref<ProfileCosmeticDisplay> _display;
};

}  // namespace Entities::Profile

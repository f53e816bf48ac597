/*
 * Declares the reward that removes automatic adverts, with the types that create and claim it. The
 * preset and the definition each make a new RemoveAdsRewardInstance without any settings, and the
 * claimer handles just this type. The instance has no fields, so its effect is reached only
 * through IsOwned and SetOwned.
 */
#pragma once

#include "framework/economy/rewards/ARewardGenerator.h"
#include "framework/economy/rewards/IGlobalRewardClaimer.h"
#include "framework/economy/rewards/RewardDefinitions.h"
#include "framework/economy/rewards/RewardWorth.h"

namespace Orvo::Adverts {

// Removes adverts that appear automatically. It can be sold and granted like any other reward.
class RemoveAdsRewardInstance : public Rewards::ARewardInstance, public Rewards::IOwnableReward {
public:
    static void Describe(Engine::TypeBuilder<RemoveAdsRewardInstance>& type);
    // Copies as the concrete type, so that nothing is cut off when the result is held as a general
    // reward.
    Rewards::Reward GetCopy() const override { return std::make_shared<RemoveAdsRewardInstance>(*this); }
    bool IsOwned() const override;
    void SetOwned(bool isOwned) const override;
    // The amount is fixed at 1, because the removal is either owned or not.
    void PopulateAnalyticsRewardData(std::vector<Rewards::AnalyticsRewardData>& list) const override { list.push_back({"RemoveAds", 1}); }
};

class RemoveAdsRewardPreset : public Rewards::ARewardPreset {
public:
    static void Describe(Engine::TypeBuilder<RemoveAdsRewardPreset>& type);
    Rewards::Reward TryGenerateReward(bool, const Rewards::IRewardGeneratorContext*) const override {
        return std::make_shared<RemoveAdsRewardInstance>();
    }
};

class RemoveAdsRewardDefinition : public Rewards::ARewardDefinition {
protected:
    Rewards::Reward GetRewardInstance() override { return std::make_shared<RemoveAdsRewardInstance>(); }
};

class RemoveAdsRewardClaimer : public Rewards::ARewardClaimer<RemoveAdsRewardInstance> {
protected:
    bool CanClaim(const RemoveAdsRewardInstance&) const override;
    bool Claim(RemoveAdsRewardInstance& reward, Rewards::ClaimResultContext&) override;
};

}  // namespace Orvo::Adverts

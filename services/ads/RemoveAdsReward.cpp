/*
 * Makes the removal of automatic adverts work as a reward. The preset and the definition create
 * RemoveAdsRewardInstance, the claimer turns it into a flag in IAds, and the display accepts it.
 * The instance keeps no state of its own: IAds knows whether the removal is owned, so all copies
 * give the same answer.
 */
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/economy/displays/RewardDisplays.h"
#include "framework/economy/rewards/ARewardGenerator.h"
#include "framework/economy/rewards/IGlobalRewardClaimer.h"
#include "framework/economy/rewards/RewardDefinitions.h"
#include "framework/economy/rewards/RewardWorth.h"
#include "services/ads/IAds.h"

namespace Orvo::Adverts {

// Removes adverts that appear automatically. It can be sold and granted like any other reward.
class RemoveAdsRewardInstance : public Rewards::ARewardInstance, public Rewards::IOwnableReward {
public:
    // The save name is a fixed text, so renaming the class doesn't change it.
    static void Describe(Engine::TypeBuilder<RemoveAdsRewardInstance>& type) { type.SaveName("RemoveAdsRewInst").Base<ARewardInstance>(); }
    Rewards::Reward GetCopy() const override { return std::make_shared<RemoveAdsRewardInstance>(*this); }
    // Counts as not owned while no IAds is registered.
    bool IsOwned() const override {
        auto* ads = Core::AGame::Service<IAds>();
        return ads && ads->HasRemoveAds();
    }
    // Is const because only the service changes. False takes the removal back, and without a
    // service the call has no effect.
    void SetOwned(bool isOwned) const override {
        if (auto* ads = Core::AGame::Service<IAds>()) ads->SetHasRemoveAds(isOwned);
    }
    void PopulateAnalyticsRewardData(std::vector<Rewards::AnalyticsRewardData>& list) const override { list.push_back({"RemoveAds", 1}); }
};

class RemoveAdsRewardPreset : public Rewards::ARewardPreset {
public:
    static void Describe(Engine::TypeBuilder<RemoveAdsRewardPreset>& type) { type.SaveName("RemoveAdsRewPres"); }
    // Needs neither parameter, because the reward has no amount or variant to choose.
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
    bool CanClaim(const RemoveAdsRewardInstance&) const override { return Core::AGame::IsServiceRegistered<IAds>(); }

    bool Claim(RemoveAdsRewardInstance&, Rewards::ClaimResultContext&) override {
        // Looks the service up again instead of relying on an earlier CanClaim, and returns false
        // if it is gone, so that the claim isn't reported as done. Claiming twice sets the same
        // flag again and adds nothing.
        auto* ads = Core::AGame::Service<IAds>();
        if (!ads) return false;
        ads->SetHasRemoveAds(true);
        return true;
    }
};

// Changes nothing when it shows the reward, because the image and the text are part of the template.
class RemoveAdsRewardDisplay : public Rewards::ABaseRewardInstanceDisplay {
public:
    bool CanDisplay(const Rewards::IRewardInstance& reward) const override { return Engine::Is<const RemoveAdsRewardInstance>(&reward); }

protected:
    void DisplayRewardInstance(const Rewards::Reward&) override {}
};

static const Engine::Described<RemoveAdsRewardDefinition, RemoveAdsRewardClaimer, RemoveAdsRewardDisplay> described;

}  // namespace Orvo::Adverts

#include "services/ads/RemoveAdsReward.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/economy/displays/RewardDisplays.h"
#include "services/ads/IAds.h"

namespace Orvo::Adverts {

bool RemoveAdsRewardInstance::IsOwned() const {
    auto* ads = Core::AGame::Service<IAds>();
    return ads && ads->HasRemoveAds();
}

void RemoveAdsRewardInstance::SetOwned(bool isOwned) const {
    if (auto* ads = Core::AGame::Service<IAds>()) ads->SetHasRemoveAds(isOwned);
}

bool RemoveAdsRewardClaimer::CanClaim(const RemoveAdsRewardInstance&) const { return Core::AGame::IsServiceRegistered<IAds>(); }

bool RemoveAdsRewardClaimer::Claim(RemoveAdsRewardInstance&, Rewards::ClaimResultContext&) {
    auto* ads = Core::AGame::Service<IAds>();
    if (!ads) return false;
    ads->SetHasRemoveAds(true);
    return true;
}

namespace {

// Changes nothing when it shows the reward, because the image and the text are part of the template.
class RemoveAdsRewardDisplay : public Rewards::ABaseRewardInstanceDisplay {
public:
    bool CanDisplay(const Rewards::IRewardInstance& reward) const override { return Engine::Is<const RemoveAdsRewardInstance>(&reward); }

protected:
    void DisplayRewardInstance(const Rewards::Reward&) override {}
};
const Engine::Described<RemoveAdsRewardDisplay> display;

}  // namespace

void RemoveAdsRewardInstance::Describe(Engine::TypeBuilder<RemoveAdsRewardInstance>& type) {
    type.SaveName("RemoveAdsRewInst").Base<ARewardInstance>();
}
void RemoveAdsRewardPreset::Describe(Engine::TypeBuilder<RemoveAdsRewardPreset>& type) { type.SaveName("RemoveAdsRewPres"); }
static const Engine::Described<RemoveAdsRewardDefinition, RemoveAdsRewardClaimer> described;

}  // namespace Orvo::Adverts

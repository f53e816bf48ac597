#include "liveops/offers/OfferDefinitionProvider.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/economy/rewards/IGlobalRewardClaimer.h"

namespace Orvo::UniversalOffers {

bool OfferDefinitionProvider::IsAvailable() const {
    auto* claimer = Core::AGame::Service<Rewards::IGlobalRewardClaimer>();
    return _reward && claimer && claimer->CanBeFullyClaimed(GenerateReward());
}

Rewards::Reward OfferDefinitionProvider::GenerateReward() const {
    Rewards::Reward reward = _reward ? _reward->TryGenerateReward(true, nullptr) : nullptr;
    return reward ? reward : std::make_shared<Rewards::EmptyRewardInstance>();
}

void OfferDefinitionProvider::Describe(Engine::TypeBuilder<OfferDefinitionProvider>& type) {
    type.Base<ABaseOfferDefinitionProvider>();
    type.Field("prices", &OfferDefinitionProvider::_prices);
    type.Field("reward", &OfferDefinitionProvider::_reward);
}
static const Engine::Described<OfferDefinitionProvider> described;

}  // namespace Orvo::UniversalOffers

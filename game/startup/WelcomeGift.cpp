#include "game/startup/WelcomeGift.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/economy/rewards/ARewardGenerator.h"
#include "framework/economy/rewards/IGlobalRewardClaimer.h"
#include "framework/saving/containers/PersistentVariables.h"
#include "framework/scheduling/taskqueue/TaskQueueDefinition.h"

namespace Entities::Global {

using namespace Orvo::Rewards;

void WelcomeGift::OnShow() {
    AViewBehaviour::OnShow();
    auto* claimer = Orvo::Core::AGame::Service<IGlobalRewardClaimer>();
    if (!claimer || _taken->GetValue() || (_greetings && _greetings->IsSuspended())) return;
    if (claimer->TryClaim(_gift->GenerateReward(true), std::make_shared<OpenWindowClaimMetaData>())) {
        _taken->SetValue(true, Orvo::Saving::DirtyFlag::OnEndOfFrame);
    }
}

void WelcomeGift::Describe(Engine::TypeBuilder<WelcomeGift>& type) {
    type.Base<AViewBehaviour>();
    type.Fields<&WelcomeGift::_gift, &WelcomeGift::_taken, &WelcomeGift::_greetings>();
}
static const Engine::Described<WelcomeGift> described;

}  // namespace Entities::Global

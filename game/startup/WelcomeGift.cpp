/*
 * Claims a generated reward when the view is shown and notes in a persistent variable that it was
 * taken, so that later showings do nothing.
 */
#include "game/startup/WelcomeGift.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/economy/rewards/ARewardGenerator.h"
#include "framework/economy/rewards/IGlobalRewardClaimer.h"
#include "framework/saving/containers/PersistentVariables.h"
#include "framework/scheduling/taskqueue/TaskQueueDefinition.h"
#include "framework/ui/window/WindowDefinition.h"

namespace Entities::Global {

using namespace Orvo::Rewards;

void WelcomeGift::OnShow() {
    AViewBehaviour::OnShow();
    auto* claimer = Orvo::Core::AGame::Service<IGlobalRewardClaimer>();
    // _greetings may be left unassigned, but _taken is read without a check. Returning here leaves
    // _taken as it was, so the next showing tries again.
    if (!claimer || _taken->GetValue() || (_greetings && _greetings->IsSuspended())) return;
    auto metaData = std::make_shared<OpenWindowClaimMetaData>();
    metaData->ClaimWindowOverride = _window;
    if (claimer->TryClaim(_gift->GenerateReward(true), metaData)) {
        // Set only after the claim was accepted, so a refused one doesn't use up the gift.
        _taken->SetValue(true, Orvo::Saving::DirtyFlag::OnEndOfFrame);
    }
}

void WelcomeGift::Describe(Engine::TypeBuilder<WelcomeGift>& type) {
    type.Base<AViewBehaviour>();
    type.Fields<&WelcomeGift::_gift, &WelcomeGift::_taken, &WelcomeGift::_greetings, &WelcomeGift::_window>();
}
static const Engine::Described<WelcomeGift> described;

}  // namespace Entities::Global

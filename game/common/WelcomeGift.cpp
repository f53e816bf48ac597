#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/economy/rewards/ARewardGenerator.h"
#include "framework/economy/rewards/IGlobalRewardClaimer.h"
#include "framework/saving/containers/PersistentVariables.h"
#include "framework/scheduling/taskqueue/TaskQueueDefinition.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/window/WindowDefinition.h"

namespace Entities::Global {

using namespace Orvo::Rewards;

// Grants a reward once to each player, when this view is first shown. If the _greetings queue is suspended, the screen is only visible for a moment
// between two runs. Then the reward is granted when the view is shown again.
class WelcomeGift : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<WelcomeGift>& type);

protected:
    void OnShow() override;

private:
    Engine::Ref<Orvo::Rewards::ARewardGenerator> _gift;
    Engine::Ref<Orvo::Saving::PersistentBoolVariable> _taken;
    Engine::Ref<Orvo::TaskQueue::TaskQueueDefinition> _greetings;
    Engine::Ref<Orvo::View::WindowDefinition> _window;  // replaces the usual claim window, to explain the gift
};

void WelcomeGift::OnShow() {
    AViewBehaviour::OnShow();
    auto* claimer = Orvo::Core::AGame::Service<IGlobalRewardClaimer>();
    if (!claimer || _taken->GetValue() || (_greetings && _greetings->IsSuspended())) return;
    auto metaData = std::make_shared<OpenWindowClaimMetaData>();
    metaData->ClaimWindowOverride = _window;
    if (claimer->TryClaim(_gift->GenerateReward(true), metaData)) {
        _taken->SetValue(true, Orvo::Saving::DirtyFlag::OnEndOfFrame);
    }
}

void WelcomeGift::Describe(Engine::TypeBuilder<WelcomeGift>& type) {
    type.Base<AViewBehaviour>();
    type.Field<&WelcomeGift::_gift>().Needed();
    type.Field<&WelcomeGift::_taken>().Needed();
    type.Fields<&WelcomeGift::_greetings, &WelcomeGift::_window>();
}

}  // namespace Entities::Global

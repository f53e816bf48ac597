#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/economy/rewards/ARewardGenerator.h"
#include "framework/economy/rewards/IGlobalRewardClaimer.h"
#include "framework/saving/containers/PersistentVariables.h"
#include "framework/ui/window/WindowDefinition.h"
#include "framework/ui/window/WindowPopupTasks.h"
#include "services/cloud/BaseCloudSaveManager.h"

namespace Entities::Global {

using namespace Orvo::Rewards;

// Grants a reward once to each player, and shows it in a window.
class WelcomeGiftTask : public Orvo::TaskQueue::AWindowPopupTask {
public:
    static void Describe(Engine::TypeBuilder<WelcomeGiftTask>& type) {
        type.Base<AWindowPopupTask>();
        type.Field<&WelcomeGiftTask::_gift>().Needed();
        type.Field<&WelcomeGiftTask::_taken>().Needed();
        type.Field<&WelcomeGiftTask::_window>().Needed();
    }
    Engine::Task<> Execute(std::stop_token cancellation) override {
        auto* claimer = Orvo::Core::AGame::Service<IGlobalRewardClaimer>();
        if (!claimer || _taken->GetValue()) co_return;
        Reward gift = _gift->GenerateReward(true);
        IGlobalRewardClaimer::Result result;
        // Doesn't count the gift as progress, because it would then conflict with a newer save that may just arrive from another device.
        Orvo::CloudSave::ICloudSaveData::ChangeAutomatically([&] {
            if (claimer->TryClaimSilently(gift, result)) _taken->SetValue(true, Orvo::Saving::DirtyFlag::OnEndOfFrame);
        });
        if (!_taken->GetValue()) co_return;
        ClaimWindowContext context{gift, result, std::make_shared<OpenWindowClaimMetaData>()};
        co_await OpenAndWaitForWindowResult(_window.Get(), std::move(cancellation), std::move(context));
        _hasInterrupted = false;  // the queue may still open as many other windows as usual
    }

private:
    Engine::Ref<ARewardGenerator> _gift;
    Engine::Ref<Orvo::Saving::PersistentBoolVariable> _taken;
    Engine::Ref<Orvo::View::WindowDefinition> _window;
};

}  // namespace Entities::Global

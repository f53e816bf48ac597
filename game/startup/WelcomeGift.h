#pragma once

#include "framework/ui/view/AViewBehaviour.h"

namespace Orvo::Rewards {
class ARewardGenerator;
}
namespace Orvo::Saving {
class PersistentBoolVariable;
}
namespace Orvo::TaskQueue {
class TaskQueueDefinition;
}
namespace Orvo::View {
class WindowDefinition;
}

namespace Entities::Global {

// Grants a reward once to each player, when this view is first shown. Waits for a later time if the queue of greetings is suspended, because then the
// player is only passing through to the next run.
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

}  // namespace Entities::Global

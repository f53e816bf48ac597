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

// Gives every player something once, when he first sees the view that it stands on. Who only passes there, on his way to the next night, gets it later:
// the queue of what greets him says so.
class WelcomeGift : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<WelcomeGift>& type);

protected:
    void OnShow() override;

private:
    Engine::Ref<Orvo::Rewards::ARewardGenerator> _gift;
    Engine::Ref<Orvo::Saving::PersistentBoolVariable> _taken;
    Engine::Ref<Orvo::TaskQueue::TaskQueueDefinition> _greetings;
    Engine::Ref<Orvo::View::WindowDefinition> _window;  // that says what it is for, if not the usual one
};

}  // namespace Entities::Global

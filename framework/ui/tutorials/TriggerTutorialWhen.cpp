#include "framework/ui/tutorials/TriggerTutorialWhen.h"

#include "engine/Time.h"
#include "engine/types/Type.h"

namespace Orvo::Tutorials {

void TriggerTutorialWhen::OnFrame() {
    if (!IsVisible() || Engine::Time::UnscaledNow() < _nextLook) return;
    _nextLook = Engine::Time::UnscaledNow() + _interval;
    if (_condition && Conditions::ConditionExtensions::TryEvaluate(_condition)) TryStartTutorial();
}

void TriggerTutorialWhen::Describe(Engine::TypeBuilder<TriggerTutorialWhen>& type) {
    type.Base<ATutorialStartTrigger>();
    type.Field<&TriggerTutorialWhen::_condition>();
    type.Field<&TriggerTutorialWhen::_interval>().AtLeast(0);
}

}  // namespace Orvo::Tutorials

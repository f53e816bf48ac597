#include "engine/Time.h"
#include "engine/types/Type.h"
#include "framework/core/definitions/ICondition.h"
#include "framework/ui/tutorials/TutorialReferences.h"

namespace Orvo::Tutorials {

// Starts a tutorial as soon as a condition is met, while its view is shown and no other tutorial is running.
class TriggerTutorialWhen : public ATutorialStartTrigger {
public:
    static void Describe(Engine::TypeBuilder<TriggerTutorialWhen>& type) {
        type.Base<ATutorialStartTrigger>();
        type.Field<&TriggerTutorialWhen::_condition>();
        type.Field<&TriggerTutorialWhen::_interval>().AtLeast(0);
    }

protected:
    void OnFrame() override {
        if (!IsVisible() || Engine::Time::UnscaledNow() < _nextCheck) return;
        _nextCheck = Engine::Time::UnscaledNow() + _interval;
        if (_condition && Conditions::ConditionExtensions::TryEvaluate(_condition)) TryStartTutorial();
    }

private:
    std::shared_ptr<Conditions::ICondition> _condition;
    float _interval = 0.5f;  // seconds between two checks of the condition
    double _nextCheck = 0;
};

}  // namespace Orvo::Tutorials

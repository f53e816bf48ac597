#pragma once

#include "framework/core/definitions/ICondition.h"
#include "framework/ui/tutorials/TutorialReferences.h"

namespace Orvo::Tutorials {

// Starts a tutorial as soon as a condition is met, while its view is shown and no other tutorial is running.
class TriggerTutorialWhen : public ATutorialStartTrigger {
public:
    static void Describe(Engine::TypeBuilder<TriggerTutorialWhen>& type);

protected:
    void OnFrame() override;

private:
    std::shared_ptr<Conditions::ICondition> _condition;
    float _interval = 0.5f;  // seconds between two checks of the condition
    double _nextLook = 0;
};

}  // namespace Orvo::Tutorials

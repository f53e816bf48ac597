#pragma once

#include "framework/core/definitions/ICondition.h"
#include "framework/ui/tutorials/TutorialReferences.h"

namespace Orvo::Tutorials {

// At the moment when it helps: as soon as a condition is met while the view is there, and no other tutorial runs.
class TriggerTutorialWhen : public ATutorialStartTrigger {
public:
    static void Describe(Engine::TypeBuilder<TriggerTutorialWhen>& type);

protected:
    void OnFrame() override;

private:
    std::shared_ptr<Conditions::ICondition> _condition;
    float _interval = 0.5f;  // between two looks, in seconds
    double _nextLook = 0;
};

}  // namespace Orvo::Tutorials

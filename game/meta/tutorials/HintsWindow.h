#pragma once

#include "framework/saving/containers/PersistentVariables.h"
#include "framework/stats/unlockables/ARequirement.h"
#include "framework/ui/window/WindowBehaviours.h"

// A window of advice for who has lost. It is worth a look again after the next loss.
namespace Entities::Tutorials {

// On that window: remembers after how many lost runs it was opened.
class HintsWindowAttachedBehaviour : public Orvo::View::AWindowAttachedBehaviour {
public:
    static void Describe(Engine::TypeBuilder<HintsWindowAttachedBehaviour>& type);

protected:
    void OnWindowOpened() override;

private:
    Engine::Ref<Orvo::Saving::PersistentIntVariable> _lostRunsCountLastShown;
};

// He has read it since he lost for the last time.
class HintsWindowShownAtThisLostRunsCountCondition : public Orvo::Unlockables::ABoolRequirement {
public:
    static void Describe(Engine::TypeBuilder<HintsWindowShownAtThisLostRunsCountCondition>& type);
    void RegisterListeners() override;

protected:
    bool GetValue() const override;

private:
    Engine::Ref<Orvo::Saving::PersistentIntVariable> _lostRunsCountLastShown;
};

}  // namespace Entities::Tutorials

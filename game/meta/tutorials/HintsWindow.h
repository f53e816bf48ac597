#pragma once

#include "framework/saving/containers/PersistentVariables.h"
#include "framework/stats/unlockables/ARequirement.h"
#include "framework/ui/window/WindowBehaviours.h"

// The window with hints for players who have lost. It is worth opening again after each lost run.
namespace Entities::Tutorials {

// Attached to the window. Stores the number of lost runs when the window was last opened.
class HintsWindowAttachedBehaviour : public Orvo::View::AWindowAttachedBehaviour {
public:
    static void Describe(Engine::TypeBuilder<HintsWindowAttachedBehaviour>& type);

protected:
    void OnWindowOpened() override;

private:
    Engine::Ref<Orvo::Saving::PersistentIntVariable> _lostRunsCountLastShown;
};

// Met if the window was opened after the last lost run.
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

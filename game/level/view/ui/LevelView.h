#pragma once

#include "framework/ui/view/AViewBehaviour.h"

namespace Entities::Level {

class RunInstance;

// Base of all views that show data of the run. A view exists for several levels and follows the current run.
class ALevelViewBehaviour : public Orvo::View::AViewBehaviour {
protected:
    void OnShow() override;
    void OnDestroy() override;

    // Called when the view starts to show a run, and before it stops showing it. Add the listeners of the run to _runSubscriptions.
    virtual void OnRunInstanceLinked(RunInstance& run) {}
    virtual void OnRunInstanceWillUnlink(RunInstance& run) {}

    RunInstance* CurrentRunInstance() const { return _currentRun.get(); }

    Orvo::Core::Subscriptions _runSubscriptions;  // subscriptions to the run; they end when the view shows another run

private:
    void OnLevelLoaded();
    void UnlinkRun();

    std::shared_ptr<RunInstance> _currentRun;
};

}  // namespace Entities::Level

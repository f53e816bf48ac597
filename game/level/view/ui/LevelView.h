#pragma once

#include "framework/ui/view/AViewBehaviour.h"

namespace Entities::Level {

class RunInstance;

// The base of all that shows something of the run. It stays in place from level to level, and follows each run in turn.
class ALevelViewBehaviour : public Orvo::View::AViewBehaviour {
protected:
    void OnShow() override;
    void OnDestroy() override;

    // Here a view listens to the run, and here it stops. It hears of each run once.
    virtual void OnRunInstanceLinked(RunInstance& run) {}
    virtual void OnRunInstanceWillUnlink(RunInstance& run) {}

    RunInstance* CurrentRunInstance() const { return _currentRun.get(); }

private:
    void OnLevelLoaded();
    void Unlink();

    std::shared_ptr<RunInstance> _currentRun;
};

}  // namespace Entities::Level

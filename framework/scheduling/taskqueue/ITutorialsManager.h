#pragma once

#include "engine/callbacks/Signal.h"
#include "framework/core/definitions/EnhancedDataSheet.h"
#include "framework/core/game/IService.h"

namespace Orvo::Tutorials {

// The steps of one tutorial.
class ATutorialStepList : public Core::EnhancedDataSheet {
public:
    virtual std::string AnalyticsID() const = 0;
    virtual bool IsReadyToStart() const = 0;
};

// Runs one tutorial at a time.
class ITutorialsManager : public Core::IService {
public:
    virtual bool IsTutorialActive() const = 0;
    virtual ATutorialStepList* CurrentTutorialStepList() const = 0;
    // Returns true if the tutorial was started before, even if it wasn't completed. Returns false if it was only started as the continuation of
    // another tutorial.
    virtual bool HasBegun(const ATutorialStepList& stepList) const = 0;
    Engine::Signal<> TutorialDeactivated;

    // Starts a tutorial. Returns false if it isn't ready or another one is active. If there are start blockers, also returns false, and the tutorial
    // starts when the last one is removed. With ignoreStartBlockers, the tutorial starts in spite of them.
    virtual bool TryStartTutorialIfReady(ATutorialStepList* stepList, Engine::Action<> onFinished = {}, bool ignoreStartBlockers = false) = 0;
    // Add or remove one start blocker. While there is at least one, no tutorial starts automatically.
    virtual void PushStartBlocker() = 0;
    virtual void PopStartBlocker() = 0;
};

}  // namespace Orvo::Tutorials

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
    // The player has seen it, whether he heeded it or not.
    virtual bool HasBegun(const ATutorialStepList& stepList) const = 0;
    Engine::Signal<> TutorialDeactivated;

    // False when it isn't ready or another one is active. One that is blocked starts when the last blocker goes.
    virtual bool TryStartTutorialIfReady(ATutorialStepList* stepList, Engine::Action<> onFinished = {}, bool ignoreStartBlockers = false) = 0;
    // While there are blockers no tutorial starts by itself.
    virtual void PushStartBlocker() = 0;
    virtual void PopStartBlocker() = 0;
};

}  // namespace Orvo::Tutorials

#pragma once

#include "engine/callbacks/Action.h"
#include "engine/objects/DataSheet.h"
#include "engine/objects/Names.h"

namespace Engine {
class StageObject;
}

// What features give to the steps of a tutorial.
namespace Orvo::Tutorials {

// Something that a step does.
class ATutorialAction {
public:
    virtual ~ATutorialAction() = default;
    virtual void Execute() = 0;
};

// Something that a step waits for. The callback comes once, unless the wait is cancelled before.
class ATutorialWaitUntil : public Engine::Tracked {
public:
    virtual void RegisterCallback(Engine::Action<> callback) = 0;
    virtual void Cancel() = 0;
    // For the log.
    virtual std::string ToString() const { return Engine::ShortName(typeid(*this)); }
};

// Points from a data asset at an object of the scene.
class ATutorialSceneObjectReference : public Engine::DataSheet {
public:
    virtual Engine::StageObject* GetValue() const = 0;
};

}  // namespace Orvo::Tutorials

#pragma once

#include "engine/callbacks/Action.h"
#include "engine/objects/DataSheet.h"
#include "engine/objects/Names.h"

// Interfaces for the parts of tutorial steps that other features provide.
namespace Orvo::Tutorials {

// An action that a step executes.
class ATutorialAction {
public:
    virtual ~ATutorialAction() = default;
    virtual void Execute() = 0;
};

// A condition that a step waits for. The callback is called once, unless the wait is cancelled first.
class ATutorialWaitUntil : public Engine::Tracked {
public:
    virtual void RegisterCallback(Engine::Action<> callback) = 0;
    virtual void Cancel() = 0;
    // Returns a description for the log.
    virtual std::string ToString() const { return Engine::ShortName(typeid(*this)); }
};

// Refers to an object in a scene from a data asset.
class ATutorialSceneObjectReference : public Engine::DataSheet {
public:
    virtual Engine::StageObject* GetValue() const = 0;
};

}  // namespace Orvo::Tutorials

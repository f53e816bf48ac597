#pragma once

#include <functional>

#include "engine/callbacks/Action.h"
#include "engine/objects/StageObject.h"

namespace Orvo::Core {

// Calls an action once, later, for a component. If the component's object is deactivated or destroyed before, the action isn't called. The
// returned task can be cancelled.
//
//     SceneComponentExtensions::InvokeAfterTime(*this, {this, &Chest::Open}, 0.5);
namespace SceneComponentExtensions {

using Callback = Engine::Action<>;

Engine::Task<> InvokeAfterTime(const Engine::Component& host, Callback action, double seconds);
Engine::Task<> InvokeAfterTimeRealtime(const Engine::Component& host, Callback action, double seconds);
// Calls the action after the given number of frames. If frames is 0, calls it immediately.
Engine::Task<> InvokeInFrames(const Engine::Component& host, Callback action, int frames);
Engine::Task<> InvokeNextFrame(const Engine::Component& host, Callback action);
Engine::Task<> InvokeOnEndOfFrame(const Engine::Component& host, Callback action);
Engine::Task<> InvokeNextEndOfFrame(const Engine::Component& host, Callback action);
Engine::Task<> InvokeWhen(const Engine::Component& host, std::function<bool()> predicate, Callback action);

using Order = std::function<bool(const Engine::StageObject& first, const Engine::StageObject& second)>;
void SortChildren(const Engine::StageObject& parent, const Order& comesBefore);

}  // namespace SceneComponentExtensions

}  // namespace Orvo::Core

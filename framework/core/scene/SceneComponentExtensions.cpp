/*
 * Starts coroutines on a component that call an action once a wait is over, and reorders the
 * children of an object. The Invoke functions check the action, build one of the small waiting
 * tasks and hand it to the host's StartRoutine, whose task goes back to the caller. The timed
 * calls run through the same condition wait as InvokeWhen, and their two variants differ only in
 * the clock they pass.
 */
#include "framework/core/scene/SceneComponentExtensions.h"

#include <algorithm>

#include "engine/Time.h"
#include "engine/tasks/FrameWaits.h"

namespace Orvo::Core {

namespace {

using Engine::Component;
using Engine::Task;
using Callback = SceneComponentExtensions::Callback;

template <class Test>
Task<> When(const Component& host, Test test, Callback action) {
    co_await Engine::Until(std::move(test));
    action();
}

// Calls the action when the time has passed, but not before the next frame, even if seconds is 0.
Task<> AfterSeconds(const Component& host, double (*clock)(), double seconds, Callback action) {
    // Evaluated at the call and not in the coroutine, so the wait counts from there: at clock 10
    // with 0.5 seconds, due is 10.5. The frame number holds the action back when due has already
    // been reached.
    auto isOver = [clock, due = clock() + seconds, frame = Engine::Time::FrameCount()] {
        return clock() >= due && Engine::Time::FrameCount() > frame;
    };
    return When(host, isOver, std::move(action));
}

Task<> AfterFrames(const Component& host, int frames, Callback action) {
    if (frames > 0) co_await Engine::Frames(frames);
    action();
}

Task<> AtEndOfFrame(const Component& host, int framesBefore, Callback action) {
    if (framesBefore > 0) co_await Engine::Frames(framesBefore);
    co_await Engine::EndOfFrame();
    action();
}

// Throws within the caller's own call, before a routine exists, and not later inside the routine,
// when the caller is no longer on the stack.
Callback Checked(Callback action) {
    if (!action.IsBound()) throw std::invalid_argument("The action to call later is empty");
    return action;
}

}  // namespace

Task<> SceneComponentExtensions::InvokeAfterTime(const Component& host, Callback action, double seconds) {
    return host.StartRoutine(AfterSeconds(host, Engine::Time::Now, seconds, Checked(std::move(action))));
}

Task<> SceneComponentExtensions::InvokeAfterTimeRealtime(const Component& host, Callback action, double seconds) {
    return host.StartRoutine(AfterSeconds(host, Engine::Time::UnscaledNow, seconds, Checked(std::move(action))));
}

Task<> SceneComponentExtensions::InvokeInFrames(const Component& host, Callback action, int frames) {
    return host.StartRoutine(AfterFrames(host, frames, Checked(std::move(action))));
}

Task<> SceneComponentExtensions::InvokeNextFrame(const Component& host, Callback action) { return InvokeInFrames(host, std::move(action), 1); }

Task<> SceneComponentExtensions::InvokeOnEndOfFrame(const Component& host, Callback action) {
    return host.StartRoutine(AtEndOfFrame(host, 0, Checked(std::move(action))));
}

Task<> SceneComponentExtensions::InvokeNextEndOfFrame(const Component& host, Callback action) {
    return host.StartRoutine(AtEndOfFrame(host, 1, Checked(std::move(action))));
}

Task<> SceneComponentExtensions::InvokeWhen(const Component& host, std::function<bool()> predicate, Callback action) {
    return host.StartRoutine(When(host, std::move(predicate), Checked(std::move(action))));
}

void SceneComponentExtensions::SortChildren(const Engine::StageObject& parent, const Order& comesBefore) {
    // Sorts a copy of the pointers, because SetSiblingIndex changes the order of the list that
    // Children returns. The sort is stable, so children that compare equal keep their order.
    std::vector<Engine::StageObject*> children;
    for (const auto& child : parent.Children()) children.push_back(child.get());
    std::ranges::stable_sort(children, [&](auto* first, auto* second) { return comesBefore(*first, *second); });
    for (int index = 0; index < std::ssize(children); ++index) children[index]->SetSiblingIndex(index);
}

}  // namespace Orvo::Core

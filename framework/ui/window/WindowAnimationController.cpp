/*
 * Opens and closes windows either by running a list of segments together or by playing one tween
 * per direction. The segment controller keeps its own _state around the tasks of its segments,
 * while the tween controller asks its two animations whether they are playing. To open, both start
 * from the closed state and can wait some frames before they animate, though a segment controller
 * without segments opens at once.
 */
#include "framework/ui/window/WindowAnimationController.h"

#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"

namespace Orvo::View {

void WindowAnimationController::Describe(Engine::TypeBuilder<WindowAnimationController>& type) {
    type.Fields<&WindowAnimationController::_openAnimationFramesDelay, &WindowAnimationController::_animationSegments>();
}

void WindowAnimationController::SetToOpenedState() {
    for (const auto& segment : _animationSegments) {
        if (segment) segment->SetToOpenedState();
    }
    _state = WindowAnimationState::Opened;
}

void WindowAnimationController::SetToClosedState() {
    for (const auto& segment : _animationSegments) {
        if (segment) segment->SetToClosedState();
    }
    _state = WindowAnimationState::Closed;
}

Engine::Task<> WindowAnimationController::RunAll(Start start) {
    std::vector<Engine::Task<bool>> running;
    // All tasks are collected before the wait, so the segments overlap and the slowest one sets
    // the duration. Their bool results aren't used.
    for (const auto& segment : _animationSegments) {
        if (segment) running.push_back(((*segment).*start)());
    }
    co_await Engine::WhenAll(std::move(running));
}

Engine::Task<bool> WindowAnimationController::AnimateOpen() {
    if (!_animationSegments.empty()) {
        // Segments can refuse to open when they are already open, so they are closed first. This
        // also sets _state to Closed, so Opening has to be set afterwards.
        SetToClosedState();
        _state = WindowAnimationState::Opening;
        if (_openAnimationFramesDelay > 0) co_await Engine::Frames(_openAnimationFramesDelay);
        co_await RunAll(&AWindowAnimationSegment::AnimateOpen);
    }
    _state = WindowAnimationState::Opened;
    co_return true;
}

Engine::Task<bool> WindowAnimationController::AnimateClose() {
    _state = WindowAnimationState::Closing;
    co_await RunAll(&AWindowAnimationSegment::AnimateClose);
    _state = WindowAnimationState::Closed;
    co_return true;
}

void WindowAnimationController::FinishAnimation() {
    // Leaves _state alone. AnimateOpen or AnimateClose sets it when the tasks of the segments have
    // ended, so IsAnimating can still be true right after this call.
    if (!IsAnimating()) return;
    for (const auto& segment : _animationSegments) {
        if (segment) segment->FinishAnimation();
    }
}

void WindowTweenAnimationField::Describe(Engine::TypeBuilder<WindowTweenAnimationField>& type) {
    type.Fields<&WindowTweenAnimationField::_preset, &WindowTweenAnimationField::_sequence, &WindowTweenAnimationField::_timeScale>();
}

Engine::Sequence& WindowTweenAnimationField::CreateSequence() {
    return Tweening::BuildSequence([this](Engine::Sequence& sequence) {
        _sequence.AddTo(sequence);
        // Inserted at time 0, so the preset plays alongside the window's own sequence and not
        // after it. The time settings below are applied to the combined sequence.
        if (_preset) sequence.Insert(0, _preset->CreateSequence());
        sequence.SetUnscaled().SetTimeScale(_timeScale);
    });
}

void WindowTweenAnimationController::Describe(Engine::TypeBuilder<WindowTweenAnimationController>& type) {
    type.Fields<&WindowTweenAnimationController::_references, &WindowTweenAnimationController::_openAnimation,
                &WindowTweenAnimationController::_openFramesDelay, &WindowTweenAnimationController::_closeAnimation>();
}

// Assigns the references only while the sequence is created, because other windows use the same preset with different objects.
Engine::Sequence& WindowTweenAnimationController::Play(WindowTweenAnimationField& animation, WindowTweenAnimationField& other) {
    // Stops the opposite animation, so that the two don't move the same objects at once.
    other.Kill();
    Engine::Sequence* playing = nullptr;
    // The callback has to run before WhileAssigned returns, because playing is dereferenced right
    // after it.
    _references.WhileAssigned([&] { playing = &animation.Play(); });
    return *playing;
}

// Plays the animation and jumps to its end, so the opened state is whatever the open animation
// ends with. The closed state works the same way.
void WindowTweenAnimationController::SetToOpenedState() { Play(_openAnimation, _closeAnimation).Complete(); }
void WindowTweenAnimationController::SetToClosedState() { Play(_closeAnimation, _openAnimation).Complete(); }

Engine::Task<bool> WindowTweenAnimationController::AnimateOpen() {
    // Completes the close animation, so the open animation starts from those end values, also
    // during the frame delay.
    SetToClosedState();
    if (_openFramesDelay > 0) co_await Engine::Frames(_openFramesDelay);
    co_await Play(_openAnimation, _closeAnimation).Ended();
    co_return true;
}

Engine::Task<bool> WindowTweenAnimationController::AnimateClose() {
    co_await Play(_closeAnimation, _openAnimation).Ended();
    co_return true;
}

void WindowTweenAnimationController::FinishAnimation() {
    // Play kills the opposite animation, so at most one of the two is running here.
    if (_closeAnimation.IsPlaying()) _closeAnimation.Complete();
    if (_openAnimation.IsPlaying()) _openAnimation.Complete();
}

}  // namespace Orvo::View

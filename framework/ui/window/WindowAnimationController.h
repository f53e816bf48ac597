#pragma once

#include "framework/core/presentation/tweens/ATweenAnimationPlayer.h"
#include "framework/ui/window/AWindowAnimationController.h"

namespace Orvo::View {

enum class WindowAnimationState { Closed = 0, Opening = 1, Opened = 2, Closing = 3 };
constexpr bool IsMoving(WindowAnimationState state) { return state == WindowAnimationState::Opening || state == WindowAnimationState::Closing; }

// A part of a window with its own animation.
class AWindowAnimationSegment : public Engine::Component {
public:
    WindowAnimationState AnimationState() const { return _state; }
    bool IsAnimating() const { return IsMoving(_state); }

    virtual void SetToClosedState() = 0;
    virtual void SetToOpenedState() = 0;
    virtual Engine::Task<bool> AnimateOpen() = 0;
    virtual Engine::Task<bool> AnimateClose() = 0;
    virtual void FinishAnimation() = 0;

protected:
    void SetState(WindowAnimationState state) { _state = state; }

private:
    WindowAnimationState _state = WindowAnimationState::Opened;
};

// Animates the parts of a window at the same time.
class WindowAnimationController : public AWindowAnimationController {
public:
    static void Describe(Engine::TypeBuilder<WindowAnimationController>& type);

    bool IsAnimating() const override { return IsMoving(_state); }
    void SetToOpenedState() override;
    void SetToClosedState() override;
    Engine::Task<bool> AnimateOpen() override;
    Engine::Task<bool> AnimateClose() override;
    void FinishAnimation() override;

private:
    using Start = Engine::Task<bool> (AWindowAnimationSegment::*)();
    Engine::Task<> RunAll(Start start);

    int _openAnimationFramesDelay = 2;  // frames in the closed state before the animation, because the first frames of a window can be slow
    std::vector<Engine::Ref<AWindowAnimationSegment>> _animationSegments;
    WindowAnimationState _state = WindowAnimationState::Opened;
};

// An animation of a window. It combines its own sequence with that of a shared preset.
class WindowTweenAnimationField : public Tweening::ATweenAnimationPlayer {
public:
    static void Describe(Engine::TypeBuilder<WindowTweenAnimationField>& type);
    Engine::Sequence& CreateSequence() override;

private:
    Engine::Ref<Tweening::TweenAnimationPreset> _preset;
    Tweening::TweenSequence _sequence;
    float _timeScale = 1;
};

// Plays one animation to open a window and another one to close it.
class WindowTweenAnimationController : public AWindowAnimationController {
public:
    static void Describe(Engine::TypeBuilder<WindowTweenAnimationController>& type);

    bool IsAnimating() const override { return _openAnimation.IsPlaying() || _closeAnimation.IsPlaying(); }
    void SetToOpenedState() override;
    void SetToClosedState() override;
    Engine::Task<bool> AnimateOpen() override;
    Engine::Task<bool> AnimateClose() override;
    void FinishAnimation() override;

private:
    Engine::Sequence& Play(WindowTweenAnimationField& animation, WindowTweenAnimationField& other);

    Tweening::TweenObjectReferenceValueSet _references;
    WindowTweenAnimationField _openAnimation;
    int _openFramesDelay = 0;
    WindowTweenAnimationField _closeAnimation;
};

}  // namespace Orvo::View

#pragma once

#include "framework/ui/window/FluentAnimations.h"
#include "framework/ui/window/WindowAnimationController.h"

namespace Orvo::View {

// Animates one object of a window with shared animations.
class WindowFluentSegments : public AWindowAnimationSegment {
public:
    static void Describe(Engine::TypeBuilder<WindowFluentSegments>& type);

    void SetToClosedState() override;
    void SetToOpenedState() override;
    Engine::Task<bool> AnimateOpen() override;
    Engine::Task<bool> AnimateClose() override;
    void FinishAnimation() override { _player.Finish(); }

protected:
    virtual FluentAnimations Animations() const { return _fluentAnimations; }
    Engine::Ref<Engine::StageObject> _animationTarget;

private:
    Engine::Task<bool> Animate(WindowAnimationState during, WindowAnimationState after);
    void ForEach(Engine::FunctionRef<void(const AFluentAnimation&)> visit) const;

    FluentAnimations _fluentAnimations;
    FluentPlayer _player;
};

// Animates one object of a window with a single shared animation.
class WindowFluentSegment : public WindowFluentSegments {
public:
    static void Describe(Engine::TypeBuilder<WindowFluentSegment>& type);

protected:
    FluentAnimations Animations() const override { return {_fluentAnimation}; }

private:
    Engine::Ref<AFluentAnimation> _fluentAnimation;
};

// Shared animations for the three parts of a window.
class FluentWindowAnimationPreset : public Engine::DataSheet {
public:
    static void Describe(Engine::TypeBuilder<FluentWindowAnimationPreset>& type);
    FluentAnimations Content, Background, Foreground;
};

// Opens and closes a window with FluentWindowAnimationPresets. Without a preset for closing, the opening animation is played backwards.
class WindowAnimationPresetsController : public AWindowAnimationController {
public:
    static void Describe(Engine::TypeBuilder<WindowAnimationPresetsController>& type);

    bool IsAnimating() const override { return IsMoving(_state); }
    void SetToOpenedState() override;
    void SetToClosedState() override;
    Engine::Task<bool> AnimateOpen() override;
    Engine::Task<bool> AnimateClose() override;
    void FinishAnimation() override;

protected:
    void OnDestroy() override;

private:
    using Visit = Engine::FunctionRef<void(Engine::StageObject&, const AFluentAnimation&)>;
    void ForEach(const FluentWindowAnimationPreset& preset, Visit visit) const;
    void Show(const FluentWindowAnimationPreset& preset, bool end) const;
    Engine::Task<> Play(const FluentWindowAnimationPreset& preset, bool backwards);

    int _openAnimationFramesDelay = 0;
    Engine::Ref<Engine::StageObject> _content, _background, _foreground;
    Engine::Ref<FluentWindowAnimationPreset> _openAnimationPreset;
    bool _flipOpenAnimation = false;  // if true, plays the preset backwards
    Engine::Ref<FluentWindowAnimationPreset> _closeAnimationPreset;
    bool _flipCloseAnimation = false;
    float _timeScale = 1;  // factor for all durations: 2 doubles them

    WindowAnimationState _state = WindowAnimationState::Opened;
    FluentPlayer _player;
};

}  // namespace Orvo::View

/*
 * Opens and closes windows with shared fluent animations, in two independent ways. A segment
 * animates one object and reports its state through its base class, while the presets controller
 * animates content, background and foreground together and keeps its own state. Both collect their
 * animations with ForEach, build one sequence from them, and await a FluentPlayer between setting
 * the moving state and the final state. Closed normally means the start states of the animations
 * and opened their end states; the controller can flip this for each preset.
 */
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"
#include "framework/ui/window/FluentAnimations.h"
#include "framework/ui/window/WindowAnimationController.h"

namespace Orvo::View {

using State = WindowAnimationState;

// Animates one object of a window with shared animations.
class WindowFluentSegments : public AWindowAnimationSegment {
public:
    static void Describe(Engine::TypeBuilder<WindowFluentSegments>& type) {
        type.Field<&WindowFluentSegments::_animationTarget>().Needed();
        type.Field<&WindowFluentSegments::_fluentAnimations>().Needed();
    }

    void SetToClosedState() override {
        SetState(State::Closed);
        ForEach([&](const AFluentAnimation& animation) { animation.SetToStartState(*_animationTarget); });
    }
    void SetToOpenedState() override {
        SetState(State::Opened);
        ForEach([&](const AFluentAnimation& animation) { animation.SetToEndState(*_animationTarget); });
    }
    Engine::Task<bool> AnimateOpen() override { return Animate(State::Opening, State::Opened); }
    Engine::Task<bool> AnimateClose() override { return Animate(State::Closing, State::Closed); }
    // Sets no state itself: ending the sequence resumes Animate, which then sets the final state.
    void FinishAnimation() override { _player.Finish(); }

protected:
    virtual FluentAnimations Animations() const { return _fluentAnimations; }
    Engine::Ref<Engine::StageObject> _animationTarget;

private:
    Engine::Task<bool> Animate(State during, State after) {
        bool closes = after == State::Closed;
        // Refuses to start during another animation or when the window is already in the requested
        // state, so the caller gets false and nothing changes.
        if (IsAnimating() || AnimationState() == after) {
            Debug::LogWarning(fmt::format("[WindowFluentSegment] {}: Window is already {}!",
                                          closes ? "StartCloseAnimation()" : "StartOpenAnimation()",
                                          IsAnimating() ? "being animated"
                                          : closes      ? "closed"
                                                        : "opened"),
                              this);
            co_return false;
        }
        // Looks through the animations before building anything. A missing target, an empty list
        // or a list of null entries all count as empty; the window then changes to its final state
        // at once and the result is still true.
        bool isEmpty = true, isUnscaled = false;
        ForEach([&](const AFluentAnimation& animation) {
            isEmpty = false;
            isUnscaled |= animation.TimeScaleIndependent();
        });
        if (!isEmpty) {
            SetState(during);
            Engine::Sequence& sequence = Tweening::BuildSequence([&](Engine::Sequence& builtSequence) {
                // When closing, AddTo first puts the object into its start state, but Play jumps
                // to the end of the sequence before it returns its task, so the closing begins
                // from the opened look.
                ForEach([&](const AFluentAnimation& animation) { animation.AddTo(builtSequence, *_animationTarget, 1, closes); });
            });
            // One animation that ignores the time scale is enough to make the whole sequence
            // ignore it, because all of them share one clock.
            sequence.SetUnscaled(isUnscaled);
            co_await _player.Play(sequence, closes);
        }
        SetState(after);
        co_return true;
    }
    void ForEach(Engine::FunctionRef<void(const AFluentAnimation&)> visit) const {
        // Callers dereference _animationTarget inside their callbacks without a check and rely on
        // this one.
        if (!_animationTarget) return;
        for (const auto& animation : Animations()) {
            if (animation) visit(*animation);
        }
    }

    FluentAnimations _fluentAnimations;
    FluentPlayer _player;
};

// Animates one object of a window with a single shared animation.
class WindowFluentSegment : public WindowFluentSegments {
public:
    static void Describe(Engine::TypeBuilder<WindowFluentSegment>& type) {
        type.Field<&WindowFluentSegment::_animationTarget>().Needed();
        type.Field<&WindowFluentSegment::_fluentAnimation>().Needed();
    }

protected:
    // If the reference is null, the list holds one null entry, which ForEach skips.
    FluentAnimations Animations() const override { return {_fluentAnimation}; }

private:
    Engine::Ref<AFluentAnimation> _fluentAnimation;
};

// Shared animations for the three parts of a window.
class FluentWindowAnimationPreset : public Engine::DataSheet {
public:
    static void Describe(Engine::TypeBuilder<FluentWindowAnimationPreset>& type) {
        type.Fields<&FluentWindowAnimationPreset::Content, &FluentWindowAnimationPreset::Background, &FluentWindowAnimationPreset::Foreground>();
    }
    FluentAnimations Content, Background, Foreground;
};

// Opens and closes a window with FluentWindowAnimationPresets. Without a preset for closing, the opening animation is played backwards.
class WindowAnimationPresetsController : public AWindowAnimationController {
public:
    static void Describe(Engine::TypeBuilder<WindowAnimationPresetsController>& type) {
        using Self = WindowAnimationPresetsController;
        type.Fields<&Self::_openAnimationFramesDelay, &Self::_content, &Self::_background, &Self::_foreground>();
        type.Field<&Self::_openAnimationPreset>().Needed("[WindowAnimationPresetsController] AnimationPreset is null!");
        type.Fields<&Self::_flipOpenAnimation, &Self::_closeAnimationPreset, &Self::_flipCloseAnimation, &Self::_timeScale>();
    }

    bool IsAnimating() const override { return IsMoving(_state); }
    void SetToOpenedState() override {
        if (!_openAnimationPreset) return;
        // An unflipped preset ends in the opened look. A flipped one runs from end to start, so
        // its start states are the opened look.
        Show(*_openAnimationPreset, !_flipOpenAnimation);
        _state = State::Opened;
    }
    void SetToClosedState() override {
        if (!_openAnimationPreset) return;
        if (_closeAnimationPreset) Show(*_closeAnimationPreset, _flipCloseAnimation);  // reverts the changes of the closing animation
        // Comes after the closing preset, so the opening preset wins where both change the same
        // property. Example: if opening fades alpha from 0 to 1 and closing scales from 1 to 0,
        // the scale returns to 1 and alpha becomes 0. Otherwise the next opening would fade in a
        // window of scale 0.
        Show(*_openAnimationPreset, _flipOpenAnimation);
        _state = State::Closed;
    }
    Engine::Task<bool> AnimateOpen() override {
        if (!_openAnimationPreset) co_return false;
        // Gives the window its closed look during the frame delay. It also sets _state to Closed,
        // so Opening must be set afterwards.
        SetToClosedState();
        _state = State::Opening;
        if (_openAnimationFramesDelay > 0) co_await Engine::Frames(_openAnimationFramesDelay);
        co_await Play(*_openAnimationPreset, _flipOpenAnimation);
        _state = State::Opened;
        co_return true;
    }
    Engine::Task<bool> AnimateClose() override {
        const FluentWindowAnimationPreset* preset = _closeAnimationPreset ? _closeAnimationPreset.Get() : _openAnimationPreset.Get();
        if (!preset) co_return false;
        _state = State::Closing;
        // A closing preset has its own flip flag. The opening preset must run against its opening
        // direction, hence the negation: if it opened forwards, it closes backwards.
        co_await Play(*preset, _closeAnimationPreset ? _flipCloseAnimation : !_flipOpenAnimation);
        _state = State::Closed;
        co_return true;
    }
    void FinishAnimation() override {
        if (IsAnimating()) _player.Finish();
    }

protected:
    void OnDestroy() override {
        // Ends a running sequence before the base class cleans up, so that it doesn't go on
        // changing the objects.
        FinishAnimation();
        AWindowAnimationController::OnDestroy();
    }

private:
    using Visit = Engine::FunctionRef<void(Engine::StageObject&, const AFluentAnimation&)>;
    void ForEach(const FluentWindowAnimationPreset& preset, Visit visit) const {
        auto visitAll = [&](Engine::StageObject* object, const FluentAnimations& animations) {
            for (const auto& animation : animations) {
                // A window may lack some of the parts that a preset animates; their animations are
                // left out.
                if (object && animation) visit(*object, *animation);
            }
        };
        visitAll(_content.Get(), preset.Content);
        visitAll(_background.Get(), preset.Background);
        visitAll(_foreground.Get(), preset.Foreground);
    }
    void Show(const FluentWindowAnimationPreset& preset, bool end) const {
        ForEach(preset, [&](Engine::StageObject& object, const AFluentAnimation& animation) {
            end ? animation.SetToEndState(object) : animation.SetToStartState(object);
        });
    }
    Engine::Task<> Play(const FluentWindowAnimationPreset& preset, bool backwards) {
        Engine::Sequence& sequence = Tweening::BuildSequence([&](Engine::Sequence& builtSequence) {
            ForEach(preset, [&](Engine::StageObject& object, const AFluentAnimation& animation) {
                // _timeScale stretches delays and durations, but AddTo leaves the reverse delay as
                // it is.
                animation.AddTo(builtSequence, object, _timeScale, backwards);
            });
        });
        // Unlike in WindowFluentSegments, the TimeScaleIndependent flags of the animations aren't
        // consulted here.
        sequence.SetUnscaled();
        return _player.Play(sequence, backwards);
    }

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

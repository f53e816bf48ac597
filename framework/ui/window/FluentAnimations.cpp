/*
 * Turns property changes defined in content into tweens and plays them as one sequence. AddTo puts
 * the object into its start state, asks the subclass for a tween and inserts it at time 0, so the
 * animations of a sequence run in parallel. FluentPlayer then runs the filled sequence in either
 * direction and keeps it, so that Finish can cut it short.
 */
#include "framework/ui/window/FluentAnimations.h"

#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Graphic.h"
#include "framework/core/presentation/tweens/APropertyTweenAction.h"

namespace Orvo::View {

using namespace Engine;

void AFluentAnimation::Describe(TypeBuilder<AFluentAnimation>& type) {
    type.Field<&AFluentAnimation::_duration>().Between(0, 10);
    type.Fields<&AFluentAnimation::_reverseDelay, &AFluentAnimation::_timeScaleIndependent, &AFluentAnimation::_ease>();
}

void AFluentAnimation::AddTo(Sequence& sequence, StageObject& target, float timeScale, bool backwards) const {
    // Must come before the tween is created: a tween that gets only an end value starts from what
    // the object shows.
    SetToStartState(target);
    float delay = std::max(_duration.Min, 0.f);
    // With _duration 0.2 to 0.5 and a timeScale of 2, the tween waits 0.4 seconds and runs for
    // 0.6. A maximum below the minimum gives a duration of 0.
    Tween* tween = GetAnimationTween(target, std::max(_duration.Max - delay, 0.f) * timeScale);
    if (!tween) return;
    tween->SetEase(_ease.Function()).SetDelay(delay * timeScale);
    float end = tween->FullDuration() + (backwards ? _reverseDelay : 0);
    sequence.Insert(0, *tween);
    // Pads the end of the sequence with empty time, which comes first when played backwards. If
    // the tween ends at 1.0 and _reverseDelay is 0.3, the sequence grows to at least 1.3. The
    // reverse delay isn't multiplied by timeScale.
    sequence.AppendInterval(std::max(end - sequence.FullDuration(), 0.f));
}

Task<> FluentPlayer::Play(Sequence& sequence, bool backwards) {
    _sequence = &sequence;
    _backwards = backwards;
    if (backwards) {
        // Playing backwards has to start at the end. Without automatic killing, the sequence
        // survives the jump there, but then nothing ends it at time 0 either, so the update
        // callback does that and thereby completes the returned task.
        sequence.SetAutoKill(false).Complete(false);
        sequence.OnUpdate([&sequence] {
            if (sequence.Elapsed() <= 0) sequence.Kill();
        });
        sequence.PlayBackwards();
    } else {
        sequence.Play();
    }
    return sequence.Ended();
}

void FluentPlayer::Finish() {
    if (!_sequence) return;
    // Leaves the objects where the animation would have taken them: at the start when backwards,
    // otherwise at the end.
    if (_backwards) _sequence->Rewind();
    _sequence->Kill(!_backwards);
}

namespace {

// The following classes are only used in content, by their names.
template <auto Get, auto Set>
class FluentPropertyAnimation : public AFluentAnimation {
    using Target = typename Tweening::SetterParts<decltype(Set)>::Target;
    using Value = typename Tweening::SetterParts<decltype(Set)>::Value;
    static constexpr bool IsAlpha = std::is_same_v<Value, float>;

public:
    template <class Kind>
    static void Describe(TypeBuilder<Kind>& type) {
        type.template Base<AFluentAnimation>();
        type.template Field<&Kind::_startState>().FormerName("startAlpha");
        type.template Field<&Kind::_endState>().FormerName("endAlpha");
    }
    void SetToStartState(StageObject& target) const override { Apply(target, _startState); }
    void SetToEndState(StageObject& target) const override { Apply(target, _endState); }

protected:
    Tween* GetAnimationTween(StageObject& target, float duration) const override {
        Target* part = target.GetComponent<Target>();
        return part ? &Animate(*part, Get, Set, _endState, duration) : nullptr;
    }

private:
    static void Apply(StageObject& target, const Value& value) {
        if (Target* part = target.GetComponent<Target>()) std::invoke(Set, *part, value);
    }

protected:
    Value _startState{IsAlpha ? 0.f : 1.f};
    Value _endState{IsAlpha ? 1.f : 0.f};
};

class FluentAnchoredPos3DAnimation : public FluentPropertyAnimation<&RectTransform::AnchoredPosition3D, &RectTransform::SetAnchoredPosition3D> {};
class FluentCanvasGroupAnimation : public FluentPropertyAnimation<&CanvasGroup::Alpha, &CanvasGroup::SetAlpha> {};
class FluentGraphicAlphaAnimation : public FluentPropertyAnimation<&Graphic::Alpha, &Graphic::SetAlpha> {};
class FluentScaleAnimation : public FluentPropertyAnimation<&Transform::LocalScale, &Transform::SetLocalScale> {};
class FluentTranslateAnimation : public FluentPropertyAnimation<&Transform::LocalPosition, &Transform::SetLocalPosition> {};

class FluentRotateAnimation : public FluentPropertyAnimation<&Transform::LocalAngles, &Transform::SetLocalAngles> {
public:
    enum class RotateMode { Fast = 0, FastBeyond360 = 1 };
    static void Describe(TypeBuilder<FluentRotateAnimation>& type) {
        FluentPropertyAnimation::Describe(type);
        type.Field<&FluentRotateAnimation::_rotateMode>();
    }

protected:
    Tween* GetAnimationTween(StageObject& target, float duration) const override {
        // Fast turns to the final orientation, so an end angle of 720 looks the same as 0. The
        // other mode animates the angles themselves and needs the explicit start value, because an
        // orientation doesn't tell 720 from 0.
        if (_rotateMode == RotateMode::Fast) return &RotateTo(target.GetTransform(), FromEuler(_endState), duration);
        return &Rotate(target.GetTransform(), _endState, duration).From(_startState);  // with angles above 360, it makes several turns
    }

private:
    RotateMode _rotateMode = RotateMode::Fast;
};

// Nothing refers to this object; it exists to describe the types above. A new animation class must
// be added here too.
const std::tuple<Described<FluentAnchoredPos3DAnimation>, Described<FluentCanvasGroupAnimation>, Described<FluentGraphicAlphaAnimation>,
                 Described<FluentScaleAnimation>, Described<FluentTranslateAnimation>, Described<FluentRotateAnimation>>
    described;

}  // namespace

}  // namespace Orvo::View

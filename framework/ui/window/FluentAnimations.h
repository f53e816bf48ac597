#pragma once

#include "engine/objects/DataSheet.h"
#include "engine/objects/StageObject.h"
#include "framework/core/numbers/MinMaxPair.h"
#include "framework/core/presentation/tweens/EaseBundle.h"

namespace Orvo::View {

// An older type of window animation, which changes one property of any object. Use WindowTweenAnimationController for new windows.
class AFluentAnimation : public Engine::DataSheet {
public:
    static void Describe(Engine::TypeBuilder<AFluentAnimation>& type);

    virtual void SetToStartState(Engine::StageObject& target) const = 0;
    virtual void SetToEndState(Engine::StageObject& target) const = 0;
    // Sets the start state and adds the animation to the sequence, parallel to its existing ones.
    void AddTo(Engine::Sequence& sequence, Engine::StageObject& target, float timeScale, bool backwards) const;
    bool TimeScaleIndependent() const { return _timeScaleIndependent; }

protected:
    // Creates the tween that changes the property of the target. Returns null if the target doesn't have the animated component.
    virtual Engine::Tween* GetAnimationTween(Engine::StageObject& target, float duration) const = 0;

private:
    DataStructures::MinMaxPair _duration{0, 1};  // start and end of the animation, in seconds after the start of the sequence
    float _reverseDelay = 0;                     // seconds before the animation starts when it is played backwards
    bool _timeScaleIndependent = false;
    Tweening::EaseBundle _ease = Engine::Ease::OutQuad;
};

using FluentAnimations = std::vector<Engine::Ref<AFluentAnimation>>;

// Plays a sequence forwards or backwards.
class FluentPlayer {
public:
    // Completes when the sequence has ended or was interrupted.
    Engine::Task<> Play(Engine::Sequence& sequence, bool backwards);
    void Finish();

private:
    Engine::Ref<Engine::Sequence> _sequence;
    bool _backwards = false;
};

}  // namespace Orvo::View

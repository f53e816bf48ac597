#pragma once

#include "engine/objects/DataSheet.h"
#include "engine/objects/StageObject.h"
#include "framework/core/numbers/MinMaxPair.h"
#include "framework/core/presentation/tweens/EaseBundle.h"

namespace Engine {
class Sequence;
}

namespace Orvo::View {

// The older kind of window animations: each changes one property of whatever object it is put on. New windows are animated
// by a WindowTweenAnimationController.
class AFluentAnimation : public Engine::DataSheet {
public:
    static void Describe(Engine::TypeBuilder<AFluentAnimation>& type);

    virtual void SetToStartState(Engine::StageObject& target) const = 0;
    virtual void SetToEndState(Engine::StageObject& target) const = 0;
    // Sets the start and adds the way to the end, beside what the sequence has already.
    void AddTo(Engine::Sequence& sequence, Engine::StageObject& target, float timeScale, bool backwards) const;
    bool TimeScaleIndependent() const { return _timeScaleIndependent; }

protected:
    // None when the target lacks what is animated.
    virtual Engine::Tween* GetAnimationTween(Engine::StageObject& target, float duration) const = 0;

private:
    DataStructures::MinMaxPair _duration{0, 1};  // from when to when
    float _reverseDelay = 0;                     // before it begins when it is played backwards
    bool _timeScaleIndependent = false;
    Tweening::EaseBundle _ease = Engine::Ease::OutQuad;
};

using FluentAnimations = std::vector<Engine::Ref<AFluentAnimation>>;

// Plays a sequence of them, to its end or from there back to its start.
class FluentPlayer {
public:
    // Done when it has arrived, or is cut short.
    Engine::Task<> Play(Engine::Sequence& sequence, bool backwards);
    void Finish();

private:
    Engine::Ref<Engine::Sequence> _sequence;
    bool _backwards = false;
};

}  // namespace Orvo::View

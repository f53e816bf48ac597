/*
 * Plays clips by name on an animation component and reports when they have finished. A clip must
 * be registered before it is started, since Start passes on only its name. WhenFinished must
 * follow Start, because the waiting task remembers the number of the latest start and gives up
 * when that number changes.
 */
#include "framework/core/presentation/ASimpleAnimator.h"

#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"

namespace Orvo::Animations {

void AnimationClipDefinition::Describe(Engine::TypeBuilder<AnimationClipDefinition>& type) {
    type.Field<&AnimationClipDefinition::_clip>().Needed();
    type.Fields<&AnimationClipDefinition::_speed, &AnimationClipDefinition::_normalizedExitTime>();
}

void SimpleAnimatorCore::Describe(Engine::TypeBuilder<SimpleAnimatorCore>& type) { type.Field<&SimpleAnimatorCore::_animationComponent>().Needed(); }

void SimpleAnimatorCore::RegisterAnimation(const AnimationClipDefinition& animation) {
    if (!_animationComponent || !animation.Clip()) return;
    _animationComponent->AddClip(*animation.Clip(), animation.Name());
    _animationComponent->SetSpeed(animation.Name(), animation.Speed());
}

void SimpleAnimatorCore::Start(const AnimationClipDefinition& animation, Engine::WrapMode wrap, float crossFadeDuration) {
    // Counted even without a component, so that callbacks of earlier clips are cancelled in any
    // case.
    ++_startedClips;
    if (!_animationComponent) return;
    _animationComponent->Wrap = wrap;
    _animationComponent->CrossFade(animation.Name(), crossFadeDuration);
}

void SimpleAnimatorCore::WhenFinished(const AnimationClipDefinition& animation, Engine::Action<> callback) {
    if (callback) StartRoutine(WaitUntilFinished(animation.Name(), animation.NormalizedExitTime(), std::move(callback)));
}

// The parameters are copies, since the task outlives the call that started it.
Engine::Task<> SimpleAnimatorCore::WaitUntilFinished(std::string name, float exitTime, Engine::Action<> callback) {
    int clipNumber = _startedClips;
    co_await Engine::NextFrame();
    co_await Engine::NextFrame();
    // A clip without a time counts as finished. With an exit time of 0.8, the wait goes on at 0.5
    // and ends at 0.8 or when there is no value.
    auto isPlaying = [&] { return _animationComponent && _animationComponent->NormalisedTime(name).value_or(exitTime) < exitTime; };
    while (clipNumber == _startedClips && isPlaying()) co_await Engine::NextFrame();
    // Checked again, because the loop also ends when another clip has started.
    if (clipNumber == _startedClips) callback();
}

}  // namespace Orvo::Animations

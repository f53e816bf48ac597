#pragma once

#include "engine/animation/Animation.h"
#include "engine/callbacks/Action.h"

namespace Orvo::Animations {

// An animation clip with its playback settings.
class AnimationClipDefinition {
public:
    static void Describe(Engine::TypeBuilder<AnimationClipDefinition>& type);

    Engine::AnimationClip* Clip() const { return _clip.Get(); }
    float Speed() const { return _speed; }
    // Returns the fraction of the clip, from 0 to 1, after which it counts as finished.
    float NormalizedExitTime() const { return _normalizedExitTime; }
    std::string Name() const { return _clip ? _clip->Name() : ""; }

private:
    Engine::Ref<Engine::AnimationClip> _clip;
    float _speed = 1;
    float _normalizedExitTime = 1;
};

// Plays registered clips and calls back when a clip has finished. If another clip starts first, there is no callback.
class SimpleAnimatorCore : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<SimpleAnimatorCore>& type);

protected:
    Engine::Animation* AnimationComponent() const { return _animationComponent.Get(); }

    void RegisterAnimation(const AnimationClipDefinition& animation);
    void Start(const AnimationClipDefinition& animation, Engine::WrapMode wrap, float crossFadeDuration);
    void WhenFinished(const AnimationClipDefinition& animation, Engine::Action<> callback);

private:
    Engine::Task<> WaitUntilFinished(std::string name, float exitTime, Engine::Action<> callback);

    Engine::Ref<Engine::Animation> _animationComponent;
    int _startedClips = 0;
};

// Base of components that choose which clips to play. TClip is AnimationClipDefinition or a class derived from it.
template <class TClip>
class ASimpleAnimator : public SimpleAnimatorCore {
protected:
    void RegisterAnimations(const std::vector<TClip>& animations) {
        for (const TClip& animation : animations) RegisterAnimation(animation);
    }
    void PlayAnimation(const TClip& animation, Engine::Action<> finished = {}) { PlayAnimation(animation, 0, std::move(finished)); }
    void PlayAnimation(const TClip& animation, float crossFadeDuration, Engine::Action<> finished = {}) {
        Play(animation, Engine::WrapMode::Once, crossFadeDuration);
        WhenFinished(animation, std::move(finished));
    }
    void PlayAnimationLooped(const TClip& animation, float crossFadeDuration = 0) { Play(animation, Engine::WrapMode::Loop, crossFadeDuration); }

    virtual void OnAnimClipStartedPlaying(const TClip&) {}
    virtual void OnAnimClipStopPlaying(const TClip&) {}

    std::optional<TClip> CurrentAnimation;  // the current clip, or the last one if it has ended

private:
    void Play(const TClip& animation, Engine::WrapMode wrap, float crossFadeDuration) {
        if (CurrentAnimation) OnAnimClipStopPlaying(*CurrentAnimation);
        CurrentAnimation = animation;
        Start(animation, wrap, crossFadeDuration);
        OnAnimClipStartedPlaying(animation);
    }
};

}  // namespace Orvo::Animations

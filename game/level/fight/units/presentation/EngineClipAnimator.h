#pragma once

#include "engine/animation/Animator.h"
#include "framework/core/sound/SoundEffectDefinition.h"
#include "game/level/fight/units/AAnimator.h"

namespace Entities::Level {

// Plays the animations of a unit as states of an Animator.
class EngineClipAnimator : public AAnimator {
public:
    static void Describe(Engine::TypeBuilder<EngineClipAnimator>& type);

    bool PlayAnimation(std::string_view key, Engine::Action<> completed = {}, bool skipCrossfade = false) override;
    bool CrossFade(std::string_view key, float transitionDuration, Engine::Action<> completed = {});
    void ResetAnimations() override;
    std::vector<std::string> Animations() const override;
    std::vector<std::string> MissingStates() const;  // the states that designers have named and the animator doesn't have

protected:
    void OnCreate() override;

private:
    // The state of the animator for a name of an animation.
    struct AnimationStatePreset {
        static void Describe(Engine::TypeBuilder<AnimationStatePreset>& type);
        std::string key;
        std::string stateName;
    };
    Engine::Task<> WaitForAnimationEnd(std::string stateName);
    void Finish();

    Engine::Ref<Engine::Animator> _animator;  // if null, the animator on this object is used
    std::vector<AnimationStatePreset> _animationPresets;
    float _crossfadeDuration = 0.1f;
    Engine::Action<> _completed;
    int _playCount = 0;
};

// Plays a sound for each animation event with a known key.
class AnimationSoundEvents : public Engine::Component, public Engine::IAnimationListener {
public:
    static void Describe(Engine::TypeBuilder<AnimationSoundEvents>& type);
    void OnAnimationEvent(std::string_view key) override;

private:
    struct SoundPreset {
        static void Describe(Engine::TypeBuilder<SoundPreset>& type);
        std::string key;
        Engine::Ref<Orvo::Audio::SoundEffectDefinition> soundEffect;
    };
    std::vector<SoundPreset> _soundPresets;
};

}  // namespace Entities::Level

#pragma once

#include "engine/animation/Animator.h"
#include "framework/core/sound/SoundEffectDefinition.h"
#include "game/level/fight/units/AAnimator.h"

namespace Entities::Level {

// Plays a unit's animations as states of its model's animator.
class EngineClipAnimator : public AAnimator {
public:
    static void Describe(Engine::TypeBuilder<EngineClipAnimator>& type);

    bool PlayAnimation(std::string_view key, Engine::Action<> completed = {}, bool skipCrossfade = false) override;
    bool CrossFade(std::string_view key, float transitionDuration, Engine::Action<> completed = {});
    void ResetAnimations() override;
    std::vector<std::string> Animations() const override;

protected:
    void OnCreate() override;

private:
    struct AnimationStatePreset {
        static void Describe(Engine::TypeBuilder<AnimationStatePreset>& type);
        std::string key;
        std::string stateName;
    };
    Engine::Task<> WaitForAnimationEnd(std::string stateName);
    void Finish();

    Engine::Ref<Engine::Animator> _animator;  // that of its own object where none is named
    std::vector<AnimationStatePreset> _animationPresets;
    float _crossfadeDuration = 0.1f;
    Engine::Action<> _completed;
    int _plays = 0;
};

// Plays the sounds that a model's clips name by their events.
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

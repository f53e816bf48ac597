#pragma once

#include "game/level/fight/units/AAnimator.h"

namespace Orvo::Tweening {
class TweenAnimationController;
}

namespace Entities::Level {

// Plays the animations of a unit as tweens. Several animations with the same key play together.
class TweenPresetAnimator : public AAnimator {
public:
    static void Describe(Engine::TypeBuilder<TweenPresetAnimator>& type);
    bool PlayAnimation(std::string_view key, Engine::Action<> completed = {}, bool skipCrossfade = false) override;
    void ResetAnimations() override;
    std::vector<std::string> Animations() const override;

private:
    struct AnimationPreset {
        static void Describe(Engine::TypeBuilder<AnimationPreset>& type);
        std::string key;
        Engine::Ref<Orvo::Tweening::TweenAnimationController> animation;
        bool doNotRestart = false;  // keeps playing if it is requested again
    };
    std::vector<AnimationPreset> _animationPresets;
};

}  // namespace Entities::Level

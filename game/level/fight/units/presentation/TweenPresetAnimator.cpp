/*
 * Starts the tween animations whose key matches a request and tells the caller when all those it
 * started are over. Each started sequence reports its end to a shared counter, and the one that
 * brings it to 0 runs the callback. Interrupted animations count as ended, so a caller that waits
 * isn't left hanging by a restart or a reset.
 */
#include "engine/types/Type.h"
#include "framework/core/presentation/tweens/ATweenAnimationPlayer.h"
#include "framework/core/text/StringExtensions.h"
#include "game/level/fight/units/AAnimator.h"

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
        bool doNotRestart = false;  // if true, an animation that is already playing isn't started again
    };
    std::vector<AnimationPreset> _animationPresets;
};

// Calls completed once, when the last of the animations has ended or was interrupted.
bool TweenPresetAnimator::PlayAnimation(std::string_view key, Engine::Action<> completed, bool) {
    bool isKnown = false;
    // Shared by the callbacks, because they outlive this call.
    auto pending = std::make_shared<int>(0);
    auto onEnded = [pending, completed] {
        if (--*pending == 0) completed();
    };
    std::vector<Engine::Ref<Engine::Sequence>> started;
    for (const AnimationPreset& preset : _animationPresets) {
        if (!preset.animation || !Orvo::Core::StringExtensions::EqualsIgnoreCase(preset.key, key)) continue;
        isKnown = true;
        if (preset.animation->IsPlaying()) {
            // The key still counts as known, but the callback doesn't wait for this animation,
            // which belongs to an earlier request.
            if (preset.doNotRestart) continue;
            preset.animation->Kill(true);
        }
        started.emplace_back(&preset.animation->Play());
    }
    if (!isKnown || !completed.IsBound()) return isKnown;
    *pending = static_cast<int>(started.size()) + 1;
    // The counter holds one more than the number of started tweens, so two tweens give 3. This
    // keeps completed from running inside the loop when a tween is already gone.
    for (const auto& tween : started) {
        if (tween) tween->OnKill({this, onEnded});
        else onEnded();
    }
    // Gives back the extra one. If nothing was started, because all matches were already playing,
    // completed runs right here.
    onEnded();
    return true;
}

void TweenPresetAnimator::ResetAnimations() {
    for (const AnimationPreset& preset : _animationPresets) {
        if (preset.animation) preset.animation->Kill(true);
    }
}

std::vector<std::string> TweenPresetAnimator::Animations() const {
    std::vector<std::string> names;
    for (const AnimationPreset& preset : _animationPresets) {
        // Skips presets that PlayAnimation couldn't play. A key shared by several presets is
        // listed once for each.
        if (preset.animation) names.push_back(preset.key);
    }
    return names;
}

void TweenPresetAnimator::AnimationPreset::Describe(Engine::TypeBuilder<AnimationPreset>& type) {
    type.Fields<&AnimationPreset::key, &AnimationPreset::animation, &AnimationPreset::doNotRestart>();
}

void TweenPresetAnimator::Describe(Engine::TypeBuilder<TweenPresetAnimator>& type) { type.Field<&TweenPresetAnimator::_animationPresets>(); }

static const Engine::Described<AnimationID, AnimationIDTranslator> described;

}  // namespace Entities::Level

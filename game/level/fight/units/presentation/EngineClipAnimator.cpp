/*
 * Turns animation keys into animator states and reports when an animation is over, and plays
 * sounds for keyed animation events. PlayAnimation leads to CrossFade, which starts the state and
 * stores the callback; WaitForAnimationEnd then watches the animator each frame and calls Finish.
 * _playCount ties each waiting routine to its own animation, so an outdated one ends without
 * touching the callback of a newer one. A callback also runs when its animation is replaced or
 * reset.
 */
#include "game/level/fight/units/presentation/EngineClipAnimator.h"

#include <ranges>

#include "engine/content/AssetReview.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "framework/core/sound/ISoundManager.h"
#include "framework/core/text/Debug.h"
#include "framework/core/text/StringExtensions.h"

namespace Entities::Level {

void EngineClipAnimator::AnimationStatePreset::Describe(Engine::TypeBuilder<AnimationStatePreset>& type) {
    type.Fields<&AnimationStatePreset::key, &AnimationStatePreset::stateName>();
}

void EngineClipAnimator::Describe(Engine::TypeBuilder<EngineClipAnimator>& type) {
    type.Fields<&EngineClipAnimator::_animator, &EngineClipAnimator::_animationPresets, &EngineClipAnimator::_crossfadeDuration>();
}

// Returns the last preset with this key, or null.
template <class Preset>
static const Preset* FindLast(const std::vector<Preset>& presets, std::string_view key) {
    // Searching from the back lets a later preset override an earlier one with the same key. Case
    // is ignored, and an empty key finds nothing.
    for (const Preset& preset : presets | std::views::reverse) {
        if (!key.empty() && Orvo::Core::StringExtensions::EqualsIgnoreCase(preset.key, key)) return &preset;
    }
    return nullptr;
}

void EngineClipAnimator::OnCreate() {
    if (!_animator) _animator = GetComponent<Engine::Animator>();
}

bool EngineClipAnimator::PlayAnimation(std::string_view key, Engine::Action<> completed, bool skipCrossfade) {
    return CrossFade(key, skipCrossfade ? 0 : _crossfadeDuration, std::move(completed));
}

// On false, the animation before it goes on with its callback, and the new callback is dropped
// without a call.
bool EngineClipAnimator::CrossFade(std::string_view key, float transitionDuration, Engine::Action<> completed) {
    const AnimationStatePreset* preset = FindLast(_animationPresets, key);
    if (!preset || preset->stateName.empty() || !_animator) {
        std::string_view problem = !preset ? "Animation preset with key '{}' not found on {} ({})" : "Nothing to play for key '{}' on {} ({})";
        Debug::LogWarning(fmt::format(fmt::runtime(problem), key, Name(), GetObject().Path()), this);
        return false;
    }
    // Makes the routine of the replaced animation stop, so that its callback is called once, by
    // the code below.
    ++_playCount;
    _animator->CrossFade(preset->stateName, std::max(transitionDuration, 0.0f), 0);
    Engine::Action<> interrupted = std::exchange(_completed, std::move(completed));
    // Without a callback there is nothing to wait for. The routine gets its own copy of the state
    // name.
    if (_completed) StartRoutine(WaitForAnimationEnd(preset->stateName));
    if (interrupted) interrupted();  // called last, because it may play another animation
    return true;
}

Engine::Task<> EngineClipAnimator::WaitForAnimationEnd(std::string stateName) {
    int playNumber = _playCount;
    // A transition counts as playing, because the current state can still be the old one during a
    // crossfade. After it, a normalised time of 0.9 in the right state goes on and 1 ends it. A
    // missing or disabled animator also ends the wait, so the callback is not held back forever.
    auto isPlaying = [&] {
        return _animator && _animator->IsActiveAndEnabled() &&
               (_animator->IsInTransition() || (_animator->CurrentState() == stateName && _animator->NormalisedTime() < 1));
    };
    co_await Engine::NextFrame();
    while (playNumber == _playCount && isPlaying()) co_await Engine::NextFrame();
    if (playNumber == _playCount) Finish();
}

// Calls the callback of the current animation, whether it has ended or is reset.
void EngineClipAnimator::Finish() {
    // Stops the waiting routine from finishing a second time. The callback is then taken out
    // before it is called, so it can start an animation with a callback of its own.
    ++_playCount;
    if (auto completed = std::exchange(_completed, {})) completed();
}

void EngineClipAnimator::ResetAnimations() {
    Finish();
    if (!_animator || !_animator->IsActiveAndEnabled()) return;
    _animator->Rebind();
    _animator->Advance(0);
}

std::vector<std::string> EngineClipAnimator::Animations() const {
    // Looks up the animator without storing it, so this also works before OnCreate has run.
    const Engine::Animator* animator = _animator ? _animator.Get() : GetComponent<Engine::Animator>();
    std::vector<std::string> names;
    for (const AnimationStatePreset& preset : _animationPresets) {
        if (animator && animator->Controller() && animator->Controller()->FindState(preset.stateName)) names.push_back(preset.key);
    }
    return names;
}

std::vector<std::string> EngineClipAnimator::MissingStates() const {
    const Engine::Animator* animator = _animator ? _animator.Get() : GetComponent<Engine::Animator>();
    std::vector<std::string> missing;
    for (const AnimationStatePreset& preset : _animationPresets) {
        // Without an animator or a controller nothing is reported as missing.
        if (animator && animator->Controller() && !animator->Controller()->FindState(preset.stateName)) missing.push_back(preset.stateName);
    }
    return missing;
}

static const Engine::Reviewed<EngineClipAnimator> reviewed([](const EngineClipAnimator& animator, Engine::AssetReview& review) {
    for (const std::string& state : animator.MissingStates())
        review.Report(fmt::format("The animator has no state '{}'.", state), animator.GetObject().Path().substr(1));
});

void AnimationSoundEvents::SoundPreset::Describe(Engine::TypeBuilder<SoundPreset>& type) {
    type.Fields<&SoundPreset::key, &SoundPreset::soundEffect>();
}

void AnimationSoundEvents::Describe(Engine::TypeBuilder<AnimationSoundEvents>& type) { type.Field<&AnimationSoundEvents::_soundPresets>(); }

// A key without a preset is ignored unless it is "shoot" or "spawn" in any case; those two log an
// error.
void AnimationSoundEvents::OnAnimationEvent(std::string_view key) {
    namespace StringExtensions = Orvo::Core::StringExtensions;
    if (const SoundPreset* preset = FindLast(_soundPresets, key)) return Orvo::Audio::ISoundManager::Play(preset->soundEffect.Get());
    // Other events can be meant for other components.
    if (StringExtensions::EqualsIgnoreCase(key, "shoot") || StringExtensions::EqualsIgnoreCase(key, "spawn"))
        Debug::LogError(fmt::format("[AnimationSoundEvents] Sound key '{}' not found on {}", key, Name()), this);
}

}  // namespace Entities::Level

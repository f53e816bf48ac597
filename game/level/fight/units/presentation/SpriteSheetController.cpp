/*
 * Chooses which sheet a renderer shows and hands the shader its layout, speed, phase and frame.
 * Two clips are tracked: the base clip follows the movement, and the active clip is the one on
 * screen. They are the same until PlayClip puts a keyed clip in front, whose frames a tween then
 * sets one by one, until ReturnToLoop shows the base clip again. Changes of movement in the
 * meantime only replace the base clip. The file also holds the tween step that drives such clips,
 * and a check that the keys in tween animations exist.
 */
#include "game/level/fight/units/presentation/SpriteSheetController.h"

#include "engine/content/AssetReview.h"
#include "engine/draw/Material.h"
#include "engine/draw/Renderer.h"
#include "engine/draw/Texture.h"
#include "engine/math/Random.h"
#include "engine/tween/Animate.h"
#include "engine/types/Type.h"
#include "framework/core/presentation/tweens/ATweenAnimationPlayer.h"
#include "framework/core/text/Debug.h"
#include "framework/core/text/StringExtensions.h"
#include "game/level/fight/pace/Clock.h"

namespace Entities::Level {

namespace {

constexpr float ByTime = -1;  // this frame index lets the shader choose the frame by the time

// Rounds down, so that negative values also wrap into 0 to 1: -2.25 gives 0.75.
float Fraction(float value) { return value - std::floor(value); }
bool SameKey(std::string_view a, std::string_view b) { return Orvo::Core::StringExtensions::EqualsIgnoreCase(a, b); }

}  // namespace

// Lets a part of a sheet play at the pace of the whole: frames 4 to 7 of 16 give 4 / 16 = 0.25.
// Reversed ranges count the same, and a missing clip or an empty sheet gives 1.
float SpriteSheetController::ClipFrames::DurationScale() const {
    int count = Clip ? Clip->Clip.Sheet.FrameCount() : 0;
    return count > 0 ? static_cast<float>(std::abs(Last - First) + 1) / static_cast<float>(count) : 1;
}

void SpriteSheetController::ResetToDefault() {
    _isOneShot = false;
    _locomotion = Locomotion::Idle;
    _remainingHoldTime = 0;
    _speedScale = 1;
    _frameIndex = 0;
    _walkOverride = nullptr;
    _randomPhase = Engine::Random::Value();
    // Comes last, because the choice of the clip and its phase depend on the values set above.
    RefreshLocomotionClip();
}

void SpriteSheetController::UpdateLocomotion(const Engine::Vector3& velocity, float speedScale, float deltaTime) {
    _remainingHoldTime -= deltaTime;
    // Both thresholds shrink with the speed scale, so that a slowed unit still counts as walking.
    // With 0.05 and a scale of 0.5, any speed above 0.025 is movement.
    float threshold = _moveSpeedThreshold * speedScale, sideways = _sideSpeedThreshold * speedScale;
    Locomotion desired = Locomotion::Idle;
    if (glm::dot(velocity, velocity) > threshold * threshold) {
        desired = !_directional || std::abs(velocity.x) <= sideways ? Locomotion::Forward : velocity.x > 0 ? Locomotion::Right : Locomotion::Left;
    }
    SetLocomotion(desired, true);
    // Tests the current state, not the desired one: while the hold time keeps the walk going, it
    // also keeps its walking speed.
    SetSpeedScale(_locomotion == Locomotion::Idle ? 1 : speedScale);
}

// After each change the new state is held for the minimum time, which stops flicker when the
// velocity wavers around a threshold. Callers that pass false switch at once, but still start a
// new hold time.
void SpriteSheetController::SetLocomotion(Locomotion desired, bool respectHoldTime) {
    if (desired == _locomotion || (respectHoldTime && _remainingHoldTime > 0)) return;
    _locomotion = desired;
    _remainingHoldTime = _minHoldTime;
    if (desired == Locomotion::Idle) _speedScale = 1;  // must be set before the phase is calculated
    RefreshLocomotionClip();
}

void SpriteSheetController::SetIdle() {
    SetLocomotion(Locomotion::Idle, false);
    SetSpeedScale(1);
}

// A side clip without a sheet falls back to the forward walk, and so does an idle clip without
// one. The override replaces only that forward walk, so side clips that have a sheet still win
// over it.
const SpriteSheetController::Clip& SpriteSheetController::LocomotionClip() const {
    if (_locomotion == Locomotion::Idle && _idle.HasSheet()) return _idle;
    if (_directional && _locomotion == Locomotion::Left && _walkLeft.HasSheet()) return _walkLeft;
    if (_directional && _locomotion == Locomotion::Right && _walkRight.HasSheet()) return _walkRight;
    return _walkOverride ? *_walkOverride : _walk;
}

void SpriteSheetController::RefreshLocomotionClip() {
    _baseClip = &LocomotionClip();
    FindPhase();
    // A clip that plays once stays on screen, and the new base clip appears when ReturnToLoop is
    // called.
    if (!_isOneShot) _activeClip = _baseClip;
    Apply();
}

void SpriteSheetController::FindPhase() {
    int count = _baseClip->Sheet.FrameCount();
    _phase = _randomPhase;
    if (_locomotion != Locomotion::Idle || !_pinIdleStartFrame || count <= 0) return;
    // Finds the phase that makes the loop begin at the chosen frame now. With start frame 3, 8
    // frames and 21 frames elapsed, (3 - 21) / 8 = -2.25 wraps to 0.75, which is 6 frames, and 21
    // + 6 = 27 is frame 3 of the loop. The speed scale isn't part of this sum, so it must be 1
    // here.
    float frame = std::floor(Now() * _baseClip->FramesPerSecond);
    _phase = Fraction((static_cast<float>(_idleStartFrame) - frame) / static_cast<float>(count));
}

// Adjusts the phase, so that the visible frame stays the same when the speed changes.
void SpriteSheetController::SetSpeedScale(float scale) {
    constexpr float Noticeable = 0.02f;
    scale = std::clamp(scale, _speedScaleRange.x, _speedScaleRange.y);
    // Skips tiny changes, so that the renderer isn't updated for each small variation in speed.
    // The old scale is kept, so slow drift still adds up until it is noticeable.
    if (std::abs(scale - _speedScale) < Noticeable || !_baseClip) return;
    if (int count = _baseClip->Sheet.FrameCount(); count > 0) {
        // At time 10 with 10 frames per second, going from scale 1 to 0.5 loses 50 frames. With 16
        // frames, 50 / 16 = 3.125 adds 0.125 to the phase, or 2 frames. Before it was frame 100,
        // now it is 50 + 2 = 52, and both are frame 4 of the loop.
        float frames = Now() * _baseClip->FramesPerSecond * (_speedScale - scale);
        _phase = Fraction(_phase + frames / static_cast<float>(count));
    }
    _speedScale = scale;
    Apply();
}

void SpriteSheetController::Apply() {
    Engine::Renderer* renderer = _renderer.Get();
    if (!renderer || !_activeClip || !_activeClip->HasSheet()) return;
    Engine::Transform& transform = renderer->GetTransform();
    if (transform.LocalScale() != _activeClip->Scale) transform.SetLocalScale(_activeClip->Scale);
    if (transform.LocalPosition() != _activeClip->Position) transform.SetLocalPosition(_activeClip->Position);
    Engine::ShaderValues& values = renderer->OwnValues;
    values.SetTexture("_MainTex", _activeClip->Sheet.Texture.Get());
    values.SetFloat("_Columns", _activeClip->Sheet.Columns);
    values.SetFloat("_Rows", _activeClip->Sheet.Rows);
    values.SetFloat("_Speed", _speedScale * _activeClip->FramesPerSecond);
    values.SetFloat("_PhaseOffset", _isOneShot ? 0 : _phase);
    values.SetFloat("_FrameIndex", _isOneShot ? static_cast<float>(_frameIndex) : ByTime);
}

// The first match in the list wins, and case is ignored. The result points into the list of clips,
// so it is valid only while that list isn't changed. For reversed clips First is greater than
// Last, and the tween then counts down.
SpriteSheetController::ClipFrames SpriteSheetController::FindClip(std::string_view key) const {
    for (const KeyedClip& clip : _clips) {
        int last = std::max(clip.Clip.Sheet.FrameCount() - 1, 0);
        if (!clip.Split) {
            if (SameKey(clip.Key, key)) return {&clip, clip.Reverse ? last : 0, clip.Reverse ? 0 : last};
            continue;
        }
        for (const ClipPart& part : clip.Parts) {
            if (!SameKey(part.Key, key)) continue;
            // Keeps the range inside the sheet: with 8 frames, a part from 6 to 12 becomes 6 to 7.
            // A last frame before the first one leaves a single frame.
            int from = std::clamp(part.FirstFrame, 0, last), to = std::clamp(part.LastFrame, from, last);
            return {&clip, part.Reverse ? to : from, part.Reverse ? from : to};
        }
    }
    return {};
}

const SpriteSheetController::KeyedClip* SpriteSheetController::FindOrWarn(std::string_view key, ClipFrames& frames) const {
    frames = FindClip(key);
    if (!frames.Clip) Debug::LogWarning(fmt::format("Sprite sheet clip with key '{}' not found on {}", key, Name()), this);
    return frames.Clip;
}

// Shows the first frame and nothing more: the caller must advance it with SetFrameIndex and end it
// with ReturnToLoop. An unknown key leaves the present clip as it is.
void SpriteSheetController::PlayClip(std::string_view key) {
    ClipFrames frames;
    const KeyedClip* clip = FindOrWarn(key, frames);
    if (!clip) return;
    _isOneShot = true;
    _activeClip = &clip->Clip;
    _frameIndex = frames.First;
    Apply();
}

void SpriteSheetController::ReturnToLoop() {
    _isOneShot = false;
    _activeClip = _baseClip;
    Apply();
}

void SpriteSheetController::SetFrameIndex(int index) {
    _frameIndex = index;
    // During a loop the index is only stored, because sending it would replace ByTime and freeze
    // the loop on one frame.
    if (_isOneShot && _renderer) _renderer->OwnValues.SetFloat("_FrameIndex", static_cast<float>(index));
}

void SpriteSheetController::SetWalkOverride(std::string_view key) {
    ClipFrames frames;
    if (const KeyedClip* clip = FindOrWarn(key, frames)) SetWalkOverrideClip(&clip->Clip);
}

void SpriteSheetController::SetWalkOverrideClip(const Clip* clip) {
    // An unchanged override is ignored, since a refresh would calculate the phase anew and could
    // make the loop jump.
    if (std::exchange(_walkOverride, clip) != clip) RefreshLocomotionClip();
}

void SpriteSheetAnimationOffset::RandomizePhase() {
    GetObject().ForEachInChildren<Engine::Renderer>(true, [](Engine::Renderer& renderer) {
        // Renderers whose material lacks the phase, such as those that don't show a sheet, are
        // left alone.
        if (!renderer.GetMaterial() || !renderer.GetMaterial()->Has("_PhaseOffset")) return;
        renderer.OwnValues.SetFloat("_PhaseOffset", Engine::Random::Separately([] { return Engine::Random::Value(); }));
    });
}

// Duration is the time for the whole sheet, so 0.8 with 4 of 16 frames lasts 0.2. The frames are
// looked up when the tween is created, but the clip is only switched when it starts, as the step
// may come late in a sequence. The callback keeps its own copy of the key. An unknown key still
// gives a tween of the full duration, which stays at frame 0.
Engine::Tween& SpriteSheetClipTweenAction::GetTween(SpriteSheetController& target) const {
    auto frames = target.FindClip(ClipKey);
    auto& tween = Engine::Animate<int>([first = frames.First] { return first; }, [&target](const int& frame) { target.SetFrameIndex(frame); },
                                       frames.Last, Duration * frames.DurationScale());
    tween.SetTarget(&target);
    tween.OnStart({&target, [&target, key = ClipKey] { target.PlayClip(key); }});
    if (ReturnToLoopOnComplete) tween.OnComplete({&target, &SpriteSheetController::ReturnToLoop});
    return tween;
}

void SpriteSheetController::Sheet::Describe(Engine::TypeBuilder<Sheet>& type) { type.Fields<&Sheet::Texture, &Sheet::Columns, &Sheet::Rows>(); }
void SpriteSheetController::Clip::Describe(Engine::TypeBuilder<Clip>& type) {
    type.Fields<&Clip::Sheet, &Clip::FramesPerSecond, &Clip::Scale, &Clip::Position>();
}
void SpriteSheetController::ClipPart::Describe(Engine::TypeBuilder<ClipPart>& type) {
    type.Fields<&ClipPart::Key, &ClipPart::FirstFrame, &ClipPart::LastFrame, &ClipPart::Reverse>();
}
void SpriteSheetController::KeyedClip::Describe(Engine::TypeBuilder<KeyedClip>& type) {
    type.Fields<&KeyedClip::Key, &KeyedClip::Clip, &KeyedClip::Reverse, &KeyedClip::Split, &KeyedClip::Parts>();
}
void SpriteSheetController::Describe(Engine::TypeBuilder<SpriteSheetController>& type) {
    using Self = SpriteSheetController;
    type.Fields<&Self::_renderer, &Self::_idle, &Self::_pinIdleStartFrame, &Self::_idleStartFrame, &Self::_walk, &Self::_directional,
                &Self::_walkLeft, &Self::_walkRight, &Self::_clips, &Self::_moveSpeedThreshold, &Self::_sideSpeedThreshold, &Self::_minHoldTime,
                &Self::_speedScaleRange>();
}
static const Engine::Described<SpriteSheetAnimationOffset> described;

void SpriteSheetClipTweenAction::Describe(Engine::TypeBuilder<SpriteSheetClipTweenAction>& type) {
    type.Base<ATweenAction>();
    type.Fields<&SpriteSheetClipTweenAction::ClipKey, &SpriteSheetClipTweenAction::ReturnToLoopOnComplete>();
}
using Orvo::Tweening::TweenAnimationController;
// Reports sprite sheet steps whose key their target doesn't have, which would otherwise show only
// as a warning when the step starts. Other kinds of steps and steps without such a target are
// passed over.
static const Engine::Reviewed<TweenAnimationController> reviewedSteps([](const TweenAnimationController& animation, Engine::AssetReview& review) {
    for (const auto& segment : animation.Segments.Segments) {
        auto* step = Engine::As<const Orvo::Tweening::ObjectTweenSegment>(segment.get());
        auto* action = step ? Engine::As<const SpriteSheetClipTweenAction>(step->ObjectAction.get()) : nullptr;
        auto* sheet = action ? Engine::AssetAs<SpriteSheetController>(step->Target.Get()) : nullptr;
        if (sheet && !sheet->FindClip(action->ClipKey).Clip)
            review.Report(fmt::format("'{}' has no clip '{}'.", sheet->GetObject().Name(), action->ClipKey), animation.GetObject().Path().substr(1));
    }
});

}  // namespace Entities::Level

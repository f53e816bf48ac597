/*
 * Presents draws whose results are already decided, either by turning the ring of segments or by
 * moving a highlight around it. SetPossibleRewards must fill the segments first, then
 * PlayDrawAnimation stores the slots to select and awaits one of three animations, which reads
 * them back and reports each result through Reveal. While the ring turns, SetRingAngle is the
 * centre: it derives the speed from the change of angle, and the sparks, lights and pointer take
 * their strength from that speed. Ending, skipping and hiding all go through StopRingEffects,
 * since the speed doesn't fall to zero by itself.
 */
#include "liveops/seasons/luckydraw/LuckyDrawLayoutController.h"

#include "engine/Time.h"
#include "engine/draw/world/ParticleSystem.h"
#include "engine/tween/Animate.h"
#include "engine/types/Type.h"
#include "engine/ui/RadialLayoutGroup.h"
#include "framework/core/sound/ISoundManager.h"
#include "framework/core/sound/SoundEffectDefinition.h"
#include "framework/economy/displays/RewardGeneratorDisplays.h"
#include "liveops/seasons/luckydraw/LuckyDrawModule.h"

namespace Entities::Seasonality {

// Replaces the whole local rotation, so any tilt around x or y is lost.
static void SetAngle(Engine::Transform& transform, float degrees) { transform.SetLocalRotation(Engine::FromEuler({0, 0, degrees})); }

// Cleans the display before each new reward, because the same segment is filled again whenever the
// rewards of the wheel are set.
void LuckyDrawSegmentDisplay::SetReward(const Orvo::Rewards::GeneratorRecord& record) {
    if (!_rewardDisplay) return;
    _rewardDisplay->CleanDisplay();
    _rewardDisplay->DisplayReward(record);
}

void LuckyDrawSegmentDisplay::OnDestroy() {
    if (_rewardDisplay) _rewardDisplay->CleanDisplay();
}

void LuckyDrawLayoutController::OnCreate() {
    AViewBehaviour::OnCreate();
    _enableAnimation.Initialize(*this);
    // The casts give the list one common element type, which a braced list of three different
    // pointer types wouldn't have.
    for (ALuckyDrawAnimation* animation :
         {static_cast<ALuckyDrawAnimation*>(&_singleAnimation), static_cast<ALuckyDrawAnimation*>(&_multipleAnimation),
          static_cast<ALuckyDrawAnimation*>(&_wheelAnimation)}) {
        animation->Initialize(*this);
    }
    // Remembers the angle from the layout once, before any spin changes it. OnHide returns to it,
    // and the inner wheel measures its own turn from it.
    if (_segmentRing) _ringBaseAngle = _ringAngle = _segmentRing->StartAngle();
}

void LuckyDrawLayoutController::SetPossibleRewards(const std::vector<LuckyDrawEntry>& entries) {
    auto count = static_cast<int>(entries.size());
    // Must come before the loop, which expects one active segment per entry.
    _segmentsDynamicList.UpdateActiveStates(count);
    _segments.Clear();
    _entries = entries;
    for (int i = 0; i < count; ++i) {
        LuckyDrawSegmentDisplay& segment = _segmentsDynamicList[i];
        segment.SetReward(*entries[i].RewardPreset);  // also if it is the same preset, because its coins grow with the player's progress
        segment.SetIsJackpotReward(entries[i].IsJackpot);
        segment.SetLocked(entries[i].IsLocked, true);
        segment.SetIsOdd(i % 2 == 1);
        _segments.Add(segment);
    }
}

void LuckyDrawLayoutController::SetInitState() {
    // If the ring spins, the inner wheel takes its angle from the ring, so a reset here would make
    // it jump at the start of a turn.
    if (!SpinsSegmentRing()) SetInnerWheelAngle(0);
    _segments.DeselectAll();
}

// Returns the slots that an animation may pass over or stop at. With 4 segments, {1, 3} to ignore
// and {3} selected, the result is {0, 2, 3}.
std::vector<int> LuckyDrawLayoutController::GetValidIndices() const {
    std::vector<int> validIndices;
    for (int i = 0; i < _segments.Count(); ++i) {
        // A jackpot unlocks locked slots, so a later draw of the same turn may select one of them.
        if (!std::ranges::count(_indicesToIgnore, i) || std::ranges::count(_selectedIndices, i)) validIndices.push_back(i);
    }
    return validIndices;
}

// Takes its arguments by value, because a coroutine may outlive the caller's variables. They are
// moved to members before Play, since the animations read them from there. Without any index it
// completes at once and reveals nothing.
Engine::Task<> LuckyDrawLayoutController::PlayDrawAnimation(std::vector<int> indicesToSelect, std::vector<int> indicesToIgnore,
                                                            OnRevealed onDrawItemSelected) {
    _selectedIndices = std::move(indicesToSelect);
    _indicesToIgnore = std::move(indicesToIgnore);
    _onDrawItemSelected = std::move(onDrawItemSelected);
    if (_selectedIndices.empty()) co_return;
    if (SpinsSegmentRing()) _currentAnimation = &_wheelAnimation;
    else if (_selectedIndices.size() == 1) _currentAnimation = &_singleAnimation;
    else _currentAnimation = &_multipleAnimation;
    SetInitState();
    _ringAngle = std::fmod(_ringAngle, 720.0f);  // keeps the angle small; 720 degrees, because the inner wheel turns at half the speed of the ring
    co_await _currentAnimation->Play().Ended();
}

// Takes the position of the draw within the turn, not a slot. For selected slots {5, 2}, draw 1
// reveals slot 2. The slot must exist in the entries of the last SetPossibleRewards.
void LuckyDrawLayoutController::Reveal(int draw) {
    int index = _selectedIndices[draw];
    if (auto* segment = SegmentAt(index)) segment->SetSelected(true);
    if (_entries[index].IsJackpot) Celebrate();
    if (_onDrawItemSelected) _onDrawItemSelected(draw);
}

void LuckyDrawLayoutController::Celebrate() {
    if (_jackpotBurst) _jackpotBurst->Play();
    Orvo::Audio::ISoundManager::Play(_jackpotSound.Get());
}

// Jumps to the final picture of the turn. The animation is killed first so that it can't move the
// wheel afterwards, and all selected segments are shown at the end, because turning the ring may
// highlight another one.
void LuckyDrawLayoutController::SkipAnimation() {
    if (_currentAnimation) _currentAnimation->Kill();
    if (_innerWheelTween) _innerWheelTween->Complete();
    if (SpinsSegmentRing() && !_selectedIndices.empty()) {
        // The last draw decides where the ring rests. This jump within one frame counts as a very
        // high speed and may kick the pointer, so the effects must be stopped right after it.
        SetRingAngle(GetRingAngleFor(_selectedIndices.back()));
        StopRingEffects();
    }
    _segments.ShowSelection(_selectedIndices);
}

void LuckyDrawLayoutController::PlayEnable() {
    _segments.SetAllDisabled();
    _enableAnimation.Play();
}

void LuckyDrawLayoutController::OnHide() {
    if (_currentAnimation) _currentAnimation->Kill();
    SetInnerWheelAngle(0);
    // Doesn't call SetRingAngle, because that highlights the segment under the pointer.
    _ringAngle = _ringBaseAngle;
    if (_segmentRing) _segmentRing->SetStartAngle(_ringBaseAngle);
    // No segment has the index -1, so the first one under the pointer in the next turn counts as a
    // change again.
    _pointedIndex = -1;
    StopRingEffects();
    AViewBehaviour::OnHide();
}

bool LuckyDrawLayoutController::SpinsSegmentRing() const { return _spinSegmentRing && _segmentRing; }

// Returns 0 without a ring or segments, which also spares callers a division by zero. A ring of
// 360 degrees with 8 segments gives 45.
float LuckyDrawLayoutController::RingSlotAngle() const {
    return _segmentRing && _segments.Count() ? _segmentRing->Arc() / static_cast<float>(_segments.Count()) : 0;
}

// Turns towards smaller angles only. With 8 segments of 45 degrees and the pointer at 90, segment
// 2 needs the ring at 0. From 90 with 3 rotations, fromAngle becomes 90 - 90 - 1080 = -1080, which
// looks the same as 0. As fromAngle is updated at once, a following spin can be planned from there
// before this one has played.
Engine::Tween& LuckyDrawLayoutController::CreateRingSpinTween(int index, int rotations, float duration, const Orvo::Tweening::EaseBundle& ease,
                                                              float& fromAngle) {
    float angleToSegment = fromAngle - GetRingAngleFor(index);
    // Wraps the distance to one turn, also for negative values: -30 becomes 330. Subtracting with
    // floor is needed because fmod would keep the sign. The clamp catches rounding errors.
    angleToSegment = std::clamp(angleToSegment - std::floor(angleToSegment / 360) * 360, 0.0f, 360.0f);
    if (angleToSegment < 0.01f) angleToSegment += 360;  // makes a full turn if the segment is already under the pointer
    fromAngle -= angleToSegment + static_cast<float>(std::max(rotations, 0)) * 360;
    auto& spin = Engine::Animate(*this, &LuckyDrawLayoutController::RingAngle, &LuckyDrawLayoutController::SetRingAngle, fromAngle, duration);
    return spin.SetEase(ease.Function()).OnComplete({this, &LuckyDrawLayoutController::StopRingEffects});
}

void LuckyDrawLayoutController::SetRingAngle(float angle) {
    // The lower limit avoids a division by zero in a frame without duration.
    auto seconds = static_cast<float>(std::max(Engine::Time::UnscaledDelta(), 0.0001));
    // A step of 6 degrees in 0.02 seconds gives 300 degrees per second. The direction doesn't
    // matter for the effects. The speed must be set before the sparks and the pointer use it.
    _ringSpeed = std::abs(angle - std::exchange(_ringAngle, angle)) / seconds;
    if (!_segmentRing) return;
    UpdateSparks();
    _segmentRing->SetStartAngle(angle);
    SetInnerWheelAngle((angle - _ringBaseAngle) * (_innerWheelClockwise ? -0.5f : 0.5f));
    UpdatePointedSegment();
}

void LuckyDrawLayoutController::UpdatePointedSegment() {
    float slot = RingSlotAngle();
    // Also covers a missing ring and an empty wheel, so the division and the modulo below never
    // get a zero.
    if (std::abs(slot) < 1e-4f) return;
    // Inverts GetRingAngleFor and rounds to the nearest segment. With slots of 45 degrees, the
    // pointer at 90 and the ring at 180, this gives -2. The remainder keeps its sign in C++, so
    // the next line adds the count: of 8 segments, number 6 is under the pointer.
    int count = _segments.Count(), passed = static_cast<int>(std::nearbyint((_pointerAngle - _ringAngle) / slot)) % count;
    int index = (passed + count) % count;
    if (std::exchange(_pointedIndex, index) == index) return;
    // Each change of segment kicks the pointer, while the highlight below is limited in time.
    KickPointer();
    double now = Engine::Time::UnscaledNow();
    if (now - _lastHighlight < _highlightMinInterval) return;
    _lastHighlight = now;
    _segments.Highlight(index);
}

void LuckyDrawLayoutController::StopRingEffects() {
    // Only SetRingAngle measures the speed, and nobody calls it once the ring rests. Without this
    // reset, the sparks and lights would go on as if it still turned. It has to precede both
    // updates, which read the speed.
    _ringSpeed = 0;
    UpdateSparks();
    UpdateWheelLights();
    // A running kick would otherwise overwrite the angle set in the next line.
    if (_pointerTween) _pointerTween->Kill();
    if (_pointer) SetAngle(*_pointer, 0);
    if (_pointerSparks) _pointerSparks->Clear();
}

// Scales the kick by the speed. With the default values, 300 degrees per second are half strength,
// so the pointer is knocked aside by 7 degrees and 10 sparks fly.
void LuckyDrawLayoutController::KickPointer() {
    float strength = SpinStrength();
    if (strength <= 0.01f) return;
    if (_pointer) {
        if (_pointerTween) _pointerTween->Kill();
        auto setAngle = [pointer = _pointer.Get()](float angle) { SetAngle(*pointer, angle); };
        // Shows the full kick at once; the tween then leads the pointer back. Its OutBack ease
        // swings slightly past 0 before the pointer rests.
        setAngle(strength * _pointerKickAngle);
        _pointerTween = &Engine::Animate(strength * _pointerKickAngle, 0, _pointerKickDuration, setAngle)
                             .SetUnscaled()
                             .SetEase(Engine::Ease::OutBack)
                             .SetSubject(*_pointer);
    }
    if (_pointerSparks) _pointerSparks->Emit(static_cast<int>(std::nearbyint(strength * static_cast<float>(_pointerSparksPerHit))));
}

void LuckyDrawLayoutController::UpdateSparks() {
    // With the default values, 600 degrees per second give a rate of 210. The limit of 220 is
    // reached at about 629.
    if (_spinSparks) _spinSparks->Rate = std::min(_sparksRateMax, _sparksPerDegree * _ringSpeed);
    if (_pointerSparks) _pointerSparks->Rate = _pointerSparksRate * SpinStrength();
}

// The lights need an update in every frame, because they also run while the ring is at rest.
void LuckyDrawLayoutController::OnFrame() { UpdateWheelLights(); }

void LuckyDrawLayoutController::UpdateWheelLights() {
    if (_wheelLights.empty()) return;
    float strength = SpinStrength();
    // The phase counts lights, not seconds. By default it grows by 5 per second at rest and by 21
    // at full speed.
    _lightsPhase += static_cast<float>(Engine::Time::UnscaledDelta()) * (_lightsChaseSpeed + _lightsSpinChaseSpeed * strength);
    // Starts over before the number gets so large that a float would lose the small steps of
    // single frames.
    if (_lightsPhase > 100000) _lightsPhase = 0;
    int count = static_cast<int>(_wheelLights.size()), lead = static_cast<int>(_lightsPhase) % count;
    float brightness = _lightsIdleAlpha + (_lightsMaxAlpha - _lightsIdleAlpha) * strength;
    for (int i = 0; i < count; ++i) {
        // Lights the current lamp and, more weakly, the one before it; the rest are dark. The
        // modulo joins both ends: if lamp 0 of 10 leads, lamp 9 is the tail. At half strength the
        // defaults give 0.725 for the lead and about 0.25 for the tail.
        if (_wheelLights[i]) _wheelLights[i]->SetAlpha(i == lead ? brightness : (i + 1) % count == lead ? brightness * _lightsTail : 0);
    }
}

// Moves the inner wheel to an absolute step, not by one. Step 2 of 8 is 90 degrees, or -90 if it
// turns clockwise. The old tween is killed even if the new angle is set at once, or it would
// overwrite that angle.
void LuckyDrawLayoutController::SetInnerWheelStep(int step, int slotCount) {
    if (!_innerWheel || slotCount <= 0) return;
    if (_innerWheelTween) _innerWheelTween->Kill();
    float angle = 360.0f / static_cast<float>(slotCount) * static_cast<float>(_innerWheelClockwise ? -step : step);
    if (_innerWheelStepDuration <= 0) return SetInnerWheelAngle(angle);
    auto setAngle = [this](float between) { SetInnerWheelAngle(between); };
    _innerWheelTween = &Engine::Animate(_innerWheelAngle, angle, _innerWheelStepDuration, setAngle).SetSubject(*this);
}

void LuckyDrawLayoutController::SetInnerWheelAngle(float angle) {
    // Kept because the next step starts its tween from here.
    _innerWheelAngle = angle;
    if (_innerWheel) SetAngle(*_innerWheel, angle);
}

void LuckyDrawSegmentDisplay::Describe(Engine::TypeBuilder<LuckyDrawSegmentDisplay>& type) {
    type.Base<AWheelSegmentDisplay>();
    type.Fields<&LuckyDrawSegmentDisplay::_rewardDisplay, &LuckyDrawSegmentDisplay::_isJackpotToggle, &LuckyDrawSegmentDisplay::_isLockedToggle,
                &LuckyDrawSegmentDisplay::_isOddToggle>();
}
void LuckyDrawLayoutController::Describe(Engine::TypeBuilder<LuckyDrawLayoutController>& type) {
    using Self = LuckyDrawLayoutController;
    type.Base<AViewBehaviour>();
    type.Field("segments", &Self::_segmentsDynamicList);
    type.Action<&Self::PlayEnable>();
    type.Fields<&Self::_enableAnimation, &Self::_singleAnimation, &Self::_multipleAnimation, &Self::_wheelAnimation, &Self::_spinSegmentRing,
                &Self::_segmentRing, &Self::_pointerAngle>();
    // With 0, no highlight is left out.
    type.Field<&Self::_highlightMinInterval>().AtLeast(0);
    type.Fields<&Self::_jackpotBurst, &Self::_jackpotSound, &Self::_spinSparks>();
    type.Field<&Self::_sparksPerDegree>().AtLeast(0);
    type.Field<&Self::_sparksRateMax>().AtLeast(0);
    type.Field<&Self::_wheelLights>();
    type.Field<&Self::_lightsChaseSpeed>().AtLeast(0);
    type.Field<&Self::_lightsSpinChaseSpeed>().AtLeast(0);
    type.Field<&Self::_lightsTail>().AtLeast(0);
    type.Field<&Self::_lightsIdleAlpha>().AtLeast(0);
    type.Field<&Self::_lightsMaxAlpha>().AtLeast(0);
    type.Fields<&Self::_pointer, &Self::_pointerSparks, &Self::_pointerKickAngle>();
    type.Field<&Self::_pointerKickDuration>().AtLeast(0);
    // May be 0, because SpinStrength divides by at least 1.
    type.Field<&Self::_pointerFullKickSpeed>().AtLeast(0);
    type.Field<&Self::_pointerSparksPerHit>().AtLeast(0);
    type.Field<&Self::_pointerSparksRate>().AtLeast(0);
    type.Field<&Self::_innerWheel>();
    // With 0, the inner wheel jumps to its step without a tween.
    type.Field<&Self::_innerWheelStepDuration>().AtLeast(0);
    type.Field<&Self::_innerWheelClockwise>();
}

}  // namespace Entities::Seasonality

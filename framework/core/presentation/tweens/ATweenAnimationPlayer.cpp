/*
 * Runs an animation as a sequence that is built anew for each Play and remembered in _tween, on
 * which the other controls act; without a sequence they do nothing. CreateSequence is the step
 * that varies: ATweenAnimationField lets PopulateSequence fill an empty sequence and then applies
 * its settings to the whole. TweenAnimationController builds on this and adds a way to await the
 * end.
 */
#include "framework/core/presentation/tweens/ATweenAnimationPlayer.h"

#include "engine/types/Type.h"

namespace Orvo::Tweening {

using Engine::Sequence;

Sequence& ATweenAnimationPlayer::Play() {
    // Comes before CreateSequence, so that the new sequence is built from the values at which the
    // old one stopped.
    Kill();
    Sequence& sequence = CreateSequence();
    _tween = &sequence;
    sequence.Play();
    sequence.GoTo(0);
    return sequence;
}

void ATweenAnimationPlayer::Kill(bool complete) {
    if (!_tween) return;
    // Empties _tween before killing. If a callback of the ending sequence calls Play, the new
    // sequence is stored in _tween and isn't overwritten afterwards.
    Engine::Ref<Sequence> endedTween = std::exchange(_tween, nullptr);
    endedTween->Kill(complete);
}

void ATweenAnimationPlayer::Complete() {
    if (_tween) _tween->Complete();
}
void ATweenAnimationPlayer::Pause() {
    if (_tween) _tween->Pause();
}
void ATweenAnimationPlayer::Resume() {
    if (_tween) _tween->Play();
}
void ATweenAnimationPlayer::Rewind() {
    if (_tween) _tween->Rewind();
}

void ATweenAnimationPlayer::SetToEnd() {
    Play();
    Kill(true);
}

void ATweenAnimationField::Describe(Engine::TypeBuilder<ATweenAnimationField>& type) {
    using Self = ATweenAnimationField;
    type.Fields<&Self::TimeScale, &Self::IgnoreTimeScale, &Self::UpdateTime, &Self::Loops, &Self::LoopType>();
}

Sequence& ATweenAnimationField::CreateSequence() {
    Sequence& sequence = BuildSequence([this](Sequence& empty) { PopulateSequence(empty); });
    sequence.SetTimeScale(TimeScale).SetUnscaled(IgnoreTimeScale).SetUpdateTime(UpdateTime).SetLoops(Loops, LoopType);
    return sequence;
}

void TweenAnimationField::Describe(Engine::TypeBuilder<TweenAnimationField>& type) {
    type.Base<ATweenAnimationField>();
    type.Fields<&TweenAnimationField::References, &TweenAnimationField::Segments>();
}

void TweenAnimationField::PopulateSequence(Sequence& sequence) {
    // The segments are added while the references are assigned, so they have to look up their
    // targets now and not during playback.
    References.WhileAssigned([&] { Segments.AddTo(sequence); });
}

void TweenAnimationController::Describe(Engine::TypeBuilder<TweenAnimationController>& type) {
    type.Base<TweenAnimationField>();
    type.Action<&TweenAnimationController::Play>();
}

Sequence& TweenAnimationController::CreateSequence() {
    Sequence& sequence = TweenAnimationField::CreateSequence();
    sequence.SetTarget(this);
    return sequence;
}

Engine::Task<> TweenAnimationController::PlayAsync(std::stop_token) {
    struct Playing {
        // Runs when the coroutine ends or its frame is destroyed, so that cancelling the wait
        // stops the animation. It kills the sequence of this call, not one that a later Play has
        // started.
        ~Playing() {
            if (tween) tween->Kill();
        }
        Engine::Ref<Engine::Tween> tween;
    } playing{&Play()};
    if (playing.tween) co_await playing.tween->Ended();
}

}  // namespace Orvo::Tweening

#pragma once

#include "framework/core/presentation/tweens/TweenSequence.h"

namespace Orvo::Tweening {

// Plays one animation at a time. The sequence is built again for each Play, so that it uses the current values. Play returns it, so that
// callers can wait for its end:
//
//     _openAnimation.Play().OnComplete({this, &Chest::OnOpened});
//     co_await _openAnimation.Play().Ended();
class ATweenAnimationPlayer {
public:
    virtual ~ATweenAnimationPlayer() = default;

    // Starts the animation and returns its sequence. Stops a running animation where it is. The new one applies its start values immediately.
    Engine::Sequence& Play();
    void Kill(bool complete = false);
    void Complete();
    void Pause();
    void Resume();
    void Rewind();
    void SetToEnd();  // applies the end values without playing

    bool IsActive() const { return static_cast<bool>(_tween); }
    bool IsPlaying() const { return _tween && _tween->IsPlaying(); }
    bool IsPaused() const { return _tween && !_tween->IsPlaying() && !_tween->IsComplete(); }
    Engine::Sequence* Tween() const { return _tween.Get(); }

    // Returns a new sequence that isn't playing yet.
    virtual Engine::Sequence& CreateSequence() = 0;

private:
    Engine::Ref<Engine::Sequence> _tween;
};

class ATweenAnimationField : public ATweenAnimationPlayer {
public:
    static void Describe(Engine::TypeBuilder<ATweenAnimationField>& type);
    Engine::Sequence& CreateSequence() override;

    float TimeScale = 1;
    bool IgnoreTimeScale = false;  // also plays while the game is paused
    Engine::UpdateTime UpdateTime = Engine::UpdateTime::Normal;
    int Loops = 1;  // how often the animation plays; a negative number repeats it endlessly
    Engine::Loop LoopType = Engine::Loop::Restart;

protected:
    virtual void PopulateSequence(Engine::Sequence& sequence) = 0;
};

// An animation that is a field of a component.
class TweenAnimationField : public ATweenAnimationField {
public:
    static void Describe(Engine::TypeBuilder<TweenAnimationField>& type);

    TweenObjectReferenceValueSet References;
    TweenSequence Segments;

protected:
    void PopulateSequence(Engine::Sequence& sequence) override;
};

// An animation whose first part is built by code from the component that owns it. The sequences that designers add are played after it.
template <class TParent>
class AParentedTweenAnimationField : public ATweenAnimationField {
public:
    template <class Field>
    static void Describe(Engine::TypeBuilder<Field>& type) {
        type.template Base<ATweenAnimationField>();
        type.template Fields<&Field::References, &Field::AdditiveSequences>();
    }
    void Initialize(TParent& parent) { _parent = &parent; }

    TweenObjectReferenceValueSet References;
    std::vector<AdditiveTweenSequence> AdditiveSequences;

protected:
    TParent& Parent() const { return *_parent; }
    virtual void PopulateSequenceDynamic(Engine::Sequence& sequence) = 0;
    void PopulateSequence(Engine::Sequence& sequence) final {
        PopulateSequenceDynamic(sequence);
        References.WhileAssigned([&] {
            for (const AdditiveTweenSequence& additive : AdditiveSequences) additive.AddToSequence(sequence);
        });
    }

private:
    Engine::Ref<TParent> _parent;
};

// An animation that is a component, so that others can play it.
class TweenAnimationController : public Engine::Component, public TweenAnimationField {
public:
    static void Describe(Engine::TypeBuilder<TweenAnimationController>& type);
    Engine::Sequence& CreateSequence() override;
    // Plays the animation and completes when it ends or is killed. If the task is cancelled, the animation stops.
    Engine::Task<> PlayAsync(std::stop_token cancellation = {});
};

}  // namespace Orvo::Tweening

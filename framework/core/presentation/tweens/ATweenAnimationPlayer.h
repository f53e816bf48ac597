#pragma once

#include "framework/core/presentation/tweens/TweenSequence.h"

namespace Orvo::Tweening {

// Plays one animation at a time, built anew each time from what holds then. The tween that Play returns tells about its
// end, and can be awaited:
//
//     _openAnimation.Play().OnComplete({this, &Chest::OnOpened});
//     co_await _openAnimation.Play().Ended();
class ATweenAnimationPlayer {
public:
    virtual ~ATweenAnimationPlayer() = default;

    // Ends what it played before, as it stands. The new one shows its start at once.
    Engine::Sequence& Play();
    void Kill(bool complete = false);
    void Complete();
    void Pause();
    void Resume();
    void Rewind();
    void SetToEnd();  // without playing

    bool IsActive() const { return static_cast<bool>(_tween); }
    bool IsPlaying() const { return _tween && _tween->IsPlaying(); }
    bool IsPaused() const { return _tween && !_tween->IsPlaying() && !_tween->IsComplete(); }
    Engine::Sequence* Tween() const { return _tween.Get(); }

    // Not yet playing.
    virtual Engine::Sequence& CreateSequence() = 0;

private:
    Engine::Ref<Engine::Sequence> _tween;
};

class ATweenAnimationField : public ATweenAnimationPlayer {
public:
    static void Describe(Engine::TypeBuilder<ATweenAnimationField>& type);
    Engine::Sequence& CreateSequence() override;

    float TimeScale = 1;
    bool IgnoreTimeScale = false;  // runs on while the game stands still
    Engine::UpdateTime UpdateTime = Engine::UpdateTime::Normal;
    int Loops = 1;                 // endless below 0
    Engine::Loop LoopType = Engine::Loop::Restart;

protected:
    virtual void PopulateSequence(Engine::Sequence& sequence) = 0;
};

// The animation as a field of a component.
class TweenAnimationField : public ATweenAnimationField {
public:
    static void Describe(Engine::TypeBuilder<TweenAnimationField>& type);

    TweenObjectReferenceValueSet References;
    TweenSequence Segments;

protected:
    void PopulateSequence(Engine::Sequence& sequence) override;
};

// One whose first part is built in code, from the state of the component that owns it. What designers add comes after it.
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

// The animation as a component, which others play.
class TweenAnimationController : public Engine::Component, public TweenAnimationField {
public:
    static void Describe(Engine::TypeBuilder<TweenAnimationController>& type);
    Engine::Sequence& CreateSequence() override;
    // Done when it ends or is killed; stops it when cancelled.
    Engine::Task<> PlayAsync(std::stop_token cancellation = {});
};

}  // namespace Orvo::Tweening

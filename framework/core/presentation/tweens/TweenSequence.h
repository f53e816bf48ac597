#pragma once

#include "engine/objects/DataSheet.h"
#include "engine/tween/Sequence.h"
#include "framework/core/presentation/StatePreset.h"
#include "framework/core/presentation/tweens/ATweenObjectAction.h"

namespace Orvo::Tweening {

// A placeholder in shared animations. Each user of the animation replaces it by one of its own objects.
class TweenObjectReference : public Engine::DataSheet {
public:
    Engine::Ref<Engine::Object> TempValue;  // only set while a sequence is built
};

// Assigns objects to TweenObjectReferences.
class TweenObjectReferenceValueSet {
public:
    struct Item {
        Engine::Ref<TweenObjectReference> reference;
        Engine::Ref<Engine::Object> object;

        static void Describe(Engine::TypeBuilder<Item>& type);
    };
    static void Describe(Engine::TypeBuilder<TweenObjectReferenceValueSet>& type);

    void WhileAssigned(Engine::FunctionRef<void()> buildSequence) const;

    std::vector<Item> Items;
};

enum class SequenceOperation { Append = 0, Prepend = 1, Insert = 2, Join = 3 };

// An entry of a sequence and the way in which it is added.
class ATweenSegment {
public:
    static void Describe(Engine::TypeBuilder<ATweenSegment>& type);
    virtual ~ATweenSegment() = default;
    virtual void AddToSequence(Engine::Sequence& sequence) const = 0;

    // Append adds the segment at the end, Prepend at the start and Insert at Position. Join starts it together with the previous segment.
    SequenceOperation Operation = SequenceOperation::Append;
    float Position = 0;  // in seconds, for Insert

protected:
    void Add(Engine::Sequence& sequence, Engine::Tween& tween) const;
    void AddCallback(Engine::Sequence& sequence, Engine::Action<> callback) const;
};

// Applies an action to an object. Skipped if the object is missing.
class ObjectTweenSegment : public ATweenSegment {
public:
    static void Describe(Engine::TypeBuilder<ObjectTweenSegment>& type);
    void AddToSequence(Engine::Sequence& sequence) const override;

    Engine::Ref<Engine::Object> Target;           // the object that is animated
    Engine::Ref<TweenObjectReference> Reference;  // used instead of Target if it is set
    std::unique_ptr<ATweenAction> ObjectAction;
};

// Calls a function. It can't be added with Join.
class ACallbackTweenSegment : public ATweenSegment, public Engine::Tracked {
public:
    void AddToSequence(Engine::Sequence& sequence) const override { AddCallback(sequence, GetCallbackAction()); }

protected:
    virtual Engine::Action<> GetCallbackAction() const = 0;
};

class StatePresetTweenSegment : public ACallbackTweenSegment {
public:
    static void Describe(Engine::TypeBuilder<StatePresetTweenSegment>& type);
    void Apply() const;

    std::unique_ptr<StateControls::StatePresetField> Preset;

protected:
    Engine::Action<> GetCallbackAction() const override { return {this, &StatePresetTweenSegment::Apply}; }
};

// Returns a new sequence that isn't playing yet. If fill throws, the sequence is killed.
Engine::Sequence& BuildSequence(Engine::FunctionRef<void(Engine::Sequence&)> fill);

// A sequence of segments that designers define.
class TweenSequence {
public:
    static void Describe(Engine::TypeBuilder<TweenSequence>& type);
    Engine::Sequence& CreateSequence() const;
    void AddTo(Engine::Sequence& sequence) const;

    std::vector<std::unique_ptr<ATweenSegment>> Segments;
};

// A sequence inside another one.
class AdditiveTweenSequence : public ATweenSegment {
public:
    static void Describe(Engine::TypeBuilder<AdditiveTweenSequence>& type);
    void AddToSequence(Engine::Sequence& sequence) const override { Add(sequence, Sequence.CreateSequence()); }

    TweenSequence Sequence;  // the animations
};

// An animation in a data sheet, so that several components can play it.
class ATweenPreset : public Engine::DataSheet {
public:
    virtual Engine::Sequence& CreateSequence() const = 0;
};

class TweenAnimationPreset : public ATweenPreset {
public:
    static void Describe(Engine::TypeBuilder<TweenAnimationPreset>& type);
    Engine::Sequence& CreateSequence() const override { return Sequence.CreateSequence(); }

    TweenSequence Sequence;
};

class PresetTweenSegment : public ATweenSegment {
public:
    static void Describe(Engine::TypeBuilder<PresetTweenSegment>& type);
    void AddToSequence(Engine::Sequence& sequence) const override;

    Engine::Ref<ATweenPreset> Preset;
};

}  // namespace Orvo::Tweening

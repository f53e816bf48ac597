#pragma once

#include "engine/objects/DataSheet.h"
#include "engine/tween/Sequence.h"
#include "framework/core/presentation/StatePreset.h"
#include "framework/core/presentation/tweens/ATweenObjectAction.h"

namespace Orvo::Tweening {

// Stands in shared animations for an object that each user of them names for itself.
class TweenObjectReference : public Engine::DataSheet {
public:
    Engine::Ref<Engine::Object> TempValue;  // only while a sequence is built
};

// The objects that one user has for such references.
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

// One entry of a sequence, and how it is put in.
class ATweenSegment {
public:
    static void Describe(Engine::TypeBuilder<ATweenSegment>& type);
    virtual ~ATweenSegment() = default;
    virtual void AddToSequence(Engine::Sequence& sequence) const = 0;

    SequenceOperation Operation = SequenceOperation::Append;
    float Position = 0;  // in seconds, where it is inserted

protected:
    void Add(Engine::Sequence& sequence, Engine::Tween& tween) const;
    void AddCallback(Engine::Sequence& sequence, Engine::Action<> callback) const;
};

// Does something to an object. It is left out while there is no such object.
class ObjectTweenSegment : public ATweenSegment {
public:
    static void Describe(Engine::TypeBuilder<ObjectTweenSegment>& type);
    void AddToSequence(Engine::Sequence& sequence) const override;

    Engine::Ref<Engine::Object> Target;
    Engine::Ref<TweenObjectReference> Reference;  // in place of a target
    std::unique_ptr<ATweenAction> ObjectAction;
};

// Calls something; it can't be joined to the tween before it.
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

// A new sequence that doesn't play yet. Nothing is left of it when filling it fails.
Engine::Sequence& BuildSequence(Engine::FunctionRef<void(Engine::Sequence&)> fill);

// The animation that designers make of segments.
class TweenSequence {
public:
    static void Describe(Engine::TypeBuilder<TweenSequence>& type);
    Engine::Sequence& CreateSequence() const;
    void AddTo(Engine::Sequence& sequence) const;

    std::vector<std::unique_ptr<ATweenSegment>> Segments;
};

// A sequence inside another.
class AdditiveTweenSequence : public ATweenSegment {
public:
    static void Describe(Engine::TypeBuilder<AdditiveTweenSequence>& type);
    void AddToSequence(Engine::Sequence& sequence) const override { Add(sequence, Sequence.CreateSequence()); }

    TweenSequence Sequence;
};

// An animation that several users share.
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

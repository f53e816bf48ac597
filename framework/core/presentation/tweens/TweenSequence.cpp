/*
 * Turns segments that designers define into engine sequences. CreateSequence makes a paused
 * sequence through BuildSequence and passes it to the segments in list order, and a segment adds
 * its tween or callback according to its Operation. Nested sequences and presets are built the
 * same way and then added to the outer sequence as one tween. Placeholders are resolved while
 * segments are added, so an animation with TweenObjectReferences has to be built inside
 * WhileAssigned.
 */
#include "framework/core/presentation/tweens/TweenSequence.h"

#include "engine/types/Type.h"

namespace Orvo::Tweening {

using Engine::Described;
using Engine::Sequence;

void TweenObjectReferenceValueSet::Item::Describe(Engine::TypeBuilder<Item>& type) {
    type.Field<&Item::reference>().Needed();
    type.Field<&Item::object>().Needed();
}
void TweenObjectReferenceValueSet::Describe(Engine::TypeBuilder<TweenObjectReferenceValueSet>& type) {
    type.OnlyField(&TweenObjectReferenceValueSet::Items);
}

// The local object fills the placeholders in its constructor and empties them in its destructor,
// so they are cleared even if buildSequence throws. buildSequence has to read them before it
// returns. If two items share a reference, the later object wins, and items without a reference
// are skipped.
void TweenObjectReferenceValueSet::WhileAssigned(Engine::FunctionRef<void()> buildSequence) const {
    struct Assignment {
        explicit Assignment(const std::vector<Item>& items) : items(items) {
            for (const Item& item : items) {
                if (item.reference) item.reference->TempValue = item.object;
            }
        }
        ~Assignment() {
            for (const Item& item : items) {
                if (item.reference) item.reference->TempValue = nullptr;
            }
        }
        const std::vector<Item>& items;
    } assignment(Items);
    buildSequence();
}

void ATweenSegment::Describe(Engine::TypeBuilder<ATweenSegment>& type) {
    type.Fields<&ATweenSegment::Operation, &ATweenSegment::Position>();
    // An empty string means that the check found nothing. Join is refused for callbacks because
    // AddCallback has no case for it and would throw while the sequence is built.
    type.Check([](const ATweenSegment& segment) {
        bool isWrong = segment.Operation == SequenceOperation::Join && Engine::Is<ACallbackTweenSegment>(&segment);
        return isWrong ? "This kind of segment can't be joined. Use Insert with a position." : "";
    });
}

void ATweenSegment::Add(Sequence& sequence, Engine::Tween& tween) const {
    switch (Operation) {
        case SequenceOperation::Append: sequence.Append(tween); return;
        case SequenceOperation::Prepend: sequence.Prepend(tween); return;
        case SequenceOperation::Insert: sequence.Insert(Position, tween); return;
        case SequenceOperation::Join: sequence.Join(tween); return;
    }
    // Reached only with a number outside the enum, such as 4. The tween already exists but hasn't
    // been added to the sequence, so it is killed before the exception leaves.
    tween.Kill();
    throw std::out_of_range(fmt::format("Unknown SequenceOperation {}", static_cast<int>(Operation)));
}

void ATweenSegment::AddCallback(Sequence& sequence, Engine::Action<> callback) const {
    switch (Operation) {
        case SequenceOperation::Append: sequence.AppendCallback(std::move(callback)); return;
        // Prepend puts the callback at time 0, whatever Position says.
        case SequenceOperation::Prepend: sequence.InsertCallback(0, std::move(callback)); return;
        case SequenceOperation::Insert: sequence.InsertCallback(Position, std::move(callback)); return;
        default: throw std::out_of_range(fmt::format("A callback can't be added with {}", Engine::EnumText(Operation)));
    }
}

void ObjectTweenSegment::Describe(Engine::TypeBuilder<ObjectTweenSegment>& type) {
    type.Base<ATweenSegment>();
    type.Fields<&ObjectTweenSegment::Target, &ObjectTweenSegment::Reference>();
    type.Field("action", &ObjectTweenSegment::ObjectAction).FormerName("objectAction").Needed();
    // Only Target can be judged here, as the object behind Reference is known only during a build.
    // A missing target or action gives no message from this check.
    type.Check([](const ObjectTweenSegment& segment) -> std::string {
        Engine::Object* target = segment.Target.Get();
        if (!target || !segment.ObjectAction || segment.ObjectAction->IsValidFor(target)) return "";
        return fmt::format("The target is no {}, which the action needs.", Engine::Type::NameOf(segment.ObjectAction->TargetType().Info()));
    });
}

void ObjectTweenSegment::AddToSequence(Sequence& sequence) const {
    // A Reference that is set wins even if its TempValue is empty: the segment is then skipped
    // instead of falling back to Target.
    Engine::Object* target = Reference ? Reference->TempValue.Get() : Target.Get();
    Engine::Tween* tween = target && ObjectAction ? ObjectAction->TryGetTween(target) : nullptr;
    if (tween) Add(sequence, *tween);
}

void StatePresetTweenSegment::Describe(Engine::TypeBuilder<StatePresetTweenSegment>& type) {
    type.Base<ATweenSegment>();
    type.Field<&StatePresetTweenSegment::Preset>();
}

void StatePresetTweenSegment::Apply() const {
    if (Preset) Preset->Apply();
}

Sequence& BuildSequence(Engine::FunctionRef<void(Sequence&)> fill) {
    Sequence& sequence = Engine::NewSequence();
    sequence.Pause();
    try {
        fill(sequence);
    } catch (...) {
        // The caller gets no reference to the sequence when fill throws, so the half-filled
        // sequence has to be killed here before the exception is passed on.
        sequence.Kill();
        throw;
    }
    return sequence;
}

void TweenSequence::Describe(Engine::TypeBuilder<TweenSequence>& type) { type.OnlyField(&TweenSequence::Segments); }

Sequence& TweenSequence::CreateSequence() const {
    return BuildSequence([this](Sequence& sequence) { AddTo(sequence); });
}

void TweenSequence::AddTo(Sequence& sequence) const {
    for (const auto& segment : Segments) {
        if (segment) segment->AddToSequence(sequence);
    }
}

void AdditiveTweenSequence::Describe(Engine::TypeBuilder<AdditiveTweenSequence>& type) {
    type.Base<ATweenSegment>();
    type.Field("segments", &AdditiveTweenSequence::Sequence);
}

void TweenAnimationPreset::Describe(Engine::TypeBuilder<TweenAnimationPreset>& type) { type.Field("segments", &TweenAnimationPreset::Sequence); }

void PresetTweenSegment::Describe(Engine::TypeBuilder<PresetTweenSegment>& type) {
    type.Base<ATweenSegment>();
    type.Field<&PresetTweenSegment::Preset>().Needed();
}
static const Described<TweenObjectReference> described;

void PresetTweenSegment::AddToSequence(Sequence& sequence) const {
    if (Preset) Add(sequence, Preset->CreateSequence());
}

}  // namespace Orvo::Tweening

/*
 * Keeps lists of shared effects in step with the effects' own events. A container listens to each
 * effect it takes in, drops it when it expires or is disposed of, and reports changes through
 * OnEffectsUpdatedEvent, which a group passes on as its own. The list is reached through
 * GetEffectList, so the same logic serves a container's own list and one that belongs to another
 * object. Reading goes through ForEachEffect, which copes with changes made during the visit.
 */
#include "framework/stats/effects/EffectContainer.h"

#include "engine/types/Type.h"

namespace Orvo::EffectSystem {

bool IReadonlyEffectContainer::HasEffects() const { return ContainsEffect<AEffect>(); }

// Calls `visit` for each effect. The call may remove the effect from the list or destroy the container. Effects that are added in the meantime aren't
// visited.
void AEffectContainer::ForEachEffect(Visit visit) const {
    // Taken before any visit, so that the destruction of the container can be noticed without
    // touching its members.
    Engine::ObjectId self = Id();
    std::size_t index = 0;
    // `remaining` is fixed at the start, which leaves out effects appended later, while the test
    // of `index` covers a list that has shrunk.
    for (std::size_t remaining = GetEffectList().size(); remaining > 0 && index < GetEffectList().size(); --remaining) {
        // A copy of the pointer keeps the effect alive if the visit removes it from the list.
        std::shared_ptr<AEffect> effect = GetEffectList()[index];
        if (effect) visit(effect);
        // Must come before the next call of GetEffectList, which would use a destroyed object.
        if (self.HasEnded()) return;
        const Effects& effects = GetEffectList();
        // Moves on only if the effect is still in its place. If the first of three effects is
        // removed, the second slides to index 0 and is visited next.
        if (index < effects.size() && effects[index] == effect) ++index;
    }
}

void AEffectContainer::Listen(AEffect& effect) {
    effect.OnDisposeEvent.AddListener({this, &AEffectContainer::OnEffectEnded});
    effect.OnExpiredEvent.AddListener({this, &AEffectContainer::OnEffectEnded});
    effect.OnEffectChanged.AddListener({this, &AEffectContainer::OnEffectChanged});
}

void AEffectContainer::AddEffect(std::shared_ptr<AEffect> effect, bool dispatchChangeEvent) {
    // Comes first because the next line moves the pointer away. The effect must not be null.
    Listen(*effect);
    GetEffectList().push_back(std::move(effect));
    if (dispatchChangeEvent) OnEffectsUpdatedEvent.Dispatch(*this);
}

void AEffectContainer::StopListening(AEffect& effect) {
    effect.OnDisposeEvent.RemoveListener({this, &AEffectContainer::OnEffectEnded});
    effect.OnExpiredEvent.RemoveListener({this, &AEffectContainer::OnEffectEnded});
    effect.OnEffectChanged.RemoveListener({this, &AEffectContainer::OnEffectChanged});
}

void AEffectContainer::OnEffectEnded(AEffect& effect) {
    // The effect is still valid after it leaves the list, because Raise holds it during the event.
    // Having stopped listening, the container isn't called again if the effect is disposed of
    // later.
    StopListening(effect);
    if (std::erase_if(GetEffectList(), [&](const auto& each) { return each.get() == &effect; }) > 0) OnEffectsUpdatedEvent.Dispatch(*this);
}

bool AEffectContainer::RemoveEffect(AEffect& effect, bool dispatchChangeEvent) {
    Effects& effects = GetEffectList();
    // With two entries for the effect, one remains and its end must still be noticed, so listening
    // stops only with the last. This happens before the erasure, which may destroy the effect.
    if (std::ranges::count(effects, &effect, &std::shared_ptr<AEffect>::get) < 2) StopListening(effect);
    auto found = std::ranges::find(effects, &effect, &std::shared_ptr<AEffect>::get);
    if (found == effects.end()) return false;
    effects.erase(found);
    if (dispatchChangeEvent) OnEffectsUpdatedEvent.Dispatch(*this);
    return true;
}

EffectContainerProxy::EffectContainerProxy(IEffectDataContainer& data) : _effectDataContainer(data) {
    // Effects that are already in the other object's list never went through AddEffect, so the
    // proxy starts listening to them here.
    ForEachEffect([this](const auto& effect) { Listen(*effect); });
}

void EffectContainerGroup::AddEffectContainer(IReadonlyEffectContainer& container, bool dispatchChangeEvent) {
    _effectContainers.emplace_back(&container);
    container.OnEffectsUpdatedEvent.AddListener({this, &EffectContainerGroup::OnContainerUpdated});
    if (dispatchChangeEvent) OnEffectsUpdatedEvent.Dispatch(*this);
}

bool EffectContainerGroup::RemoveEffectContainer(IReadonlyEffectContainer& container, bool dispatchChangeEvent) {
    auto found = std::ranges::find(_effectContainers, &container, &Engine::Ref<IReadonlyEffectContainer>::Get);
    if (found == _effectContainers.end()) return false;
    _effectContainers.erase(found);
    container.OnEffectsUpdatedEvent.RemoveListener({this, &EffectContainerGroup::OnContainerUpdated});
    if (dispatchChangeEvent) OnEffectsUpdatedEvent.Dispatch(*this);
    return true;
}

void EffectContainerGroup::ForEachEffect(Visit visit) const {
    // Loops over a copy, because a visit may add or remove containers and so invalidate the
    // iterators.
    for (const auto& container : std::vector(_effectContainers)) {
        if (container) container->ForEachEffect(visit);
    }
}

void EffectContainerGroup::TriggerEffects(const EffectTriggerDefinition& trigger, Engine::Tracked* target, const std::any& args) const {
    DataStructures::TempPriorityList<std::shared_ptr<AEffect>> effects;
    // Collecting first puts the effects of all containers in one order of priority and keeps them
    // alive. An effect that an earlier one removes is therefore still notified.
    GetEffects(effects);
    for (const auto& effect : effects) effect->OnTriggerActivated(trigger, target, args);
}

void EffectContainer::ListenToAll() {
    ForEachEffect([this](const auto& effect) { Listen(*effect); });
}

void EffectContainer::Describe(Engine::TypeBuilder<EffectContainer>& type) {
    type.Both("Effects", &EffectContainer::_effects);
    // Effects restored from data are put into the list directly, so listening has to be set up
    // afterwards.
    type.AfterRead(&EffectContainer::ListenToAll);
    type.AfterLoad(&EffectContainer::ListenToAll);
}

}  // namespace Orvo::EffectSystem

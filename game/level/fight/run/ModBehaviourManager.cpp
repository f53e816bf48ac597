/*
 * Starts and ends special rules and remembers who asked for each of them. Later requesters of the
 * same definition share the running instance, which ends when the last one leaves or RemoveAll is
 * called. A rule becomes a modifier receiver before Initialize, and stops being one after
 * Terminate. The list is updated before either call, so a rule may add or remove others from
 * there.
 */
#include "engine/types/Type.h"
#include "framework/stats/modifiers/ModifierManager.h"
#include "game/level/fight/run/IModBehaviour.h"

namespace Entities::Level {

using Orvo::Core::AGame;
using Orvo::Modifiers::ModifierManager;

std::vector<ModBehaviourManager::InstanceContainer>::iterator ModBehaviourManager::Find(const IModBehaviourDefinition* definition) {
    return std::ranges::find_if(_containers, [&](const InstanceContainer& container) { return container.instance->Definition() == definition; });
}

IModBehaviourInstance* ModBehaviourManager::TryGet(const IModBehaviourDefinition& definition) {
    auto container = Find(&definition);
    return container == _containers.end() ? nullptr : container->instance.get();
}

bool ModBehaviourManager::Add(const std::shared_ptr<IModBehaviourInstance>& instance, const Engine::Tracked& requester) {
    if (!instance) return false;
    auto container = Find(instance->Definition());
    if (container != _containers.end()) {
        // A requester counts once, so a single Remove undoes its Add. For a new requester the
        // running instance stays, and the one passed in isn't used.
        if (std::ranges::find(container->requesters, requester.Id()) != container->requesters.end()) return false;
        container->requesters.push_back(requester.Id());
        return true;
    }
    std::shared_ptr<IModBehaviourInstance> started = instance;
    _containers.push_back({started, {requester.Id()}});
    if (auto* modifiers = AGame::Service<ModifierManager>()) modifiers->AddReceiver(*started);
    started->Initialize();
    return true;
}

bool ModBehaviourManager::Remove(const IModBehaviourDefinition& definition, const Engine::Tracked& requester) {
    auto container = Find(&definition);
    if (container == _containers.end() || std::erase(container->requesters, requester.Id()) == 0) return false;
    // With two requesters the first Remove ends here, and the second one stops the rule.
    if (!container->requesters.empty()) return true;
    // Keeps the rule alive after its container is erased.
    std::shared_ptr<IModBehaviourInstance> endedBehaviour = container->instance;
    _containers.erase(container);
    Stop(*endedBehaviour);
    return true;
}

void ModBehaviourManager::RemoveAll() {
    // The member is emptied first, so changes made during Terminate don't touch the list of this
    // loop.
    for (const InstanceContainer& container : std::exchange(_containers, {})) Stop(*container.instance);
}

void ModBehaviourManager::Stop(IModBehaviourInstance& instance) {
    instance.Terminate();
    if (auto* modifiers = AGame::Service<ModifierManager>()) modifiers->RemoveReceiver(instance);
}

static const Engine::Described<ModBehaviourManager> described;

}  // namespace Entities::Level

#pragma once

#include "engine/callbacks/Signal.h"
#include "framework/core/game/AServiceManager.h"
#include "framework/stats/modifiers/IModifierReceiver.h"
#include "game/level/fight/Fwd.h"

namespace Entities::Level {

// The owner of a special rule: a skill, a tower or a talent. There is at most one active rule for each owner.
class IModBehaviourDefinition {
public:
    virtual ~IModBehaviourDefinition() = default;
    virtual const std::string& UniqueID() const = 0;
};

// An active special rule, such as "enemies killed by this tower explode". It can be started again after its end.
class IModBehaviourInstance : public Engine::Tracked, public virtual Orvo::Modifiers::IModifierReceiver {
public:
    virtual IModBehaviourDefinition* Definition() const = 0;
    virtual void Initialize() = 0;
    virtual void Terminate() = 0;
    virtual Engine::Signal<>& StateUpdated() = 0;
};

// A special rule in data.
class IModBehaviourTemplate {
public:
    virtual ~IModBehaviourTemplate() = default;
    virtual std::vector<const Orvo::VisualPresets::VisualPresetBundle*> GetVisuals() const = 0;
    // Creates the active rule. defaultFilter selects the towers if designers didn't name any.
    virtual std::shared_ptr<IModBehaviourInstance> GenerateInstance(IModBehaviourDefinition& definition,
                                                                    std::shared_ptr<ITowerFilter> defaultFilter = nullptr) const = 0;
    virtual void PopulateParams(Orvo::Localization::LocalizedString& description, int level) const {}
    // Returns whether other replaces this rule.
    virtual bool IsConflictingWith(const IModBehaviourTemplate& other) const = 0;
};

// Keeps one active rule for each definition while it has at least one requester.
class ModBehaviourManager : public Orvo::Core::AServiceManager<ModBehaviourManager> {
public:
    // Starts the rule for the first requester. Returns false if the requester is already registered or instance is null.
    bool Add(const std::shared_ptr<IModBehaviourInstance>& instance, const Engine::Tracked& requester);
    // Removes the requester. If no other requester is left, ends the rule.
    bool Remove(const IModBehaviourDefinition& definition, const Engine::Tracked& requester);
    void RemoveAll();
    // Returns the active rule for this definition, or null.
    IModBehaviourInstance* TryGet(const IModBehaviourDefinition& definition);

private:
    struct InstanceContainer {
        std::shared_ptr<IModBehaviourInstance> instance;
        std::vector<Engine::ObjectId> requesters;
    };
    std::vector<InstanceContainer>::iterator Find(const IModBehaviourDefinition* definition);
    static void Stop(IModBehaviourInstance& instance);

    std::vector<InstanceContainer> _containers;
};

}  // namespace Entities::Level

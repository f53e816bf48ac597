#pragma once

#include "engine/callbacks/Signal.h"
#include "framework/core/game/AServiceManager.h"
#include "framework/stats/modifiers/IModifierReceiver.h"
#include "game/level/fight/run/IModBehaviourDefinition.h"

namespace Orvo::Localization {
class LocalizedString;
}
namespace Orvo::Modifiers {
class ModifierManager;
}
namespace Orvo::VisualPresets {
class VisualPresetBundle;
}

namespace Entities::Level {

class ITowerFilter;

// A rule of the game while it is in force, such as "kills by this tower burst". It may be started again after it ended.
class IModBehaviourInstance : public Engine::Tracked, public virtual Orvo::Modifiers::IModifierReceiver {
public:
    virtual IModBehaviourDefinition* Definition() const = 0;
    virtual void Initialize() = 0;
    virtual void Terminate() = 0;
    virtual Engine::Signal<>& StateUpdated() = 0;
};

// What designers say of a rule.
class IModBehaviourTemplate {
public:
    virtual ~IModBehaviourTemplate() = default;
    virtual std::vector<const Orvo::VisualPresets::VisualPresetBundle*> GetVisuals() const = 0;
    // The towers that it concerns where designers named none: those of its definition.
    virtual std::shared_ptr<IModBehaviourInstance> GenerateInstance(IModBehaviourDefinition& definition,
                                                                    std::shared_ptr<ITowerFilter> defaultFilter = nullptr) const = 0;
    virtual void PopulateParams(Orvo::Localization::LocalizedString& description, int level) const {}
    // Whether the other one takes this one's place.
    virtual bool IsConflictingWith(const IModBehaviourTemplate& other) const = 0;
};

// Keeps one live rule for each definition, as long as anybody wants it.
class ModBehaviourManager : public Orvo::Core::AServiceManager<ModBehaviourManager> {
public:
    // The first requester starts it. False for one that has asked already, and for no instance.
    bool Add(const std::shared_ptr<IModBehaviourInstance>& instance, const Engine::Tracked& requester);
    // The last one ends it.
    bool Remove(const IModBehaviourDefinition& definition, const Engine::Tracked& requester);
    void RemoveAll();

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

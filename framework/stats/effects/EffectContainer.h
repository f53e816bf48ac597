#pragma once

#include "engine/callbacks/FunctionRef.h"
#include "framework/stats/effects/AEffect.h"

namespace Orvo::EffectSystem {

using Effects = std::vector<std::shared_ptr<AEffect>>;
template <class T>
using EffectList = DataStructures::PriorityList<std::shared_ptr<T>>;

// Provides the effects of an object. The getters add effects to the given list, sorted by priority, and keep its existing entries.
class IReadonlyEffectContainer : public Engine::Tracked {
public:
    using Visit = Engine::FunctionRef<void(const std::shared_ptr<AEffect>&)>;
    virtual void ForEachEffect(Visit visit) const = 0;

    bool HasEffects() const;
    void GetEffects(EffectList<AEffect>& list) const { GetFilteredEffects(list); }
    template <class T>
    bool ContainsEffect() const {
        bool contains = false;
        ForEachEffect([&](const auto& effect) { contains |= Engine::Is<T>(effect.get()); });
        return contains;
    }
    template <class T>
    void GetFilteredEffects(EffectList<T>& list) const {
        CastFilteredEffects<T>(list, [](const T&) { return true; });
    }
    template <class T, class TOut, class Filter>
    void CastFilteredEffects(EffectList<TOut>& list, Filter filter) const {
        ForEachEffect([&](const auto& effect) {
            T* fitting = Engine::As<T>(effect.get());
            if (fitting && filter(*fitting)) list.Add(std::shared_ptr<TOut>(effect, fitting));
        });
    }
    template <class T>
    void GetFilteredTriggerEffects(const EffectTriggerDefinition& trigger, EffectList<T>& list) const {
        CastFilteredEffects<T>(list, [&](const T& effect) {
            auto* triggered = Engine::As<const ATriggerEffect>(&effect);
            return triggered && triggered->Reacts(trigger);
        });
    }

    Engine::Signal<IReadonlyEffectContainer&> OnEffectsUpdatedEvent;
};

// Removes effects when they end, and notifies its listeners of all changes.
class AEffectContainer : public IReadonlyEffectContainer {
public:
    void AddEffect(std::shared_ptr<AEffect> effect, bool dispatchChangeEvent = true);
    // Removes the effect once, even if it was added several times. Returns false if it wasn't found.
    bool RemoveEffect(AEffect& effect, bool dispatchChangeEvent = true);
    void ForEachEffect(Visit visit) const override;

protected:
    virtual Effects& GetEffectList() const = 0;
    void Listen(AEffect& effect);

private:
    void StopListening(AEffect& effect);
    void OnEffectEnded(AEffect& effect);  // removes the effect completely, even if it was added several times
    void OnEffectChanged(AEffect&) { OnEffectsUpdatedEvent.Dispatch(*this); }
};

class EffectContainer : public AEffectContainer {
public:
    static void Describe(Engine::TypeBuilder<EffectContainer>& type);

protected:
    Effects& GetEffectList() const override { return _effects; }

private:
    void ListenToAll();

    mutable Effects _effects;
};

class IEffectDataContainer {
public:
    virtual ~IEffectDataContainer() = default;
    virtual Effects& EffectsData() = 0;
};

// Manages the effect list of another object. That object must outlive the proxy.
class EffectContainerProxy : public AEffectContainer {
public:
    explicit EffectContainerProxy(IEffectDataContainer& data);

protected:
    Effects& GetEffectList() const override { return _effectDataContainer.EffectsData(); }

private:
    IEffectDataContainer& _effectDataContainer;
};

// Combines several containers into one.
class EffectContainerGroup : public IReadonlyEffectContainer {
public:
    void AddEffectContainer(IReadonlyEffectContainer& container, bool dispatchChangeEvent = true);
    bool RemoveEffectContainer(IReadonlyEffectContainer& container, bool dispatchChangeEvent = true);
    void ForEachEffect(Visit visit) const override;

    // ActivateTriggerEffects notifies all effects of type T that react to the trigger, TriggerEffects notifies all effects. Both start with the
    // highest priority.
    template <class T>
    void ActivateTriggerEffects(const EffectTriggerDefinition& trigger, Engine::Tracked* target, const std::any& args) const {
        DataStructures::TempPriorityList<std::shared_ptr<T>> effects;
        GetFilteredTriggerEffects<T>(trigger, effects);
        for (const auto& effect : effects) effect->OnTriggerActivated(trigger, target, args);
    }
    void TriggerEffects(const EffectTriggerDefinition& trigger, Engine::Tracked* target, const std::any& args) const;

private:
    void OnContainerUpdated(IReadonlyEffectContainer&) { OnEffectsUpdatedEvent.Dispatch(*this); }

    std::vector<Engine::Ref<IReadonlyEffectContainer>> _effectContainers;
};

class IHasEffectContainer {
public:
    virtual ~IHasEffectContainer() = default;
    virtual AEffectContainer& GetEffectContainer() = 0;
};
class IHasReadonlyEffectContainer {
public:
    virtual ~IHasReadonlyEffectContainer() = default;
    virtual const IReadonlyEffectContainer& GetEffectContainer() const = 0;
};

}  // namespace Orvo::EffectSystem

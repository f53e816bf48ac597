#pragma once

#include "engine/callbacks/Signal.h"
#include "framework/core/presentation/visuals/VisualPresetBundle.h"

namespace Entities::Level {

class PlayerAttachmentDefinition;

// An ability of the hero's equipment. The player activates it, or it activates automatically.
class AActiveAbilityDefinition : public Orvo::Saving::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<AActiveAbilityDefinition>& type);

    const Orvo::VisualPresets::VisualPresetBundle& Visuals() const { return _visuals; }
    float Cooldown() const { return _cooldown; }
    float InitialCooldownSeconds() const { return _initialCooldownFraction * _cooldown; }
    int MaxUses() const { return _maxUses; }
    bool HasLimitedUses() const { return _maxUses > 0; }

    // Whether the ability activates automatically. Stored on the device.
    bool IsAutoActive() const;
    void SetAutoActive(bool active) const;

private:
    std::string AutoActivePrefsKey() const { return "ActiveAbility_Auto_" + UniqueID(); }

    Orvo::VisualPresets::VisualPresetDefinedBundle _visuals;
    float _cooldown = 5;
    float _initialCooldownFraction = 0;  // fraction of the cooldown that remains when a level starts
    int _maxUses = 0;                    // maximum number of uses in a level; unlimited if below 1
};

// Adds weapons (attachments) to the hero. When the player activates the ability, each weapon attacks once.
class AttachmentActiveAbilityDefinition : public AActiveAbilityDefinition {
public:
    static void Describe(Engine::TypeBuilder<AttachmentActiveAbilityDefinition>& type);
    const std::vector<Engine::Ref<PlayerAttachmentDefinition>>& AttachmentDefinitions() const { return _attachmentDefinitions; }

private:
    std::vector<Engine::Ref<PlayerAttachmentDefinition>> _attachmentDefinitions;
};
class FlameThrowerActiveAbilityDefinition : public AttachmentActiveAbilityDefinition {};

// An ability in a level. It is ready, active, on cooldown or used up.
class AActiveAbilityController : public Engine::Component {
public:
    virtual void Initialize(AActiveAbilityDefinition& definition);
    // Activates the ability. Returns false if it can't be activated now.
    virtual bool TryActivate() = 0;
    virtual void Deactivate() = 0;
    // Returns false while the ability would hit no enemy. Automatic uses wait until it returns true.
    virtual bool IsWorthwhile() const { return true; }
    void Tick(float deltaTime) { _remainingCooldown = std::max(_remainingCooldown - deltaTime, 0.0f); }
    // Restores the state from a saved run.
    void Restore(int useCount, float remainingCooldown);

    AActiveAbilityDefinition* Definition() const { return _definition.Get(); }
    float RemainingCooldown() const { return _remainingCooldown; }
    int UseCount() const { return _useCount; }
    bool IsActive() const { return _isActive; }
    bool IsOnCooldown() const { return _isActive || _remainingCooldown > 0; }
    bool IsExhausted() const { return _definition && _definition->HasLimitedUses() && _useCount >= _definition->MaxUses(); }
    bool CanActivate() const { return _definition && !IsOnCooldown() && !IsExhausted(); }

    Engine::Signal<> Activated;
    Engine::Signal<> Deactivated;

protected:
    void BaseOnActivated();
    void BaseOnDeactivated();

private:
    Engine::Ref<AActiveAbilityDefinition> _definition;
    float _remainingCooldown = 0;
    int _useCount = 0;
    bool _isActive = false;
};

// Stores the abilities of a level and counts down their cooldowns in battle.
class ActiveAbilityManager : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ActiveAbilityManager>& type);

    // Creates a controller for the ability. If an ability with the same ID exists, returns its controller. Returns null and logs an error if
    // definition is null or of an unknown type.
    AActiveAbilityController* AddAbility(AActiveAbilityDefinition* definition);
    bool RemoveAbility(AActiveAbilityController* controller);
    void RemoveAll();
    AActiveAbilityController* GetAbility(const AActiveAbilityDefinition* definition) const;
    bool HasAbility(const AActiveAbilityDefinition* definition) const { return GetAbility(definition); }
    const std::vector<Engine::Ref<AActiveAbilityController>>& Abilities() const { return _abilities; }

    Engine::Signal<AActiveAbilityController&> AbilityAdded;
    Engine::Signal<AActiveAbilityController&> AbilityRemoved;  // sent before the ability is destroyed

protected:
    void OnFrame() override;

private:
    Engine::Ref<Engine::Transform> _abilitiesRoot;
    std::vector<Engine::Ref<AActiveAbilityController>> _abilities;
};

}  // namespace Entities::Level

#pragma once

#include "engine/callbacks/Signal.h"
#include "framework/core/presentation/visuals/VisualPresetBundle.h"
#include "framework/saving/DefinitionsTranslator.h"

namespace Entities::Level {

class AAttachmentController;
class PlayerAttachmentController;
class PlayerAttachmentDefinition;

// A power of the hero's equipment that the player uses in a level, or lets act by itself.
class AActiveAbilityDefinition : public Orvo::Saving::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<AActiveAbilityDefinition>& type);

    const Orvo::VisualPresets::VisualPresetBundle& Visuals() const { return _visuals; }
    float Cooldown() const { return _cooldown; }
    float InitialCooldownSeconds() const { return _initialCooldownFraction * _cooldown; }
    int MaxUses() const { return _maxUses; }
    bool HasLimitedUses() const { return _maxUses > 0; }

    // Whether it acts by itself. Kept on the device.
    bool IsAutoActive() const;
    void SetAutoActive(bool active) const;

private:
    std::string AutoActivePrefsKey() const { return "ActiveAbility_Auto_" + UniqueID(); }

    Orvo::VisualPresets::VisualPresetDefinedBundle _visuals;
    float _cooldown = 5;
    float _initialCooldownFraction = 0;  // the part that is still to run when a level starts
    int _maxUses = 0;                    // in a level; no limit below 1
};

// Switches attachments of the hero on for one attack each.
class AttachmentActiveAbilityDefinition : public AActiveAbilityDefinition {
public:
    static void Describe(Engine::TypeBuilder<AttachmentActiveAbilityDefinition>& type);
    const std::vector<Engine::Ref<PlayerAttachmentDefinition>>& AttachmentDefinitions() const { return _attachmentDefinitions; }

private:
    std::vector<Engine::Ref<PlayerAttachmentDefinition>> _attachmentDefinitions;
};
class FlameThrowerActiveAbilityDefinition : public AttachmentActiveAbilityDefinition {};

// An ability in a level: ready, at work, cooling down or used up.
class AActiveAbilityController : public Engine::Component {
public:
    virtual void Initialize(AActiveAbilityDefinition& definition);
    // False when it can't be used now.
    virtual bool TryActivate() = 0;
    virtual void Deactivate() = 0;
    void Tick(float deltaTime) { _remainingCooldown = std::max(_remainingCooldown - deltaTime, 0.0f); }
    // In a night that goes on.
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

class AttachmentActiveAbilityController : public AActiveAbilityController {
public:
    void Initialize(AActiveAbilityDefinition& definition) override;
    // Refuses without an attachment, whose end would be that of the use.
    bool TryActivate() override;
    void Deactivate() override;

protected:
    void OnDestroy() override;

private:
    void OnAttachmentActionCompleted(AAttachmentController& attachment);

    std::vector<Engine::Ref<PlayerAttachmentController>> _attachmentControllers;
    int _runningAttachments = 0;
};

// Has the abilities of a level, and counts their cooldowns down in battle.
class ActiveAbilityManager : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ActiveAbilityManager>& type);

    // None, and an error in the log, for one that nothing can be made of. Two with the same ID are one ability.
    AActiveAbilityController* AddAbility(AActiveAbilityDefinition* definition);
    bool RemoveAbility(AActiveAbilityController* controller);
    void RemoveAll();
    AActiveAbilityController* GetAbility(const AActiveAbilityDefinition* definition) const;
    bool HasAbility(const AActiveAbilityDefinition* definition) const { return GetAbility(definition); }
    const std::vector<Engine::Ref<AActiveAbilityController>>& Abilities() const { return _abilities; }

    Engine::Signal<AActiveAbilityController&> AbilityAdded;
    Engine::Signal<AActiveAbilityController&> AbilityRemoved;  // before its end

protected:
    void OnFrame() override;

private:
    Engine::Ref<Engine::Transform> _abilitiesRoot;
    std::vector<Engine::Ref<AActiveAbilityController>> _abilities;
};

}  // namespace Entities::Level

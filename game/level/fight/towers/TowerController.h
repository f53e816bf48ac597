#pragma once

#include "framework/core/presentation/tweens/ATweenAnimationPlayer.h"
#include "framework/saving/containers/PersistentSaveTree.h"
#include "framework/stats/modifiers/IModifierProvider.h"
#include "game/level/fight/towers/ISlot.h"
#include "game/level/fight/towers/ITowerAttachment.h"

namespace Orvo::StateControls {
class AToggleableBehaviour;
}

namespace Entities::Level {

class AAnimator;
class ATowerDefinition;
class DamageTypeDefinition;
class IModBehaviourInstance;
class TowerMaterialController;

// The run's own record of a tower. Its controller is made anew with each tier.
class TowerInstance : public Orvo::Saving::APersistentSaveNode {
public:
    static void Describe(Engine::TypeBuilder<TowerInstance>& type);
    TowerInstance() = default;
    explicit TowerInstance(ATowerDefinition* definition, int tier = 1);

    ATowerDefinition* Definition() const { return _definition.Get(); }
    int Tier() const { return _tier; }
    void SetTier(int tier);
    void IncrementTier();
    bool IsMaxTier() const;
    bool CanMergeWith(const TowerInstance& other) const;
    Engine::Signal<>& SignalTierChanged() { return _tierChanged; }

    Coords SlotCoords() const { return _slotCoords; }
    void SetSlotCoords(Coords coords);
    void SetPrefabVisualID(Orvo::VisualPresets::PrefabVisualID* id);
    bool IsCardStoredUntilNextRound = false;
    TowerController* GetPrefab() const;

    // Upgrade skills that are on this tower's kind.
    int NumActiveSkillUpgrades() const { return _numActiveSkillUpgrades; }
    void SetNumActiveSkillUpgrades(int count);
    Engine::Signal<>& SignalNumActiveSkillUpgradesChanged() { return _numActiveSkillUpgradesChanged; }

private:
    Engine::Ref<ATowerDefinition> _definition;
    int _tier = 1;
    Coords _slotCoords{0, 0};
    Engine::Ref<Orvo::VisualPresets::PrefabVisualID> _prefabVisualID;
    int _numActiveSkillUpgrades = 0;
    Engine::Signal<> _tierChanged;
    Engine::Signal<> _numActiveSkillUpgradesChanged;
};

// A tower on the field: its model, its weapon or helper, and the bonuses and rules that it brings.
class TowerController : public Engine::Component, public Orvo::Modifiers::IModifierProvider {
public:
    static void Describe(Engine::TypeBuilder<TowerController>& type);

    // It fights for its owner, wherever it stands.
    void Initialize(std::shared_ptr<TowerInstance> instance, IUnit* owner = nullptr);
    void UpdateSlot(ISlot& slot);
    void EnableBehaviour();
    void DisableBehaviour();

    const std::shared_ptr<TowerInstance>& Instance() const { return _instance; }
    ATowerDefinition* Definition() const { return _instance ? _instance->Definition() : nullptr; }
    std::string KindID() const;  // its definition's; empty where it has none
    DamageTypeDefinition* DamageType() const;
    AAttachmentController* Attachment() const { return _attachment ? &_attachment->Controller() : nullptr; }
    ISlot* CurrentSlot() const { return _currentSlot.Get(); }
    std::uint32_t TargetMask() const { return _targetMask; }
    const std::vector<std::shared_ptr<IModBehaviourInstance>>& ActiveModBehaviours() const { return _activeModBehaviours; }
    Engine::Transform* VisualCenter() const { return _visualCenter.Get(); }
    bool CanMergeWith(const TowerController& other) const { return _instance && other._instance && _instance->CanMergeWith(*other._instance); }

    // Its looks.
    void ChangeScale(float scale, float duration = 0);
    // Hardly seen, so that what lies behind it is.
    void SetReplacePreviewActive(bool active);
    void PlayMergeAppearAnimation(Engine::Action<> completed = {}) { PlayMergeAnimation(_mergeAppearAnimation, std::move(completed)); }
    void PlayMergeDisappearAnimation(Engine::Action<> completed = {}) { PlayMergeAnimation(_mergeDisappearAnimation, std::move(completed)); }
    void SetMergePossibleEffectActive(bool active) const;

    Orvo::Modifiers::ModifierList GetCurrentModifiers() override;
    Engine::Signal<Orvo::Modifiers::IModifierProvider&>& ModifiersUpdatedSignal() override { return _modifiersUpdated; }

protected:
    void OnDestroy() override;

private:
    void PlayMergeAnimation(Orvo::Tweening::TweenAnimationField& animation, Engine::Action<> completed);
    void TellBonuses() { _modifiersUpdated.Dispatch(*this); }

    Engine::Ref<ITowerAttachment> _attachment;
    Engine::Ref<TowerMaterialController> _materialController;
    Engine::Ref<AAnimator> _animationController;
    Engine::Ref<Engine::Transform> _visualCenter;
    float _highlightAlpha = 0.2f;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _mergePossibleEffectToggle;
    Orvo::Tweening::TweenAnimationField _highlightAnimationOn, _highlightAnimationOff;
    Orvo::Tweening::TweenAnimationField _mergeDisappearAnimation, _mergeAppearAnimation;
    std::shared_ptr<TowerInstance> _instance;
    Engine::Ref<ISlot> _currentSlot;
    std::uint32_t _targetMask = 0;
    std::vector<std::shared_ptr<IModBehaviourInstance>> _activeModBehaviours;
    Engine::Signal<Orvo::Modifiers::IModifierProvider&> _modifiersUpdated;
};

}  // namespace Entities::Level

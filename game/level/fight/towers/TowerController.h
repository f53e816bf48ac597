#pragma once

#include "framework/core/presentation/tweens/ATweenAnimationPlayer.h"
#include "framework/saving/containers/PersistentSaveTree.h"
#include "framework/stats/modifiers/IModifierProvider.h"
#include "game/level/fight/Fwd.h"
#include "game/level/fight/towers/ISlot.h"
#include "game/level/fight/towers/ITowerAttachment.h"

namespace Entities::Level {

// A tower in a run. It is saved with the run. Its TowerController is replaced whenever the tier changes.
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

    // The number of skills of the run that upgrade this kind of tower.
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

// A tower on the field, with its model, its attachment, and its bonuses and special rules.
class TowerController : public Engine::Component, public Orvo::Modifiers::IModifierProvider {
public:
    static void Describe(Engine::TypeBuilder<TowerController>& type);

    // owner is the unit for which the tower fights.
    void Initialize(std::shared_ptr<TowerInstance> instance, IUnit* owner = nullptr);
    void UpdateSlot(ISlot& slot);
    void EnableBehaviour();
    void DisableBehaviour();

    const std::shared_ptr<TowerInstance>& Instance() const { return _instance; }
    ATowerDefinition* Definition() const { return _instance ? _instance->Definition() : nullptr; }
    std::string KindID() const;  // returns the ID of the tower's definition, or an empty string if there is none
    DamageTypeDefinition* DamageType() const;
    AAttachmentController* Attachment() const { return _attachment ? &_attachment->Controller() : nullptr; }
    ISlot* CurrentSlot() const { return _currentSlot.Get(); }
    std::uint32_t TargetMask() const { return _targetMask; }
    Engine::Transform* VisualCenter() const { return _visualCenter.Get(); }
    bool CanMergeWith(const TowerController& other) const { return _instance && other._instance && _instance->CanMergeWith(*other._instance); }

    // Appearance
    void ChangeScale(float scale, float duration = 0);
    // Makes the tower almost transparent while it is pressed.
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
    void NotifyBonusesChanged() { _modifiersUpdated.Dispatch(*this); }

    Engine::Ref<ITowerAttachment> _attachment;  // the weapon, or an attachment that heals, shields or earns coins
    Engine::Ref<TowerMaterialController> _materialController;
    Engine::Ref<AAnimator> _animationController;
    Engine::Ref<Engine::Transform> _visualCenter;  // center of the model, see ISlot::UseVisualCenter
    float _highlightAlpha = 0.2f;                  // opacity while the tower is pressed
    // Turned off when the tower is initialised.
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _modelVisibleToggle;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _mergePossibleEffectToggle;
    Orvo::Tweening::TweenAnimationField _highlightAnimationOn, _highlightAnimationOff;
    Orvo::Tweening::TweenAnimationField _mergeDisappearAnimation, _mergeAppearAnimation;
    std::shared_ptr<TowerInstance> _instance;
    Engine::Ref<ISlot> _currentSlot;
    std::uint32_t _targetMask = 0;
    Engine::Signal<Orvo::Modifiers::IModifierProvider&> _modifiersUpdated;
};

}  // namespace Entities::Level

/*
 * Keeps the state and the scene object of a tower apart: a TowerInstance holds what is saved with
 * the run, and a TowerController shows it on the field and drives its attachment. Initialize joins
 * the two and registers the tower with the services for modifiers and special rules, and OnDestroy
 * takes it out again. Initialize must run before UpdateSlot, which writes the tower's cell into
 * the instance. A change of tier travels as a signal from the instance to the controller, which
 * announces it through ModifiersUpdatedSignal. TowerMaterialController passes opacity and cooldown
 * on to the shaders of the model.
 */
#include "game/level/fight/towers/TowerController.h"

#include "engine/draw/SpriteRenderer.h"
#include "engine/tween/Animate.h"
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/core/presentation/visuals/VisualIDs.h"
#include "framework/stats/modifiers/ModifierManager.h"
#include "game/level/fight/run/IModBehaviour.h"
#include "game/level/fight/towers/ATowerDefinition.h"
#include "game/level/fight/towers/PreviewSlot.h"
#include "game/level/fight/towers/TowerMaterialController.h"
#include "game/level/fight/units/AAnimator.h"

namespace Entities::Level {

using Orvo::Core::AGame;
using Orvo::Modifiers::ModifierManager;
using Orvo::Saving::DirtyFlag;

TowerInstance::TowerInstance(ATowerDefinition* definition, int tier) : _definition(definition), _tier(tier) {}

// Stores the tier before the signal, so that listeners such as
// TowerController::NotifyBonusesChanged already read the new one. The value isn't checked against
// the maximum here; IncrementTier does that.
void TowerInstance::SetTier(int tier) {
    _tier = tier;
    SetDirty(DirtyFlag::OnEndOfFrame);
    _tierChanged.Dispatch();
}

void TowerInstance::IncrementTier() {
    if (!IsMaxTier()) SetTier(_tier + 1);
}

// A tower without a definition counts as complete, so that IncrementTier and CanMergeWith refuse
// it without a check of their own. With a MaxTier of 3, a tower of tier 2 can rise once, and at
// tier 3 this returns true.
bool TowerInstance::IsMaxTier() const { return !_definition || _tier >= _definition->MaxTier(); }

TowerController* TowerInstance::GetPrefab() const { return _definition ? _definition->GetPrefab(_tier, _prefabVisualID.Get()) : nullptr; }

// Checks the maximum of this tower only, because both have the same definition and tier at that
// point. An instance also matches itself, so callers must leave out the tower they start from, as
// TowerMerger::TryMerge does.
bool TowerInstance::CanMergeWith(const TowerInstance& other) const {
    return _definition == other._definition && _tier == other._tier && !IsMaxTier();
}

void TowerInstance::SetSlotCoords(Coords coords) {
    _slotCoords = coords;
    SetDirty(DirtyFlag::OnEndOfFrame);
}

void TowerInstance::SetPrefabVisualID(Orvo::VisualPresets::PrefabVisualID* id) {
    _prefabVisualID = id;
    SetDirty(DirtyFlag::OnEndOfFrame);
}

// Doesn't mark the instance as dirty, because the count isn't among the saved values in Describe.
void TowerInstance::SetNumActiveSkillUpgrades(int count) {
    _numActiveSkillUpgrades = count;
    _numActiveSkillUpgradesChanged.Dispatch();
}

void TowerInstance::Describe(Engine::TypeBuilder<TowerInstance>& type) {
    using Self = TowerInstance;
    type.Saved("def", &Self::_definition);
    type.Saved<&Self::_tier>();
    type.Saved("slot", &Self::_slotCoords);
    type.Saved("prefabVisID", &Self::_prefabVisualID);
    type.Saved<&Self::IsCardStoredUntilNextRound>();
}

std::string TowerController::KindID() const { return Definition() ? Definition()->UniqueID() : ""; }
DamageTypeDefinition* TowerController::DamageType() const { return Definition() ? Definition()->DamageType() : nullptr; }

// The instance must exist and have a definition, since both are used here without a check.
// _instance is set first, because Definition() reads it.
void TowerController::Initialize(std::shared_ptr<TowerInstance> instance, IUnit* owner) {
    _instance = std::move(instance);
    ATowerDefinition* definition = Definition();
    _targetMask = definition->TargetMask();
    AttachmentConfig* config = definition->TryGetAttachmentConfig(_instance->Tier());
    // Without data for the tier, the attachment isn't initialized, but it is still registered as a
    // receiver below.
    if (_attachment && definition->TryGetTierData(_instance->Tier())) {
        _attachment->Initialize(config, owner, this);
        _attachment->Preload();
    }
    if (auto* modifiers = AGame::Service<ModifierManager>()) {
        if (_attachment) modifiers->AddReceiver(*_attachment);
        modifiers->AddProvider(this);
    }
    if (auto* behaviours = AGame::Service<ModBehaviourManager>()) {
        for (const auto& behaviour : definition->GetModBehaviours()) behaviours->Add(behaviour, *this);
    }
    // The bonuses are announced anew in two cases: this tower changes its tier, or another tower
    // of the same definition is destroyed and dispatches SharedBonusesLost.
    _instance->SignalTierChanged().AddListener({this, &TowerController::NotifyBonusesChanged});
    definition->SharedBonusesLost().AddListener({this, &TowerController::NotifyBonusesChanged});
    if (_modelVisibleToggle) _modelVisibleToggle->SetState(false, true);
}

void TowerController::OnDestroy() {
    // A controller without an instance was never initialized, so there is nothing to unregister.
    if (!_instance) return;
    if (_attachment) _attachment->Terminate();
    if (auto* modifiers = AGame::Service<ModifierManager>()) {
        if (_attachment) modifiers->RemoveReceiver(*_attachment);
        modifiers->RemoveProvider(this);
    }
    if (ATowerDefinition* definition = Definition()) {
        // Removes the listener first, because the signal would make this tower grant its bonuses again.
        definition->SharedBonusesLost().RemoveListener({this, &TowerController::NotifyBonusesChanged});
        // Tells the remaining towers of this definition to announce their bonuses, now that this
        // one no longer provides them.
        definition->SharedBonusesLost().Dispatch();
        if (auto* behaviours = AGame::Service<ModBehaviourManager>()) behaviours->Remove(*definition, *this);
    }
}

// Sets the parent first, because the position, rotation and scale that follow are relative to it.
// The instance keeps its old coordinates while the tower is in the preview slot, and
// TowerMerger::FinishMerge relies on them to find the cell.
void TowerController::UpdateSlot(ISlot& slot) {
    _currentSlot = &slot;
    if (slot.Coords() != PreviewSlot::Nowhere) _instance->SetSlotCoords(slot.Coords());  // a tower that moves to merge still belongs to its cell
    GetObject().SetParent(&slot.ContentParent().GetObject());
    bool byCentre = slot.UseVisualCenter() && _visualCenter;
    // Moves the tower by the opposite of its centre's offset, so that the centre lies on the
    // slot's origin. With a centre at (0, 0.5, 0), the tower is placed at (0, -0.5, 0).
    GetTransform().SetLocalPosition(byCentre ? -_visualCenter->LocalPosition() : Engine::Vector3(0, 0, 0));
    GetTransform().SetLocalRotation({1, 0, 0, 0});
    GetTransform().SetLocalScale({1, 1, 1});
    if (_attachment) _attachment->OnParentSlotChanged();
}

void TowerController::EnableBehaviour() {
    if (_attachment) _attachment->EnableBehaviour();
}
void TowerController::DisableBehaviour() {
    if (_attachment) _attachment->DisableBehaviour();
}

void TowerController::ChangeScale(float scale, float duration) {
    // Stops a running change of scale first, which would otherwise overwrite the new value in the
    // next frames.
    Engine::Tweens::KillTarget(&GetTransform());
    if (duration <= 0) GetTransform().SetLocalScale(Engine::Vector3(scale));
    else Engine::Scale(GetTransform(), Engine::Vector3(scale), duration).SetEase(Engine::Ease::OutQuad);
}

void TowerController::SetReplacePreviewActive(bool active) {
    (active ? _highlightAnimationOn : _highlightAnimationOff).Play();
    if (_materialController) _materialController->SetAlpha(active ? _highlightAlpha : 1);
}

void TowerController::PlayMergeAnimation(Orvo::Tweening::TweenAnimationField& animation, Engine::Action<> completed) {
    Engine::Sequence& playing = animation.Play();
    if (completed) playing.OnComplete(std::move(completed));
}

void TowerController::SetMergePossibleEffectActive(bool active) const {
    if (_mergePossibleEffectToggle) _mergePossibleEffectToggle->SetState(active);
}

// Returns the bonuses for the current loadout level of the definition, or an empty list if the
// tower has no instance or definition yet.
Orvo::Modifiers::ModifierList TowerController::GetCurrentModifiers() {
    return Definition() ? Definition()->GetLoadoutLevelModifiers(Definition()->CurrentLoadoutLevel(), this) : Orvo::Modifiers::ModifierList();
}

void TowerController::Describe(Engine::TypeBuilder<TowerController>& type) {
    using Self = TowerController;
    type.Fields<&Self::_attachment, &Self::_materialController, &Self::_animationController, &Self::_visualCenter>();
    // The limits fit an opacity: SetReplacePreviewActive passes this value to SetAlpha, and goes
    // back to 1 when the tower is released.
    type.Field<&Self::_highlightAlpha>().Between(0, 1);
    type.Fields<&Self::_modelVisibleToggle, &Self::_mergePossibleEffectToggle, &Self::_highlightAnimationOn, &Self::_highlightAnimationOff,
                &Self::_mergeDisappearAnimation, &Self::_mergeAppearAnimation>();
}

// Collects the renderers once, so children that are added later don't follow the opacity or the
// cooldown.
void TowerMaterialController::OnCreate() {
    GetObject().ForEachInChildren<Engine::Renderer>(false, [this](Engine::Renderer& renderer) {
        // Renderers without a material use a default shader, which has "_Alpha", too.
        if (!renderer.GetMaterial() || renderer.GetMaterial()->Has("_Alpha")) _renderers.emplace_back(&renderer);
    });
}

void TowerMaterialController::Set(const char* property, float value) {
    for (const auto& renderer : _renderers) {
        // A renderer may have been destroyed since OnCreate, and its reference is then empty.
        if (renderer) renderer->OwnValues.SetFloat(property, value);
    }
}

// Each step stores the value in _alpha, so a new change starts from the opacity that is visible
// now. If a tower is released when it has faded from 1 to 0.6, it returns from 0.6 to 1 without a
// jump. SetTarget(this) is what lets KillTarget(this) find the earlier change.
void TowerMaterialController::SetAlpha(float alpha) {
    Engine::Tweens::KillTarget(this);
    Engine::Animate(_alpha, alpha, _tweenDuration, [this](float value) { Set("_Alpha", _alpha = value); }).SetEase(_tweenEase).SetTarget(this);
}

// Does nothing unless the data turns _ignoreCooldown off, as it is true by default. Values outside
// the range are limited, so 1.3 becomes 1.
void TowerMaterialController::SetCooldown(float cooldown) {
    if (!_ignoreCooldown) Set("_Cooldown", std::clamp(cooldown, 0.0f, 1.0f));
}

void TowerMaterialController::Describe(Engine::TypeBuilder<TowerMaterialController>& type) {
    type.Fields<&TowerMaterialController::_tweenDuration, &TowerMaterialController::_tweenEase, &TowerMaterialController::_ignoreCooldown>();
}

}  // namespace Entities::Level

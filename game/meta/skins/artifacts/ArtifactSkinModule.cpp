/*
 * Lets the player wear several artifacts at once, in numbered slots that are saved separately for
 * each equipment set. An ArtifactDefinition passes its questions and Equip on to the module, which
 * checks the rules in CanEquipInSlot and writes through ArtifactModuleSaveData. After a change,
 * OnSlotsChanged announces it and, while a level is loaded, rebuilds the behaviours of the
 * equipped artifacts. The module works on the active set, which is available only after Load;
 * before that, nothing counts as equipped. Slots count from 0, and -1 stands for no slot.
 */
#include "game/meta/skins/artifacts/ArtifactSkinModule.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/economy/rewards/RarityDefinition.h"
#include "framework/ui/widgets/notifications/NotificationHolders.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/meta/equipment/EquipmentSetsManager.h"

namespace Entities::Skins {

using Equipment::EquipmentSetsManager;
using Level::ModBehaviourManager;
using Orvo::Core::AGame;

bool ArtifactDefinition::IsEquipped() const {
    // The cast gives null if the owner is another type of module, and the artifact then counts as
    // not equipped.
    auto* module = Engine::As<ArtifactSkinModule>(OwnerModule());
    return module && module->IsEquipped(*this);
}
bool ArtifactDefinition::CanEquip() const {
    auto* module = Engine::As<ArtifactSkinModule>(OwnerModule());
    return module && module->CanEquip(*this);
}
void ArtifactDefinition::Equip() {
    if (auto* module = Engine::As<ArtifactSkinModule>(OwnerModule())) module->TryEquip(*this);
}

const ArtifactModuleSaveData::Slots& ArtifactModuleSaveData::SlotsOf(const EquipmentSetDefinition& set) const {
    // The method returns a reference, so the empty result has to outlive the call. A lookup with
    // find also doesn't add an entry for a set that has none.
    static const Slots empty;
    auto found = _equippedBySet.find(set.SaveID());
    return found == _equippedBySet.end() ? empty : found->second;
}

// Empty slots are left out, so an index in the result isn't a slot number: with slots 0 and 2
// filled, the result has 2 elements.
std::vector<ArtifactDefinition*> ArtifactModuleSaveData::GetEquipped(const EquipmentSetDefinition& set) const {
    std::vector<ArtifactDefinition*> equipped;
    for (const auto& [slot, skin] : SlotsOf(set)) {
        if (auto* artifact = Engine::As<ArtifactDefinition>(skin.Get())) equipped.push_back(artifact);
    }
    return equipped;
}

ArtifactDefinition* ArtifactModuleSaveData::GetEquipped(const EquipmentSetDefinition& set, int slot) const {
    const Slots& slots = SlotsOf(set);
    auto found = slots.find(slot);
    return found == slots.end() ? nullptr : Engine::As<ArtifactDefinition>(found->second.Get());
}

int ArtifactModuleSaveData::GetSlotOf(const EquipmentSetDefinition& set, const ArtifactDefinition& artifact) const {
    for (const auto& [slot, skin] : SlotsOf(set)) {
        if (skin == &artifact) return slot;
    }
    return -1;
}

// Checks neither rarity nor whether the slot is taken, and would overwrite its content. Callers
// have to check that first, as TryEquipToSlot does.
void ArtifactModuleSaveData::SetEquipped(const EquipmentSetDefinition& set, int slot, ArtifactDefinition* artifact) {
    if (slot < 0) return;
    Slots& slots = _equippedBySet[set.SaveID()];
    if (artifact) slots[slot] = artifact;
    else slots.erase(slot);
    SetDirty(Orvo::Saving::DirtyFlag::OnEndOfFrame);
}

// Cuts the slots of all sets, not only of the active one. With count 3, slots 0 to 2 stay and 3
// and above are removed. Marks the data as changed only if something was removed.
void ArtifactModuleSaveData::LimitSlots(int count) {
    for (auto& [set, slots] : _equippedBySet) {
        if (std::erase_if(slots, [count](const auto& entry) { return entry.first >= count; }) > 0) SetDirty(Orvo::Saving::DirtyFlag::OnEndOfFrame);
    }
}

// Tests the saved data as well as the manager. Callers that get a set may therefore use
// TypedData() without testing it.
const EquipmentSetDefinition* ArtifactSkinModule::ActiveSet() const {
    return _equipmentSets && TypedData() ? &_equipmentSets->ActiveEquipmentSet() : nullptr;
}

std::vector<ArtifactDefinition*> ArtifactSkinModule::EquippedArtifacts() const {
    auto* set = ActiveSet();
    return set ? TypedData()->GetEquipped(*set) : std::vector<ArtifactDefinition*>();
}
ArtifactDefinition* ArtifactSkinModule::GetEquippedInSlot(int slot) const {
    auto* set = ActiveSet();
    return set ? TypedData()->GetEquipped(*set, slot) : nullptr;
}
bool ArtifactSkinModule::IsEquipped(const ArtifactDefinition& artifact) const {
    auto* set = ActiveSet();
    return set && TypedData()->GetSlotOf(*set, artifact) >= 0;
}

// An artifact can be in only one slot of a set, and a filled slot must be emptied before it takes
// another one. A slot without a definition accepts every rarity.
bool ArtifactSkinModule::CanEquipInSlot(const ArtifactDefinition& artifact, int slot) const {
    if (!artifact.IsUnlocked() || !ActiveSet() || slot < 0 || slot >= SlotCount()) return false;
    return !IsEquipped(artifact) && !GetEquippedInSlot(slot) && (!GetSlot(slot) || GetSlot(slot)->AllowsRarity(artifact.Rarity()));
}

bool ArtifactSkinModule::TryEquipToSlot(ArtifactDefinition& artifact, int slot) {
    if (!CanEquipInSlot(artifact, slot)) return false;
    TypedData()->SetEquipped(*ActiveSet(), slot, &artifact);
    artifact.SetNew(false);
    OnSlotsChanged();
    return true;
}

bool ArtifactSkinModule::CanEquip(const ArtifactDefinition& artifact) const {
    for (int slot = 0; slot < SlotCount(); ++slot) {
        if (CanEquipInSlot(artifact, slot)) return true;
    }
    return false;
}

// Takes the first slot that fits. If slot 0 is filled and slot 1 doesn't allow the rarity, the
// artifact goes to slot 2, provided that it is free and allows it.
bool ArtifactSkinModule::TryEquip(ArtifactDefinition& artifact) {
    for (int slot = 0; slot < SlotCount(); ++slot) {
        if (TryEquipToSlot(artifact, slot)) return true;
    }
    return false;
}

bool ArtifactSkinModule::CanEquipIntoSlot(int slot) const {
    return std::ranges::any_of(AvailableTypedSkins(), [&](const auto* artifact) { return CanEquipInSlot(*artifact, slot); });
}
bool ArtifactSkinModule::HasEquippableSlot() const {
    for (int slot = 0; slot < SlotCount(); ++slot) {
        if (CanEquipIntoSlot(slot)) return true;
    }
    return false;
}

void ArtifactSkinModule::UnequipFromSlot(int slot) {
    // Also handles the -1 that Unequip passes on for an artifact that isn't equipped: SetEquipped
    // stores no negative slots, so nothing is found and no change is announced.
    if (!GetEquippedInSlot(slot)) return;
    TypedData()->SetEquipped(*ActiveSet(), slot, nullptr);
    OnSlotsChanged();
}
void ArtifactSkinModule::Unequip(const ArtifactDefinition& artifact) {
    if (auto* set = ActiveSet()) UnequipFromSlot(TypedData()->GetSlotOf(*set, artifact));
}

// Doesn't test whether the slot is free, unlike CanEquipInSlot, so it also gives candidates for a
// filled slot. If slot is null, the rarity doesn't matter.
std::vector<ArtifactDefinition*> ArtifactSkinModule::GetCandidatesForSlot(const ArtifactSlotDefinition* slot) const {
    auto artifacts = AvailableTypedSkins();
    std::erase_if(artifacts, [&](const auto* artifact) {
        return !artifact->IsUnlocked() || IsEquipped(*artifact) || (slot && !slot->AllowsRarity(artifact->Rarity()));
    });
    return artifacts;
}

void ArtifactSkinModule::RefreshNotifications() {
    AGachaSkinModule::RefreshNotifications();
    if (_equipAvailableNotificationHolder) _equipAvailableNotificationHolder->SetOwnNotificationEnabled(HasEquippableSlot());
}

Orvo::Modifiers::ModifierList ArtifactSkinModule::GetCurrentModifiers() {
    Orvo::Modifiers::ModifierList modifiers;
    auto add = [&](Orvo::Modifiers::ModifierList added) { std::ranges::move(added, std::back_inserter(modifiers)); };
    // An equipped artifact that is unlocked adds both kinds of modifiers: those for being equipped
    // here, and those of the collection in the next loop, which don't depend on slots.
    for (auto* artifact : EquippedArtifacts()) add(artifact->GetEquippedModifiers(*this));
    for (auto* artifact : AvailableTypedSkins()) {
        if (artifact->IsUnlocked()) add(artifact->GetCollectionModifiers(*this));
    }
    return modifiers;
}

// Also runs when the active equipment set changes, so the behaviours follow the artifacts of the
// new set. Outside a level only the change is announced.
void ArtifactSkinModule::OnSlotsChanged() {
    OnSkinsChanged();
    if (_isLevelLoaded) ApplyModBehaviours();
}

void ArtifactSkinModule::ApplyModBehaviours() {
    ClearModBehaviours();
    // Must come after ClearModBehaviours, which sets the flag to false. Otherwise later changes of
    // slots during the level would not update the behaviours.
    _isLevelLoaded = true;
    auto* rules = AGame::Service<ModBehaviourManager>();
    if (!rules) return;
    for (auto* artifact : EquippedArtifacts()) {
        if (!artifact->BehaviourTemplate()) continue;
        // Remembers only the artifacts whose behaviour was accepted, so that ClearModBehaviours
        // removes just those.
        if (rules->Add(artifact->BehaviourTemplate()->GenerateInstance(*artifact), *this)) _activeBehaviours.push_back(artifact);
    }
}

void ArtifactSkinModule::ClearModBehaviours() {
    _isLevelLoaded = false;
    auto* rules = AGame::Service<ModBehaviourManager>();
    // Goes through the remembered list and not the equipped artifacts, because the slots or the
    // active set have often changed by now. The list is emptied first, so a nested call would find
    // nothing to remove twice.
    for (const auto& artifact : std::exchange(_activeBehaviours, {})) {
        if (rules && artifact) rules->Remove(*artifact, *this);
    }
}

// Load asks for this manager, so it is named as a dependency.
void ArtifactSkinModule::PopulateDependencies(Orvo::Loader::ServiceTypes& dependencies) const { dependencies.insert(typeid(EquipmentSetsManager)); }

void ArtifactSkinModule::Load(SkinSystemSaveData& data) {
    AGachaSkinModule::Load(data);
    // Removes surplus slots before OnSlotsChanged below, so that they don't take part in the first
    // update.
    if (_artifactConfig && TypedData()) TypedData()->LimitSlots(SlotCount());
    _equipmentSets = AGame::Service<EquipmentSetsManager>();
    if (_equipmentSets) _subscriptions.Listen(_equipmentSets->ActiveEquipmentSetChangedSignal, {this, &ArtifactSkinModule::OnSlotsChanged});
    _subscriptions.Listen(Level::CurrentLevel::Loaded(), {this, &ArtifactSkinModule::ApplyModBehaviours});
    _subscriptions.Listen(Level::CurrentLevel::Unloaded(), {this, &ArtifactSkinModule::ClearModBehaviours});
    // Comes last because ActiveSet returns null until _equipmentSets is set.
    OnSlotsChanged();
}

void ArtifactSkinModule::PlayModeEnded() {
    ClearModBehaviours();
    // From here on ActiveSet returns null, and the module reports no equipped artifacts.
    _equipmentSets = nullptr;
    AGachaSkinModule::PlayModeEnded();
}

void ArtifactSlotDefinition::Describe(Engine::TypeBuilder<ArtifactSlotDefinition>& type) {
    type.Field("rarities", &ArtifactSlotDefinition::_allowedRarities);
    type.Field<&ArtifactSlotDefinition::_acceptedText>();
}
void ArtifactConfig::Describe(Engine::TypeBuilder<ArtifactConfig>& type) { type.Field<&ArtifactConfig::_slots>(); }
void VisualBonus::Describe(Engine::TypeBuilder<VisualBonus>& type) { type.OnlyField(&VisualBonus::Visual); }
void ArtifactDefinition::Describe(Engine::TypeBuilder<ArtifactDefinition>& type) {
    type.Base<AGachaSkinDefinition>();
    type.Field("behaviour", &ArtifactDefinition::_behaviourTemplate);
    type.Field<&ArtifactDefinition::_visualBonuses>();
}
void ArtifactModuleSaveData::Describe(Engine::TypeBuilder<ArtifactModuleSaveData>& type) {
    type.SaveName("ArtifactModuleSaveData").Base<AGachaSkinModuleSaveData>();
    type.Saved<&ArtifactModuleSaveData::_equippedBySet>();
}
void ArtifactSkinModule::Describe(Engine::TypeBuilder<ArtifactSkinModule>& type) {
    type.Base<AGachaSkinModule>();
    type.Field("config", &ArtifactSkinModule::_artifactConfig).Needed();
    type.Field("equipNotification", &ArtifactSkinModule::_equipAvailableNotificationHolder);
}

}  // namespace Entities::Skins

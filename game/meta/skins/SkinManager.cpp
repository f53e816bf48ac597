/*
 * Connects skins with their saved state and carries out unlocking and equipping. SkinManager loads
 * the modules; each module fetches its save data, gives its skins their own records and then falls
 * back to the default skin if needed. Until then, a skin has no record and a module ignores
 * requests to equip. Such a request goes from the skin to its module, which checks it, writes it
 * to the save data and only then sends its signal. When the save is replaced, the whole loading
 * runs again and the skins are bound to new records.
 */
#include "game/meta/skins/SkinManager.h"

#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"
#include "framework/ui/widgets/notifications/NotificationHolders.h"

namespace Entities::Skins {

using Orvo::Saving::DirtyFlag;

// Accepts null, which clears the choice. For a skin, it also updates the record and removes the
// "new" mark. The mark is removed through the skin, so that OnSkinChanged is sent if it was set.
void ABaseSkinModuleSaveData::SetEquippedSkin(ABaseSkinDefinition* skin) {
    if (_equippedSkin == skin) return;
    _equippedSkin = skin;
    SetDirty(DirtyFlag::OnEndOfFrame);
    if (!skin) return;
    GetOrCreateSkinData(*skin).SetSelected();
    skin->SetNew(false);
}

void SkinSystemSaveData::RemoveModuleData(const std::string& moduleID) {
    auto found = _modulesData.find(moduleID);
    if (found == _modulesData.end()) return;
    // The node is unregistered while the entry still exists, because erase() invalidates the
    // iterator and ends the map's hold on the data.
    UnregisterNode(found->second.get());
    _modulesData.erase(found);
    SetDirty(DirtyFlag::OnEndOfFrame);
}

void ABaseSkinDefinition::Initialize(ASkinModuleDefinition& module, SkinSaveData& skinSaveData) {
    _ownerModule = &module;
    _skinSaveData = &skinSaveData;
}

void ABaseSkinDefinition::SetUnlocked(bool isUnlocked) {
    // Must be read before the write below, which changes what IsUnlocked() returns. OnSkinChanged
    // is sent on each call, even if the state stays the same.
    bool wasUnlocked = IsUnlocked();
    if (_skinSaveData) _skinSaveData->SetUnlocked(isUnlocked);
    if (isUnlocked && !wasUnlocked) HandleUnlocked();
    OnSkinChanged.Dispatch();
}

void ABaseSkinDefinition::SetNew(bool isNew) {
    // Unlike SetUnlocked(), this sends no signal if the value stays the same or the skin has no
    // record yet.
    if (!_skinSaveData || IsNew() == isNew) return;
    _skinSaveData->SetNew(isNew);
    OnSkinChanged.Dispatch();
}

bool ABaseSkinDefinition::IsEquipped() const { return _ownerModule && _ownerModule->EquippedSkin() == this; }
void ABaseSkinDefinition::Equip() {
    if (_ownerModule && !IsEquipped()) _ownerModule->SetEquippedSkin(this);
}

void ASkinModuleDefinition::Load(SkinSystemSaveData& data) {
    _subscriptions.End();
    _data = &GetOrCreateData(data);
    // The skins get their records before the default skin is handled, because unlocking and
    // equipping it write to its record.
    for (const auto& skin : _availableSkins) {
        if (skin) skin->Initialize(*this, _data->GetOrCreateSkinData(*skin));
    }
    if (!_defaultSkin || !AutoEquipDefaultSkin()) return;
    if (!_defaultSkin->IsUnlocked()) _defaultSkin->SetUnlocked(true);
    // Keeps a valid choice. Null or a skin that isn't in this module is replaced by the default
    // one. Writing to _data directly skips OnEquippedSkinChanged() and SkinChangedSignal while
    // loading.
    if (!IsValidSkin(_data->EquippedSkin())) _data->SetEquippedSkin(_defaultSkin.Get());
}

// Uses the virtual IsValidSkin(), so a module derived from ASkinModule also rejects listed skins
// of the wrong class.
bool ASkinModuleDefinition::IsKnown(const ABaseSkinDefinition* skin) const {
    if (!skin) Debug::LogError("Cannot set null skin", this);
    else if (!IsValidSkin(skin)) Debug::LogError("Skin " + skin->UniqueID() + " is not valid for this module", this);
    return IsValidSkin(skin);
}

bool ASkinModuleDefinition::CanEquip(const ABaseSkinDefinition* skin) const {
    if (!IsKnown(skin)) return false;
    if (!skin->IsUnlocked()) Debug::LogWarning("Skin " + skin->UniqueID() + " is not unlocked, cannot set as selected", this);
    return skin->IsUnlocked();
}

void ASkinModuleDefinition::SetEquippedSkin(ABaseSkinDefinition* skin) {
    // A skin that is already equipped returns before CanEquip(), so nothing is logged or sent.
    // Null goes on to CanEquip(), which logs an error and rejects it.
    if ((skin && skin == EquippedSkin()) || !CanEquip(skin) || !_data) return;
    _data->SetEquippedSkin(skin);
    // The new skin is already stored here, so the hook and then the listeners can read it from the
    // save data.
    OnEquippedSkinChanged();
    SkinChangedSignal.Dispatch();
}

void ASkinModuleDefinition::UnlockSkin(ABaseSkinDefinition* skin) {
    if (!IsKnown(skin)) return;
    skin->SetUnlocked(true);
    SkinChangedSignal.Dispatch();
}

void ASkinModuleDefinition::SetNotificationActive(bool isActive) {
    if (_notificationHolder) _notificationHolder->SetOwnNotificationEnabled(isActive);
    // The new value is stored before the signal is sent, so listeners that call
    // IsNotificationActive() get the new state. Setting the same value again sends nothing.
    if (std::exchange(_notificationActive, isActive) != isActive) OnNotificationChanged.Dispatch();
}

void SkinManager::PopulateDependencies(Orvo::Loader::ServiceTypes& dependencies) const {
    ALoadableServiceManager::PopulateDependencies(dependencies);
    for (const auto& module : _skinModules) {
        if (module) module->PopulateDependencies(dependencies);
    }
}

Engine::Task<> SkinManager::LoadRoutine(Orvo::Loader::ProgressCallback) {
    LoadModules();
    // A replaced save brings other records, so all modules must be bound again. LoadModules()
    // therefore reads the variable anew on each call.
    _skinDataVariable->Replaced.AddListener({this, &SkinManager::LoadModules});
    co_return;
}

void SkinManager::LoadModules() {
    SkinSystemSaveData& data = *_skinDataVariable->GetValue();
    for (const auto& module : _skinModules) {
        if (module) module->Load(data);
    }
    // A second pass, so that a module can use the data of any other module in
    // OnAllModulesLoaded(), whatever their order in the list.
    for (const auto& module : _skinModules) {
        if (module) module->OnAllModulesLoaded();
    }
}

// Compares buildings by address. If several modules belong to the same building, the first in the
// list wins.
ASkinModuleDefinition* SkinManager::TryGetModuleWithBuilding(const Buildings::BuildingDefinition& building) const {
    for (const auto& module : _skinModules) {
        auto* associated = Engine::As<IBuildingAssociatedSkinModule>(module.Get());
        if (associated && associated->AssociatedBuilding() == &building) return module.Get();
    }
    return nullptr;
}

// The keys differ from the member names: "selected" is the flag of a single skin, while
// "selectedSkin" in the module data is the equipped skin.
void SkinSaveData::Describe(Engine::TypeBuilder<SkinSaveData>& type) {
    type.Saved("unlck", &SkinSaveData::_isUnlocked);
    type.Saved("new", &SkinSaveData::_isNew);
    type.Saved("selected", &SkinSaveData::_hasBeenSelected);
}
void ABaseSkinModuleSaveData::Describe(Engine::TypeBuilder<ABaseSkinModuleSaveData>& type) {
    type.Saved("selectedSkin", &ABaseSkinModuleSaveData::_equippedSkin).SkipNone();
}
void SkinSystemSaveData::Describe(Engine::TypeBuilder<SkinSystemSaveData>& type) { type.Saved("moduleData", &SkinSystemSaveData::_modulesData); }
void ABaseSkinDefinition::Describe(Engine::TypeBuilder<ABaseSkinDefinition>& type) {
    type.Base<SavedDefinition>();
    type.Field<&ABaseSkinDefinition::_visuals>().FormerName("visual");
    type.Field<&ABaseSkinDefinition::_defaultOffer>();
}
void ASkinModuleDefinition::Describe(Engine::TypeBuilder<ASkinModuleDefinition>& type) {
    type.Base<SavedDefinition>();
    type.Fields<&ASkinModuleDefinition::_sinkAnalyticsID, &ASkinModuleDefinition::_defaultSkin>();
    type.Field("skins", &ASkinModuleDefinition::_availableSkins);
    type.Field<&ASkinModuleDefinition::_notificationHolder>();
}
void SkinManager::Describe(Engine::TypeBuilder<SkinManager>& type) {
    type.Base<ABaseServiceManager>();
    type.Field("modules", &SkinManager::_skinModules);
    type.Field("data", &SkinManager::_skinDataVariable).Needed();
}
static const Engine::Described<SkinDataVariable, InvalidatedSkinDefinition, SkinDefinitionTranslator, InvalidatedSkinModuleDefinition,
                               SkinModuleDefinitionTranslator>
    described;

}  // namespace Entities::Skins

#include "game/meta/profile/ProfileCosmetics.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/ui/widgets/notifications/NotificationHolders.h"
#include "game/level/towers/ILevelableProfileManager.h"

namespace Entities::Profile {

using Level::ILevelableProfileManager;
using Orvo::Core::AGame;
using Orvo::Saving::DirtyFlag;

void ProfileLevelRequirement::RegisterListeners() {
    _isListening = true;
    AGame::WhenService<ILevelableProfileManager>().Then({this, &ProfileLevelRequirement::Follow});
}
void ProfileLevelRequirement::UnregisterListeners() {
    _isListening = false;
    if (auto* profile = AGame::Service<ILevelableProfileManager>())
        profile->OnLevelChanged().RemoveListener({this, &ProfileLevelRequirement::OnLevelChanged});
}
void ProfileLevelRequirement::Follow(ILevelableProfileManager& profile) {
    if (!_isListening) return;
    profile.OnLevelChanged().AddListener({this, &ProfileLevelRequirement::OnLevelChanged});
    DispatchStateChanged();
}
std::optional<int> ProfileLevelRequirement::TryGetValue() const {
    auto* profile = AGame::Service<ILevelableProfileManager>();
    return profile ? std::optional(profile->Level()) : std::nullopt;
}

// What a save holds

ProfileCosmeticSaveData& CosmeticModuleSaveData::GetOrCreateCosmeticData(const AProfileCosmeticDefinition& cosmetic) {
    auto& data = _cosmeticData[cosmetic.SaveID()];
    if (data) return *data;
    data = std::make_shared<ProfileCosmeticSaveData>();
    RegisterNode(data.get());
    SetDirty(DirtyFlag::OnEndOfFrame);
    return *data;
}

void CosmeticModuleSaveData::SetEquippedCosmetic(AProfileCosmeticDefinition* cosmetic) {
    if (_selected == cosmetic) return;
    _selected = cosmetic;
    SetDirty(DirtyFlag::OnEndOfFrame);
}

CosmeticModuleSaveData& CosmeticSystemSaveData::GetOrCreateModuleData(const std::string& moduleID) {
    auto& data = _moduleData[moduleID];
    if (data) return *data;
    data = std::make_shared<CosmeticModuleSaveData>();
    RegisterNode(data.get());
    SetDirty(DirtyFlag::OnEndOfFrame);
    return *data;
}

// One cosmetic

void AProfileCosmeticDefinition::Initialize(AProfileCosmeticModuleDefinition& module, ProfileCosmeticSaveData& saveData) {
    StopWaiting();
    _ownerModule = &module;
    _saveData = &saveData;
    if (IsUnlocked()) return;
    if (_unlockedByDefault) return Unlock(false);
    if (!_autoUnlockRequirement) return;
    if (_autoUnlockRequirement->Evaluate()) return Unlock(true);
    _isWaiting = true;
    _autoUnlockRequirement->StateChangedSignal().AddListener({this, &AProfileCosmeticDefinition::OnRequirementChanged});
    _autoUnlockRequirement->RegisterListeners();
}

void AProfileCosmeticDefinition::OnRequirementChanged() {
    if (!_isWaiting || !_autoUnlockRequirement->Evaluate()) return;
    StopWaiting();
    Unlock(true);
}

void AProfileCosmeticDefinition::StopWaiting() {
    if (!std::exchange(_isWaiting, false)) return;
    _autoUnlockRequirement->StateChangedSignal().RemoveListener({this, &AProfileCosmeticDefinition::OnRequirementChanged});
    _autoUnlockRequirement->UnregisterListeners();
}

void AProfileCosmeticDefinition::PlayModeEnded() {
    StopWaiting();
    _saveData = nullptr;
    _ownerModule = nullptr;
}

void AProfileCosmeticDefinition::Unlock(bool isNew) {
    if (!_saveData || (IsUnlocked() && !isNew)) return;
    _saveData->IsUnlocked = true;
    _saveData->IsNew = isNew;
    _saveData->SetDirty(DirtyFlag::OnEndOfFrame);
    _ownerModule->RefreshNewCosmeticNotification();
}

void AProfileCosmeticDefinition::SetSeen() {
    if (!IsNew()) return;
    _saveData->IsNew = false;
    _saveData->SetDirty(DirtyFlag::OnEndOfFrame);
    _ownerModule->RefreshNewCosmeticNotification();
}

bool AProfileCosmeticDefinition::IsEquipped() const { return _ownerModule && _ownerModule->EquippedCosmetic() == this; }

// All of one kind

void AProfileCosmeticModuleDefinition::Load(CosmeticSystemSaveData& data) {
    _saveData = &data.GetOrCreateModuleData(UniqueID());
    for (const auto& cosmetic : _availableCosmetics) {
        if (cosmetic) cosmetic->Initialize(*this, _saveData->GetOrCreateCosmeticData(*cosmetic));
    }
    if (_defaultCosmetic) {
        _defaultCosmetic->Unlock(false);
        if (!IsValidCosmetic(EquippedCosmetic())) _saveData->SetEquippedCosmetic(_defaultCosmetic.Get());
    }
    RefreshNewCosmeticNotification();
}

bool AProfileCosmeticModuleDefinition::TryEquip(AProfileCosmeticDefinition* cosmetic) {
    if (!_saveData || !IsValidCosmetic(cosmetic) || !cosmetic->IsUnlocked()) return false;
    _saveData->SetEquippedCosmetic(cosmetic);
    CosmeticChangedSignal.Dispatch();
    return true;
}

void AProfileCosmeticModuleDefinition::RefreshNewCosmeticNotification() {
    auto count = std::ranges::count_if(_availableCosmetics, [](const auto& cosmetic) { return cosmetic && cosmetic->IsNew(); });
    if (_newCosmeticNotification) _newCosmeticNotification->SetOwnNotificationsCount(static_cast<int>(count));
    CosmeticChangedSignal.Dispatch();
}

// Descriptions

void ProfileLevelRequirement::Describe(Engine::TypeBuilder<ProfileLevelRequirement>& type) {
    type.SaveName("ProfileLvlReq").Base<Orvo::Unlockables::AIntRequirement>();
}
void ProfileCosmeticSaveData::Describe(Engine::TypeBuilder<ProfileCosmeticSaveData>& type) {
    type.Saved("un", &ProfileCosmeticSaveData::IsUnlocked);
    type.Saved("n", &ProfileCosmeticSaveData::IsNew);
}
void CosmeticModuleSaveData::Describe(Engine::TypeBuilder<CosmeticModuleSaveData>& type) {
    type.Saved("selected", &CosmeticModuleSaveData::_selected);
    type.Saved("cosmeticData", &CosmeticModuleSaveData::_cosmeticData);
}
void CosmeticSystemSaveData::Describe(Engine::TypeBuilder<CosmeticSystemSaveData>& type) {
    type.Saved("moduleData", &CosmeticSystemSaveData::_moduleData);
}
void AProfileCosmeticDefinition::Describe(Engine::TypeBuilder<AProfileCosmeticDefinition>& type) {
    type.Base<SavedDefinition>();
    type.Field("visuals", &AProfileCosmeticDefinition::_visuals);
    type.Field("unlockedByDefault", &AProfileCosmeticDefinition::_unlockedByDefault);
    type.Field("unlockRequirement", &AProfileCosmeticDefinition::_autoUnlockRequirement);
}
void AProfileCosmeticModuleDefinition::Describe(Engine::TypeBuilder<AProfileCosmeticModuleDefinition>& type) {
    type.Base<SavedDefinition>();
    type.Field("default", &AProfileCosmeticModuleDefinition::_defaultCosmetic);
    type.Field("cosmetics", &AProfileCosmeticModuleDefinition::_availableCosmetics);
    type.Field("newNotification", &AProfileCosmeticModuleDefinition::_newCosmeticNotification);
}
static const Engine::Described<ProfileLevelRequirement> requirement;
static const Engine::Described<CosmeticDataVariable> save;
static const Engine::Described<AvatarDefinition> avatar;
static const Engine::Described<FrameDefinition> frame;
static const Engine::Described<InvalidatedProfileCosmeticDefinition> unknown;
static const Engine::Described<ProfileCosmeticDefinitionTranslator> translator;
static const Engine::Described<AvatarCosmeticModule> avatars;
static const Engine::Described<FrameCosmeticModule> frames;

}  // namespace Entities::Profile

#pragma once

#include "framework/core/events/SafeSignal.h"
#include "framework/core/game/Subscriptions.h"
#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/core/presentation/visuals/VisualPresetBundle.h"
#include "framework/saving/DefinitionsTranslator.h"
#include "game/meta/Fwd.h"
#include "game/meta/skins/SkinSaveData.h"

// Skins that the player collects and equips: heroes, walls and relics. Each type has a module, which stores its skins and which of them are equipped.
namespace Entities::Skins {

class ASkinModuleDefinition;
using Orvo::VisualPresets::VisualPresetBundle;

class ABaseSkinDefinition : public Orvo::Saving::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<ABaseSkinDefinition>& type);
    virtual std::vector<const VisualPresetBundle*> GetVisuals() const { return {&_visuals}; }
    // Returns the shop offer that sells the skin, or null. The classes of offers aren't known in this folder, so callers must cast the result.
    SavedDefinition* DefaultOffer() const { return _defaultOffer.Get(); }
    ASkinModuleDefinition* OwnerModule() const { return _ownerModule.Get(); }
    // Returns the saved data of the skin. Returns null until the module is loaded. Until then, the skin counts as locked.
    SkinSaveData* SkinData() const { return _skinSaveData.Get(); }
    // Sent when the state of the skin changes.
    Orvo::Utils::SafeSignal<> OnSkinChanged;

    bool IsUnlocked() const { return _skinSaveData && _skinSaveData->IsUnlocked(); }
    void SetUnlocked(bool isUnlocked);
    bool IsNew() const { return _skinSaveData && _skinSaveData->IsNew(); }
    void SetNew(bool isNew);
    virtual bool IsEquipped() const;
    // Returns true if Equip() would equip the skin now.
    virtual bool CanEquip() const { return IsUnlocked() && !IsEquipped(); }
    // Equips the skin in its module, which replaces the previous one.
    virtual void Equip();

    // Connects the skin with its module and its saved data. Called each time the module is loaded.
    void Initialize(ASkinModuleDefinition& module, SkinSaveData& skinSaveData);

protected:
    void PlayModeEnded() override { _skinSaveData = nullptr; }
    // Called when the skin was locked and is now unlocked.
    virtual void HandleUnlocked() {}

private:
    VisualPresetBundle _visuals;
    Engine::Ref<SavedDefinition> _defaultOffer;
    Engine::Ref<SkinSaveData> _skinSaveData;
    Engine::Ref<ASkinModuleDefinition> _ownerModule;
};

class InvalidatedSkinDefinition : public ABaseSkinDefinition {};
// Lists all skins of all types.
class SkinDefinitionTranslator
    : public Orvo::Saving::DefinitionsTranslator<ABaseSkinDefinition, SkinDefinitionTranslator, InvalidatedSkinDefinition> {};

// A type of skins, such as heroes. Lists its skins and stores which one is equipped.
class ASkinModuleDefinition : public Orvo::Saving::SavedDefinition {
public:
    using Skins = std::vector<Engine::Ref<ABaseSkinDefinition>>;
    static void Describe(Engine::TypeBuilder<ASkinModuleDefinition>& type);
    // Returns the prefix for spendings in analytics: "skin" becomes "skin_unlock" and "skin_upgrade".
    const std::string& SinkAnalyticsID() const { return _sinkAnalyticsID; }

    // Returns the skins in the order in which they are displayed.
    const Skins& AvailableSkins() const { return _availableSkins; }
    ABaseSkinDefinition* DefaultSkin() const { return _defaultSkin.Get(); }
    virtual bool IsValidSkin(const ABaseSkinDefinition* skin) const { return skin && Engine::Holds(_availableSkins, skin); }
    // Sent when another skin is equipped or when a skin of this type changes.
    Orvo::Utils::SafeSignal<> SkinChangedSignal;

    virtual ABaseSkinDefinition* EquippedSkin() const { return _data ? _data->EquippedSkin() : nullptr; }
    // Equips the skin. If the player doesn't own it, logs a warning and does nothing.
    virtual void SetEquippedSkin(ABaseSkinDefinition* skin);
    void UnlockSkin(ABaseSkinDefinition* skin);
    bool ShouldDisplayEquipNotification(const ABaseSkinDefinition* skin) const { return skin && skin->IsUnlocked() && skin->IsNew(); }

    bool IsNotificationActive() const { return _notificationActive; }
    Orvo::Utils::SafeSignal<> OnNotificationChanged;

    // Called only by SkinManager, also after the save was replaced. Overrides must call the base implementation before they subscribe to anything
    // with _subscriptions, because it ends all subscriptions.
    virtual void Load(SkinSystemSaveData& data);
    virtual void OnAllModulesLoaded() {}
    virtual void PopulateDependencies(Orvo::Loader::ServiceTypes& dependencies) const {}

protected:
    void PlayModeEnded() override {
        _subscriptions.End();
        _data = nullptr;
    }
    ABaseSkinModuleSaveData* Data() const { return _data.Get(); }
    virtual ABaseSkinModuleSaveData& GetOrCreateData(SkinSystemSaveData& data) const = 0;
    // If true, the default skin is equipped until the player chooses another one.
    virtual bool AutoEquipDefaultSkin() const { return true; }
    virtual void OnEquippedSkinChanged() {}
    void SetNotificationActive(bool isActive);
    // Returns true if the skin can be equipped now. Otherwise logs the reason.
    bool CanEquip(const ABaseSkinDefinition* skin) const;

    Orvo::Core::Subscriptions _subscriptions;  // subscriptions that end when the module is loaded again or the game ends

private:
    bool IsKnown(const ABaseSkinDefinition* skin) const;

    std::string _sinkAnalyticsID;
    Engine::Ref<ABaseSkinDefinition> _defaultSkin;
    Skins _availableSkins;
    Engine::Ref<Orvo::NotificationIcons::GlobalNotificationHolder> _notificationHolder;
    bool _notificationActive = false;
    Engine::Ref<ABaseSkinModuleSaveData> _data;
};

// Binds a type to the classes of its skins and its save data: class WallSkinModule : public ASkinModule<WallSkinDefinition, WallSkinSaveData> {};
template <class TSkin, std::derived_from<ABaseSkinModuleSaveData> TData, std::derived_from<ASkinModuleDefinition> TBase = ASkinModuleDefinition>
class ASkinModule : public TBase {
public:
    static void Describe(auto& type) { type.template Base<TBase>(); }
    TSkin* SelectedTypedSkin() const { return Engine::As<TSkin>(this->EquippedSkin()); }
    std::vector<TSkin*> AvailableTypedSkins() const {
        std::vector<TSkin*> skins;
        for (const auto& skin : this->AvailableSkins()) {
            if (auto* typed = Engine::As<TSkin>(skin.Get())) skins.push_back(typed);
        }
        return skins;
    }
    bool IsValidSkin(const ABaseSkinDefinition* skin) const override { return Engine::Is<TSkin>(skin) && TBase::IsValidSkin(skin); }

protected:
    TData* TypedData() const { return static_cast<TData*>(this->Data()); }
    ABaseSkinModuleSaveData& GetOrCreateData(SkinSystemSaveData& data) const override { return data.GetOrCreateModuleData<TData>(this->UniqueID()); }
};

class InvalidatedSkinModuleDefinition : public ASkinModuleDefinition {
protected:
    ABaseSkinModuleSaveData& GetOrCreateData(SkinSystemSaveData&) const override {
        throw std::logic_error(UniqueID() + " is no longer a skin module");
    }
};
class SkinModuleDefinitionTranslator
    : public Orvo::Saving::DefinitionsTranslator<ASkinModuleDefinition, SkinModuleDefinitionTranslator, InvalidatedSkinModuleDefinition> {};

// A type of skins that belongs to a building of the base.
class IBuildingAssociatedSkinModule {
public:
    virtual ~IBuildingAssociatedSkinModule() = default;
    virtual Buildings::BuildingDefinition* AssociatedBuilding() const = 0;
};

// Loads all types of skins, one after another, and provides them:
//
//     if (auto* heroes = AGame::Service<SkinManager>()->TryGetModule<HeroSkinModule>()) Show(heroes->SelectedTypedSkin());
class SkinManager : public Orvo::Loader::ALoadableServiceManager<SkinManager> {
public:
    static void Describe(Engine::TypeBuilder<SkinManager>& type);
    const std::vector<Engine::Ref<ASkinModuleDefinition>>& SkinModules() const { return _skinModules; }
    template <class T>
    T* TryGetModule() const {
        for (const auto& module : _skinModules) {
            if (auto* fitting = Engine::As<T>(module.Get())) return fitting;
        }
        return nullptr;
    }
    ASkinModuleDefinition* TryGetModuleWithBuilding(const Buildings::BuildingDefinition& building) const;

protected:
    Engine::Task<> LoadRoutine(Orvo::Loader::ProgressCallback progressCallback) override;
    void PopulateDependencies(Orvo::Loader::ServiceTypes& dependencies) const override;

private:
    void LoadModules();

    std::vector<Engine::Ref<ASkinModuleDefinition>> _skinModules;
    Engine::Ref<SkinDataVariable> _skinDataVariable;
};

template <std::derived_from<SkinSaveData> T>
SkinSaveData& ASkinModuleSaveDataOf<T>::GetOrCreateSkinData(const ABaseSkinDefinition& skin) {
    auto& data = _skinData[skin.SaveID()];
    if (data) return *data;
    data = std::make_shared<T>();
    RegisterNode(data.get());
    SetDirty(Orvo::Saving::DirtyFlag::OnEndOfFrame);
    return *data;
}

}  // namespace Entities::Skins

#pragma once

#include "framework/core/events/SafeSignal.h"
#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/core/presentation/visuals/VisualPresetBundle.h"
#include "framework/saving/DefinitionsTranslator.h"
#include "game/meta/skins/SkinSaveData.h"

namespace Orvo::NotificationIcons {
class GlobalNotificationHolder;
}
namespace Entities::Buildings {
class BuildingDefinition;
}

// What the player collects and puts on: heroes, walls, relics. Each kind is a module, which knows its skins and what is worn of them.
namespace Entities::Skins {

class ASkinModuleDefinition;
using Orvo::VisualPresets::VisualPresetBundle;

class ABaseSkinDefinition : public Orvo::Saving::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<ABaseSkinDefinition>& type);
    virtual std::vector<const VisualPresetBundle*> GetVisuals() const { return {&_visuals}; }
    // The offer that sells it, for those who know of offers.
    SavedDefinition* DefaultOffer() const { return _defaultOffer.Get(); }
    ASkinModuleDefinition* OwnerModule() const { return _ownerModule.Get(); }
    // None before its module is loaded. Until then it reads as locked.
    SkinSaveData* SkinData() const { return _skinSaveData.Get(); }
    // On every change of its state.
    Orvo::Utils::SafeSignal<> OnSkinChanged;

    bool IsUnlocked() const { return _skinSaveData && _skinSaveData->IsUnlocked(); }
    void SetUnlocked(bool isUnlocked);
    bool IsNew() const { return _skinSaveData && _skinSaveData->IsNew(); }
    void SetNew(bool isNew);
    virtual bool IsEquipped() const;
    // Whoever puts on another one takes this one off.
    virtual void Equip();

    // Comes with each load of its module.
    virtual void Initialize(ASkinModuleDefinition& module, SkinSaveData& skinSaveData);

protected:
    void PlayModeEnded() override { _skinSaveData = nullptr; }
    // It was locked until now.
    virtual void HandleUnlocked() {}

private:
    VisualPresetBundle _visuals;
    Engine::Ref<SavedDefinition> _defaultOffer;
    Engine::Ref<SkinSaveData> _skinSaveData;
    Engine::Ref<ASkinModuleDefinition> _ownerModule;
};

class InvalidatedSkinDefinition : public ABaseSkinDefinition {};
// All skins that there are, of whatever kind.
class SkinDefinitionTranslator
    : public Orvo::Saving::DefinitionsTranslator<ABaseSkinDefinition, SkinDefinitionTranslator, InvalidatedSkinDefinition> {};

// One kind of skins.
class ASkinModuleDefinition : public Orvo::Saving::SavedDefinition {
public:
    using Skins = std::vector<Engine::Ref<ABaseSkinDefinition>>;
    static void Describe(Engine::TypeBuilder<ASkinModuleDefinition>& type);
    // What its prices are for: "skin" gives "skin_unlock" and "skin_upgrade".
    const std::string& SinkAnalyticsID() const { return _sinkAnalyticsID; }

    // In the order in which they are shown.
    const Skins& AvailableSkins() const { return _availableSkins; }
    ABaseSkinDefinition* DefaultSkin() const { return _defaultSkin.Get(); }
    virtual bool IsValidSkin(const ABaseSkinDefinition* skin) const { return skin && Engine::Holds(_availableSkins, skin); }
    // What is worn of it, or any of its skins.
    Orvo::Utils::SafeSignal<> SkinChangedSignal;

    virtual ABaseSkinDefinition* EquippedSkin() const { return _data ? _data->EquippedSkin() : nullptr; }
    // Only one that he has. Anything else is a word in the log.
    virtual void SetEquippedSkin(ABaseSkinDefinition* skin);
    void UnlockSkin(ABaseSkinDefinition* skin);
    bool ShouldDisplayEquipNotification(const ABaseSkinDefinition* skin) const { return skin && skin->IsUnlocked() && skin->IsNew(); }

    bool IsNotificationActive() const { return _notificationActive; }
    Orvo::Utils::SafeSignal<> OnNotificationChanged;

    // These are the manager's. Overrides call them first. Both come again when another save takes the place of this one.
    virtual void Load(SkinSystemSaveData& data);
    virtual void OnAllModulesLoaded() {}
    virtual void PopulateDependencies(Orvo::Loader::ServiceTypes& dependencies) const {}

protected:
    void PlayModeEnded() override { _data = nullptr; }
    ABaseSkinModuleSaveData* Data() const { return _data.Get(); }
    virtual ABaseSkinModuleSaveData& TakeData(SkinSystemSaveData& data) const = 0;
    // Whether everybody wears the default skin until he chooses another one.
    virtual bool AutoEquipDefaultSkin() const { return true; }
    virtual void OnEquippedSkinChanged() {}
    void SetNotificationActive(bool isActive);
    // Whether this one may be put on now; says in the log why not.
    bool CanEquip(const ABaseSkinDefinition* skin) const;

private:
    bool IsKnown(const ABaseSkinDefinition* skin) const;

    std::string _sinkAnalyticsID;
    Engine::Ref<ABaseSkinDefinition> _defaultSkin;
    Skins _availableSkins;
    Engine::Ref<Orvo::NotificationIcons::GlobalNotificationHolder> _notificationHolder;
    bool _notificationActive = false;
    Engine::Ref<ABaseSkinModuleSaveData> _data;
};

// Binds a kind to the classes of its skins and of its save: class WallSkinModule : public ASkinModule<WallSkinDefinition, WallSkinSaveData> {};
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
    ABaseSkinModuleSaveData& TakeData(SkinSystemSaveData& data) const override { return data.GetOrCreateModuleData<TData>(this->UniqueID()); }
};

class InvalidatedSkinModuleDefinition : public ASkinModuleDefinition {
protected:
    ABaseSkinModuleSaveData& TakeData(SkinSystemSaveData&) const override { throw std::logic_error(UniqueID() + " is no kind of skins any more"); }
};
class SkinModuleDefinitionTranslator
    : public Orvo::Saving::DefinitionsTranslator<ASkinModuleDefinition, SkinModuleDefinitionTranslator, InvalidatedSkinModuleDefinition> {};

// Skins that go with a building of the base.
class IBuildingAssociatedSkinModule {
public:
    virtual ~IBuildingAssociatedSkinModule() = default;
    virtual Buildings::BuildingDefinition* AssociatedBuilding() const = 0;
};

// Brings up all kinds of skins, one after another, and finds them:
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

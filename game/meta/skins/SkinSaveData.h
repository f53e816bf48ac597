/*
 * Keeps the player's skins in the save as a tree of nodes. The root maps module ids to module
 * nodes, and a module node maps string keys to the nodes of single skins. The setters of a skin
 * write through Change, which marks the node for saving only when a value really differs. A parent
 * registers the nodes it already holds when it is initialized or registered itself, while a module
 * that is created later is registered by GetOrCreateModuleData.
 */
#pragma once

#include "engine/callbacks/Signal.h"
#include "engine/objects/Cast.h"
#include "framework/saving/containers/PersistentSaveTree.h"
#include "framework/saving/containers/ReplaceableVariable.h"

// The skins in the player's save.
namespace Entities::Skins {

class ABaseSkinDefinition;

class SkinSaveData : public Orvo::Saving::APersistentSaveNode {
public:
    static void Describe(Engine::TypeBuilder<SkinSaveData>& type);
    bool IsUnlocked() const { return _isUnlocked; }
    void SetUnlocked(bool isUnlocked) { Change(_isUnlocked, isUnlocked); }
    // Returns true until the player has looked at the skin.
    bool IsNew() const { return _isNew; }
    void SetNew(bool isNew) { Change(_isNew, isNew); }
    // Returns true if the skin was equipped at least once.
    bool HasBeenSelected() const { return _hasBeenSelected; }
    void SetSelected() { Change(_hasBeenSelected, true); }

protected:
    template <class T>
    void Change(T& value, T newValue) {
        // An equal value returns before SetDirty, so calling SetNew(false) again for a skin that
        // was already seen causes no new save.
        if (value == newValue) return;
        value = newValue;
        SetDirty(Orvo::Saving::DirtyFlag::OnEndOfFrame);
    }

private:
    bool _isUnlocked = false;
    bool _isNew = false;
    bool _hasBeenSelected = false;
};

// The saved data of all skins of one type.
class ABaseSkinModuleSaveData : public Orvo::Saving::APersistentSaveNode {
public:
    static void Describe(Engine::TypeBuilder<ABaseSkinModuleSaveData>& type);
    ABaseSkinDefinition* EquippedSkin() const { return _equippedSkin.Get(); }
    void SetEquippedSkin(ABaseSkinDefinition* skin);
    virtual SkinSaveData& GetOrCreateSkinData(const ABaseSkinDefinition& skin) = 0;

private:
    Engine::Ref<ABaseSkinDefinition> _equippedSkin;
};

// Stores the skins as T, so that a type of skins can save more fields for each skin, while code
// that uses the base class only needs SkinSaveData.
template <std::derived_from<SkinSaveData> T>
class ASkinModuleSaveDataOf : public ABaseSkinModuleSaveData {
public:
    static void Describe(Engine::TypeBuilder<ASkinModuleSaveDataOf>& type) {
        type.template Base<ABaseSkinModuleSaveData>();
        type.template Saved<&ASkinModuleSaveDataOf::_skinData>();
    }
    SkinSaveData& GetOrCreateSkinData(const ABaseSkinDefinition& skin) override;
    void OnRegistered() override { RegisterNodes(_skinData); }
    void OnUnregistered() override { UnregisterNodes(_skinData); }

private:
    std::map<std::string, std::shared_ptr<T>> _skinData;
};

class SkinSystemSaveData : public Orvo::Saving::APersistentSaveRoot {
public:
    static void Describe(Engine::TypeBuilder<SkinSystemSaveData>& type);
    void Initialize() override { RegisterNodes(_modulesData); }
    void WriteDefaults() override { _modulesData.clear(); }

    // Returns the data of the module. Creates new data if there are none, or if the saved data have another class than T.
    template <std::derived_from<ABaseSkinModuleSaveData> T>
    T& GetOrCreateModuleData(const std::string& moduleID) {
        if (auto* existing = TryGetModuleData<T>(moduleID)) return *existing;
        auto created = std::make_shared<T>();
        auto& entry = _modulesData[moduleID];
        // For an entry of another class, the old node is still in the map here. It must be
        // unregistered before the assignment below, which drops the map's reference and may
        // destroy the node.
        UnregisterNode(entry.get());
        entry = created;
        RegisterNode(created.get());
        return *created;
    }
    template <std::derived_from<ABaseSkinModuleSaveData> T>
    T* TryGetModuleData(const std::string& moduleID) const {
        // An unknown id and an entry of another class both give null. Uses find because operator[]
        // would add an empty entry.
        auto found = _modulesData.find(moduleID);
        return found == _modulesData.end() ? nullptr : Engine::As<T>(found->second.get());
    }
    void RemoveModuleData(const std::string& moduleID);

private:
    std::map<std::string, std::shared_ptr<ABaseSkinModuleSaveData>> _modulesData;
};

class SkinDataVariable : public Orvo::Saving::NotifiesWhenReplaced<Orvo::Saving::APersistentTreeVariable<SkinSystemSaveData>> {};

}  // namespace Entities::Skins

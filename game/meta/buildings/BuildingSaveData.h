#pragma once

#include "engine/callbacks/Signal.h"
#include "engine/objects/Cast.h"
#include "framework/saving/containers/PersistentSaveTree.h"
#include "framework/saving/containers/ReplaceableVariable.h"

// The buildings of the base in the player's save.
namespace Entities::Buildings {

class BuildingDefinition;

// The saved data of one module.
class ABuildingDataModule : public Orvo::Saving::APersistentSaveNode {
protected:
    template <class T>
    void Change(T& value, T newValue) {
        if (value == newValue) return;
        value = std::move(newValue);
        SetDirty(Orvo::Saving::DirtyFlag::OnEndOfFrame);
    }
};

// The saved data of one building. Contains at most one data module of each type, which is created when it is first requested.
class MainBuildingData : public Orvo::Saving::APersistentSaveNode {
public:
    static void Describe(Engine::TypeBuilder<MainBuildingData>& type);
    void OnRegistered() override { RegisterNodes(_dataModules); }
    void OnUnregistered() override { UnregisterNodes(_dataModules); }

    template <std::derived_from<ABuildingDataModule> T>
    T& GetOrCreateDataModule() {
        for (const auto& module : _dataModules) {
            if (auto* existing = Engine::As<T>(module.get())) return *existing;
        }
        auto created = std::make_shared<T>();
        RegisterNode(created.get());
        _dataModules.push_back(created);
        return *created;
    }

private:
    std::vector<std::shared_ptr<ABuildingDataModule>> _dataModules;
};

class MapBuildingData : public Orvo::Saving::APersistentSaveRoot {
public:
    static void Describe(Engine::TypeBuilder<MapBuildingData>& type);
    void Initialize() override { RegisterNodes(_buildings); }
    void WriteDefaults() override { _buildings.clear(); }

    std::shared_ptr<MainBuildingData> GetOrCreateData(const BuildingDefinition& building);
    std::shared_ptr<MainBuildingData> TryGetData(const BuildingDefinition& building) const;
    void RemoveData(const BuildingDefinition& building);

private:
    std::map<std::string, std::shared_ptr<MainBuildingData>> _buildings;  // by SaveID; keeps the data of buildings that were removed from the game
};

class MapBuildingVariable : public Orvo::Saving::NotifiesWhenReplaced<Orvo::Saving::APersistentTreeVariable<MapBuildingData>> {};

}  // namespace Entities::Buildings

#pragma once

#include "engine/callbacks/Signal.h"
#include "engine/objects/Cast.h"
#include "framework/saving/containers/PersistentSaveTree.h"
#include "framework/saving/containers/ReplaceableVariable.h"

// What a player's save holds of the buildings of his base.
namespace Entities::Buildings {

class BuildingDefinition;

// What one module remembers of its building.
class ABuildingDataModule : public Orvo::Saving::APersistentSaveNode {
protected:
    template <class T>
    void Change(T& value, T newValue) {
        if (value == newValue) return;
        value = std::move(newValue);
        SetDirty(Orvo::Saving::DirtyFlag::OnEndOfFrame);
    }
};

// One of each kind at most, made when a module first asks for it.
class MainBuildingData : public Orvo::Saving::APersistentSaveNode {
public:
    static void Describe(Engine::TypeBuilder<MainBuildingData>& type);
    void OnRegistered() override { RegisterNodes(_dataModules); }
    void OnUnregistered() override { UnregisterNodes(_dataModules); }

    template <std::derived_from<ABuildingDataModule> T>
    T& GetOrCreateDataModule() {
        for (const auto& module : _dataModules) {
            if (auto* known = Engine::As<T>(module.get())) return *known;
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
    std::map<std::string, std::shared_ptr<MainBuildingData>> _buildings;  // buildings that left the game stay as they were
};

class MapBuildingVariable : public Orvo::Saving::TellsWhenReplaced<Orvo::Saving::APersistentTreeVariable<MapBuildingData>> {};

}  // namespace Entities::Buildings

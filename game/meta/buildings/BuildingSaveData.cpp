/*
 * Keeps one data object for each building in a map by SaveID, and requests a save when an entry is
 * added or removed.
 */
#include "game/meta/buildings/BuildingSaveData.h"

#include "engine/types/Type.h"
#include "framework/saving/UnknownObjects.h"
#include "game/meta/buildings/ABuildingModule.h"

namespace Entities::Buildings {

using Orvo::Saving::DirtyFlag;

std::shared_ptr<MainBuildingData> MapBuildingData::GetOrCreateData(const BuildingDefinition& building) {
    // For an unknown ID, operator[] inserts a null pointer, and the reference lets the code below
    // fill that same slot.
    std::shared_ptr<MainBuildingData>& data = _buildings[building.SaveID()];
    if (data) return data;
    data = std::make_shared<MainBuildingData>();
    // Initialize() registers just the entries that exist at that time, so a later one has to be
    // registered here.
    RegisterNode(data.get());
    SetDirty(DirtyFlag::OnEndOfFrame);
    return data;
}

std::shared_ptr<MainBuildingData> MapBuildingData::TryGetData(const BuildingDefinition& building) const {
    auto found = _buildings.find(building.SaveID());
    return found == _buildings.end() ? nullptr : found->second;
}

void MapBuildingData::RemoveData(const BuildingDefinition& building) {
    // erase() returns 0 for an unknown building, so nothing is marked as changed then.
    if (_buildings.erase(building.SaveID())) SetDirty(DirtyFlag::OnEndOfFrame);
}

void MainBuildingData::Describe(Engine::TypeBuilder<MainBuildingData>& type) { type.Saved<&MainBuildingData::_dataModules>(); }
void MapBuildingData::Describe(Engine::TypeBuilder<MapBuildingData>& type) { type.Saved("Buildings", &MapBuildingData::_buildings); }
static const Engine::Described<MapBuildingVariable> described;
static const Orvo::Saving::KeepsUnknown<Orvo::Saving::UnknownConverter<ABuildingDataModule>> keepsUnknown;

}  // namespace Entities::Buildings

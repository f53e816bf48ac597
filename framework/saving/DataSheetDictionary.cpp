/*
 * Keeps two maps in step: one finds a sheet by any of its GUIDs, former ones included, and the
 * other finds the one current GUID of a sheet.
 */
#include "framework/saving/DataSheetDictionary.h"

#include <fmt/format.h>

namespace Orvo::Saving {

void DataSheetDictionary::AddEntry(const std::string& guid, Engine::DataSheet& sheet) {
    if (FindGuid(sheet)) return;
    // Runs first because it throws for an unusable GUID, and then the other map is still
    // unchanged.
    AddMigrationEntry(guid, sheet);
    _guidBySheet[&sheet] = guid;
}

void DataSheetDictionary::AddMigrationEntry(const std::string& formerGuid, Engine::DataSheet& sheet) {
    Engine::DataSheet* owner = FindSheet(formerGuid);
    // Adding the same GUID to the same sheet again is allowed. An entry whose reference is null
    // has no owner, so its GUID can be given to another sheet.
    if (formerGuid.empty() || (owner && owner != &sheet))
        throw std::invalid_argument(fmt::format("'{}' can't be the GUID of the data sheet '{}'", formerGuid, sheet.Name()));
    _sheetByGuid[formerGuid] = &sheet;
}

bool DataSheetDictionary::RemoveEntry(Engine::DataSheet& sheet) {
    std::erase_if(_sheetByGuid, [&](const auto& entry) { return entry.second == &sheet; });
    return _guidBySheet.erase(&sheet) > 0;
}

const std::string* DataSheetDictionary::FindGuid(Engine::DataSheet& sheet) const {
    auto found = _guidBySheet.find(&sheet);
    return found == _guidBySheet.end() ? nullptr : &found->second;
}

Engine::DataSheet* DataSheetDictionary::FindSheet(const std::string& guid) const {
    auto found = _sheetByGuid.find(guid);
    return found == _sheetByGuid.end() ? nullptr : found->second.Get();
}

}  // namespace Orvo::Saving

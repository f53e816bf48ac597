#pragma once

#include <map>

#include "engine/objects/DataSheet.h"
#include "engine/objects/Ref.h"

namespace Orvo::Saving {

// Maps data sheets to GUIDs and back, so that saves can refer to them. Definitions don't need it, because they are saved as their IDs.
class DataSheetDictionary {
public:
    // Adds a data sheet. Does nothing if it was already added. Throws if the GUID is empty or belongs to another data sheet.
    void AddEntry(const std::string& guid, Engine::DataSheet& sheet);
    // Adds a GUID that older saves contain instead of the current one.
    void AddMigrationEntry(const std::string& formerGuid, Engine::DataSheet& sheet);
    // Removes the data sheet with all its GUIDs. Returns false if it wasn't added.
    bool RemoveEntry(Engine::DataSheet& sheet);

    // Return null if the dictionary doesn't contain the data sheet or the GUID.
    const std::string* FindGuid(Engine::DataSheet& sheet) const;
    Engine::DataSheet* FindSheet(const std::string& guid) const;

private:
    std::map<std::string, Engine::Ref<Engine::DataSheet>> _sheetByGuid;
    std::map<Engine::Ref<Engine::DataSheet>, std::string> _guidBySheet;  // without the former GUIDs
};

}  // namespace Orvo::Saving

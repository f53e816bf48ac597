#pragma once

#include "engine/json/Json.h"

namespace Orvo::Serialization {

// A list of records in a file of designers' data, for work in a spreadsheet. "data/buildings/mine:modules/0/upgrades" is where one
// stands.
class DataTable {
public:
    explicit DataTable(std::string_view place);
    // The places of all that a file has.
    static std::vector<std::string> In(const std::string& file);

    std::string Export() const;
    // Puts the rows of a table in place of the list. The rest of the file stays as it is written, and so does all of it when its class
    // wouldn't take those rows.
    void Import(std::string_view tsv) const;

private:
    Engine::Json Records(const Engine::Json& data) const;

    std::string _file;
    std::string _list;  // "/modules/0/upgrades"
};

}  // namespace Orvo::Serialization

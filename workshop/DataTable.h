#pragma once

#include "engine/json/Json.h"

namespace App {

// A list of records in a designers' file, which can be edited in a spreadsheet. It is addressed as
// "data/buildings/mine:modules/3/upgrades".
class DataTable {
public:
    explicit DataTable(std::string_view location);
    // Returns the addresses of all such lists in a file.
    static std::vector<std::string> AddressesIn(const std::string& file);

    std::string Export() const;
    // Replaces the list by the rows of a table. The formatting of the rest of the file doesn't change. If the data sheet's class reports an
    // error for the new data, throws and doesn't change the file.
    void Import(std::string_view tsv) const;

private:
    Engine::Json Records(const Engine::Json& data) const;

    std::string _file;
    std::string _list;  // the position of the list in the file, as a JSON pointer such as "/modules/0/upgrades"
};

}  // namespace App

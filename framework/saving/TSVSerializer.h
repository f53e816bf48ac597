#pragma once

#include "engine/callbacks/FunctionRef.h"
#include "engine/json/JsonSerializer.h"

namespace Orvo::Serialization {

using TSVColumns = std::vector<std::pair<std::string, std::string>>;  // column name and field name

// Converts lists of records to tab-separated tables for spreadsheets, and back. By default the columns have the names of the class's
// fields. A class can choose its columns and their names:
//
//     static TSVColumns ColumnNames() { return {{"Price in gems", "price"}}; }
class TSVSerializer {
public:
    template <class T>
    static std::string Serialize(const std::vector<T>& values) {
        return Write(ExplicitColumns<T>(), values.size(), [&](std::size_t row) { return Engine::AnyValue::Of(values[row]); });
    }
    template <class T>
    static std::vector<T> Deserialize(std::string_view tsv) {
        std::vector<T> values;
        Populate(tsv, values);
        return values;
    }
    // Updates the records row by row. Fields without a column or cell keep their values. Records without a row are removed. The table ends at the
    // first empty line.
    template <class T>
    static void Populate(std::string_view tsv, std::vector<T>& values) {
        T plain{};
        std::size_t rows = Read(tsv, AllColumns(ExplicitColumns<T>(), Engine::AnyValue::Of(plain)), [&](std::size_t row) {
            if (row == values.size()) values.emplace_back();
            return Engine::AnyValue::Of(values[row]);
        });
        values.resize(rows);
    }

    // Convert records that are JSON objects to a table, and read them from a table. An empty cell removes the field from its record.
    static std::string Serialize(const Engine::Json& records);
    static void Populate(std::string_view tsv, Engine::Json& records);

private:
    using GetRecord = Engine::FunctionRef<Engine::AnyValue(std::size_t row)>;

    template <class T>
    static TSVColumns ExplicitColumns() {
        if constexpr (requires { T::ColumnNames(); }) return T::ColumnNames();
        else return {};
    }
    static TSVColumns AllColumns(TSVColumns columns, Engine::AnyValue record);
    static std::string Write(const TSVColumns& columns, std::size_t rows, GetRecord record);
    static std::size_t Read(std::string_view tsv, const TSVColumns& columns, GetRecord record);
};

}  // namespace Orvo::Serialization

#pragma once

#include "engine/callbacks/FunctionRef.h"
#include "engine/json/JsonSerializer.h"

namespace Orvo::Serialization {

using TSVColumns = std::vector<std::pair<std::string, std::string>>;  // column and field

// Lists of records as tab-separated tables, as spreadsheets copy and paste them. The columns are the designers' fields of a
// described class. It may give them other names; a table is written with these columns only:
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
    // Row by row. What the table has no column or no cell for stays as it is; what it has no row for goes.
    template <class T>
    static void Populate(std::string_view tsv, std::vector<T>& values) {
        T plain{};
        std::size_t rows = Read(tsv, AllColumns(ExplicitColumns<T>(), Engine::AnyValue::Of(plain)), [&](std::size_t row) {
            if (row == values.size()) values.emplace_back();
            return Engine::AnyValue::Of(values[row]);
        });
        values.resize(rows);
    }

    // The same for records as they stand in a file. There an empty cell means that the record doesn't name the field.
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

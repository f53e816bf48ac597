/*
 * Turns records into tab-separated text and back, with JSON objects as the step between. Typed
 * records go through FieldsOf when written and through PopulateTree when read, while JSON records
 * use the same table functions directly. The header line holds column names, but the table
 * functions pass cells on by field name. Quoting in CellOf and unquoting in Cells must stay a
 * matching pair, and both rely on a cell never containing a tab or a line break.
 */
#include "framework/saving/TSVSerializer.h"

#include <nlohmann/json.hpp>

namespace Orvo::Serialization {

using Engine::Json;

static const Engine::JsonSerializer& Serializer() {
    static const Engine::JsonSerializer serializer({.form = Engine::DataForm::Fields});
    return serializer;
}

// Goes through JSON text: the record is written and parsed again. The root is returned by value
// because the document is a temporary.
static Json FieldsOf(Engine::AnyValue record) { return Engine::JsonDocument(Serializer().Write(record, Engine::JsonLayout::Compact)).Root(); }

// Encloses a cell in quotes and doubles the quotes in it, as spreadsheets do.
static std::string InQuotes(std::string_view cell) {
    std::string quoted = "\"";
    for (char letter : cell) quoted += letter == '"' ? "\"\"" : std::string(1, letter);
    return quoted + '"';
}

// Strips the outer quotes and halves the inner ones, then quotes the result again to test the
// guess. `"a""b"` becomes `a"b`, which quotes back to the same cell. `"a"b"` gives `a"`, which
// doesn't, so that cell is returned unchanged, as is one without quotes.
static std::string WithoutQuotes(std::string_view cell) {
    std::string unquoted;
    for (std::size_t i = 1; i + 1 < cell.size(); ++i) {
        unquoted += cell[i];
        if (cell[i] == '"') ++i;
    }
    return InQuotes(unquoted) == cell ? unquoted : std::string(cell);
}

static std::vector<std::string> Cells(std::string_view line) {
    std::vector<std::string> cells;
    // Tabs split even inside quotes. A line with n tabs gives n + 1 cells, so an empty line gives
    // one empty cell.
    for (std::size_t end; (end = line.find('\t')) != std::string_view::npos; line.remove_prefix(end + 1))
        cells.push_back(WithoutQuotes(line.substr(0, end)));
    cells.push_back(WithoutQuotes(line));
    return cells;
}

static std::string_view TakeLine(std::string_view& text) {
    std::string_view line = text.substr(0, text.find_first_of("\r\n"));
    text.remove_prefix(line.size());
    // Skips one line break: two characters for "\r\n", one for a lone "\r" or "\n", none at the
    // end of the text. At the end, further calls return empty lines, which is how ReadTable stops.
    text.remove_prefix(text.starts_with("\r\n") ? 2 : text.empty() ? 0 : 1);
    return line;
}

[[noreturn]] static void FailWithoutHeaders(const TSVColumns& columns) {
    std::string names;
    for (const auto& [column, field] : columns) names += (names.empty() ? "" : "\n") + column;
    throw std::invalid_argument("No matching headers found! Expected headers:\n\n" + names);
}

// Keeps the chosen columns first and in their order, then appends each field they don't mention
// under its own name.
TSVColumns TSVSerializer::AllColumns(TSVColumns columns, Engine::AnyValue record) {
    Json fields = FieldsOf(record);
    for (const auto& [field, value] : fields.items()) {
        bool isNamed = std::any_of(columns.begin(), columns.end(), [&](const auto& column) { return column.second == field; });
        if (!isNamed) columns.emplace_back(field, field);
    }
    // An appended field can clash with a chosen name: {"price", "cost"} in a class that also has a
    // field "price" gives two columns "price". Read takes the first match for a header, so the
    // second field would never be filled.
    std::set<std::string> names;
    for (const auto& [column, field] : columns) {
        if (!names.insert(column).second) throw std::logic_error(fmt::format("Two fields have the column name '{}'", column));
    }
    return columns;
}

static std::string CellOf(const Json& value) {
    std::string cell = value.is_null() ? "" : value.is_string() ? value.get<std::string>() : value.dump();
    // Line ends and tabs separate cells even within quotes, so such a text couldn't be read back.
    // Only plain strings can fail here, because dump() escapes these characters.
    if (cell.find_first_of("\t\r\n") != std::string::npos) throw std::invalid_argument(fmt::format("'{}' contains a tab or a line break", cell));
    // Without the extra quotes, WithoutQuotes would strip those that belong to the value: `"hi"`
    // is written as `"""hi"""`. A quote later in the cell, as in `5"`, needs nothing.
    return cell.starts_with('"') ? InQuotes(cell) : cell;
}

static std::string WriteTable(const TSVColumns& columns, std::size_t rows, Engine::FunctionRef<Json(std::size_t row)> fieldsOf) {
    if (columns.empty()) FailWithoutHeaders(columns);
    std::string table;
    auto add = [&](const std::string& cell, std::size_t column) { table += cell + (column + 1 == columns.size() ? '\n' : '\t'); };
    for (std::size_t i = 0; i < columns.size(); ++i) add(columns[i].first, i);
    for (std::size_t row = 0; row < rows; ++row) {
        Json fields = fieldsOf(row);
        // For a field that the record lacks, operator[] inserts null, which becomes an empty cell
        // and keeps the columns aligned. The insertion changes only the local copy.
        for (std::size_t i = 0; i < columns.size(); ++i) add(CellOf(fields[columns[i].second]), i);
    }
    return table;
}

// Calls `take` for each row with the cells by field name, and returns the number of rows.
static std::size_t ReadTable(std::string_view tsv, Engine::FunctionRef<std::string(const std::string& header)> fieldOf,
                             Engine::FunctionRef<void(std::size_t row, const Json& cells)> take) {
    std::vector<std::string> fields = Cells(TakeLine(tsv));
    for (std::string& header : fields) header = fieldOf(header);
    for (std::size_t row = 0;; ++row) {
        std::string_view line = TakeLine(tsv);
        if (line.empty()) return row;
        std::vector<std::string> cells = Cells(line);
        Json values = Json::object();
        // Surplus cells are ignored, and a short line leaves its last fields out of the values.
        // Columns for which fieldOf returned an empty name are skipped.
        for (std::size_t i = 0; i < std::min(cells.size(), fields.size()); ++i) {
            if (!fields[i].empty()) values[fields[i]] = cells[i];
        }
        take(row, values);
    }
}

static void CheckHasText(std::string_view tsv) {
    if (tsv.find_first_not_of(" \t\r\n") == std::string_view::npos) throw std::invalid_argument("Input cannot be empty!");
}

std::string TSVSerializer::Write(const TSVColumns& columns, std::size_t rows, GetRecord record) {
    return WriteTable(columns, rows, [&](std::size_t row) { return FieldsOf(record(row)); });
}

std::size_t TSVSerializer::Read(std::string_view tsv, const TSVColumns& columns, GetRecord record) {
    CheckHasText(tsv);
    // The headers are checked on a copy of the view, because ReadTable has to start at the header
    // line again. The check comes before any record is touched.
    std::string_view rest = tsv;
    std::vector<std::string> headers = Cells(TakeLine(rest));
    auto isKnown = [&](const std::string& header) { return std::ranges::find(columns, header, &TSVColumns::value_type::first) != columns.end(); };
    if (std::ranges::none_of(headers, isKnown)) FailWithoutHeaders(columns);
    auto fieldOf = [&](const std::string& header) -> std::string {
        auto column = std::ranges::find(columns, header, &TSVColumns::value_type::first);
        return column == columns.end() ? "" : column->second;
    };
    return ReadTable(tsv, fieldOf, [&](std::size_t row, const Json& cells) { Serializer().PopulateTree(cells, record(row)); });
}

std::string TSVSerializer::Serialize(const Json& records) {
    TSVColumns columns;
    // Collects the columns in the order in which fields first appear: records with a, b and then
    // b, c give a, b, c.
    for (const Json& record : records) {
        for (const auto& [field, value] : record.items()) {
            if (std::ranges::find(columns, field, &TSVColumns::value_type::first) == columns.end()) columns.emplace_back(field, field);
        }
    }
    return WriteTable(columns, records.size(), [&](std::size_t row) { return records[row]; });
}

void TSVSerializer::Populate(std::string_view tsv, Json& records) {
    CheckHasText(tsv);
    auto parseBoolean = [](std::string text) {
        std::ranges::transform(text, text.begin(), [](unsigned char c) { return std::tolower(c); });
        return text == "true" ? std::optional(true) : text == "false" ? std::optional(false) : std::nullopt;
    };
    // Fields with a string in any record; their cells are read as strings even if they look like numbers, but JSON lists and objects are still
    // parsed.
    std::set<std::string> texts;
    // Collected before reading starts, because the rows overwrite the very values that decide
    // this.
    for (const Json& record : records) {
        for (const auto& [field, value] : record.items()) {
            if (value.is_string()) texts.insert(field);
        }
    }
    std::size_t rows = ReadTable(
        tsv, [](const std::string& header) { return header; },
        [&](std::size_t row, const Json& cells) {
            // Rows arrive in order from 0, so a new record is at most one past the end.
            if (row == records.size()) records.push_back(Json::object());
            for (const auto& [field, cell] : cells.items()) {
                const auto& text = cell.get_ref<const std::string&>();
                // Parses without exceptions; text that isn't JSON comes back as discarded. The
                // cell 12 thus becomes a number, or stays "12" if the field is in `texts`, while
                // [1,2] becomes a list in either case.
                Json value = Json::parse(text, nullptr, false);
                bool isText = value.is_discarded() || (texts.contains(field) && !value.is_structured());
                std::optional<bool> boolean = texts.contains(field) ? std::nullopt : parseBoolean(text);
                if (text.empty()) records[row].erase(field);
                else if (boolean) records[row][field] = *boolean;  // spreadsheets write true as TRUE
                else records[row][field] = isText ? cell : value;
            }
        });
    while (records.size() > rows) records.erase(records.size() - 1);
}

}  // namespace Orvo::Serialization

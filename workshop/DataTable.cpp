/*
 * Exports one list of records in a JSON content file as tab-separated text and writes an edited
 * table back into that list. Import applies the table to the records as Content::Read returns
 * them, then checks the result before it touches the file. After that it matches the new records
 * with the former rows, so that unchanged values get back the notation of the file. Finally a
 * cursor finds the list in the raw text, and that part alone is replaced, so everything outside
 * the list stays as it was.
 */
#include "workshop/DataTable.h"

#include <nlohmann/json.hpp>

#include "engine/Log.h"
#include "engine/content/Content.h"
#include "engine/content/DataReader.h"
#include "engine/content/Files.h"
#include "engine/objects/DataSheet.h"
#include "engine/types/Type.h"
#include "framework/saving/TSVSerializer.h"

namespace App {

namespace Content = Engine::Content;
using Engine::Json;
using Orvo::Serialization::TSVSerializer;

namespace {

// An empty list is no table, so AddressesIn leaves it out and Records refuses it.
bool IsTable(const Json& value) {
    return value.is_array() && !value.empty() && std::ranges::all_of(value, [](const Json& record) { return record.is_object(); });
}

// Also descends into the records of a table, so nested lists get their own address. With the start
// "a.json:" the results look like "a.json:shop/items" and "a.json:shop/items/0/prizes", which is
// the form that the constructor of DataTable takes apart.
void FindTables(const Json& value, const std::string& location, std::vector<std::string>& tables) {
    if (!value.is_structured()) return;
    if (IsTable(value)) tables.push_back(location);
    for (const auto& [name, part] : value.items()) FindTables(part, location + (location.ends_with(':') ? "" : "/") + name, tables);
}

// Moves through a text that is known to be valid JSON with comments, and finds the positions of its values.
class JsonCursor {
public:
    // Keeps a view, so the text must outlive the cursor and stay unchanged. Because blanks are
    // skipped at once, the position of a new cursor is the length of the blanks and comments at
    // the start of the text; WithComments relies on this.
    explicit JsonCursor(std::string_view text) : _text(text) { SkipBlanks(); }

    std::size_t Position() const { return _position; }
    // Expects the cursor on the opening brace of an object that has this member, and leaves it on
    // the first character of the member's value.
    void EnterMember(std::string_view name) {
        ++_position;
        for (bool isFound = false; !isFound; SkipBlanks()) {
            SkipBlanks();
            std::size_t start = _position;
            SkipValue();
            // The key includes its quotes, so "start + 1" and "- 2" cut them off: for "cost" with
            // quotes, 6 characters are passed and 4 are compared.
            isFound = _text.substr(start + 1, _position - start - 2) == name;
            SkipBlanks();
            ++_position;  // skips the colon
            if (!isFound) SkipElement();
        }
    }
    // Expects the cursor on the opening bracket. Each skipped element takes its comma with it, so
    // the index must be lower than the number of elements.
    void EnterElement(std::size_t index) {
        ++_position;
        for (std::size_t i = 0; i < index; ++i) SkipElement();
        SkipBlanks();
    }
    // Passes a single number, word or text in one round, because the depth is still 0 after it. In
    // [1, [2]] the depth goes 1, 2, 1, 0, and the loop ends behind the last bracket. Brackets
    // inside texts don't count, since SkipText passes these as a whole.
    void SkipValue() {
        int depth = 0;
        do {
            SkipBlanks();
            char c = _text.at(_position);
            if (c == '{' || c == '[') ++depth;
            if (c == '}' || c == ']') --depth;
            if (c == '"') SkipText();
            else if (std::string_view("{}[],:").find(c) != std::string_view::npos) ++_position;
            else _position = _text.find_first_of(" \t\r\n,:]}/", _position);
        } while (depth > 0);
    }

private:
    void SkipElement() {  // also skips the following comma
        SkipValue();
        SkipBlanks();
        ++_position;
    }
    void SkipText() {
        for (++_position; _text.at(_position) != '"'; ++_position) {
            // The character after a backslash is passed unseen, so an escaped quote doesn't end
            // the text.
            if (_text[_position] == '\\') ++_position;
        }
        ++_position;
    }
    void SkipBlanks() {
        for (;;) {
            // At the end of the text the search finds nothing, and the limit keeps the position
            // valid for substr.
            _position = std::min(_text.find_first_not_of(" \t\r\n", _position), _text.size());
            std::string_view rest = _text.substr(_position);
            if (rest.starts_with("//")) _position = std::min(_text.find('\n', _position), _text.size());
            else if (rest.starts_with("/*")) _position = _text.find("*/", _position) + 2;
            else return;
        }
    }

    std::string_view _text;
    std::size_t _position = 0;
};

// Writes nested values recursively, such as { "id": 1, "costs": [2, 3] }. Names go through dump()
// so that they are quoted and escaped.
std::string OnOneLine(const Json& value) {
    if (!value.is_structured() || value.empty()) return value.dump();
    std::string parts;
    for (const auto& [name, part] : value.items()) {
        if (!parts.empty()) parts += ", ";
        if (value.is_object()) parts += Json(name).dump() + ": ";
        parts += OnOneLine(part);
    }
    return value.is_object() ? "{ " + parts + " }" : "[" + parts + "]";
}

// Returns the spaces at the beginning of the last line.
std::string IndentOf(std::string_view text) {
    // Without a line break, rfind returns npos, and adding 1 wraps it to 0, the start of the text.
    std::size_t line = text.rfind('\n') + 1;
    return std::string(std::min(text.find_first_not_of(' ', line), text.size()) - line, ' ');
}

// Writes each record on its own line, indented by two more spaces than the line that contains the list.
std::string InLines(const Json& records, const std::string& indent) {
    std::string text = "[";
    for (const Json& record : records) text += (text.size() > 1 ? ",\n  " : "\n  ") + indent + OnOneLine(record);
    return text + "\n" + indent + "]";
}

// Returns a position in the whole text, although the cursor counts from start.
std::size_t EndOfValue(std::string_view text, std::size_t start) {
    JsonCursor cursor(text.substr(start));
    cursor.SkipValue();
    return start + cursor.Position();
}

// Replaces the changed fields in the text of a record, so that its comments are kept.
std::string ReplaceChangedFields(std::string text, const Json& before, const Json& record) {
    auto isSame = [](const auto& a, const auto& b) { return a.first == b.first; };
    // If a field was added or removed, the record is written anew on one line, without its inner
    // comments.
    if (!std::ranges::equal(before.get_ref<const Json::object_t&>(), record.get_ref<const Json::object_t&>(), isSame)) return OnOneLine(record);
    for (const auto& [field, value] : record.items()) {
        if (before[field] == value) continue;
        // Each replacement may move the text and shift the later fields, so every changed field
        // needs a new cursor.
        JsonCursor cursor(text);
        cursor.EnterMember(field);
        text.replace(cursor.Position(), EndOfValue(text, cursor.Position()) - cursor.Position(), OnOneLine(value));
    }
    return text;
}

// Counts the fields of a that b has with the same value. Fields that exist only in b don't count,
// which is why AreEqual compares the sizes too.
std::size_t CountEqualFields(const Json& a, const Json& b) {
    const auto& fields = a.get_ref<const Json::object_t&>();
    return std::ranges::count_if(fields, [&](const auto& field) { return b.contains(field.first) && b[field.first] == field.second; });
}

bool AreEqual(const Json& a, const Json& b) { return a.size() == b.size() && CountEqualFields(a, b) == a.size(); }

// Finds the former row of each record, so that comments stay beside their rows if others are added, deleted or moved. Returns before.size() for a new
// record.
std::vector<std::size_t> FindOrigins(const Json& before, const Json& records) {
    const std::size_t none = before.size();
    std::vector<std::size_t> origins(records.size(), none);
    std::vector<bool> isTaken(before.size());
    auto assign = [&](std::size_t record, std::size_t row) {
        origins[record] = row;
        isTaken[row] = true;
    };
    // Exact matches come first, so that a changed record can't take the row of an unchanged one.
    // Of two identical records, each gets its own row, because a taken row isn't used again.
    for (std::size_t i = 0; i < records.size(); ++i) {
        for (std::size_t row = 0; row < none && origins[i] == none; ++row) {
            if (!isTaken[row] && AreEqual(records[i], before[row])) assign(i, row);
        }
    }
    // A changed record is the most similar row, or the next one if all its fields have changed.
    std::size_t next = 0;
    for (std::size_t i = 0; i < records.size(); ++i) {
        if (origins[i] == none) {
            // If the rows A, B, C become A, X, C and X shares no field with B, X takes the row of
            // B, which follows A. If they become A, X, B, C, that row is already taken and X
            // counts as new.
            std::size_t best = next < none && !isTaken[next] ? next : none, most = 0;
            for (std::size_t row = 0; row < none; ++row) {
                const std::size_t equal = isTaken[row] ? 0 : CountEqualFields(records[i], before[row]);
                // Since the count must be higher than the best so far, the first of several
                // equally similar rows wins.
                if (equal > most) best = row, most = equal;
            }
            if (best != none) assign(i, best);
        }
        if (origins[i] != none) next = origins[i] + 1;
    }
    return origins;
}

// Returns the text of a list with the new records. Keeps the comments and the formatting.
std::string WithComments(std::string_view list, const Json& before, const Json& records, const std::vector<std::size_t>& origins,
                         std::string_view indent) {
    // Cuts the list into rows and the text around them. There is one more entry in above than in
    // rows: the last one is the space before the closing bracket.
    std::size_t start = 1 + JsonCursor(list.substr(1)).Position();                         // of the next record, or the end of the list
    std::vector<std::string> rows, above{std::string(list.substr(1, start - 1))}, behind;  // the records, and the comments above and behind them
    while (list[start] != ']') {
        const std::size_t end = EndOfValue(list, start), comma = end + JsonCursor(list.substr(end)).Position();
        rows.emplace_back(list.substr(start, end - start));
        start = list[comma] == ']' ? comma : comma + 1 + JsonCursor(list.substr(comma + 1)).Position();
        std::string comments(list.substr(end, start - end));
        if (start != comma) comments.erase(comma - end, 1);  // it is added again later, because the last record has none
        // What stands on the same line as the record belongs to it, and the rest belongs to the
        // next one. From "}, // cheap", a line break and "{", " // cheap" goes behind the first
        // record and the line break above the second. Without a line break, everything goes above
        // the next record.
        const std::size_t line = comments.find('\n') == comments.npos ? 0 : comments.find('\n');
        behind.push_back(comments.substr(0, line));
        above.push_back(comments.substr(line));
    }
    std::string text = "[", last;  // the comment behind the last record that was written
    auto addSpace = [&](const std::string& space, std::string_view line) {
        // After a move, a row that had no line break above it can follow a comment that starts
        // with //. Without the added break, the comment would swallow the record or the closing
        // bracket.
        if (!last.empty() && !space.starts_with('\n')) text += line;  // a comment may end with the line
        text += space;
    };
    const std::string line = fmt::format("\n  {}", indent);
    for (std::size_t i = 0; i < records.size(); ++i) {
        const std::size_t row = origins[i];
        const bool isNew = row == before.size();
        addSpace(isNew ? line : above[row], line);
        // The comma is written before the comment behind the record; after a // comment it would
        // be part of that comment.
        text += (isNew ? OnOneLine(records[i]) : ReplaceChangedFields(rows[row], before[row], records[i])) + (i + 1 < records.size() ? "," : "");
        last = isNew ? "" : behind[row];
        text += last;
    }
    addSpace(above.back(), "\n");
    return text + "]";
}

// Keeps the original notation of all records and fields that the table hasn't changed. They may be inherited from another file.
void KeepUnchanged(const Json& rawRecords, const Json& before, const std::vector<std::size_t>& origins, Json& records) {
    // Here, original is the record as it stands in the file, and full is the same record as
    // Content::Read returned it. Whether a field has changed is decided by full, but the notation
    // comes from original. Fields that the table removed are dropped, and those that original
    // lacks are added afterwards.
    for (std::size_t i = 0; i < records.size(); ++i) {
        if (origins[i] == rawRecords.size()) continue;
        const Json &original = rawRecords[origins[i]], &full = before[origins[i]];
        Json record = Json::object();
        for (const auto& [field, value] : original.items()) {
            if (records[i].contains(field)) record[field] = full.value(field, Json()) == records[i][field] ? value : records[i][field];
        }
        for (const auto& [field, value] : records[i].items()) {
            if (!record.contains(field)) record[field] = value;
        }
        records[i] = AreEqual(records[i], full) ? original : record;
    }
}

// Collects the warnings and errors about one data sheet while it exists.
class SheetWarnings {
public:
    // The listener holds this object and a reference to the sheet, so the sheet must exist longer
    // and copies are forbidden.
    explicit SheetWarnings(const Engine::DataSheet& sheet)
        : _listener(Engine::Log::AddListener([this, &sheet](const Engine::LogEntry& entry) {
              if (entry.level > Engine::LogLevel::Info && entry.context == &sheet) _text += "\n" + entry.text;
          })) {}
    ~SheetWarnings() { Engine::Log::RemoveListener(_listener); }
    SheetWarnings(const SheetWarnings&) = delete;
    SheetWarnings& operator=(const SheetWarnings&) = delete;

    const std::string& Text() const { return _text; }

private:
    // Must be declared before _listener, so that the text exists when the listener is registered.
    std::string _text;
    int _listener;
};

// Checks data without changing the file. Throws if the class of the file reports warnings or errors for the data.
void Check(const std::string& file, const Json& data) {
    const Engine::Type* type = Engine::Type::Find(data.value("$type", ""));
    std::unique_ptr<Engine::DataSheet> sheet = type ? type->New<Engine::DataSheet>() : nullptr;
    if (!sheet) throw std::runtime_error(file + " has no \"$type\" that is a data sheet");
    // Declared after the sheet and therefore destroyed first, which removes the listener while the
    // sheet still exists.
    SheetWarnings warnings(*sheet);
    Engine::DataReader(file).Read(data, *sheet);
    if (!warnings.Text().empty()) throw std::runtime_error("The file wasn't changed, because of these mistakes:" + warnings.Text());
}

}  // namespace

// Splits "a.json:shop/items" into the file "a.json" and the JSON pointer "/shop/items". Without a
// colon the file is the whole location, which the comparison of sizes detects.
DataTable::DataTable(std::string_view location) : _file(location.substr(0, location.find(':'))) {
    if (_file.size() == location.size()) throw std::invalid_argument(fmt::format("'{}' must have the form 'file:list'", location));
    _list = fmt::format("/{}", location.substr(_file.size() + 1));
}

std::vector<std::string> DataTable::AddressesIn(const std::string& file) {
    std::vector<std::string> tables;
    FindTables(Content::Read(file), file + ":", tables);
    return tables;
}

Json DataTable::Records(const Json& data) const {
    Json::json_pointer list(_list);
    if (!data.contains(list) || !IsTable(data.at(list)))
        throw std::invalid_argument(fmt::format("{} has no list of records at '{}'", _file, _list.substr(1)));
    return data.at(list);
}

std::string DataTable::Export() const { return TSVSerializer::Serialize(Records(Content::Read(_file))); }

void DataTable::Import(std::string_view tsv) const {
    std::filesystem::path path = Content::Find(_file);
    // If the file can't be read, the list is missing from "{}", and the check of rawRecords below
    // throws.
    std::string text = Engine::ReadFile(path).value_or("{}");
    const Json::json_pointer list(_list);
    Json data = Content::Read(_file);
    // The last argument lets the parser ignore comments. The raw records must match those of
    // Content::Read in number, because later steps use one index for both.
    const Json before = Records(data), rawRecords = Json::parse(text, nullptr, true, true).value(list, Json());
    if (!rawRecords.is_array() || rawRecords.size() != before.size()) {
        throw std::invalid_argument(fmt::format("The list '{}' is defined in another file, on which {} is based", _list.substr(1), _file));
    }
    Json records = before;
    TSVSerializer::Populate(tsv, records);
    if (records.empty()) throw std::invalid_argument("The table has no rows. The file wasn't changed, because all records would be deleted.");
    data[list] = records;
    // Has to run before WriteFile, since an exception here leaves the file as it was. It needs the
    // complete records, so KeepUnchanged follows later.
    Check(_file, data);
    // Compares with the values of before, so it must run before KeepUnchanged brings back the
    // notation of the file.
    const std::vector<std::size_t> origins = FindOrigins(before, records);
    KeepUnchanged(rawRecords, before, origins, records);

    JsonCursor cursor(text);
    std::vector<std::string> steps;
    // A JSON pointer gives up its steps from the end, so "/shop/items" yields items, then shop;
    // the loop below reverses them.
    for (Json::json_pointer at = list; !at.empty(); at.pop_back()) steps.push_back(at.back());
    Json::json_pointer parent;
    for (const std::string& step : std::views::reverse(steps)) {
        // A step is an index in an array and a name in an object, and the text of the step alone
        // can't tell which.
        if (data.at(parent).is_array()) cursor.EnterElement(std::stoul(step));
        else cursor.EnterMember(step);
        parent.push_back(step);
    }
    const std::size_t start = cursor.Position(), end = EndOfValue(text, start);
    const std::string textBefore = text.substr(0, start), written = text.substr(start, end - start), indent = IndentOf(textBefore);
    // A text value that contains // also counts as a comment. This merely selects WithComments,
    // which keeps the formatting, while InLines lays out the whole list anew.
    const bool hasComments = written.find("//") != written.npos || written.find("/*") != written.npos;
    // WithComments gets rawRecords rather than before, because the rows it cuts from the written
    // text contain exactly these fields.
    Engine::WriteFile(path, textBefore + (hasComments ? WithComments(written, rawRecords, records, origins, indent) : InLines(records, indent)) +
                                text.substr(end));
}

}  // namespace App

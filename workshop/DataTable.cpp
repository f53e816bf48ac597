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

bool IsTable(const Json& value) {
    return value.is_array() && !value.empty() && std::ranges::all_of(value, [](const Json& record) { return record.is_object(); });
}

void FindTables(const Json& value, const std::string& location, std::vector<std::string>& tables) {
    if (!value.is_structured()) return;
    if (IsTable(value)) tables.push_back(location);
    for (const auto& [name, part] : value.items()) FindTables(part, location + (location.ends_with(':') ? "" : "/") + name, tables);
}

// Finds positions in a text that is known to be valid JSON with comments.
class TextWalk {
public:
    explicit TextWalk(std::string_view text) : _text(text) { SkipBlanks(); }

    std::size_t At() const { return _at; }
    void EnterMember(std::string_view name) {
        ++_at;
        for (bool isFound = false; !isFound; SkipBlanks()) {
            SkipBlanks();
            std::size_t start = _at;
            SkipValue();
            isFound = _text.substr(start + 1, _at - start - 2) == name;
            SkipBlanks();
            ++_at;  // skips the colon
            if (!isFound) SkipElement();
        }
    }
    void EnterElement(std::size_t index) {
        ++_at;
        for (std::size_t i = 0; i < index; ++i) SkipElement();
        SkipBlanks();
    }
    void SkipValue() {
        int depth = 0;
        do {
            SkipBlanks();
            char c = _text.at(_at);
            if (c == '{' || c == '[') ++depth;
            if (c == '}' || c == ']') --depth;
            if (c == '"') SkipText();
            else if (std::string_view("{}[],:").find(c) != std::string_view::npos) ++_at;
            else _at = _text.find_first_of(" \t\r\n,:]}/", _at);
        } while (depth > 0);
    }

private:
    void SkipElement() {  // also skips the following comma
        SkipValue();
        SkipBlanks();
        ++_at;
    }
    void SkipText() {
        for (++_at; _text.at(_at) != '"'; ++_at) {
            if (_text[_at] == '\\') ++_at;
        }
        ++_at;
    }
    void SkipBlanks() {
        for (;;) {
            _at = std::min(_text.find_first_not_of(" \t\r\n", _at), _text.size());
            std::string_view rest = _text.substr(_at);
            if (rest.starts_with("//")) _at = std::min(_text.find('\n', _at), _text.size());
            else if (rest.starts_with("/*")) _at = _text.find("*/", _at) + 2;
            else return;
        }
    }

    std::string_view _text;
    std::size_t _at = 0;
};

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
    std::size_t line = text.rfind('\n') + 1;
    return std::string(std::min(text.find_first_not_of(' ', line), text.size()) - line, ' ');
}

// Writes each record on its own line, indented by two more spaces than the line that contains the list.
std::string InLines(const Json& records, const std::string& indent) {
    std::string text = "[";
    for (const Json& record : records) text += (text.size() > 1 ? ",\n  " : "\n  ") + indent + OnOneLine(record);
    return text + "\n" + indent + "]";
}

std::size_t EndOfValue(std::string_view text, std::size_t start) {
    TextWalk walk(text.substr(start));
    walk.SkipValue();
    return start + walk.At();
}

// Writes the fields of a record that have changed into its text, so that its comments are kept.
std::string Edited(std::string text, const Json& before, const Json& record) {
    auto isSame = [](const auto& a, const auto& b) { return a.first == b.first; };
    if (!std::ranges::equal(before.get_ref<const Json::object_t&>(), record.get_ref<const Json::object_t&>(), isSame)) return OnOneLine(record);
    for (const auto& [field, value] : record.items()) {
        if (before[field] == value) continue;
        TextWalk walk(text);
        walk.EnterMember(field);
        text.replace(walk.At(), EndOfValue(text, walk.At()) - walk.At(), OnOneLine(value));
    }
    return text;
}

// Returns the text of a list with the new records. Keeps the comments and the formatting.
std::string WithComments(std::string_view list, const Json& before, const Json& records, std::string_view indent) {
    std::string text;
    std::size_t end = 0;  // of the last record that was copied
    for (std::size_t i = 0; i < records.size(); ++i) {
        if (i >= before.size()) {
            text += fmt::format("{}\n  {}{}", i > 0 ? "," : "[", indent, OnOneLine(records[i]));
            continue;
        }
        TextWalk walk(list);
        walk.EnterElement(i);
        text += list.substr(end, walk.At() - end);
        end = EndOfValue(list, walk.At());
        text += Edited(std::string(list.substr(walk.At(), end - walk.At())), before[i], records[i]);
    }
    return text + (records.size() < before.size() ? fmt::format("\n{}]", indent) : std::string(list.substr(end)));
}

// Keeps the original notation of all records and fields that the table hasn't changed. They may be inherited from another file.
void KeepUnchanged(const Json& rawRecords, const Json& before, Json& records) {
    for (std::size_t i = 0; i < std::min(rawRecords.size(), records.size()); ++i) {
        if (records[i] == before[i]) records[i] = rawRecords[i];
        for (auto& [field, value] : records[i].get_ref<Json::object_t&>()) {
            if (rawRecords[i].contains(field) && before[i].value(field, Json()) == value) value = rawRecords[i][field];
        }
    }
}

// Collects the warnings and errors about one data sheet while it exists.
class Complaints {
public:
    explicit Complaints(const Engine::DataSheet& sheet)
        : _listener(Engine::Log::AddListener([this, &sheet](const Engine::LogEntry& entry) {
              if (entry.level > Engine::LogLevel::Info && entry.context == &sheet) _text += "\n" + entry.text;
          })) {}
    ~Complaints() { Engine::Log::RemoveListener(_listener); }
    Complaints(const Complaints&) = delete;
    Complaints& operator=(const Complaints&) = delete;

    const std::string& Text() const { return _text; }

private:
    std::string _text;
    int _listener;
};

// Checks data without changing the file. Throws if the class of the file reports warnings or errors for the data.
void Check(const std::string& file, const Json& data) {
    const Engine::Type* type = Engine::Type::Find(data.value("$type", ""));
    std::unique_ptr<Engine::DataSheet> sheet = type ? type->New<Engine::DataSheet>() : nullptr;
    if (!sheet) throw std::runtime_error(file + " has no \"$type\" that is a data sheet");
    Complaints complaints(*sheet);
    Engine::DataReader(file).Read(data, *sheet);
    if (!complaints.Text().empty()) throw std::runtime_error("The file wasn't changed, because of these mistakes:" + complaints.Text());
}

}  // namespace

DataTable::DataTable(std::string_view location) : _file(location.substr(0, location.find(':'))) {
    if (_file.size() == location.size()) throw std::invalid_argument(fmt::format("'{}' must have the form 'file:list'", location));
    _list = fmt::format("/{}", location.substr(_file.size() + 1));
}

std::vector<std::string> DataTable::In(const std::string& file) {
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
    std::string text = Engine::ReadFile(path).value_or("{}");
    const Json::json_pointer list(_list);
    Json data = Content::Read(_file);
    const Json before = Records(data), rawRecords = Json::parse(text, nullptr, true, true).value(list, Json());
    if (!rawRecords.is_array()) {
        throw std::invalid_argument(fmt::format("The list '{}' is defined in another file, on which {} is based", _list.substr(1), _file));
    }
    Json records = before;
    TSVSerializer::Populate(tsv, records);
    if (records.empty()) throw std::invalid_argument("The table has no rows. The file wasn't changed, because all records would be deleted.");
    data[list] = records;
    Check(_file, data);
    KeepUnchanged(rawRecords, before, records);

    TextWalk walk(text);
    std::vector<std::string> steps;
    for (Json::json_pointer at = list; !at.empty(); at.pop_back()) steps.push_back(at.back());
    Json::json_pointer parent;
    for (const std::string& step : std::views::reverse(steps)) {
        if (data.at(parent).is_array()) walk.EnterElement(std::stoul(step));
        else walk.EnterMember(step);
        parent.push_back(step);
    }
    const std::size_t start = walk.At(), end = EndOfValue(text, start);
    const std::string textBefore = text.substr(0, start), written = text.substr(start, end - start), indent = IndentOf(textBefore);
    const bool hasComments = written.find("//") != written.npos || written.find("/*") != written.npos;
    Engine::WriteFile(path,
                      textBefore + (hasComments ? WithComments(written, rawRecords, records, indent) : InLines(records, indent)) + text.substr(end));
}

}  // namespace App

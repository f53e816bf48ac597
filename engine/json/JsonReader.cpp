/*
 * Reads checked C++ values from a parsed JSON document and reports errors with their path. Each
 * JsonReader is a view of one value and points to its parent, so the parent must outlive it; all
 * readers of a document share one JsonReading. Read hands the value to a converter or to its kind.
 * Errors climb up the calls until a Guard offers them to onError.
 */
#include "engine/json/JsonReader.h"

#include <fmt/format.h>

#include <charconv>

#include <nlohmann/json.hpp>

#include "engine/json/JsonSerializer.h"
#include "engine/types/DidYouMean.h"

namespace Engine {

JsonReading::JsonReading(const JsonSerializer& serializer) : serializer(serializer), converters(serializer.settings.converters) {}

DataForm JsonReader::Form() const { return Serializer().settings.form; }

// Built by recursion up to the root, whose path is empty. A key with a dot, space, bracket or
// single quote is quoted: "a.b" in "items" gives items['a.b'].
std::string JsonReader::Path() const {
    if (!_parent) return "";
    std::string path = _parent->Path();
    if (_index != NoIndex) return fmt::format("{}[{}]", path, _index);
    if (_key.find_first_of(". []'") != std::string_view::npos) return fmt::format("{}['{}']", path, _key);
    return path.empty() ? std::string(_key) : fmt::format("{}.{}", path, _key);
}

void JsonReader::Fail(std::string_view message) const { throw JsonError(message, Path()); }

void JsonReader::FailToken(std::string_view expected) const {
    std::string value = _value.dump(-1, ' ', false, Json::error_handler_t::replace).substr(0, 40);
    Fail(fmt::format("Expected {}, found {}: {}.", expected, TokenName(_value), value));
}

bool JsonReader::Guard(FunctionRef<void()> read) const {
    try {
        read();
        return true;
    } catch (const std::exception& error) {
        std::exception_ptr current = std::current_exception();
        // An inner Guard has already offered this error to onError, which didn't handle it.
        // Rethrowing at once keeps the outer ones from offering it again.
        if (current == _reading.passedOn) throw;
        bool inList = _parent && _parent->_value.is_array();
        const auto& onError = Serializer().settings.onError;
        if (onError && onError({error, Path(), inList})) return false;
        _reading.passedOn = current;
        throw;
    }
}

void JsonReader::Read(const ValueKind& kind, void* value, JsonConverter* preferred) const {
    JsonConverter* converter = preferred ? preferred : _reading.converters.Find(kind, kind.Class());
    if (converter && converter->CanRead()) {
        converter->Read(*this, kind, value);
    } else {
        kind.Read(*this, value);
    }
}

void JsonReader::ReadKey(const ValueKind& kind, void* value) const {
    Json text = _key;
    // Takes over the parent and key of this reader, so errors show the same path. The key "5"
    // becomes a JSON string, from which Integer gets 5. The root has no parent, so this must not
    // be called on it.
    JsonReader key(*_parent, text, _key, NoIndex);
    key._isKey = true;
    key.Read(kind, value);
}

// Converts strings to numbers, because the keys of maps are always strings.
template <class T>
static std::optional<T> Parse(const Json& value) {
    if (!value.is_string()) return std::nullopt;
    const std::string& text = value.get_ref<const std::string&>();
    T number{};
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    // The whole text must be one number: "12a" leaves a rest, and a number too large for T sets
    // error.
    if (text.empty() || error != std::errc() || end != text.data() + text.size()) return std::nullopt;
    return number;
}

std::int64_t JsonReader::Integer() const {
    // is_number_integer is also true for unsigned values, so without this check
    // 9223372036854775808 would come out negative.
    bool tooLarge = _value.is_number_unsigned() && _value.get<std::uint64_t>() > std::numeric_limits<std::int64_t>::max();
    if (_value.is_number_integer() && !tooLarge) return _value.get<std::int64_t>();
    if (auto number = Parse<std::int64_t>(_value)) return *number;
    FailToken("a whole number");
}

std::uint64_t JsonReader::Unsigned() const {
    if (_value.is_number_unsigned()) return _value.get<std::uint64_t>();
    // Signed values from 0 are accepted too, while -1 goes on to the failure.
    if (_value.is_number_integer() && _value.get<std::int64_t>() >= 0) return _value.get<std::uint64_t>();
    if (auto number = Parse<std::uint64_t>(_value)) return *number;
    FailToken("a whole number from 0");
}

double JsonReader::Number() const {
    if (_value.is_number()) return _value.get<double>();
    if (auto number = Parse<double>(_value)) return *number;
    FailToken("a number");
}

bool JsonReader::Bool() const {
    if (_value.is_boolean()) return _value.get<bool>();
    // Each whole number except 0 is true, so 2 is too. A float such as 1.0 isn't accepted.
    if (_value.is_number_integer()) return _value != 0;
    // Accepts different cases, because spreadsheets write "TRUE".
    for (const char* name : {"true", "True", "TRUE"}) {
        if (_value == name) return true;
    }
    for (const char* name : {"false", "False", "FALSE"}) {
        if (_value == name) return false;
    }
    FailToken("true or false");
}

std::string JsonReader::Text() const {
    if (_value.is_string()) return _value.get_ref<const std::string&>();
    if (_value.is_null()) return "";
    // Gives 5 as "5" and true as "true". Strings must be returned before this, because dump would
    // add quotes and escapes.
    if (_value.is_primitive()) return _value.dump();
    FailToken("a text");
}

const Type* JsonReader::NamedType() const {
    if (!_value.is_object()) return nullptr;
    auto name = _value.find("$type");
    if (name == _value.end()) return nullptr;
    std::string typeName = Member("$type", *name).Text();
    try {
        return &Serializer().Binder().Find(typeName);
    } catch (const TypeNameError& error) {
        // Thrown again to add the result of DidYouMeanType and the path of the object that
        // contains "$type".
        throw TypeNameError(error.what() + DidYouMeanType(typeName), Path());
    }
}

}  // namespace Engine

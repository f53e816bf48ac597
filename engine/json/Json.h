#pragma once

#include <memory>
#include <nlohmann/json_fwd.hpp>
#include <stdexcept>
#include <string>
#include <string_view>

namespace Engine {

using Json = nlohmann::ordered_json;

// Thrown if a JSON text can't be read. The message ends with the path of the value: "… Path 'items[2].count'."
class JsonError : public std::runtime_error {
public:
    explicit JsonError(std::string_view message, std::string path = "");
    const std::string& Path() const { return _path; }

private:
    std::string _path;
};

// Thrown if the text contains a member that the object doesn't have.
class UnknownMemberError : public JsonError {
    using JsonError::JsonError;
};
// Thrown if "$type" names an unknown type, or one that doesn't fit the variable.
class TypeNameError : public JsonError {
    using JsonError::JsonError;
};

// The maximum depth of nested objects and lists, both for reading and for writing.
inline constexpr int JsonMaxDepth = 256;

// Parses a string up to its end or its first error. Unlike the library's own parser, its time per member doesn't grow with the size of an
// object, and it keeps members with the same name.
class JsonDocument {
public:
    explicit JsonDocument(std::string_view text);
    ~JsonDocument();

    const Json& Root() const { return *_root; }
    const std::string& Error() const { return _error; }  // empty if the string is valid JSON

private:
    std::unique_ptr<Json> _root;
    std::string _error;
};

// Returns the name of the value's kind, such as "StartObject", "Integer" or "String".
std::string_view TokenName(const Json& value);

}  // namespace Engine

#pragma once

#include <memory>
#include <nlohmann/json_fwd.hpp>
#include <stdexcept>
#include <string>
#include <string_view>

namespace Engine {

using Json = nlohmann::ordered_json;

// Something in a JSON text that can't be read. The message ends with the place: "… Path 'items[2].count'."
class JsonError : public std::runtime_error {
public:
    explicit JsonError(std::string_view message, std::string path = "");
    const std::string& Path() const { return _path; }

private:
    std::string _path;
};

// The text names a member that the object doesn't have.
class UnknownMemberError : public JsonError {
    using JsonError::JsonError;
};
// A "$type" that names no type, or none that fits there.
class TypeNameError : public JsonError {
    using JsonError::JsonError;
};

// Deeper nesting is an error, both in a text that is read and in one that is written.
inline constexpr int JsonMaxDepth = 256;

// Parses a string up to its end or its first error. Unlike the library's own parser, its time per member doesn't grow with the size of an
// object, and it keeps members with the same name.
class JsonDocument {
public:
    explicit JsonDocument(std::string_view text);
    ~JsonDocument();

    const Json& Root() const { return *_root; }
    const std::string& Error() const { return _error; }  // empty when all is well

private:
    std::unique_ptr<Json> _root;
    std::string _error;
};

// "StartObject", "Integer", "String", …
std::string_view TokenName(const Json& value);

}  // namespace Engine

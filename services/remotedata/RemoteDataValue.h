#pragma once

#include <nlohmann/json.hpp>

#include "engine/json/JsonSerializer.h"
#include "engine/math/Vector.h"

namespace Orvo::RemoteData {

// The path to a part of a value: names of members, and numbers of entries in lists, such as "shop[0]", "price".
using KeyTree = std::vector<std::string>;

// A switch with different values per platform: {"android": true, "ios": false, "other": true}.
struct PlatformDependentBool {
    static void Describe(Engine::TypeBuilder<PlatformDependentBool>& type);
    bool Value() const;
    bool Android = false, Ios = false, Other = false;
};

// A setting from remote data. It is always JSON, so strings have quotes.
class RemoteDataValue {
public:
    explicit RemoteDataValue(Engine::Json value) : _value(std::move(value)) {}

    const Engine::Json& JsonValue() const { return _value; }
    std::string StringValue() const { return _value.dump(-1, ' ', false, Engine::Json::error_handler_t::replace); }
    std::string PlainText() const;  // returns the value as text, without quotes and surrounding spaces

    // The following functions convert the value. The functions for numbers throw if it has another type.
    int IntValue() const { return Number<int>(); }
    std::int64_t LongValue() const { return Number<std::int64_t>(); }
    float FloatValue() const { return Number<float>(); }
    double DoubleValue() const { return Number<double>(); }
    bool BooleanValue() const;             // also accepts numbers such as 1 and 0, and a PlatformDependentBool
    Engine::Vector2 Vector2Value() const;  // (0, 0) if the value isn't a list with two entries

    // Returns the part of the value at this path, or null if it doesn't exist.
    std::optional<RemoteDataValue> TryGetChildValue(const KeyTree& tree) const;
    // Converts the value to T, in the same format as in save files. Logs an error and returns null if this fails.
    template <class T>
    std::optional<T> TryGetTypedValue() const {
        T value{};
        if (!TryPopulate(Engine::AnyValue::Of(value))) return std::nullopt;
        return value;
    }
    // Copies the members of the value into the target object. The target's other members aren't changed. Returns false and logs an error if the value
    // can't be read.
    bool TryPopulate(Engine::AnyValue target) const;

private:
    template <class T>
    T Number() const;

    Engine::Json _value;
};

}  // namespace Orvo::RemoteData

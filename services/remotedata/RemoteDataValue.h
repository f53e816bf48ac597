#pragma once

#include <nlohmann/json.hpp>

#include "engine/json/JsonSerializer.h"
#include "engine/math/Vector.h"

namespace Orvo::RemoteData {

// The names that lead to a part of a value.
using KeyTree = std::vector<std::string>;

// A switch that isn't the same everywhere: {"android": true, "ios": false, "other": true}.
struct PlatformDependentBool {
    static void Describe(Engine::TypeBuilder<PlatformDependentBool>& type);
    bool Value() const;
    bool Android = false, Ios = false, Other = false;
};

// A setting from outside, as it is read: always JSON, so a text has its quotes.
class RemoteDataValue {
public:
    explicit RemoteDataValue(Engine::Json value) : _value(std::move(value)) {}

    const Engine::Json& JsonValue() const { return _value; }
    std::string StringValue() const { return _value.dump(-1, ' ', false, Engine::Json::error_handler_t::replace); }
    std::string PlainText() const;  // without quotes, and without spaces around it

    // These throw where the value is none.
    int IntValue() const { return Number<int>(); }
    std::int64_t LongValue() const { return Number<std::int64_t>(); }
    float FloatValue() const { return Number<float>(); }
    double DoubleValue() const { return Number<double>(); }
    bool BooleanValue() const;  // also 1, 0 and the like, and what a PlatformDependentBool says
    Engine::Vector2 Vector2Value() const;

    // None where nothing goes by these names.
    std::optional<RemoteDataValue> TryGetChildValue(const KeyTree& tree) const;
    // By the rules of save files. None, and an error in the log, when it is something else.
    template <class T>
    std::optional<T> TryGetTypedValue() const {
        T value{};
        if (!TryPopulate(Engine::AnyValue::Of(value))) return std::nullopt;
        return value;
    }
    // What it doesn't name stays.
    bool TryPopulate(Engine::AnyValue target) const;

private:
    template <class T>
    T Number() const;

    Engine::Json _value;
};

}  // namespace Orvo::RemoteData

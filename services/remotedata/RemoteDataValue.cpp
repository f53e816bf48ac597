#include "services/remotedata/RemoteDataValue.h"

#include "engine/Log.h"
#include "framework/core/numbers/BooleanHelper.h"
#include "framework/saving/SaveSerializer.h"

namespace Orvo::RemoteData {

std::string RemoteDataValue::PlainText() const {
    std::string text = _value.is_string() ? _value.get<std::string>() : StringValue();
    std::erase(text, '"');
    constexpr const char* Blank = " \t\r\n";
    std::size_t first = text.find_first_not_of(Blank);
    return first == std::string::npos ? "" : text.substr(first, text.find_last_not_of(Blank) + 1 - first);
}

template <class T>
T RemoteDataValue::Number() const {
    if (!_value.is_number()) throw std::invalid_argument(fmt::format("'{}' is no number", StringValue()));
    if constexpr (std::is_integral_v<T>) {
        if (_value.is_number_unsigned() && _value.get<std::uint64_t>() > static_cast<std::uint64_t>(std::numeric_limits<T>::max())) {
            throw std::out_of_range(fmt::format("'{}' is too much", StringValue()));
        }
        double value = _value.get<double>();
        if (value != std::trunc(value)) throw std::invalid_argument(fmt::format("'{}' is no whole number", StringValue()));
        if (std::abs(value) > static_cast<double>(std::numeric_limits<T>::max())) throw std::out_of_range(fmt::format("'{}' is too much", StringValue()));
    }
    return _value.get<T>();
}
template int RemoteDataValue::Number() const;
template std::int64_t RemoteDataValue::Number() const;
template float RemoteDataValue::Number() const;
template double RemoteDataValue::Number() const;

bool RemoteDataValue::BooleanValue() const { return Utils::BooleanHelper::ToBoolean(StringValue()); }

Engine::Vector2 RemoteDataValue::Vector2Value() const {
    if (!_value.is_array() || _value.size() < 2) return {0, 0};
    return {RemoteDataValue(_value[0]).FloatValue(), RemoteDataValue(_value[1]).FloatValue()};
}

std::optional<RemoteDataValue> RemoteDataValue::TryGetChildValue(const KeyTree& tree) const {
    const Engine::Json* value = &_value;
    for (const std::string& name : tree) {
        auto found = value->is_object() ? value->find(name) : value->end();
        if (found == value->end()) return std::nullopt;
        value = &*found;
    }
    return RemoteDataValue(*value);
}

bool RemoteDataValue::TryPopulate(Engine::AnyValue target) const {
    return Engine::Guarded(fmt::format("The remote value {}", StringValue()),
                           [&] { Saving::SaveSerializer::Global().PopulateTree(_value, target); });
}

}  // namespace Orvo::RemoteData

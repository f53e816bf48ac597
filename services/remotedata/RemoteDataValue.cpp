#include "services/remotedata/RemoteDataValue.h"

#include "engine/Application.h"
#include "engine/Log.h"
#include "framework/core/numbers/BooleanHelper.h"
#include "framework/core/platform/PlatformNames.h"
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
        constexpr double Limit = -static_cast<double>(std::numeric_limits<T>::min());  // the first value that is too large
        double value = _value.get<double>();
        if (value != std::trunc(value)) throw std::invalid_argument(fmt::format("'{}' isn't a whole number", StringValue()));
        bool isInRange = _value.is_number_float()      ? value >= -Limit && value < Limit
                         : _value.is_number_unsigned() ? std::in_range<T>(_value.get<std::uint64_t>())
                                                       : std::in_range<T>(_value.get<std::int64_t>());
        if (!isInRange) throw std::out_of_range(fmt::format("'{}' is too much", StringValue()));
    }
    return _value.get<T>();
}
template int RemoteDataValue::Number() const;
template std::int64_t RemoteDataValue::Number() const;
template float RemoteDataValue::Number() const;
template double RemoteDataValue::Number() const;

bool RemoteDataValue::BooleanValue() const {
    if (!_value.is_object()) return Utils::BooleanHelper::ToBoolean(StringValue());
    return Saving::SaveSerializer::Global().ReadTree<PlatformDependentBool>(_value).Value();
}

bool PlatformDependentBool::Value() const {
    const std::string& platform = Engine::Application::Platform;
    return platform == Utils::PlatformNames::Android ? Android : platform == Utils::PlatformNames::Ios ? Ios : Other;
}
void PlatformDependentBool::Describe(Engine::TypeBuilder<PlatformDependentBool>& type) {
    type.Saved<&PlatformDependentBool::Android, &PlatformDependentBool::Ios, &PlatformDependentBool::Other>();
}

Engine::Vector2 RemoteDataValue::Vector2Value() const {
    if (!_value.is_array() || _value.size() < 2) return {0, 0};
    return {RemoteDataValue(_value[0]).FloatValue(), RemoteDataValue(_value[1]).FloatValue()};
}

std::optional<RemoteDataValue> RemoteDataValue::TryGetChildValue(const KeyTree& tree) const {
    std::string path;  // in the form "/shop/0/price"
    for (char letter : fmt::format("{}", fmt::join(tree, "."))) {
        if (letter == '.' || letter == '[') path += '/';
        else if (letter != ']') path += letter;
    }
    if (path.empty()) return *this;
    Engine::Json::json_pointer place("/" + path);
    return _value.contains(place) ? std::optional(RemoteDataValue(_value[place])) : std::nullopt;
}

bool RemoteDataValue::TryPopulate(Engine::AnyValue target) const {
    return Engine::Guarded(fmt::format("Reading the remote value {}", StringValue()),
                           [&] { Saving::SaveSerializer::Global().PopulateTree(_value, target); });
}

}  // namespace Orvo::RemoteData

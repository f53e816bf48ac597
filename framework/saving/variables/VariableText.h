#pragma once

#include <fmt/format.h>

#include "engine/math/Vector.h"
#include "engine/types/EnumNames.h"
#include "framework/core/time/DateTime.h"

namespace Orvo::DataStructures {

// Converts values to text for displays and logs. format is a pattern for numbers, such as "0.00" or "#,##0", which is independent of the
// language. Other types ignore it.
class VariableText {
public:
    // Returns a message for designers if a pattern has no digits, or an empty string.
    static std::string FindMistakeIn(std::string_view format);
    static std::string Of(bool value, std::string_view format) { return value ? "True" : "False"; }
    static std::string Of(const std::string& value, std::string_view format) { return value; }
    static std::string Of(const DateTime& value, std::string_view format) { return value.ToShortText(); }
    static std::string Of(const Engine::Vector2& value, std::string_view format) { return fmt::format("({:.2f}, {:.2f})", value.x, value.y); }
    static std::string Of(const Engine::Vector3& value, std::string_view format) {
        return fmt::format("({:.2f}, {:.2f}, {:.2f})", value.x, value.y, value.z);
    }

    template <class T>
    static std::string Of(const T& value, std::string_view format) {
        if constexpr (std::is_enum_v<T>) return std::string(Engine::EnumText(value));
        else if constexpr (std::is_integral_v<T>) return format.empty() ? fmt::to_string(value) : OfNumber(static_cast<double>(value), format);
        else if constexpr (std::is_floating_point_v<T>) return OfNumber(value, format.empty() ? "0.00" : format);
        else if constexpr (requires { value.begin(); }) return OfList(value, format);
        else if constexpr (requires { value.first; }) return Of(value.first, format) + "=" + Of(value.second, format);
        else if constexpr (requires { value.ToString(); }) return value.ToString();
        else return "";
    }

private:
    static std::string OfNumber(double value, std::string_view pattern);
    static std::string OfList(const auto& list, std::string_view format) {
        std::string text;
        for (const auto& item : list) text += (text.empty() ? "" : ", ") + Of(item, format);
        return text;
    }
};

}  // namespace Orvo::DataStructures

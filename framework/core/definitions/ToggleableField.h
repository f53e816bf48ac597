#pragma once

#include <memory>
#include <optional>

#include "engine/Fwd.h"

namespace Orvo::Utils {

// A value that designers can disable without deleting it. In saves: {"HasValue":true,"Value":2.5}.
template <class T>
class ToggleableField {
public:
    static void Describe(Engine::TypeBuilder<ToggleableField>& type) {
        type.template Field<&ToggleableField::IsToggled>();
        type.template Field<&ToggleableField::Field>().FormerName("reference");
        type.Saved("HasValue", &ToggleableField::IsToggled);
        type.Saved("Value", &ToggleableField::Field);
    }

    ToggleableField() = default;
    ToggleableField(T field, bool isToggled = false) : Field(std::move(field)), IsToggled(isToggled) {}
    ToggleableField(const std::optional<T>& value) : Field(value.value_or(T())), IsToggled(value.has_value()) {}

    // Returns the value even if it is disabled.
    const T& Value() const { return Field; }
    operator const T&() const { return Field; }
    // Return nullopt or a default value if the field is disabled.
    std::optional<T> ToNullable() const { return IsToggled ? std::optional(Field) : std::nullopt; }
    T EvaluateField() const { return IsToggled ? Field : T(); }

    T Field{};
    bool IsToggled = false;
};

// An object of T or a derived class that designers can disable without deleting it.
template <class T>
using ToggleableReference = ToggleableField<std::shared_ptr<T>>;

}  // namespace Orvo::Utils

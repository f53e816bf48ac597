#pragma once

#include <memory>
#include <optional>

#include "engine/types/TypeFwd.h"

namespace Orvo::Utils {

// A value that designers may switch off without losing it. In saves it is {"HasValue":true,"Value":2.5}.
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

    // The value whether it applies or not.
    const T& Value() const { return Field; }
    operator const T&() const { return Field; }
    // None, or the default, when it is switched off.
    std::optional<T> ToNullable() const { return IsToggled ? std::optional(Field) : std::nullopt; }
    T EvaluateField() const { return IsToggled ? Field : T(); }

    T Field{};
    bool IsToggled = false;
};

// The same for an object of T or any class derived from it.
template <class T>
using ToggleableReference = ToggleableField<std::shared_ptr<T>>;

}  // namespace Orvo::Utils

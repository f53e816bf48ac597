/*
 * Chooses between a default value and overrides each time the value is read. GetValue asks the
 * conditions of the entries in list order and stops at the first that holds, so the order of the
 * entries is their priority. Nothing is cached, so two reads can give different values.
 */
#pragma once

#include <algorithm>
#include <memory>
#include <vector>

#include "engine/Fwd.h"
#include "framework/core/definitions/ICondition.h"

namespace Orvo::Conditions {

// A default value and a list of overrides with conditions. The first override whose condition holds is used.
template <class T>
class OverridableField {
public:
    class Entry {
    public:
        static void Describe(Engine::TypeBuilder<Entry>& type) {
            type.Both("Condition", &Entry::_condition);
            type.Both("Value", &Entry::_value);
        }
        Entry() = default;
        Entry(std::shared_ptr<ICondition> condition, T value) : _condition(std::move(condition)), _value(std::move(value)) {}
        const ICondition* Condition() const { return _condition.get(); }
        const T& Value() const { return _value; }

    private:
        std::shared_ptr<ICondition> _condition;
        T _value{};
    };

    static void Describe(Engine::TypeBuilder<OverridableField>& type) {
        type.Field("default", &OverridableField::_defaultValue).FormerName("defaultValue");
        type.Field("overrides", &OverridableField::_conditionalOverrides).FormerName("conditionalOverrides");
        type.Saved("default", &OverridableField::_defaultValue);
        type.Saved("overrides", &OverridableField::_conditionalOverrides);
    }

    // Not explicit, so a plain value converts to a field without overrides.
    OverridableField(T defaultValue = {}, std::vector<Entry> overrides = {})
        : _defaultValue(std::move(defaultValue)), _conditionalOverrides(std::move(overrides)) {}

    // The reference points into this field, so it is valid only while the field exists and its
    // entries stay in place. Example: the default is 5 and the overrides are 7 without a
    // condition, 8 with a false one and 9 with a true one. The result is 9.
    const T& GetValue() const {
        auto applies = [](const Entry& entry) { return entry.Condition() && entry.Condition()->Evaluate(); };
        auto found = std::ranges::find_if(_conditionalOverrides, applies);
        return found == _conditionalOverrides.end() ? _defaultValue : found->Value();
    }
    operator const T&() const { return GetValue(); }
    // Counts the entries that have a condition, whether or not it holds. In the example above,
    // this gives 2 of 3.
    int GetOverrideCount() const { return std::ranges::count_if(_conditionalOverrides, &Entry::Condition); }

private:
    T _defaultValue;
    std::vector<Entry> _conditionalOverrides;
};

}  // namespace Orvo::Conditions

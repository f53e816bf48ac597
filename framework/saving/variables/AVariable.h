#pragma once

#include <any>

#include "engine/callbacks/Listeners.h"
#include "framework/core/definitions/EnhancedDataSheet.h"
#include "framework/saving/variables/VariableText.h"

namespace Orvo::DataStructures {

// A value in a data sheet, which several features can share without knowing each other. AVariable<> is the base for all types.
template <class T = void>
class AVariable;

template <>
class AVariable<void> : public Core::EnhancedDataSheet {
public:
    // Notifies listeners that can handle variables of any type. They are called after the listeners of OnChangedEvent.
    Engine::Listeners<Engine::Action<AVariable<>&>> OnBaseChangedEvent;

    virtual std::any GetObjectValue() = 0;
    virtual void SetObjectValue(const std::any& value) = 0;  // throws if the type is wrong
    virtual std::string ToString(std::string_view format = "") = 0;
    // Notifies all listeners even if the value is unchanged.
    virtual void ForceUpdate() = 0;
    // Removes all listeners and resets the value in memory.
    virtual void Clear() = 0;
};

template <class T>
class AVariable : public AVariable<> {
public:
    using Listener = Engine::Action<AVariable&>;
    Engine::Listeners<Listener> OnChangedEvent;

    virtual const T& GetValue() = 0;
    // Sets the value. Notifies the listeners if the new value differs from the old one.
    virtual void SetValue(T value) = 0;

    // Calls the listener now and after each change. Registering it again replaces the first registration.
    void RegisterAutoUpdate(const Listener& listener) {
        UnregisterAutoUpdate(listener);
        OnChangedEvent.Add(listener);
        listener(*this);
    }
    void UnregisterAutoUpdate(const Listener& listener) { OnChangedEvent.Remove(listener); }

    std::any GetObjectValue() override { return GetValue(); }
    void SetObjectValue(const std::any& value) override { SetValue(std::any_cast<T>(value)); }
    std::string ToString(std::string_view format = "") override { return VariableText::Of(GetValue(), format); }
    void ForceUpdate() override { DispatchChangeEvent(); }
    void Clear() override {
        OnChangedEvent.Clear();
        OnBaseChangedEvent.Clear();
    }

protected:
    void OnDisable() override {
        EnhancedDataSheet::OnDisable();
        Clear();
    }
    virtual void DispatchChangeEvent() {
        OnChangedEvent.Call(*this);
        OnBaseChangedEvent.Call(*this);
    }

    // Treats NaN as equal to NaN, since setting it again would otherwise always be a change.
    static bool AreEqual(const T& a, const T& b) {
        if constexpr (std::is_floating_point_v<T>) return a == b || (a != a && b != b);
        else return a == b;
    }

    T _value{};
};

}  // namespace Orvo::DataStructures

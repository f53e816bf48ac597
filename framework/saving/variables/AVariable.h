#pragma once

#include <any>

#include "engine/callbacks/Listeners.h"
#include "framework/core/definitions/EnhancedDataSheet.h"
#include "framework/saving/variables/VariableText.h"

namespace Orvo::DataStructures {

// A value as a data sheet: designers hand the same sheet to whoever sets it and to whoever follows it, and these need not know
// each other. AVariable<> is what can be said of one whatever its type.
template <class T = void>
class AVariable;

template <>
class AVariable<void> : public Core::EnhancedDataSheet {
public:
    // For those who don't know the type; they hear of a change after those who do.
    Engine::Listeners<Engine::Action<AVariable<>&>> OnBaseChangedEvent;

    virtual std::any GetObjectValue() = 0;
    virtual void SetObjectValue(const std::any& value) = 0;  // throws for one of another type
    virtual std::string ToString(std::string_view format = "") = 0;
    // Tells everyone, though nothing has changed.
    virtual void ForceUpdate() = 0;
    // Drops the listeners and whatever else belongs to this run of the game.
    virtual void Clear() = 0;
};

template <class T>
class AVariable : public AVariable<> {
public:
    using Listener = Engine::Action<AVariable&>;
    Engine::Listeners<Listener> OnChangedEvent;

    virtual const T& GetValue() = 0;
    // Tells the listeners when it is another value.
    virtual void SetValue(T value) = 0;

    // Calls the listener now and after each change, however often it is registered.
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

    // Not a number equals itself here, or setting it would always be a change.
    static bool AreEqual(const T& a, const T& b) {
        if constexpr (std::is_floating_point_v<T>) return a == b || (a != a && b != b);
        else return a == b;
    }

    T _value{};
};

}  // namespace Orvo::DataStructures

#pragma once

#include "framework/saving/variables/AVariable.h"

namespace Orvo::DataStructures {

// A variable that starts with the value from designers' data each time the game is started.
template <class T>
class ASimpleVariable : public AVariable<T> {
public:
    static void Describe(auto& type) { type.template Field<&ASimpleVariable::_initialValue>(); }

    // Receives the variable and its previous value.
    using OnValueChangedDelegate = Engine::Action<AVariable<T>&, T>;
    Engine::Listeners<OnValueChangedDelegate> OnValueChangedEvent;

    const T& GetValue() override { return this->_value; }
    void SetValue(T value) override {
        if (this->AreEqual(value, this->_value)) return;
        T oldValue = std::exchange(this->_value, std::move(value));
        DispatchChangeEvent(oldValue);
    }

    const T& InitialValue() const { return _initialValue; }
    void SetInitialValue(T value) { _initialValue = std::move(value); }

    // Calls the callback immediately with the current value, and after each change with the previous value. Callbacks that receive only the variable
    // can be registered as well.
    using AVariable<T>::RegisterAutoUpdate;
    using AVariable<T>::UnregisterAutoUpdate;
    void RegisterAutoUpdate(const OnValueChangedDelegate& callback) {
        UnregisterAutoUpdate(callback);
        OnValueChangedEvent.Add(callback);
        callback(*this, this->GetValue());
    }
    void UnregisterAutoUpdate(const OnValueChangedDelegate& callback) { OnValueChangedEvent.Remove(callback); }

    void ForceUpdate() override { DispatchChangeEvent(T(this->GetValue())); }
    void Clear() override {
        AVariable<T>::Clear();
        OnValueChangedEvent.Clear();
        ApplyInitialValue();
    }

protected:
    void PlayModeStarted() override { ApplyInitialValue(); }
    void ApplyInitialValue() { this->_value = _initialValue; }

    using AVariable<T>::DispatchChangeEvent;
    virtual void DispatchChangeEvent(const T& oldValue) {
        DispatchChangeEvent();
        OnValueChangedEvent.Call(*this, oldValue);
    }

private:
    T _initialValue{};
};

}  // namespace Orvo::DataStructures

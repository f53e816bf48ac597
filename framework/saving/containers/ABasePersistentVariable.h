#pragma once

#include "engine/json/JsonSerializer.h"
#include "framework/saving/containers/APersistentDataContainer.h"
#include "framework/saving/variables/AVariable.h"

namespace Orvo::Saving {

// A variable whose value is saved in a data-container file. The value is read when it is first needed. Call SetDirty after a change to save
// it; see docs/saving.md.
template <class T>
class ABasePersistentVariable : public DataStructures::AVariable<T>, public APersistentDataContainer {
public:
    static void Describe(auto& type) { APersistentDataContainer::Describe(type); }

    const T& GetValue() override {
        EnsureLoaded();
        return this->_value;
    }
    void SetValue(T value) override {
        if (this->AreEqual(GetValue(), value)) return;
        this->_value = std::move(value);
        OnValueReplaced();
        NotifyReplaced();
        this->DispatchChangeEvent();
    }
    void SetValue(T value, DirtyFlag flag) {
        try {
            SetValue(std::move(value));
        } catch (...) {
            SetDirty(flag);  // a listener has thrown, but the value has changed and must be saved
            throw;
        }
        SetDirty(flag);
    }

    std::string ToString(std::string_view format = "") override {
        return IsValueValid() ? DataStructures::AVariable<T>::ToString(format) : "##_INVALID_VALUE_##";
    }
    void Clear() override {
        DataStructures::AVariable<T>::Clear();
        ForgetData();
        OnDirtyChangeEvent.Clear();
    }

protected:
    virtual T GetDefaultValue() = 0;

    void PlayModeStarted() override { LoadOnEnable(); }

    std::string SerializeData(const Engine::JsonSerializer& serializer) override { return serializer.Write(this->_value); }
    void ParseData(std::string_view data, const Engine::JsonSerializer& serializer) override { this->_value = serializer.Read<T>(data); }
    void TakeDefaultValue() override { this->_value = GetDefaultValue(); }
    void DropValue() override { this->_value = T(); }
};

namespace SavedVariablesExtensions {

// Sets the value. If the variable is saved to a file, also sets its dirty flag. Does nothing if the variable already has this value.
template <class T>
void SetValueAndDirty(DataStructures::AVariable<T>& variable, std::type_identity_t<T> value, DirtyFlag flag) {
    if (variable.GetValue() == value) return;
    if (auto* saved = Engine::As<ABasePersistentVariable<T>>(&variable)) saved->SetValue(std::move(value), flag);
    else variable.SetValue(std::move(value));
}

}  // namespace SavedVariablesExtensions

}  // namespace Orvo::Saving

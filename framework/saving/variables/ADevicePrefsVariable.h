#pragma once

#include "engine/Log.h"
#include "framework/saving/variables/ASimpleVariable.h"
#include "framework/saving/variables/IPersistentVariable.h"

namespace Orvo::DataStructures {

std::string DevicePrefsKey(std::string_view uniqueSaveID);

// A variable that belongs to the device, such as a switch of the settings: it is kept among the preferences and not in the
// player's saves. Its initial value counts until another one is stored.
template <class T>
class ADevicePrefsVariable : public ASimpleVariable<T>, public Saving::IPersistentVariable {
public:
    static void Describe(auto& type) {
        ASimpleVariable<T>::Describe(type);
        type.template Fields<&ADevicePrefsVariable::_uniqueSaveID, &ADevicePrefsVariable::_loadMode>();
    }

    std::string SaveID() const override { return DevicePrefsKey(_uniqueSaveID); }
    bool IsValueValid() const { return _isValueValid; }

    // Writes the value to the device at once.
    virtual void SaveValue() = 0;
    // Only called when there is an entry; throws when that can't be read.
    virtual T LoadValue() = 0;

    const T& GetValue() override {
        if (!_isValueValid) Load();
        return this->_value;
    }
    void SetValue(T value) override {
        GetValue();  // or what is stored would pass for unchanged
        ASimpleVariable<T>::SetValue(std::move(value));
    }
    // The stored entry stays.
    void Clear() override {
        ASimpleVariable<T>::Clear();
        _isValueValid = false;
    }

protected:
    void PlayModeStarted() override {
        if (_loadMode == Saving::PersistentVariableLoadMode::OnEnable) GetValue();
    }

private:
    void Load();

    std::string _uniqueSaveID;
    Saving::PersistentVariableLoadMode _loadMode = Saving::PersistentVariableLoadMode::OnDemand;
    bool _isValueValid = false;
};

bool HasDevicePrefs(const std::string& key);

template <class T>
void ADevicePrefsVariable<T>::Load() {
    this->ApplyInitialValue();
    _isValueValid = true;
    if (HasDevicePrefs(SaveID())) Engine::Guarded(SaveID(), [&] { this->_value = LoadValue(); });
}

}  // namespace Orvo::DataStructures

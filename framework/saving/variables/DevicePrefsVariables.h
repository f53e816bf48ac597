#pragma once

#include <tsl/ordered_map.h>

#include "engine/Log.h"
#include "framework/saving/variables/ASimpleVariable.h"
#include "framework/saving/variables/IPersistentVariable.h"

namespace Orvo::DataStructures {

std::string DevicePrefsKey(std::string_view uniqueSaveID);

// A variable that belongs to the device, such as a setting. It is stored in the device's preferences instead of the player's save. If
// nothing is stored, it has its initial value.
template <class T>
class ADevicePrefsVariable : public ASimpleVariable<T>, public Saving::IPersistentVariable {
public:
    static void Describe(auto& type) {
        ASimpleVariable<T>::Describe(type);
        type.template Fields<&ADevicePrefsVariable::_uniqueSaveID, &ADevicePrefsVariable::_loadMode>();
    }

    std::string SaveID() const override { return DevicePrefsKey(_uniqueSaveID); }
    bool IsValueValid() const { return _isValueValid; }

    // Writes the value to the preferences immediately.
    virtual void SaveValue() = 0;
    // Returns the stored value. Throws if it can't be read. Only called if there is an entry.
    virtual T LoadValue() = 0;

    const T& GetValue() override {
        if (!_isValueValid) Load();
        return this->_value;
    }
    void SetValue(T value) override {
        GetValue();  // loads the stored value first, so that the comparison detects a change
        ASimpleVariable<T>::SetValue(std::move(value));
    }
    // Removes all listeners and resets the value in memory. The stored entry isn't deleted, so the next GetValue reads it again.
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

// A single value, which is stored after each change unless designers disable that.
template <class T>
class ADevicePrefsStructVariable : public ADevicePrefsVariable<T> {
public:
    static void Describe(auto& type) {
        ADevicePrefsVariable<T>::Describe(type);
        type.template Field<&ADevicePrefsStructVariable::_autoSave>();
    }
    bool AutoSave() const { return _autoSave; }

    void SaveValue() override;
    T LoadValue() override;

protected:
    using ADevicePrefsVariable<T>::DispatchChangeEvent;
    void DispatchChangeEvent(const T& oldValue) override {
        if (_autoSave) SaveValue();
        ADevicePrefsVariable<T>::DispatchChangeEvent(oldValue);
    }

private:
    bool _autoSave = true;
};

class DevicePrefsBoolVariable : public ADevicePrefsStructVariable<bool> {};
class DevicePrefsIntVariable : public ADevicePrefsStructVariable<int> {};
class DevicePrefsFloatVariable : public ADevicePrefsStructVariable<float> {};
class DevicePrefsStringVariable : public ADevicePrefsStructVariable<std::string> {};
class DevicePrefsDateTimeVariable : public ADevicePrefsStructVariable<DateTime> {};

// A list of values. It is only stored when SaveValue is called. The items must not contain SEPARATOR.
template <class TList>
class ADevicePrefsListVariable : public ADevicePrefsVariable<TList> {
public:
    static constexpr char SEPARATOR = ';';
    void SaveValue() override;
    TList LoadValue() override;
};

class DevicePrefsIntListVariable : public ADevicePrefsListVariable<std::vector<int>> {};
class DevicePrefsFloatListVariable : public ADevicePrefsListVariable<std::vector<float>> {};
class DevicePrefsStringListVariable : public ADevicePrefsListVariable<std::vector<std::string>> {};

// A map that is stored as a text such as "gold=3,gems=5". Keys must not contain the characters "=" and ",".
class DevicePrefsDictionaryIntByStringVariable : public ADevicePrefsVariable<tsl::ordered_map<std::string, int>> {
public:
    static constexpr char KEY_SEPARATOR = ',';
    static constexpr char VALUE_SEPARATOR = '=';
    void SaveValue() override;
    tsl::ordered_map<std::string, int> LoadValue() override;
};

}  // namespace Orvo::DataStructures

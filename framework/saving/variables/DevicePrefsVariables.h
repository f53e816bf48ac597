#pragma once

#include <tsl/ordered_map.h>

#include "framework/saving/variables/ADevicePrefsVariable.h"

namespace Orvo::DataStructures {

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

// A list of values, which is only stored by SaveValue. The items must not contain the separator.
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

// Stored as "gold=3,gems=5". Keys must not contain either separator.
class DevicePrefsDictionaryIntByStringVariable : public ADevicePrefsVariable<tsl::ordered_map<std::string, int>> {
public:
    static constexpr char KEY_SEPARATOR = ',';
    static constexpr char VALUE_SEPARATOR = '=';
    void SaveValue() override;
    tsl::ordered_map<std::string, int> LoadValue() override;
};

}  // namespace Orvo::DataStructures

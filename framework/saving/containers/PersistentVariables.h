#pragma once

#include "framework/core/time/UDateTime.h"
#include "framework/saving/containers/ABasePersistentVariable.h"

namespace Orvo::Saving {

// A variable with a single saved value. If autoSave is true, each change sets the dirty flag.
template <class T>
class APersistentStructVariable : public ABasePersistentVariable<T> {
public:
    static void Describe(auto& type) {
        ABasePersistentVariable<T>::Describe(type);
        type.template Fields<&APersistentStructVariable::_defaultValue, &APersistentStructVariable::_autoSave,
                             &APersistentStructVariable::_autoSaveFlag>();
        type.Saved("DefaultValue", &APersistentStructVariable::_defaultValue);
    }

    const T& DefaultValue() const { return _defaultValue; }
    void SetDefaultValue(T value) { _defaultValue = std::move(value); }
    bool AutoSave() const { return _autoSave; }
    DirtyFlag AutoSaveFlag() const { return _autoSaveFlag; }
    operator const T&() { return this->GetValue(); }

protected:
    T GetDefaultValue() override { return _defaultValue; }
    void DispatchChangeEvent() override {
        if (_autoSave) this->SetDirty(_autoSaveFlag);
        ABasePersistentVariable<T>::DispatchChangeEvent();
    }

    T _defaultValue{};  // the value for new players

private:
    bool _autoSave = false;                             // saves each change automatically
    DirtyFlag _autoSaveFlag = DirtyFlag::OnEndOfFrame;  // when automatic changes are saved
};

// A number that can be counted up and down: ++*_gamesPlayed;
template <class T>
class APersistentCounterVariable : public APersistentStructVariable<T> {
public:
    APersistentCounterVariable& operator++() {
        this->SetValue(this->GetValue() + 1);
        return *this;
    }
    APersistentCounterVariable& operator--() {
        this->SetValue(this->GetValue() - 1);
        return *this;
    }
};

class PersistentBoolVariable : public APersistentStructVariable<bool> {};
class PersistentIntVariable : public APersistentCounterVariable<int> {};
class PersistentLongVariable : public APersistentCounterVariable<std::int64_t> {};
class PersistentFloatVariable : public APersistentStructVariable<float> {};
class PersistentDoubleVariable : public APersistentStructVariable<double> {};
class PersistentStringVariable : public APersistentStructVariable<std::string> {};

// A variable for a date and time, saved with a precision of one second and without a time zone. The default is the start of 1970.
class PersistentDateTimeVariable : public APersistentStructVariable<DateTime> {
public:
    PersistentDateTimeVariable() { _defaultValue = DataStructures::UDateTime(); }

protected:
    std::string SerializeData(const Engine::JsonSerializer& serializer) override;
    void ParseData(std::string_view data, const Engine::JsonSerializer& serializer) override;
};

// A variable for an object of any described class. After a change in the object, call SetDirty on the variable.
template <class T>
class APersistentVariable : public ABasePersistentVariable<std::shared_ptr<T>> {
protected:
    std::shared_ptr<T> GetDefaultValue() override {
        if constexpr (std::is_abstract_v<T>) return nullptr;
        else return std::make_shared<T>();
    }
    void ParseData(std::string_view data, const Engine::JsonSerializer& serializer) override {
        auto value = serializer.Read<std::shared_ptr<T>>(data);
        if (!value) throw std::invalid_argument("The value is null");
        this->_value = std::move(value);
    }
};

// Base of objects that are the value of a variable and forward SetDirty to it.
class APersistentVariableSaveObjectDirty : public Engine::Tracked, public IDirtyFlag {
public:
    ~APersistentVariableSaveObjectDirty() override = default;

    // Set, clear and return the dirty flag of the variable. Without a variable, SetDirty and ClearDirty do nothing.
    void SetDirty(DirtyFlag flag = DirtyFlag::Manual) override;
    void ClearDirty() override;
    DirtyFlag DirtyFlagValue() const override;

    // Sets the initial values of a new object that isn't in the file yet.
    virtual void WriteDefaults() {}
    // Called when the variable drops its value, but not when another object replaces it.
    virtual void Dispose() { _persistentDataContainer = nullptr; }

    IPersistentDataContainer* PersistentDataContainer() const { return _persistentDataContainer.Get(); }
    void SetPersistentDataContainer(IPersistentDataContainer* variable) { _persistentDataContainer = variable; }

private:
    Engine::Ref<IPersistentDataContainer> _persistentDataContainer;
};

template <class T>
class APersistentVariableDirty : public APersistentVariable<T> {
protected:
    void TakeDefaultValue() override {
        APersistentVariable<T>::TakeDefaultValue();
        if (this->_value) this->_value->WriteDefaults();
    }
    void OnValueReplaced() override {
        if (this->_value) this->_value->SetPersistentDataContainer(this);
    }
    void DropValue() override {
        if (this->_value) this->_value->Dispose();
        APersistentVariable<T>::DropValue();
    }
};

template <class T>
class PersistentListSaveObject : public APersistentVariableSaveObjectDirty {
public:
    static void Describe(auto& type) { type.Saved("L", &PersistentListSaveObject::List).Replace(); }

    std::vector<T> List;
};

// A saved list:
//
//     _seenSkins->GetValue()->List.push_back(skin);
//     _seenSkins->SetDirty(DirtyFlag::OnEndOfFrame);
template <class T>
class APersistentListVariable : public APersistentVariableDirty<PersistentListSaveObject<T>> {
public:
    static void Describe(auto& type) {
        APersistentVariableDirty<PersistentListSaveObject<T>>::Describe(type);
        type.template Field<&APersistentListVariable::_initialValue>();
    }
    operator std::vector<T>&() { return this->GetValue()->List; }

protected:
    std::shared_ptr<PersistentListSaveObject<T>> GetDefaultValue() override {
        auto value = std::make_shared<PersistentListSaveObject<T>>();
        value->List = _initialValue;
        return value;
    }

private:
    std::vector<T> _initialValue;  // the value for new players
};

class PersistentIntListVariable : public APersistentListVariable<int> {};
class PersistentLongListVariable : public APersistentListVariable<std::int64_t> {};
class PersistentFloatListVariable : public APersistentListVariable<float> {};
class PersistentDoubleListVariable : public APersistentListVariable<double> {};
class PersistentStringListVariable : public APersistentListVariable<std::string> {};

}  // namespace Orvo::Saving

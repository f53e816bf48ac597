#pragma once

#include "framework/saving/containers/DataContainerDefinition.h"
#include "framework/saving/containers/IPersistentDataContainer.h"

namespace Orvo::Saving {

// The part of a persistent variable that doesn't depend on its type: its entry in a file and its dirty flag.
class APersistentDataContainer : public IPersistentDataContainer {
public:
    static void Describe(auto& type) {
        type.template Fields<&APersistentDataContainer::_saveID, &APersistentDataContainer::_dataContainerDefinition,
                             &APersistentDataContainer::_loadMode, &APersistentDataContainer::_serializeIndented>();
    }

    std::string SaveID() const override { return _saveID; }
    DataContainerDefinition* ContainerDefinition() const { return _dataContainerDefinition.Get(); }
    // Sets the ID and the file of a variable that is created at runtime.
    void SetPlace(std::string saveID, DataContainerDefinition& file);

    // Sets the data sheets to which the value can refer, except definitions, which need no entry. Call this before the value is read.
    void SetDataSheets(std::shared_ptr<const DataSheetDictionary> dataSheets) { _dataSheets = std::move(dataSheets); }

    // Returns true if the file contains a readable value. Reads the value if necessary.
    bool IsStored();
    // Returns true if the value in memory can be used, because it was read from the file or set.
    bool IsValueValid() const { return _isValueValid; }

    // Raises the dirty flag, so that the value is saved. Ignores a flag that isn't higher than the current one.
    void SetDirty(DirtyFlag flag = DirtyFlag::Manual) override;
    void ClearDirty() override;
    DirtyFlag DirtyFlagValue() const override { return _dirtyFlag; }

    std::optional<std::string> TrySerializeData() override;
    SaveRead TryLoadDataFromExternalString(std::string_view data, DirtyFlag flag) override;
    void StartOver() override;
    // Removes the variable from its file and resets the value in memory.
    void ForgetData();

protected:
    virtual std::string SerializeData(const Engine::JsonSerializer& serializer) = 0;
    // Reads the value from `data`. If the text can't be read, throws and keeps the current value.
    virtual void ParseData(std::string_view data, const Engine::JsonSerializer& serializer) = 0;
    virtual void TakeDefaultValue() = 0;
    // Called after the value was read, set or reset to its default.
    virtual void OnValueReplaced() {}
    // Called if the new value replaces one that other code may already have used.
    virtual void NotifyReplaced() {}
    virtual void DropValue() = 0;

    void EnsureLoaded() {
        if (!_isValueValid) LoadValue();
    }
    void LoadOnEnable();

private:
    // Returns the storage and registers this variable there. If designers have assigned no file, logs an error and returns null.
    DataContainerStorage* Storage();
    void LoadValue();
    // Reads the value from the file. Returns false if that isn't possible. If parts of the value can't be read, keeps a backup of the text, and takes
    // these parts from the previous save if it contains them.
    bool TryParse(DataContainerStorage& storage);
    // Reads the value from the previous save. If `unread` isn't empty, takes only the members at these paths from the previous save, and all others
    // from `text`. If that isn't possible, because they belong to elements of a list, takes the whole value.
    bool TryMend(DataContainerStorage& storage, const std::string& text, const std::vector<std::string>& unread);
    // Reads the value from `text`, and returns how many parts are unreadable. Returns null and keeps the current value if nothing can be read.
    std::optional<int> CountProblems(const std::string& text);

    std::string _saveID;                                            // the name of the value in its file; must be unique, and must never change
    Engine::Ref<DataContainerDefinition> _dataContainerDefinition;  // the file that contains the value
    PersistentVariableLoadMode _loadMode = PersistentVariableLoadMode::OnDemand;  // when the value is read
    bool _serializeIndented = false;                                              // writes the value with line breaks, which is easier to read
    bool _isValueValid = false;
    DirtyFlag _dirtyFlag = DirtyFlag::NoChange;
    std::shared_ptr<const DataSheetDictionary> _dataSheets;
    Engine::Ref<DataContainerStorage> _storage;  // null while this variable isn't registered in its storage
};

}  // namespace Orvo::Saving

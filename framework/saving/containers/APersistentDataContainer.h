#pragma once

#include "framework/saving/containers/DataContainerDefinition.h"
#include "framework/saving/containers/IPersistentDataContainer.h"

namespace Engine {
class JsonSerializer;
}

namespace Orvo::Saving {

// The saved side of a persistent variable, whatever its type: its place in a file, and how soon a change must reach it.
class APersistentDataContainer : public IPersistentDataContainer {
public:
    static void Describe(auto& type) {
        type.template Fields<&APersistentDataContainer::_saveID, &APersistentDataContainer::_dataContainerDefinition,
                             &APersistentDataContainer::_loadMode, &APersistentDataContainer::_serializeIndented>();
    }

    std::string SaveID() const override { return _saveID; }
    DataContainerDefinition* ContainerDefinition() const { return _dataContainerDefinition.Get(); }
    // For one that is made while the game runs.
    void SetPlace(std::string saveID, DataContainerDefinition& file);

    // Returns true if the file has a value that can be read. Reads it.
    bool IsStored();
    // Whether the value has been read or set yet.
    bool IsValueValid() const { return _isValueValid; }

    // The flag only rises until the value is written.
    void SetDirty(DirtyFlag flag = DirtyFlag::Manual) override;
    void ClearDirty() override;
    DirtyFlag DirtyFlagValue() const override { return _dirtyFlag; }

    std::optional<std::string> TrySerializeData() override;
    SaveRead TryLoadDataFromExternalString(std::string_view data, DirtyFlag flag) override;
    void StartAnew() override;
    // Lets go of the value and of the file.
    void ForgetData();

protected:
    virtual std::string SerializeData(const Engine::JsonSerializer& serializer) = 0;
    // Throws, and leaves the value as it is, when the text can't be read.
    virtual void ParseData(std::string_view data, const Engine::JsonSerializer& serializer) = 0;
    virtual void TakeDefaultValue() = 0;
    // It has been read, or set, or is the default.
    virtual void OnValueReplaced() {}
    // And it took the place of one that others may know.
    virtual void TellOfReplacement() {}
    virtual void DropValue() = 0;

    void EnsureLoaded() {
        if (!_isValueValid) LoadValue();
    }
    void LoadOnEnable();

private:
    // Registers there on the way. None, with an error in the log, when the designer has named no file.
    DataContainerStorage* Storage();
    void LoadValue();
    // False when there is none that can be read. What can't be read of it is kept aside, and taken from the save before, if that has it.
    bool TryParse(DataContainerStorage& storage);
    // Parses the text that the entry had in the save before, or only the members at the paths, if there are any.
    bool TryMend(DataContainerStorage& storage, const std::string& text, const std::vector<std::string>& unread);

    std::string _saveID;
    Engine::Ref<DataContainerDefinition> _dataContainerDefinition;
    PersistentVariableLoadMode _loadMode = PersistentVariableLoadMode::OnDemand;
    bool _serializeIndented = false;
    bool _isValueValid = false;
    DirtyFlag _dirtyFlag = DirtyFlag::NoChange;
    Engine::Ref<DataContainerStorage> _storage;  // where it is registered
};

}  // namespace Orvo::Saving

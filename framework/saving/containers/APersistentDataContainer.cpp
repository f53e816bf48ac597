/*
 * Connects one saved variable to its place in a data-container file, and tracks whether its value
 * is valid and whether it must be saved. Storage finds the file's storage and registers the
 * variable there. LoadValue then parses the stored text, repairs it from the previous save if
 * parts are unreadable, or falls back to the default. In the other direction, SetDirty tells the
 * storage about a change, and TrySerializeData supplies the text. Subclasses parse, write and
 * reset the value itself.
 */
#include "framework/saving/containers/APersistentDataContainer.h"

#include "engine/content/AssetReview.h"
#include "engine/objects/Names.h"
#include "framework/core/text/Debug.h"
#include "framework/saving/GlobalData.h"
#include "framework/saving/SaveSerializer.h"
#include "framework/saving/containers/DataContainerStorage.h"

namespace Orvo::Saving {

static const Engine::Reviewed<APersistentDataContainer> reviewed([](const APersistentDataContainer& variable, Engine::AssetReview& review) {
    if (variable.SaveID().empty()) review.Report("The value isn't saved. Set a name that no other variable has.", "saveID");
    if (!variable.ContainerDefinition())
        review.Report("The value isn't saved. Set its file, such as data/saves/progress.", "dataContainerDefinition");
});

// Forgets the old place first, so that the variable leaves its old storage while it still has its
// old ID. The current value and the dirty flag are dropped.
void APersistentDataContainer::SetPlace(std::string saveID, DataContainerDefinition& file) {
    ForgetData();
    _saveID = std::move(saveID);
    _dataContainerDefinition = &file;
}

DataContainerStorage* APersistentDataContainer::Storage() {
    if (_storage && !_storage->IsDisposed()) return _storage.Get();
    if (!_dataContainerDefinition) {
        Debug::LogError(fmt::format("[{}] ({}) has no DataContainerDefinition and won't be saved", Engine::ShortName(typeid(*this)), _saveID));
        return nullptr;
    }
    // Set before registering, so that a nested call of Storage returns it instead of registering
    // twice. After the storage is disposed, the next call gets here again.
    _storage = &_dataContainerDefinition->Storage();
    _storage->AddPersistentDataContainer(*this);
    return _storage.Get();
}

void APersistentDataContainer::LoadOnEnable() {
    if (_loadMode == PersistentVariableLoadMode::OnEnable && Data::GlobalData::IsRuntimeLoaded()) EnsureLoaded();
}

// The value is valid afterwards in each case: without a file, without stored text or with
// unreadable text, it is the default.
void APersistentDataContainer::LoadValue() {
    DataContainerStorage* storage = Storage();
    if (!storage || !TryParse(*storage)) TakeDefaultValue();
    _isValueValid = true;
    OnValueReplaced();
}

bool APersistentDataContainer::IsStored() {
    Engine::Ref<DataContainerStorage> storage = Storage();
    if (!storage || !storage->FindData(_saveID)) return false;
    // Loading can remove the stored text if it is unreadable, so the text is looked up again
    // afterwards. The Ref notices if the storage is destroyed meanwhile.
    EnsureLoaded();
    return storage && storage->FindData(_saveID);
}

bool APersistentDataContainer::TryParse(DataContainerStorage& storage) {
    const std::string* storedText = storage.FindData(_saveID);
    if (!storedText) return false;
    // A copy, because the pointer leads into the storage, whose data may change before the text is
    // last used.
    const std::string data = *storedText;
    int problems = 0;
    auto report = [&](const std::exception& error) {
        constexpr int maxReports = 10;
        // Problems are still counted after the limit: with 25 unreadable elements, 10 are logged.
        if (++problems > maxReports) return;
        // Logs the data only with the first error, because each element of a long list can cause one.
        std::string shown = problems == 1 ? fmt::format(", Data:{}", data) : "";
        Debug::LogError(fmt::format("[{}] Failed to deserialize data of variable with SaveID {}{}\nException: {}", Engine::ShortName(typeid(*this)),
                                    _saveID, shown, error.what()));
    };
    bool isRead = true;
    std::vector<std::string> unread;
    auto skip = [&](const Engine::JsonProblem& problem) {
        report(problem.error);
        unread.push_back(problem.path);
    };
    try {
        ParseData(data, SaveSerializer::Tolerant(SaveSerializer::With(_dataSheets), skip));
    } catch (const std::exception& error) {
        report(error);
        // Without paths, TryMend takes the whole previous value. This fits here, because the read
        // was aborted and the collected paths may be incomplete.
        unread.clear();
        isRead = false;
    }
    if (problems == 0) return true;
    // Backs up the damaged data before it is mended or forgotten.
    storage.BackupData(_saveID);
    if (TryMend(storage, data, unread)) return true;
    // Text that was read in part is kept, and so is the value. Otherwise the text is removed and
    // LoadValue takes the default.
    if (!isRead) storage.ForgetData(_saveID);
    return isRead;
}

// Each CountProblems call also replaces the current value, so the last text that was read decides
// what the variable holds. If only a level is unreadable, the first attempt is the new text with
// the previous level. If the read was aborted, it is the whole previous text, which is accepted
// even with unreadable parts, as long as it can be read at all.
bool APersistentDataContainer::TryMend(DataContainerStorage& storage, const std::string& text, const std::vector<std::string>& unread) {
    std::optional<std::string> previous = storage.FindPreviousData(_saveID);
    if (!previous || *previous == text) return false;
    std::string repaired = unread.empty() ? *previous : SaveSerializer::Mend(text, *previous, unread).value_or(text);
    bool isWhole = CountProblems(repaired) == 0;
    // The elements of a list can't be replaced separately. If one of them is unreadable, uses the whole previous value, unless that is damaged, too.
    if (!isWhole && repaired != *previous) isWhole = CountProblems(*previous) == 0;
    // Otherwise reads the text again, because the previous value has replaced it.
    if (!isWhole && (!CountProblems(repaired) || repaired == text)) return false;
    Debug::LogWarning(fmt::format("[{}] ({}) Unreadable parts were taken from the previous save", Engine::ShortName(typeid(*this)), _saveID));
    SetDirty(DirtyFlag::OnEndOfFrame);  // saves the repaired value now, because the next save overwrites the previous one, from which it was taken
    return true;
}

// Returns 0 if the text was read completely, 3 if three parts were skipped, and nothing if reading
// failed. An optional that contains 0 is true, so !CountProblems(text) asks whether reading
// failed, not whether there were no problems.
std::optional<int> APersistentDataContainer::CountProblems(const std::string& text) {
    int problems = 0;
    auto count = [&](const Engine::JsonProblem&) { ++problems; };
    bool isRead =
        Engine::Guarded("Reading the saved " + _saveID, [&] { ParseData(text, SaveSerializer::Tolerant(SaveSerializer::With(_dataSheets), count)); });
    return isRead ? std::optional(problems) : std::nullopt;
}

// Only raises the flag; an equal or lower one is ignored until ClearDirty or ForgetData resets it.
// The storage is held in a Ref, because listeners run before it is used and may destroy it.
void APersistentDataContainer::SetDirty(DirtyFlag flag) {
    if (flag <= _dirtyFlag) return;
    Engine::Ref<DataContainerStorage> storage = Storage();
    DirtyFlag previous = std::exchange(_dirtyFlag, flag);
    OnDirtyChangeEvent.Call(*this, previous);
    if (storage) storage->SetDirty(flag);  // last, since the storage may save immediately and reset the flag
}

void APersistentDataContainer::ClearDirty() {
    if (!IsDirty()) return;
    // Resets the flag before the event, so that a listener can set it again.
    DirtyFlag previous = std::exchange(_dirtyFlag, DirtyFlag::NoChange);
    OnDirtyChangeEvent.Call(*this, previous);
}

std::optional<std::string> APersistentDataContainer::TrySerializeData() {
    std::optional<std::string> data;
    Engine::Guarded("Writing the saved " + _saveID, [&] {
        const Engine::JsonSerializer& serializer = SaveSerializer::Global();
        // Loads a value that wasn't read yet, which would otherwise be saved as an empty one.
        EnsureLoaded();
        if (!_dataSheets && !_serializeIndented) {
            data = SerializeData(serializer);  // without a copy, which would take a sixth of the time for all variables
        } else {
            // The layout is changed in this copy, so other variables keep the global settings.
            Engine::JsonSerializer own = SaveSerializer::With(_dataSheets, serializer);
            if (_serializeIndented) own.settings.layout = Engine::JsonLayout::Indented;
            data = SerializeData(own);
        }
    });
    return data;
}

SaveRead APersistentDataContainer::TryLoadDataFromExternalString(std::string_view data, DirtyFlag flag) {
    // Remains Nothing if reading throws. Then no listener is notified and the flag isn't set.
    SaveRead result = SaveRead::Nothing;
    Engine::Guarded("Reading the saved " + _saveID, [&] {
        result =
            SaveSerializer::ReadForeign(SaveSerializer::With(_dataSheets), data, _saveID + ": ", TrySerializeData().value_or("null"),
                                        [this](std::string_view text, const Engine::JsonSerializer& serializer) { ParseData(text, serializer); });
    });
    if (result == SaveRead::Nothing) return result;
    _isValueValid = true;
    OnValueReplaced();
    NotifyReplaced();
    SetDirty(flag);
    return result;
}

// Sets the default immediately instead of at the next read, because listeners may read and change all other variables.
void APersistentDataContainer::StartOver() {
    // Called only to register with the storage, as LoadValue would. Without a file, this logs an
    // error and the default is still set.
    Storage();
    TakeDefaultValue();
    _isValueValid = true;
    OnValueReplaced();
    NotifyReplaced();
}

// Resets only this object; the text in the storage is removed by the storage's own ForgetData. The
// flag is reset without OnDirtyChangeEvent, unlike in ClearDirty. The next use of Storage
// registers the variable again.
void APersistentDataContainer::ForgetData() {
    if (_storage && !_storage->IsDisposed()) _storage->RemovePersistentDataContainer(*this);
    _storage = nullptr;
    _dirtyFlag = DirtyFlag::NoChange;
    _isValueValid = false;
    DropValue();
}

}  // namespace Orvo::Saving

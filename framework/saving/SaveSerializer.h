#pragma once

#include "engine/callbacks/FunctionRef.h"
#include "engine/json/JsonSerializer.h"
#include "framework/saving/DataSheetDictionary.h"

namespace Orvo::Saving {

// Defines how much of another save, such as the one from the cloud, could be read. If it isn't Whole, the caller should keep the text of that save,
// because the next save doesn't contain the unread parts.
enum class SaveRead { Nothing, Partly, Whole };

// Provides a converter for saved values. All providers in the global data are used when the serializer is created.
class IConverterProvider {
public:
    virtual ~IConverterProvider() = default;
    virtual std::shared_ptr<Engine::JsonConverter> GetConverter() = 0;
};

// The JSON serializer for all saves. It is created at the first call, which must not happen before the global data is loaded, and again
// after a soft reboot.
namespace SaveSerializer {

Engine::JsonSerializer& Global();
Engine::JsonSettings CreateSettings();
// Adds a converter that isn't provided by an IConverterProvider in the global data.
void AddConverter(std::shared_ptr<Engine::JsonConverter> converter);
void RemoveConverter(const std::shared_ptr<Engine::JsonConverter>& converter);
// Returns a copy of `serializer` that writes references to data sheets as their GUIDs in the dictionary, and reads them. Replaces the dictionary that
// `serializer` already has, unless the new one is null.
//
//     std::string text = SaveSerializer::With(dictionary).Write(town);
//     SaveSerializer::Global() = SaveSerializer::With(dictionary);      // for all saves without their own dictionary, until the next soft reboot
Engine::JsonSerializer With(std::shared_ptr<const DataSheetDictionary> dictionary, const Engine::JsonSerializer& serializer = Global());
// Returns a copy of `serializer` that doesn't fail if a value can't be read. Instead, it skips the value and calls `report`.
Engine::JsonSerializer Tolerant(const Engine::JsonSerializer& serializer, std::function<void(const Engine::JsonProblem&)> report);
// ReadForeign calls `read` for `text`, which is another save, such as the one from the cloud. If some members can't be read, takes them from
// localText, the text of the local save, and calls `read` again with the corrected text.
using Reader = Engine::FunctionRef<void(std::string_view text, const Engine::JsonSerializer& serializer)>;
SaveRead ReadForeign(const Engine::JsonSerializer& serializer, std::string_view text, const std::string& source, const std::string& localText,
                     Reader read);

// Removes the members of an object that this version doesn't know. They are kept when an object is read, so that they aren't lost in
// the next save. Call this if the object is reset to its defaults.
void ForgetUnknownMembers(const Engine::Tracked& object);
// For objects that are saved by a copy: gives the copy the same unknown members.
void CopyUnknownMembers(const Engine::Tracked& from, const Engine::Tracked& to);
// Returns the unknown members of an object as text, so that objects can be compared.
std::string UnknownMembersOf(const Engine::Tracked& object);

// Returns `text`, with the members at the given paths replaced by those of `other`, or nullopt if nothing changes. Elements of lists are never
// replaced, because they have no name by which they could be found in `other`.
std::optional<std::string> Mend(std::string_view text, std::string_view other, const std::vector<std::string>& paths);

// If true, list elements of unknown classes are skipped. Otherwise reading fails, except with a Tolerant serializer, which always skips them.
inline bool IgnoreMissingTypeInBinder = true;
inline bool WarnAboutMissingMember = false;
// Maps class names in saves to the names of existing classes. Cleared by a soft reboot.
inline std::map<std::string, std::string, std::less<>> TypeAliases;

}  // namespace SaveSerializer

}  // namespace Orvo::Saving

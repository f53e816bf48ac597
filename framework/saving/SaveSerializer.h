#pragma once

#include "engine/callbacks/FunctionRef.h"
#include "engine/json/JsonSerializer.h"

namespace Orvo::Saving {

// How much of a save's text could be taken. What was not taken whole is kept aside before anything is written in its place.
enum class SaveRead { Nothing, Partly, Whole };

// Gives a converter for the values that it knows how to save; found in the global data when the serializer is built.
class IConverterProvider {
public:
    virtual ~IConverterProvider() = default;
    virtual std::shared_ptr<Engine::JsonConverter> GetConverter() = 0;
};

// The one JSON serializer by whose rules all saves are written. It is built on first use, which must not come before the
// global data are loaded, and anew after a soft reboot.
class SaveSerializer {
public:
    static Engine::JsonSerializer& Global();
    static Engine::JsonSettings CreateSettings();
    // For one that the global data don't bring.
    static void AddConverter(std::shared_ptr<Engine::JsonConverter> converter);
    static void RemoveConverter(const std::shared_ptr<Engine::JsonConverter>& converter);
    // A copy for reading saves: what can't be read is reported and left out, and costs the player nothing else.
    static Engine::JsonSerializer Tolerant(const Engine::JsonSerializer& serializer, std::function<void(const Engine::JsonProblem&)> report);
    // Reads a text from elsewhere, such as the cloud, in place of what the player has here: what can't be read of it stays as it is
    // here. For that `read` is called again, with a mended text.
    using Reader = Engine::FunctionRef<void(std::string_view text, const Engine::JsonSerializer& serializer)>;
    static SaveRead ReadForeign(const Engine::JsonSerializer& serializer, std::string_view text, const std::string& who, const std::string& own,
                                Reader read);

    // An object that has been read is written with the members that this version doesn't know. This removes them, for an object that begins
    // again with its defaults.
    static void ForgetUnknownMembers(const Engine::Tracked& object);

    // Returns text with the members at the given paths taken from other, or null if that changes nothing. Elements of lists have no names by
    // which to find them in other, so they stay as they are.
    static std::optional<std::string> Mend(std::string_view text, std::string_view other, const std::vector<std::string>& paths);

    // A list element of a class that this version doesn't know is left out instead of failing the whole save.
    static inline bool IgnoreMissingTypeInBinder = true;
    static inline bool WarnAboutMissingMember = false;
    // Names of classes that are read as another one, for this run.
    static inline std::map<std::string, std::string, std::less<>> TypeAliases;
};

}  // namespace Orvo::Saving

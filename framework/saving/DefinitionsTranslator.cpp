/*
 * Writes references to definitions as IDs and resolves these IDs when a save is read.
 * ReadReference asks a finder, and logs and counts the IDs that it doesn't know. TranslationRules
 * holds the lookup itself: Search goes through the current definitions and then the migrations,
 * and GetPlaceholder supplies an invalidated definition that carries the ID. The index and the
 * placeholders are kept between calls, so even a lookup can change the state of the rules.
 */
#include "framework/saving/DefinitionsTranslator.h"

#include <nlohmann/json.hpp>

#include "engine/content/AssetReview.h"
#include "engine/json/JsonReader.h"
#include "engine/json/JsonWriter.h"
#include "engine/objects/Names.h"
#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"
#include "framework/saving/UnknownObjects.h"

namespace Orvo::Saving {

static const Engine::Reviewed<IDefinitionFinder> reviewed([](const IDefinitionFinder&, Engine::AssetReview& review) {
    if (!review.IsNamed()) review.Report("Saves lose all references to these definitions. Add the list to GlobalData.json.", "");
});

void WriteReference(Engine::JsonWriter& writer, const Engine::DataSheet* definition, const std::type_info& kind) {
    auto* saved = Engine::As<const ISavedDefinition>(definition);
    // An empty SaveID is only logged. The member is still written as an empty text, the same as
    // for null or for a definition that has no SaveID.
    if (saved && saved->SaveID().empty()) {
        Debug::LogError(fmt::format("[DefinitionsConverter<{}>] Definition '{}' has null or empty SaveID - will not be saved!",
                                    Engine::ShortName(kind), definition->Name()));
    }
    writer.Text(saved ? saved->SaveID() : "");
}

// A value that isn't a text gives an empty ID. InterfaceConverter relies on this: for an object it
// finds no definition, unless a listed one has an empty SaveID, and reads the object's members
// instead.
std::string ReadID(const Engine::JsonReader& reader) { return reader.Value().is_string() ? reader.Text() : ""; }

Engine::DataSheet* ReadReference(const Engine::JsonReader& reader, IDefinitionFinder& finder, const std::type_info& wantedType) {
    std::string id = reader.Text();
    bool isKnown = false;
    Engine::DataSheet* definition = finder.Translate(id, wantedType, isKnown);
    // The flag decides, not the pointer: a finder can return null for an ID that it knows, and
    // then nothing is logged or counted.
    if (!isKnown) {
        ++UnknownReferences;
        std::string kind = Engine::ShortName(wantedType);
        Debug::LogError(fmt::format("[DefinitionsConverter<{0}>] Unable to find definition with id '{1}' at path '{2}' expected type '{0}'", kind, id,
                                    reader.Path()));
    }
    return definition;
}

Engine::DataSheet* TranslationRules::Search(std::string_view saveID, const Candidates& definitions,
                                            const std::vector<std::pair<std::string, Engine::DataSheet*>>& migrations, const std::string& logHeader,
                                            const std::type_info& type) const {
    auto fail = [&](const std::string& message) {
        Debug::LogError(message);
        throw DefinitionTranslationException(message);
    };
    // An ID of nothing but whitespace counts as empty. It never reaches the index, so a definition
    // with an empty SaveID can't be found by it.
    if (saveID.find_first_not_of(" \t\r\n") == std::string_view::npos) {
        if (throwTranslationException) fail(logHeader + " Attempt to get definition with empty id!");
        return nullptr;
    }
    // The index is rebuilt only if the list has other pointers or another order than last time. So
    // null entries are also logged once for each change of the list, not for each lookup.
    if (definitions != _candidates) {
        _indexByID.clear();
        _candidates = definitions;
        for (std::size_t i = 0; i < definitions.size(); ++i) {
            if (definitions[i]) {
                // For duplicate IDs emplace keeps the first index: "a", "b", "a" maps "a" to 0.
                // This is the same definition that the linear search below would find.
                _indexByID.emplace(Engine::As<ISavedDefinition>(definitions[i])->SaveID(), i);
            } else {
                Debug::LogError(fmt::format("{}Definition is null in ADefinitionsTranslator<{}> at index {}", logHeader, Engine::ShortName(type), i));
            }
        }
    }
    auto hasID = [&](Engine::DataSheet* definition) { return definition && Engine::As<ISavedDefinition>(definition)->SaveID() == saveID; };
    auto found = _indexByID.find(saveID);
    // The SaveID is compared again, because it may have changed since the index was built, which a
    // comparison of pointers doesn't notice. In that case the linear search finds the definition
    // by its present ID.
    if (found != _indexByID.end() && hasID(definitions[found->second])) return definitions[found->second];
    auto renamed = std::ranges::find_if(definitions, hasID);
    if (renamed != definitions.end()) return *renamed;
    // Former IDs come last, so a definition that has this ID now wins over one that had it
    // earlier.
    for (const auto& [originalID, definition] : migrations) {
        if (definition && originalID == saveID) return definition;
    }
    if (throwTranslationException) fail(fmt::format("{}GetDefinition - definition with id '{}' not found!", logHeader, saveID));
    return nullptr;
}

static Engine::DataSheet* CreatePlaceholder(const std::string& saveID, const std::type_info* wantedType) {
    const Engine::Type* type = wantedType ? Engine::Type::Find(*wantedType) : nullptr;
    auto placeholder = type && type->Is<ISavedDefinition>() ? type->New<Engine::DataSheet>() : nullptr;
    // Null tells GetPlaceholder to use its own create function. It happens if the class is
    // unknown, has no SaveID or couldn't be instantiated.
    if (!placeholder) return nullptr;
    Engine::DataSheet& definition = Engine::DataSheet::Adopt(std::move(placeholder), saveID);
    Engine::As<ISavedDefinition>(&definition)->Invalidate(saveID);
    return &definition;
}

Engine::DataSheet* TranslationRules::GetPlaceholder(const std::string& saveID, const std::type_info* wantedType, const std::string& logHeader,
                                                    const std::function<Engine::DataSheet*()>& create) {
    const Engine::Type* type = wantedType ? Engine::Type::Find(*wantedType) : nullptr;
    // Without a class that can be made, the placeholder can come from create and have another
    // class than the wanted one. An exact comparison would then miss it and add a new placeholder
    // for each lookup.
    bool fitsAnyClass = !type || !type->CanMake();
    for (const auto& each : _invalidatedDefinitions) {
        Engine::DataSheet* definition = each.Get();
        // Otherwise the class must match exactly, so one ID that is wanted as two different
        // classes gets two placeholders.
        if (definition && Engine::As<ISavedDefinition>(definition)->SaveID() == saveID && (fitsAnyClass || typeid(*definition) == *wantedType))
            return definition;
    }
    Debug::LogError(fmt::format("{}GetDefinition - definition with id '{}' not found. - Creating Invalidated instance", logHeader, saveID));
    Engine::DataSheet* placeholder = CreatePlaceholder(saveID, wantedType);
    // Keeping the placeholder lets later lookups of the same ID return the same object without
    // logging the error again.
    return _invalidatedDefinitions.emplace_back(placeholder ? placeholder : create()).Get();
}

}  // namespace Orvo::Saving

/*
 * Implements the part of a definitions list that doesn't depend on the kind of definition. Lookups
 * go through GetAllDefinitions of the subclass, so they see the current list and need no index.
 * For IDs that are still unknown, CreateMissingDefinitions has to run before PopulateDefinitions,
 * because the second one finds its targets by ID in that list.
 */
#include "framework/saving/ADefinitionsProvider.h"

#include "engine/objects/Names.h"
#include "engine/types/Type.h"
#include "framework/core/json/JsonAssetUtils.h"

namespace Orvo::Data {

std::string ADefinitionsProvider::LogHeader() const { return fmt::format("[{}] ", Engine::ShortName(typeid(*this))); }

bool ADefinitionsProvider::ContainsDefinition(const Engine::DataSheet& definition) const {
    // Compares addresses, so a different object with the same ID doesn't count as contained.
    std::vector<Engine::DataSheet*> definitions = GetAllDefinitions();
    return std::find(definitions.begin(), definitions.end(), &definition) != definitions.end();
}

Engine::DataSheet* ADefinitionsProvider::FindDefinition(std::string_view uniqueID) const {
    for (Engine::DataSheet* definition : GetAllDefinitions()) {
        auto* unique = Engine::As<IUniqueDefinition>(definition);
        if (unique && unique->UniqueID() == uniqueID) return definition;
    }
    return nullptr;
}

void ADefinitionsProvider::CreateMissingDefinitions(const nlohmann::ordered_json& items, const Engine::JsonSerializer& serializer) {
    Utils::JsonAssetUtils::CreateMissingAssets(
        serializer, items, Engine::Type::Get(GetDefinitionType()), [this](const std::string& id) { return ContainsDefinition(id); },
        [this](const std::string& id, Engine::DataSheet& definition) {
            // The ID is set before the hook runs, so that the definition can be found by it as
            // soon as the hook has added it.
            if (auto* unique = Engine::As<AUniqueDefinition>(&definition)) unique->SetUniqueID(id);
            OnMissingDefinitionCreated(id, definition);
        });
}

void ADefinitionsProvider::PopulateDefinitions(const nlohmann::ordered_json& items, const Engine::JsonSerializer& serializer) {
    Utils::JsonAssetUtils::PopulateAssets(serializer, items, [this](const std::string& id) { return FindDefinition(id); });
}

}  // namespace Orvo::Data

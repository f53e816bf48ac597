#include "framework/saving/ADefinitionsProvider.h"

#include <nlohmann/json.hpp>

#include "engine/JsonSerializer.h"
#include "engine/Names.h"
#include "engine/Type.h"

namespace Orvo::Data {

std::string ADefinitionsProvider::LogHeader() const { return fmt::format("[{}] ", Engine::ShortName(typeid(*this))); }

bool ADefinitionsProvider::ContainsDefinition(const Engine::DataSheet& definition) const {
    std::vector<Engine::DataSheet*> all = GetAllDefinitions();
    return std::find(all.begin(), all.end(), &definition) != all.end();
}

Engine::DataSheet* ADefinitionsProvider::FindDefinition(std::string_view uniqueID) const {
    for (Engine::DataSheet* definition : GetAllDefinitions()) {
        auto* unique = Engine::As<IUniqueDefinition>(definition);
        if (unique && unique->UniqueID() == uniqueID) return definition;
    }
    return nullptr;
}

void ADefinitionsProvider::CreateMissingDefinitions(const nlohmann::ordered_json& items, const Engine::JsonSerializer& serializer) {
    for (const auto& [id, item] : items.items()) {
        if (!item.is_object() || ContainsDefinition(id)) continue;
        auto named = item.find("$type");
        const Engine::Type* type = Engine::Type::Find(GetDefinitionType());
        if (named != item.end() && serializer.settings.binder) type = &serializer.settings.binder->Find(named->get<std::string>());
        else if (named != item.end()) type = Engine::Type::Find(named->get<std::string>());
        // Nothing from outside may bring up any other kind of asset.
        if (!type || !type->DerivesFrom(Engine::Type::Get(GetDefinitionType()))) {
            throw std::invalid_argument(fmt::format("{}'{}' names a type that is no definition of this kind", LogHeader(), id));
        }
        std::unique_ptr<Engine::DataSheet> sheet = type->New<Engine::DataSheet>();
        if (sheet) OnMissingDefinitionCreated(id, Engine::DataSheet::Adopt(std::move(sheet), id));
    }
}

void ADefinitionsProvider::PopulateDefinitions(const nlohmann::ordered_json& items, const Engine::JsonSerializer& serializer) {
    for (const auto& [id, item] : items.items()) {
        Engine::DataSheet* definition = item.is_object() ? FindDefinition(id) : nullptr;
        if (definition) serializer.PopulateTree(item, *definition);
    }
}

}  // namespace Orvo::Data

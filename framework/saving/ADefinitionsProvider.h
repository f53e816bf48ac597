#pragma once

#include <nlohmann/json_fwd.hpp>

#include "framework/core/definitions/AUniqueDefinition.h"
#include "framework/saving/GlobalData.h"

namespace Orvo::Data {

// A list of all definitions of one kind.
class ADefinitionsProvider : public Core::EnhancedDataSheet {
public:
    virtual const std::type_info& GetDefinitionType() const = 0;
    virtual std::vector<Engine::DataSheet*> GetAllDefinitions() const = 0;
    virtual bool AddDefinition(Engine::DataSheet& definition) = 0;
    virtual bool RemoveDefinition(Engine::DataSheet& definition) = 0;
    bool ContainsDefinition(const Engine::DataSheet& definition) const;
    bool ContainsDefinition(std::string_view uniqueID) const { return FindDefinition(uniqueID); }

    // Creates an empty definition for each unknown ID in a JSON object.
    void CreateMissingDefinitions(const nlohmann::ordered_json& items, const Engine::JsonSerializer& serializer);
    // Reads the values of all known IDs in a JSON object into their definitions.
    void PopulateDefinitions(const nlohmann::ordered_json& items, const Engine::JsonSerializer& serializer);

protected:
    std::string LogHeader() const;
    Engine::DataSheet* FindDefinition(std::string_view uniqueID) const;
    virtual void OnMissingDefinitionCreated(const std::string& id, Engine::DataSheet& definition) { AddDefinition(definition); }
};

template <class TDefinition>
class DefinitionsProviderOf : public ADefinitionsProvider {
public:
    using Definitions = std::vector<Engine::Ref<TDefinition>>;
    static void Describe(auto& type) { type.template Field<&DefinitionsProviderOf::_definitions>(); }

    const Definitions& GetDefinitions() const { return _definitions; }
    template <class Filter>
    std::vector<TDefinition*> GetDefinitions(Filter&& filter) const {
        std::vector<TDefinition*> passed;
        for (const auto& definition : _definitions) {
            if (definition && filter(*definition)) passed.push_back(definition.Get());
        }
        return passed;
    }
    template <class TSpecific>
    std::vector<TSpecific*> GetDefinitionsOfType() const {
        std::vector<TSpecific*> fitting;
        for (const auto& definition : _definitions) {
            if (auto* specific = Engine::As<TSpecific>(definition.Get())) fitting.push_back(specific);
        }
        return fitting;
    }
    // Returns the first definition with this ID, or null.
    virtual TDefinition* GetDefinition(std::string_view uniqueID) { return Engine::As<TDefinition>(FindDefinition(uniqueID)); }

    const std::type_info& GetDefinitionType() const override { return typeid(TDefinition); }
    std::vector<Engine::DataSheet*> GetAllDefinitions() const override {
        std::vector<Engine::DataSheet*> definitions;
        for (const auto& definition : _definitions) definitions.push_back(definition.Get());
        return definitions;
    }
    bool AddDefinition(Engine::DataSheet& definition) override {
        auto* fitting = Engine::As<TDefinition>(&definition);
        if (!fitting || ContainsDefinition(definition)) return false;
        _definitions.emplace_back(fitting);
        return true;
    }
    bool RemoveDefinition(Engine::DataSheet& definition) override {
        auto position = std::find(_definitions.begin(), _definitions.end(), Engine::As<TDefinition>(&definition));
        if (position == _definitions.end()) return false;
        _definitions.erase(position);
        return true;
    }

protected:
    Definitions _definitions;  // in the order that designers chose; lookups return the first match
};

// A provider that exists once per kind and is registered in the global data:
//
//     class FeatureProvider : public DefinitionsProvider<FeatureDefinition, FeatureProvider> {};
//     static const Engine::Described<FeatureProvider> described;  // in the source
template <class TDefinition, class TProvider>
class DefinitionsProvider : public DefinitionsProviderOf<TDefinition> {
public:
    static TProvider* Instance() {
        static Engine::Ref<TProvider> instance;
        if (!instance) instance = GlobalData::Get<TProvider>();
        return instance.Get();
    }
    static bool HasInstance() { return Instance() != nullptr; }
};

}  // namespace Orvo::Data

#pragma once

#include "engine/json/JsonConverter.h"
#include "framework/core/definitions/SavedDefinition.h"
#include "framework/saving/ADefinitionsProvider.h"
#include "framework/saving/SaveSerializer.h"

namespace Orvo::Saving {

class DefinitionTranslationException : public std::runtime_error {
    using std::runtime_error::runtime_error;
};

// Usually a definition is saved as its ID. After a call of DisableOnce, the next definition is written or read with all its members instead.
class DefinitionsConverterUtility {
public:
    static void DisableOnce() { _isDisabled = true; }
    static bool TakeIsEnabled() { return !std::exchange(_isDisabled, false); }

private:
    static inline bool _isDisabled = false;
};

// Replaces an ID in old saves by a current definition.
template <class TDefinition>
struct DefinitionMigrationPreset {
    static void Describe(auto& type) { type.template Fields<&DefinitionMigrationPreset::originalID, &DefinitionMigrationPreset::definition>(); }

    std::string originalID;
    Engine::Ref<TDefinition> definition;
};

// Finds definitions by their save ID, independently of their type.
class IDefinitionFinder {
public:
    virtual ~IDefinitionFinder() = default;
    // Returns the definition with this ID. For an unknown ID, sets isKnown to false and returns a placeholder that keeps the ID, so that it isn't
    // lost in the next save. The placeholder has the class `wantedType`, or the translator's own class if `wantedType` is abstract.
    virtual Engine::DataSheet* Translate(const std::string& saveID, const std::type_info& wantedType, bool& isKnown) = 0;
};

void WriteReference(Engine::JsonWriter& writer, const Engine::DataSheet* definition, const std::type_info& kind);
std::string ReadID(const Engine::JsonReader& reader);  // returns "" if the value isn't a string
Engine::DataSheet* ReadReference(const Engine::JsonReader& reader, IDefinitionFinder& finder, const std::type_info& wantedType);

// Saves references to definitions as their IDs.
template <class TDefinition>
class DefinitionsConverter : public Engine::ReferenceConverter<TDefinition> {
public:
    explicit DefinitionsConverter(IDefinitionFinder& finder) : _finder(finder) {}
    bool CanRead() override { return DefinitionsConverterUtility::TakeIsEnabled(); }
    bool CanWrite() override { return DefinitionsConverterUtility::TakeIsEnabled(); }
    void Write(Engine::JsonWriter& writer, TDefinition* definition) override { WriteReference(writer, definition, typeid(TDefinition)); }
    TDefinition* Read(const Engine::JsonReader& reader, const Engine::ClassInfo& wantedClass) override {
        return Engine::As<TDefinition>(ReadReference(reader, _finder, wantedClass.Info()));
    }

private:
    IDefinitionFinder& _finder;
};

// The part of a translator that doesn't depend on the type: it searches the list of definitions, then the migrations, and finally creates a
// placeholder.
class TranslationRules {
public:
    bool throwTranslationException = false;

protected:
    using Candidates = std::vector<Engine::DataSheet*>;
    // Returns the definition for this ID, from `definitions` or from `migrations`. If it isn't found, returns null, or throws if
    // throwTranslationException is set.
    Engine::DataSheet* Search(std::string_view saveID, const Candidates& definitions,
                              const std::vector<std::pair<std::string, Engine::DataSheet*>>& migrations, const std::string& logHeader,
                              const std::type_info& type) const;
    // Returns the placeholder for an unknown ID. The first call creates it: with the class `wantedType` if that is possible, otherwise by calling
    // `create`.
    Engine::DataSheet* GetPlaceholder(const std::string& saveID, const std::type_info* wantedType, const std::string& logHeader,
                                      const std::function<Engine::DataSheet*()>& create);

private:
    std::vector<Engine::Ref<Engine::DataSheet>> _invalidatedDefinitions;
    // The list at the last search, and the index of each ID in it.
    mutable Candidates _candidates;
    mutable std::map<std::string, std::size_t, std::less<>> _indexByID;
};

// Lists the definitions of one kind and converts their references in saves. If TDefinition is abstract, TInvalidatedDefinition is the class
// of placeholders for unknown IDs.
//
//     class SkinTranslator : public DefinitionsTranslator<SkinDefinition, SkinTranslator> {};
template <class TDefinition, class TTranslator, class TInvalidatedDefinition = TDefinition>
class DefinitionsTranslator : public Data::DefinitionsProvider<TDefinition, TTranslator>,
                              public IConverterProvider,
                              public IDefinitionFinder,
                              public TranslationRules {
public:
    static void Describe(auto& type) {
        Data::DefinitionsProvider<TDefinition, TTranslator>::Describe(type);
        type.template Field<&DefinitionsTranslator::throwTranslationException>().FormerName("ThrowTranslationError");
        type.template Field<&DefinitionsTranslator::_migrationPresets>();
    }

    using MigrationPresets = std::vector<DefinitionMigrationPreset<TDefinition>>;
    void AddMigration(std::string originalID, TDefinition& definition) { _migrationPresets.push_back({std::move(originalID), &definition}); }
    void SetThrowTranslationException(bool throws) { throwTranslationException = throws; }

    // Returns the definition with this ID. Returns null if the ID is empty, and a placeholder if it is unknown. If throwTranslationException is set,
    // throws in both cases.
    TDefinition* GetDefinition(std::string_view saveID) override {
        bool isKnown = false;
        bool isBlank = saveID.find_first_not_of(" \t\r\n") == std::string_view::npos;
        if (isBlank && !throwTranslationException) return nullptr;
        return static_cast<TDefinition*>(Translate(std::string(saveID), typeid(TDefinition), isKnown));
    }
    Engine::DataSheet* Translate(const std::string& saveID, const std::type_info& wantedType, bool& isKnown) override {
        std::vector<std::pair<std::string, Engine::DataSheet*>> migrations;
        for (const auto& preset : _migrationPresets) migrations.emplace_back(preset.originalID, preset.definition.Get());
        Engine::DataSheet* found = Search(saveID, this->GetAllDefinitions(), migrations, this->LogHeader(), typeid(TDefinition));
        isKnown = found;
        if (found) return found;
        const std::type_info* narrower = wantedType == typeid(TDefinition) ? nullptr : &wantedType;
        return GetPlaceholder(saveID, narrower, this->LogHeader(), [&] { return CreateInvalidatedDefinition(saveID); });
    }
    std::shared_ptr<Engine::JsonConverter> GetConverter() override {
        if (!_converter) _converter = std::make_shared<DefinitionsConverter<TDefinition>>(*this);
        return _converter;
    }

protected:
    virtual Engine::DataSheet* CreateInvalidatedDefinition(const std::string& saveID) {
        auto& definition = Engine::DataSheet::Create<TInvalidatedDefinition>(saveID);
        definition.Invalidate(saveID);
        return &definition;
    }
    void OnMissingDefinitionCreated(const std::string& id, Engine::DataSheet& definition) override {
        Data::DefinitionsProvider<TDefinition, TTranslator>::OnMissingDefinitionCreated(id, definition);
        if (auto* saved = Engine::As<ISavedDefinition>(&definition)) saved->SetSaveID(id);
    }

    MigrationPresets _migrationPresets;  // replace removed IDs that saves still contain

private:
    std::shared_ptr<Engine::JsonConverter> _converter;
};

}  // namespace Orvo::Saving

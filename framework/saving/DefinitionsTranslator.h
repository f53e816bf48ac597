#pragma once

#include "engine/json/JsonConverter.h"
#include "framework/core/definitions/SavedDefinition.h"
#include "framework/saving/ADefinitionsProvider.h"
#include "framework/saving/SaveSerializer.h"

namespace Orvo::Saving {

class DefinitionTranslationException : public std::runtime_error {
    using std::runtime_error::runtime_error;
};

// Lets the next definition be written or read in full instead of as a reference to it.
class DefinitionsConverterUtility {
public:
    static void DisableOnce() { _isDisabled = true; }
    static bool TakeIsEnabled() { return !std::exchange(_isDisabled, false); }

private:
    static inline bool _isDisabled = false;
};

// Says which definition stands now for an ID that saves may still hold.
template <class TDefinition>
struct DefinitionMigrationPreset {
    static void Describe(auto& type) {
        type.template Fields<&DefinitionMigrationPreset::originalID, &DefinitionMigrationPreset::definition>();
    }

    std::string originalID;
    Engine::Ref<TDefinition> definition;
};

// What finds a definition by what a save says, without knowing its kind.
class IDefinitionFinder {
public:
    virtual ~IDefinitionFinder() = default;
    // Never none for an ID: what is unknown gets a stand-in that keeps it, so that the save keeps it too. It is of the wanted class, or of the
    // translator's own where that is abstract.
    virtual Engine::DataSheet* Translate(const std::string& saveID, const std::type_info& wanted, bool& isKnown) = 0;
};

void WriteReference(Engine::JsonWriter& writer, const Engine::DataSheet* definition, const std::type_info& kind);
std::string ReadID(const Engine::JsonReader& reader);  // empty for anything but a text
Engine::DataSheet* ReadReference(const Engine::JsonReader& reader, IDefinitionFinder& finder, const std::type_info& wanted);

// Writes a reference to a definition as its ID.
template <class TDefinition>
class DefinitionsConverter : public Engine::ReferenceConverter<TDefinition> {
public:
    explicit DefinitionsConverter(IDefinitionFinder& finder) : _finder(finder) {}
    bool CanRead() override { return DefinitionsConverterUtility::TakeIsEnabled(); }
    bool CanWrite() override { return DefinitionsConverterUtility::TakeIsEnabled(); }
    void Write(Engine::JsonWriter& writer, TDefinition* definition) override { WriteReference(writer, definition, typeid(TDefinition)); }
    TDefinition* Read(const Engine::JsonReader& reader, const Engine::ClassInfo& wanted) override {
        return Engine::As<TDefinition>(ReadReference(reader, _finder, wanted.Info()));
    }

private:
    IDefinitionFinder& _finder;
};

// Tells how the search for one ID goes on: in the list, then among the migrations, then with a stand-in.
class TranslationRules {
public:
    bool throwTranslationException = false;

protected:
    using Candidates = std::vector<Engine::DataSheet*>;
    // None where only a stand-in is left.
    Engine::DataSheet* Search(std::string_view saveID, const Candidates& definitions,
                              const std::vector<std::pair<std::string, Engine::DataSheet*>>& migrations, const std::string& logHeader,
                              const std::type_info& type) const;
    // Any that there is will do where no class is wanted.
    Engine::DataSheet* StandIn(const std::string& saveID, const std::type_info* wanted, const std::string& logHeader,
                               const std::function<Engine::DataSheet*()>& create);

private:
    std::vector<Engine::Ref<Engine::DataSheet>> _invalidatedDefinitions;
    // The list as it was last gone through, and the place of each ID in it.
    mutable Candidates _candidates;
    mutable std::map<std::string, std::size_t, std::less<>> _places;
};

// The definitions of one kind, and how saves refer to them. An abstract kind names a concrete one for the stand-ins.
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

    // None for an empty ID.
    TDefinition* GetDefinition(std::string_view saveID) override {
        bool isKnown = false;
        bool isBlank = saveID.find_first_not_of(" \t\r\n") == std::string_view::npos;
        if (isBlank && !throwTranslationException) return nullptr;
        return static_cast<TDefinition*>(Translate(std::string(saveID), typeid(TDefinition), isKnown));
    }
    Engine::DataSheet* Translate(const std::string& saveID, const std::type_info& wanted, bool& isKnown) override {
        std::vector<std::pair<std::string, Engine::DataSheet*>> migrations;
        for (const auto& preset : _migrationPresets) migrations.emplace_back(preset.originalID, preset.definition.Get());
        Engine::DataSheet* found = Search(saveID, this->GetAllDefinitions(), migrations, this->LogHeader(), typeid(TDefinition));
        isKnown = found;
        if (found) return found;
        const std::type_info* narrower = wanted == typeid(TDefinition) ? nullptr : &wanted;
        return StandIn(saveID, narrower, this->LogHeader(), [&] { return CreateInvalidatedDefinition(saveID); });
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

    MigrationPresets _migrationPresets;

private:
    std::shared_ptr<Engine::JsonConverter> _converter;
};

}  // namespace Orvo::Saving

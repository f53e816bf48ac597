#pragma once

#include "framework/saving/DefinitionsTranslator.h"

namespace Orvo::Saving {

// Saves a variable whose value is either a shared definition or an object of its own. A definition is saved by its ID, an object with all
// its members.
template <class TInterface, class TDefinition>
class InterfaceConverter : public Engine::ValueConverter<std::shared_ptr<TInterface>> {
public:
    using Definitions = std::vector<Engine::Ref<TDefinition>>;
    using Value = std::shared_ptr<TInterface>;
    explicit InterfaceConverter(const Definitions& definitions) : _definitions(definitions) {}

    void Write(Engine::JsonWriter& writer, const Value& value) override {
        if (auto* definition = Engine::As<TDefinition>(value.get())) WriteReference(writer, definition, typeid(TInterface));
        else Engine::KindOf<Value>().Write(writer, &value);
    }
    void Read(const Engine::JsonReader& reader, Value& value) override {
        if (TDefinition* definition = Find(ReadID(reader))) value = Borrow(*definition);
        else Engine::KindOf<Value>().Read(reader, &value);
    }

    TDefinition* Find(std::string_view saveID) const {
        auto found = std::find_if(_definitions.begin(), _definitions.end(),
                                  [&](const auto& definition) { return definition && definition->SaveID() == saveID; });
        return found == _definitions.end() ? nullptr : found->Get();
    }
    // Returns a shared_ptr that doesn't own the definition, because the engine owns all definitions.
    static Value Borrow(TDefinition& definition) { return Value(std::shared_ptr<void>(), &definition); }

private:
    const Definitions& _definitions;
};

// Lists the definitions that saves can refer to in variables of type TInterface. All saves use it while it is enabled. If an ID isn't
// listed, reading that member fails.
//
//     class RewardTranslator : public AInterfaceTranslator<IReward, RewardDefinition> {};
//     static const Engine::Described<RewardTranslator> described;  // in the source
template <class TInterface, class TDefinition>
class AInterfaceTranslator : public Core::EnhancedDataSheet, public IConverterProvider {
public:
    static void Describe(auto& type) { type.template Field<&AInterfaceTranslator::_definitions>(); }
    using Converter = InterfaceConverter<TInterface, TDefinition>;

    const typename Converter::Definitions& Definitions() const { return _definitions; }
    void AddDefinition(TDefinition& definition) { _definitions.emplace_back(&definition); }
    // Returns the first definition with this ID, or null.
    TDefinition* GetDefinition(std::string_view saveID) const { return _converter->Find(saveID); }
    std::shared_ptr<Engine::JsonConverter> GetConverter() override { return _converter; }

protected:
    void PlayModeStarted() override { SaveSerializer::AddConverter(_converter); }
    void PlayModeEnded() override { SaveSerializer::RemoveConverter(_converter); }

private:
    typename Converter::Definitions _definitions;
    std::shared_ptr<Converter> _converter = std::make_shared<Converter>(_definitions);
};

}  // namespace Orvo::Saving

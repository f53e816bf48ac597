#pragma once

#include "framework/saving/DefinitionsTranslator.h"

namespace Orvo::Saving {

// Saves a variable that holds either one of some definitions or an object of its own, both behind one interface: the definition
// by its ID, the object in full.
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
    // The definition belongs to the engine.
    static Value Borrow(TDefinition& definition) { return Value(std::shared_ptr<void>(), &definition); }

private:
    const Definitions& _definitions;
};

// The definitions that saves may refer to where a variable is declared as the interface. As long as it is enabled, all saves go by
// it. An ID that isn't listed is an error of that member.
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
    // The first with this ID, or none.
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

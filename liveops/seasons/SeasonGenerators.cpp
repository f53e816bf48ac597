#include "liveops/seasons/SeasonGenerators.h"

#include "engine/types/Type.h"
#include "framework/core/numbers/MathHelper.h"
#include "liveops/seasons/SeasonInstance.h"

namespace Orvo::Seasonality {

void SeasonGenerator::UpdateInstances(SeasonRuns& instances, const DateTime& now) {
    for (const auto& record : _records) {
        if (record) record->UpdateInstances(instances, {now, _aheadGeneration});
    }
}

std::vector<ASeasonGeneratorRecord::Run> UniqueSeasonGeneratorRecord::PlanRuns(const SeasonGeneratorContext& context) const {
    std::vector<Run> runs;
    for (const auto& preset : _presets) {
        if (!preset) continue;
        for (SeasonPrototype& prototype : preset->GeneratePrototypes(context)) runs.push_back({std::move(prototype), _definition.Get()});
    }
    return runs;
}

void UniqueSeasonGeneratorRecord::UpdateInstances(SeasonRuns& instances, const SeasonGeneratorContext& context) const {
    for (const Run& run : PlanRuns(context)) instances.RefreshOrAdd(run.Prototype, run.Definition);
}

std::vector<ASeasonGeneratorRecord::Run> IndexedSeasonGeneratorRecord::PlanRuns(const SeasonGeneratorContext& context) const {
    std::vector<Run> runs;
    for (const auto& preset : _presets) {
        if (!preset || !_resolver) continue;
        for (SeasonPrototype& prototype : preset->GeneratePrototypes(context)) {
            auto* id = Engine::As<IndexedSeasonIdentifier>(prototype.ID.get());
            SeasonDefinition* definition = id ? _resolver->TryGetDefinition(id->Index()) : nullptr;
            if (definition) runs.push_back({std::move(prototype), definition});
        }
    }
    return runs;
}

void IndexedSeasonGeneratorRecord::UpdateInstances(SeasonRuns& instances, const SeasonGeneratorContext& context) const {
    for (const Run& planned : PlanRuns(context)) {
        SeasonInstance& run = instances.RefreshOrAdd(planned.Prototype, planned.Definition);
        if (run.CurrentState() == SeasonState::Upcoming) run.TryUpdateDefinition(planned.Definition);
    }
}

SeasonDefinition* SequenceDefinitionResolver::TryGetDefinition(std::int64_t index) const {
    if (_definitions.empty()) return nullptr;
    auto count = static_cast<std::int64_t>(_definitions.size());
    return _definitions[(index % count + count) % count].Get();
}

SeasonDefinition* SpecificDefinitionResolver::TryGetDefinition(std::int64_t index) const {
    auto found = std::ranges::find_if(_definitions, [index](const Record& record) { return record.Index == index && record.Definition; });
    return found == _definitions.end() ? nullptr : found->Definition.Get();
}

SeasonDefinition* IndexMultiDefinitionResolver::TryGetDefinition(std::int64_t index) const {
    for (const Record& record : _resolvers) {
        if (auto* found = record.Resolver ? record.Resolver->TryGetDefinition(index) : nullptr) return found;
    }
    return nullptr;
}

void SeasonGenerator::Describe(Engine::TypeBuilder<SeasonGenerator>& type) {
    type.SaveName("SeasonGenerator").Base<ASeasonGenerator>();
    type.Both<&SeasonGenerator::_aheadGeneration, &SeasonGenerator::_records>();
}
void UniqueSeasonGeneratorRecord::Describe(Engine::TypeBuilder<UniqueSeasonGeneratorRecord>& type) {
    type.SaveName("UniqueSeasonGeneratorRecord");
    type.Both<&UniqueSeasonGeneratorRecord::_definition>().field.Needed();
    type.Both<&UniqueSeasonGeneratorRecord::_presets>().field.Needed();
}
void IndexedSeasonGeneratorRecord::Describe(Engine::TypeBuilder<IndexedSeasonGeneratorRecord>& type) {
    type.SaveName("IndexedSeasonGeneratorRecord");
    type.Both<&IndexedSeasonGeneratorRecord::_resolver>().field.Needed();
    type.Both<&IndexedSeasonGeneratorRecord::_presets>().field.Needed();
}
void SequenceDefinitionResolver::Describe(Engine::TypeBuilder<SequenceDefinitionResolver>& type) {
    type.SaveName("SequenceDefinitionResolver");
    type.Both<&SequenceDefinitionResolver::_definitions>().field.Needed();
}
void SpecificDefinitionResolver::Record::Describe(Engine::TypeBuilder<Record>& type) {
    type.Both<&Record::Index>();
    type.Field<&Record::Definition>().Needed();
    type.Saved("def", &Record::Definition);
}
void SpecificDefinitionResolver::Describe(Engine::TypeBuilder<SpecificDefinitionResolver>& type) {
    type.SaveName("SpecificDefinitionResolver");
    type.Both<&SpecificDefinitionResolver::_definitions>().field.Needed();
}
void IndexMultiDefinitionResolver::Record::Describe(Engine::TypeBuilder<Record>& type) { type.Both<&Record::Resolver>().field.Needed(); }
void IndexMultiDefinitionResolver::Describe(Engine::TypeBuilder<IndexMultiDefinitionResolver>& type) {
    type.SaveName("IndexMultiDefinitionResolver");
    type.Both<&IndexMultiDefinitionResolver::_resolvers>().field.Needed();
}
static const Engine::Described<SeasonGeneratorProvider> generators;

}  // namespace Orvo::Seasonality

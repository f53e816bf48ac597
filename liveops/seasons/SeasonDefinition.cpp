/*
 * Keeps one run per identifier and creates runs from the schedule of a definition. UpdateInstances
 * asks each preset for prototypes and passes them to SeasonRuns, which refreshes the run with the
 * same ID or adds one, so repeating an update with the same prototypes adds nothing. The modules
 * of a definition are templates; GetModuleInstances copies them, so that changes to a copy don't
 * reach the definition.
 */
#include "liveops/seasons/SeasonDefinition.h"

#include "engine/types/Type.h"
#include "framework/core/json/JsonUtils.h"
#include "framework/core/json/ListByUniqueIDConverter.h"
#include "framework/core/text/Debug.h"
#include "liveops/seasons/SeasonInstance.h"

namespace Orvo::Seasonality {

SeasonRuns::SeasonRuns(const Runs& runs) {
    for (const auto& run : runs) {
        if (run && run->ID()) Add(run);
    }
}

void SeasonRuns::Add(std::shared_ptr<SeasonInstance> run) {
    // If the ID is a duplicate, emplace inserts nothing, the first run stays and this one is
    // dropped. The list and the map thus hold the same runs.
    if (_byID.emplace(run->ID(), run.get()).second) _runs.push_back(std::move(run));
}

SeasonInstance* SeasonRuns::Find(const SeasonIdentifier& id) const {
    // Hash and Equal look at the identifiers, not at their addresses, so a prototype's own ID
    // object finds the run.
    auto found = _byID.find(&id);
    return found == _byID.end() ? nullptr : found->second;
}

SeasonInstance& SeasonRuns::RefreshOrAdd(const SeasonPrototype& prototype, SeasonDefinition* definition) {
    if (auto* existing = Find(*prototype.ID)) {
        // The definition is not used here: refreshing passes on only the prototype.
        existing->TryRefreshFromPrototype(prototype);
        return *existing;
    }
    auto run = std::make_shared<SeasonInstance>(prototype, definition);
    Add(run);
    return *run;
}

SeasonDefinition::Modules SeasonDefinition::GetModuleInstances() const {
    Modules instances;
    for (const auto& module : _modulesTemplates) {
        // Null templates leave no gap: of the templates {A, null, B}, the copy of B gets index 1.
        if (module) instances.push_back(Utils::JsonUtils::JsonCopy(*module));
    }
    return instances;
}

void SeasonDefinition::UpdateInstances(SeasonRuns& instances, const DateTime& now) {
    for (const auto& preset : _presets) {
        if (!preset) continue;
        for (const SeasonPrototype& prototype : preset->GeneratePrototypes({now})) instances.RefreshOrAdd(prototype, this);
    }
}

void SeasonDefinition::PopulateDependencies(Loader::ServiceTypes& dependencies) const {
    for (std::size_t i = 0; i < _modulesTemplates.size(); ++i) {
        if (_modulesTemplates[i]) _modulesTemplates[i]->PopulateDependencies(dependencies);
        else Debug::LogError(fmt::format("[{}] Module template at index {} is null. Skipping.", "SeasonDefinition", i), this);
    }
}

void SeasonDefinition::Describe(Engine::TypeBuilder<SeasonDefinition>& type) {
    type.Base<SavedDefinition>();
    type.Both<&SeasonDefinition::_enabled, &SeasonDefinition::_presets>();
    type.Field<&SeasonDefinition::_opening>();
    type.Field("modules", &SeasonDefinition::_modulesTemplates);
    type.Saved("modules", &SeasonDefinition::_modulesTemplates).Convert(std::make_shared<Utils::ListByUniqueIDConverter<ASeasonModule>>());
}
static const Engine::Described<SeasonDefinitionTranslator> definitions;

}  // namespace Orvo::Seasonality

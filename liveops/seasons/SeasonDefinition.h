#pragma once

#include <unordered_map>

#include "framework/stats/unlockables/IRequirement.h"
#include "liveops/seasons/ASeasonModule.h"

namespace Orvo::Seasonality {

class SeasonDefinition;

// The list of all runs. Schedules search it, and add or update runs.
class SeasonRuns {
public:
    using Runs = std::vector<std::shared_ptr<SeasonInstance>>;
    // Runs without an identifier are skipped.
    explicit SeasonRuns(const Runs& runs);

    const Runs& All() const { return _runs; }
    SeasonInstance* Find(const SeasonIdentifier& id) const;
    // Updates the dates of the run with the prototype's ID, or adds a new run with the definition.
    SeasonInstance& RefreshOrAdd(const SeasonPrototype& prototype, SeasonDefinition* definition);

private:
    void Add(std::shared_ptr<SeasonInstance> run);

    struct Hash {
        std::size_t operator()(const SeasonIdentifier* id) const { return id->Hash(); }
    };
    struct Equal {
        bool operator()(const SeasonIdentifier* a, const SeasonIdentifier* b) const { return *a == *b; }
    };
    Runs _runs;
    std::unordered_map<const SeasonIdentifier*, SeasonInstance*, Hash, Equal> _byID;
};

// Adds and updates the runs that should exist at a given time. The runs stay in the save until they are removed as old.
class ISeasonUpdater {
public:
    virtual ~ISeasonUpdater() = default;
    virtual void UpdateInstances(SeasonRuns& instances, const DateTime& now) = 0;
};

// The time for which a schedule generates runs.
struct SeasonGeneratorContext {
    static constexpr TimeSpan MIN_AHEAD_GENERATION = std::chrono::days(4);
    DateTime GenerationTime() const { return CurrentTime + AheadGenerationPadding + MIN_AHEAD_GENERATION; }

    DateTime CurrentTime;
    TimeSpan AheadGenerationPadding{};
};

// Defines when a season takes place. Implementations are in SeasonGenerators.h.
class ISeasonPreset {
public:
    virtual ~ISeasonPreset() = default;
    virtual std::vector<SeasonPrototype> GeneratePrototypes(const SeasonGeneratorContext& context) const = 0;
};

// An event as designers define it: its schedule and its modules.
class SeasonDefinition : public Saving::SavedDefinition, public ISeasonUpdater {
public:
    using Modules = std::vector<std::shared_ptr<ASeasonModule>>;
    static void Describe(Engine::TypeBuilder<SeasonDefinition>& type);

    // If false, existing runs are kept in the save, but aren't started.
    bool Enabled() const { return _enabled; }
    // Returns true if links may open the season for this player. Players who haven't met the condition don't see the season elsewhere, either.
    bool IsOpen() const { return Conditions::ConditionExtensions::TryEvaluate(_opening); }
    Unlockables::IRequirement* Opening() const { return _opening.get(); }  // null if the season is always open
    const std::vector<std::shared_ptr<ISeasonPreset>>& Presets() const { return _presets; }
    const Modules& ModulesTemplates() const { return _modulesTemplates; }
    template <class T>
    std::vector<T*> GetModuleTemplates() const {
        std::vector<T*> fitting;
        for (const auto& module : _modulesTemplates) {
            if (auto* typed = Engine::As<T>(module.get())) fitting.push_back(typed);
        }
        return fitting;
    }
    // Returns new copies of all module templates, in the same order.
    Modules GetModuleInstances() const;

    void UpdateInstances(SeasonRuns& instances, const DateTime& now) override;
    void PopulateDependencies(Loader::ServiceTypes& dependencies) const;

private:
    bool _enabled = true;  // if false, the season doesn't take place
    // Links and letters only lead to the season if this is met. Designers should use the requirement of the season's button.
    std::shared_ptr<Unlockables::IRequirement> _opening;
    std::vector<std::shared_ptr<ISeasonPreset>> _presets;  // when the season takes place; empty if a SeasonGenerator defines it
    Modules _modulesTemplates;                             // what the season consists of, such as a pass or offers
};

class SeasonDefinitionTranslator : public Saving::DefinitionsTranslator<SeasonDefinition, SeasonDefinitionTranslator> {};

}  // namespace Orvo::Seasonality

#pragma once

#include <unordered_map>

#include "framework/core/definitions/ICondition.h"
#include "liveops/seasons/ASeasonModule.h"

namespace Orvo::Seasonality {

class SeasonDefinition;

// The runs that there are, as schedules find and change them.
class SeasonRuns {
public:
    using Runs = std::vector<std::shared_ptr<SeasonInstance>>;
    // Those without an identifier are left out.
    explicit SeasonRuns(const Runs& runs);

    const Runs& All() const { return _runs; }
    SeasonInstance* Find(const SeasonIdentifier& id) const;
    // The run of that name takes over the dates. A new one gets the definition.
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

// Says which runs there should be now. They stay in the save afterwards.
class ISeasonUpdater {
public:
    virtual ~ISeasonUpdater() = default;
    virtual void UpdateInstances(SeasonRuns& instances, const DateTime& now) = 0;
};

// For which moment a schedule is asked.
struct SeasonGeneratorContext {
    static constexpr TimeSpan MIN_AHEAD_GENERATION = std::chrono::days(4);
    DateTime GenerationTime() const { return CurrentTime + AheadGenerationPadding + MIN_AHEAD_GENERATION; }

    DateTime CurrentTime;
    TimeSpan AheadGenerationPadding{};
};

// When a season takes place. Its kinds are in SeasonPresets.h.
class ISeasonPreset {
public:
    virtual ~ISeasonPreset() = default;
    virtual std::vector<SeasonPrototype> GeneratePrototypes(const SeasonGeneratorContext& context) const = 0;
};

// An event as designers set it up: when it runs, and what it is made of.
class SeasonDefinition : public Saving::SavedDefinition, public ISeasonUpdater {
public:
    using Modules = std::vector<std::shared_ptr<ASeasonModule>>;
    static void Describe(Engine::TypeBuilder<SeasonDefinition>& type);

    // The runs of one that isn't are kept, and rest.
    bool Enabled() const { return _enabled; }
    // Whether links may lead into it. Whoever isn't that far yet doesn't meet it elsewhere, either.
    bool IsOpen() const { return Conditions::ConditionExtensions::TryEvaluate(_opening); }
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
    // New copies of all templates, in their order.
    Modules GetModuleInstances() const;

    void UpdateInstances(SeasonRuns& instances, const DateTime& now) override;
    void PopulateDependencies(Loader::ServiceTypes& dependencies) const;

private:
    bool _enabled = true;
    std::shared_ptr<Conditions::ICondition> _opening;
    std::vector<std::shared_ptr<ISeasonPreset>> _presets;
    Modules _modulesTemplates;
};

class SeasonDefinitionTranslator : public Saving::DefinitionsTranslator<SeasonDefinition, SeasonDefinitionTranslator> {};

}  // namespace Orvo::Seasonality

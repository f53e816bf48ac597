#pragma once

#include "framework/saving/ADefinitionsProvider.h"
#include "liveops/seasons/SeasonPresets.h"

// Schedules that are separate from season definitions, so that one event can alternate between several definitions.
namespace Orvo::Seasonality {

class ASeasonGenerator : public Data::AUniqueDefinition, public ISeasonUpdater {};
class SeasonGeneratorProvider : public Data::DefinitionsProvider<ASeasonGenerator, SeasonGeneratorProvider> {};

class ASeasonGeneratorRecord {
public:
    struct Run {
        SeasonPrototype Prototype;
        SeasonDefinition* Definition;
    };
    virtual ~ASeasonGeneratorRecord() = default;
    virtual std::vector<Run> PlanRuns(const SeasonGeneratorContext& context) const = 0;
    virtual void UpdateInstances(SeasonRuns& instances, const SeasonGeneratorContext& context) const = 0;
};

class SeasonGenerator : public ASeasonGenerator {
public:
    static void Describe(Engine::TypeBuilder<SeasonGenerator>& type);
    void UpdateInstances(SeasonRuns& instances, const DateTime& now) override;
    const std::vector<std::shared_ptr<ASeasonGeneratorRecord>>& Records() const { return _records; }

private:
    DataStructures::UTimeSpan _aheadGeneration;                     // how long in advance runs are created
    std::vector<std::shared_ptr<ASeasonGeneratorRecord>> _records;  // the seasons and their schedules
};

// Creates all runs of its presets from one definition.
class UniqueSeasonGeneratorRecord : public ASeasonGeneratorRecord {
public:
    static void Describe(Engine::TypeBuilder<UniqueSeasonGeneratorRecord>& type);
    std::vector<Run> PlanRuns(const SeasonGeneratorContext& context) const override;
    void UpdateInstances(SeasonRuns& instances, const SeasonGeneratorContext& context) const override;

private:
    Engine::Ref<SeasonDefinition> _definition;             // the season
    std::vector<std::shared_ptr<ISeasonPreset>> _presets;  // when it takes place
};

// Chooses the definition for each run of a recurring season, by the index in the run's ID.
class AIndexDefinitionResolver {
public:
    virtual ~AIndexDefinitionResolver() = default;
    virtual SeasonDefinition* TryGetDefinition(std::int64_t index) const = 0;
};

class SequenceDefinitionResolver : public AIndexDefinitionResolver {
public:
    static void Describe(Engine::TypeBuilder<SequenceDefinitionResolver>& type);
    SeasonDefinition* TryGetDefinition(std::int64_t index) const override;

private:
    std::vector<Engine::Ref<SeasonDefinition>> _definitions;  // the seasons that take turns
};

class SpecificDefinitionResolver : public AIndexDefinitionResolver {
public:
    struct Record {
        static void Describe(Engine::TypeBuilder<Record>& type);
        int Index = 0;
        Engine::Ref<SeasonDefinition> Definition;
    };
    static void Describe(Engine::TypeBuilder<SpecificDefinitionResolver>& type);
    SeasonDefinition* TryGetDefinition(std::int64_t index) const override;

private:
    std::vector<Record> _definitions;  // the seasons for single runs, by the index of the run
};

// Returns the first definition that one of its resolvers finds.
class IndexMultiDefinitionResolver : public AIndexDefinitionResolver {
public:
    struct Record {
        static void Describe(Engine::TypeBuilder<Record>& type);
        std::shared_ptr<AIndexDefinitionResolver> Resolver;
    };
    static void Describe(Engine::TypeBuilder<IndexMultiDefinitionResolver>& type);
    SeasonDefinition* TryGetDefinition(std::int64_t index) const override;

private:
    std::vector<Record> _resolvers;  // asked one after another, until one returns a definition
};

class IndexedSeasonGeneratorRecord : public ASeasonGeneratorRecord {
public:
    static void Describe(Engine::TypeBuilder<IndexedSeasonGeneratorRecord>& type);
    std::vector<Run> PlanRuns(const SeasonGeneratorContext& context) const override;
    void UpdateInstances(SeasonRuns& instances, const SeasonGeneratorContext& context) const override;

private:
    std::shared_ptr<AIndexDefinitionResolver> _resolver;          // chooses the season of each run
    std::vector<std::shared_ptr<IIndexedSeasonPreset>> _presets;  // when the runs take place
};

}  // namespace Orvo::Seasonality

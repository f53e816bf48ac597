#pragma once

#include "framework/core/time/UDateTime.h"
#include "framework/saving/ADefinitionsProvider.h"
#include "liveops/seasons/SeasonDefinition.h"

// Schedules of seasons. Generators are separate from season definitions, so that one event can alternate between several definitions.
namespace Orvo::Seasonality {

// Base class for schedules with an ID and an optional announcement. Dates in the data are in UTC.
class ASeasonPreset : public ISeasonPreset {
public:
    static void Describe(Engine::TypeBuilder<ASeasonPreset>& type);
    const std::string& ID() const { return _id; }

protected:
    // Returns how long before its start the season is visible, or nullopt if it isn't visible before its start.
    std::optional<TimeSpan> AnnounceOffset() const { return _announceSeason ? std::optional<TimeSpan>(_announceOffset) : std::nullopt; }

private:
    std::string _id;                            // identifies the run in saves; must never change
    bool _announceSeason = false;               // shows the season before its start
    DataStructures::UTimeSpan _announceOffset;  // how long before the start it is shown
};

// A season that takes place once. Its run is created at once, even if the start is far in the future.
class UniqueSeasonPreset : public ASeasonPreset {
public:
    static void Describe(Engine::TypeBuilder<UniqueSeasonPreset>& type);
    DateTime StartDate() const { return _startDate.UTC(); }
    DateTime EndDate() const { return StartDate() + _duration; }
    std::vector<SeasonPrototype> GeneratePrototypes(const SeasonGeneratorContext& context) const override;

private:
    DataStructures::UDateTime _startDate;  // the start of the season
    DataStructures::UTimeSpan _duration;   // the length of the season
};

class IIndexedSeasonPreset : public ISeasonPreset {
public:
    virtual std::optional<SeasonPrototype> TryGeneratePrototype(std::int64_t index) const = 0;
};

// A season that repeats in equal cycles, with an optional pause (cooldown) between them. Generates the running cycle and the next one.
class PeriodicSeasonPreset : public IIndexedSeasonPreset {
public:
    static void Describe(Engine::TypeBuilder<PeriodicSeasonPreset>& type);
    std::vector<SeasonPrototype> GeneratePrototypes(const SeasonGeneratorContext& context) const override;
    // Returns the dates of the run with this index, without an AnnounceOffset. Returns nullopt if there is no such run.
    std::optional<SeasonPrototype> TryGeneratePrototype(std::int64_t index) const override;
    // Returns the start of the cycle that contains time.
    DateTime CalculateStart(const DateTime& time) const;

private:
    TimeSpan Period() const;
    DateTime CyclesStart() const { return _cyclesStart.UTC(); }
    std::optional<SeasonPrototype> Cycle(std::int64_t cycle, std::optional<TimeSpan> announceOffset) const;

    std::string _id;                         // identifies the runs in saves, together with their index; must never change
    DataStructures::UDateTime _cyclesStart;  // the start of the first run
    // No cycle starts at or after this time.
    DataStructures::UDateTime _cyclesEnd{DateTime(DateTime::End - TimeSpan(1), DateTimeKind::Utc)};
    DataStructures::UTimeSpan _duration{std::chrono::days(1)};  // the length of a run
    DataStructures::UTimeSpan _cooldown;                        // the pause between two runs
    int _indexOffset = 0;                                       // added to the index of each run
    bool _announceSeason = false;                               // shows the season before its start
    DataStructures::UTimeSpan _announceOffset;                  // how long before the start it is shown
    DataStructures::UTimeSpan _overtimeBuffer;                  // how long after its end a run is still created; at most until the next one starts
};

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

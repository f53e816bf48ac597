#pragma once

#include "framework/core/time/UDateTime.h"
#include "liveops/seasons/SeasonDefinition.h"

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

}  // namespace Orvo::Seasonality

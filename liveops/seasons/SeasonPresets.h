#pragma once

#include "framework/core/time/UDateTime.h"
#include "liveops/seasons/SeasonDefinition.h"

namespace Orvo::Seasonality {

// Dates that designers write are UTC.
class ASeasonPreset : public ISeasonPreset {
public:
    static void Describe(Engine::TypeBuilder<ASeasonPreset>& type);
    const std::string& ID() const { return _id; }

protected:
    // None for a season that nobody sees before it starts.
    std::optional<TimeSpan> AnnounceOffset() const { return _announceSeason ? std::optional<TimeSpan>(_announceOffset) : std::nullopt; }

private:
    std::string _id;
    bool _announceSeason = false;
    DataStructures::UTimeSpan _announceOffset;
};

// A season that takes place once. Its run is there until it is over, however far ahead it starts.
class UniqueSeasonPreset : public ASeasonPreset {
public:
    static void Describe(Engine::TypeBuilder<UniqueSeasonPreset>& type);
    DateTime StartDate() const { return _startDate.UTC(); }
    DateTime EndDate() const { return StartDate() + _duration; }
    std::vector<SeasonPrototype> GeneratePrototypes(const SeasonGeneratorContext& context) const override;

private:
    DataStructures::UDateTime _startDate;
    DataStructures::UTimeSpan _duration;
};

class IIndexedSeasonPreset : public ISeasonPreset {
public:
    virtual std::optional<SeasonPrototype> TryGeneratePrototype(std::int64_t index) const = 0;
};

// A season that returns: equal cycles follow each other, with a pause between them if there is a cooldown. There are always the running
// cycle and the next one.
class PeriodicSeasonPreset : public IIndexedSeasonPreset {
public:
    static void Describe(Engine::TypeBuilder<PeriodicSeasonPreset>& type);
    std::vector<SeasonPrototype> GeneratePrototypes(const SeasonGeneratorContext& context) const override;
    // Without an announcement.
    std::optional<SeasonPrototype> TryGeneratePrototype(std::int64_t index) const override;
    // Of the cycle that this moment lies in.
    DateTime CalculateStart(const DateTime& time) const;

private:
    TimeSpan Period() const;
    DateTime CyclesStart() const { return _cyclesStart.UTC(); }
    std::optional<SeasonPrototype> Cycle(std::int64_t cycle, std::optional<TimeSpan> announceOffset) const;

    std::string _id;
    DataStructures::UDateTime _cyclesStart;
    DataStructures::UDateTime _cyclesEnd{DateTime(DateTime::End - TimeSpan(1), DateTimeKind::Utc)};  // no cycle starts then or later
    DataStructures::UTimeSpan _duration{std::chrono::days(1)};
    DataStructures::UTimeSpan _cooldown;
    int _indexOffset = 0;
    bool _announceSeason = false;
    DataStructures::UTimeSpan _announceOffset;
    DataStructures::UTimeSpan _overtimeBuffer;  // so long after its end a cycle is made for who comes late
};

}  // namespace Orvo::Seasonality

/*
 * Turns the dates that designers set into runs of a season. GeneratePrototypes takes a moment and
 * returns the runs wanted then; the presets store no progress, so it can be asked about future
 * moments too. A periodic preset divides the time after its start into cycles numbered from 0.
 * Cycle turns such a number into a run or rejects it, both for GeneratePrototypes and for
 * TryGeneratePrototype.
 */
#include "liveops/seasons/SeasonPresets.h"

#include "engine/types/Type.h"
#include "framework/scheduling/timers/TimerUtils.h"

namespace Orvo::Seasonality {

namespace TimerUtils = Timer::TimerUtils;

std::vector<SeasonPrototype> UniqueSeasonPreset::GeneratePrototypes(const SeasonGeneratorContext& context) const {
    if (context.CurrentTime >= EndDate()) return {};
    return {{std::make_shared<SeasonIdentifier>(ID()), StartDate(), _duration, AnnounceOffset().value_or(TimeSpan::zero())}};
}

TimeSpan PeriodicSeasonPreset::Period() const {
    TimeSpan period = _duration + _cooldown;
    // Cycle divides by the period, so zero must not get through.
    if (period <= TimeSpan::zero()) throw std::invalid_argument("The cycles of the season " + _id + " last no time");
    return period;
}

DateTime PeriodicSeasonPreset::CalculateStart(const DateTime& time) const {
    return TimerUtils::GetLastCycleExpiration(time, Period(), CyclesStart());
}

std::optional<SeasonPrototype> PeriodicSeasonPreset::Cycle(std::int64_t cycle, std::optional<TimeSpan> announceOffset) const {
    TimeSpan allCycles = _cyclesEnd.UTC() - CyclesStart();
    // With a period of 7 days and an end 21 days after the start, (21 days - TimeSpan(1)) / 7 days
    // is 2, so cycles 0 to 2 exist and cycle 3, which would start right at the end, doesn't. If
    // allCycles were 0 and not tested, the division would round to 0 and let cycle 0 through.
    if (cycle < 0 || allCycles <= TimeSpan::zero() || cycle > (allCycles - TimeSpan(1)) / Period()) return {};
    return SeasonPrototype{std::make_shared<IndexedSeasonIdentifier>(_id, cycle + _indexOffset), CyclesStart() + Period() * cycle, _duration,
                           announceOffset};
}

// Undoes the offset that Cycle adds: with an offset of 10, cycle 2 has index 12, and index 12
// leads back to cycle 2.
std::optional<SeasonPrototype> PeriodicSeasonPreset::TryGeneratePrototype(std::int64_t index) const { return Cycle(index - _indexOffset, {}); }

std::vector<SeasonPrototype> PeriodicSeasonPreset::GeneratePrototypes(const SeasonGeneratorContext& context) const {
    std::optional<TimeSpan> announceOffset;
    if (_announceSeason) announceOffset = _announceOffset;
    std::int64_t current = TimerUtils::GetPassedCycles(context.CurrentTime, Period(), CyclesStart());

    std::vector<SeasonPrototype> prototypes;
    auto running = Cycle(current, announceOffset);
    // With a duration of 5 days, a cooldown of 2 and a buffer of 1, a run is returned until day 6
    // of its cycle and left out for the rest of it.
    if (running && context.CurrentTime < running->StartDate + _duration + _overtimeBuffer) prototypes.push_back(*running);

    auto next = Cycle(current + 1, announceOffset);
    bool isTimeForFirst =
        next && (context.GenerationTime() >= next->StartDate || context.CurrentTime >= next->StartDate - announceOffset.value_or(TimeSpan::zero()));
    // Once the first cycle has begun, the next one is returned a cycle ahead. Before that, current
    // is negative, and the first run has to wait for its generation time or its announcement.
    if (next && (current >= 0 || isTimeForFirst)) prototypes.push_back(*next);
    return prototypes;
}

void ASeasonPreset::Describe(Engine::TypeBuilder<ASeasonPreset>& type) {
    using Self = ASeasonPreset;
    type.Both<&Self::_id>().field.Needed("The season has no ID. Set one, such as newYear2027.");
    type.BothCapitalized<&Self::_announceSeason, &Self::_announceOffset>();
}
void UniqueSeasonPreset::Describe(Engine::TypeBuilder<UniqueSeasonPreset>& type) {
    type.SaveName("UniqueSeasonPreset").Base<ASeasonPreset>();
    type.Field("start", &UniqueSeasonPreset::_startDate).Needed("The season never begins. Set a start, such as 2026-12-31T00:00:00Z.");
    type.BothCapitalized<&UniqueSeasonPreset::_duration>().field.Needed("The season never begins. Set a duration, such as 7.00:00:00.");
    type.Saved("Start", &UniqueSeasonPreset::_startDate);
}
void PeriodicSeasonPreset::Describe(Engine::TypeBuilder<PeriodicSeasonPreset>& type) {
    using Self = PeriodicSeasonPreset;
    // This class doesn't derive from ASeasonPreset, so its own ID and announcement fields are
    // described here again.
    type.SaveName("PeriodicSeasonPreset");
    type.Both<&Self::_id>().field.Needed("The seasons have no ID. Set one, such as fireflyNights.");
    type.Field("start", &Self::_cyclesStart).Needed("The seasons never begin. Set a start, such as 2025-01-06T00:00:00Z.");
    type.Field("end", &Self::_cyclesEnd);
    type.BothCapitalized<&Self::_duration>().field.Needed("The seasons never begin. Set a duration, such as 25.00:00:00.");
    type.Field<&Self::_indexOffset>();
    type.BothCapitalized<&Self::_cooldown, &Self::_announceSeason, &Self::_announceOffset, &Self::_overtimeBuffer>();
    type.Saved("Start", &Self::_cyclesStart);
    type.Saved("End", &Self::_cyclesEnd);
    type.Saved("IdxOffset", &Self::_indexOffset);
}

}  // namespace Orvo::Seasonality

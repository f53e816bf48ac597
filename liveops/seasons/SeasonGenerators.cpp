/*
 * Turns schedules into runs. Presets compute prototypes, each with an identifier and dates, for
 * the current time; records pair them with a definition and pass both to SeasonRuns, which
 * refreshes the run with that ID or adds one. PlanRuns only computes this plan, and
 * UpdateInstances applies it. For periodic seasons, the cycle number plus an offset becomes the
 * index in the ID, and resolvers choose the definition by that index. A cycle must keep its ID
 * between updates, or it would be added a second time.
 */
#include "liveops/seasons/SeasonGenerators.h"

#include "engine/types/Type.h"
#include "framework/core/numbers/MathHelper.h"
#include "framework/scheduling/timers/TimerUtils.h"
#include "liveops/seasons/SeasonInstance.h"

namespace Orvo::Seasonality {

namespace TimerUtils = Timer::TimerUtils;

std::vector<SeasonPrototype> UniqueSeasonPreset::GeneratePrototypes(const SeasonGeneratorContext& context) const {
    // The end is exclusive: at EndDate() itself nothing is generated. There is no limit ahead, so
    // a run is generated however far away its start is.
    if (context.CurrentTime >= EndDate()) return {};
    return {{std::make_shared<SeasonIdentifier>(ID()), StartDate(), _duration, AnnounceOffset().value_or(TimeSpan::zero())}};
}

TimeSpan PeriodicSeasonPreset::Period() const {
    TimeSpan period = _duration + _cooldown;
    // GeneratePrototypes and Cycle count in periods, and a period of zero would make Cycle divide
    // by zero.
    if (period <= TimeSpan::zero()) throw std::invalid_argument("The cycles of the season " + _id + " last no time");
    return period;
}

DateTime PeriodicSeasonPreset::CalculateStart(const DateTime& time) const {
    return TimerUtils::GetLastCycleExpiration(time, Period(), CyclesStart());
}

std::optional<SeasonPrototype> PeriodicSeasonPreset::Cycle(std::int64_t cycle, std::optional<TimeSpan> announceOffset) const {
    TimeSpan allCycles = _cyclesEnd.UTC() - CyclesStart();
    // A cycle exists if it starts before the end. One time unit is subtracted to leave out a cycle
    // that starts exactly at the end. With a period of 10 days and 30 days in all, the quotient is
    // 2, so cycles 0 to 2 exist; with 31 days, cycle 3 exists too and may run past the end.
    if (cycle < 0 || allCycles <= TimeSpan::zero() || cycle > (allCycles - TimeSpan(1)) / Period()) return {};
    // The offset shifts only the number in the ID, not the dates. With an offset of 5, cycle 2
    // gets index 7, and TryGeneratePrototype(7) leads back to cycle 2.
    return SeasonPrototype{std::make_shared<IndexedSeasonIdentifier>(_id, cycle + _indexOffset), CyclesStart() + Period() * cycle, _duration,
                           announceOffset};
}

std::optional<SeasonPrototype> PeriodicSeasonPreset::TryGeneratePrototype(std::int64_t index) const { return Cycle(index - _indexOffset, {}); }

std::vector<SeasonPrototype> PeriodicSeasonPreset::GeneratePrototypes(const SeasonGeneratorContext& context) const {
    std::optional<TimeSpan> announceOffset;
    if (_announceSeason) announceOffset = _announceOffset;
    std::int64_t current = TimerUtils::GetPassedCycles(context.CurrentTime, Period(), CyclesStart());

    std::vector<SeasonPrototype> prototypes;
    auto running = Cycle(current, announceOffset);
    // Covers the cycle and its overtime, but not the rest of the cooldown. With a duration of 7
    // days and an overtime buffer of 1 day, the run is generated until 8 days after its start.
    if (running && context.CurrentTime < running->StartDate + _duration + _overtimeBuffer) prototypes.push_back(*running);

    auto next = Cycle(current + 1, announceOffset);
    // Matters only while current is negative; then next can only be cycle 0, as Cycle rejects
    // negative numbers. If that cycle starts on 10 March and there is no extra padding, it is
    // generated from 6 March on, or from 4 March with an announce offset of 6 days.
    bool isTimeForFirst =
        next && (context.GenerationTime() >= next->StartDate || context.CurrentTime >= next->StartDate - announceOffset.value_or(TimeSpan::zero()));
    // From cycle 0 on, the next cycle is generated without looking at the time.
    if (next && (current >= 0 || isTimeForFirst)) prototypes.push_back(*next);
    return prototypes;
}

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
            // Cycles without a definition are dropped, so a resolver can leave gaps in the
            // schedule.
            if (definition) runs.push_back({std::move(prototype), definition});
        }
    }
    return runs;
}

void IndexedSeasonGeneratorRecord::UpdateInstances(SeasonRuns& instances, const SeasonGeneratorContext& context) const {
    for (const Run& planned : PlanRuns(context)) {
        SeasonInstance& run = instances.RefreshOrAdd(planned.Prototype, planned.Definition);
        // RefreshOrAdd doesn't pass the definition to an existing run, so a changed choice of the
        // resolver is applied here. Runs that have left Upcoming are not switched.
        if (run.CurrentState() == SeasonState::Upcoming) run.TryUpdateDefinition(planned.Definition);
    }
}

SeasonDefinition* SequenceDefinitionResolver::TryGetDefinition(std::int64_t index) const {
    if (_definitions.empty()) return nullptr;
    auto count = static_cast<std::int64_t>(_definitions.size());
    // The second modulo handles negative indices, for which % gives a remainder of zero or less.
    // With 3 definitions, index 7 gives 1, and index -1 gives (-1 + 3) % 3 = 2, the last one.
    return _definitions[(index % count + count) % count].Get();
}

SeasonDefinition* SpecificDefinitionResolver::TryGetDefinition(std::int64_t index) const {
    // A record without a definition doesn't count, so a later one with the same index can still be
    // found.
    auto found = std::ranges::find_if(_definitions, [index](const Record& record) { return record.Index == index && record.Definition; });
    return found == _definitions.end() ? nullptr : found->Definition.Get();
}

SeasonDefinition* IndexMultiDefinitionResolver::TryGetDefinition(std::int64_t index) const {
    // The order sets the priority: the first resolver that has a definition wins. A
    // SpecificDefinitionResolver placed before a SequenceDefinitionResolver thus replaces single
    // entries of the sequence.
    for (const Record& record : _resolvers) {
        if (auto* found = record.Resolver ? record.Resolver->TryGetDefinition(index) : nullptr) return found;
    }
    return nullptr;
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
    type.SaveName("PeriodicSeasonPreset");
    type.Both<&Self::_id>().field.Needed("The seasons have no ID. Set one, such as fireflyNights.");
    type.Field("start", &Self::_cyclesStart).Needed("The seasons never begin. Set a start, such as 2025-01-06T00:00:00Z.");
    type.Field("end", &Self::_cyclesEnd);
    type.BothCapitalized<&Self::_duration>().field.Needed("The seasons never begin. Set a duration, such as 25.00:00:00.");
    type.Field<&Self::_indexOffset>();
    type.BothCapitalized<&Self::_cooldown, &Self::_announceSeason, &Self::_announceOffset, &Self::_overtimeBuffer>();
    // These are second names for members that are registered above as start, end and by
    // _indexOffset, so a renamed member has to be changed in both places.
    type.Saved("Start", &Self::_cyclesStart);
    type.Saved("End", &Self::_cyclesEnd);
    type.Saved("IdxOffset", &Self::_indexOffset);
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

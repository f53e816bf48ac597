/*
 * Turns the skill choices that a level defines into the parameters of a choice window. A set is
 * searched by trigger, and the entry found builds the context for the window. TryAdd keeps one
 * entry per trigger, but Describe binds the list of entries directly, so a set filled through it
 * can hold duplicates, which a check then reports. The Describe functions also declare the keys,
 * lower limits and saved members of the types.
 */
#include "game/level/fight/run/SkillChoice.h"

#include "engine/types/Type.h"
#include "game/level/fight/run/ASkillDefinition.h"

namespace Entities::Level {

SkillChoiceType LevelSkillChoiceEntry::TriggerToChoiceType(LevelSkillChoiceTrigger trigger) {
    switch (trigger) {
        case LevelSkillChoiceTrigger::OnScheduledTime: return SkillChoiceType::ScheduledTime;
        case LevelSkillChoiceTrigger::OnBattleStart: return SkillChoiceType::BattleStart;
        // OnLevelUp ends up here, and so would a new trigger without a case of its own.
        default: return SkillChoiceType::DefaultOnLevelUp;
    }
}

// Members that aren't named here keep their defaults: TimeStopDuration stays -1, PromisedSkill
// null and Dealt without cards. TriggerTimes isn't passed on, because it says when a window opens,
// not what it shows.
SkillChoiceWindowContext LevelSkillChoiceEntry::BuildWindowContext() const {
    return {.SkillChoiceType = TriggerToChoiceType(Trigger),
            .SkillOptionCount = SkillOptionCount,
            .RoundCount = RoundCount,
            .ChoicesPerRound = ChoicesPerRound,
            .RequireVideoAd = RequireVideoAd};
}

// The first entry wins. The constructor with a list ignores the result, so a second OnLevelUp
// entry in that list is dropped silently.
bool LevelSkillChoiceSet::TryAdd(const LevelSkillChoiceEntry& entry) {
    if (Has(entry.Trigger)) return false;
    _entries.push_back(entry);
    return true;
}

// The pointer refers to an element of _entries. Don't keep it across a TryAdd, which may move the
// elements.
const LevelSkillChoiceEntry* LevelSkillChoiceSet::Get(LevelSkillChoiceTrigger trigger) const {
    auto entry = std::ranges::find(_entries, trigger, &LevelSkillChoiceEntry::Trigger);
    return entry == _entries.end() ? nullptr : &*entry;
}

// Loops over the triggers rather than the entries, so a trigger with three entries is still listed
// once, and the result follows the order of the enum.
std::vector<LevelSkillChoiceTrigger> LevelSkillChoiceSet::GetDuplicateTriggers() const {
    std::vector<LevelSkillChoiceTrigger> duplicates;
    for (auto trigger : Engine::EnumValues<LevelSkillChoiceTrigger>()) {
        if (std::ranges::count(_entries, trigger, &LevelSkillChoiceEntry::Trigger) > 1) duplicates.push_back(trigger);
    }
    return duplicates;
}

void SkillChoiceWindowContext::Describe(Engine::TypeBuilder<SkillChoiceWindowContext>& type) {
    using Self = SkillChoiceWindowContext;
    type.Both<&Self::SkillChoiceType>();
    type.Both<&Self::SkillOptionCount>().AtLeast(0);
    type.Both<&Self::RoundCount, &Self::ChoicesPerRound>();
    type.Both("requireAd", &Self::RequireVideoAd);
    type.Saved<&Self::PromisedSkill, &Self::Dealt>();
}

void DealtCards::Describe(Engine::TypeBuilder<DealtCards>& type) {
    type.Saved<&DealtCards::Cards>();
    type.Saved<&DealtCards::Round>().AtLeast(0);
    type.Saved<&DealtCards::SelectedInRound>().AtLeast(0);
    type.Saved<&DealtCards::IsRevealFree>();
}

void PromisedSkillChoice::Describe(Engine::TypeBuilder<PromisedSkillChoice>& type) {
    type.Saved<&PromisedSkillChoice::Context, &PromisedSkillChoice::Source>();
}

void LevelSkillChoiceEntry::Describe(Engine::TypeBuilder<LevelSkillChoiceEntry>& type) {
    using Self = LevelSkillChoiceEntry;
    type.Both<&Self::Trigger>();
    type.Field<&Self::SkillOptionCount>();
    type.Both<&Self::RoundCount, &Self::ChoicesPerRound>();
    type.Both("requireAd", &Self::RequireVideoAd);
    type.Both<&Self::TriggerTimes>();
    type.Check([](const LevelSkillChoiceEntry& entry) {
        return entry.RequireVideoAd
                   ? "Only the chests of enemies can require a video ad. Remove requireAd, and set skillChoiceRequiresVideoAd of an enemy."
                   : "";
    });
}

void LevelSkillChoiceSet::Describe(Engine::TypeBuilder<LevelSkillChoiceSet>& type) {
    type.Both<&LevelSkillChoiceSet::_entries>();
    type.Check([](const LevelSkillChoiceSet& set) {
        auto duplicates = set.GetDuplicateTriggers();
        // Names one trigger at a time. If two triggers have duplicates, the second is reported
        // after the first has been cleaned up.
        return duplicates.empty() ? "" : fmt::format("Only the first entry for {} applies. Remove the others.", Engine::EnumText(duplicates.front()));
    });
}

}  // namespace Entities::Level

/*
 * Picks the quest definitions that a category gives a player next: from a list, at random, by
 * condition or along chains. Choose only reads the category and returns pointers to definitions,
 * so adding the quests is up to the caller. The list and random strategies share one filter, the
 * conditional strategy forwards to another one, and the chain strategy walks its tracks, which
 * also tell where a quest stands in its chain. The Describe functions bind all of them to their
 * data.
 */
#include "liveops/quests/QuestGenerateStrategies.h"

#include "engine/content/AssetReview.h"
#include "engine/types/Type.h"
#include "framework/core/random/RandomHelper.h"

namespace Orvo::QuestSystem {

using Definitions = AQuestGenerateStrategy::Definitions;

// Keeps the order of the list. The null check must come first, because the later checks use the
// quest.
static Definitions Available(const QuestCategoryInstance& category, const std::vector<Engine::Ref<AQuestDefinition>>& quests) {
    Definitions available;
    for (const auto& quest : quests) {
        if (quest && !category.WasGiven(quest) && quest->IsAvailable()) available.push_back(quest.Get());
    }
    return available;
}

Definitions AllQuestGenerateStrategy::Choose(const QuestCategoryInstance& category, std::optional<int>) const {
    return Available(category, category.Definition().Definitions());
}

// Takes its own list instead of the category's definitions, but quests that were already given or
// aren't available are still left out.
Definitions SpecificQuestGenerateStrategy::Choose(const QuestCategoryInstance& category, std::optional<int>) const {
    return Available(category, _quests);
}

Definitions RandomQuestGenerateStrategy::Choose(const QuestCategoryInstance& category, std::optional<int> amount) const {
    std::set<const AQuestDefinition*> current, recent;
    for (const Quest& quest : category.CurrentQuests()) current.insert(quest->Definition());
    for (const auto& quest : category.Archive()) recent.insert(quest.Get());
    Definitions chosen = Available(category, category.Definition().Definitions());
    // Quests that the player has now are removed entirely, whereas archived ones are only moved
    // back below.
    std::erase_if(chosen, [&](const AQuestDefinition* quest) { return current.contains(quest); });
    Utils::RandomHelper::Shuffle(chosen);
    // Must follow the shuffle and precede the cut. The partition is stable, so both groups stay in
    // random order: if B, A, D, C are shuffled and A and B are recent, the result is D, C, B, A,
    // and an amount of 3 repeats only B.
    std::ranges::stable_partition(chosen, [&](const AQuestDefinition* quest) { return !recent.contains(quest); });
    // The lower limit of 0 matters: a negative amount would become a huge unsigned number and keep
    // every quest. The upper limit stops resize from appending null pointers.
    chosen.resize(std::min<std::size_t>(chosen.size(), std::max(amount.value_or(_amount), 0)));
    return chosen;
}

void RandomQuestGenerateStrategy::FindMistakes(const AQuestCategoryDefinition& category, const std::string& path, Engine::AssetReview& review) const {
    int quests = static_cast<int>(category.Definitions().size());
    // Compares only the designers' amount with the size of the whole category. Choose may still
    // return fewer quests, as some can be held or unavailable.
    if (_amount > quests) review.Report(fmt::format("There are only {} quests. Set fewer, or add some.", quests), path + ".amount");
}

Definitions ConditionalQuestGenerateStrategy::Choose(const QuestCategoryInstance& category, std::optional<int> amount) const {
    auto isConditionMet = [](const ConditionalStrategy& entry) { return Conditions::ConditionExtensions::TryEvaluate(entry.Condition); };
    auto found = std::ranges::find_if(_strategies, isConditionMet);
    // The first entry whose condition is met decides alone. If it has no strategy, or its strategy
    // chooses nothing, the default isn't tried and the result is empty.
    const auto& strategy = found == _strategies.end() ? _defaultStrategy : found->Strategy;
    return strategy ? strategy->Choose(category, amount) : Definitions();
}

void ConditionalQuestGenerateStrategy::FindMistakes(const AQuestCategoryDefinition& category, const std::string& path,
                                                    Engine::AssetReview& review) const {
    int number = 0;
    for (const ConditionalStrategy& entry : _strategies) {
        // The number also advances for entries without a strategy, so it matches the position in
        // the data: the third entry is always strategies[2].
        const std::string location = fmt::format("{}.strategies[{}].strategy", path, number++);
        if (entry.Strategy) entry.Strategy->FindMistakes(category, location, review);
    }
    if (_defaultStrategy) _defaultStrategy->FindMistakes(category, path + ".default", review);
}

// Returns a pointer into quests, or null. It is valid only as long as that container exists and
// isn't changed.
static const Quest* Find(const Quests& quests, const Engine::Ref<AQuestDefinition>& definition) {
    auto found = std::ranges::find_if(quests, [&](const Quest& quest) { return quest->Definition() == definition; });
    return found == quests.end() ? nullptr : &*found;
}

Definitions MultiTrackQuestGenerateStrategy::Choose(const QuestCategoryInstance& category, std::optional<int>) const {
    Definitions chosen;
    for (const Track& track : _tracks) {
        // A held quest is done once it's completed, even if its reward is unclaimed. One that
        // isn't held is done if it was given before. Null entries count as done, so they don't
        // block the chain.
        auto isDone = [&](const auto& definition) {
            const Quest* quest = Find(category.CurrentQuests(), definition);
            return !definition || (quest ? (*quest)->IsCompleted() : category.WasGiven(definition));
        };
        auto next = std::ranges::find_if_not(track, isDone);
        // Adds at most one quest per track. In a track A, B, C with A completed, B is chosen;
        // while B is held but incomplete, nothing is. If B isn't available, the track waits and C
        // isn't tried.
        if (next != track.end() && !Find(category.CurrentQuests(), *next) && (*next)->IsAvailable()) chosen.push_back(next->Get());
    }
    return chosen;
}

// Replaces all tracks, so pointers that TrackOf returned earlier become invalid.
void MultiTrackQuestGenerateStrategy::SetTracks(const std::vector<TrackInfo>& tracks) {
    _tracks.clear();
    for (const TrackInfo& track : tracks) _tracks.push_back(track.Quests);
}

// Compares addresses of definitions. If a quest is in several tracks, the first one wins, also for
// PlaceInChain and NextInChain.
const MultiTrackQuestGenerateStrategy::Track* MultiTrackQuestGenerateStrategy::TrackOf(const AQuestDefinition& quest) const {
    auto found =
        std::ranges::find_if(_tracks, [&](const Track& track) { return std::ranges::count(track, &quest, &Engine::Ref<AQuestDefinition>::Get); });
    return found == _tracks.end() ? nullptr : &*found;
}

std::optional<QuestChainPlace> MultiTrackQuestGenerateStrategy::PlaceInChain(const AQuestDefinition& quest) const {
    const Track* track = TrackOf(quest);
    if (!track) return std::nullopt;
    // Can't miss, because TrackOf has just found the quest in this track. The index starts at 0,
    // so the second of three quests gets {1, 3}.
    auto index = std::ranges::find(*track, &quest, &Engine::Ref<AQuestDefinition>::Get) - track->begin();
    return QuestChainPlace{static_cast<int>(index), static_cast<int>(track->size())};
}

AQuestDefinition* MultiTrackQuestGenerateStrategy::NextInChain(const AQuestDefinition& quest) const {
    auto place = PlaceInChain(quest);
    // Null for the last quest of a chain, where for example 2 + 1 < 3 is false, and for a quest in
    // no chain.
    return place && place->Index + 1 < place->Length ? (*TrackOf(quest))[place->Index + 1].Get() : nullptr;
}

// Returns the first unclaimed quest of each chain, or the last one if all are claimed. Also returns claimable quests that are in no chain any more.
Quests MultiTrackQuestGenerateStrategy::OneOfEachChain(const Quests& quests) const {
    Quests currentQuests;
    for (const Track& track : _tracks) {
        const Quest* current = nullptr;
        for (const auto& definition : track) {
            const Quest* quest = Find(quests, definition);
            // Moves on only while the quest found so far is claimed. With A claimed and B and C
            // unclaimed, it stops at B; if all are claimed, the last one remains. Quests that the
            // player doesn't hold are passed over.
            if (quest && (!current || (*current)->IsClaimed())) current = quest;
        }
        if (current) currentQuests.push_back(*current);
    }
    // IsValid is tested first, so the definition is only dereferenced for valid quests.
    auto isLeftOver = [this](const Quest& quest) { return quest->IsValid() && quest->IsClaimable() && !TrackOf(*quest->Definition()); };
    std::ranges::copy_if(quests, std::back_inserter(currentQuests), isLeftOver);
    return currentQuests;
}

// The names for saves are used by remote data.
void AllQuestGenerateStrategy::Describe(Engine::TypeBuilder<AllQuestGenerateStrategy>& type) { type.SaveName("qgen_all"); }
void NoneQuestGenerateStrategy::Describe(Engine::TypeBuilder<NoneQuestGenerateStrategy>& type) { type.SaveName("qgen_none"); }
void SpecificQuestGenerateStrategy::Describe(Engine::TypeBuilder<SpecificQuestGenerateStrategy>& type) {
    type.SaveName("qgen_specific").Field<&SpecificQuestGenerateStrategy::_quests>();
    type.Saved("quests", &SpecificQuestGenerateStrategy::_quests).Replace();
}
void RandomQuestGenerateStrategy::Describe(Engine::TypeBuilder<RandomQuestGenerateStrategy>& type) {
    type.SaveName("qgen_random").FormerName("qgen_random_unique").Field<&RandomQuestGenerateStrategy::_amount>();
    // The short key differs from the name of the field. Remote data depends on such keys, so
    // renaming one breaks data that uses it.
    type.Saved("amt", &RandomQuestGenerateStrategy::_amount);
}
void ConditionalQuestGenerateStrategy::ConditionalStrategy::Describe(Engine::TypeBuilder<ConditionalStrategy>& type) {
    type.Fields<&ConditionalStrategy::Condition, &ConditionalStrategy::Strategy>();
    type.Saved("cnd", &ConditionalStrategy::Condition);
    type.Saved("strategy", &ConditionalStrategy::Strategy);
}
void ConditionalQuestGenerateStrategy::Describe(Engine::TypeBuilder<ConditionalQuestGenerateStrategy>& type) {
    type.SaveName("qgen_conditional").Both<&ConditionalQuestGenerateStrategy::_strategies>();
    type.Both("default", &ConditionalQuestGenerateStrategy::_defaultStrategy);
}
void MultiTrackQuestGenerateStrategy::TrackInfo::Describe(Engine::TypeBuilder<TrackInfo>& type) { type.Saved("quests", &TrackInfo::Quests); }
void MultiTrackQuestGenerateStrategy::Describe(Engine::TypeBuilder<MultiTrackQuestGenerateStrategy>& type) {
    type.SaveName("qgen_multitrack").Field<&MultiTrackQuestGenerateStrategy::_tracks>();
    // Here each track is an object with a "quests" list, unlike the plain nested lists of _tracks,
    // so SetTracks has to unpack them.
    type.Read("tracks", &MultiTrackQuestGenerateStrategy::SetTracks);
}

}  // namespace Orvo::QuestSystem

/*
 * Tells designers which quests can't be finished, need no effort or give nothing, which reward
 * generators have mistakes, and which quest points are counted nowhere. CheckRewards looks at one
 * loaded asset and picks the test by its type; assets of other types are ignored. FindUnkeptPoints
 * needs the whole content at once, because the link from a quest to what counts it runs through
 * the raw data of several files.
 */
#include "app/RewardCheck.h"

#include <fmt/format.h>

#include <algorithm>
#include <nlohmann/json.hpp>

#include "engine/content/Assets.h"
#include "framework/economy/rewards/RewardGenerators.h"
#include "liveops/quests/QuestCategoryInstance.h"
#include "liveops/quests/QuestPointTrack.h"

namespace App {

using namespace Engine;

// A quest that is neither a QuestDefinition nor an AchievementDefinition passes all three tests,
// since without `deed` none of them finds a mistake.
static void CheckQuest(const Orvo::QuestSystem::AQuestDefinition& quest, TellMistake tell) {
    using namespace Orvo::QuestSystem;
    auto* single = As<QuestDefinition>(&quest);
    auto* deed = As<AchievementDefinition>(&quest);
    bool isCounted = single ? single->Counter() != nullptr : !deed || deed->Counter();
    if (!isCounted) tell("Nobody can finish it. Say what \"counts\", such as { \"$type\": \"EnemiesDefeated\" }.", "counts");
    bool isGift = single ? single->Goal() < 1 : deed && std::ranges::any_of(deed->Steps(), [](const auto& step) { return step.Goal < 1; });
    if (isGift) tell("It pays for nothing. A goal should be 1 or more.", single ? "goal" : "steps");
    // One step without a Preset is enough, but points make up for it: an achievement worth 5
    // points isn't told.
    bool isInVain = single ? !single->HasReward() : deed && std::ranges::any_of(deed->Steps(), [](const auto& step) { return !step.Preset; });
    if (isInVain && quest.Points() <= 0) tell("Whoever finishes it gets nothing. Give it a reward, or points.", single ? "reward" : "steps");
}

static void CheckGenerator(const Orvo::Rewards::ARewardGenerator& generator, TellMistake tell) {
    bool holdsItself = generator.ContainsReference(generator);
    for (const std::string& mistake : generator.FindMistakes()) {
        tell(mistake + (holdsItself ? " Take out what leads back here." : ""), "records");
    }
    auto* tiers = As<const Orvo::Rewards::ARangeIndexBundleDefinition>(&generator);
    // Equal neighbours pass, so 0, 5, 5 is accepted, while 0, 5, 3 is told.
    if (tiers && !std::ranges::is_sorted(tiers->Records(), {}, &Orvo::Rewards::RangeIndexBundleRecord::Index)) {
        tell("The last record whose index is reached counts. Let the indices rise.", "records");
    }
}

void CheckRewards(Object& asset, TellMistake tell) {
    if (auto* generator = AssetAs<Orvo::Rewards::ARewardGenerator>(&asset)) CheckGenerator(*generator, tell);
    if (auto* quest = AssetAs<Orvo::QuestSystem::AQuestDefinition>(&asset)) CheckQuest(*quest, tell);
}

static void CollectCountedCategories(const Json& data, std::set<std::string>& into) {
    // Ends the recursion. Iterating over a plain JSON number or text yields that same value, so
    // the loop below would call this forever.
    if (!data.is_structured()) return;
    CollectTexts(Member(data, "countsQuestsOf"), into);
    if (TextOf(Member(data, "$type")) == "QuestPointsListener") CollectTexts(Member(data, "categories"), into);
    for (const Json& part : data) CollectCountedCategories(part, into);
}

// A row of quests says what they are worth, which is true only where a ladder or a pass counts their category.
void FindUnkeptPoints(const CheckedContent& content, TellMistakeIn tell) {
    std::set<std::string> categories, counted;
    for (const auto& [id, data] : content.files) CollectCountedCategories(data, categories);
    for (const std::string& category : categories) {
        // A category is the id of a file, whose texts are compared with the ids of quests below. A
        // category without a file adds nothing.
        if (auto file = content.files.find(category); file != content.files.end()) CollectTexts(file->second, counted);
    }
    for (const auto& [asset, id] : content.names) {
        auto* quest = AssetAs<Orvo::QuestSystem::AQuestDefinition>(asset);
        bool isLadder = Is<Orvo::QuestSystem::QuestPointTrackDefinition>(quest);
        if (!quest || isLadder || quest->Points() <= 0 || counted.contains(id)) continue;
        tell(id, fmt::format("It promises {} points, which nothing counts in its category. Say \"points\": 0.", quest->Points()), "points");
    }
}

}  // namespace App

/*
 * Compares the quests that promise points with the categories that something counts, and looks for
 * quests without a goal. The search for points runs in three passes that build on each other: all
 * files yield the counted categories, the files of these categories yield the texts in them, and a
 * quest whose ID is among those texts is regarded as counted. Mistakes go to report under the ID
 * of the quest.
 */
#include <fmt/format.h>

#include <algorithm>
#include <nlohmann/json.hpp>

#include "engine/content/Assets.h"
#include "framework/core/localization/Locale.h"
#include "liveops/quests/QuestCategoryInstance.h"
#include "liveops/quests/QuestPointTrack.h"
#include "workshop/Checks.h"

namespace App {

using namespace Engine;
namespace Locale = Orvo::Localization::Locale;

static void CollectCountedCategories(const Json& data, std::set<std::string>& into) {
    if (!data.is_structured()) return;
    CollectTexts(Member(data, "countsQuestsOf"), into);
    // A field called categories has this meaning only beside this $type, whereas countsQuestsOf
    // counts in any object.
    if (TextOf(Member(data, "$type")) == "QuestPointsListener") CollectTexts(Member(data, "categories"), into);
    for (const Json& part : data) CollectCountedCategories(part, into);
}

// Returns true if the title of a quest contains {VALUE}, although nobody has set the value.
static bool LacksGoal(const Json& quest) {
    const std::string term = TextOf(Member(quest, "title"));
    // Without a slash both positions are clamped to the length: "Win" gives the table "Win" and an
    // empty entry. A start beyond the end would make substr throw.
    const std::size_t slash = std::min(term.find('/'), term.size());
    const std::string* title =
        Locale::FindIn(std::string(Locale::SourceLanguage), term.substr(0, slash), term.substr(std::min(slash + 1, term.size())));
    return title && title->find("{VALUE}") != title->npos && Member(quest, "goal").is_null() && Member(quest, "goalNights").is_null();
}

// Finds quests that show points, although no ladder or pass counts the points of their category.
void FindUnkeptPoints(const CheckedContent& content, ReportMistakeIn report) {
    std::set<std::string> categories, counted;
    for (const auto& [id, data] : content.files) CollectCountedCategories(data, categories);
    for (const std::string& category : categories) CollectTexts(content.File(category), counted);
    for (const auto& [asset, id] : content.names) {
        auto* quest = AssetAs<Orvo::QuestSystem::AQuestDefinition>(asset);
        auto* questWithGoal = As<Orvo::QuestSystem::QuestDefinition>(quest);
        // This doesn't end the turn, so one quest can get both reports.
        if (questWithGoal && questWithGoal->Goal() == 1 && LacksGoal(content.File(id))) report(id, "The quest only asks for 1. Set a goal.", "goal");
        bool isLadder = Is<Orvo::QuestSystem::QuestPointTrackDefinition>(quest);
        if (!quest || isLadder || quest->Points() <= 0 || counted.contains(id)) continue;
        report(id,
               fmt::format("The quest shows {} points, but nothing counts the points of its category. Set \"points\": 0, or add the category to the "
                           "QuestPointsListener of a pass, such as data/seasons/pass/template.",
                           quest->Points()),
               "points");
    }
}

}  // namespace App

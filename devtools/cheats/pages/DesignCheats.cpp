#include "devtools/cheats/CheatList.h"

#ifdef CHEATS_ENABLED
#include <fmt/format.h>

#include "devtools/cheats/EngineCheats.h"
#include "devtools/cheats/pages/Need.h"
#include "engine/content/Assets.h"
#include "framework/core/definitions/ICondition.h"
#include "framework/economy/rewards/ARewardGenerator.h"
#include "framework/economy/rewards/CurrencyRewardsExtensionMethods.h"
#include "framework/economy/rewards/RewardDividers.h"
#include "framework/economy/rewards/RewardFilters.h"
#include "framework/ui/tutorials/TutorialParts.h"
#include "framework/ui/tutorials/TutorialsManager.h"

namespace Orvo::Debugging::Cheats {

using Conditions::ICondition;
using Tutorials::ATutorialAction;
using Tutorials::ATutorialStepList;

// Lists all conditions that designers can use. Each is tested without any settings, and its result is shown if that is possible.
static void ListConditions(CheatList& list) {
    for (const Engine::Type* type : Engine::Type::Subtypes<ICondition>()) {
        if (!type->CanMake()) continue;
        std::shared_ptr<ICondition> condition = type->New<ICondition>();
        list.Fact(type->ShortName(), [condition] {
            try {
                return condition->Evaluate() ? "yes" : "no";
            } catch (const std::exception&) {
                return "needs its fields";
            }
        });
    }
}

// Lists the tutorials of the game, and samples that show what tutorials can do.
static void ListTutorials(CheatList& list) {
    for (std::string_view name : {"atHome", "atTowers", "atRunes", "atNight"})
        Engine::Assets::Load<ATutorialStepList>(fmt::format("data/dev/lessons/{}", name));
    for (Engine::DataSheet* sheet : Engine::DataSheet::All()) {
        auto* lesson = Engine::As<ATutorialStepList>(sheet);
        if (!lesson) continue;
        list.Method(lesson->AnalyticsID(), [lesson = Engine::Ref(lesson)] {
            Need<Tutorials::TutorialsManager>().TryStartTutorial(lesson.Get());
            Need<EngineCheats>().Close();
        });
    }
}

// Lists all actions of tutorial steps. Choosing one runs it.
static void ListActions(CheatList& list) {
    for (const Engine::Type* type : Engine::Type::Subtypes<ATutorialAction>()) {
        if (type->CanMake()) list.Method(type->ShortName(), [type] { type->New<ATutorialAction>()->Execute(); });
    }
}

// Divides the content of a chest into seven parts, as an example of a RewardDivider. Returns a text with the currencies of each part, which marks
// those that pass a filter.
static std::string ShareOutAChest() {
    Rewards::Reward chest = Engine::Assets::Load<Rewards::ARewardGenerator>("data/world/chests/royalContent")->GenerateReward(true);
    auto* filter = Engine::Assets::Load<Rewards::RewardFilterDefinition>("data/dev/preciousAlone");
    std::string text;
    for (const Rewards::Reward& part : Engine::Assets::Load<Rewards::RewardDivider>("data/dev/week")->DivideToInstances(chest, 7)) {
        text += text.empty() ? "- " : "\n- ";
        if (!part) continue;
        for (const auto& money : Rewards::CurrencyRewardsExtensionMethods::ExtractAndSumUpCurrencyInstances(part))
            text += fmt::format("{} {}{}  ", money->Amount(), money->CurrencyDefinition()->UniqueID(), filter->Evaluate(*money) ? " (passes)" : "");
    }
    return text;
}

static void ListDesign(CheatList& list) {
    list.Page("Conditions", &ListConditions);
    list.Page("Begin a lesson", &ListTutorials);
    list.Page("Do what a lesson does", &ListActions);
    list.Report("A royal chest over a week", &ShareOutAChest);
}
static const CheatCategory design("Design", &ListDesign, "cn_blueprint");

}  // namespace Orvo::Debugging::Cheats
#endif

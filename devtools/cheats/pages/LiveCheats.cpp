/*
 * Lists seasons and quests with entries that push them forward or reset them. ListSeasons hands
 * only a season's ID to ListSeason, whose entries go through SeasonOf whenever they are read or
 * run, so they follow an instance that was replaced and throw once the season is gone. Quest
 * entries instead keep the category or quest they were made for, as found when the page was
 * filled.
 */
#include "devtools/cheats/pages/TimeCheats.h"

#ifdef CHEATS_ENABLED
#include "devtools/cheats/pages/Need.h"
#include "engine/types/EnumNames.h"
#include "framework/core/presentation/ColorExtensionMethods.h"
#include "framework/core/presentation/PropviewColors.h"
#include "liveops/board/BoardEventModule.h"
#include "liveops/challenges/CheckpointChallengeModule.h"
#include "liveops/quests/CountingQuests.h"
#include "liveops/quests/QuestManager.h"
#include "liveops/seasonoffers/SeasonOffers.h"
#include "liveops/seasons/SeasonalityManager.h"
#include "liveops/seasons/battlepass/BattlePassSeasonModule.h"

namespace Orvo::Debugging::Cheats {

using Entities::Seasonality::BoardEventModule;
using Entities::Seasonality::CheckpointChallengeModule;
using Entities::Seasonality::OfferChainModule;
using QuestSystem::ACountingQuest;
using QuestSystem::QuestManager;
using Seasonality::BattlePassSeasonModule;
using Seasonality::SeasonalityManager;
using Seasonality::SeasonInstance;

// Searches for the season each time, because season instances can be replaced at any moment.
static SeasonInstance& SeasonOf(const std::string& id) {
    SeasonInstance* season = Need<SeasonalityManager>().TryGetSeason([&](const SeasonInstance& each) { return each.IDText() == id; });
    if (!season) throw std::runtime_error("The season is gone");
    return *season;
}

// Uses the season itself only while filling the page, to see which modules it has. The lambdas
// copy the ID, because the string passed in need not outlive this call.
static void ListSeason(const std::string& id, CheatList& list) {
    SeasonInstance& season = SeasonOf(id);
    list.Fact("State", [id] { return Engine::EnumText(SeasonOf(id).CurrentState()); });
    list.Fact("From", [id] { return SeasonOf(id).StartDate().ToInvariantText(); });
    list.Fact("To", [id] { return SeasonOf(id).EndDate().ToInvariantText(); });
    // One second past the start lands inside the season rather than on its boundary: a start at
    // 10:00:00 sets 10:00:01.
    list.Method("Go to its beginning", [id] { SetClock(SeasonOf(id).StartDate() + std::chrono::seconds(1)); });
    list.Method("Go to its last minute", [id] { SetClock(SeasonOf(id).EndDate() - std::chrono::minutes(1)); });
    if (season.TryGetModule<BattlePassSeasonModule>()) {
        auto pass = [id]() -> BattlePassSeasonModule& { return *SeasonOf(id).TryGetModule<BattlePassSeasonModule>(); };
        // The module is asked to add points, not to set them, so the setter passes the difference:
        // at 300 points, entering 450 adds 150. The lower bound is the total at the time the page
        // is filled, so that the entry leads upwards.
        list.Number(
                "Points of its pass", [pass] { return pass().CumulativeProgressPoints(); },
                [pass](double points) { pass().AddProgressPoints(static_cast<int>(points) - pass().CumulativeProgressPoints()); })
            .Between(season.TryGetModule<BattlePassSeasonModule>()->CumulativeProgressPoints(), 1e6)
            .By(10);
    }
    if (season.TryGetModule<CheckpointChallengeModule>()) {
        auto challenge = [id]() -> CheckpointChallengeModule& { return *SeasonOf(id).TryGetModule<CheckpointChallengeModule>(); };
        list.Number(
                "Stages of its challenge", [challenge] { return challenge().CurrentStageIndex(); },
                [challenge](double stage) { challenge().ForceSetCurrentStage(static_cast<int>(stage)); })
            .Between(0, 1000);
    }
    if (season.TryGetModule<BoardEventModule>()) {
        auto board = [id]() -> BoardEventModule& { return *SeasonOf(id).TryGetModule<BoardEventModule>(); };
        list.Number(
                "Tile of its board", [board] { return board().CurrentBoardPosition(); },
                [board](double tile) { board().ForceSetBoardPosition(static_cast<int>(tile)); })
            .Between(0, 1000);
        list.Number(
                "Rounds of its board", [board] { return board().CompletedLaps(); },
                [board](double laps) { board().ForceSetCompletedLaps(static_cast<int>(laps)); })
            .Between(0, 1000);
    }
    if (auto* offers = season.TryGetModule<OfferChainModule>()) {
        auto chain = [id]() -> OfferChainModule& { return *SeasonOf(id).TryGetModule<OfferChainModule>(); };
        // The upper bound includes the total, so a chain of 5 offers can be set from 0, none
        // bought, to 5, all bought.
        list.Number(
                "Bought offers of its chain", [chain] { return chain().PurchasedOffers(); },
                [chain](double count) { chain().SetPurchasedOffers(static_cast<int>(count)); })
            .Between(0, offers->TotalOffers());
    }
}

static void ListSeasons(CheatList& list) {
    const auto states = Engine::EnumValues<Seasonality::SeasonState>();
    for (const auto& season : Need<SeasonalityManager>().Seasons()) {
        if (!season) continue;
        // Takes the state's number as a position among all states, so seasons in the same state
        // share a colour: with 5 states, state 2 asks for colour 2 of 5.
        Engine::Color color = External::PropviewColors::GetRainbowColor(static_cast<int>(season->CurrentState()), static_cast<int>(states.size()));
        list.Box(Engine::EnumText(season->CurrentState())).DefaultColor = Core::ColorExtensionMethods::MultiplyRGB(color, 0.5f);
        // The ID is copied into the lambda, since the page can be opened after this loop has
        // ended. The sort key is a flag, which sets active seasons apart from the rest.
        list.Page(season->IDText(), [id = season->IDText()](CheatList& page) { ListSeason(id, page); }).Sort(season->IsActive());
    }
}
static const CheatCategory seasons("Seasons", &ListSeasons, "cn_pass");

static void ListQuests(CheatList& list) {
    list.Method("Others for all", [] { Need<QuestManager>().ResetQuests(); });
    list.Method("Remove all quests", [] { Need<QuestManager>().ClearQuests(); });
    list.Method("Forget all past quests", [] { Need<QuestManager>().ClearArchive(); });
    for (const auto& category : Need<QuestManager>().QuestCategories()) {
        // Categories that are still locked are listed too, but start folded.
        list.Foldout(category->UniqueID()).Expanded = category->IsUnlocked();
        list.Method("Others for " + category->UniqueID(), [category] { category->RunningCategory().ResetQuests(); });
        list.Method("Remove those of " + category->UniqueID(), [category] { category->RunningCategory().ClearQuests(); });
        list.Method("Forget past ones of " + category->UniqueID(), [category] { category->RunningCategory().ClearArchive(); });
        for (const auto& quest : category->RunningCategory().CurrentQuests()) {
            auto counting = std::dynamic_pointer_cast<ACountingQuest>(quest);
            // The cast gives null for a quest that isn't an ACountingQuest, so such quests get no
            // entry, and neither do completed ones.
            if (!counting || quest->IsCompleted()) continue;
            std::string title = quest->Title().GetLocalizedString();
            // The largest int is at least as high as any int target, so the target needn't be
            // known here. The captured shared pointer keeps the quest alive for as long as the
            // entry exists.
            list.Method("Do: " + (title.empty() ? quest->Definition()->UniqueID() : title),
                        [counting] { counting->RaiseTo(std::numeric_limits<int>::max()); });
        }
    }
}
static const CheatCategory quests("Quests", &ListQuests, "pv_notices");

}  // namespace Orvo::Debugging::Cheats
#endif

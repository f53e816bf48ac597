// Finds mistakes of designers in seasons that the check of single fields can't find.
#include <fmt/ranges.h>

#include <set>

#include "engine/content/AssetReview.h"
#include "engine/content/Assets.h"
#include "liveops/seasons/SeasonGenerators.h"
#include "liveops/seasons/battlepass/BattlePassSeasonModule.h"
#include "liveops/seasons/luckydraw/LuckyDrawModule.h"
#include "liveops/seasons/modules/SeasonLookModules.h"

namespace Orvo::Seasonality {

using Engine::As;
using Engine::AssetReview;

namespace {

// How far ahead RunsOf looks, and also how late a season may begin before it is reported.
constexpr std::chrono::days Year{365};

// Returns the runs of the next year, each with its start and end. Some are defined by the season, others by a generator.
std::map<DateTime, DateTime> RunsOf(const SeasonDefinition& season, const AssetReview& review) {
    constexpr std::chrono::days Week{7};
    std::map<DateTime, DateTime> runs;
    // emplace leaves an existing start alone, so a run that turns up in several weekly steps is
    // kept once.
    auto add = [&](const SeasonPrototype& run) { runs.emplace(run.StartDate, run.StartDate + run.Duration); };
    std::vector<SeasonGenerator*> generators;
    for (const auto& [asset, name] : review.All()) {
        if (auto* generator = Engine::AssetAs<SeasonGenerator>(asset)) generators.push_back(generator);
    }
    // Presets and generators answer for one moment, so the year is sampled at 0, 7, 14 and so on
    // up to 364 days ahead, 53 times in all.
    for (Orvo::TimeSpan ahead{}; ahead < Year; ahead += Week) {
        const SeasonGeneratorContext context{.CurrentTime = DateTime::UtcNow() + ahead};
        for (const auto& preset : season.Presets()) {
            if (preset) std::ranges::for_each(preset->GeneratePrototypes(context), add);
        }
        for (SeasonGenerator* generator : generators) {
            for (const auto& record : generator->Records()) {
                for (const auto& run : record ? record->PlanRuns(context) : std::vector<ASeasonGeneratorRecord::Run>()) {
                    // A generator can plan runs of several seasons, so only those whose definition
                    // is this very object count.
                    if (run.Definition == &season) add(run.Prototype);
                }
            }
        }
    }
    return runs;
}

// Both comparisons are strict, so a run that begins just as another ends doesn't overlap it: for 1
// to 8 and 8 to 15 January, 8 < 8 is false. For 1 to 8 and 7 to 14 January, 1 < 14 and 7 < 8 both
// hold.
bool Overlap(const std::map<DateTime, DateTime>& runs, const std::map<DateTime, DateTime>& otherRuns) {
    return std::ranges::any_of(runs, [&](const auto& run) {
        return std::ranges::any_of(otherRuns, [&](const auto& second) { return run.first < second.second && second.first < run.second; });
    });
}

// Returns the template of the pass, or null if it is missing. A missing template was reported when the file was read.
const BattlePassSeasonTemplate* TemplateOf(const BattlePassSeasonModule& pass) {
    // An exception becomes null, so FindMistakesInPass skips this pass and the other checks of the
    // season still run.
    try {
        return &pass.Template();
    } catch (const std::exception&) {
        return nullptr;
    }
}

void FindMistakesInDates(const SeasonDefinition& season, AssetReview& review) {
    if (season.Presets().empty() && !review.IsNamed())
        review.Report("The season never takes place. Add presets with its dates, or add it to a generator, such as data/seasons/weeks.", "presets");
    const auto runs = RunsOf(season, review);
    // The map is sorted by start, so its first entry is the earliest run. A unique preset returns
    // its run however far away it is: one that starts in 400 days is found in the first step and
    // reported, because 400 > 365.
    if (!runs.empty() && runs.begin()->first > DateTime::UtcNow() + Year)
        review.Report("The season begins in more than a year. Check its dates.", "presets");
}

void FindMistakesInPass(const BattlePassSeasonModule& pass, const std::string& location, AssetReview& review) {
    const BattlePassSeasonTemplate* steps = TemplateOf(pass);
    if (!steps) return;
    int tierCount = steps->TotalTrackTiers(), number = 0;
    for (int tier : pass.PreviewTiers()) {
        if (tier > tierCount) review.Report(fmt::format("There is no tier {}. The last one is {}.", tier, tierCount), location + ".highlightTiers");
    }
    for (const BattlePassTrackRecord& track : pass.Tracks()) {
        int rewards = static_cast<int>(track.RewardTiers.size());
        const std::string trackLocation = fmt::format("{}.tracks[{}]", location, number++);
        if (!track.TrackOffer && !track.UnlockedByDefault)
            review.Report(
                "Nobody can unlock this track. Set the offer that unlocks it, such as data/seasons/pass/offer, or \"unlockedByDefault\": true.",
                trackLocation + ".trackOffer");
        // Ten tiers have nine thresholds. A track with 12 rewards is then told that it needs 11
        // and that the template has 9. The max keeps a track without rewards from asking for -1.
        if (rewards != tierCount)
            review.Report(
                fmt::format("{} rewards need {} thresholds, because every player has the first tier. The template has {} requiredTierPoints.",
                            rewards, std::max(rewards - 1, 0), tierCount - 1),
                trackLocation + ".tiers");
    }
}

void FindMistakesInWheel(const Entities::Seasonality::LuckyDrawModule& wheel, const std::string& location, AssetReview& review) {
    // If a draw costs 100 and a multi draw has 10 of them, they cost 1000 one by one. A multi draw
    // for 1000 passes, one for 1001 is reported. Free single draws are left out, or every price
    // above zero would be a mistake.
    double singleDrawsCost = wheel.SingleDrawCostAmount().ExactValue() * wheel.MultiDrawAmount();
    if (singleDrawsCost > 0 && wheel.MultiDrawCostAmount().ExactValue() > singleDrawsCost)
        review.Report(fmt::format("Single draws cost {} together. Set less.", singleDrawsCost), location + ".multi.cost.amount");
    // The jackpot is an index from zero, so with 8 rewards 7 is the last valid one. A missing
    // definition counts as no rewards, which makes even index 0 a mistake.
    int rewards = wheel.RewardsDefinition() ? static_cast<int>(wheel.RewardsDefinition()->Records().size()) : 0;
    if (wheel.JackpotIndex() >= rewards)
        review.Report(fmt::format("There is no such reward. The last of {} is {}.", rewards, rewards - 1), location + ".jackpot");
}

void FindMistakesInModules(const SeasonDefinition& season, AssetReview& review) {
    if (season.GetModuleTemplates<TitleSeasonModule>().empty()) review.Report("The season has no name. Add a TitleSeasonModule.", "modules");
    std::set<SeasonModuleID*> moduleIDs;
    int number = 0;
    for (const auto& module : season.ModulesTemplates()) {
        const std::string location = fmt::format("modules[{}]", number++);
        // The checks don't exclude each other, so a module goes through each one that fits its
        // type.
        if (auto* pass = As<BattlePassSeasonModule>(module.get())) FindMistakesInPass(*pass, location, review);
        if (auto* wheel = As<Entities::Seasonality::LuckyDrawModule>(module.get())) FindMistakesInWheel(*wheel, location, review);
        auto* timed = As<TimedSeasonModule>(module.get());
        if (timed && timed->IsNeverActive())
            review.Report("The module ends as soon as it begins. Set another end, such as { \"anchor\": \"End\" }.", location + ".end");
        auto* unique = As<UniqueSeasonModule>(module.get());
        if (!unique) continue;
        // The missing ID is handled first, or two modules without one would be reported as sharing
        // it. For a duplicate, insert returns false in second, so the later module is the one
        // reported.
        if (!unique->ID()) review.Report("The module has no ID, so it can't save anything. Create one in data/seasons/modules.", location + ".id");
        else if (!moduleIDs.insert(unique->ID()).second)
            review.Report("Another module has the same ID, so both would share their saved data. Set another one.", location + ".id");
    }
}

// Reports modules with the same ID in two seasons that take place at the same time, because players see only one of them.
void FindSharedModules(const SeasonDefinition& season, AssetReview& review) {
    const auto runs = RunsOf(season, review);
    for (const auto& [asset, name] : review.All()) {
        auto* other = Engine::AssetAs<SeasonDefinition>(asset);
        // The season itself is skipped because it would share all its modules with itself. Overlap
        // comes last because RunsOf goes through a whole year for each other season.
        if (!other || other == &season || !Overlap(runs, RunsOf(*other, review))) continue;
        std::set<std::string> sharedModules;
        for (auto* module : other->GetModuleTemplates<UniqueSeasonModule>()) {
            // Inside the lambda, other is a module of this season and hides the outer name. Its ID
            // must not be null, or two modules without an ID would count as shared.
            bool isShared = std::ranges::any_of(season.GetModuleTemplates<UniqueSeasonModule>(),
                                                [&](auto* other) { return other->ID() && other->ID() == module->ID(); });
            if (isShared) sharedModules.insert(review.NameOf(module->ID()));
        }
        if (!sharedModules.empty())
            review.Report(fmt::format("'{}' is on at the same time and also has {}, so players see only one of them. Use other modules.", name,
                                      fmt::join(sharedModules, ", ")),
                          "modules");
    }
}

// Nothing calls the lambda by name; constructing this object hands it to the engine's review.
const Engine::Reviewed<SeasonDefinition> reviewed([](const SeasonDefinition& season, AssetReview& review) {
    FindMistakesInDates(season, review);
    FindMistakesInModules(season, review);
    FindSharedModules(season, review);
});

}  // namespace

}  // namespace Orvo::Seasonality

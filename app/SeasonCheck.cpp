/*
 * Finds mistakes in seasons that show only when dates, modules and other seasons are compared.
 * CheckSeason works on a loaded season: it simulates the runs of the coming year, then looks at
 * the modules, and last at other seasons that run at the same time. FindIdleModules works on the
 * raw JSON of all files instead, since whether a module is shown depends on who names its ID. Both
 * report through a callback with the path of the field to change, and neither changes the data.
 */
#include "app/SeasonCheck.h"

#include <fmt/ranges.h>

#include <nlohmann/json.hpp>
#include <set>

#include "engine/content/Assets.h"
#include "liveops/seasons/ASeasonModule.h"
#include "liveops/seasons/SeasonDefinition.h"
#include "liveops/seasons/SeasonPresets.h"
#include "liveops/seasons/battlepass/BattlePassSeasonModule.h"
#include "liveops/seasons/modules/SeasonLookModules.h"

namespace App {

using namespace Orvo::Seasonality;
using Engine::Json;
using Orvo::DateTime;

namespace {

constexpr std::chrono::days Year{365};

// Within a year from now on: when each run begins, and when it ends.
std::map<DateTime, DateTime> RunsOf(const SeasonDefinition& season) {
    constexpr std::chrono::days Week{7};
    std::map<DateTime, DateTime> runs;
    for (const auto& preset : season.Presets()) {
        // Asks each preset again for every week from now on, at 0, 7, 14 and up to 364 days ahead.
        // A run that several weeks report has the same start each time, so the map keeps it once.
        for (Orvo::TimeSpan ahead{}; preset && ahead < Year; ahead += Week) {
            for (const SeasonPrototype& run : preset->GeneratePrototypes({.CurrentTime = DateTime::UtcNow() + ahead}))
                runs.emplace(run.StartDate, run.StartDate + run.Duration);
        }
    }
    return runs;
}

bool MeetEachOther(const SeasonDefinition& one, const SeasonDefinition& other) {
    const auto runs = RunsOf(one), others = RunsOf(other);
    return std::ranges::any_of(runs, [&](const auto& run) {
        // Two runs overlap if each begins before the other ends. Runs on days 1 to 8 and 8 to 15
        // don't meet, because the second start isn't before the first end.
        return std::ranges::any_of(others, [&](const auto& second) { return run.first < second.second && second.first < run.second; });
    });
}

// One that is missing has been told already.
const BattlePassSeasonTemplate* TemplateOf(const BattlePassSeasonModule& pass) {
    // Template() throws if there is none. Here that becomes null, so that CheckPass can leave
    // quietly instead of ending the whole check.
    try {
        return &pass.Template();
    } catch (const std::exception&) {
        return nullptr;
    }
}

// Keeps only a reference to the season, which must outlive the check.
class SeasonCheck {
public:
    SeasonCheck(const SeasonDefinition& season, TellMistake tell) : _season(season), _tell(tell) {}

    void CheckDates(bool isNamed) {
        // A season without presets is fine if something else names it, because its dates then come
        // from there.
        if (_season.Presets().empty() && !isNamed)
            _tell("It never takes place. Say when, or name it in a generator, such as data/seasons/weeks.", "presets");
        int number = 0;
        for (const auto& preset : _season.Presets()) {
            auto* once = Engine::As<UniqueSeasonPreset>(preset.get());
            // A season that ended 100 days ago isn't told, one that ended 400 days ago is.
            if (once && once->EndDate() + Year < DateTime::UtcNow())
                _tell("It has been over for more than a year. Give it another start, or take it out.", fmt::format("presets[{}].start", number));
            // Counts presets of every type, so that the number in the path is the position in the
            // data.
            ++number;
        }
        const auto runs = RunsOf(_season);
        // The map is sorted by start, so its first entry is the earliest run. If there are no
        // runs, nothing is told here.
        if (!runs.empty() && runs.begin()->first > DateTime::UtcNow() + Year) _tell("It is more than a year ahead. Look at its dates.", "presets");
    }

    void CheckModules() {
        if (_season.GetModuleTemplates<TitleSeasonModule>().empty()) _tell("Players see no name. Give it a TitleSeasonModule.", "modules");
        std::set<SeasonModuleID*> known;
        int number = 0;
        for (const auto& module : _season.ModulesTemplates()) {
            // The number rises before any `continue` below, so modules that aren't unique don't
            // shift the paths of later ones.
            const std::string place = fmt::format("modules[{}]", number++);
            if (auto* pass = Engine::As<BattlePassSeasonModule>(module.get())) CheckPass(*pass, place);
            auto* timed = Engine::As<TimedSeasonModule>(module.get());
            if (timed && timed->IsOverAtOnce())
                _tell("It is over as soon as it begins. Say when it ends, such as { \"anchor\": \"End\" }.", place + ".end");
            auto* unique = Engine::As<UniqueSeasonModule>(module.get());
            if (!unique) continue;
            // A missing ID is told once for its module and never enters `known`, so two modules
            // without IDs aren't also told as sharing one.
            if (!unique->ID()) _tell("It remembers nothing without one. Name one of its own from data/seasons/modules.", place + ".id");
            else if (!known.insert(unique->ID()).second)
                _tell("Another module has this one, too, and would share what is saved. Name one of its own.", place + ".id");
        }
    }

    // Of two that are on at the same time.
    void CheckOthers(const std::map<Engine::Object*, std::string>& names) {
        for (const auto& [asset, name] : names) {
            auto* other = Engine::AssetAs<SeasonDefinition>(asset);
            // The dates are compared last, because simulating a year of both seasons is the costly
            // part.
            if (!other || other == &_season || !MeetEachOther(_season, *other)) continue;
            std::set<std::string> shared;
            for (auto* module : other->GetModuleTemplates<UniqueSeasonModule>()) {
                // Two missing IDs are equal, too, so the test for null keeps them from counting as
                // shared.
                bool isShared = std::ranges::any_of(_season.GetModuleTemplates<UniqueSeasonModule>(),
                                                    [&](auto* own) { return own->ID() && own->ID() == module->ID(); });
                // `names` must hold the module IDs as well as the seasons, since at() throws for
                // an absent key.
                if (isShared) shared.insert(names.at(module->ID()));
            }
            if (!shared.empty())
                _tell(fmt::format("'{}' is on at the same time and has {}, too, so players see only one of them. Name others.", name,
                                  fmt::join(shared, ", ")),
                      "modules");
        }
    }

private:
    void CheckPass(const BattlePassSeasonModule& pass, const std::string& place) {
        const BattlePassSeasonTemplate* steps = TemplateOf(pass);
        if (!steps) return;
        int room = steps->TotalTrackTiers(), number = 0;
        for (int tier : pass.PreviewTiers()) {
            // Tiers are numbered from 1, so with 30 tiers, 30 passes and 31 is told.
            if (tier > room) _tell(fmt::format("There is no tier {}. The last one is {}.", tier, room), place + ".highlightTiers");
        }
        for (const BattlePassTrackRecord& track : pass.Tracks()) {
            int rewards = static_cast<int>(track.RewardTiers.size());
            const std::string tiers = fmt::format("{}.tracks[{}].tiers", place, number++);
            // Each tier needs exactly one reward. With 30 tiers and 28 rewards, the message says
            // that 28 rewards need 27 thresholds, while the template has 29. For a track without
            // rewards, max() gives 0 instead of -1.
            if (rewards != room)
                _tell(fmt::format("{} rewards need {} thresholds, since everybody has the first. The requiredTierPoints of its template are {}.",
                                  rewards, std::max(rewards - 1, 0), room - 1),
                      tiers);
        }
    }

    const SeasonDefinition& _season;
    TellMistake _tell;
};

}  // namespace

void CheckSeason(Engine::Object& asset, const std::map<Engine::Object*, std::string>& names, bool isNamed, TellMistake tell) {
    auto* season = Engine::AssetAs<SeasonDefinition>(&asset);
    if (!season) return;
    SeasonCheck check(*season, tell);
    check.CheckDates(isNamed);
    check.CheckModules();
    check.CheckOthers(names);
}

// A price without a number counts as 0, which makes CheckWheel skip the comparison if it is that
// of a single draw.
static double PriceIn(const Json& draw) {
    const Json amount = Member(Member(draw, "cost"), "amount");
    return amount.is_number() ? amount.get<double>() : 0;
}

static void CheckWheel(const Json& wheel, const Json& rewards, TellMistake tell) {
    const Json multi = Member(wheel, "multi"), jackpot = Member(wheel, "jackpot"), records = Member(rewards, "records");
    // The price of as many single draws as the bundle holds: 10 draws at 100 each make 1000, so a
    // bundle for 1200 is told. The test for an object is needed because value() throws on anything
    // else.
    const double usual = multi.is_object() ? PriceIn(Member(wheel, "single")) * multi.value("amount", 1) : 0;
    if (usual > 0 && PriceIn(multi) > usual) tell(fmt::format("One by one they cost {}. Let it be less.", usual), "multi.cost.amount");
    // Indices start at 0, so with 5 rewards a jackpot of 5 is told, and the last is 4. The cast
    // comes before the subtraction, or an empty list would give a huge number instead of -1.
    if (jackpot.is_number_integer() && jackpot >= records.size())
        tell(fmt::format("There is no such reward. The last of {} is {}.", records.size(), static_cast<int>(records.size()) - 1), "jackpot");
}

void FindIdleModules(const CheckedContent& content, TellMistakeIn tell) {
    // Others work by themselves, or are found by those of their season.
    constexpr std::string_view Shown[] = {"BattlePassSeasonModule", "OffersModule",     "OfferChainModule",
                                          "LuckyDrawModule",        "BoardEventModule", "CheckpointChallengeModule",
                                          "LocalLeaderboardModule"};
    std::set<std::string> named;
    for (const auto& [id, data] : content.files) {
        const std::string type = TextOf(Member(data, "$type"));
        // A season that defines a module names its ID as well, which doesn't show it to anybody.
        // Such files are left out, or no module would ever seem idle.
        if (type != "SeasonDefinition" && type != "SeasonModuleIDTranslator") CollectTexts(data, named);
    }
    // Needs a second pass, because the file that names an ID may come after the season that has
    // it.
    for (const auto& [id, data] : content.files) {
        int number = 0;
        for (const Json& module : Member(data, "modules")) {
            const std::string name = TextOf(Member(module, "id")), place = fmt::format("modules[{}]", number++);
            bool isShown = std::ranges::find(Shown, TextOf(Member(module, "$type"))) != std::end(Shown);
            if (isShown && !name.empty() && !named.contains(name))
                tell(id,
                     fmt::format("Nothing shows '{}' to players. Name it where they should find it, or take the ID of one that is shown already.",
                                 name),
                     place + ".id");
            // A wheel is recognized by its jackpot, whatever its type, and is checked even if the
            // module is idle. The callback puts the wheel's own paths below that of the module.
            if (module.is_object() && module.contains("jackpot"))
                CheckWheel(module, content.File(TextOf(Member(module, "rewards"))),
                           [&](std::string_view what, std::string_view path) { tell(id, what, Below(place, path)); });
        }
    }
}

}  // namespace App

#include "app/SeasonCheck.h"

#include <fmt/ranges.h>

#include <set>

#include "engine/content/Assets.h"
#include "liveops/seasons/ASeasonModule.h"
#include "liveops/seasons/SeasonDefinition.h"
#include "liveops/seasons/SeasonPresets.h"
#include "liveops/seasons/battlepass/BattlePassSeasonModule.h"
#include "liveops/seasons/modules/SeasonLookModules.h"

namespace App {

using namespace Orvo::Seasonality;
using Orvo::DateTime;

namespace {

constexpr std::chrono::days Year{365};

// Within a year from now on: when each run begins, and when it ends.
std::map<DateTime, DateTime> RunsOf(const SeasonDefinition& season) {
    constexpr std::chrono::days Week{7};
    std::map<DateTime, DateTime> runs;
    for (const auto& preset : season.Presets()) {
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
        return std::ranges::any_of(others, [&](const auto& second) { return run.first < second.second && second.first < run.second; });
    });
}

// One that is missing has been told already.
const BattlePassSeasonTemplate* TemplateOf(const BattlePassSeasonModule& pass) {
    try {
        return &pass.Template();
    } catch (const std::exception&) {
        return nullptr;
    }
}

class SeasonCheck {
public:
    SeasonCheck(const SeasonDefinition& season, TellMistake tell) : _season(season), _tell(tell) {}

    void CheckDates(bool isNamed) {
        if (_season.Presets().empty() && !isNamed)
            _tell("It never takes place. Say when, or name it in a generator, such as data/seasons/weeks.", "presets");
        int number = 0;
        for (const auto& preset : _season.Presets()) {
            auto* once = Engine::As<UniqueSeasonPreset>(preset.get());
            if (once && once->EndDate() + Year < DateTime::UtcNow())
                _tell("It has been over for more than a year. Give it another start, or take it out.", fmt::format("presets[{}].start", number));
            ++number;
        }
    }

    void CheckModules() {
        if (_season.GetModuleTemplates<TitleSeasonModule>().empty()) _tell("Players see no name. Give it a TitleSeasonModule.", "modules");
        std::set<SeasonModuleID*> known;
        int number = 0;
        for (const auto& module : _season.ModulesTemplates()) {
            const std::string place = fmt::format("modules[{}]", number++);
            if (auto* pass = Engine::As<BattlePassSeasonModule>(module.get())) CheckPass(*pass, place);
            auto* unique = Engine::As<UniqueSeasonModule>(module.get());
            if (!unique) continue;
            if (!unique->ID()) _tell("It remembers nothing without one. Name one of its own from data/seasons/modules.", place + ".id");
            else if (!known.insert(unique->ID()).second)
                _tell("Another module has this one, too, and would share what is saved. Name one of its own.", place + ".id");
        }
    }

    // Of two that are on at the same time.
    void CheckOthers(const std::map<Engine::Object*, std::string>& names) {
        for (const auto& [asset, name] : names) {
            auto* other = Engine::AssetAs<SeasonDefinition>(asset);
            if (!other || other == &_season || !MeetEachOther(_season, *other)) continue;
            std::set<std::string> shared;
            for (auto* module : other->GetModuleTemplates<UniqueSeasonModule>()) {
                bool isShared = std::ranges::any_of(_season.GetModuleTemplates<UniqueSeasonModule>(),
                                                    [&](auto* own) { return own->ID() && own->ID() == module->ID(); });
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
            if (tier > room) _tell(fmt::format("There is no tier {}. The last one is {}.", tier, room), place + ".highlightTiers");
        }
        for (const BattlePassTrackRecord& track : pass.Tracks()) {
            int rewards = static_cast<int>(track.RewardTiers.size());
            const std::string tiers = fmt::format("{}.tracks[{}].tiers", place, number++);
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

}  // namespace App

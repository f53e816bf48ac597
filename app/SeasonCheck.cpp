#include "app/SeasonCheck.h"

#include <fmt/format.h>

#include <set>

#include "engine/content/Assets.h"
#include "liveops/seasons/ASeasonModule.h"
#include "liveops/seasons/SeasonDefinition.h"

namespace App {

using namespace Orvo::Seasonality;

void CheckSeason(Engine::Object& asset, bool isNamed, TellMistake tell) {
    auto* season = Engine::AssetAs<SeasonDefinition>(&asset);
    if (!season) return;
    if (season->Presets().empty() && !isNamed)
        tell("It never takes place. Say when, or name it in a generator, such as data/seasons/weeks.", "presets");
    std::set<SeasonModuleID*> known;
    int number = 0;
    for (const auto& module : season->ModulesTemplates()) {
        const std::string place = fmt::format("modules[{}].id", number++);
        auto* unique = Engine::As<UniqueSeasonModule>(module.get());
        if (!unique) continue;
        if (!unique->ID()) tell("It remembers nothing without one. Name one of its own from data/seasons/modules.", place);
        else if (!known.insert(unique->ID()).second)
            tell("Another module has this one, too, and would share what is saved. Name one of its own.", place);
    }
}

}  // namespace App

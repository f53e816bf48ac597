// Finds mistakes in buildings for which several fields must be compared.
#include <fmt/format.h>

#include <set>

#include "engine/content/AssetReview.h"
#include "game/meta/buildings/ConstructionModule.h"
#include "game/meta/buildings/CurrencyGeneratorModule.h"
#include "game/meta/buildings/OfflineEarningsModule.h"
#include "game/meta/buildings/TalentModule.h"
#include "game/meta/buildings/UpgradingModule.h"

namespace Entities::Buildings {

using Engine::As;
using Engine::AssetReview;

namespace {

// Reports each type that the module depends on but that the building lacks. A module without
// dependencies gets no report.
void FindMissingModules(const BuildingDefinition& building, const ABuildingModule& module, const std::string& path, AssetReview& review) {
    for (const std::type_index& type : module.GetDependencies()) {
        // The comparison uses the exact runtime type, so a subclass of the needed module doesn't
        // count. The null check must come first, because typeid of a dereferenced null pointer
        // throws.
        bool isThere = std::ranges::any_of(building.BuildingModules(), [&](const auto& other) { return other && type == typeid(*other.get()); });
        const char* name = type == typeid(UpgradingModule) ? "UpgradingModule" : "CurrencyGeneratorModule";
        if (!isThere) review.Report(fmt::format("This module needs the building's {}. Add it.", name), path);
    }
}

// Checks each talent against the highest level of the building and against the number of levels
// that players can buy. With highest = 10, an entry that unlocks at level 12 is reported, and one
// that unlocks at level 10 is not.
void FindMistakesInTalents(const TalentModule& module, int highest, const std::string& path, AssetReview& review) {
    int number = 0;
    for (const TalentUnlockEntry& entry : module.TalentEntries()) {
        const std::string talent = fmt::format("{}.talents[{}]", path, number++);
        if (entry.UnlockAtLevel > highest) review.Report(fmt::format("The building has only {} levels.", highest), talent + ".unlockAtLevel");
        // An entry without a definition takes the module's own maximum, so the comparison below
        // can't report it.
        int levels = entry.TalentDefinition ? entry.TalentDefinition->HighestLevel() : module.MaxTalentLevel();
        if (levels < module.MaxTalentLevel())
            review.Report(fmt::format("Players can pay for {} levels, but the talent has only {}.", module.MaxTalentLevel(), levels),
                          talent + ".talent");
    }
}

void FindMistakesInEarnings(const OfflineEarningsModule& module, int highest, const std::string& path, AssetReview& review) {
    if (module.FullGenerationTime() <= Orvo::TimeSpan::zero())
        review.Report("The building earns nothing. Set an interval, such as \"01:00:00\".", path + ".generationInterval");
    std::set<std::string> ids;
    int number = 0;
    for (const auto& entry : module.Rewards()) {
        // The number rises before the null check, so empty entries are counted too and the
        // reported index matches the position in the list.
        const std::string reward = fmt::format("{}.rewards[{}]", path, number++);
        if (!entry) continue;
        // The insertion fails if the ID is already in the set, so the first reward with an ID
        // passes and each later one is reported.
        if (!ids.insert(entry->ID()).second)
            review.Report("Another reward of the building has the same ID, so both would be added up.", reward + ".id");
        if (entry->UnlockedAtLevel() > highest) review.Report(fmt::format("The building has only {} levels.", highest), reward + ".unlockedAtLevel");
    }
}

void FindMistakesInGenerator(const CurrencyGeneratorModule& module, const std::string& path, AssetReview& review) {
    // Either cause alone means that nothing is produced, and both together still give a single
    // report.
    if (module.MaxUnlockableStorage() == 0 || module.GetUpgradeTime(1) <= Orvo::TimeSpan::zero())
        review.Report("The building makes nothing. Add [{ \"generationTime\": \"08:00:00\", \"storageLimit\": 2 }].", path + ".upgrades");
}

void FindMistakesInBuilding(const BuildingDefinition& building, AssetReview& review) {
    // The checks below compare fields with each other, so they're skipped for a building that the
    // review doesn't consider intact.
    if (!review.IsIntact()) return;
    if (!building.TryGetBuildingModule<ConstructionModule>())
        review.Report("Players can't construct the building. Add a ConstructionModule.", "modules");
    auto* upgrading = building.TryGetBuildingModule<UpgradingModule>();
    // A building without an UpgradingModule stays at level 1, so anything that unlocks at level 2
    // or above is reported.
    int highest = upgrading ? upgrading->MaxLevel() : 1;
    std::set<std::string> ids;
    int number = 0;
    for (const auto& module : building.BuildingModules()) {
        const std::string path = fmt::format("modules[{}]", number++);
        if (!module) continue;
        // A duplicate is reported at its own position, not at that of the first module, and still
        // goes through the other checks.
        if (!ids.insert(module->UniqueID()).second) review.Report("The building has two modules of this type. Remove one of them.", path);
        FindMissingModules(building, *module, path, review);
        if (auto* talents = As<TalentModule>(module.get())) FindMistakesInTalents(*talents, highest, path, review);
        if (auto* earnings = As<OfflineEarningsModule>(module.get())) FindMistakesInEarnings(*earnings, highest, path, review);
        if (auto* generator = As<CurrencyGeneratorModule>(module.get())) FindMistakesInGenerator(*generator, path, review);
    }
}

// Hands the check to the engine during static initialization. Nothing in this file calls
// FindMistakesInBuilding directly.
const Engine::Reviewed<BuildingDefinition> building(FindMistakesInBuilding);

}  // namespace

}  // namespace Entities::Buildings

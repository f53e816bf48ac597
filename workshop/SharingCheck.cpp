#include <fmt/format.h>

#include <algorithm>
#include <nlohmann/json.hpp>

#include "engine/content/Assets.h"
#include "engine/types/DidYouMean.h"
#include "engine/types/Type.h"
#include "framework/saving/ADefinitionsProvider.h"
#include "game/level/fight/run/ASkillDefinition.h"
#include "game/level/fight/towers/ATowerDefinition.h"
#include "game/level/fight/towers/TowerCategories.h"
#include "workshop/Checks.h"

namespace App {

using namespace Engine;

static bool IsCalled(const std::string& id, std::string_view name) { return name.ends_with(std::string_view(id).substr(id.rfind('/') + 1)); }

// Finds replacements for removed IDs that have no effect.
static void CheckMigrations(const std::string& list, const Json& migrations, const std::map<std::string, std::string>& owners,
                            ReportMistakeIn report) {
    int number = 0;
    std::set<std::string> replacedIDs;
    for (const Json& migration : migrations) {
        const std::string id = TextOf(Member(migration, "originalID")), place = fmt::format("migrationPresets[{}]", number++);
        if (!id.empty() && !replacedIDs.insert(id).second)
            report(list, fmt::format("'{}' is already replaced above, so this has no effect. Remove one.", id), place);
        if (owners.contains(id)) report(list, fmt::format("This has no effect, because '{}' still exists. Remove it.", id), place);
        if (id.empty() || Member(migration, "definition").empty()) report(list, "This has no effect. Set both originalID and definition.", place);
    }
}

// Reports two files with the same ID. The newer one needs another ID, because saves already refer to the older one. Usually, the name of the older file
// matches the ID, and the newer file is a copy of it.
static void ReportCopiedID(const CheckedContent& content, std::string original, std::string copy, const std::string& uniqueID,
                           ReportMistakeIn report) {
    if (IsCalled(copy, uniqueID) && !IsCalled(original, uniqueID)) std::swap(original, copy);
    report(copy, fmt::format("'{}' has the ID '{}', too. Set another one in the newer file.", original, uniqueID),
           Member(content.File(copy), "ID").is_null() ? "uniqueID" : "ID");
}

static void CheckList(const CheckedContent& content, const std::string& id, const Orvo::Data::ADefinitionsProvider& list, ReportMistakeIn report) {
    std::map<std::string, std::string> owners;
    for (DataSheet* definition : list.GetAllDefinitions()) {
        auto* unique = As<Orvo::Data::IUniqueDefinition>(definition);
        auto found = content.names.find(definition);
        if (!unique || found == content.names.end()) continue;
        if (unique->UniqueID().empty()) {
            report(found->second, "Saves and links can't find an object without an ID. Set one.", "uniqueID");
            continue;
        }
        auto [first, isNew] = owners.emplace(unique->UniqueID(), found->second);
        if (isNew) continue;
        if (first->second == found->second) {
            report(found->second, "The list contains this file twice. Remove one entry.", "");
            continue;
        }
        ReportCopiedID(content, first->second, found->second, first->first, report);
    }
    CheckMigrations(id, Member(content.File(id), "migrationPresets"), owners, report);
}

// Finds definitions of the same class with the same ID that no list contains.
static void FindCopiedIDs(const CheckedContent& content, ReportMistakeIn report) {
    std::map<std::pair<std::string, std::string>, std::string> owners;
    std::set<std::string> listedFiles;  // already compared by CheckList
    for (const auto& [asset, id] : content.names) {
        auto* list = AssetAs<Orvo::Data::ADefinitionsProvider>(asset);
        for (DataSheet* definition : list ? list->GetAllDefinitions() : std::vector<DataSheet*>()) {
            if (auto found = content.names.find(definition); found != content.names.end()) listedFiles.insert(found->second);
        }
    }
    for (const auto& [id, data] : content.files) {
        const std::string uniqueID = TextOf(Member(data, "uniqueID"));
        if (uniqueID.empty() || listedFiles.contains(id)) continue;
        auto [first, isNew] = owners.emplace(std::pair(TextOf(Member(data, "$type")), uniqueID), id);
        if (!isNew) ReportCopiedID(content, first->second, id, uniqueID, report);
    }
}

// Finds objects with the same name, which players can't distinguish. Usually one is a copy of the other.
static void FindSharedNames(const CheckedContent& content, ReportMistakeIn report) {
    constexpr std::string_view Kinds[] = {"EnemyDefinition", "TowerDefinition", "EquipmentItemTypeDefinition", "HeroDefinition",
                                          "ArtifactDefinition"};
    std::map<std::pair<std::string_view, std::string>, std::string> owners;
    for (const auto& [id, data] : content.files) {
        const std::string type = TextOf(Member(data, "$type"));
        auto kind = std::ranges::find_if(Kinds, [&](std::string_view name) { return type.ends_with(name); });
        if (kind == std::end(Kinds) || id.starts_with("data/showroom/")) continue;
        for (const char* visuals : {"visual", "visuals"}) {
            ForEachPart(Member(data, visuals), visuals, [&](const Json& part, const std::string& location) {
                if (TextOf(Member(part, "id")) != "data/visuals/title") return;
                auto [first, isNew] = owners.emplace(std::pair(*kind, TextOf(Member(part, "value"))), id);
                if (!isNew) report(id, fmt::format("'{}' has the same name. Set another one in the newer file.", first->second), location);
            });
        }
    }
}

// Finds IDs of enemies that lead to the same enemy. Usually one is a copy whose defaultUnit was forgotten.
static void FindSharedEnemies(const CheckedContent& content, ReportMistakeIn report) {
    std::map<std::string, std::string> owners;
    for (const auto& [id, data] : content.files) {
        const std::string enemy = TextOf(Member(data, "defaultUnit"));
        if (TextOf(Member(data, "$type")) != "EnemyID" || enemy.empty()) continue;
        auto [first, isNew] = owners.emplace(enemy, id);
        if (isNew) continue;
        const bool isCopy = IsCalled(first->second, enemy) || !IsCalled(id, enemy);
        report(isCopy ? id : first->second, fmt::format("'{}' leads to '{}', too. Set another enemy here.", isCopy ? first->second : id, enemy),
               "defaultUnit");
    }
}

// Finds global data that replace each other, because they have the same type, or that the game can't find by their type.
static void CheckGlobalData(const CheckedContent& content, ReportMistakeIn report) {
    std::set<const Type*> types;
    int number = 0;
    for (const Json& entry : Member(content.File("GlobalData"), "registeredDataSheets")) {
        const std::string location = fmt::format("registeredDataSheets[{}]", number++), asset = TextOf(Member(entry, "asset"));
        const Type *type = Type::Find(TextOf(Member(entry, "type"))), *found = Type::Find(TextOf(Member(content.File(asset), "$type")));
        if (!type || !found) continue;  // already reported
        if (!found->DerivesFrom(*type))
            report("GlobalData", fmt::format("'{}' is no {}. Choose another asset.", asset, type->ShortName()), location + ".asset");
        if (!types.insert(type).second)
            report("GlobalData", fmt::format("Another entry has the type {}, too, and only the last one is used. Remove one.", type->ShortName()),
                   location);
    }
}

void FindSharedIDs(const CheckedContent& content, ReportMistakeIn report) {
    CheckGlobalData(content, report);
    for (const auto& [asset, id] : content.names) {
        if (auto* list = AssetAs<Orvo::Data::ADefinitionsProvider>(asset)) CheckList(content, id, *list, report);
    }
    FindCopiedIDs(content, report);
    FindSharedNames(content, report);
    FindSharedEnemies(content, report);
    std::map<int, std::string> reminders;  // the notification preset that uses each number; the device only shows one notification per number
    for (const auto& [id, data] : content.files) {
        const Json number = Member(data, "uniqueID");
        if (!id.starts_with("data/notifications/presets/") || !number.is_number_integer()) continue;
        auto [first, isNew] = reminders.emplace(number.get<int>(), id);
        if (!isNew)
            report(
                id,
                fmt::format("'{}' has the number {}, too, so the device only shows one of them. Set another one here.", first->second, number.dump()),
                "uniqueID");
    }
}

// Finds stages that are listed twice, so that they would share their stars, and items that use the same blueprints.
void FindSharedProgress(const CheckedContent& content, ReportMistakeIn report) {
    std::map<std::string, std::string> itemOfSketches;
    for (const auto& [id, data] : content.files) {
        for (const char* part : {"stages", "loop"}) {
            std::set<std::string> stages;
            for (const Json& stage : Member(data, part)) {
                if (stage.is_string() && !stages.insert(TextOf(stage)).second)
                    report(id, fmt::format("'{}' is listed twice, and both would share the player's stars. Copy the stage.", TextOf(stage)), part);
            }
        }
        const std::string sketches = TextOf(Member(data, "blueprintUpgradeCurrency"));
        auto [first, isNew] = itemOfSketches.emplace(sketches, id);
        if (!sketches.empty() && !isNew)
            report(id, fmt::format("'{}' uses the same blueprints. Set others here.", first->second), "blueprintUpgradeCurrency");
    }
}

// Finds upgrade cards that have no effect on the tower that names them. Also finds cards with a condition that are named by two towers, because such a
// card is already offered when either tower meets the condition.
void FindUselessCards(const CheckedContent& content, ReportMistakeIn report) {
    std::map<std::string, std::string> skillOfCard;
    for (const auto& [id, sheet] : content.files) {
        auto* tower = AssetAs<Entities::Level::ATowerDefinition>(Assets::FindLoaded(id));
        bool isAlone = tower && tower->Category() && tower->Category()->MaxEquipSlotCount() == 1;
        for (Object* skill : tower ? tower->AllUpgradeSkills() : std::vector<Entities::Level::ASkillDefinition*>()) {
            const std::string card = content.names.contains(skill) ? content.names.at(skill) : "";
            const Json &data = content.File(card), towers = Member(Member(Member(data, "behaviourTemplate"), "towerFilter"), "definitions");
            const bool letsFlyOn = TextsIn(Member(data, "modifiers")).contains("IntLevelableModifierTemplate<ProjectilePierceCountModifier>");
            if (letsFlyOn && !TextsIn(sheet).contains("PierceHitModifier"))
                report(id,
                       fmt::format("'{}' has no effect, because the projectiles of this tower end at their first hit. Choose another card.", card),
                       "defaultUpgradeSkills");
            if (!towers.empty() && std::ranges::find(towers, Json(id)) == towers.end()) {
                report(id, fmt::format("'{}' only affects other towers. Add this one to its towerFilter, or choose another card.", card),
                       "defaultUpgradeSkills");
            } else if (!isAlone && !Member(Member(data, "condition"), "skillDefinition").empty()) {
                auto [first, isNew] = skillOfCard.emplace(card, id);
                if (!isNew)
                    report(
                        id,
                        fmt::format("'{}' is already offered when '{}' meets its condition. Use another card for one of them.", card, first->second),
                        "defaultUpgradeSkills");
            }
        }
    }
}

// Finds bonuses for a part of a tower, such as its walls of fire, that no weapon, area or effect has as its attributeScopeID.
void FindLostBonuses(const CheckedContent& content, ReportMistakeIn report) {
    std::vector<std::string> scopes;
    auto collect = [&](const Json& part, const std::string&) { scopes.push_back(TextOf(Member(part, "attributeScopeID"))); };
    for (const auto& [id, data] : content.files) ForEachPart(data, "", collect);
    for (const auto& [id, data] : content.files) {
        ForEachPart(data, "", [&](const Json& part, const std::string& path) {
            const std::string scope = TextOf(Member(part, "scopeID"));
            if (std::ranges::find(scopes, scope) == scopes.end())
                report(id, fmt::format("Nothing has the attributeScopeID '{}'.{}", scope, Engine::DidYouMean(scope, scopes)), Below(path, "scopeID"));
        });
    }
}

// Finds variables with the same ID in one file, and variables that the cloud doesn't store.
void FindUnsafeSaves(const CheckedContent& content, ReportMistakeIn report) {
    // These variables belong to the device, so that they are kept when a newer save from the cloud replaces the current one. The variables that the
    // cloud stores are added below.
    std::set<std::string> cloudSaved = {"data/ads/earned", "data/cloud/newGrants", "data/offers/saveVideos"};
    const Json& cloud = content.File("data/cloud/config");
    CollectTexts(cloud, cloudSaved);
    std::map<std::pair<std::string, std::string>, std::string> owners;
    for (const auto& [id, data] : content.files) {
        const std::string file = TextOf(Member(data, "dataContainerDefinition"));
        const char* field = file.empty() ? "uniqueSaveID" : "saveID";  // variables without a file are stored in the preferences of the device
        const std::string saveID = TextOf(Member(data, field));
        if (file.empty() && saveID.empty()) continue;
        auto [first, isNew] = owners.emplace(std::pair(file, saveID), id);
        if (!isNew)
            report(id,
                   fmt::format("'{}' has the {} '{}', too, in the same file. Set another one for the newer variable.", first->second, field, saveID),
                   field);
        bool isLost = !cloud.is_null() && file == "data/saves/progress" && !cloudSaved.contains(id);
        if (isLost)
            report(id,
                   "The cloud doesn't store this variable, so the value is lost with the device. Add it to variablesToSyncWithServer in "
                   "data/cloud/config.",
                   "");
    }
}

}  // namespace App

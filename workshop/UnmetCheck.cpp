#include <fmt/format.h>

#include <algorithm>
#include <nlohmann/json.hpp>

#include "framework/core/text/StringExtensions.h"
#include "workshop/Checks.h"

namespace App {

using namespace Engine;

// The lists of all definitions of a kind, each with a message for designers. Players only meet a definition if another file refers to it, too. The
// message says which file that should be.
constexpr std::pair<const char*, const char*> Remedies[] = {
    {"data/quests/all", "No category has this quest. Name it among the quests of one, such as data/quests/daily."},
    {"data/quests/categories", "Players never get these quests. Add the category to templates/services/quests."},
    {"data/world/stages/all", "Players never reach this stage. Add it to data/world/frontier, or to a challenge."},
    {"data/enemies/ids/all", "No stage has this enemy. Name it among the unitPresets of one, and in its waves."},
    {"data/enemies/all", "No ID has this enemy. Set it as the defaultUnit of one, such as data/enemies/ids/walker."},
    {"data/mutators/all", "No stage uses this rule. Add it to the mutators of a stage."},
    {"data/skills/all", "No draft offers this card. Add it to data/skills/offers, and to the defaultUpgradeSkills of its towers."},
    {"data/currencies/all", "Nothing gives or costs this currency."},
    {"data/offers/all", "No window sells this offer. Add a card to templates/shop/panel, or add the offer to a list of its kind."},
    {"data/store/purchases", "No window sells this product. Add a card to templates/shop/panel."},
    {"data/equipment/items/all", "The hero has no slot for this item. Add one to scenes/Equipment."},
    {"data/buildings/all", "Players never see this building. Add it to templates/services/buildings, and add a place in scenes/Base."},
    {"data/buildings/talents/all", "No building teaches this talent. Add it to one, such as data/buildings/school."},
    {"data/skins/all", "Players can't choose this skin. Add it to the list of its kind, such as data/skins/heroes."},
    {"data/profile/cosmetics", "Players can't choose this picture. Add it to data/profile/avatars or frames."},
    {"data/world/chests/all", "Nothing gives this chest."},
    {"data/seasons/all", ""},  // an empty text skips the check: most seasons have their own dates
    {"data/windows/all", ""},
};

static bool HasRemedy(const std::string& list) {
    return std::ranges::find(Remedies, list, &std::pair<const char*, const char*>::first) != std::end(Remedies);
}

// Returns the IDs of the lists of all definitions of a kind.
static std::set<std::string> ListsIn(const CheckedContent& content) {
    std::set<std::string> lists;
    for (const Json& sheet : Member(content.File("GlobalData"), "registeredDataSheets")) {
        const std::string list = TextOf(Member(sheet, "asset"));
        if (Member(content.File(list), "definitions").is_array()) lists.insert(list);
    }
    return lists;
}

// Returns the IDs of the files that a list names, without those that don't exist.
static std::vector<std::string> DefinitionsIn(const CheckedContent& content, const std::string& list) {
    std::vector<std::string> ids;
    for (const Json& definition : Member(content.File(list), "definitions")) {
        if (content.files.contains(TextOf(definition))) ids.push_back(TextOf(definition));
    }
    return ids;
}

std::set<std::string> NamedOutsideLists(const CheckedContent& content) {
    std::set<std::string> named;
    const std::set<std::string> lists = ListsIn(content);
    for (const auto& [id, data] : content.files) {
        if (HasRemedy(id) || lists.contains(id)) continue;
        std::set<std::string> texts = TextsIn(data);
        texts.erase(id);
        named.merge(texts);
    }
    return named;
}

// Finds definitions that are missing in their list. They work until a save, a link or the cheat panel looks for their ID.
void FindUnlisted(const CheckedContent& content, ReportMistakeIn report) {
    std::map<std::string, std::string> listOfType;
    std::set<std::string> listed;
    for (const std::string& list : ListsIn(content)) {
        if (list == "data/rewards/all") continue;  // most rewards are never looked up by ID
        for (const std::string& id : DefinitionsIn(content, list)) {
            listed.insert(id);
            listOfType.emplace(TextOf(Member(content.File(id), "$type")), list);
        }
    }
    for (const auto& [id, data] : content.files) {
        auto list = listOfType.find(TextOf(Member(data, "$type")));
        if (!id.starts_with("data/") || id.starts_with("data/showroom/") || list == listOfType.end() || listed.contains(id)) continue;
        report(list->second, fmt::format("'{}' is missing in this list. Add it.", id), "definitions");
    }
}

// Finds the only definition of a list to which no other file refers. Usually it is a copy that isn't finished.
static void FindLonely(const CheckedContent& content, const std::string& list, ReportMistakeIn report) {
    const Json definitions = Member(content.File(list), "definitions");
    auto isUsed = [&](const Json& definition) { return content.named.contains(TextOf(definition)); };
    if (definitions.size() < 3 || std::ranges::count_if(definitions, isUsed) + 1 != std::ssize(definitions)) return;
    report(TextOf(*std::ranges::find_if_not(definitions, isUsed)),
           "Other files refer to all definitions of this kind but this one. Add its ID to the file that should use it, or delete it.", "");
}

// Finds definitions that are listed, but that players never meet.
void FindUnusedDefinitions(const CheckedContent& content, ReportMistakeIn report) {
    // Players choose skins in the lists of their modules. Offers and other files may also name a skin that is missing there.
    std::set<std::string> choosableSkins;
    for (const std::string& module : DefinitionsIn(content, "data/skins/modules"))
        CollectTexts(Member(content.File(module), "skins"), choosableSkins);
    for (const auto& [list, remedy] : Remedies) {
        const std::set<std::string>& used = std::string_view(list) == "data/skins/all" ? choosableSkins : content.named;
        for (const std::string& id : DefinitionsIn(content, list)) {
            // No other file needs to refer to the stage of ./play --range, because it isn't part of the campaign.
            bool isMeasure = TextOf(Member(content.File(id), "$type")) == "DpsTestStageDefinition";
            if (*remedy && !isMeasure && !used.contains(id)) report(id, remedy, "");
        }
    }
    for (const std::string& list : ListsIn(content)) {
        if (!HasRemedy(list)) FindLonely(content, list, report);
    }
    const std::map<std::string, const char*> remedyOfType = {
        {"TutorialStepList", "No TutorialTask starts this tutorial. Add it to one, such as that of data/taskQueues/home."},
        {"SpecialOfferDefinition", "No bundle contains this offer. Add it to one, such as data/specialOffers/cart."},
        {"WindowDefinition", "Nothing opens this window. Add an OpenWindowButton for it."},
    };
    const std::set<std::string> inBag = TextsIn(content.File("templates/windows/bag"));
    for (const auto& [id, data] : content.files) {
        const std::string sketches = TextOf(Member(data, "blueprintUpgradeCurrency"));
        if (!sketches.empty() && !inBag.empty() && !inBag.contains(sketches))
            report(sketches, "Players can't see how many of these they have. Add the currency to templates/windows/bag.", "");
        if (content.named.contains(id) || id.starts_with("data/dev/")) continue;  // the cheat panel finds files in data/dev/ without a reference
        bool isLed = content.named.contains("OpenWindow*" + TextOf(Member(data, "ID")));
        auto remedy = remedyOfType.find(TextOf(Member(data, "$type")));
        if (remedy != remedyOfType.end() && !isLed) report(id, remedy->second, "");
        if (id.starts_with("data/notifications/presets/"))
            report(id, "This reminder is never sent. Add it to the presets of data/notifications/all.", "");
    }
}

// Finds buildings without a place in the scene. A building and its place have the same name.
void FindUnbuilt(const CheckedContent& content, ReportMistakeIn report) {
    const Json& base = content.File("scenes/Base");
    if (base.is_null()) return;
    std::vector<std::string> places;
    ForEachPart(base, "", [&](const Json& part, const std::string&) { places.push_back(TextOf(Member(part, "name"))); });
    for (const std::string& id : DefinitionsIn(content, "data/buildings/all")) {
        const std::string name = TextOf(Member(content.File(id), "uniqueID"));
        auto isIt = [&](const std::string& location) { return Orvo::Core::StringExtensions::EqualsIgnoreCase(location, name); };
        if (!name.empty() && std::ranges::none_of(places, isIt))
            report(id, fmt::format("scenes/Base has no place for this building. Add a building and a plot called '{}'.", name), "");
    }
}

// Finds upgrade cards that no draft offers.
void FindUnofferedCards(const CheckedContent& content, ReportMistakeIn report) {
    std::set<std::string> offered;
    for (const auto& [id, data] : content.files) {
        if (id.starts_with("data/skills/") && TextOf(Member(data, "$type")).ends_with("GenerationStrategy")) CollectTexts(data, offered);
    }
    for (const auto& [id, data] : content.files) {
        for (const Json& card : Member(data, "defaultUpgradeSkills")) {
            if (!offered.empty() && !offered.contains(TextOf(card)))
                report(TextOf(card), "No draft offers this card. Add it to data/skills/offers.", "");
        }
    }
}

// Finds files to which nothing refers. Usually they are copies that aren't finished.
void FindUnused(const CheckedContent& content, ReportMistakeIn report) {
    constexpr std::string_view Found[] = {"data/dev/", "data/ios/", "data/showroom/", "templates/boot/",
                                          "templates/dev/"};               // code or tools use these
    if (Member(content.File("settings"), "firstScene").is_null()) return;  // this is only a part of a game
    std::set<std::string> used, usedByObjects;
    for (const auto& [id, data] : content.files) {
        std::set<std::string> texts = TextsIn(data);
        texts.erase(id);
        if (id.starts_with("scenes/") || id.starts_with("templates/")) usedByObjects.insert(texts.begin(), texts.end());
        used.merge(texts);
    }
    for (const auto& [id, data] : content.files) {
        bool isPart = id.starts_with("data/") || id.starts_with("templates/");
        bool isFound = std::ranges::any_of(Found, [&](std::string_view folder) { return id.starts_with(folder); });
        if (isPart && !isFound && !used.contains(id))
            report(id, "Nothing refers to this file. Add its ID to the file that should use it, or delete it.", "");
        else if (TextOf(Member(data, "$type")) == "ViewIdentifier" && !usedByObjects.contains(id))
            report(id, "No view uses this, so nothing that waits for it ever starts. Add a ViewStateNotifier with this identifier to the view.", "");
    }
}

}  // namespace App

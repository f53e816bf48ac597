/*
 * Looks for mistakes in the values of one part of a JSON file, and reports each with the place of
 * the field. CheckFields creates a FieldCheck for the part and runs its checks one after another.
 * They read the same data, change nothing and share no results, so their order only decides the
 * order of the reports. Fields are chosen by their name, by its ending or by the part's $type,
 * which lets parts of different types go through the same checks.
 */
#include <fmt/format.h>

#include <algorithm>
#include <array>
#include <cstring>
#include <nlohmann/json.hpp>
#include <set>

#include "engine/content/FieldRules.h"
#include "framework/core/time/DateTime.h"
#include "framework/core/time/TimeSpan.h"
#include "workshop/Checks.h"

namespace App {

using Engine::FieldRules;
using Engine::Json;

namespace {

// Returns the RectTransform of an object in a scene or template if its size doesn't depend on that of other objects, otherwise null.
Json FixedRectOf(const Json& object) {
    // Equal anchors mean that the object has a size of its own, whereas different ones stretch it
    // with the object around it.
    for (const Json& component : Member(object, "components")) {
        if (Member(component, "$type") == "RectTransform" && Member(component, "anchorMin") == Member(component, "anchorMax")) return component;
    }
    return nullptr;
}

// Keeps references to the data and the path, so both must outlive the object. CheckFields ensures
// this by using it within a single expression.
class FieldCheck {
public:
    FieldCheck(const Json& data, const std::string& path, ReportMistake report)
        : _data(data), _type(TextOf(Member(data, "$type"))), _path(path), _report(report) {}

    void Run() {
        // The checks look up fields by name, which a list doesn't have.
        if (_data.is_array()) return;
        CheckTwice();
        CheckReward();
        CheckLevels();
        CheckStats();
        CheckSwitches();
        CheckLooks();
        CheckWhoGains();
        CheckTimes();
        CheckChildren();
        CheckSizes();
        CheckAmounts();
        CheckSteps();
        CheckPrices();
        CheckPairs();
        CheckDates();
        CheckRuns();
    }

private:
    void Report(std::string_view mistake, std::string_view field) { _report(mistake, Below(_path, field)); }

    // Only texts are compared, so equal objects may be repeated. Three equal entries give two
    // reports, both at the list as a whole.
    void CheckTwice() {
        for (const char* name : {"mutators", "towers", "skins", "cosmetics", "quests", "skills", "defaultUpgradeSkills", "targetLayerMasks"}) {
            std::set<Json> entries;
            for (const Json& entry : Member(_data, name)) {
                if (entry.is_string() && !entries.insert(entry).second) Report(fmt::format("'{}' is listed twice. Remove one.", TextOf(entry)), name);
            }
        }
    }

    // Checks that a reward isn't empty. A reward has an amount, or a number of nights whose pay it grants. Some rewards have a default amount.
    void CheckReward() {
        const Json nights = Member(_data, "nights");
        // For types with such fields, an absent value is a mistake like 0. Other rewards are
        // reported only for an explicit 0, as an absent amount may mean the default. In the loop,
        // "nights" replaces the amount if it is set: 2 nights without an amount pass, and 0 nights
        // are reported at "nights".
        const auto& positive = FieldRules::Of(_type).positive;
        if (positive.empty() && _type.ends_with("RewardPreset") && Member(_data, "amount") == 0)
            Report("The reward is empty. Set 1 or more.", "amount");
        for (const char* field : positive) {
            const Json amount = nights.is_null() ? Member(_data, field) : nights;
            if (amount.is_null() || amount == 0) Report("The reward is empty. Set more than 0.", nights.is_null() ? field : "nights");
        }
    }

    // Finds entries of "levelData" with the same level.
    void CheckLevels() {
        std::set<Json> levels;
        for (const Json& from : Member(_data, "levelData")) {
            // An absent level counts as 1, so an entry without a level and one with level 1 are
            // duplicates.
            Json level = Member(from, "level").is_null() ? Json(1) : Member(from, "level");
            if (levels.insert(level).second) continue;
            Report(fmt::format("Level {} is listed twice, so nothing is added from this level on. Remove one.", level.dump()), "levelData");
        }
    }

    // Checks that each stat is listed once, and that its value is in the valid range. For example, a cooldown must be above 0.
    void CheckStats() {
        std::set<std::string> names;
        int number = 0;
        for (const Json& stat : Member(_data, "attributes")) {
            // The number also counts entries without a name or value, so that the place in the
            // report fits the list.
            const std::string name = TextOf(Member(stat, "definition")), place = fmt::format("attributes[{}]", number++);
            if (!name.empty() && !names.insert(name).second) Report(fmt::format("'{}' is listed twice. Remove one.", name), place);
            const Json value = Member(stat, "value");
            if (!value.is_number()) continue;
            // Only the first rule that applies reports. Negative values are caught before the
            // later rules, which can therefore assume 0 or more. The limits themselves pass: a
            // multiplier of 10 and a chance of 1 are accepted, while 25 is reported for both. The
            // slash in "/damage" makes the whole last name count, and "elativeRange" lacks its
            // first letter to match it in upper and lower case.
            if (name.ends_with("/cooldown") && value <= 0) Report(fmt::format("{} seconds should be more than 0.", value.dump()), place + ".value");
            else if (name.ends_with("/damageFrequency") && value < 0.01)
                Report(fmt::format("{} seconds should be 0.01 or more.", value.dump()), place + ".value");
            else if (value < 0) Report(fmt::format("{} should be 0 or more.", value.dump()), place + ".value");
            else if (name.ends_with("Multiplier") && value > 10) Report("This is a factor. Write 0.25 for 25%.", place + ".value");
            else if (name.ends_with("Chance") && value > 1) Report("This is a chance. Write 0.25 for 25%.", place + ".value");
            else if (name.ends_with("/damage") && value == 0) Report("The weapon causes no damage. Set more than 0.", place + ".value");
            else if (name.ends_with("/projectileSpeed") && value == 0) Report("The shots never move. Set more than 0.", place + ".value");
            else if (name.ends_with("elativeRange") && value > 1) Report("This is a fraction of the field's depth. Set 1 or less.", place + ".value");
        }
    }

    // Finds fields that are ignored unless another field is set.
    void CheckSwitches() {
        constexpr std::pair<const char*, const char*> Switches[] = {
            {"spawnZones", "overrideSpawnPointType"},
            {"spawnInLinePointOffset", "overrideSpawnInLinePointOffset"},
            {"preferableMaxSize", "limitMaxSizeOfWave"},
            {"cells", "useSpecificCells"},
            {"maxProjectileLifetime", "limitProjectileLifetime"},
            {"maxRelativeProjectileDistance", "limitProjectileDistance"},
        };
        bool isGroup = _data.contains("enemyType"), isZones = _path.ends_with("spawnZones");
        for (const auto& [field, on] : Switches) {
            std::string_view name = field;
            // "spawnZones" needs its switch only beside an "enemyType", and "cells" only in a part
            // whose path ends with "spawnZones". Elsewhere these names are left alone.
            bool needsIt = name == "spawnZones" ? isGroup : name == "cells" ? isZones : true;
            // An absent switch counts as off. Fields that hold a text are passed over.
            if (needsIt && _data.contains(field) && !_data[field].is_string() && Member(_data, on) != true)
                Report(fmt::format("This field is ignored. Add \"{}\": true beside it.", on), field);
        }
    }

    // Checks that everything that players choose or meet has a name and a picture.
    void CheckLooks() {
        constexpr std::tuple<std::string_view, const char*, const char*> Named[] = {{"CurrencyDefinitionInt", "currencyTitle", "Currencies/Coins"},
                                                                                    {"CurrencyDefinitionInt", "icon", "sprites/coin"},
                                                                                    {"FeatureDefinition", "name", "Circle/Title"},
                                                                                    {"QuestDefinition", "title", "Quests/Enemies"}};
        for (const auto& [type, field, example] : Named) {
            if (_type == type && Member(_data, field).empty())
                Report(fmt::format("Players see nothing here. Set it, for example to {}.", example), field);
        }
        constexpr std::string_view Seen[] = {"EnemyDefinition",   "TowerDefinition",    "SkillDefinition",    "EquipmentItemTypeDefinition",
                                             "HeroDefinition",    "ArtifactDefinition", "BuildingDefinition", "TalentDefinition",
                                             "GemBonusDefinition"};
        // Only the outermost part, which has an empty path, is checked, so a skill nested in
        // another object needs no picture. The list holds endings, so
        // "SpawnNewTowerSkillDefinition" would match through "SkillDefinition" and has to be
        // exempted by its full name.
        bool isSeen = _path.empty() && std::ranges::any_of(Seen, [&](std::string_view kind) { return _type.ends_with(kind); });
        if (!isSeen || _type == "SpawnNewTowerSkillDefinition" || _type == "PlaceholderTowerDefinition") return;
        const char* field = _data.contains("visuals") || _type == "EnemyDefinition" ? "visuals" : "visual";
        // Searching the text of the whole field finds both entries at any depth.
        const std::string look = Member(_data, field).dump();
        if (look.find("data/visuals/title") == look.npos)
            Report("Players see no name. Add a LocalizedStringVisualPreset with data/visuals/title.", field);
        if (look.find("data/visuals/icon") == look.npos) Report("Players see no picture. Add a SpriteVisualPreset with data/visuals/icon.", field);
    }

    // Finds bonuses of the player that would also affect enemies: without a constraint, they apply to all objects with the stat.
    void CheckWhoGains() {
        constexpr std::string_view Owned[] = {
            "EquipmentItemTypeDefinition", "HeroDefinition",   "ArtifactDefinition", "WallSkinDefinition",
            "BuildingDefinition",          "TalentDefinition", "GemBonusDefinition", "PassiveModifierSkillDefinition"};
        constexpr std::string_view Shared[] = {"<DamageModifier>", "<MaxHealthModifier>", "<CooldownModifier>", "<MovementSpeedModifier>"};
        // Starts only at the outermost part, whose type shows who owns the bonuses, and walks
        // through everything below it. Starting again at nested parts could report the same bonus
        // repeatedly.
        if (!_path.empty() || std::ranges::none_of(Owned, [&](std::string_view kind) { return _type.ends_with(kind); })) return;
        // The path of this part is empty, so the locations are already complete and go to _report
        // directly.
        ForEachPart(_data, "", [&](const Json& bonus, const std::string& location) {
            const std::string type = TextOf(Member(bonus, "$type"));
            bool isShared = std::ranges::any_of(Shared, [&](std::string_view stat) { return type.ends_with(stat); });
            if (isShared && Member(bonus, "constraint").is_null())
                _report("Enemies get this bonus, too. Limit it, for example with { \"$type\": \"PlayerModifierApplyConstraint\" }.",
                        location + ".constraint");
            if (Member(bonus, "type") == "AdditivePercentage" && Member(bonus, "defaultFormatter").is_null())
                _report("Players don't see that the value is a percentage. Set data/formatters/percent.", location + ".defaultFormatter");
        });
    }

    void CheckTimes() {
        // For a plain value, items() yields the value itself under an empty name, so without this
        // line a text in a list would be checked like a field.
        if (!_data.is_object()) return;
        for (const auto& [name, value] : _data.items()) {
            const std::string time = TextOf(value);
            // Other texts can begin with a minus, too, so it only counts if the text can be read
            // as a time span. A "distance" may be negative.
            bool isBefore = time.starts_with('-') && name != "distance" && Orvo::ParseTimeSpan(time);
            if (isBefore) Report(fmt::format("'{}' is negative. Set 00:00:00 or more.", time), name);
            // Recognizes zero in any notation, such as "00:00:00" or "0.00:00:00". An empty text
            // must be excluded first, because the search finds no other character in it either.
            bool isNone = !time.empty() && time.find_first_not_of("0:.") == time.npos;
            if (isNone && (name == "duration" || name == "offerDuration")) Report("It ends immediately. Set a duration, such as 1.12:30:00.", name);
        }
    }

    void CheckChildren() {
        // Names must differ only among the children of one object. Children without a name are
        // skipped but counted, so the index in the report stays right.
        std::set<std::string> names;
        int number = 0;
        for (const Json& child : Member(_data, "children")) {
            const std::string name = TextOf(Member(child, "name"));
            if (!name.empty() && !names.insert(name).second)
                Report(fmt::format("Another child is called '{}', too, so references only find that one. Set another name.", name),
                       fmt::format("children[{}].name", number));
            ++number;
        }
    }

    // Finds parts of windows that are much larger than the object around them.
    void CheckSizes() {
        constexpr double Much = 3, Smallest = 20;  // smaller objects only mark a place
        // If this object stretches with its surroundings, there is no fixed size to compare with,
        // and the check ends here.
        const Json space = Member(FixedRectOf(_data), "size");
        if (!space.is_array()) return;
        int number = 0;
        for (const Json& child : Member(_data, "children")) {
            const Json rect = FixedRectOf(child), size = Member(rect, "size");
            const std::string field = fmt::format("children[{}]", number++);
            for (std::size_t axis = 0; size.is_array() && axis < std::min(size.size(), space.size()); ++axis) {
                // In an object 100 wide, a child may be 300 wide, but 301 is reported. Each axis
                // is judged separately, so a child can get two reports. The confirmation is read
                // from the child's RectTransform, beside the size.
                if (!size[axis].is_number() || !space[axis].is_number() || space[axis] < Smallest || IsConfirmed(rect, size[axis])) continue;
                if (size[axis].get<double>() > Much * space[axis].get<double>())
                    Report(fmt::format("The size {} is more than {} times the {} of the object around it. Correct it, or add "
                                       "\"$confirmed\": {} beside it.",
                                       size[axis].dump(), Much, space[axis].dump(), size[axis].dump()),
                           field);
            }
        }
    }

    // Accepts one value or a list, such as [1500, 2000] for two unusual numbers in the same part.
    // The number must be equal, so it is reported again if someone changes it without changing the
    // confirmation.
    static bool IsConfirmed(const Json& part, const Json& value) {
        const Json confirmed = Member(part, "$confirmed");
        return confirmed == value || (confirmed.is_array() && std::ranges::find(confirmed, value) != confirmed.end());
    }

    // Finds negative numbers in fields such as "price" or "perAttemptCost", and chances and factors that were meant as percent. In some fields, such as
    // "offerDisplayCount", -1 means that there is no limit.
    void CheckAmount(const std::string& name, double value) {
        constexpr std::string_view Positive[] = {
            "amount",   "price",    "cost",     "goal",         "count",      "activationval", "points",    "duration",  "delay",   "seconds",
            "interval", "cooldown", "radius",   "limit",        "multiplier", "damage",        "health",    "frequency", "weight",  "lifetime",
            "chance",   "rate",     "fraction", "percentage",   "pct",        "perrun",        "persecond", "perday",    "bonus",   "level",
            "size",     "width",    "rows",     "columns",      "range",      "targets",       "instances", "towers",    "pierces", "activations",
            "regenmax", "speed",    "force",    "acceleration", "length",     "spread",        "uses",      "times",     "days",    "credits",
            "perhit",   "number",   "ratio",    "stage",        "wave"};
        std::string word = name;
        // In lower case, "cost" is found in both "cost" and "perAttemptCost". The letter is
        // unsigned because std::tolower is undefined for negative characters.
        std::ranges::transform(word, word.begin(), [](unsigned char letter) { return std::tolower(letter); });
        auto found = std::ranges::find_if(Positive, [&](std::string_view end) { return word.ends_with(end); });
        if (found == std::end(Positive)) return;
        // -1 passes in every name that is longer than the ending found: "offerDisplayCount"
        // accepts it, while a plain "count" doesn't. -2 is reported for both.
        bool isUnlimited = value == -1 && word != *found;
        if (value < 0 && !isUnlimited) Report(fmt::format("{} should be 0 or more.", value), name);
        // A chance of 1 passes and 25 is reported. Unlike the limits after it, this one can't be
        // lifted by "$confirmed".
        const bool isFraction = *found == "chance" || *found == "fraction";
        if (value > 1 && isFraction) Report(fmt::format("{} should be 1 or less. Write 0.25 for 25%.", value), name);
        constexpr std::string_view Times[] = {"duration", "delay", "seconds", "cooldown", "lifetime", "interval"};
        if (value >= 1000 && std::ranges::find(Times, *found) != std::end(Times) && !IsConfirmed(_data, value))
            Report(fmt::format("{} seconds are unusual. Write 0.3 for 300 milliseconds, or add \"$confirmed\": {} beside it.", value, value), name);
        if (value > 10 && *found == "multiplier" && !IsConfirmed(_data, value))
            Report(fmt::format("{} is unusual for a factor. Write 0.25 for 25%, or add \"$confirmed\": {} beside it.", value, value), name);
    }

    // Checks that prices, rewards and goals aren't negative, and can be reached.
    void CheckAmounts() {
        for (const auto& [name, value] : _data.items()) {
            if (value.is_number()) CheckAmount(name, value.get<double>());
        }
        for (const char* name : {"purchaseCount", "usageCountLimit", "towerCountLimit", "maxCount", "randomPickCount", "frequency"}) {
            // An absent field isn't equal to 0, so only an explicit 0 is reported.
            if (Member(_data, name) == 0) Report("With 0 this never happens. Set 1 or more.", name);
        }
        for (const char* name : {"cost", "rollCost"}) {
            // A cost is a number or an object with an "amount", so both 0 and an amount of 0 are
            // reported.
            const Json cost = Member(_data, name);
            if (cost == 0 || Member(cost, "amount") == 0) Report("This would cost nothing. Set 1 or more.", name);
        }
        constexpr int Last = 1000;  // no player gets further
        const Json activationValue = Member(_data, "activationVal");
        const bool isProgress = _type == "StageIndexUnlockedRequirement" || _type == "ProfileLevelRequirement";
        if (isProgress && activationValue.is_number() && activationValue > Last) Report("No player gets this far.", "activationVal");
    }

    void CheckSteps() {
        // An empty field name in the rule means that the steps are numbers themselves. The place
        // is then written as "list[2]" instead of "list[2].number".
        for (const auto& [list, number, allowsEqual] : FieldRules::Of(_type).rising) {
            // Starts below 0 so that the first step may be 0.
            double last = -1;
            int index = 0;
            for (const Json& step : Member(_data, list)) {
                const Json value = *number ? Member(step, number) : step;
                const std::string field = fmt::format("{}[{}]{}{}", list, index++, *number ? "." : "", number);
                if (!value.is_number()) continue;
                if (value < last || (value == last && !allowsEqual))
                    Report(fmt::format("The values must rise. Set more than the {} before it.", last), field);
                // The value is kept even after a report, so that a single drop is reported once:
                // in 10, 5, 7 only the 5 is a mistake.
                last = value;
            }
        }
    }

    // Checks lists of prices, such as "purchaseCostList": no price may be 0, or lower than an earlier one in the same currency.
    void CheckPrices() {
        if (!_data.is_object()) return;
        for (const auto& [name, prices] : _data.items()) {
            const bool isPrice =
                std::ranges::any_of(std::array{"Cost", "Costs", "CostList", "Prices"}, [&](const char* end) { return name.ends_with(end); });
            if (!isPrice || !prices.is_array()) continue;
            std::map<Json, double> lastPrices;
            int place = 0;
            for (const Json& price : prices) {
                const Json amount = price.is_number() ? price : Member(price, "amount");
                const std::string field = fmt::format("{}[{}]", name, place++);
                if (!amount.is_number()) continue;
                // Each currency has its own last price, which starts at 0, so that its first price
                // has nothing to fall from. 100 coins, 5 gems and 120 coins pass, but with 80
                // coins at the end, a fall from 100 to 80 is reported. Plain numbers share one
                // entry.
                double& previousPrice = lastPrices[Member(price, "currency")];
                if (amount == 0) Report("This would cost nothing. Set 1 or more.", field);
                if (amount < previousPrice) Report(fmt::format("The price falls from {} to {}. Set more.", previousPrice, amount.dump()), field);
                previousPrice = amount.get<double>();
            }
            const Json next = name == "purchaseCostList" ? Member(_data, "escalatingBaseCost") : Json();  // for all purchases after those in the list
            // The first price after the list may equal the last one in its currency, but not be
            // lower. A currency that the list doesn't contain is compared with 0.
            if (!next.is_null() && Member(next, "amount") < lastPrices[Member(next, "currency")])
                Report(fmt::format("The price falls from {} to {}. Set more.", lastPrices[Member(next, "currency")], Member(next, "amount").dump()),
                       "escalatingBaseCost.amount");
        }
    }

    // Checks that a minimum isn't above its maximum, in pairs of fields such as "minCount" and "maxCount".
    void CheckPairs() {
        if (!_data.is_object()) return;
        for (const auto& [name, minimum] : _data.items()) {
            for (const auto& [low, high] : {std::pair("min", "max"), {"Min", "Max"}, {"base", "max"}}) {
                const std::size_t index = name.find(low);
                if (index == name.npos) continue;
                // Replaces the word where it stands, so "minCount" leads to "maxCount" and
                // "baseCost" to "maxCost". If there is no number under the other name, the field
                // passes.
                const std::string other = std::string(name).replace(index, std::strlen(low), high);
                const Json upperLimit = Member(_data, other.c_str());
                // For these two fields a maximum of 0 means no limit, so a "baseCost" of 10 passes
                // beside a "maxCost" of 0.
                bool isNone = upperLimit == 0 && (name == "minFontSize" || name == "baseCost");
                if (minimum.is_number() && upperLimit.is_number() && !isNone && minimum > upperLimit)
                    Report(fmt::format("This is more than {}, the value of {}.", upperLimit.dump(), other), name);
            }
        }
    }

    void CheckDates() {
        const auto start = Orvo::DateTime::Parse(TextOf(Member(_data, "start"))), end = Orvo::DateTime::Parse(TextOf(Member(_data, "end")));
        if (start && end && *end <= *start) Report("It ends before it begins.", "end");
        // 366 days let a full leap year pass. An end 50 * 365 = 18250 days or more after the start
        // counts as endless, so 400 days are reported, but 20000 aren't.
        constexpr std::chrono::days Year{366}, Forever{50 * 365};
        bool isSeries = _type.ends_with("PeriodicSeasonPreset");  // its end is that of the last run
        if (start && end && !isSeries && *end - *start > Year && *end - *start < Forever)
            Report("It lasts more than a year. Correct the year.", "end");
        // In modules of seasons, "start" and "end" are relative to an "anchor", which is the start or the end of the season.
        const Json relativeEnd = Member(_data, "end");
        // A start at the season's end and an end at another anchor are in the wrong order if
        // nothing moves the end. With a "distance" the order depends on its length, so this isn't
        // judged.
        bool isTurned = Member(Member(_data, "start"), "anchor") == "End" && relativeEnd.is_object() && Member(relativeEnd, "anchor") != "End";
        if (isTurned && Member(relativeEnd, "distance").is_null()) Report("It ends before it begins.", "end");
    }

    // Checks the runs of a season, which are the times at which it takes place: each needs its own ID, must last at least an hour, and must not
    // overlap another one.
    void CheckRuns() {
        constexpr std::chrono::hours Shortest{1};
        std::map<std::string, Orvo::DateTime> endOf;
        int index = 0;
        for (const Json& run : Member(_data, "presets")) {
            const std::string field = fmt::format("presets[{}]", index++), id = TextOf(Member(run, "id"));
            const auto start = Orvo::DateTime::Parse(TextOf(Member(run, "start")));
            const auto lasts = Orvo::ParseTimeSpan(TextOf(Member(run, "duration")));
            // Skipped entries have already been counted in the index, so the places of later ones
            // stay right.
            if (!TextOf(Member(run, "$type")).ends_with("SeasonPreset") || !start || !lasts) continue;
            // "00:07:00" means seven minutes and is reported. Durations of zero or less are left
            // to CheckTimes.
            if (*lasts > Orvo::TimeSpan::zero() && *lasts < Shortest)
                Report(fmt::format("The season only lasts {}. Seven days are 7.00:00:00.", TextOf(Member(run, "duration"))), field + ".duration");
            if (endOf.contains(id))
                Report(fmt::format("Another run has the ID '{}', too, so only one takes place. Set another ID.", id), field + ".id");
            // Compares the start with the ends of the runs listed before, so the list has to be in
            // order of time. A run may begin at the moment when another one ends. Its own end is
            // only added after the loop, otherwise it would overlap itself.
            for (const auto& [other, end] : endOf) {
                if (*start < end) Report(fmt::format("The run begins before '{}' has ended.", other), field + ".start");
            }
            // For a repeated ID, emplace changes nothing, so the end of the first run with it
            // stays.
            endOf.emplace(id, *start + *lasts);
        }
    }

    const Json& _data;
    const std::string _type;
    const std::string& _path;
    ReportMistake _report;
};

}  // namespace

// The path must be empty for the outermost part, because CheckLooks and CheckWhoGains recognize it
// by that.
void CheckFields(const Json& part, const std::string& path, ReportMistake report) { FieldCheck(part, path, report).Run(); }

}  // namespace App

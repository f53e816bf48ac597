/*
 * Tests a single JSON object for numbers that can't be meant. CheckNumbers wraps the object in a
 * short-lived NumberCheck, whose Run applies four tests that don't depend on each other. They look
 * for members by name and pass over those that are absent or have an unsuitable type, so objects
 * of different classes can be given. Findings go to the callback through Tell, which puts the path
 * of the object before the field.
 */
#include "workshop/NumberCheck.h"

#include <fmt/format.h>

#include <algorithm>
#include <cstring>
#include <nlohmann/json.hpp>

#include "engine/content/FieldRules.h"
#include "framework/core/time/DateTime.h"
#include "framework/core/time/TimeSpan.h"

namespace App {

using Engine::Json;

namespace {

constexpr int LastNight = 1000;  // no player gets further

class NumberCheck {
public:
    // Data and path are kept as references and must outlive the instance; the type is a copy,
    // because TextOf returns a temporary.
    NumberCheck(const Json& data, const std::string& path, TellMistake tell)
        : _data(data), _type(TextOf(Member(data, "$type"))), _path(path), _tell(tell) {}

    void Run() {
        CheckLeast();
        CheckSteps();
        CheckPairs();
        CheckRuns();
    }

private:
    void Tell(std::string_view what, std::string_view field) { _tell(what, Below(_path, field)); }

    // Checks that prices, rewards and goals aren't negative.
    void CheckLeast() {
        for (const char* name : {"amount", "price", "cost", "goal", "count", "activationVal"}) {
            const Json value = Member(_data, name);
            if (value.is_number() && value < 0) Tell(fmt::format("{} should be 0 or more.", value.dump()), name);
        }
        for (const char* name : {"purchaseCount", "usageCountLimit", "towerCountLimit", "maxCount", "frequency"}) {
            // A missing member is null, which doesn't equal 0, so only a written 0 is reported.
            if (Member(_data, name) == 0) Tell("With 0 this never happens. Set 1 or more.", name);
        }
        for (const char* name : {"cost", "rollCost"}) {
            const Json cost = Member(_data, name);
            // A cost is either a plain number or an object with an "amount".
            if (cost == 0 || Member(cost, "amount") == 0) Tell("This would cost nothing. Set 1 or more.", name);
        }
    }

    void CheckSteps() {
        // If `number` is empty, the entries of the list are the values themselves; otherwise it
        // names the member of each entry to compare.
        for (const auto& [list, number, mayStay] : Engine::FieldRules::Of(_type).rising) {
            double last = -1;
            int place = 0;
            for (const Json& step : Member(_data, list)) {
                const Json value = *number ? Member(step, number) : step;
                // The place advances before entries without a number are skipped, so the reported
                // index matches the file.
                const std::string field = fmt::format("{}[{}]{}{}", list, place++, *number ? "." : "", number);
                if (!value.is_number()) continue;
                if (value < last || (value == last && !mayStay))
                    Tell(fmt::format("The values must rise. Set more than the {} before it.", last), field);
                // The next value is compared with this one even after a mistake: in 10, 20, 15, 18
                // only 15 is reported.
                last = value;
            }
        }
    }

    // Compares pairs of fields such as "minCount" and "maxCount", or "start" and "end".
    void CheckPairs() {
        if (!_data.is_object()) return;
        for (const auto& [name, least] : _data.items()) {
            // The search respects case and finds the word anywhere in the name: "minCount" leads
            // to "maxCount", "baseCost" to "maxCost".
            for (const auto& [low, high] : {std::pair("min", "max"), {"Min", "Max"}, {"base", "max"}}) {
                const std::size_t place = name.find(low);
                if (place == name.npos) continue;
                const std::string other = std::string(name).replace(place, std::strlen(low), high);
                const Json most = Member(_data, other.c_str());
                // For these two fields a maximum of 0 means that there is none.
                bool isNone = most == 0 && (name == "minFontSize" || name == "baseCost");
                if (least.is_number() && most.is_number() && !isNone && least > most)
                    Tell(fmt::format("This is more than {}, the value of {}.", most.dump(), other), name);
            }
        }
        const auto start = Orvo::DateTime::Parse(TextOf(Member(_data, "start"))), end = Orvo::DateTime::Parse(TextOf(Member(_data, "end")));
        if (start && end && *end <= *start) Tell("It ends before it begins.", "end");
        // The end of a season module, which is relative to the "anchor".
        const Json last = Member(_data, "end");
        // The start is tied to the "End" anchor but the end is not. If the end has a "distance",
        // the anchors alone don't tell the order, so nothing is reported.
        bool isTurned = Member(Member(_data, "start"), "anchor") == "End" && last.is_object() && Member(last, "anchor") != "End";
        if (isTurned && Member(last, "distance").is_null()) Tell("It ends before it begins.", "end");
        const Json night = Member(_data, "activationVal");
        if (_type == "StageIndexUnlockedRequirement" && night.is_number() && night > LastNight)
            Tell("No player reaches this stage.", "activationVal");
    }

    // Checks the runs of a season. Saves refer to them by ID.
    void CheckRuns() {
        constexpr std::chrono::hours Shortest{1};
        std::map<std::string, Orvo::DateTime> endOf;
        int place = 0;
        // Runs are compared with those listed before them, so the list is expected in order of
        // time.
        for (const Json& run : Member(_data, "presets")) {
            const std::string field = fmt::format("presets[{}]", place++), id = TextOf(Member(run, "id"));
            const auto start = Orvo::DateTime::Parse(TextOf(Member(run, "start")));
            const auto lasts = Orvo::ParseTimeSpan(TextOf(Member(run, "duration")));
            // Entries of other types, and those without a readable start or duration, are left out
            // of the comparison too.
            if (!TextOf(Member(run, "$type")).ends_with("SeasonPreset") || !start || !lasts) continue;
            if (*lasts > Orvo::TimeSpan::zero() && *lasts < Shortest)
                Tell(fmt::format("The season only lasts {}. Seven days are 7.00:00:00.", TextOf(Member(run, "duration"))), field + ".duration");
            if (endOf.contains(id))
                Tell(fmt::format("Another run has the ID '{}', too, so only one takes place. Set another ID.", id), field + ".id");
            for (const auto& [other, end] : endOf) {
                // A run may begin at the very moment another ends: after seven days from the 1st,
                // the next can start on the 8th at the same time.
                if (*start < end) Tell(fmt::format("The run begins before '{}' has ended.", other), field + ".start");
            }
            endOf.emplace(id, *start + *lasts);
        }
    }

    const Json& _data;
    const std::string _type;
    const std::string& _path;
    TellMistake _tell;
};

}  // namespace

// Nested objects aren't visited, apart from the entries of lists that the tests know, so each part
// needs its own call.
void CheckNumbers(const Json& part, const std::string& path, TellMistake tell) { NumberCheck(part, path, tell).Run(); }

}  // namespace App

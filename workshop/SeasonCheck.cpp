/*
 * Compares all content files with each other, to find modules of seasons that players can't reach
 * and lists that lack a single challenge. Both checks go through the files twice: the first pass
 * gathers texts and assets, and the second compares each file with them. Two passes are needed
 * because a file can be mentioned by one that comes earlier or later. Neither check changes the
 * content; they only report mistakes.
 */
#include <fmt/format.h>

#include <algorithm>
#include <map>
#include <nlohmann/json.hpp>
#include <set>
#include <vector>

#include "workshop/Checks.h"

namespace App {

using Engine::Json;

void FindHiddenModules(const CheckedContent& content, ReportMistakeIn report) {
    // The modules that need a window or a button. All others work without one, or are shown together with their season.
    constexpr std::string_view Shown[] = {"BattlePassSeasonModule", "OffersModule",     "OfferChainModule",
                                          "LuckyDrawModule",        "BoardEventModule", "CheckpointChallengeModule",
                                          "LocalLeaderboardModule"};
    std::set<std::string> named;
    for (const auto& [id, data] : content.files) {
        const std::string type = TextOf(Member(data, "$type"));
        // Parts contain modules of seasons. The files that use them contain the same texts.
        if (type != "SeasonDefinition" && type != "SeasonModuleIDTranslator" && !id.starts_with("parts/")) CollectTexts(data, named);
    }
    for (const auto& [id, data] : content.files) {
        // Counts modules of every type, also those that need no window, so that the reported place
        // is the index in the file's array.
        int number = 0;
        for (const Json& module : Member(data, "modules")) {
            const std::string name = TextOf(Member(module, "id")), place = fmt::format("modules[{}]", number++);
            bool isShown = std::ranges::find(Shown, TextOf(Member(module, "$type"))) != std::end(Shown);
            if (isShown && !name.empty() && !named.contains(name))
                report(id, fmt::format("No window or button shows '{}'. Add its ID to one, or use an ID that is already shown.", name),
                       place + ".id");
        }
    }
}

void FindMissingChallenges(const CheckedContent& content, ReportMistakeIn report) {
    std::map<std::string, std::set<std::string>> challenges;  // the files in data/challenges/ and data/badges/ to which each challenge refers
    std::map<std::string, size_t> uses;
    for (const auto& [id, data] : content.files) {
        const Json modules = Member(data, "modules");
        auto isChallenge = [](const Json& module) { return TextOf(Member(module, "$type")) == "CheckpointChallengeModule"; };
        if (TextOf(Member(data, "$type")) != "SeasonDefinition" || std::ranges::none_of(modules, isChallenge)) continue;
        std::set<std::string>& assets = challenges[id];
        CollectTexts(data, assets);
        std::erase_if(assets, [](const std::string& text) { return !text.starts_with("data/challenges/") && !text.starts_with("data/badges/"); });
        // Counts challenges, not mentions, because a set holds each asset once. An asset with one
        // use identifies its challenge, and one that all challenges use identifies none.
        for (const std::string& asset : assets) ++uses[asset];
    }
    for (const auto& [id, data] : content.files) {
        if (challenges.contains(id)) continue;
        const std::set<std::string> texts = TextsIn(data);
        size_t exact = 0;
        std::vector<std::string> missing;
        for (const auto& [season, assets] : challenges) {
            // Accepts the ID of the challenge, or an asset that at most mostUses challenges use.
            // With 4 challenges, refersTo(1) needs an asset of this one alone, while refersTo(3)
            // only ignores assets that all 4 share.
            auto refersTo = [&](size_t mostUses) {
                return texts.contains(season) ||
                       std::ranges::any_of(assets, [&](const std::string& asset) { return uses[asset] <= mostUses && texts.contains(asset); });
            };
            exact += refersTo(1);
            // A challenge that passes only this loose test is neither exact nor missing, which
            // prevents the report below.
            if (!refersTo(challenges.size() - 1)) missing.push_back(season);
        }
        // With 4 challenges, 3 exact ones and 1 missing one lead to a report, but 2 and 2 don't,
        // because such a file may select on purpose. With fewer than 3 challenges, there is never
        // a report.
        if (exact >= 2 && missing.size() == 1 && exact + 1 == challenges.size())
            report(id, fmt::format("The challenge '{}' is missing, but all others are listed. Add it.", missing.front()), "");
    }
}

}  // namespace App

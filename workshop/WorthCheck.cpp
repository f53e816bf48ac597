/*
 * Compares what offers cost with what they bring, both converted to gems, and reports where the
 * two don't fit. Run first collects the offers that templates sell directly, because CheckOffer
 * needs the whole set; then it checks the files by their "$type", the rewards that aren't sold,
 * and finally circles of exchanges. PriceOf and WorthOf do the conversion and return nullopt for a
 * value that isn't known, which the checks treat as no mistake. Pay for a number of nights depends
 * on the current night, which CheckPrice, CheckGifts and FindCircle select with a local
 * PayScale::AtNight object before they calculate.
 */
#include <fmt/format.h>

#include <nlohmann/json.hpp>
#include <optional>

#include "engine/content/Assets.h"
#include "engine/objects/DataSheet.h"
#include "framework/economy/currencies/CurrencyDefinitions.h"
#include "framework/economy/rewards/PayScale.h"
#include "framework/economy/rewards/RewardWorth.h"
#include "workshop/Checks.h"

namespace App {

using namespace Engine;

namespace {

class WorthCheck {
public:
    WorthCheck(const CheckedContent& content, ReportMistakeIn report) : _content(content), _report(report) {
        // If there are several price lists, the last one counts. Without any, currencies and items
        // have no known worth, so the comparisons of prices stay silent, while FindCircle still
        // works because it only needs the rates.
        for (const auto& [asset, id] : content.names) {
            if (auto* prices = AssetAs<Orvo::Rewards::PriceList>(asset)) _prices = prices;
        }
    }

    void Run() {
        for (const auto& [id, data] : _content.files) {
            if (id.starts_with("templates/")) CollectSold(data);
        }
        for (const auto& [id, data] : _content.files) {
            if (Member(data, "$type") == "OfferDefinitionProvider") CheckOffer(id, data);
            if (Member(data, "$type") == "VipTierPreset") CheckMembership(id, data);
            if (Member(data, "$type") == "PeriodicOfferSelectorDefinitionProvider") CheckFirstVariant(id, Member(data, "variants"));
        }
        CheckGifts();
        // Rates can change with the night, so a circle may exist at only some of them. The first
        // night with a circle ends the search, so that the same circle isn't reported up to four
        // times.
        for (int night : {1, 50, 150, 300}) {
            if (FindCircle(night)) return;
        }
    }

private:
    // Checks the money in quests, letters, passes and other rewards that aren't sold.
    void CheckGifts() {
        constexpr double HighestWorth = 65;
        const Orvo::Rewards::PayScale::AtNight payOfNight(50);
        // Holds the files that contain a sold offer, and all texts in these offers, among them the
        // IDs of bundles they refer to. The set must be complete before the second loop, because a
        // bundle can come before the offer that names it.
        std::set<std::string> partsOfOffers;
        for (const auto& [id, data] : _content.files) {
            ForEachPart(data, "", [&](const Json& part, const std::string&) {
                const bool isPack = part.contains("ID") && part.contains("reward");  // a product of the store has no price here
                // Free offers don't match here, so the money in them is checked like other gifts.
                if (!isPack && !TextOf(Member(Member(part, "pricing"), "type")).ends_with("Currency")) return;
                partsOfOffers.insert(id);
                CollectTexts(part, partsOfOffers);
            });
        }
        for (const auto& [id, data] : _content.files) {
            if (partsOfOffers.contains(id)) continue;
            ForEachPart(data, "", [&](const Json& part, const std::string& path) {
                if (Member(part, "$type") != "CurrencyRewardPreset") return;
                const char* field = part.contains("nights") ? "nights" : "amount";
                const std::optional<double> worth = WorthOf(part);
                const std::string amount = Member(part, field).dump();
                // The confirmation holds for one exact amount. With "amount": 500 and
                // "$confirmed": 500 there is no report, but after a change to 600 the old
                // confirmation no longer fits and the reward is reported again. The texts are
                // compared, so 500 and 500.0 differ. An unknown worth counts as 0 and is never
                // reported.
                if (worth.value_or(0) > HighestWorth && Member(part, "$confirmed").dump() != amount)
                    _report(id,
                            fmt::format("This is worth {:.4g} gems. Most rewards that aren't sold are worth less than {}. Correct it, or add "
                                        "\"$confirmed\": {} beside it.",
                                        *worth, HighestWorth, amount),
                            Below(path, field));
            });
        }
    }

    void CollectSold(const Json& data) {
        if (!data.is_structured()) return;
        // The field can be at any depth, so the search goes on inside of objects that have it.
        if (std::string offer = TextOf(Member(data, "offerDefinition")); !offer.empty()) _sold.insert(offer);
        for (const Json& part : data) CollectSold(part);
    }

    void CheckOffer(const std::string& id, const Json& offer) {
        const Json pricing = Member(offer, "pricing");
        // A free offer has no end only if templates sell it directly and nothing limits it to one
        // purchase. A missing "oneTimePurchase" is null, which differs from true and so counts as
        // unlimited.
        bool isEndless = Member(pricing, "type") == "Free" && Member(offer, "oneTimePurchase") != true && _sold.contains(id);
        if (isEndless)
            _report(id,
                    "Players can take this free offer without end. Add \"oneTimePurchase\": true, or use a PeriodicOfferSelectorDefinitionProvider.",
                    "pricing");
        CheckPrice(id, offer, pricing, "pricing.prices");
        int number = 0;
        // A variant changes the price but not the reward, so each variant's price is compared with
        // the reward of the offer itself.
        for (const Json& sale : Member(offer, "variants"))
            CheckPrice(id, offer, Member(sale, "pricing"), fmt::format("variants[{}].pricing.prices", number++));
    }

    void CheckMembership(const std::string& id, const Json& tier) {
        auto priceOf = [&](const char* offer) { return PriceOf(Member(_content.File(TextOf(Member(tier, offer))), "pricing")); };
        // Both prices must be known. Equal prices are a mistake too: 300 gems for a month and 300
        // for good would make the month pointless.
        if (const auto month = priceOf("offer"), forGood = priceOf("permanentOffer"); month && forGood && *forGood <= *month)
            _report(id, fmt::format("A month costs {:.4g} gems, and the membership for good only {:.4g}. Set more.", *month, *forGood),
                    "permanentOffer");
    }

    // Checks what the first purchase of a day costs. The next ones may cost more than they are worth.
    void CheckFirstVariant(const std::string& id, const Json& variants) {
        // Without variants, this is null and has no type of price, so CheckPrice returns at once.
        const Json first = variants.is_array() && !variants.empty() ? variants.front() : Json();
        CheckPrice(id, first, Member(first, "pricing"), "variants[0].pricing.prices");
    }

    // An exchange of one currency for another.
    struct Exchange {
        std::string file, place;
        const DataSheet *from, *to;
        double rate;  // the amount that the player gets for 1
    };

    // Returns the currency and the amount that data define, either directly or as the pay for a number of nights.
    static Orvo::Currencies::CurrencyAmount MoneyIn(const Json& data, Orvo::Currencies::CurrencyAmount (&payFor)(double nights)) {
        // A number of nights takes precedence over a fixed amount. The caller passes the function
        // that converts nights, because prices and rewards have different ones. If the currency
        // isn't found or the amount isn't a number, the result is undefined and FindExchanges
        // skips the offer.
        const Json nights = Member(data, "nights"), amount = Member(data, "amount");
        if (nights.is_number()) return payFor(nights.get<double>());
        auto* currency = As<Orvo::Currencies::ABaseCurrencyDefinition>(Assets::FindLoaded(TextOf(Member(data, "currency"))));
        return currency && amount.is_number() ? Orvo::Currencies::CurrencyAmount(currency, amount.get<double>()) : Orvo::Currencies::CurrencyAmount();
    }

    std::vector<Exchange> FindExchanges() const {
        using Orvo::Rewards::PayScale;
        std::vector<Exchange> exchanges;
        for (const auto& [id, data] : _content.files) {
            int number = 0;
            for (const Json& offer : Member(data, "virtualCurrencyOffers")) {
                // The price can be an object of its own, or its fields can be directly in the
                // offer.
                const auto price = MoneyIn(Member(offer, "price").is_null() ? offer : Member(offer, "price"), PayScale::PriceFor);
                const auto reward = MoneyIn(Member(offer, "reward"), PayScale::RewardFor);
                // The number grows for skipped offers as well, so that the place in a report is
                // the real index in the file.
                const std::string location = fmt::format("virtualCurrencyOffers[{}]", number++);
                // A price of 0 would make the rate infinite.
                if (price.IsDefined() && reward.IsDefined() && price.ExactValue() > 0)
                    exchanges.push_back({id, location, price.Definition(), reward.Definition(), reward.ExactValue() / price.ExactValue()});
            }
        }
        return exchanges;
    }

    // Finds exchanges that together return more than the player has paid, so that money has no end. Returns true if there are any.
    bool FindCircle(int night) {
        // Must come before FindExchanges, because the rates of pay by nights are calculated there
        // for the current night.
        Orvo::Rewards::PayScale::AtNight payOfNight(night);
        const std::vector<Exchange> exchanges = FindExchanges();
        for (const Exchange& first : exchanges) {
            // Follows 1 unit of first.from through the exchanges. If A buys B at a rate of 20 and
            // B buys A at 0.06, this starts with 20 B. The loop finds 20 * 0.06 = 1.2 A, which is
            // more than the 1 that was paid, and the report says that 100 become 120.
            std::map<const DataSheet*, double> highestAmounts{
                {first.to, first.rate}};  // the highest amount of each currency that the player can have for 1
            // Each round extends the known chains by at least one exchange. A chain that uses no
            // exchange twice has at most exchanges.size() steps, so this many rounds are enough,
            // and the loop ends even if amounts keep growing in a circle.
            for (std::size_t round = 0; round < exchanges.size(); ++round) {
                for (const Exchange& next : exchanges) {
                    if (highestAmounts.contains(next.from))
                        highestAmounts[next.to] = std::max(highestAmounts[next.to], highestAmounts[next.from] * next.rate);
                }
                // The margin of 0.001 keeps rounding errors in an even exchange from counting as
                // profit.
                if (highestAmounts.contains(first.from) && highestAmounts[first.from] > 1.001) break;
            }
            if (!highestAmounts.contains(first.from) || highestAmounts[first.from] <= 1.001) continue;
            _report(first.file,
                    fmt::format("At night {}, players can exchange 100 of '{}' for other things, and these for {:.0f}. Set a higher price.", night,
                                _content.names.at(const_cast<DataSheet*>(first.from)), 100 * highestAmounts[first.from]),
                    first.place);
            return true;
        }
        return false;
    }

    // Checks the price at several stages, because the value of coins changes. Reports each offer only once.
    void CheckPrice(const std::string& id, const Json& offer, const Json& pricing, const std::string& location) {
        constexpr double Generous = 5;
        // Prices in real money and free offers have no price in gems to compare.
        if (!TextOf(Member(pricing, "type")).ends_with("VirtualCurrency")) return;
        for (int night : {1, 50, 150, 300}) {
            Orvo::Rewards::PayScale::AtNight payOfNight(night);
            const std::optional<double> worth = WorthOf(Member(offer, "reward")), price = PriceOf(pricing);
            // Also covers an empty list of prices, whose sum is 0.
            if (!worth || !price || *price <= 0) return;
            const std::string priceAndWorth =
                fmt::format("At night {} it costs {:.4g} gems and is worth {:.4g}, by data/shop/prices.", night, *price, *worth);
            // At a price of 100 gems, a worth from 99.9 to 500 is accepted. A worth of 99 is too
            // expensive unless the offer has "bringsMore", for example because it also gives
            // something that has no price. A worth of 501 is too cheap in either case.
            bool isTooExpensive = *worth < *price * 0.999 && Member(offer, "bringsMore") != true, isTooCheap = *worth > *price * Generous;
            if (isTooExpensive) _report(id, priceAndWorth + " The price is too high. Set rewards in coins by a number of \"nights\".", location);
            if (isTooCheap) _report(id, priceAndWorth + " The price is too low.", location);
            if (isTooExpensive || isTooCheap) return;
        }
    }

    // Returns the price, converted to gems. Returns nullopt if the value of a part isn't known, for example for random rewards.
    std::optional<double> PriceOf(const Json& pricing) const {
        // A price by nights replaces the list of prices, which is then ignored.
        if (const Json nights = Member(pricing, "nights"); nights.is_number())
            return WorthOf(Orvo::Rewards::PayScale::PriceFor(nights.get<double>()));
        double sum = 0;
        for (const Json& part : Member(pricing, "prices")) {
            const std::optional<double> worth = WorthOf(part);
            // One unknown part makes the whole price unknown. A sum without it would be too low
            // and cause false reports.
            if (!worth) return std::nullopt;
            sum += *worth;
        }
        return sum;
    }

    // Tries the forms of a reward in order: pay by nights, a patrol, a reference to a bundle, and
    // last an amount of one thing. The first three lead back to one of the overloads or to
    // WorthOfAll, so bundles can contain bundles.
    std::optional<double> WorthOf(const Json& reward) const {
        if (const Json nights = Member(reward, "nights"); nights.is_number())
            return WorthOf(Orvo::Rewards::PayScale::RewardFor(nights.get<double>()));
        // A patrol brings as much as a night.
        if (const Json patrols = Member(reward, "multiplier"); Member(reward, "$type") == "PatrolRewardPreset" && patrols.is_number())
            return WorthOf(Orvo::Rewards::PayScale::RewardFor(patrols.get<double>()));
        if (std::string generator = TextOf(Member(reward, "generator")); !generator.empty()) return WorthOfAll(_content.File(generator));
        const Json amount = Member(reward, "amount");
        // An amount that is there but isn't a number, such as a range, has no single worth.
        if (!amount.is_null() && !amount.is_number()) return std::nullopt;
        for (const char* kind : {"currency", "chest", "tower", "skin"}) {
            auto* sheet = As<DataSheet>(Assets::FindLoaded(TextOf(Member(reward, kind))));
            // Only the first kind that names a loaded sheet counts. A missing amount means one
            // piece, as for a skin.
            if (sheet && _prices) return _prices->PriceOf(*sheet, amount.is_number() ? amount.get<double>() : 1);
        }
        return std::nullopt;
    }

    std::optional<double> WorthOf(const Orvo::Currencies::CurrencyAmount& money) const {
        return _prices && money.IsDefined() ? _prices->PriceOf(*money.Definition(), money.ExactValue()) : std::nullopt;
    }

    std::optional<double> WorthOfAll(const Json& bundle) const {
        // Other generators may choose at random, so their worth stays unknown.
        if (TextOf(Member(bundle, "$type")) != "BundleDefinition") return std::nullopt;
        double sum = 0;
        for (const Json& record : Member(bundle, "records")) {
            const std::optional<double> worth = WorthOf(Member(record, "preset"));
            if (!worth) return std::nullopt;
            sum += *worth;
        }
        return sum;
    }

    const CheckedContent& _content;
    ReportMistakeIn _report;
    const Orvo::Rewards::PriceList* _prices = nullptr;
    std::set<std::string> _sold;  // the IDs of offers that other files refer to as an "offerDefinition", so that players can buy them directly
};

}  // namespace

void FindUnfairOffers(const CheckedContent& content, ReportMistakeIn report) { WorthCheck(content, report).Run(); }

}  // namespace App

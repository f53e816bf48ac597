/*
 * Compares what shop offers cost with what they bring, and tells of those that are free without
 * end, too dear or far too cheap. The constructor picks the price list from the loaded content.
 * Run then reads the files twice, because CheckOffer needs to know which offers the templates
 * sell. Prices and rewards are both valued by WorthOf, so they can be compared.
 */
#include "app/WorthCheck.h"

#include <fmt/format.h>

#include <nlohmann/json.hpp>
#include <optional>

#include "engine/content/Assets.h"
#include "engine/objects/DataSheet.h"
#include "framework/economy/rewards/RewardWorth.h"

namespace App {

using namespace Engine;

namespace {

class WorthCheck {
public:
    WorthCheck(const CheckedContent& content, TellMistakeIn tell) : _content(content), _tell(tell) {
        for (const auto& [asset, id] : content.names) {
            // If there are several price lists, the last one counts.
            if (auto* prices = AssetAs<Orvo::Rewards::PriceList>(asset)) _prices = prices;
        }
    }

    void Run() {
        for (const auto& [id, data] : _content.files) {
            if (id.starts_with("templates/")) CollectSold(data);
        }
        for (const auto& [id, data] : _content.files) {
            if (TextOf(Member(data, "$type")) == "OfferDefinitionProvider") CheckOffer(id, data);
        }
    }

private:
    void CollectSold(const Json& data) {
        if (!data.is_structured()) return;
        if (std::string offer = TextOf(Member(data, "offerDefinition")); !offer.empty()) _sold.insert(offer);
        // Goes through values of objects and elements of arrays alike, so an offer is found at any
        // depth.
        for (const Json& part : data) CollectSold(part);
    }

    void CheckOffer(const std::string& id, const Json& offer) {
        const Json pricing = Member(offer, "pricing");
        // A missing oneTimePurchase counts like false. Offers that no template names aren't told.
        bool isEndless = Member(pricing, "type") == "Free" && Member(offer, "oneTimePurchase") != true && _sold.contains(id);
        if (isEndless)
            _tell(id, "Everybody takes it again and again. Add \"oneTimePurchase\": true, or let it be a PeriodicOfferSelectorDefinitionProvider.",
                  "pricing");
        CheckPrice(id, offer, pricing, "pricing.prices");
        // Counts from 0, so the second sale is told as variants[1].
        int number = 0;
        for (const Json& sale : Member(offer, "variants"))
            CheckPrice(id, offer, Member(sale, "pricing"), fmt::format("variants[{}].pricing.prices", number++));
    }

    void CheckPrice(const std::string& id, const Json& offer, const Json& pricing, const std::string& place) {
        constexpr double Generous = 5;
        const std::optional<double> worth = WorthOf(Member(offer, "reward"));
        double price = 0;
        for (const Json& part : Member(pricing, "prices")) {
            const std::optional<double> more = WorthOf(part);
            // One part of unknown worth ends the check, because the sum of the others would be too
            // low and the offer would look too generous.
            if (!more) return;
            price += *more;
        }
        if (!worth || price <= 0 || TextOf(Member(pricing, "type")) != "VirtualCurrency") return;
        const std::string both = fmt::format("It costs {:.4g} gems and is worth {:.4g}, by data/shop/prices.", price, *worth);
        // The factor leaves room for rounding. At a price of 100, a worth below 99.9 is too little
        // and one above 500 too much. The mark bringsMore only silences the first message.
        if (*worth < price * 0.999 && Member(offer, "bringsMore") != true) _tell(id, both + " So nobody can buy it.", place);
        if (*worth > price * Generous) _tell(id, both + " So it gives goods away.", place);
    }

    // In gems. None for what has no price, or is left to luck.
    std::optional<double> WorthOf(const Json& things) const {
        const Json amount = Member(things, "amount");
        // An amount that is present but no number, such as a range, has no fixed worth. A missing
        // one counts as 1 below.
        if (!amount.is_null() && !amount.is_number()) return std::nullopt;
        // The first kind that names a loaded DataSheet decides, and later ones aren't added.
        for (const char* kind : {"currency", "chest", "tower", "skin"}) {
            auto* thing = As<DataSheet>(Assets::FindLoaded(TextOf(Member(things, kind))));
            if (thing && _prices) return _prices->PriceOf(*thing, amount.is_number() ? amount.get<double>() : 1);
        }
        return std::nullopt;
    }

    // Only referred to, so the content must outlive this object.
    const CheckedContent& _content;
    TellMistakeIn _tell;
    // While this is null, WorthOf finds no worth and no prices are compared, but endless free
    // offers are still told.
    const Orvo::Rewards::PriceList* _prices = nullptr;
    std::set<std::string> _sold;  // on a card of its own, which counts nothing
};

}  // namespace

void FindUnfairOffers(const CheckedContent& content, TellMistakeIn tell) { WorthCheck(content, tell).Run(); }

}  // namespace App

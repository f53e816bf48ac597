#pragma once

namespace Orvo::UniversalOffers {

// The kind of price of an offer. An offer with an undefined type can't be bought.
enum class PricingType { Undefined = 0, VirtualCurrency = 1, RealCurrency = 2, Advert = 3, Free = 4, Variable = 5, AdvertVirtualCurrency = 6 };

// Defines whether a player can use a token instead of watching ads: after the usual question, never, or without a question.
enum class AdSkipOverride { NoOverride = 0, Video = 1, Skip = 2 };

}  // namespace Orvo::UniversalOffers

#pragma once

// Declares the classes of this folder and of the folders below that headers refer to without including them.

#include "game/meta/Fwd.h"

namespace Entities::Leaderboards {
class LeaderboardDefinition;
}  // namespace Entities::Leaderboards

namespace Orvo::QuestSystem {
class AQuestCategoryDefinition;
class QuestCategoryInstance;
}  // namespace Orvo::QuestSystem

namespace Orvo::Seasonality {
class SeasonController;
class SeasonInstance;
class SeasonalityManager;
}  // namespace Orvo::Seasonality

namespace Orvo::UniversalOffers {
class ABaseOfferDefinitionProvider;
class OfferController;
class OfferDisplay;
class OfferManager;
class PassingOfferDefinitionProvider;
struct PurchaseContext;
}  // namespace Orvo::UniversalOffers

#pragma once

// Declares the classes of this folder and of the folders below that headers refer to without including them.

#include "framework/ui/Fwd.h"

namespace Orvo::Currencies {
class ABaseCurrencyDefinition;
class ALevelPricingDefinition;
class CurrencyAmount;
struct CurrencyChange;
class CurrencyDefinitionInt;
class CurrencyDisplay;
class CurrencyPocket;
class ICurrencyManager;
class PurchaseWithCurrencyButton;
}  // namespace Orvo::Currencies

namespace Orvo::Rewards {
class ABaseRewardInstanceDisplay;
class ARewardGenerator;
class ARewardInstanceDisplayController;
class ARewardPreset;
class ChestDefinition;
class DropChanceListDisplay;
struct EventChestClaimed;
class GeneratorRecord;
class IRewardInstance;
class RarityDefinition;
class ResourceSourceController;
class RewardGeneratorDisplayController;
class RewardInstanceDisplayController;
class RewardSummaryRevealController;
class RewardsInfoBubbleButton;
class TieredBundleDefinition;
class TieredBundleGeneratorContext;
}  // namespace Orvo::Rewards

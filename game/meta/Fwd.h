#pragma once

// Declares the classes of this folder and of the folders below that headers refer to without including them.

#include "game/level/night/Fwd.h"

namespace Entities::Bestiary {
class BestiaryManager;
}  // namespace Entities::Bestiary

namespace Entities::Buildings {
class BuildingDefinition;
class MapBuildingVariable;
class TalentModule;
}  // namespace Entities::Buildings

namespace Entities::Equipment {
class EquipmentItemDisplay;
class EquipmentItemTypeDefinition;
class EquipmentSetDefinition;
class EquipmentSetsManager;
struct EventEquipmentLeveledUp;
struct EventGemEquipped;
struct EventGemsMerged;
struct EventQuickUpgradeUsed;
class GemBonusDefinition;
class GemDisplay;
class GemInstance;
}  // namespace Entities::Equipment

namespace Entities::Level {
class StageInstance;
}  // namespace Entities::Level

namespace Entities::Loadout {
struct EventLoadoutPerkUnlocked;
struct EventLoadoutTowerUpgraded;
class LoadoutManager;
}  // namespace Entities::Loadout

namespace Entities::Profile {
class AProfileCosmeticDefinition;
class AProfileCosmeticModuleDefinition;
class ProfileCosmeticDisplay;
}  // namespace Entities::Profile

namespace Entities::Skins {
class ABaseSkinDefinition;
class AGachaSkinDefinition;
class GachaSkinCurrencyDisplay;
class HeroDefinition;
}  // namespace Entities::Skins

namespace Entities::WorldProgress {
struct EventStarChestClaimed;
class StageDisplay;
class StageGroup;
class WorldManager;
}  // namespace Entities::WorldProgress

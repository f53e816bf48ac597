/*
 * Puts mistakes into a copy of the game's content and checks that the content check reports them
 * in words that help. The first test takes its cases from a table: each row changes one file, all
 * rows are written, and a single check has to name each mistake. The others break a template that
 * many windows share, or put null into nearly every list. In each test the files are written
 * before the Application is created and the check runs. Find and Change edit the parsed JSON for
 * the table, and AddNull edits it for the last test.
 */
#include <gtest/gtest.h>

#include "app/tests/ContentCopy.h"
#include "engine/Application.h"
#include "engine/Log.h"
#include "workshop/ContentCheck.h"

namespace {

using namespace Engine;

// A typical mistake: a designer copies a file and changes some fields. If the file name begins with "=", the original file is changed. An empty
// string removes the field. In a list, "@EnemyDefinition" is the first entry of this type, and "@thanks" the one with this ID.
struct Mistake {
    // The path inside the content, without ".json". The test numbers the copies by the position of
    // their row, so "data/enemies/walker" in the first row becomes "data/enemies/walkerSlip00".
    // With "=" in front, as in "=data/skins/heroes", that sign is cut off and the file is written
    // under its own name. The name must not be empty, because its first character is read without
    // a check.
    std::string file;
    // Pairs of a location and the new value, applied from first to last. The value is JSON text,
    // so a string needs its own quotes inside the raw string: "5" sets a number, R"("wx")" sets a
    // text, and "null" stores a null, which is not the same as removing the field. A row without
    // changes is a mistake too: it stands for a plain copy, which then shares its name or ID with
    // the original.
    std::vector<std::pair<const char*, const char*>> changes;
    // A part of the expected message, compared letter by letter. It has to appear in a single line
    // of the report, so pick words that belong to this mistake and wouldn't turn up in the message
    // for another one. When the wording of a message changes, its rows here have to change as
    // well.
    const char* told;
};

// Each row stands for one mistake and one expected message. A new row may go anywhere, because the
// number in the name of a copy is worked out from its position, but the rows share one content: a
// mistake in one file can also cause messages about others. Locations with numbers, such as
// "/skins/1", depend on the order of entries in the real files, so moving entries there can make a
// row change something else.
const Mistake Typical[] = {
    // Mistakes in an enemy
    {"data/enemies/walker", {{"/healt", "5"}}, "'health'"},
    {"data/enemies/walker", {{"/behaviours/0/$type", R"("SimpleMovmentBehaviourModule")"}}, "SimpleMovementBehaviourModule"},
    {"data/enemies/walker", {{"/health", "0"}}, "Path 'health'"},
    {"data/enemies/walker", {{"/behaviours", "[]"}}, "SimpleMovement"},
    {"data/enemies/walker", {}, "has the ID"},
    {"data/enemies/walker", {{"/prefab", R"("templates/enemies/wlker")"}}, "Did you mean 'templates/enemies/walker'"},
    {"data/enemies/walker", {{"/visuals/presets/0/elements/0/value", R"("Enemies/Wlker")"}}, "Did you mean 'Enemies/Walker'"},
    {"data/enemies/walker", {{"/visuals/presets/1/elements/0/value", R"("sprites/enemies/wlker")"}}, "sprites/enemies/walker"},
    {"data/enemies/walker", {{"/unitLayerMask", ""}}, "unitLayerMask"},
    {"data/enemies/walker", {{"/behaviours/@WeaponBehaviourModule/weaponConfig", ""}}, "has no weapon"},
    {"data/enemies/walker", {{"/behaviours/@SimpleMovementBehaviourModule/minTimeToReachPlayer", "30"}}, "minTimeToReachPlayer"},
    {"data/enemies/ids/walker", {{"/uniqueID", R"("wx")"}}, "No stage has this enemy"},
    {"data/enemies/walker", {{"/enemyClass", ""}}, "data/enemies/classes/common"},
    {"data/enemies/walker", {{"/behaviours/@WeaponBehaviourModule/attributeSet/attributes", "[]"}}, "causes no damage"},
    {"data/enemies/brute", {{"/affinities/0/value", "-1"}}, "would heal the enemy"},
    {"data/enemies/walker", {{"/unitLayerMask", R"("data/level/layers/scenery")"}}, "Nothing can hit the enemy"},
    {"data/enemies/walker", {{"/behaviours/@SimpleMovementBehaviourModule/maxTimeToReachPlayer", "1700"}}, "seconds to the wall"},
    {"data/enemies/walker", {{"/behaviours/@SimpleMovementBehaviourModule/useDynamicSpeed", "false"}}, "Set its speed"},
    {"data/enemies/walker", {}, "'data/enemies/walker' has the same name. Set another one in the newer file"},
    {"=data/skins/heroes", {{"/skins/1", ""}}, "to the list of its kind"},
    {"data/links/store", {{"/$type", R"("ABaseOfferDefinitionProvider")"}}, "It is abstract"},
    // Mistakes in a template
    {"=templates/ui/languageRow", {{"/components/0", R"("ToggleGraphic")"}}, "LanguageButton doesn't work without a Button"},
    // Mistakes in a tower and its cards
    {"data/towers/crossbow", {{"/tierData/2", ""}}, "maxTier"},
    {"data/towers/crossbow", {{"/upgradePricing", ""}}, "upgradePricing"},
    {"data/towers/crossbow", {{"/attributeSet/attributes/1/value", "0.0"}}, "more than 0"},
    {"data/towers/flame", {{"/attributeSet/attributes/3/value", "0.000000001"}}, "0.01 or more"},
    {"data/towers/crossbow", {{"/attributeSet/attributes/1/definition", R"("data/level/attributes/damage")"}}, "twice"},
    {"data/towers/crossbow", {{"/targetLayerMasks", "[]"}}, "has no targets"},
    {"data/towers/crossbow",
     {{"/displayedAttributes",
       R"(["data/level/attributes/damage", "data/level/attributes/cooldown", "data/level/attributes/relativeRange", "data/level/attributes/pierceCount", "data/level/attributes/criticalChance", "data/level/attributes/projectileSpeed", "data/level/attributes/damageFrequency"])"}},
     "room for"},
    {"data/towers/crossbow", {{"/displayedAttributes/0", R"("data/level/attributes/magazineSize")"}}, "has no such attribute"},
    {"=data/towers/all", {{"/unlockingConfig/5", ""}}, "Players never get"},
    {"data/towers/crossbow", {{"/attributeSet/attributes/5/value", "1.5"}}, "Expected a whole number"},
    {"data/towers/cannon", {}, "slowFuse' only affects other towers"},
    {"data/towers/cannon", {}, "rollingThunder' is already offered when"},
    {"data/towers/cannon", {{"/damageType", ""}}, "has no damage type"},
    {"data/towers/cannon", {{"/displayedAttributes/1", R"("data/level/attributes/damage")"}}, "'data/level/attributes/damage' is listed twice"},
    {"data/towers/cannon", {{"/tierData/1/attributeMultipliers/0/attribute", R"("data/level/attributes/magazineSize")"}}, "The tower has no"},
    {"data/towers/cannon", {{"/tierData/1/attributeMultipliers/0/multiplier", "0"}}, "reduces the stat to 0"},
    {"data/towers/cannon", {{"/config/targetResolver", ""}}, "never shoots"},
    {"data/towers/cannon", {{"/upgradeTrack", ""}}, "levels have no effect"},
    {"data/towers/lance",
     {{"/loadoutLevelOverrides/0/behaviourOverrides",
       R"([{"$type": "DamageMultiplierBehaviourTemplate", "multiplier": 1.25}, {"$type": "SplashDamageOnKillBehaviourTemplate"}])"}},
     "Only the first special rule"},
    {"data/mutators/narrowWays", {{"/skillGenerationModifiers/0/restrict", "true"}}, "applies to all choices"},
    {"data/skills/heavyShots", {{"/modifiers/0/localizers/0/paramName", R"("DMG")"}}, "No text in this file contains '{DMG}'"},
    {"=data/skills/offers", {{"/records/1/skills/2", ""}}, "No draft offers this card"},
    {"data/skills/maelstrom", {{"/behaviourTemplate/areaEffect/prefab", ""}}, "The area has no prefab"},
    // Mistakes in a night
    {"data/world/stages/04", {{"/flow/waves/0/duration", "0"}}, "The wave has no duration"},
    {"data/world/stages/04", {{"/unitPresets", "[]"}}, "unitPresets"},
    {"data/world/stages/04", {{"/flow/waves/0/enemies/0/count", "0"}}, "Set 1 or more"},
    {"data/world/stages/04", {{"/flow/waves/0/enemies/0/range", "[6, 2]"}}, "Path 'flow.waves[0].enemies[0].range'"},
    {"data/world/stages/04", {{"/flow/waves/0/enemies/0/range", "[600, 602]"}}, "after the wave"},
    {"data/world/stages/04", {{"/biome", ""}}, "biome"},
    {"data/world/stages/04", {{"/towerCountLimit", "0"}}, "towerCountLimit"},
    {"data/world/stages/04",
     {{"/flow/waves/0/enemies/0/spawnZones", R"({"vertical": 2})"}, {"/flow/waves/0/enemies/0/overrideSpawnPointType", ""}},
     "overrideSpawnPointType"},
    {"data/world/stages/04", {{"/uniqueID", R"("x04")"}}, "Players never reach this stage"},
    {"data/world/stages/04", {{"/starChestRequirements", ""}}, "has no stars"},
    {"data/world/stages/04", {{"/flow/waves", "[]"}}, "Path 'flow.waves'"},
    {"data/world/stages/04", {{"/unitPresets/0/enemyID", R"("data/enemies/ids/nest")"}}, "No wave contains"},
    {"data/world/stages/11", {{"/flow/healthWeights", R"([{"weight": 1.2, "fromMission": 25}, {"weight": 1}])"}}, "Sort them by fromMission"},
    {"data/world/stages/13", {{"/unitPresets/10/unitMapping/enemyRangeEntries/0/fromMission", "50"}}, "more than the 50 before it"},
    {"data/world/stages/08", {{"/bonusCells", ""}}, "No cells are under rubble"},
    {"data/world/frontier", {{"/stages/1", R"("data/world/stages/01")"}}, "'data/world/stages/01' is listed twice"},
    {"data/world/stages/04", {{"/flow/healthWeights", R"([{"weight": 110}])"}}, "from 0.01 to 10"},
    {"data/world/stages/09", {{"/mutators", R"(["data/mutators/mist", "data/mutators/mist"])"}}, "'data/mutators/mist' is listed twice"},
    {"data/world/stars/meadow", {{"/entries/1/health", "0.95"}}, "more than the 0.95 before it"},
    {"data/world/stars/meadow", {{"/entries/3", R"({"health": 0.95, "chest": "data/world/chests/royal"})"}}, "only see three stars"},
    {"data/world/difficulty", {{"/modifiers/0/levelData/1/increment", "-40"}}, "the stat is 0"},
    {"data/level/experienceEndless", {{"/maximalLevel", "9"}}, "Level 8 costs nothing"},
    {"data/level/revive", {{"/ReviveHealthFraction", "0"}}, "Path 'ReviveHealthFraction'"},
    {"data/level/gameSpeed", {{"/defaultGameSpeedDefinition/defaultSpeed", "0"}}, "defaultSpeed'"},
    // Numbers that are unlike all others
    {"data/towers/crossbow", {{"/attributeSet/attributes/1/value", "600.0"}}, "600.0 is unusual"},
    {"data/enemies/swarmling", {{"/affinities/0/value", "130"}}, "130 is unusual"},
    {"data/buildings/wall", {{"/modules/1/upgradeConfig/requiredStage/levelData/0/increment", "1000"}}, "All others are 1."},
    {"data/notifications/presets/gift", {{"/delay", R"("900.00:00:00")"}}, "900.00:00:00"},
    {"templates/enemies/walker", {{"/children/0/children/0/scale", "14"}}, "14 is unusual"},
    {"data/buildings/wall", {{"/modules/1/upgradeConfig/upgradeTime/levelData/2/increment", R"("00:00:30")"}}, "This falls from \"00:10:00\""},
    {"data/abilities/whirlwind", {{"/cooldown", "240"}}, "240 is unusual"},
    {"data/formatters/more", {{"/maxDecimalDigits", "-1"}}, "-1 is unusual"},
    {"=data/skins/relics/hourglass", {{"/equippedModifiers/0/levelData/0/increment", "2"}}, "2 is unusual"},
    {"templates/ads/spared", {{"/children/0/components/0/size/1", "2600"}}, "2600 is unusual"},
    {"templates/shop/card", {{"/children/0/components/0/size/1", "3000"}}, "of the object around it"},
    {"data/quests/daily/floors", {{"/reward/nights", "15"}}, "Most rewards that aren't sold"},
    {"data/music/fade", {{"/parameters/duration", "2000"}}, "2000 seconds are unusual"},
    {"data/towers/cannon", {{"/attributeSet/attributes/5/value", "100"}}, "This is a factor"},
    {"=data/news/config", {{"/news/@midwinter2026/time/limitedDuration/end", R"("2028-01-07T00:00:00")"}}, "more than a year"},
    {"data/notifications/all", {{"/nightBegins", R"("09:30:00")"}}, "no reminders for most of the day"},
    {"=texts/de", {{"/Skills/HeavyHandText", R"("Jeder Treffer betäubt für 3 Sekunden")"}}, "the same parameters, tags and numbers"},
    {"data/level/effects/weakKnees", {{"/damageMultiplier", "50"}}, "50 is unusual for a factor"},
    {"data/shop/energy/much", {{"/variants/1/pricing/prices/0/amount", "2"}}, "The others in this list are from 15 to 19"},
    {"data/skins/walls/rampart", {{"/equippedModifiers/0/levelData/0/level", "6"}}, "The bonus is 0 below level 6"},
    {"data/taskQueues/categories/base", {}, "has the ID 'base', too"},
    {"data/enemies/elderOgre", {{"/health", "800"}}, "No field beside it has the value 800000"},
    // Files that don't fit together
    {"data/enemies/ids/walker", {{"/uniqueID", R"("wy")"}}, "leads to 'data/enemies/walker', too"},
    {"data/tutorials/towers", {{"/steps/0/blockRaycasts", ""}}, "blocks the touch"},
    {"data/quests/weekly/towers", {{"/goal", ""}}, "only asks for 1"},
    {"data/towers/cannon", {{"/defaultUpgradeSkills/0", R"("data/skills/throughAndThrough")"}}, "end at their first hit"},
    {"=data/world/stages/01", {{"/flow/healthWeights/0/weight", "0.35"}}, "of their health"},
    {"data/features/saltLake", {{"/unlockCondition/activationVal", "11"}}, "Night 11 is the first one in 'data/world/biomes/saltLake'. Set 10."},
    {"data/features/saltLake", {{"/unlockCondition", R"({"$type": "CompoundRequirement", "matchType": "Any"})"}}, "Any needs at least one"},
    {"data/shop/errands/stamps", {{"/pricing/variablePrice", "0"}}, "again and again"},
    {"data/shop/errands/stamps", {{"/pricing/variable", ""}}, "players can't pay"},
    {"data/cloud/config", {{"/variablesToSyncWithServer/0", R"("data/variables/knowsFaster")"}}, "stays on the device"},
    {"=data/showroom/store/save", {{"/uniqueFilePath", R"("casy")"}}, "would replace that of the timers"},
    // Mistakes in a building
    {"data/buildings/mine", {{"/modules/0", ""}}, "can't construct"},
    {"data/buildings/mine", {{"/modules/1", ""}}, "needs the building's UpgradingModule"},
    {"data/buildings/mine", {{"/modules/3/upgrades", "[]"}}, "makes nothing"},
    {"data/buildings/mine", {{"/modules/5", R"({"$type": "SkipGenerationWithAdModule"})"}}, "two modules of this type"},
    {"data/buildings/school", {{"/modules/3/talents/4/unlockAtLevel", "40"}}, "only 25 levels"},
    {"data/buildings/school", {{"/modules/3/upgradeCost/9", R"({"currency": "data/currencies/coins", "amount": 9000})"}}, "the talent has only 10"},
    {"data/buildings/granary", {{"/modules/3/rewards/1/id", R"("coins")"}}, "the same ID"},
    {"data/buildings/granary", {{"/modules/3/generationInterval", R"("00:00:00")"}}, "earns nothing"},
    // Mistakes in a sale
    {"data/shop/coins/bag", {{"/reward/nights", "1"}}, "The price is too high"},
    {"data/shop/coins/bag", {{"/reward/nights", "90"}}, "The price is too low"},
    {"data/shop/coins/bag",
     {{"/reward", R"({"$type": "CurrencyRewardPreset", "currency": "data/currencies/coins", "amount": 900})"}},
     "At night 50 it costs"},
    {"=data/shop/coins/purse", {{"/pricing", R"({"type": "Free"})"}}, "without end"},
    {"data/shop/coins/bag", {{"/pricing/prices/0/amount", "-5"}}, "-5"},
    {"data/shop/coins/bag", {{"/pricing/prices/0/amount", "0"}}, "Free"},
    {"data/shop/coins/bag", {{"/pricing/prices/0/currency", R"("data/currencies/gms")"}}, "data/currencies/gems"},
    {"data/shop/coins/bag", {{"/reward", ""}}, "reward"},
    {"data/shop/coins/bag", {{"/reward/nights", ""}}, "The reward is empty"},
    {"data/shop/coins/bag", {{"/pricing/type", ""}}, "The kind of price is missing"},
    {"data/shop/coins/bag", {{"/pricing/prices", "[]"}}, "Path 'pricing.prices'"},
    {"data/shop/coins/bag", {{"/pricing", R"({"type": "RealCurrency"})"}}, "Path 'pricing.product'"},
    {"data/shop/coins/bag", {{"/variants", R"([{"$type": "OneTimeSaleVariant"}, {"$type": "OneTimeSaleVariant"}])"}}, "Another sale has the same ID"},
    {"data/shop/deals/rune", {{"/variants/0/cooldown", R"("1.00:00:00")"}}, "The sale never ends"},
    {"data/shop/coins/bag",
     {{"/variants",
       R"([{"$type": "OneTimeSaleVariant", "id": "x", "start": "2027-01-05T00:00:00Z", "end": "2027-01-02T00:00:00Z", "pricing": {"type": "VirtualCurrency", "prices": [{"currency": "data/currencies/gems", "amount": 20}]}}])"}},
     "ends before it begins"},
    {"data/shop/coins/bag",
     {{"/variants",
       R"([{"$type": "OneTimeSaleVariant", "id": "x", "start": "2027-01-05T00:00:00Z", "end": "2027-01-12T00:00:00Z", "pricing": {"type": "VirtualCurrency", "prices": [{"currency": "data/currencies/gems", "amount": 60}]}}])"}},
     "the usual price, 40"},
    {"data/shop/coins/bag", {{"/uniqueID", R"("bagx")"}}, "is missing in this list"},
    {"data/shop/energy/some", {{"/variants/0/usageCountLimit", "0"}}, "usageCountLimit"},
    // Mistakes in a season
    {"data/seasons/months", {{"/records/0/presets/0/duration", R"("00:00:00")"}}, "It ends immediately"},
    {"data/seasons/fireflyNights",
     {{"/uniqueID", R"("other")"},
      {"/presets", R"([{"$type": "PeriodicSeasonPreset", "id": "other", "start": "2025-01-06T00:00:00Z", "duration": "5.00:00:00"}])"}},
     "is on at the same time"},
    {"=data/seasons/pass/template", {{"/requiredTierPoints", "[1, 2, 3]"}}, "30 rewards need 29 thresholds"},
    {"data/seasons/fireflyNights", {{"/modules/6/id", ""}}, "has no ID"},
    {"data/seasons/newYear", {{"/uniqueID", R"("z")"}}, "never takes place"},
    {"=data/seasons/rust", {{"/modules/4/initialSkillChoices/entries/1/requireAd", "true"}}, "Only the chests of enemies"},
    {"data/seasons/newYear", {{"/modules/0", ""}}, "The season has no name"},
    {"data/seasons/months", {{"/records/0/presets/0/start", ""}}, "Path 'records[0].presets[0].start'"},
    {"data/seasons/fireflyNights", {{"/modules/2/picture", R"("sprites/seasons/firefli")"}}, "sprites/seasons/firefly"},
    {"data/seasons/fireflyNights", {{"/modules/6/highlightTiers", "[99]"}}, "There is no tier 99"},
    {"data/seasons/fireflyNights", {{"/modules/6/highlightTiers", "[0, 10]"}}, "highlightTiers"},
    {"data/seasons/fireflyNights", {{"/modules/6/tracks/0/tiers/3", "null"}}, "This entry is null"},
    {"data/seasons/fireflyNights", {{"/modules/13/offers/0/purchaseCount", "0"}}, "purchaseCount"},
    {"data/seasons/fireflyNights", {{"/modules/2/end", ""}}, "ends as soon as it begins"},
    {"data/seasons/fireflyNights",
     {{"/modules/6/id", R"("data/seasons/modules/rushLetter")"}},
     "No window or button shows 'data/seasons/modules/rushLetter'"},
    {"data/seasons/feasts", {{"/records/0/presets/1/id", R"("newYear2027")"}}, "Another run has the ID 'newYear2027'"},
    {"data/seasons/feasts", {{"/records/0/presets/1/start", R"("2027-01-02T00:00:00Z")"}}, "before 'newYear2027' has ended"},
    {"=data/quests/daily/floors", {{"/availability/conditions/2", ""}}, "is missing, but all others are listed"},
    {"data/notifications/presets/gift", {{"/customData/section", R"("gfts")"}}, "Did you mean 'gifts'"},
    {"data/notifications/presets/gift", {}, "has the number"},
    // Mistakes in a lesson
    {"data/tutorials/towers", {}, "No TutorialTask starts this tutorial"},
    {"data/tutorials/towers", {{"/steps/0/bubbleText", R"("Tutorials/Towrs")"}}, "Tutorials/Towers"},
    {"data/tutorials/towers", {{"/steps/0/handTarget", R"("data/tutorials/objects/towrs")"}}, "objects/towers"},
    {"data/tutorials/towers", {{"/steps/0/waitUntil", ""}}, "waitUntil"},
    {"data/tutorials/towers", {{"/steps", "[]"}}, "steps"},
    {"=data/tutorials/hard", {{"/startConditions", "[]"}}, "can start on any screen"},
    {"=data/tutorials/base", {{"/startConditions", "[]"}}, "repeated without end"},
    {"=data/tutorials/track", {{"/startConditions/3/flag", R"("data/tutorials/flags/nobody")"}}, "No tutorial sets"},
    {"data/tutorials/objects/towers", {{"/stageObjectName", R"("Botom/Navigation")"}}, "No object is called 'Botom'"},
    // Mistakes in a window
    {"data/windows/claim", {{"/ID", R"("clam")"}}, "Nothing opens"},
    {"data/windows/claim", {{"/templateObjectReference", R"("templates/windows/clim")"}}, "templates/windows/claim"},
    {"data/seasons/newYear",
     {{"/modules/1/newsComponents/0", R"({"$type": "ControlExpressionNewsComponent", "controlExpression": "OpenWindow*seasn"})"}},
     "Did you mean 'season'"},
    {"data/windows/claim", {}, "'claim', too"},
    {"data/windows/claim", {{"/templateObjectReference", R"("templates/figures/mite")"}}, "isn't the template of a window"},
    {"templates/windows/claim", {{"/components", R"(["WindowController"])"}, {"/children", "[]"}}, "Players can't close"},
    {"templates/windows/claim", {{"/children/1/children/0/name", R"("Chest")"}}, "Another child is called 'Chest'"},
    {"templates/windows/claim", {{"/children/0/components", R"(["OpenWindowButton"])"}}, "The button opens nothing"},
    {"templates/windows/claim",
     {{"/children/0/components", R"([{"$type": "LocalizeStringEvent", "string": "Claim/Title"}])"}},
     "can't show the text"},
    {"templates/ui/answer", {{"/components/1/visual/switchers/1/elements/0/target", R"("#Answer")"}}, "can't show 'picture'"},
    {"templates/windows/claim", {{"/components/2/currentState", R"("Sumary")"}}, "There is no state 'Sumary'"},
    {"templates/menu/more", {{"/components/3/on/segments/0/preset/objects/0/target", R"("#More/Menu")"}}, "no CanvasGroup, which CanvasGroupBlock"},
    {"templates/menu/more", {{"/components/3/on/segments/0/operation", R"("Join")"}}, "can't be joined"},
    {"templates/menu/more", {{"/components/3/on/segments/2/target", R"("#More/Menu:RectTransform")"}}, "no CanvasGroup, which the action needs"},
    // Mistakes in a piece of equipment
    {"data/equipment/items/boots", {{"/blueprintUpgradeCurrency", ""}}, "blueprintUpgradeCurrency"},
    {"data/equipment/items/boots", {{"/uniqueID", R"("bx")"}}, "is missing in this list"},
    {"data/equipment/items/boots", {{"/modifiers", "[]"}}, "modifiers"},
    {"data/equipment/items/boots", {{"/attributeSet", ""}}, "parts/heroPower"},
    {"data/equipment/items/boots", {{"/visual", ""}}, "no picture"},
    {"data/equipment/items/boots", {}, "uses the same blueprints"},
    {"data/equipment/items/coat", {{"/modifiers/0/constraint", ""}}, "Enemies get this bonus, too"},
    {"data/equipment/items/coat", {{"/modifiers/0/levelData/0/increment", "0.04"}}, "Write 4 for 4%"},
    {"=texts/uk", {{"/Towers/Cannon", R"("")"}}, "The text is empty"},
    {"=texts/uk", {{"/Towers/Cannon", R"("")"}, {"/Skills/StrongerBowText", R"("+100% шкоди")"}}, R"("<b>+100%</b> damage")"},
    {"data/equipment/items/boots", {{"/modifiers/0/levelData", "[]"}}, "The bonus is always 0"},
    {"data/equipment/items/boots", {{"/modifiers/0/levelData/1/level", "1"}}, "is listed twice"},
    {"data/equipment/items/boots", {{"/modifiers/0/$type", R"("FloatLevelableModifierTemplate<DodgeChancModifier>")"}}, "DodgeChanceModifier"},
    // Mistakes that a class finds with its own checks
    {"data/board/rules", {{"/multipliers", "[]"}}, "no Multipliers configured"},
    {"data/board/rules", {{"/lapRewardTiers/0/minLaps", "30"}}, "more than the 30 before it"},
    {"data/quests/daily/ladder", {{"/countsQuestsOf", "[]"}}, "The ladder counts no quests"},
    {"data/quests/weekly", {{"/generate/amount", "40"}}, "There are only"},
    {"data/quests/weekly/weekend", {{"/goal", "3"}}, "The goal is always 2"},
    {"=data/seasons/wings", {{"/modules/8", ""}}, "The challenge has no special rules"},
    {"=data/seasons/rust", {{"/modules/8/mutatorPool", R"(["data/mutators/rust", "data/mutators/rust"])"}}, "Duplicate mutator ID in pool: "},
    {"templates/board/route", {{"/components/1/route/4", ""}}, "its entry isn't in the route"},
    {"data/quests/daily", {{"/generate/default/amount", "40"}}, "Path 'generate.default.amount'"},
    {"data/abilities/dragonsBreath", {{"/cooldown", "0"}}, "without a pause"},
    {"data/leaderboards/seasonRewards", {{"/ranks/1/from", "3"}}, "The range before it ends at 1"},
    {"data/leaderboards/season", {{"/provider", ""}}, "Path 'provider'"},
    {"templates/windows/account", {{"/children/0/children/2/components/2/linkButtons/parent", ""}}, "Parent container is not set"},
    {"templates/services/analytics", {{"/components/4", ""}}, "Sessions aren't counted"},
    {"templates/services/ads", {{"/components/3/rewardedAdsWatched", ""}}, "RewardedAdsWatched variable is not assigned."},
    {"templates/windows/faster", {{"/children/0/children/5/components/1/infoBubblePrefab", ""}}, "Set an infoBubblePrefab"},
    {"data/mutators/mist", {{"/modifiers/0/value", "-100"}}, "Path 'modifiers[0].value'"},
    {"data/quests/deeds/perfect", {{"/counts/stages", "[0]"}}, "Stage numbers must be greater than 0."},
    {"data/notifications/all", {{"/presets/0/notification", ""}}, "Notification preset in SetupDefinition is null"},
    {"data/notifications/all", {{"/presets/0/chanceToSkip", "50"}}, "should be from 0 to 1"},
    {"data/notifications/settings", {{"/channels/0/name", ""}}, "in the settings of their phone"},
    {"templates/services/notifications", {{"/components/3/implementation", ""}}, "Players get no reminders"},
    {"templates/services/friends", {{"/components/0/userSentToRateOnStore", ""}}, "UserRatedAppOnStore variable is missing"},
    {"data/seasons/fireflyNights", {{"/modules/9/leaderboard", ""}}, "has no leaderboard"},
    {"data/seasons/fireflyNights", {{"/modules/14/window", ""}}, "chain window is not assigned"},
    {"data/seasons/fireflyNights", {{"/modules/19/single", ""}}, "A draw has no price"},
    {"=data/seasons/ogre", {{"/modules/5/maxPurchaseCount", "1"}}, "can never be paid"},
    {"data/level/revive", {{"/ReviveAdPlacement", R"("reviv")"}}, "There is no ad placement 'reviv'. Did you mean 'revive'?"},
    {"data/trackOffers/starter", {{"/purchaseOffer", ""}}, "Path 'purchaseOffer'"},
    {"data/trackOffers/starter", {{"/view", ""}}, "The window would be empty"},
    {"data/ads/placements/doubleReward", {{"/useLimitConfig/periodDuration", R"("00:00:00")"}}, "invalid PeriodDuration"},
    {"templates/leaderboards/board",
     {{"/children/3/components/1/context", R"({"$type": "BaseErrorWindowContext"})"}},
     "Context of type BaseErrorWindowContext cannot be used for this window. Required ChangeNameWindowContext!"},
    {"data/links/store",
     {{"/platformOverrides", R"([{"platforms": ["AndroidPlayer"]}, {"platforms": ["AndroidPlayer", "LinuxPlayer"]}])"}},
     "multiple links for the same platform: [AndroidPlayer]"},
    {"=GlobalData", {{"/registeredDataSheets/22", ""}}, "Saves lose all references"},
    {"data/variables/appOpenCount", {{"/dataContainerDefinition", ""}}, "The value isn't saved. Set its file"},
    {"data/variables/autoPlay", {{"/uniqueSaveID", ""}}, "share one value"},
    // Names and states of other things
    {"data/screens/intro", {{"/scenePath", R"("Intr")"}}, "There is no scene 'Intr'. Did you mean 'Intro'?"},
    {"data/currencies/coins", {{"/increaseSound", R"("SFX_Coins")"}}, "There is no sound 'SFX_Coins'. Did you mean 'SFX_Coin'?"},
    {"data/links/store", {{"/platformOverrides", R"([{"platforms": ["Android"]}])"}}, "Did you mean 'AndroidPlayer'?"},
    {"templates/windows/building",
     {{"/children/0/children/3/components/1/states/1/state", R"("ReadyForConstrution")"}},
     "The state 'ReadyForConstrution' is never shown. Did you mean 'ReadyForConstruction'?"},
    {"data/shop/quiet", {{"/pricing/product", R"("quiet_night")"}}, "There is no product 'quiet_night'. Did you mean 'quiet_nights'?"},
    {"data/level/ice", {{"/shader", R"("Bod")"}}, "There is no shader 'Bod'. Did you mean 'Body'?"},
    {"=data/sounds/humGroup", {{"/volume", R"("_HumVolum")"}}, "The mixer has no parameter '_HumVolum'"},
    {"=data/tutorials/objects/setIn", {{"/childName", R"("SetInn")"}}, "No object is called 'SetInn'. Did you mean 'SetIn'?"},
    {"=data/news/config", {{"/news/@midwinter2026/components/0/controlExpression", R"("OpenWindow")"}}, "leads nowhere"},
    {"=data/news/config",
     {{"/news/@midwinter2026/components/0/controlExpression", R"("OpenWindow")"},
      {"/news/@thanks/components/0/controlExpression", R"("OpenScreen*hom")"}},
     "There is no screen 'hom'"},
    {"=templates/enemies/eliteBrute", {{"/children/5/components/0/segments/1/action/clipKey", R"("Drawn")"}}, "has no clip 'Drawn'"},
    {"=templates/enemies/dragonfly", {{"/components/2/animationPresets/0/stateName", R"("WindsUp")"}}, "The animator has no state 'WindsUp'"},
    {"templates/windows/building", {{"/children/0/children/3/components/1/states/1", ""}}, "The state 'ReadyForConstruction' is missing"},
    {"data/notifications/presets/building", {{"/timerIDs/0", R"("forge_constuction")"}}, "Did you mean 'forge_construction'?"},
    {"data/cloud/config", {{"/progress/0/only/0", R"("coinz")"}}, "There is no saved name 'coinz'. Did you mean 'coins'?"},
    {"data/level/clouds/gale", {{"/layers/0/textureProperty", R"("_MainTexST")"}}, "Did you mean '_MainTex_ST'?"},
    {"=data/rewards/sources", {{"/sources/blueprints/0/expression", R"("OpenWindow*stagez")"}}, "There is no window 'stagez'"},
    {"=data/remote/values",
     {{"/definitions/maxEnergie", "5"}, {"/definitions/homeLight", R"("dusc")"}},
     "Nothing uses the remote value 'maxEnergie'"},
    {"=data/remote/values", {{"/definitions/maxEnergie", "5"}, {"/definitions/homeLight", R"("dusc")"}}, "is 'dusc', but there is no such state"},
    {"=data/remote/overrides", {{"/dataEntries", R"({"quests": {"daily": {"duratoin": "0.12:00:00"}}})"}}, "Did you mean 'duration'?"},
    {"=data/cloud/codes", {{"/promoCodes/0/actions/0/rewardPresets/1/Preset/Crc", R"("gemz")"}}, "'gemz' doesn't exist. Did you mean 'gems'?"},
    {"=data/cloud/codes",
     {{"/promoCodes/0/actions/0/rewardPresets/1/Preset/Crc", R"("gemz")"}, {"/promoCodes/0/claimLimt", "5"}},
     "Did you mean 'claimLimit'?"},
    {"=data/cloud/codes",
     {{"/promoCodes/0/actions/0/rewardPresets/1/Preset/Crc", R"("gemz")"},
      {"/promoCodes/0/claimLimt", "5"},
      {"/promoCodes/0/actions/0/rewardPresets/0/Present", "{}"}},
     "Did you mean 'Preset'?"},
    {"data/links/store",
     {{"/platformOverrides", R"([{"platforms": ["AndroidPlayer"], "link": "https://hexwatch.example"}])"}},
     "Add \"tryLink\": true"},
    {"data/fonts/cyrillic", {{"/bold", R"("NotoSans-Bld.ttf")"}}, "There is no font 'NotoSans-Bld.ttf'"},
    {"data/quests/all", {{"/migrationPresets/0/originalID", R"("daily.coins")"}}, "'daily.coins' still exists"},
    // Files that refer to each other: the rime giant spawns moths
    {"=data/enemies/moth",
     {{"/behaviours/-", R"({"$type": "SpawnUnitBehaviourModule", "unitDefinition": "data/enemies/rimeGiant"})"}},
     "spawns others of its kind"},
    // Files that wait for each other
    {"=data/badges/deeds", {{"/children", R"(["data/badges/quests"])"}}, "data/badges/deeds > data/badges/quests > data/badges/deeds"},
    {"=data/buildings/wall",
     {{"/modules/0/unlockRequirement", R"({"$type": "FeatureMetRequirement", "feature": "data/features/wall"})"}},
     "data/buildings/wall > data/features/wall > data/buildings/wall"},
    // Objects of different kinds
    {"data/towers/venom", {{"/tierData/0/prefab", R"("templates/towers/lance1")"}}, "The tower never acts"},
    {"data/towers/cannon",
     {{"/attributeSet/attributes/0/$type", R"("IntConstantAttributeField")"}, {"/attributeSet/attributes/0/value", "9"}},
     "Choose a type that begins with Float"},
    // Numbers that are too high or too low
    {"data/luckyDraw/step4", {{"/records/0/preset/minRarity", R"("data/rarities/legendary")"}}, "minRarity is above maxRarity"},
    {"data/seasons/wings", {{"/modules/5/perAttemptCost", "-2"}}, "-2 should be"},
    {"data/equipment/power", {{"/records", R"([{"level": 1, "scale": 2}, {"level": 1, "scale": 3}])"}}, "Level 1 is listed twice"},
    {"=data/level/spawnGrid", {{"/vertical/1/from", "30"}}, "The grid has 8 rows"},
    {"data/buildings/school", {{"/modules/3/upgradeCost/2/amount", "32"}}, "The price falls from 160 to 32"},
    {"data/patrol/vipOffer", {{"/variants/0/pricing/prices/0/amount", "2"}}, "The price is too low"},
    {"templates/services/dailyPass", {{"/components/0/days/6", ""}}, "A week has seven days"},
    {"data/rewards/welcome", {{"/records", "[]"}}, "The reward is empty"},
    {"data/vip/sworn", {{"/permanentOffer", R"("data/vip/friendOffer")"}}, "the membership for good only 200"},
    {"data/features/opening/circle",
     {{"/requirement", R"({"$type": "ProfileLevelRequirement", "activationVal": 99999})"}},
     "No player gets this far"},
    {"data/skills/shatter", {{"/behaviourTemplate/pctDamageBonus", "150"}}, "150 should be from 0 to 10"},
    // A copy that nothing uses
    {"data/world/biomes/meadow", {}, "refer to all definitions of this kind but this one"},
    // Placeholders that players would read
    {"templates/rewards/anyAmount", {{"/components/0/valueDisplay/exactAmountFormat", R"("{5}")"}}, "Players would read '{5}'"},
};

// Replaces the types and IDs of entries in the place by their positions.
Json::json_pointer Find(const Json& data, const std::string& location) {
    // Starts as the empty pointer, which stands for the whole document, and grows by one step for
    // each name in the location.
    Json::json_pointer at;
    // The leading "/" is skipped, because splitting would otherwise give an empty first name, and
    // the loop reads the first character of each name. For the same reason a location must not
    // contain "//".
    std::istringstream names(location.substr(1));
    // Splits at each "/" and takes the names as they are. The escapes of JSON pointers, "~0" and
    // "~1", aren't translated here, so a field with "/" in its name can't be reached.
    for (std::string name; std::getline(names, name, '/');) {
        // The part reached so far, before the current name is added. So the path has to exist up
        // to the last name, but the last name itself may be new. That lets "/healt" add a
        // misspelled field next to the real one.
        const Json& list = data[at];
        // An entry is known by its "$type", and by its "id" only if it has no type. So
        // "@WeaponBehaviourModule" finds a module and "@thanks" a letter without a type. An entry
        // that has both can't be found by its ID. The entries up to the match must be objects,
        // because value() throws for anything else.
        auto isIt = [&](const Json& entry) { return name == "@" + entry.value("$type", entry.value("id", "")); };
        // The distance from the beginning is the position, and the first match wins. If
        // "@WeaponBehaviourModule" is the third entry of "behaviours", the step becomes 2. When
        // nothing matches, the position is the size of the list and not an entry, so a row must
        // name one that exists.
        if (name.front() == '@') at /= static_cast<std::size_t>(std::ranges::find_if(list, isIt) - list.begin());
        else at /= name;
    }
    return at;
}

// Carries out one change of a row on the parsed file: it sets the value at the location, or
// removes what is there. Nothing is written to disk here; the test does that once all changes of
// the row are made.
void Change(Json& data, const std::string& location, const std::string& value) {
    // Worked out from the data as it is now, so "@" names and positions refer to the result of the
    // changes before this one in the same row.
    const Json::json_pointer at = Find(data, location);
    if (!value.empty()) {
        // Replaces the value, or creates the last field of the path if it is new. The text is
        // parsed as JSON, so a whole object or list can be set at once. Text that isn't valid JSON
        // throws, which fails the test and doesn't pass for a mistake of the designer.
        data[at] = Json::parse(value);
        return;
    }
    // An element can only be removed through the object or list that holds it, hence the step back
    // to the parent. It must be a reference, since removing from a copy would leave data as it
    // was.
    Json& owner = data[at.parent_pointer()];
    // A list needs a number and an object needs a name, and the last step of the pointer is text
    // in both cases. For "/tierData/2" the text "2" becomes position 2, and the entries behind it
    // move up by one. The cast to void is needed because both sides of the choice must have the
    // same type: removal by position returns nothing, removal by name returns a count. A name that
    // the object doesn't have is ignored.
    owner.is_array() ? owner.erase(std::stoul(at.back())) : void(owner.erase(at.back()));
}

// As many mistakes as a designer makes in the first week, all at the same time.
TEST(Content, ReportsTypicalMistakesOfDesigners) {
    // Declared before the Application, so it is destroyed after it and the files are there for as
    // long as the application lives.
    App::ContentCopy content;
    // Gets exactly one entry for each row, also for rows that change an original, so that files[i]
    // and Typical[i] belong together in the second loop.
    std::vector<std::string> files;
    for (const Mistake& mistake : Typical) {
        // Decides three things below: how much of the name is cut off, which entry goes into the
        // list, and where the result is written.
        bool isCopy = mistake.file.front() != '=';
        const std::string file = mistake.file.substr(isCopy ? 0 : 1);
        // Parsed anew for each row, so the changes one row makes to data in memory don't leak into
        // the next.
        Json data = App::ContentCopy::Read(file);
        // The order within a row counts, because removing a list entry shifts the positions that a
        // later change of the same row would use.
        for (const auto& [place, value] : mistake.changes) Change(data, place, value);
        // The size of the list before the new entry is added equals the index of the row. It keeps
        // the names of the many copies of one file apart: the third row, for instance, writes
        // "data/enemies/walkerSlip02". The number has at least two digits and simply gets longer
        // from 100 on.
        files.push_back(isCopy ? fmt::format("{}Slip{:02}", file, files.size()) : "");
        // A copy goes under the name just stored and leaves the original in place, which is what
        // makes rows about double names and IDs possible. A row with "=" writes over the file in
        // the copied content.
        content.Write(isCopy ? files.back() : file, data.dump());
    }
    // Created only now, when the last file is written, so that whatever it loads already contains
    // the mistakes.
    Application application;
    // One check serves all rows. Besides saving time, this shows that a mistake in one file
    // doesn't keep the check from finding those in others: if it gave up at the first broken file,
    // nearly all rows would fail.
    const std::vector<std::string> told = App::FindMistakesInContent();
    for (std::size_t i = 0; i < files.size(); ++i) {
        // For a copy, the same line has to contain both the name of the copy and the expected
        // words. If they were looked for separately, a message about the original or about another
        // copy could satisfy the row.
        auto names = [&](const std::string& line) {
            return line.find(files[i]) != std::string::npos && line.find(Typical[i].told) != std::string::npos;
        };
        // Expects rather than asserts, so one run lists each row whose message is missing. The
        // output names the file and the words from the table, because the index alone would say
        // little. Further messages are allowed: the test doesn't compare the number of lines, as
        // one mistake can lead to several.
        EXPECT_TRUE(std::ranges::any_of(told, names)) << Typical[i].file << " should be told: " << Typical[i].told;
    }
}

// Covers a file that can't be parsed at all, while the rows of the table start from valid JSON.
// The check has to come to an end in spite of it and say which file is broken, and where.
TEST(Content, NamesTheBrokenTemplateOfTheCloseButton) {
    App::ContentCopy content;
    content.Write("templates/ui/close", "{");
    Application application;
    // Unlike the names in the table, the expected text includes ".json" and the line, so that a
    // designer can go straight to the place in an editor.
    auto isNamed = [](const std::string& mistake) { return mistake.find("templates/ui/close.json, line 1") != std::string::npos; };
    EXPECT_TRUE(std::ranges::any_of(App::FindMistakesInContent(), isNamed));
}

// Adds null at the beginning of each list of objects or texts. Returns the number of these lists.
int AddNull(Json& data) {
    // Counts the lists changed in this part and below it. The sum over the files later tells how
    // many messages the check should give.
    int lists = 0;
    // For an object this visits the values, for a list the entries. The parts are references, so
    // the changes made further down end up in the same document.
    for (Json& part : data) {
        // The inner parts come first and the null of this list last. Inserting into the list
        // during the loop would invalidate the iterators that the loop uses. Plain values have
        // nothing inside and are skipped.
        if (part.is_structured()) lists += AddNull(part);
    }
    // Objects, empty lists and lists that begin with a number stay as they are, but what was
    // counted inside them is still returned. The first entry decides for the whole list. The test
    // for an empty list has to come before front(), which needs an entry.
    if (!data.is_array() || data.empty() || data.front().is_number()) return lists;
    // At the beginning, the null moves the real entries back by one, so code that looks at the
    // first entry without checking meets the null at once.
    data.insert(data.begin(), nullptr);
    // Adds this list to those inside it. In {"a": [{"b": ["x"]}], "c": [1, 2]} the list b gives 1,
    // the list a around it makes that 2, and c adds nothing because it holds numbers. The result
    // is 2.
    return lists + 1;
}

// Shows that null entries lead to messages and not to a crash. Nearly all lists of the content are
// changed in one go, so the code that reads them meets a null in places where nobody would think
// of testing it.
TEST(Content, SurvivesNullInEachList) {
    App::ContentCopy content;
    // The total over all files, against which the number of messages is measured at the end. It
    // grows with the content, so the test needs no update when files are added.
    int lists = 0;
    for (const char* folder : {"data", "templates", "scenes"}) {
        // Takes the list of files from the folder "content", relative to the working directory, so
        // the test has to be started where that folder is. Subfolders are included. A folder that
        // doesn't exist throws and fails the test.
        for (const auto& file : std::filesystem::recursive_directory_iterator(std::filesystem::path("content") / folder)) {
            // Leaves out the folders themselves, which the iterator also visits, and files that
            // aren't JSON, such as pictures or fonts, should a folder contain them.
            if (file.path().extension() != ".json") continue;
            // Turns a path into the form that Read and Write take:
            // "content/data/enemies/walker.json" loses the first folder and the extension and
            // becomes "data/enemies/walker".
            const std::string id = file.path().lexically_relative("content").replace_extension();
            Json data = App::ContentCopy::Read(id);
            // Changes data in place and returns how many nulls it added, so this has to happen
            // before the file is written.
            lists += AddNull(data);
            content.Write(id, data.dump());
        }
    }
    Application application;
    // With a null in so many lists the check has a great deal to say. The test reads the messages
    // from the returned list, so printing is limited for the duration of the check.
    Log::PrintFrom(static_cast<LogLevel>(99));
    const std::vector<std::string> told = App::FindMistakesInContent();
    // The setting belongs to the whole process and not to this test, so Info is set again for the
    // tests that run afterwards. This comes before the expectation, so it happens whether or not
    // that holds.
    Log::PrintFrom(LogLevel::Info);
    auto isNamed = [](const std::string& mistake) { return mistake.find("entry is null") != std::string::npos; };
    // Allows for fewer messages than lists, but only just: with 1000 changed lists at least 991
    // lines must say that an entry is null. If no list was changed, 0 isn't greater than 0 and the
    // test fails, so it can't pass without having tested anything.
    EXPECT_GT(std::ranges::count_if(told, isNamed), lists * 0.99) << "A few kinds of lists have their own message";
}

}  // namespace
